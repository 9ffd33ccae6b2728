#pragma once
// The notes of individuals and marriages: free text of any length, kept as an object of its own
// (object_store.h).

#include <string>
#include <string_view>
#include <vector>

#include "model/people/record_ref.h"
#include "storage/family_file.h"

std::u16string Note_Get(const FamilyFile& file, RecordRef record);
// Undoable like any other change. An empty text deletes the note. Nothing happens in a read-only file.
void Note_Set(FamilyFile& file, RecordRef record, std::u16string_view text);

// An import keeps there how else to reach somebody, in lines that begin with one of these and a colon.
inline constexpr std::u16string_view NoteContacts[] = {u"EMAIL", u"FAX",  u"WWW", u"_EMAIL",
                                                       u"_FAX",  u"_URL", u"_WWW"};

// A note as far as it can be read, with "[...]" for the rest. No errors: one damaged note mustn't stop a
// report or an export of everybody. Whoever writes the text back needs Note_Get.
struct ReadableNote {
    std::u16string text;
    bool whole = true;
};
ReadableNote Note_GetReadable(const FamilyFile& file, RecordRef record);
ReadableNote Note_Salvage(const FamilyFile& file, FILEID id);
RecordRef Note_GetOwner(const FamilyFile& file, RecordNo attachment);  // number 0 for nobody's
// Tells the user whose notes had gaps; nothing when there are none.
void Note_TellGaps(const FamilyFile& file, const std::vector<RecordRef>& owners);

// A note by its object's id: attachments of type AttchNote have one.
std::u16string Note_ReadText(const FamilyFile& file, FILEID id);
void Note_WriteText(FamilyFile& file, FILEID id, std::u16string_view text);
