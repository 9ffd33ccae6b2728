#pragma once
// Fastfields: the family file's lists of words typed before, one for each kind of field, and the user's
// choice where they complete what he types.

#include <memory>

#include "storage/family_file.h"
#include "storage/records/field_code.h"
#include "viewkit/fastfields/word_list.h"

// None when fields of that code don't learn. The list ends with the file; a field that outlives it holds it
// weakly. Places of individual facts share the list of IND_LINE_2, those of marriage facts IND_LINE_4.
std::shared_ptr<WordList> FastField_GetList(const FamilyFile& file, FIELDCODE code);
// For drop-down lists: 0 is the latest word. Without a list, and past its end, there is nothing.
std::size_t FastField_GetCount(const WordList* list);
std::u16string_view FastField_GetWord(const WordList* list, std::size_t i);

// Lists are read when they are first asked for, and saved with every commit of the file.
void FastField_SaveLists(FamilyFile& file);
void FastField_CopyLists(const FamilyFile& source, FamilyFile& target);  // adds to the target's words

// Learning doesn't depend on it. Setters store only; the caller begins an undoable action.
bool FastField_IsOn(const FamilyFile& file, FIELDCODE code);
void FastField_SetOn(FamilyFile& file, FIELDCODE code, bool on);
void FastField_SetAllOff(FamilyFile& file);

void FastField_Startup();  // takes part in every file from here on
