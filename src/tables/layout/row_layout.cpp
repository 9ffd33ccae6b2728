/*
 * Stacks rows down a page until one no longer fits, and moves the progress box for long loops.
 */
#include "tables/layout/row_layout.h"

#include "platform/base/progress.h"

std::optional<Rect> RowLayout::Place(std::size_t row, std::span<const Rect> placed, const Rect& room) const {
    const Size size = RowSize(row);
    const int top = placed.empty() ? room.top : placed.back().bottom + GapBefore(row);
    if (!placed.empty() && top + size.cy > room.bottom) return {};
    // Only a page's first row can be cut: top 100, height 900 and room down to 700 leave 600.
    return Rect{0, top, size.cx, std::clamp(room.bottom, top, top + size.cy)};
}

void RowLayout_Progress(std::size_t row, std::size_t count) {
    if (row % 1024 == 0) WaitBox(static_cast<long long>(row), static_cast<long long>(count));
}
