/*
 * Plain values that describe brushes and pens, with defaults for the numbers.
 */
#pragma once

#include "platform/ui/drawing/bitmap.h"

struct BrushHandle {
    ColorRef color = 0;  // NO_COLOR: hollow
    BitmapRef pattern;
};

struct PenHandle {
    int style = PS_SOLID;
    int width = 0;
    ColorRef color = 0;
};
