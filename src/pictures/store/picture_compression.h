#pragma once
// The user's ten settings for how small a picture is stored: 0 keeps the original, 9 is 28 : 1.
//
// A file that is small enough already is kept as it is, and so are pictures that JPEG would spoil, and
// files that hold more than one picture.

#include "pictures/store/picture_file.h"

inline constexpr int CompressionSettings = 10;

// What a picture will take in the family file, about. `memory_size`: three bytes for each pixel.
std::uint64_t PicCompress_Estimate(std::uint64_t memory_size, std::uint64_t file_size, int setting);
std::uint64_t PicCompress_MemorySize(Size pixels);
bool PicCompress_LosesDetail(const PictureFile& picture, int setting);
// The picture itself where nothing is to be gained.
PictureFile PicCompress_Apply(const PictureFile& picture, int setting);
