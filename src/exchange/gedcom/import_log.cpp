#include "exchange/gedcom/import_log.h"

#include <algorithm>

namespace {

constexpr int text_messages = 11800, text_tag = 37, text_line = 38;
constexpr std::size_t columns = 80;
constexpr int most_lines = 20;  // that are named one by one

std::u16string Wording(int message, const std::vector<TextArg>& arguments) {
    return Text_Format(String_Load(static_cast<std::uint32_t>(text_messages + message)), arguments);
}

void Write(std::u16string text, std::size_t indent, std::string& log) {
    for (std::size_t room = columns; text.size() > room; room = columns - indent) {
        std::size_t cut = text.rfind(u' ', room);
        if (cut == text.npos || cut <= indent) cut = std::min(text.find(u' ', room), text.size());
        log += ToUtf8(text.substr(0, cut)) + "\r\n" + std::string(indent, ' ');
        text.erase(0, std::min(text.find_first_not_of(u' ', cut), text.size()));
        if (text.empty()) break;
    }
    log += ToUtf8(text) + "\r\n";
}

}  // namespace

std::string GedLog::Text() const {
    std::string log;
    for (const Entry& entry : entries_) {
        std::u16string text = entry.text;
        if (entry.again > most_lines)
            text += Wording(GedLogAgainMore, {entry.lines, static_cast<long long>(entry.again - most_lines)});
        else if (entry.again)
            text += Wording(GedLogAgain, {entry.lines});
        Write(text, entry.indent, log);
    }
    return log;
}

void GedLog::Message(int message, std::u16string_view argument) {
    entries_.push_back({message ? Wording(message, {std::u16string(argument)}) : std::u16string()});
}

void GedLog::Warn(GedWarning warning, const GedLine& line, std::u16string_view value) {
    const std::u16string number = ToUtf16(std::to_string(line.number));
    const bool names_tag = warning != GedWarnNoLevel && warning != GedWarnNoTag &&
                           warning != GedWarnNoTrailer && warning != GedWarnTextCut &&
                           warning != GedWarnCharacters;
    const std::u16string tag = names_tag ? Wording(text_tag, {ToUtf16(line.tag)}) : std::u16string();
    const std::u16string said = tag + Wording(warning, {std::u16string(value)});
    // Of the programs' own numbers one is enough: each is different.
    const auto [told, is_new] = told_.emplace(warning == GedWarnProgramsId ? tag : said, entries_.size());
    if (!is_new) {
        Entry& entry = entries_[told->second];
        if (++entry.again <= most_lines) entry.lines += (entry.lines.empty() ? u"" : u", ") + number;
        return;
    }
    ++warnings_;
    const std::u16string place =
        warning == GedWarnNoTrailer ? std::u16string() : Wording(text_line, {number});
    entries_.push_back({place + said, place.size()});
}

void GedLog::Missing(int message, std::u16string_view id) {
    ++warnings_;
    Message(message, id);
}
