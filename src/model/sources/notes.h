#pragma once
// The notes of individuals and marriages: free text of any length, kept as an object of its own
// (object_store.h).

#include <string>
#include <string_view>

#include "model/people/record_ref.h"
#include "storage/family_file.h"

std::u16string Note_Get(const FamilyFile& file, RecordRef record);
// Undoable like any other change. An empty text deletes the note. Nothing happens in a read-only file.
void Note_Set(FamilyFile& file, RecordRef record, std::u16string_view text);

// A note by its object's id: attachments of type AttchNote have one.
std::u16string Note_ReadText(const FamilyFile& file, FILEID id);
void Note_WriteText(FamilyFile& file, FILEID id, std::u16string_view text);
