#include "exchange/gedcom/import_log.h"

#include <algorithm>

namespace {

constexpr int text_messages = 11800, text_tag = 37, text_line = 38;
constexpr std::size_t columns = 80;

std::u16string Wording(int message, std::u16string_view argument) {
    return Text_Format(String_Load(static_cast<std::uint32_t>(text_messages + message)),
                       {std::u16string(argument)});
}

}  // namespace

void GedLog::Write(std::u16string text, std::size_t indent) {
    for (std::size_t room = columns; text.size() > room; room = columns - indent) {
        std::size_t cut = text.rfind(u' ', room);
        if (cut == text.npos || cut <= indent) cut = std::min(text.find(u' ', room), text.size());
        text_ += ToUtf8(text.substr(0, cut)) + "\r\n" + std::string(indent, ' ');
        text.erase(0, std::min(text.find_first_not_of(u' ', cut), text.size()));
        if (text.empty()) break;
    }
    text_ += ToUtf8(text) + "\r\n";
}

void GedLog::Message(int message, std::u16string_view argument) { Write(Wording(message, argument), 0); }

void GedLog::Warn(GedWarning warning, const GedLine& line, std::u16string_view value) {
    if ((warning == GedWarnNotHere || warning == GedWarnProgramsId) && !told_.emplace(line.tag).second) return;
    ++warnings_;
    const std::u16string place = warning == GedWarnNoTrailer
                                     ? std::u16string()
                                     : Wording(text_line, ToUtf16(std::to_string(line.number)));
    const bool names_tag = warning != GedWarnNoLevel && warning != GedWarnNoTag &&
                           warning != GedWarnNoTrailer && warning != GedWarnTextCut &&
                           warning != GedWarnCharacters;
    const std::u16string tag_text = names_tag ? Wording(text_tag, ToUtf16(line.tag)) : std::u16string();
    Write(place + tag_text + Wording(warning, value), place.size());
}

void GedLog::Missing(int message, std::u16string_view id) {
    ++warnings_;
    Message(message, id);
}
