#include "charts/all_in_one/forest_layout.h"

#include <algorithm>
#include <map>
#include <ranges>

#include "charts/all_in_one/forest_rows.h"
#include "platform/base/progress.h"

namespace {

constexpr Length kRowGap = 480;

// Finds the x of columns: boxes and upright lines that share their centre. What is added to a row keeps clear
// of what was added to it before.
class Columns {
  public:
    int Add() {
        columns_.emplace_back();
        return static_cast<int>(columns_.size()) - 1;
    }

    // Rows `first` up to, but without, `end`.
    void Occupy(int column, int first, int end, Length width) {
        if (first >= end) return;
        columns_[column].x = std::max(columns_[column].x, width / 2);
        const auto behind = SplitAt(end);
        for (auto rows = SplitAt(first); rows != behind; rows = last_.erase(rows)) {
            const Edge& left = rows->second;
            if (left.column == NoBox) continue;
            columns_[left.column].right.push_back({column, left.reach + ChartBoxGap + width / 2});
            ++columns_[column].waits_for;
        }
        last_[first] = {column, width - width / 2};
    }

    // It stands as far right as it can, once all others have their places.
    void LeanRight(int column) { columns_[column].leans_right = true; }

    void Solve() {
        std::vector<Column*> order;
        for (Column& column : columns_)
            if (!column.waits_for) order.push_back(&column);
        for (std::size_t i = 0; i < order.size(); ++i) {
            for (const Edge& edge : order[i]->right) {
                Column& next = columns_[edge.column];
                next.x = std::max(next.x, order[i]->x + edge.reach);
                if (--next.waits_for == 0) order.push_back(&next);
            }
        }
        for (Column* column : order | std::views::reverse) {
            if (!column->leans_right) continue;
            column->x = INT64_MAX;
            for (const Edge& edge : column->right)
                column->x = std::min(column->x, columns_[edge.column].x - edge.reach);
        }
    }

    Length CentreOf(int column) const { return columns_[column].x; }

  private:
    struct Edge {
        int column = NoBox;
        Length reach = 0;  // from a centre to the right
    };
    struct Column {
        Length x = 0;
        std::vector<Edge> right;  // its neighbours
        int waits_for = 0;        // neighbours at the left that have no place yet
        bool leans_right = false;
    };

    std::map<int, Edge>::iterator SplitAt(int row) {
        return last_.try_emplace(row, std::prev(last_.upper_bound(row))->second).first;
    }

    std::vector<Column> columns_;
    // The last one in each row, from the key's row to the next key's: a line may pass thousands.
    std::map<int, Edge> last_{{0, {}}};
};

class Layout {
  public:
    Layout(const Forest& forest, const RelationEnds& path)
        : forest_(forest), boxes_(forest.boxes), places_(boxes_.size()), on_path_(boxes_.size()) {
        for (const int box : Forest_FindPath(forest, path)) on_path_[box] = true;
    }

    ForestChart Make(ChartMeasurer& measurer, bool level_siblings) {
        for (std::size_t box = 0; box < boxes_.size(); ++box) {
            WaitBox(static_cast<long long>(box), std::ssize(boxes_));
            if (!boxes_[box].who.individual) continue;
            const Extent size = measurer.Box(boxes_[box].who);
            places_[box] = {0, 0, size.width, size.height};
        }
        for (int tree = 0; tree < std::ssize(forest_.trees); ++tree) {
            const ForestRows rows = Forest_PlaceInRows(forest_, tree, level_siblings);
            StackRows(rows, forest_.trees[tree]);
            PlaceAcross(rows, forest_.trees[tree]);
            WaitBox_CheckAbort();
        }
        for (int box = 0; box < std::ssize(boxes_); ++box) {
            const ForestBox& each = boxes_[box];
            if (each.who.individual)
                chart_.sheet.boxes.push_back({BoxKind::Person, each.who, places_[box], each.generation});
            chart_.size.width = std::max(chart_.size.width, places_[box].right());
            AddMarriageLines(box);
            AddChildLines(box);
        }
        return std::move(chart_);
    }

