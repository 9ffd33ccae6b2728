#pragma once
// Pictures for others: what is shown, and nothing that only the file knows, such as who was cut off, where
// the camera was, and the folder that the picture came from.

#include <string>
#include <string_view>

#include "storage/family_file.h"

// The same JPEG or PNG file, with the same pixels, without the camera's data, texts, small previews and
// whatever stands behind the picture. Empty for other files.
std::string Pic_KeepOnlyPixels(std::string_view file);

// See ObjectHooks::copy_shown.
bool Pic_CopyShown(const FamilyFile& source, RecordNo picture, FamilyFile& target, RecordNo to);
