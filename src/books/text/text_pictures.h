#pragma once
// How large a picture is in a text, and how it is drawn. Lengths are 1/2400 inch. In the line it takes its
// own size, its caption's height and a frame on every side.

#include "books/text/text_item.h"
#include "viewkit/drawing/gfx.h"

inline constexpr int BookObjFrame = 240;

// Of a picture with that natural size, on a page whose text has the size `room`.
int BookObj_NewWidth(Size picture, Size room);
int BookObj_MaxWidth(Size picture, Size room);

Size BookObj_Room(const ViewState& view);
Size BookObj_NaturalSize(const ViewState& view, const BookObjEntry& entry);  // never without a width
// The picture `width` wide, as far as the page allows; 0: as wide as a new one.
RichObject BookObj_Sized(const ViewState& view, const BookObjEntry& entry, int number, int width);
inline int BookObj_WidthOf(const RichObject& object) { return std::max(object.width - 2 * BookObjFrame, 0); }
// After a change of the page, a caption or its font: all keep their widths.
void BookObj_RefitAll(const ViewState& view, BookText& text);

// The frame shows only with a brush.
void BookObj_Draw(const ViewState& view, const RenderContext& context, const BookObjEntry& entry,
                  const Rect& place, BrushRef frame);
