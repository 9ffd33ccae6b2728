#pragma once
// Attachments: what ties a stored picture, note or object to an individual, a marriage, the clipboard or a
// style. Attachments that show the same stored object form a ring; the object goes with the last of them.

#include <string>
#include <string_view>

#include "platform/base/dates/date.h"
#include "storage/records/aux_record.h"

enum AttchType { AttchNone = 0, AttchOle = 1, AttchNote = 2 };  // 3 to 7 are kinds of pictures

// Alone on its ring, in the scrapbook, caption shown, without owner. It is placed near the hint's records.
RecordNo Attch_Create(FamilyFile& file, RecordNo owner_hint);
// Leaves the ring, frees its texts, and releases the stored object when no other attachment shows it.
void Attch_Delete(FamilyFile& file, RecordNo n);
// A second attachment that shows the same object, with a copy of the texts; the caller gives it an owner.
RecordNo Attch_Duplicate(FamilyFile& file, RecordNo n, RecordNo owner_hint);
// Copies the record and its texts into `to` of another file. `to` stays a ring of its own, without a stored
// object.
void Attch_CopyToFile(const FamilyFile& source, RecordNo n, FamilyFile& target, RecordNo to);
// A new attachment in another file with a copy of everything, the stored object too; the caller gives it an
// owner.
RecordNo Attch_CreateInFile(const FamilyFile& source, RecordNo n, FamilyFile& target, RecordNo owner_hint);
// Gives `to`, made by Attch_CopyToFile, a copy of the object that `n` shows.
void Attch_CopyObject(const FamilyFile& source, RecordNo n, FamilyFile& target, RecordNo to);
// Leaves its ring and shows from now on what `other` shows; nothing with 0.
void Attch_JoinObjectRing(FamilyFile& file, RecordNo n, RecordNo other);

// Called before an attachment is deleted: the picture layer closes what it has open of it.
void Attch_SetForget(void (*function)(FamilyFile&, RecordNo));

// The attachments of an individual or a marriage are a chain of record numbers: position 1 is the note, 2 to
// 9 are preferred pictures, which also stand in the scrapbook, from position 10 on. Deletes them all; one
// that belongs to someone else raises ErrorBadRecord. The chain itself stays.
void Attch_DeleteList(FamilyFile& file, RecordNo list, RecordNo individual, RecordNo marriage);

// The attachment that a copy to the clipboard made. The one before it is deleted at the next commit. Undo
// doesn't take this back, so commit before and after setting it.
RecordNo Attch_GetClipboard(const FamilyFile& file);
void Attch_SetClipboard(FamilyFile& file, RecordNo n);

bool Attch_IsAttch(const FamilyFile& file, RecordNo n);
RecordNo Attch_GetObjOther(const FamilyFile& file, RecordNo n);  // the next on the ring
// The other attachments on the ring, from the next one on. A damaged ring ends where it leaves the
// attachments or begins to repeat.
std::vector<RecordNo> Attch_GetRing(const FamilyFile& file, RecordNo n);
int Attch_GetType(const FamilyFile& file, RecordNo n);
int Attch_GetObjType(const FamilyFile& file, RecordNo n);
FILEID Attch_GetObj(const FamilyFile& file, RecordNo n);
DateValue Attch_GetDate(const FamilyFile& file, RecordNo n);     // of origin
RecordNo Attch_GetIndOwner(const FamilyFile& file, RecordNo n);  // 0 when it belongs to no individual
RecordNo Attch_GetMrgOwner(const FamilyFile& file, RecordNo n);
RecordNo Attch_GetTextChain(const FamilyFile& file, RecordNo n);  // the line of its three texts
// ATTCH_CAPTION, ATTCH_CATEGORY, ATTCH_DESCRIPTION
std::u16string Attch_GetText(const FamilyFile& file, RecordNo n, FIELDCODE field);
// ATTCH_HEIGHT, ATTCH_WIDTH, ATTCH_CONTRAST
std::uint32_t Attch_GetNumber(const FamilyFile& file, RecordNo n, FIELDCODE field);
// ATTCH_CLIPBOARD_OWNER, ATTCH_STYLE_OWNER, ATTCH_IN_SCRAPBOOK, ATTCH_NOT_IN_SHOW, ATTCH_SHOW_CAPTION,
// ATTCH_IS_PICCAPT
bool Attch_GetFlag(const FamilyFile& file, RecordNo n, FIELDCODE field);
bool Attch_HasCaptionText(const FamilyFile& file, RecordNo n);  // a date of origin or any text
bool Attch_HasMoreAbout(const FamilyFile& file, RecordNo n);    // the same, but the caption doesn't count

void Attch_SetObjOther(FamilyFile& file, RecordNo n, RecordNo next);
void Attch_SetType(FamilyFile& file, RecordNo n, int type);
void Attch_SetObjType(FamilyFile& file, RecordNo n, int type);
void Attch_SetObj(FamilyFile& file, RecordNo n, FILEID id);
void Attch_SetDate(FamilyFile& file, RecordNo n, DateValue date);
void Attch_SetIndOwner(FamilyFile& file, RecordNo n, RecordNo individual);
void Attch_SetMrgOwner(FamilyFile& file, RecordNo n, RecordNo marriage);
void Attch_SetText(FamilyFile& file, RecordNo n, FIELDCODE field, std::u16string_view text);
void Attch_ForgetTexts(FamilyFile& file, RecordNo n);  // when their line is damaged: nothing is freed
void Attch_SetNumber(FamilyFile& file, RecordNo n, FIELDCODE field, std::uint32_t value);
// The two owner flags can only be set: they take the attachment from its owner.
void Attch_SetFlag(FamilyFile& file, RecordNo n, FIELDCODE field, bool on);
