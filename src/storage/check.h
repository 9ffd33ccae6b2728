#pragma once
// The check of a whole family file, and its repair.
//
// A check changes nothing. A repair is one action: the file on disk stays as it was until that action is
// committed, and Undo takes all of it back. Both show the progress box; the user's Stop raises 101, and of a
// repair nothing remains then. Neither shows messages, so both run without windows.

#include <string>
#include <vector>

#include "storage/family_file.h"

// What a finding is about.
enum class CheckSubject { File, Individual, Marriage, Attachment, Source, Object };

struct CheckFinding {
    int test = 0;  // the number of the broken rule: it stays the same in every version
    CheckSubject subject = CheckSubject::File;
    std::uint64_t number = 0;  // of the record or object, 0 for the file
    std::u16string message;    // what the subject "has"
    bool operator==(const CheckFinding&) const = default;
};
// "Ind 57 has an out-of-range Sex (3)"
std::u16string Check_Describe(const CheckFinding& finding);

struct CheckReport {
    std::size_t count = 0;               // all findings
    std::vector<CheckFinding> findings;  // of these the first, in the order of the tests
    MarkSet unreadable;                  // individuals whose data can't be read
    bool IsClean() const { return count == 0; }
};
inline constexpr std::size_t CheckMostFindings = 20000;

CheckReport Check_Run(const FamilyFile& file);

struct CheckRepair {
    CheckReport found;  // before
    CheckReport left;   // what couldn't be mended; the others can be copied into a new file
};
// Mends links from what both sides tell, and clears what leads nowhere. A read-only file raises 509. On any
// error the file is as before.
CheckRepair Check_RunFix(FamilyFile& file);

// Checks, with a line for each finding in a new log file: count, test and description, separated by tabs.
// Without findings there is no log; without a path neither. -> whether the file is clean.
bool Check_RunToFile(const FamilyFile& file, const std::string& log);
