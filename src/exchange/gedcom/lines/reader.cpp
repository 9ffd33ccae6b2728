/*
 * Cuts the bytes of a GEDCOM file into lines and each line into level, id, tag and value, without
 * copying: the parts are views into the content. Next does the cutting and leaves values
 * undecoded; Text decodes a value when it is called for. Lines that don't begin with a digit are
 * handed on whole as a value.
 */
#include "exchange/gedcom/lines/reader.h"

#include <algorithm>

namespace {

bool IsBlank(char c) { return c == ' ' || c == '\t'; }
bool EndsLine(char c) { return c == '\r' || c == '\n'; }

void SkipBlanks(std::string_view& text) {
    std::size_t blanks = 0;
    while (blanks < text.size() && IsBlank(text[blanks])) ++blanks;
    text.remove_prefix(blanks);
}

// "@I1@", "@I 1@" or "@I1 ": the id without its marks. Consumes the character that ends it.
std::string_view TakeId(std::string_view& text) {
    text.remove_prefix(1);
    std::size_t end = text.find('@');
    // A closing mark counts only before a blank or the end. In "@I1 NOTE x@y" the next "@" is
    // followed by y, so the id ends at the blank and is "I1".
    const bool closed = end != text.npos && (end + 1 == text.size() || IsBlank(text[end + 1]));
    if (!closed) end = std::min(text.find_first_of(" \t@"), text.size());
    const std::string_view id = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return id;
}

int TakeLevel(std::string_view& text) {
    int level = 0;
    while (!text.empty() && text[0] >= '0' && text[0] <= '9') {
        // Capped at each digit, so that a long row of digits can't overflow; all of them are still
        // consumed.
        level = std::min(level * 10 + (text[0] - '0'), GedHighestLevel);
        text.remove_prefix(1);
    }
    return level;
}

bool ContinuesText(std::string_view tag) {
    return tag == "CONT" || tag == "CONC" || tag == "CONTINUED" || tag == "CONCATENATION";
}

// Level, id and tag; the value stays in `text`.
void TakeBeginning(std::string_view& text, GedLine& line) {
    line.level = TakeLevel(text);
    SkipBlanks(text);
    if (!text.empty() && text[0] == '@') line.id = TakeId(text);
    SkipBlanks(text);
    const std::size_t tag_end = std::min(text.find_first_of(" \t"), text.size());
    line.tag = text.substr(0, tag_end);
    // Takes just the one blank that separates tag and value: "2 CONT", two blanks and "x" leave "
    // x".
    text.remove_prefix(std::min(tag_end + 1, text.size()));
    if (!ContinuesText(line.tag)) SkipBlanks(text);  // blanks that begin a continued line belong to it
}

}  // namespace

std::string_view GedLine::Pointer() const {
    std::string_view rest = value;
    return IsPointer() ? TakeId(rest) : std::string_view();
}

GedReader::GedReader(const GedContent& content) : bytes_(content.bytes), charset_(content.charset) {
    // Old systems filled the last block with end marks.
    bytes_ = bytes_.substr(0, bytes_.find_last_not_of(std::string_view("\x1A\0", 2)) + 1);
}

void GedReader::Rewind() {
    at_ = 0;
    number_ = 0;
}

bool GedReader::Next(GedLine& line) {
    while (at_ < bytes_.size()) {
        std::size_t end = at_;
        while (end < bytes_.size() && !EndsLine(bytes_[end])) ++end;
        std::string_view text = bytes_.substr(at_, end - at_);
        at_ = end + 1;
        // CR LF and LF CR are one line end, CR CR are two.
        if (at_ < bytes_.size() && bytes_[at_] != bytes_[end] && EndsLine(bytes_[at_])) ++at_;
        // A last line without a line end would put the position one past the size.
        at_ = std::min(at_, bytes_.size());
        // Empty lines count too, so the numbers are those of the file.
        ++number_;

        SkipBlanks(text);
        if (text.empty()) continue;
        // Clears the id and tag of the line before, which a line without a level wouldn't
        // overwrite.
        line = {};
        line.number = number_;
        line.has_level = text[0] >= '0' && text[0] <= '9';
        if (line.has_level) TakeBeginning(text, line);
        line.value = text;
        while (!line.value.empty() && IsBlank(line.value.back())) line.value.remove_suffix(1);
        line.blank_end = line.value.size() < text.size();
        return true;
    }
    return false;
}

std::u16string GedReader::Text(std::string_view value, bool* lossy) const {
    std::u16string text = Ged_Decode(charset_, value, lossy);
    std::size_t kept = text.find(u"@@");
    if (kept == text.npos) return text;
    // Closes the gaps in place. Writing never overtakes reading, and each pair is passed as a
    // whole, so "@@@@" becomes "@@" and a single "@" stays.
    for (std::size_t at = kept; at < text.size(); ++at) {
        if (text.compare(at, 2, u"@@") == 0) ++at;
        text[kept++] = text[at];
    }
    text.resize(kept);
    return text;
}
