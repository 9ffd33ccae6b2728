#pragma once
// The object store: pictures, note texts and other objects, each an element of its own in the family file's
// container. A FILEID names an object; attachments carry it.
//
// New ids and released ones belong to the pending action: undo takes them back. The contents of an object
// don't, unless ObjStore_JournalObject is called before they change; then undo and redo bring back the whole
// object.

#include <optional>
#include <string>
#include <string_view>

#include "storage/family_file.h"

enum class ObjKind {
    Stream,   // one stream, which exists and is empty: a note text
    Storage,  // a storage, which the caller creates: a picture, an embedded object
    Part,     // a further id that goes with a storage: one for each of its streams
};
// Raises ErrorTooManyObjects when no id is left, ErrorCantGrow when the disk is full.
FILEID ObjStore_NewFileId(FamilyFile& file, ObjKind kind);
// The object's last attachment is gone: its element goes with the next commit. Nothing for 0.
void ObjStore_FreeFileId(FamilyFile& file, FILEID id);
// Call it before a stream object is overwritten. Once for each object and action; further calls cost nothing.
void ObjStore_JournalObject(FamilyFile& file, FILEID id);
// Copies an object into another file -> its id there; 0 for 0.
FILEID ObjStore_CopyObject(const FamilyFile& source, FILEID id, FamilyFile& target, bool is_storage);

// Others get this new file: pictures come into it only as they are shown, without what was cropped away, what
// the camera wrote into them, and where they came from.
void ObjStore_TakeOnlyWhatIsShown(FamilyFile& target);
bool ObjStore_TakesOnlyWhatIsShown(const FamilyFile& target);

// The element's name in the container.
std::u16string ObjStore_StreamName(FILEID id);
std::optional<FILEID> ObjStore_ParseStreamName(std::u16string_view name);
// The id as messages show it; files up to format 24 named their objects so.
std::u16string ObjStore_PlainName(FILEID id);
std::optional<FILEID> ObjStore_ParsePlainName(std::u16string_view name);

// Brings the names of a file of format 24 or lower, and those inside its object storages, up to date.
void ObjStore_RenameOldStreams(FamilyFile& file);
void ObjStore_RenameSubStreams(FamilyFile& file);

// What only the picture layer can do; it fills the table in at start-up.
struct ObjectHooks {
    // The object's element is about to be emptied or copied: forget cached copies, close what is open.
    void (*drop)(const FamilyFile& file, FILEID id) = nullptr;
    // An attachment was copied with its object: the object's own record must name the new id.
    void (*copied)(FamilyFile& file, RecordNo attachment) = nullptr;
    // For a file that others get: stores in the target, for the attachment `to`, what is shown of a picture
    // and nothing else. False for what is no picture.
    bool (*copy_shown)(const FamilyFile& source, RecordNo picture, FamilyFile& target, RecordNo to) = nullptr;
    // Were both pictures read from a file of the same name?
    bool (*same_picture)(const FamilyFile& file, RecordNo a, RecordNo b) = nullptr;
};
void ObjStore_SetHooks(const ObjectHooks& hooks);
const ObjectHooks& ObjStore_GetHooks();

void ObjStore_Startup();  // Db_Startup calls it
