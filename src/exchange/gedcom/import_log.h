#pragma once
// The log of an import: every line that wasn't understood, with its number.

#include <set>
#include <string>
#include <utility>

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
    GedWarnSex = 9,
    GedWarnFullFamily = 10,
    GedWarnParents = 12,
    GedWarnNoTag = 13,
    GedWarnOtherSex = 14,
    GedWarnCharset = 15,
    GedWarnNameCut = 16,
    GedWarnSlashes = 17,
    GedWarnChildren = 18,
    GedWarnMarriages = 19,
    GedWarnDate = 20,
    GedWarnPlaceCut = 22,
    GedWarnNotHere = 23,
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
    GedLogFile = 50,
    GedLogLooking = 51,
    GedLogHeader = 52,
    GedLogRecords = 53,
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
    // Counted, and written with the line's number and tag. GedWarnNotHere and GedWarnProgramsId come once for each tag.
    void Warn(GedWarning warning, const GedLine& line, std::u16string_view value);
    void Missing(int message, std::u16string_view id);  // a record that is referred to and not there
    void EmptyLine() { text_ += "\r\n"; }

    int Warnings() const { return warnings_; }
    const std::string& Text() const { return text_; }  // UTF-8

  private:
    void Write(std::u16string text, std::size_t indent);

    int warnings_ = 0;
    std::string text_;
    std::set<std::string, std::less<>> told_;
};
