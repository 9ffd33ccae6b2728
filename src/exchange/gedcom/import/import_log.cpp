/*
 * Gathers the messages and findings of an import in the order they come and turns them into one
 * text on demand. Message and Warn append to the same list of entries; a finding like an earlier
 * one only adds its line number to that entry. Text changes nothing: it wraps the entries in
 * order, then tells the programs' own lines in one sentence, and puts line numbers that found no
 * room at the very end.
 */
#include "exchange/gedcom/import/import_log.h"

#include <algorithm>
#include <span>

#include "platform/base/resources/texts.h"
#include "texts/exchange.h"

namespace {

constexpr std::size_t columns = 80;
constexpr std::size_t lines_beside = 20;  // more would hide the next finding: they stand at the end

std::u16string Wording(int text, const std::vector<TextArg>& arguments = {}) {
    return Text_Format(String_Load(static_cast<std::uint32_t>(text)), arguments);
}

std::u16string Numbers(std::span<const int> lines) {
    std::string numbers;
    for (const int line : lines) numbers += (numbers.empty() ? "" : ", ") + std::to_string(line);
    return ToUtf16(numbers);
}

// The first line may take 80 characters, later ones 80 less the indent that is put before them:
// with an indent of 9 that is 71.
void Write(std::u16string_view text, std::size_t indent, std::string& log) {
    for (std::size_t room = columns; text.size() > room; room = columns - indent) {
        std::size_t cut = text.rfind(u' ', room);
        // A blank within the indent would leave the place alone on its line, so a long word runs
        // past the edge instead.
        if (cut == text.npos || cut <= indent) cut = text.find(u' ', room);
        const std::size_t next = text.find_first_not_of(u' ', cut);
        if (next == text.npos) break;
        log += ToUtf8(text.substr(0, cut)) + "\r\n" + std::string(indent, ' ');
        text.remove_prefix(next);
    }
    log += ToUtf8(text) + "\r\n";
}

}  // namespace

std::string GedLog::Text(std::u16string_view path) const {
    std::string log, further;
    Write(Wording(Text::ImportLogHeading, {std::u16string(path)}), 0, log);
    log += "\r\n";
    for (const Entry& entry : entries_) {
        std::u16string text = entry.text;
        const std::span<const int> lines = entry.lines;
        // Of 25 lines the first opens the entry, the next 20 stand beside it and the last 4 go to
        // the end.
        if (lines.size() > 1 + lines_beside) {
            const std::span<const int> rest = lines.subspan(1 + lines_beside);
            text += Wording(Text::FindingAgainMore,
                            {Numbers(lines.subspan(1, lines_beside)), static_cast<long long>(rest.size())});
            Write(Wording(Text::FindingLikeLine, {Numbers(lines.first(1)), Numbers(rest)}), entry.indent,
                  further);
        } else if (lines.size() > 1) {
            text += Wording(Text::FindingAgain, {Numbers(lines.subspan(1))});
        }
        Write(text, entry.indent, log);
    }
    if (programs_lines_) {
        std::string tags;
        for (const std::string& tag : programs_tags_) tags += (tags.empty() ? "" : ", ") + tag;
        Write(Wording(Text::ProgramsOwnLines, {static_cast<long long>(programs_lines_), ToUtf16(tags)}), 0,
              log);
    }
    return further.empty() ? log : log + "\r\n" + ToUtf8(Wording(Text::FurtherLines)) + "\r\n" + further;
}

void GedLog::Message(int text, std::u16string_view argument) {
    left_out_as_asked_ |= text == Text::ImportLeftOut;
    entries_.push_back({Wording(text, {std::u16string(argument)}), 0, {}});
    // Counted after the push, so that the heading itself is no finding.
    if (text == Text::ImportRecords) heading_ = entries_.size();
}

void GedLog::Warn(const GedFinding& finding) {
    if (finding.warning == GedWarnProgramsOwn) {
        ++programs_lines_;
        programs_tags_.emplace(finding.tag);
        return;
    }
    const std::u16string tag = ToUtf16(finding.tag);
    std::u16string key = static_cast<char16_t>(finding.warning) + tag + u' ';
    key += finding.alike.empty() ? finding.value : finding.alike;
    // The index is that of the entry pushed below; nothing may be pushed in between.
    const auto [told, is_new] = told_.emplace(std::move(key), entries_.size());
    if (!is_new) return entries_[told->second].lines.push_back(finding.line);

    warnings_ += finding.counts;
    const std::u16string place =
        finding.line ? Wording(Text::FindingLine, {Numbers({&finding.line, 1})}) : u"";
    std::u16string value(finding.value);
    std::erase(value, u'\n');
    std::ranges::replace(value, u'\r', u' ');
    entries_.push_back({place + (tag.empty() ? tag : Wording(Text::FindingTag, {tag})) +
                            Wording(Text::FirstImportMessage + finding.warning - 1, {value}),
                        place.size(),
                        {finding.line}});
}
