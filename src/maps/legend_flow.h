#pragma once
// Where the lines of a map's legend go, and the map among them: on pages, or on one large sheet. Arithmetic
// alone, in units of 1/2400 inch from the corner of what the title leaves.

#include <cstdint>
#include <span>
#include <vector>

#include "platform/ui/drawing/geometry.h"

struct LegendLine {
    enum Kind { Key, Heading, Fact, SeeAlso } kind = Fact;
    std::size_t place = 0;
    std::size_t part = 0;  // which of its facts, or which piece of its "see also"
    int height = 0;
    // Set by the flow. Lines stay in the order of page, then x, then y.
    int page = 1;
    Point corner;
};

inline constexpr int kLegendGap = 480;  // between columns
inline constexpr int kMapAir = 600;     // left and right of the map, and below it

struct LegendRoom {
    Size map;
    int column_width = 0;
    Size printable;  // of a page, without header and footer

    // ---- pages alone ----
    Size page;  // what the title leaves of one
    int footnote_height = 0;
    bool start_with_map = true;
};

struct LegendFlow {
    Point map;      // its corner, on page 1
    int pages = 1;  // of a book
    Size sheet;     // of a wall map: the box around everything
    // On pages the flow ends at a line that is higher than a page; else they are all placed.
    std::size_t placed = 0;
};

int LegendFlow_ColumnWidth(int page_width, int columns);
LegendFlow LegendFlow_OnPages(std::span<LegendLine> lines, const LegendRoom& room);
LegendFlow LegendFlow_OnWall(std::span<LegendLine> lines, const LegendRoom& room);

// The lines of those columns of a page that reach into the stretch from `left` to `right`.
std::span<const LegendLine> LegendFlow_Find(std::span<const LegendLine> lines, int column_width, int page,
                                            int left, int right);
