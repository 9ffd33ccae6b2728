#pragma once
// What a camera notes about a photo: how it was held.

#include <string_view>

// 1 to 8, as TIFF files count: 1 upright, 3 upside down, 6 and 8 on its sides; 2, 4, 5 and 7 are mirrored. 0
// when the data don't tell. They begin with "MM" or "II".
int Exif_Orientation(std::string_view data);
// The data in a PNG or WebP file; empty without any.
std::string_view Exif_Find(std::string_view file);
