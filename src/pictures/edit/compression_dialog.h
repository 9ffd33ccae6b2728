#pragma once
// How small a picture is stored, and in which resolution it is taken from a Photo CD. The dialogs store
// nothing.

#include <cstdint>

#include "platform/ui/windows/window.h"
#include "storage/family_file.h"

struct CompressionChoice {
    int setting = 0;     // picture_compression.h
    int resolution = 0;  // 1 to 6
};
CompressionChoice PicCompress_Preferred(const FamilyFile& file);

// Each answers true when the user changed the choice. The first two tell what the picture will take.
bool PicCompress_RunForFile(Window owner, const FamilyFile& file, CompressionChoice& choice, Size pixels,
                            std::uint64_t file_size);
bool PicCompress_RunForPhotoCd(Window owner, const FamilyFile& file, CompressionChoice& choice,
                               int highest_resolution);
bool PicCompress_RunForPreferences(Window owner, CompressionChoice& choice);
