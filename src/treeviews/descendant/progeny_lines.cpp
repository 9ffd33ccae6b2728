/*
 * Draws the connections of one descendant at a time, from the places that the boxes have now. The
 * boxes of descendant and spouses are united first, because lines to children who were moved up go
 * round all of them. Children hang from the box of the parent who lists them, by a stem beside a
 * column or a bar above a row. Couples get double lines from neighbour to neighbour, or from the
 * descendant to each spouse once somebody has left the line.
 */
#include "treeviews/descendant/progeny_lines.h"

#include <algorithm>

#include "Tree/layout/placement.h"
#include "boxes/connectors.h"
#include "charts/chart_view.h"
#include "treeviews/descendant/progeny.h"

namespace {

constexpr Length kClearance = ProgenyRowGap / 2;  // of a line that passes a box
constexpr Length kStem = 240;                     // from a box's left edge to the line of its column
constexpr int kDoubleLineGap = 48;
constexpr int kThinPen = 1;  // of couples who only head a later page

struct Corner {
    Length x, y;
};
void AddRoute(ChartSheet& sheet, std::initializer_list<Corner> corners, bool on_path) {
    for (auto to = corners.begin() + 1; to != corners.end(); ++to)
        sheet.AddLine({to[-1].x, to[-1].y, to->x, to->y}, on_path);
}

// ---- children ----

void AddColumnLines(ChartSheet& sheet, const TreeNode& parent) {
    const Place& from = parent.place;
    // At most halfway across, so that the stem still meets a narrow box: a width of 300 gives 150
    // instead of 240.
    const Length x = from.x + std::min(kStem, from.width / 2);
    // Starting from the parent's own edges keeps the stem out of the box. With no child above, or
    // none below, that part has no length.
    Length top = from.y, bottom = from.bottom();
    for (const TreeNode* child : parent.children) {
        const Length y = child->place.middle(),
                     side = child->place.x > x ? child->place.x : child->place.right();
        top = std::min(top, y);
        bottom = std::max(bottom, y);
        sheet.AddLine({x, y, side, y});
        // The path begins at the parent's nearer edge: for a box from 0 to 100 and a child at 300,
        // clamp gives 100.
        if (parent.on_path && child->on_path)
            AddRoute(sheet, {{x, std::clamp(y, from.y, from.bottom())}, {x, y}, {side, y}}, true);
    }
    sheet.AddLine({x, top, x, from.y});
    sheet.AddLine({x, from.bottom(), x, bottom});
}

// Children hang from a bar below their parent. Those who were moved up are reached round the outside of
// `couple`, and from above like the others.
void AddRowLines(ChartSheet& sheet, const TreeNode& parent, const Place& couple) {
    const Place& from = parent.place;
    const auto is_below = [&](const TreeNode* child) {
        return child->place.y >= from.bottom() + kClearance / 2;
    };
    const auto side_of = [&](const TreeNode* child) { return child->place.centre() < from.centre() ? 0 : 1; };

    // Half the largest value, so that subtracting a negative bottom can't overflow. With nobody
    // below, `way` then comes out as kClearance.
    constexpr Length none = INT64_MAX / 2;
    Length first_top = none;
    // For the left and the right side: the height at which lines cross above the highest child who
    // isn't below, and the x at which they climb there. Children on one side share both.
    Length over[] = {INT64_MAX, INT64_MAX}, round[] = {couple.x - kClearance, couple.right() + kClearance};
    for (const TreeNode* child : parent.children) {
        const Place& place = child->place;
        if (is_below(child))
            first_top = std::min(first_top, place.y);
        else
            over[side_of(child)] = std::min(over[side_of(child)], place.y - kClearance);
    }
    for (const TreeNode* child : parent.children) {
        // The way up must not lead through the child itself.
        const Place& place = child->place;
        Length& x = round[side_of(child)];
        if (!is_below(child) && x > place.x - kClearance / 2 && x < place.right() + kClearance / 2)
            x = side_of(child) ? place.right() + kClearance : place.x - kClearance;
    }
    // Near the parent, also where a page break has moved the children on; near children who were moved.
    const Length way = std::min(kClearance, (first_top - from.bottom()) / 2);
    const bool moved = first_top != none && std::ranges::any_of(parent.children, &TreeNode::moved);
    // `way` is at most half the gap, which keeps the bar between the parent and the nearest child.
    // Up to a gap of ProgenyRowGap both formulas give its middle; in a larger one the bar keeps
    // kClearance from the side chosen.
    const Length bar = moved ? first_top - way : from.bottom() + way;

    const Corner start{from.centre(), from.bottom()}, fork{from.centre(), bar};
    Length left = fork.x, right = fork.x;
    for (const TreeNode* child : parent.children) {
        const Corner end{child->place.centre(), child->place.y};
        const bool on_path = parent.on_path && child->on_path;
        const Length branch = is_below(child) ? end.x : round[side_of(child)];
        left = std::min(left, branch);
        right = std::max(right, branch);
        // The path gets lines of its own along the bar, since the bar is drawn once for all
        // children and without the mark.
        if (on_path) AddRoute(sheet, {start, fork, {branch, bar}}, true);
        const Length y = over[side_of(child)];
        if (is_below(child))
            AddRoute(sheet, {{branch, bar}, end}, on_path);
        else
            AddRoute(sheet, {{branch, bar}, {branch, y}, {end.x, y}, end}, on_path);
    }
    AddRoute(sheet, {start, fork}, false);
    sheet.AddLine({left, bar, right, bar});
}

// ---- spouses ----

// Just outside the box, as all lines here end.
Anchor EdgeOf(const Rect& box, Side side) {
    return Conn_AnchorPoint({box.left, box.top, box.right + 1, box.bottom + 1}, side);
}

// Straight where the boxes face each other, else with bends.
std::pair<Anchor, Anchor> EndsBetween(Rect a, Rect b) {
    constexpr int least = kClearance;
    // From here on `a` is the box further left, or the upper one where they overlap sideways or
    // nearly do.
    if (b.right + least / 2 <= a.left || (a.right + least / 2 > b.left && b.top < a.top)) std::swap(a, b);
    if (a.right + least / 2 <= b.left) {
        std::pair ends(EdgeOf(a, Side::Right), EdgeOf(b, Side::Left));
        const int top = std::max(a.top, b.top), bottom = std::min(a.bottom, b.bottom);
        // With `a` from 0 to 100 and `b` from 40 to 200, the shared stretch is 40 to 100 and both
        // ends go to 70, provided that its 60 reach `least`.
        if (bottom - top >= least) ends.first.point.y = ends.second.point.y = top + (bottom - top) / 2;
        return ends;
    }
    if (a.bottom <= b.top) {
        std::pair ends(EdgeOf(a, Side::Bottom), EdgeOf(b, Side::Top));
        const int left = std::max(a.left, b.left), right = std::min(a.right, b.right);
        if (right - left >= least)
            ends.first.point.x = ends.second.point.x = left + std::min<int>(kStem, (right - left) / 2);
        return ends;
    }
    // Left over are boxes at one height with less than least / 2 between them. That is too narrow
    // for a line, so it leaves the side of one and enters the other from above.
    return {EdgeOf(a, a.left < b.left ? Side::Right : Side::Left), EdgeOf(b, Side::Top)};
}

void AddDoubleLine(ChartSheet& sheet, const Place& a, const Place& b, int pen, bool on_path) {
    const Rect first = ToRect(a), second = ToRect(b);
    if (!Rect_Intersect(first, second).empty()) return;
    const auto [from, to] = EndsBetween(first, second);
    for (const std::vector<Point>& line : Conn_DoubleLine({.width = pen}, kDoubleLineGap, from, to))
        for (std::size_t i = 1; i < line.size(); ++i)
            sheet.AddLine({line[i - 1].x, line[i - 1].y, line[i].x, line[i].y, pen == kThinPen}, on_path);
}

// Do they still stand in one row, or one column, in their order?
bool InLine(const std::vector<const TreeNode*>& boxes) {
    // Looks for a pair of neighbours that breaks the line. Middles may differ by 1, since centring
    // halves heights and can round.
    return std::ranges::adjacent_find(boxes, [](const TreeNode* first, const TreeNode* second) {
               const Place &a = first->place, &b = second->place;
               return first->column_row ? a.x != b.x || a.bottom() > b.y
                                        : std::abs(a.middle() - b.middle()) > 1 || a.right() > b.x;
           }) == boxes.end();
}

void AddMarriageLines(ChartSheet& sheet, const TreeNode& node, int pen) {
    std::vector<const TreeNode*> all(node.spouses.begin(), node.spouses.end());
    all.insert(all.begin() + SpousesBefore(node), &node);
    if (!InLine(all)) {
        for (const TreeNode* spouse : node.spouses)
            AddDoubleLine(sheet, node.place, spouse->place, pen, node.on_path && spouse->on_path);
        return;
    }
    // The way to a spouse further out passes those in between.
    const auto on_path = [](const TreeNode* box) { return box->on_path; };
    // A piece is on the path when people on the path stand at both sides of it. In S1, N, S2, S3
    // with N and S3 on the path, N to S2 and S2 to S3 are marked, and S1 to N isn't.
    for (auto next = all.begin() + 1; next != all.end(); ++next)
        AddDoubleLine(
            sheet, next[-1]->place, (*next)->place, pen,
            node.on_path && std::any_of(all.begin(), next, on_path) && std::any_of(next, all.end(), on_path));
}

void AddChildLines(ChartSheet& sheet, const TreeNode& parent, const Place& couple) {
    if (parent.children.empty()) return;
    // Placing numbers a column as a whole, so the first child speaks for all of them.
    if (parent.children.front()->column_row) return AddColumnLines(sheet, parent);
    AddRowLines(sheet, parent, couple);
}

}  // namespace

void DescLay_AddLines(ChartSheet& sheet, const TreeNode& descendant, int pen) {
    // The call for their descendant covers spouses; going on here would draw lines twice.
    if (descendant.who.marriage) return;
    Place couple = descendant.place;
    for (const TreeNode* spouse : descendant.spouses) couple = Place_Union(couple, spouse->place);
    AddChildLines(sheet, descendant, couple);
    if (descendant.spouses.empty()) return;
    AddMarriageLines(sheet, descendant, descendant.kind == BoxKind::Clone ? kThinPen : pen);
    for (const TreeNode* spouse : descendant.spouses) AddChildLines(sheet, *spouse, couple);
}
