#include "charts/all_in_one/forest_compaction.h"

#include <algorithm>
#include <map>
#include <set>

#include "charts/all_in_one/runs.h"
#include "platform/base/progress.h"

namespace {

// The groups are taken one by one and pushed against those who have been moved before. What these leave free
// is known for each x: it ends at a level, of which each row has two, its boxes and the bars below them.
class Compaction {
  public:
    Compaction(Forest& forest, int tree) : forest_(forest), boxes_(forest.boxes), all_(forest.BoxesOf(tree)) {
        for (const int box : all_)
            if (boxes_[box].partner == NoBox) groups_.push_back(box);
    }

    // Somebody's second box stays with the first, which rises after it: so both are moved again, until they
    // agree. A few rounds are enough, but for a box here and there.
    void MoveUp() {
        constexpr int most_rounds = 4;
        for (const int box : all_) rows_before_.push_back(boxes_[box].row);
        // Bars reach to the right, below those who stand there: these go up before, and down afterwards.
        std::ranges::sort(groups_, {},
                          [&](int group) { return std::pair(boxes_[group].row, -boxes_[group].x); });
        std::map<int, int> highest;  // rows of second boxes
        for (int round = 0; round < most_rounds; ++round) {
            MoveUp(highest);
            bool agree = true;
            for (const int group : groups_) {
                const int first = boxes_[group].same;
                if (first == NoBox) continue;
                const int row = std::min(boxes_[first].row, RowBefore(group));
                agree = agree && boxes_[group].row >= row;
                highest[group] = row;
            }
            if (agree) return;
        }
    }

    void MoveDown() {
        std::ranges::sort(groups_, {},
                          [&](int group) { return std::pair(-boxes_[group].row, boxes_[group].x); });
        Runs<Taken> highest({2 * boxes_[groups_.front()].row + 2});
        for (const int group : groups_) {
            WaitBox_CheckAbort();
            int row = LowestUseful(group);
            ForEachExtent(group, [&](int from, int to, int level, int) {
                highest.ForEach(from, to, [&](const Taken& taken) {
                    row = std::min(row, (taken.level - level - 1) / 2);
                });
            });
            Put(group, row, highest, kBoxes);
        }
        DropEmptyRows();
    }

  private:
    static constexpr int kBoxes = 0, kBars = 1;  // levels

    struct Taken {
        int level;
        int siblings_of = NoBox;  // whose children hang from the bar here
    };

    int RowBefore(int box) const { return rows_before_[box - all_.front()]; }

    void MoveUp(const std::map<int, int>& highest) {
        // Among the children of others he would look like one of them. But if he stands there and none of
        // them moves, the chart would only grow by moving him.
        const auto may_join = [&](int group, int parent) {
            return HasAny(&ForestBox::parent, group) ||
                   (RowBefore(parent) == boxes_[parent].row && RowBefore(parent) + 1 == RowBefore(group));
        };

        Runs<Taken> lowest({-1});
        for (const int group : groups_) {
            WaitBox_CheckAbort();
            const auto limit = highest.find(group);
            int row = limit == highest.end() ? 0 : limit->second;
            ForEachExtent(group, [&](int from, int to, int level, int) {
                lowest.ForEach(from, to, [&](const Taken& taken) {
                    row = std::max(row, (taken.level - level + 2) / 2);
                    if (const int parent = taken.siblings_of;
                        parent != NoBox && level == kBoxes && !may_join(group, parent))
                        row = std::max(row, boxes_[parent].row + 2);
                });
            });
            Put(group, row, lowest, kBars);
        }
    }

    void ForEachMember(int group, auto visit) const {
        for (int box = forest_.LastOfGroup(group); box != NoBox; box = boxes_[box].beside) visit(box);
    }

    // What a group takes of each level, with the room at the right. Nobody comes between a couple, however
    // far apart they stand.
    void ForEachExtent(int group, auto visit) const {
        const ForestBox& last = boxes_[forest_.LastOfGroup(group)];
        visit(boxes_[group].x, last.x + last.width + ChartBoxGap, kBoxes, NoBox);
        ForEachMember(group, [&](int box) {
            const ForestBox& own = boxes_[box];
            if (own.first_child == NoBox) return;
            const int from = boxes_[own.first_child].Centre(), to = boxes_[own.last_child].Centre();
            visit(std::min(own.Centre(), from), std::max(own.Centre(), to) + ChartBoxGap, kBars, NoBox);
            visit(from, to + ChartBoxGap, kBars, box);
        });
    }

    // `facing`: the level that is nearer to the groups still to come, which hides the other one.
    void Put(int group, int row, Runs<Taken>& taken, int facing) {
        ForEachMember(group, [&](int box) { boxes_[box].row = row; });
        for (const int level : {kBoxes + kBars - facing, facing})
            ForEachExtent(group, [&](int from, int to, int each, int siblings_of) {
                if (each == level) taken.Set(from, to, {2 * row + level, siblings_of});
            });
    }

    // A parent or a child of theirs.
    bool HasAny(int ForestBox::*relative, int group) const {
        bool has = false;
        ForEachMember(group, [&](int box) { has = has || boxes_[box].*relative != NoBox; });
        return has;
    }

    // Above the children, who are in the way anyhow, or the lowest of the siblings.
    int LowestUseful(int group) const {
        int row = boxes_[group].row;
        if (HasAny(&ForestBox::first_child, group)) return std::numeric_limits<int>::max();
        if (const int parent = boxes_[group].parent; parent != NoBox)
            for (int each = boxes_[parent].first_child; each != NoBox; each = boxes_[each].younger)
                row = std::max(row, boxes_[each].row - 1);
        return row;
    }

    void DropEmptyRows() {
        std::set<int> rows;
        for (const int box : all_) rows.insert(boxes_[box].row);
        std::vector<int> left(rows.begin(), rows.end());
        for (const int box : all_)
            boxes_[box].row =
                static_cast<int>(std::ranges::lower_bound(left, boxes_[box].row) - left.begin());
    }

    Forest& forest_;
    std::vector<ForestBox>& boxes_;
    decltype(forest_.BoxesOf(0)) all_;
    std::vector<int> groups_;  // the first box of each
    std::vector<int> rows_before_;
};

}  // namespace

void Forest_MoveUp(Forest& forest) {
    for (int tree = 0; tree < std::ssize(forest.trees); ++tree) Compaction(forest, tree).MoveUp();
}

void Forest_MoveDown(Forest& forest) {
    for (int tree = 0; tree < std::ssize(forest.trees); ++tree) Compaction(forest, tree).MoveDown();
}
