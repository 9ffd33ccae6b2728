#pragma once
// The pixels of stored pictures and objects, in the size that is asked for. They come from the smallest
// stored form that has enough of them, and are kept with the open file until newer ones need the room.

#include "pictures/store/object_streams.h"
#include "platform/ui/images/image.h"

// Smaller than `wanted` when it hasn't that many. None for a damaged picture, and for an object without a
// look.
PicImage Pic_GetPixels(const FamilyFile& file, RecordNo attachment, Size wanted, const ImageTone& tone = {});
void Pic_Forget(const FamilyFile& file, FILEID id);
void Pic_ForgetFile(FamilyFile& file);
