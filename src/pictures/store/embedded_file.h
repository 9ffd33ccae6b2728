#pragma once
// An object is a file of any kind, kept whole in the family file. It shows as its first page, its first frame
// or its drawing; else, or when the user prefers it, as a symbol with its name.

#include "pictures/store/object_change.h"

struct EmbeddedFile {
    std::string name;  // without folders
    SharedBytes bytes;
    bool as_icon = false;
};
NewContent Obj_MakeContent(const EmbeddedFile& embedded);
// None for a damaged object, and for one of a foreign kind.
std::optional<EmbeddedFile> Obj_LoadEmbedded(const FamilyFile& file, FILEID id);

enum class ObjectMedium { Document, Drawing, Sound, Film, Foreign };
struct ObjectInfo {
    ObjectMedium medium = ObjectMedium::Foreign;
    std::string name;          // safe to use as a file's name; empty for a foreign object
    std::u16string type_name;  // "PDF document"
    bool Plays() const { return medium == ObjectMedium::Sound || medium == ObjectMedium::Film; }
};
std::optional<ObjectInfo> Obj_GetInfo(const FamilyFile& file, FILEID id);  // none for a damaged one

// Sharper than its stored preview, for a drawing or a page; else none.
PicImage Obj_RenderStored(const FamilyFile& file, FILEID id, int longest);
