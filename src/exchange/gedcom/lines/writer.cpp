/*
 * Builds each line of a GEDCOM file in line_ and writes it out when it is complete. Begin starts
 * the line with level, id and tag, the public methods or Text add the value, and End sends it off,
 * so each Begin needs its End. Text splits long or multi-line values with TakeSegment and
 * continues them in CONT and CONC lines.
 */
#include "exchange/gedcom/lines/writer.h"

#include <algorithm>

namespace {

constexpr std::size_t segment_limit = 200;

struct Segment {
    std::size_t length = 0;  // characters on this line
    std::size_t next = 0;    // where the rest begins
    bool line_break = false;
};

// A line is broken at a line break, else between two letters: readers cut blanks at the ends of lines.
Segment TakeSegment(std::u16string_view text) {
    // One more than the limit, so that a break right behind 200 characters is found and no CONC is
    // put before it.
    const std::size_t line_end = text.substr(0, segment_limit + 1).find_first_of(u"\r\n");
    if (line_end <= segment_limit) {
        const std::size_t next = line_end + 1 + (text.substr(line_end, 2) == u"\r\n");
        return {line_end, next, true};
    }
    if (text.size() <= segment_limit) return {text.size(), text.size(), false};
    // Goes back from the limit to a place with no blank on either side, and not between the halves
    // of a surrogate pair. A text without such a place is cut at the limit regardless.
    for (std::size_t at = segment_limit; at > 1; --at) {
        const auto is_blank = [](char16_t c) { return c == u' ' || c == u'\t'; };
        const bool pair = text[at] >= 0xDC00 && text[at] <= 0xDFFF;  // half of a character
        if (!is_blank(text[at]) && !is_blank(text[at - 1]) && !pair) return {at, at, false};
    }
    return {segment_limit, segment_limit, false};
}

}  // namespace

std::string Ged_FormatXref(std::string_view prefix, RecordNo number, RecordNo highest) {
    const std::string digits = std::to_string(number);
    // For 42 with a highest number of 1000, 4 - 2 = 2 zeros give "0042". Taking the larger number
    // keeps the difference from going below zero.
    const std::size_t zeros = std::to_string(std::max(number, highest)).size() - digits.size();
    return std::string(prefix) + std::string(zeros, '0') + digits;
}

void GedWriter::Begin(int level, GedTag tag, std::string_view id) {
    line_.assign(style_.indent ? static_cast<std::size_t>(2 * level) : 0, ' ');
    line_ += std::to_string(level) + ' ';
    if (!id.empty()) line_.append("@").append(id).append("@ ");
    line_ += style_.abbreviate ? Ged_TagText(tag) : Ged_TagAltText(tag);
}

void GedWriter::End() {
    line_ += "\r\n";
    out_.Write(line_);
}

void GedWriter::Record(GedTag tag, std::string_view id) {
    Begin(0, tag, id);
    End();
}

void GedWriter::Line(int level, GedTag tag) {
    Begin(level, tag, {});
    End();
}

void GedWriter::Pointer(int level, GedTag tag, std::string_view id) {
    Begin(level, tag, {});
    line_.append(" @").append(id).append("@");
    End();
}

void GedWriter::Value(int level, GedTag tag, std::u16string_view text) {
    if (!text.empty()) ValueOrLine(level, tag, text);
}

void GedWriter::ValueOrLine(int level, GedTag tag, std::u16string_view text) {
    Begin(level, tag, {});
    Text(level + 1, text);
}

void GedWriter::ValueBelow(int level, GedTag tag, std::u16string_view text) {
    Line(level, tag);
    if (text.empty()) return;
    Begin(level + 1, GedCONC, {});
    // Further lines stand beside this CONC, not below it, hence the same level.
    Text(level + 1, text);
}

void GedWriter::TextRecord(GedTag tag, std::string_view id, std::u16string_view text) {
    Record(tag, id);
    Begin(1, GedCONC, {});
    Text(1, text);
}

void GedWriter::Text(int next_level, std::u16string_view text) {
    for (;;) {
        const Segment segment = TakeSegment(text);
        std::string bytes = Ged_Encode(style_.charset, text.substr(0, segment.length), &lost_);
        // Doubled after the cut, so that no pair is torn apart between two lines. The step of 2
        // passes both marks; a step of 1 would double the second one forever.
        for (std::size_t at = 0; (at = bytes.find('@', at)) != bytes.npos; at += 2) bytes.insert(at, 1, '@');
        if (!bytes.empty()) line_ += ' ' + bytes;
        End();
        text.remove_prefix(std::min(segment.next, text.size()));
        // A text that ends with a line break gets one more, empty CONT, or the break would be
        // lost.
        if (text.empty() && !segment.line_break) return;
        Begin(next_level, segment.line_break ? GedCONT : GedCONC, {});
    }
}