  private:
    void StackRows(const ForestRows& rows, int first) {
        std::vector<Length> heights(rows.count), tops(rows.count);
        for (const int box : rows.order) {
            Length& height = heights[rows.row[box - first]];
            height = std::max(height, places_[box].height);
        }
        Length y = first ? chart_.size.height + kRowGap : 0;
        for (int row = 0; row < rows.count; y += heights[row++] + kRowGap) tops[row] = y;
        chart_.size.height = y - kRowGap;
        for (const int box : rows.order) {
            places_[box].y = tops[rows.row[box - first]];
            places_[box].height = heights[rows.row[box - first]];
        }
    }

    // Whom the first child stands below: the father, when he stands next to the mother and has the room.
    int AboveFirstChild(int parent) const {
        const int partner = boxes_[parent].partner;
        return partner != NoBox && boxes_[partner].next == parent && boxes_[partner].children.empty()
                   ? partner
                   : parent;
    }

    void PlaceAcross(const ForestRows& rows, int first) {
        Columns columns;
        std::vector<int> column_of(rows.order.size());
        for (const int box : rows.order) {
            const int parent = boxes_[box].parent, next = boxes_[box].next, row = rows.row[box - first];
            const bool first_child = parent != NoBox && boxes_[parent].children.front() == box;
            const int column = first_child ? column_of[AboveFirstChild(parent) - first] : columns.Add();
            column_of[box - first] = column;
            if (parent != NoBox) columns.Occupy(column, rows.row[parent - first] + 1, row, 0);  // its line
            columns.Occupy(column, row, row + 1, places_[box].width);
            if (next != NoBox && boxes_[next].partner == box) columns.LeanRight(column);
        }
        columns.Solve();
        Length left = INT64_MAX;
        for (const int box : rows.order) {
            places_[box].x = columns.CentreOf(column_of[box - first]) - places_[box].width / 2;
            left = std::min(left, places_[box].x);
        }
        for (const int box : rows.order) places_[box].x -= left;
    }

    // From each box to the next. The way to a spouse further out passes those in between.
    void AddMarriageLines(int person) {
        std::vector<int> row{person};
        for (int next = boxes_[person].next; next != NoBox && boxes_[next].partner == person;
             next = boxes_[next].next)
            row.push_back(next);
        bool on_path = false;
        for (std::size_t i = row.size() - 1; i > 0; --i) {
            on_path = on_path || (on_path_[person] && on_path_[row[i]]);
            const Place &a = places_[row[i - 1]], &b = places_[row[i]];
            chart_.sheet.AddDoubleLine({a.right(), b.middle(), b.x, b.middle()}, on_path);
        }
    }

    void AddChildLines(int parent) {
        const std::vector<int>& children = boxes_[parent].children;
        if (children.empty()) return;
        ChartSheet& sheet = chart_.sheet;
        const Place& above = places_[parent];
        const Length bar = above.bottom() + kRowGap / 2;
        // The bar over these children, and up to the parent if there is one to be seen.
        const auto join = [&](const std::vector<int>& some, bool on_path) {
            Length left = places_[some.front()].centre(), right = places_[some.back()].centre();
            if (boxes_[parent].who.individual) {
                sheet.AddLine({above.centre(), above.bottom(), above.centre(), bar}, on_path);
                left = std::min(left, above.centre());
                right = std::max(right, above.centre());
            }
            sheet.AddLine({left, bar, right, bar}, on_path);
            for (const int child : some) {
                const Place& below = places_[child];
                sheet.AddLine({below.centre(), bar, below.centre(), below.y}, on_path);
            }
        };
        join(children, false);
        if (!on_path_[parent]) return;
        std::vector<int> on_path;
        std::ranges::copy_if(children, std::back_inserter(on_path),
                             [&](int child) { return on_path_[child]; });
        if (!on_path.empty()) join(on_path, true);
    }

    const Forest& forest_;
    const std::vector<ForestBox>& boxes_;
    std::vector<Place> places_;
    std::vector<bool> on_path_;
    ForestChart chart_;
};

}  // namespace

ForestChart Forest_Layout(const Forest& forest, ChartMeasurer& measurer, const RelationEnds& path,
                          bool level_siblings) {
    return Layout(forest, path).Make(measurer, level_siblings);
}
