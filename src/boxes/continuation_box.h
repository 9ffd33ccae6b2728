#pragma once
// The small box with an arrow that stands for a part of a tree on another page.

#include <string>

#include "boxes/box_border.h"
#include "texts/boxes.h"

struct Continuation {
    BoxDesign colors;          // of the frame, which always has one line, and the arrow
    int page = 0;              // of the view; in a book the book's number is shown
    bool arrow_first = false;  // at the left of the text
    bool points_left = false;
    int text = Text::Continuation;
};
// The same for every page, so that a layout needn't know the pages yet.
Size Box_MeasureContinuation(const ViewState& view, const RenderContext& context,
                             int text = Text::Continuation);
void Box_DrawContinuation(const ViewState& view, const RenderContext& context, const Rect& place,
                          const Continuation& continuation);

// A picture of the program at the left of a box and as high as that. Answers its right edge.
int Box_DrawBitmapLeft(const RenderContext& context, const BoxShape& shape, Point corner, bool draw,
                       const std::string& bitmap);
