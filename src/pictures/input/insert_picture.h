#pragma once
// Picture > Insert Picture from File: the user chooses a file, sees it, edits it; then it is stored.

#include <optional>

#include "pictures/store/stored_picture.h"
#include "platform/ui/windows/window.h"

// -> the attachment that shows the picture; 0 when the user cancelled or it failed, and nothing has changed
// then. With `replace` it takes the place of the attachment's picture, beginning at the file that this came
// from. Else it fills an attachment that is only a caption, or makes a new one: give that its owner at once,
// which belongs to the same action.
RecordNo Pic_InsertFromFile(FamilyFile& file, RecordNo attachment, Window window, bool replace);

// ---- steps that all ways in have in common ----

// Tells the user what is wrong with it, and asks about one that is cut off. True: go on.
bool Pic_CheckNew(Window window, const PictureFile& picture, std::u16string_view name);
// Checks it, lets the user edit it, and compresses it as its record says. None: not this one.
std::optional<NewContent> Pic_EditNew(Window window, StoredPicture picture, std::u16string_view name);
