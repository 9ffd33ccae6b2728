#pragma once
// Measuring and drawing what an attachment shows, on screen and paper alike.

#include "storage/family_file.h"
#include "viewkit/drawing/gfx.h"

// Its natural size in a view's units, 1/2400 inch: 96 pixels make an inch, and its longer side takes at most
// 8 inches. 0 x 0 when the attachment is 0 or only a caption. Reads nothing but the attachment.
Size Obj_GetSize(const FamilyFile& file, RecordNo attachment);
int Obj_GetContrast(const FamilyFile& file, RecordNo attachment);  // -100 to 100

// Beside those of PictureFit.
enum ObjDrawFlags {
    ObjSelected = 0x80,  // inverted, on the screen only
    ObjFaded = 0x100,    // the context's brightness also takes the contrast away: 200 leaves white
};
// As large as fits into the room; a damaged picture as a symbol. False when there is nothing to draw.
bool Obj_Draw(const RenderContext& context, const FamilyFile& file, RecordNo attachment, const Rect& room,
              int flags);
// Does the slow part of it ahead, for a picture that is likely to be shown next.
void Obj_Preload(const RenderContext& context, const FamilyFile& file, RecordNo attachment, const Rect& room,
                 int flags);
