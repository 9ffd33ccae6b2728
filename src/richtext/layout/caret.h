#pragma once
// From a place in the text to a place on a page, and back. For a document with one paragraph at least.

#include "richtext/layout/pages.h"

struct CaretPlace {  // from the page's top left corner
    std::size_t page = 0;
    int x = 0;
    int top = 0;
    int height = 0;
};
// A place where a line was broken belongs to the line that begins there.
CaretPlace Rich_CaretAt(const RichLayout& layout, RichPosition position);
// The nearest place between two characters.
RichPosition Rich_PositionAt(const RichLayout& layout, std::size_t page, int x, int y);
