#pragma once
// Header and footer of a page: page number and date, or what a book prints there. The view base calls for them
// with the origin at the band's corner.

#include <string>

#include "boxes/box_formats.h"

void Box_PaintHeader(ViewState& view);
void Box_PaintFooter(ViewState& view);
// Sets header_height, footer_height and footer_offset. Box_LoadFormats calls it.
void Box_ReserveBands(ViewState& view);
// What is left of a page's height between them.
inline int Box_UsablePageHeight(const ViewState& view) {
    return view.page_metrics.printable.cy - view.header_height - view.footer_height;
}

// As it is printed on page `page` of the view: counted from its first page, or the book's.
std::u16string Box_PageNumberText(const ViewState& view, int page);
