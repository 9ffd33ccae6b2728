#pragma once
// Where the characters of a line stand: what drawing, the caret and the mouse need, and counting pages
// doesn't.

#include <vector>

#include "richtext/layout/line_breaker.h"

// Characters side by side in one font and direction; or one tab, or one object.
struct Fragment {
    std::size_t begin = 0;
    std::size_t end = 0;
    std::uint32_t format = 0;
    int x = 0;  // its left edge, from the column's
    int width = 0;
    bool right_to_left = false;
    bool small_capitals = false;
    bool dots = false;  // a tab with a leader
};

// From left to right, aligned. A line without characters has one fragment without any.
std::vector<Fragment> Rich_PlaceLine(RichMetrics& metrics, const RichParagraph& paragraph,
                                     const RichLine& line);

// The x of a place within the fragment.
int Rich_OffsetX(RichMetrics& metrics, const RichParagraph& paragraph, const Fragment& fragment,
                 std::size_t offset);
