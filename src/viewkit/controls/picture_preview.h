#pragma once
// A control that shows a picture in a sunken frame: class VKWClassPicturePreview. It tells its parent of a
// double click with STN_DBLCLK.

#include "platform/ui/drawing/bitmap.h"
#include "platform/ui/images/image.h"
#include "storage/family_file.h"
#include "viewkit/drawing/gfx.h"

void PicPreview_Register();  // harmless when repeated
// The file must stay open while the picture shows. Attachment 0 leaves the frame empty.
void PicPreview_Show(Window preview, const FamilyFile& file, RecordNo attachment);
// The same for pictures that aren't stored.
void PicPreview_ShowImage(Window preview, PicImage image, int fit = FitNotLarger);
void PicPreview_ShowBitmap(Window preview, BitmapRef bitmap);
