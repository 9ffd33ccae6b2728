#pragma once
// The log of an import: every line that wasn't understood, with its number.

#include <string>
#include <unordered_map>
#include <vector>

#include "exchange/gedcom/reader.h"
#include "exchange/gedcom/tags.h"
#include "platform/base/texts.h"

// Numbers of warnings; the message is text 11800 + number.
enum GedWarning {
    GedWarnNoLevel = 1,
    GedWarnUnknownTag = 2,
    GedWarnUnknownRecord = 3,
    GedWarnTooDeep = 4,
    GedWarnNoPointer = 5,
    GedWarnNoRecord = 6,
    GedWarnUnexpected = 7,
    GedWarnObject = 8,
    GedWarnSex = 9,
    GedWarnFullFamily = 10,
    GedWarnNotSpouse = 11,
    GedWarnParents = 12,
    GedWarnNoTag = 13,
    GedWarnOtherSex = 14,
    GedWarnCharset = 15,
    GedWarnNameCut = 16,
    GedWarnSlashes = 17,
    GedWarnChildren = 18,
    GedWarnMarriages = 19,
    GedWarnDate = 20,
    GedWarnDoubledId = 21,
    GedWarnPlaceCut = 22,
    GedWarnNoTrailer = 25,
    GedWarnTextCut = 26,
    GedWarnCharacters = 27,
    GedWarnNoValue = 28,
    GedWarnProgramsId = 29,
    GedWarnSecondHeader = 30,
    GedWarnNoteCut = 36,
    GedLogMissingIndividual = 40,
    GedLogMissingFamily = 41,
    GedLogLooseNote = 42,
    GedLogAgain = 43,
    GedLogAgainMore = 44,
    GedLogOther = 45,
    GedLogHeader = 51,
    GedLogRecords = 52,
    GedLogNothing = 53,
    GedLogSubmitter = 54,
    GedLogSource = 55,
    GedLogDestination = 56,
    GedLogDate = 57,
    GedLogCharset = 58,
    GedLogFileName = 59,
};

class GedLog {
  public:
    // A line of its own, broken at 80 columns.
    void Message(int message, std::u16string_view argument = {});
    // Written with the line's number and tag. What was said before about another line isn't said again, nor
    // counted: that line is named beside the first.
    void Warn(GedWarning warning, const GedLine& line, std::u16string_view value);
    void Missing(int message, std::u16string_view id);  // a record that is referred to and not there
    void EmptyLine() { Message(0); }

    int Warnings() const { return warnings_; }
    std::string Text() const;  // UTF-8

  private:
    struct Entry {
        std::u16string text;
        std::size_t indent = 0;
        int again = 0;         // other lines of which the same is true
        std::u16string lines;  // the first of them
    };

    int warnings_ = 0;
    std::vector<Entry> entries_;
    std::unordered_map<std::u16string, std::size_t> told_;  // a warning without its line, and its entry
};
