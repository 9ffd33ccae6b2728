#pragma once
// What lies behind a chart or report: a colour, and for trees a picture that may be tiled, fitted and faded.

#include "boxes/box_formats.h"

// Nothing while the view's `background` is off. It stays inside a frame of that style (TitleFrameStyle), which
// the caller draws round it. Box_PaintPageTitle does both.
void Box_PaintBackground(const ViewState& view, const RenderContext& context, int frame = 0);
Rect Box_GetPageRect(const ViewState& view);  // what it covers
// The whole chart with its title and border, or one page between header and footer.
Rect Box_ContentRect(const ViewState& view);

// For a render context: fade 100 is the picture as it is, 0 the palest.
int Box_Brightness(int fade);
