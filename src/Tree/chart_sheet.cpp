/*
 * Collects the boxes, lines and labels of a laid-out chart and finds the box at a point. Lines are
 * put in order as they are added, and a double line is two single ones. Boxes are known by their
 * index, so HitTest's answer holds only while their order stays the same.
 */
#include "Tree/chart_sheet.h"

#include <algorithm>
#include <utility>

// Spans the gap between the two as well: x 0 to 10 and x 20 to 25 give a width of 25. A place
// without size still counts with its corner.
Place Place_Union(const Place& a, const Place& b) {
    const Length x = std::min(a.x, b.x), y = std::min(a.y, b.y);
    return {x, y, std::max(a.right(), b.right()) - x, std::max(a.bottom(), b.bottom()) - y};
}

void ChartSheet::AddLine(ChartLine line, bool on_path) {
    if (line.x1 == line.x2 && line.y1 == line.y2) return;
    // Swapping x and y separately is right only for level and upright lines; a slanting one could
    // be mirrored.
    if (line.x1 > line.x2) std::swap(line.x1, line.x2);
    if (line.y1 > line.y2) std::swap(line.y1, line.y2);
    (on_path ? path : lines).push_back(line);
}

void ChartSheet::AddDoubleLine(ChartLine line, bool on_path) {
    constexpr Length apart = 60;  // each from the middle
    // The pair is shifted across its direction: a level line at y 500 becomes two, at 440 and 560.
    const bool level = line.y1 == line.y2;
    for (const Length side : {-apart, apart}) {
        const Length dx = level ? 0 : side, dy = level ? side : 0;
        AddLine({line.x1 + dx, line.y1 + dy, line.x2 + dx, line.y2 + dy}, on_path);
    }
}

void ChartSheet::Move(Length dx, Length dy) {
    for (ChartBox& box : boxes) box.place.x += dx, box.place.y += dy;
    for (RowLabel& label : labels) label.x += dx, label.y += dy;
    for (std::vector<ChartLine>* list : {&lines, &path})
        for (ChartLine& line : *list) line.x1 += dx, line.y1 += dy, line.x2 += dx, line.y2 += dy;
}

int ChartSheet::HitTest(Length x, Length y) const {
    // Where the user has moved boxes onto each other, the last one is on top.
    const auto hit = std::find_if(boxes.rbegin(), boxes.rend(), [&](const ChartBox& box) {
        const Place& place = box.place;
        return box.kind != BoxKind::Empty && x >= place.x && x < place.right() && y >= place.y &&
               y < place.bottom();
    });
    // Turns the reverse iterator into an index: with three boxes, a hit on the last gives 2, and
    // no hit gives -1.
    return static_cast<int>(boxes.rend() - hit) - 1;
}
