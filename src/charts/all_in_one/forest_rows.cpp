#include "charts/all_in_one/forest_rows.h"

#include <algorithm>

namespace {

// A box's branch is what the order reaches from it. All counts are rows.
struct Branch {
    int above = 0;        // how far it reaches above the box
    int below = 0;        // and below
    int lift = 0;         // from the box's parent down to the box
    int entry = NoBox;    // where the family of the next box is entered
    int entry_above = 0;  // how far above this box that is
    int to_spouse = -1;   // generations down to the spouse whose ancestor it is; 0 for herself
    int row_below = 0;    // of a head: how far the children of its row reach, as far as they are placed
};

class RowPlacer {
  public:
    RowPlacer(const Forest& forest, int tree, bool level_siblings)
        : boxes_(forest.boxes),
          first_(forest.trees[tree]),
          level_siblings_(level_siblings),
          branches_((tree + 1 < std::ssize(forest.trees) ? forest.trees[tree + 1] : std::ssize(boxes_)) -
                    first_) {}

    ForestRows Place() {
        int top = first_;
        while (boxes_[top].parent != NoBox) top = HeadAbove(top);
        ForestRows rows{.order = MeasureBranches(top), .row = std::vector<int>(branches_.size())};
        rows.row[top - first_] = Of(top).above;
        rows.count = Of(top).above + Of(top).below + 1;
        for (const int box : rows.order) {
            const int row = rows.row[box - first_];
            for (const int child : boxes_[box].children) rows.row[child - first_] = row + Of(child).lift;
            if (Of(box).entry != NoBox) rows.row[Of(box).entry - first_] = row - Of(box).entry_above;
        }
        return rows;
    }

  private:
    Branch& Of(int box) { return branches_[box - first_]; }
    int HeadAbove(int box) const { return boxes_[boxes_[box].parent].head; }

    // Each after all that it reaches. -> the order
    std::vector<int> MeasureBranches(int top) {
        struct Visit {
            int box;
            std::size_t step = 0;  // its children, the box beside it, the end
        };
        std::vector<int> order{top};
        std::vector<Visit> open{{top}};
        while (!open.empty()) {
            const int box = open.back().box;
            const std::size_t step = open.back().step++;
            const std::vector<int>& children = boxes_[box].children;
            int reached = NoBox;
            if (step < children.size()) {
                reached = children[step];
            } else if (step == children.size()) {
                LiftChildren(box);
                if (boxes_[box].next != NoBox) reached = Of(box).entry = FindEntry(boxes_[box].next);
            } else {
                if (boxes_[box].next != NoBox) AddNext(box);
                open.pop_back();
            }
            if (reached == NoBox) continue;
            order.push_back(reached);
            open.push_back({reached});
        }
        return order;
    }

    int FindEntry(int spouse) {
        int box = spouse;
        for (int generations = 0; boxes_[box].parent != NoBox; box = HeadAbove(box))
            Of(box).to_spouse = generations++;
        return box;
    }

    void LiftChildren(int parent) {
        const ForestBox& box = boxes_[parent];
        // Nothing passes over the last child of a row: the ancestors of its spouses may rise beside the
        // parents.
        const auto least_lift = [&](int child) {
            return 1 + (child == box.children.back() && box.next == NoBox ? 0 : Of(child).above);
        };
        int common_lift = 0;
        if (level_siblings_)
            for (const int child : box.children) common_lift = std::max(common_lift, least_lift(child));

        int& row_below = Of(box.head).row_below;
        for (const int child : box.children) {
            Branch& branch = Of(child);
            branch.lift = std::max(least_lift(child), common_lift);
            if (branch.to_spouse >= 0) branch.lift = std::max(branch.lift, row_below + 1 - branch.to_spouse);
            row_below = std::max(row_below, branch.lift + branch.below);
            Include(parent, branch, branch.lift);
        }
    }

    void AddNext(int box) {
        Branch& branch = Of(box);
        for (int each = boxes_[box].next; each != branch.entry; each = HeadAbove(each))
            branch.entry_above += Of(each).lift;
        Include(box, Of(branch.entry), -branch.entry_above);
    }

    void Include(int box, const Branch& part, int rows_down) {
        Of(box).above = std::max(Of(box).above, part.above - rows_down);
        Of(box).below = std::max(Of(box).below, part.below + rows_down);
    }

    const std::vector<ForestBox>& boxes_;
    const int first_;
    const bool level_siblings_;
    std::vector<Branch> branches_;
};

}  // namespace

ForestRows Forest_PlaceInRows(const Forest& forest, int tree, bool level_siblings) {
    return RowPlacer(forest, tree, level_siblings).Place();
}
