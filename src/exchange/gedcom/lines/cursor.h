#pragma once
// Walks through the lines of a GEDCOM file and sees to it that none is passed without a word: whatever a
// caller doesn't read goes into the log.

#include <array>
#include <functional>
#include <string>

#include "exchange/gedcom/import/import_log.h"
#include "exchange/gedcom/lines/reader.h"
#include "exchange/gedcom/tags.h"
#include "storage/family_file.h"

// What programs write for themselves: identifiers, time stamps, and how their own forms look. Everybody has
// some, and it tells people nothing.
bool Ged_IsProgramsOwn(std::string_view tag);
// For fields that hold no line breaks and tabs: the lines that aren't empty, with `between` between them.
std::u16string Ged_OneLine(std::u16string text, std::u16string_view between);
// As whole words, in any case: "Will" isn't in "William".
std::size_t Ged_FindWords(std::u16string_view text, std::u16string_view words, std::size_t from = 0);
inline bool Ged_HoldsWords(std::u16string_view text, std::u16string_view words) {
    return Ged_FindWords(text, words) != text.npos;
}
// As people read it; what isn't understood stays as it is.
std::u16string Ged_DateWords(const FamilyFile* file, const std::u16string& date);
// What an address says, between its commas and in its lines, that `words` don't.
std::u16string Ged_BeyondWords(std::u16string_view address, std::u16string_view words);

class GedCursor {
  public:
    const GedLog& Log() const { return log_; }

  protected:
    static constexpr std::size_t NoLimit = std::u16string::npos;

    explicit GedCursor(const GedContent& content) : reader_(content) {}

    // At the first line. `logging`: what is found goes into the log, as it should in one pass only.
    void Begin(bool logging);
    void Advance();
    GedTag TagAt(int level) const {
        return tags_[static_cast<std::size_t>(level)];
    }  // of the enclosing lines
    GedTag ParentTag() const { return line_.level ? TagAt(line_.level - 1) : GedUnknown; }

    // Calls `each` with the tag of every line one level below `level`. A line that it doesn't consume counts
    // as read; what stands below such a line is left out.
    template <class Each>
    void Below(int level, Each each) {
        while (!end_ && line_.level > level) {
            const int number = line_.number;
            if (line_.level > level + 1)
                LeaveOut(jumped_ ? GedWarnTooDeep : GedWarnUnexpected);
            else
                each(tag_);
            if (!end_ && line_.number == number) Pass();
        }
    }
    // The same for the lines below the current one, which is consumed.
    template <class Each>
    void Inside(Each each) {
        const int level = line_.level;
        Advance();
        Below(level, each);
    }

    std::u16string Value();  // of this line alone, which isn't consumed

    // These consume the line and those that continue its text.
    std::u16string ReadText(std::size_t limit = NoLimit);
    std::u16string ReadLine(std::size_t limit = NoLimit);  // line breaks become blanks

    // These consume the line and all below it.
    // -> one line of text, with the tags of those below, or with their names for people.
    std::u16string Flat(bool with_names = false);
    std::u16string CollectText();  // -> a line for each: "Agency: State archive"
    void Skip();                   // without a word: it is read elsewhere, or the user doesn't want it
    void LeaveOut(GedWarning warning = GedWarnUnexpected);  // into the log
    void Pass();                                            // the line was read; what is below has no place

    void Warn(GedWarning warning);  // about the current line
    void Warn(GedWarning warning, const GedLine& line, std::u16string_view value,
              std::u16string_view alike = {});
    // The text's beginning, with a warning about the line when that isn't all.
    std::u16string Fit(const GedLine& line, std::u16string text, std::size_t limit);

    GedReader reader_;
    GedLine line_;
    GedTag tag_ = GedUnknown;
    bool end_ = false;
    bool after_continued_ = false;  // the line before continued a text
    bool is_own_ = false;           // this program wrote the file
    GedLog log_;
    // Findings that stand in the log without counting as warnings.
    std::function<bool(GedWarning, const GedLine&)> tolerates_;

  private:
    void Check();  // what is wrong with the line itself
    std::u16string Decode(const GedLine& line, std::string_view bytes);

    bool logging_ = false;
    bool skipping_ = false;  // no word about single lines
    bool jumped_ = false;    // the line is more than one level below the line before it
    std::array<GedTag, GedHighestLevel + 1> tags_{};  // the latest tag of each level
};
