#pragma once
// What the books do when their file is opened, copied or checked, and when somebody in it gets another name
// or number.

#include "storage/check/check_context.h"
#include "storage/file/file_hooks.h"
#include "storage/styles/style.h"

// The saved views join the target's, and each book becomes a new one; titles that are taken get a number.
// For an item whose person wasn't copied, the user chooses somebody else when he opens it. A 33rd book raises
// ErrorTooManyBooks, a 513th saved view ErrorListFull.
void Book_CopyAll(const FamilyFile& source, FamilyFile& target, const CopiedPeople& copied);

// After somebody's name was corrected: titles of the items that show him or her hold the new one.
void Book_FollowName(FamilyFile& file, RecordNo individual, std::u16string_view before,
                     std::u16string_view after);

// All styles of the file, each once: of every kind of view, of books and of what is in them.
std::vector<RecordNo> Book_ListStyles(const FamilyFile& file);
// Names people by new numbers wherever a view, a saved view or a book names them (Style_MapPeople).
void Book_MapPeople(FamilyFile& file, const PeopleMap& map);
// Somebody was deleted. The next commit has views and books forget him, all in one go: until then nobody gets
// his number, and Undo finds everything in its place.
void Book_NoteDeletion(FamilyFile& file);
void Book_ForgetDeleted(FamilyFile& file);  // each commit calls it

// Gives the trees of an older file their box settings by sex.
void Book_ConvertItemOptions(FamilyFile& file);
// Trees lose lists of moved boxes and placed pictures that are damaged, or that another tree has too. With
// `all` they lose every one: the keys of older files meant something else.
void Book_CheckDeltaChains(FamilyFile& file, bool all);

void BookCheck_Run(CheckContext& context);
