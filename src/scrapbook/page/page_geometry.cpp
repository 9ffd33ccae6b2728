/*
 * Turns the window's size into a grid of equally spaced cells, and turns cell numbers into places,
 * points into cells and keys into a new selection. The grid is computed once in the constructor,
 * and the other functions rely on its columns, rows, corner and step. Cell numbers run on through
 * the whole scrapbook, so a place depends on the cell's number within its page.
 */
#include "scrapbook/page/page_geometry.h"

#include "platform/ui/windows/input.h"

namespace {

constexpr Size kLeastGap{15, 8};
constexpr int kTop = 40, kBottom = 32, kInset = 10, kCaptionHeight = 36, kButton = 18;

}  // namespace

ScrapGrid::ScrapGrid(Size window) {
    // At least one cell's width is kept even in a tiny window, so columns is 1 or more and the
    // divisions by it hold.
    const int width = std::max(window.cx - 2 * ScrapSideMargin - ScrapEdgeWidth, ScrapCellSize.cx);
    const int height = std::max(window.cy - kTop - kBottom, ScrapCellSize.cy);
    // n cells have n - 1 gaps, hence the one gap added. A window 1024 wide leaves 860, and 875 /
    // 199 gives 4 columns with a step of 676 / 3 = 225.
    columns = (width + kLeastGap.cx) / (ScrapCellSize.cx + kLeastGap.cx);
    rows = (height + kLeastGap.cy) / (ScrapCellSize.cy + kLeastGap.cy);
    // Across they reach from margin to margin; down each has as much room above as below.
    step = {columns > 1 ? (width - ScrapCellSize.cx) / (columns - 1) : 0, height / rows};
    corner = {ScrapSideMargin + (columns > 1 ? 0 : (width - ScrapCellSize.cx) / 2),
              kTop + (step.cy - ScrapCellSize.cy) / 2};
}

Rect ScrapGrid::PlaceOf(int cell) const {
    return Rect{0, 0, ScrapCellSize.cx, ScrapCellSize.cy}.moved(corner.x + cell % columns * step.cx,
                                                                corner.y + cell / columns % rows * step.cy);
}

std::optional<int> ScrapGrid::CellAt(Point at, int first_on_page) const {
    for (int cell = first_on_page; cell < first_on_page + PageSize(); ++cell)
        if (PlaceOf(cell).contains(at)) return cell;
    return std::nullopt;
}

Rect ScrapCell_Picture(const Rect& cell) {
    return Rect{cell.left, cell.top, cell.right, cell.bottom - kCaptionHeight}.grown(-kInset, -kInset);
}

Rect ScrapCell_Caption(const Rect& cell) {
    return {cell.left + kInset, cell.bottom - kCaptionHeight - 5, ScrapCell_Button(cell).left - 2,
            cell.bottom - 5};
}

Rect ScrapCell_Button(const Rect& cell) {
    return Rect{-kButton, -kButton, 0, 0}.moved(cell.right - 7, cell.bottom - 7);
}

int Scrap_CellAfterKey(const ScrapGrid& grid, int count, int selected, ScrapKey pressed) {
    const int page = grid.PageSize(), first = grid.FirstOnPageOf(selected), column = selected % grid.columns;
    const int last_item = std::max(count - 1, 0);
    // With 4 columns and 3 rows this is 9: Right on cell 3 leads to cell 12, the start of the next
    // page's first row.
    const int to_next_page = page - grid.columns + 1;  // from the end of a row to the same row there
    const auto or_stay = [&](int cell) { return cell >= 0 && cell <= count ? cell : selected; };
    switch (pressed.key) {
        case VK_TAB: return or_stay(selected + (pressed.shift ? -1 : 1));
        case VK_PRIOR: return or_stay(selected - page);
        // The free cell alone can make up the next page. If that page is shorter, the selection
        // ends on the free cell: 12 a page, 13 items, from 5 to 13 and not 17.
        case VK_NEXT: return first + page <= count ? std::min(selected + page, count) : selected;
        case VK_HOME: return pressed.ctrl ? 0 : first;
        case VK_END: return pressed.ctrl ? last_item : std::min(first + page - 1, last_item);
        case VK_LEFT: return or_stay(selected - (column > 0 ? 1 : to_next_page));
        case VK_RIGHT: return or_stay(selected + (column < grid.columns - 1 ? 1 : to_next_page));
        case VK_UP: return selected - grid.columns >= first ? selected - grid.columns : selected;
        case VK_DOWN:
            return selected + grid.columns < first + page ? or_stay(selected + grid.columns) : selected;
        default: return selected;
    }
}
