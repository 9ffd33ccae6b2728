#pragma once
// Questions and warnings about a name that is typed.

#include <string_view>

#include "platform/ui/windows/window.h"
#include "storage/family_file.h"

enum class Rename {
    Ask,
    AskOnFactsPage,  // where parents don't tell who it is
    Refuse,          // nobody is there to be asked
    Allow,           // it is plain that the same person is meant
};
// Typing another name over somebody's is most often meant to enter somebody else. True when the typed name
// may take the place of the individual's. `marriage` is the family in which it is typed: the question names a
// relative from another one, if possible.
bool Rel_ConfirmRename(Window owner, FamilyFile& file, RecordNo individual, RecordNo marriage,
                       std::u16string_view typed, Rename how);
// Is it another name in place of one that is there?
bool Rel_IsRename(const FamilyFile& file, RecordNo individual, std::u16string_view typed);

// Both only warn, after a name was stored, and only about a part that differs from the one before.
// `occurrence` counts the individual's alternate names; 0 is the preferred one.

// A word such as "Infant" or "Mrs." where the given name belongs.
void Rel_CheckGivenNames(Window owner, const FamilyFile& file, RecordNo individual,
                         std::u16string_view given_before, int occurrence = 0);
// The surname of a spouse: probably not the one that the individual was born with.
void Rel_CheckSpouseSurname(Window owner, const FamilyFile& file, RecordNo individual,
                            std::u16string_view surname_before, int occurrence = 0);
