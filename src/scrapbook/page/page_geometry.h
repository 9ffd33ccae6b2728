#pragma once
// Where the cells of a scrapbook's page lie, and where the keys lead. In pixels of the window.
//
// A scrapbook of `count` items has the cells 0 to `count`: the last is the free one, where the next item
// goes.

#include <optional>

#include "platform/ui/drawing/geometry.h"

inline constexpr Size ScrapCellSize{184, 200};
inline constexpr int ScrapSideMargin = 75,
                     ScrapEdgeWidth = 14;  // at the right the edges of the pages below show

struct ScrapGrid {
    explicit ScrapGrid(Size window = {});

    int PageSize() const { return columns * rows; }
    int FirstOnPageOf(int cell) const { return cell - cell % PageSize(); }
    Rect PlaceOf(int cell) const;  // on its page
    std::optional<int> CellAt(Point at, int first_on_page) const;

    int columns = 1, rows = 1;
    Point corner;  // of the first cell
    Size step;
};

// The parts of a cell.
Rect ScrapCell_Picture(const Rect& cell);
Rect ScrapCell_Caption(const Rect& cell);
Rect ScrapCell_Button(const Rect& cell);

struct ScrapKey {
    int key;  // VK_...
    bool shift = false, ctrl = false;
};
// The cell that is selected afterwards.
int Scrap_CellAfterKey(const ScrapGrid& grid, int count, int selected, ScrapKey pressed);
