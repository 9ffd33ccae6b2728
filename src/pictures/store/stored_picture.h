#pragma once
// A picture as the family file keeps it: the file, what the user did to it, and where it came from.

#include "pictures/store/object_change.h"
#include "pictures/store/picture_file.h"

struct StoredPicture {
    PictureFile file;  // false when the picture is damaged
    PictureEdit edit;
    AttchData data;

    Size size() const { return edit.SizeOf(file.info().size); }
    PicImage Render(int longest = INT_MAX) const { return file.Render(edit, longest); }
};

StoredPicture Pic_Load(const FamilyFile& file, RecordNo attachment);
// One that isn't stored yet, of the kind that fits it, and upright. `path`: the file that it was read from,
// if any.
StoredPicture Pic_New(PictureFile file, const std::string& path = {}, int compression = 0);
// Ready for Obj_StoreContent, with the bytes as they are. None when the file proves damaged.
std::optional<NewContent> Pic_MakeContent(const StoredPicture& picture);

// The path of the file that it was taken from; empty when there is none.
std::u16string Pic_GetFileName(const FamilyFile& file, RecordNo attachment);

// For those outside the family file: only what the user sees of it, with his contrast, and without the place
// and camera that the original may tell. Empty for what is no picture, or a damaged one.
std::string Pic_ExportJpeg(const FamilyFile& file, RecordNo attachment, int longest);
// The same as a file. False when there is nothing to write; a full disk raises its error.
bool Obj_ExportPicture(const FamilyFile& file, RecordNo attachment, const std::string& path, int longest);
