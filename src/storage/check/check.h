#pragma once
// The check of a whole family file, and its repair.
//
// A check changes nothing. A repair is one action: the file on disk stays as it was until that action is
// committed, and Undo takes all of it back. Both show the progress box; the user's Stop raises
// ErrorCancelled, and of a repair nothing remains then. Neither shows messages, so both run without windows.

#include <string>
#include <vector>

#include "storage/family_file.h"

// What a finding is about.
enum class CheckSubject { File, Individual, Marriage, Attachment, Source, Object, Book, Journal };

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
// Tests of notes and pictures. Their repair loses what can't be read, so the user must read whose it was.
inline constexpr int CheckObjectGone = 40112, CheckNoteGap = 40130;
// Room lost, but no harm: files of older programs have such places.
inline constexpr int CheckStrayPlaces = 64102;
// "3<TAB>10061<TAB>Ind 57 has ..." for the first `most` findings, then a line that counts the others.
std::vector<std::u16string> Check_ListFindings(const CheckReport& report,
                                               std::size_t most = CheckMostFindings);

CheckReport Check_Run(const FamilyFile& file);

struct CheckRepair {
    CheckReport found;  // before
    CheckReport left;   // what couldn't be mended; the others can be copied into a new file
};
// Mends links from what both sides tell, and clears what leads nowhere. A read-only file raises
// ErrorNoPermission. On any error the file is as before.
CheckRepair Check_RunFix(FamilyFile& file);
// Would that last? Tries it with a copy: whether the repaired file can be saved, and is no worse when it is
// opened again. The file itself stays as it is.
bool Check_RepairHolds(FamilyFile& file);

// Without a user. Each finding is a line of the log: count, test and description, separated by tabs. An empty
// path asks for none; one that can't be written is told, and changes no answer. Stop answers false.
//
// -> whether the file is clean. A log that was there is replaced, or deleted when there is nothing to tell.
bool Check_RunToFile(const FamilyFile& file, const std::string& log);
// Repairs, and adds to the log what was found and then what is left. -> whether the repair came to its end.
// Then the journal tells how everybody came out of it, a line each: "I57|" when sound, else with what is
// left: "I57|10078||". 99990 stands for a free record, 99999 for somebody who can't be read.
bool Check_RunFixToFile(FamilyFile& file, const std::string& log);
std::string Check_JournalPath();  // in the run's private folder
