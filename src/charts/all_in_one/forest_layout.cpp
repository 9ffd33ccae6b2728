/*
 * Turns the boxes of a forest into a sheet of boxes and lines with a total size. Make measures the
 * boxes, has the forest placed and compacted, and reads the rows back only after that, because the
 * moves up and down still change them. StackRows then gives each box its place, tree after tree,
 * and the marriage and child lines run between those places. One Layout makes one chart, since
 * Make moves the result out.
 */
#include "charts/all_in_one/forest_layout.h"

#include <algorithm>

#include "charts/all_in_one/forest_columns.h"
#include "charts/all_in_one/forest_compaction.h"
#include "platform/base/progress.h"

namespace {

// The bar over the children runs halfway down this gap, 240 below the parents' row. The same gap
// parts two trees.
constexpr Length kRowGap = 480;

class Layout {
  public:
    Layout(Forest& forest, const ForestSettings& settings)
        : forest_(forest), boxes_(forest.boxes), settings_(settings) {}

    ForestChart Make(ChartMeasurer& measurer) {
        for (std::size_t box = 0; box < boxes_.size(); ++box) {
            WaitBox(static_cast<long long>(box), std::ssize(boxes_));
            // Such a box keeps the size it came with and gets no box on the sheet, but its place
            // still serves the bar over its children.
            if (!boxes_[box].who.individual) continue;
            const Extent size = measurer.Box(boxes_[box].who);
            boxes_[box].width = static_cast<int>(size.width);
            boxes_[box].height = static_cast<int>(size.height);
        }
        Forest_PlaceAcross(forest_);
        Forest_MoveUp(forest_);
        if (settings_.also_down) Forest_MoveDown(forest_);
        Forest_CloseGaps(forest_);
        places_.resize(boxes_.size());
        on_path_.resize(boxes_.size());
        for (const int box : Forest_FindPath(forest_, settings_.path)) on_path_[box] = true;
        for (int tree = 0; tree < std::ssize(forest_.trees); ++tree) StackRows(tree);
        for (int box = 0; box < std::ssize(boxes_); ++box) {
            const ForestBox& each = boxes_[box];
            if (each.who.individual)
                chart_.sheet.boxes.push_back({BoxKind::Person, each.who, places_[box], each.generation});
            AddMarriageLine(box);
            AddChildLines(box);
        }
        PutLowestLast(chart_.sheet.boxes);
        return std::move(chart_);
    }

  private:
    static void PutLowestLast(std::vector<ChartBox>& boxes) {
        if (boxes.size() < 3) return;
        const auto place = [](const ChartBox& box) { return std::pair(box.place.y, box.place.x); };
        // Of boxes equally low the one furthest right counts. With y of 0, 900 and 480 the last
        // two change places; the first is left alone.
        std::iter_swap(std::ranges::max_element(boxes.begin() + 1, boxes.end(), {}, place), boxes.end() - 1);
    }

    void StackRows(int tree) {
        struct Row {
            Length y = 0, height = 0;
        };
        std::vector<Row> rows;
        for (const int box : forest_.BoxesOf(tree)) {
            const ForestBox& own = boxes_[box];
            if (own.row >= std::ssize(rows)) rows.resize(own.row + 1);
            rows[own.row].height = std::max<Length>(rows[own.row].height, own.height);
        }
        // Rows of 300 and 200 in the first tree lie at 0 and 780 and leave a height of 980, so the
        // next tree starts at 1460. The trees have to be stacked in order for this.
        Length y = tree ? chart_.size.height + kRowGap : 0;
        for (Row& row : rows) {
            row.y = y;
            chart_.size.height = y + row.height;
            y = chart_.size.height + kRowGap;
        }
        for (const int box : forest_.BoxesOf(tree)) {
            const auto [row_y, height] = rows[boxes_[box].row];
            places_[box] = {boxes_[box].x, row_y, boxes_[box].width, height};
            chart_.size.width = std::max(chart_.size.width, places_[box].right());
        }
    }

    // From the box before. The way to a spouse further out passes those in between.
    void AddMarriageLine(int spouse) {
        const int person = boxes_[spouse].partner;
        if (person == NoBox) return;
        // Looks from the last spouse inwards, up to and including this one. If the person and only
        // the second of two spouses are on the path, both the line to the first and the one on to
        // the second are marked.
        bool on_path = false;
        for (int box = boxes_[person].last_spouse; box != boxes_[spouse].beside; box = boxes_[box].beside)
            on_path = on_path || on_path_[box];
        const Place a = places_[boxes_[spouse].beside], b = places_[spouse];
        chart_.sheet.AddDoubleLine({a.right(), b.middle(), b.x, b.middle()}, on_path && on_path_[person]);
    }

    // The bar over these children, and up to the parent if there is one to be seen.
    void AddChildLines(int parent, const std::vector<int>& children, bool on_path) {
        if (children.empty()) return;
        ChartSheet& sheet = chart_.sheet;
        const Place above = places_[parent];
        const Length bar = above.bottom() + kRowGap / 2;
        Length left = places_[children.front()].centre(), right = places_[children.back()].centre();
        if (boxes_[parent].who.individual) {
            sheet.AddLine({above.centre(), above.bottom(), above.centre(), bar}, on_path);
            // Stretches the bar to the parent when these children all stand to one side: with the
            // parent at 500 and children at 700 and 900 it runs from 500 to 900.
            left = std::min(left, above.centre());
            right = std::max(right, above.centre());
        }
        if (left < right) sheet.AddLine({left, bar, right, bar}, on_path);
        for (const int child : children) {
            const Place below = places_[child];
            sheet.AddLine({below.centre(), bar, below.centre(), below.y}, on_path);
        }
    }

    void AddChildLines(int parent) {
        std::vector<int> children, on_path;
        for (int child = boxes_[parent].first_child; child != NoBox; child = boxes_[child].younger) {
            children.push_back(child);
            if (on_path_[parent] && on_path_[child]) on_path.push_back(child);
        }
        // The marked lines are added after the plain ones and cover only the way to the children
        // on the path. With the parent at 300 and just the child at 500 on it, the marked bar runs
        // from 300 to 500.
        AddChildLines(parent, children, false);
        AddChildLines(parent, on_path, true);
    }

    Forest& forest_;
    std::vector<ForestBox>& boxes_;
    const ForestSettings& settings_;
    std::vector<Place> places_;
    std::vector<bool> on_path_;
    ForestChart chart_;
};

}  // namespace

ForestChart Forest_Layout(Forest& forest, ChartMeasurer& measurer, const ForestSettings& settings) {
    return Layout(forest, settings).Make(measurer);
}
