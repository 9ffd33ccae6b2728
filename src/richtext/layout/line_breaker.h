#pragma once
// One line of a paragraph: where it ends, and how high it is. A line depends only on where it begins, so any
// page can be broken again by itself.

#include <vector>

#include "richtext/layout/measuring.h"

struct TabJump {
    std::size_t at = 0;  // the tab character
    int to = 0;          // where the text behind it begins
    bool dots = false;
};

struct RichLine {
    std::size_t begin = 0;
    std::size_t end = 0;   // behind the last character that shows
    std::size_t next = 0;  // where the following line begins: behind the blanks or the line break
    bool last = false;     // of its paragraph
    int left = 0;          // the room between the indents, from the column's left edge
    int right = 0;
    int ascent = 0;
    int height = 0;
    std::vector<TabJump> tabs;
};

// Takes one character at least, however narrow the column is.
RichLine Rich_BreakLine(RichMetrics& metrics, const RichParagraph& paragraph, std::size_t begin,
                        int column_width);
