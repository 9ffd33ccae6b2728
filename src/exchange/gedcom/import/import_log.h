#pragma once
// The log of an import: every line that wasn't understood, with its number.

#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

// What is wrong with a line. Text::FirstImportMessage is the wording of the first.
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
    GedWarnCitations = 23,
    GedWarnNoId = 24,
    GedWarnNoTrailer = 25,
    GedWarnTextCut = 26,
    GedWarnCharacters = 27,
    GedWarnNoValue = 28,
    GedWarnProgramsOwn = 29,  // counted, and told in one line at the end
    GedWarnSecondHeader = 30,
    GedWarnOwnAncestor = 31,
    GedWarnNearestDate = 32,
    GedWarnBehindTrailer = 33,
    GedWarnDenied = 34,
    GedWarnDateCut = 35,
    GedWarnNoteCut = 36,
    GedWarnRepeatedType = 39,
    GedWarnMissingIndividual = 40,
    GedWarnMissingFamily = 41,
    GedWarnLooseRecord = 42,
    GedWarnCoordinates = 49,
    GedWarnLongSource = 68,
    GedWarnSecondBirth = 75,
    GedWarnFacts = 76,
    GedWarnOneSpouse = 82,
};

struct GedFinding {
    GedWarning warning;
    int line = 0;  // 0: of the file as a whole
    std::string_view tag;
    std::u16string_view value;
    // Findings of one warning and tag are alike when their values are, or else this word.
    std::u16string_view alike = {};
    bool counts = true;  // as a warning; it stands in the log either way
};

class GedLog {
  public:
    void Message(int text, std::u16string_view argument = {});  // a line of its own
    void EmptyLine() { entries_.emplace_back(); }
    // Findings that are alike are told and counted once, with the numbers of all their lines.
    void Warn(const GedFinding& finding);

    int Warnings() const { return warnings_; }
    bool HasFindings() const { return entries_.size() > heading_; }  // behind "What needs a look"
    bool LeftNothingOut() const { return told_.empty() && !programs_lines_ && !left_out_as_asked_; }
    std::string Text(std::u16string_view path) const;  // UTF-8, broken at 80 columns; `path` is for its title

  private:
    struct Entry {
        std::u16string text;
        std::size_t indent = 0;
        std::vector<int> lines;
    };

    int warnings_ = 0, programs_lines_ = 0;
    bool left_out_as_asked_ = false;
    std::set<std::string, std::less<>> programs_tags_;
    std::vector<Entry> entries_;
    std::size_t heading_ = 0;
    std::unordered_map<std::u16string, std::size_t> told_;  // what makes findings alike, and their entry
};
