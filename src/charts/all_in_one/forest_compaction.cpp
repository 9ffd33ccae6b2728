#include "charts/all_in_one/forest_compaction.h"

#include <algorithm>

#include "platform/base/progress.h"

namespace {

class Compaction {
  public:
    Compaction(Forest& forest, int tree) : forest_(forest), boxes_(forest.boxes), tree_(tree) {}

    bool MoveAllUp() {
        bool moved = false;
        for (int row = forest_.TopRow(tree_), below; row != NoBox; row = below) {
            WaitBox_CheckAbort();
            below = forest_.rows[row].below;
            for (int box = forest_.rows[row].first, next; box != NoBox; box = next) {
                next = boxes_[LastOfGroup(box)].right;
                if (forest_.IsConnector(box) || boxes_[box].partner != NoBox) continue;
                while (MoveUp(box)) moved = true;
            }
            DropIfEmpty(row);
        }
        return moved;
    }

  private:
    int LastOfGroup(int box) const {
        return boxes_[box].last_spouse == NoBox ? box : boxes_[box].last_spouse;
    }
    template <class Test>
    bool AnyOfGroup(int first, const Test& test) const {
        for (int box = first;; box = boxes_[box].right) {
            if (test(box)) return true;
            if (box == LastOfGroup(first)) return false;
        }
    }

    Length CentreOf(int box) const { return boxes_[box].x + boxes_[box].width / 2; }
    // Where the box and the lines below it leave room for the next.
    Length EndOf(int box) const {
        const ForestBox& own = boxes_[box];
        Length end = own.x + own.width;
        if (own.last_child != NoBox) end = std::max(end, CentreOf(own.last_child));
        return end + ChartBoxGap;
    }

    void DropIfEmpty(int row) {
        for (int box = forest_.rows[row].first; box != NoBox; box = boxes_[box].right)
            if (!forest_.IsConnector(box)) return;
        while (forest_.rows[row].first != NoBox) forest_.RemoveConnector(forest_.rows[row].first);
        forest_.DropRow(row);
    }

    bool MoveUp(int first) {
        const int last = LastOfGroup(first), row = boxes_[first].row, above = forest_.rows[row].above;
        if (above == NoBox) return false;
        const auto line_of = [&](int box) { return boxes_[box].parent; };  // upwards
        if (AnyOfGroup(first, [&](int box) { return line_of(box) != NoBox && !forest_.IsConnector(line_of(box)); }))
            return false;

        Length end = 0;
        AnyOfGroup(first, [&](int box) {
            end = std::max(end, EndOf(box));
            return false;
        });
        if (const int next = boxes_[last].right; next != NoBox && boxes_[next].x < end) return false;
        // Its lines stay behind in the row.
        if (const int before = boxes_[first].left; before != NoBox) {
            const Length least = boxes_[before].x + boxes_[before].width + ChartBoxGap;
            if (AnyOfGroup(first, [&](int box) {
                    const int child = boxes_[box].first_child;
                    return child != NoBox && CentreOf(child) < least;
                }))
                return false;
        }

        const auto is_own_line = [&](int box) {
            return forest_.IsConnector(box) && boxes_[boxes_[box].first_child].row == row &&
                   AnyOfGroup(first, [&](int each) { return line_of(each) == box; });
        };
        int right = line_of(first) == NoBox ? forest_.rows[above].first : line_of(first);
        while (boxes_[right].left != NoBox && boxes_[boxes_[right].left].x >= boxes_[first].x)
            right = boxes_[right].left;
        while (right != NoBox && (boxes_[right].x < boxes_[first].x || is_own_line(right)))
            right = boxes_[right].right;
        if (right != NoBox && boxes_[right].x < boxes_[last].x + boxes_[last].width + ChartBoxGap) return false;

        int left = right == NoBox ? forest_.rows[above].last : boxes_[right].left;
        for (int box = left; box != NoBox; box = boxes_[box].left) {
            if (is_own_line(box)) continue;
            if (EndOf(box) > boxes_[first].x) return false;
            if (boxes_[box].last_child != NoBox) break;
        }
        if (LiesBetweenSiblings(left, right, boxes_[first].parent)) return false;

        std::vector<int> group;
        AnyOfGroup(first, [&](int box) {
            group.push_back(box);
            return false;
        });
        const int behind = boxes_[last].right;
        for (const int box : group) {
            forest_.TakeOut(box);
            if (const int line = line_of(box); line != NoBox) forest_.RemoveConnector(line);
            forest_.PutInto(above, box, right);
            for (int child = boxes_[box].first_child, next; child != NoBox; child = next) {
                next = boxes_[child].younger;
                const int line = forest_.AddConnector(child);
                boxes_[line].x = CentreOf(child);
                forest_.PutInto(row, line, behind);
            }
        }
        return true;
    }

    // Their line would cross the group's.
    bool LiesBetweenSiblings(int left, int right, int own_line) const {
        while (left != NoBox && (boxes_[left].parent == NoBox || left == own_line)) left = boxes_[left].left;
        while (right != NoBox && boxes_[right].parent == NoBox) right = boxes_[right].right;
        return left != NoBox && right != NoBox && boxes_[left].parent == boxes_[right].parent &&
               (own_line == NoBox || boxes_[own_line].parent != boxes_[left].parent);
    }

    Forest& forest_;
    std::vector<ForestBox>& boxes_;
    const int tree_;
};

}  // namespace

void Forest_MoveUp(Forest& forest, int tree, int passes) {
    if (passes < 0) return;  // TEST
    Compaction compaction(forest, tree);
    for (int pass = 1; compaction.MoveAllUp() && pass != passes;) ++pass;
}

void Forest_MoveDown(Forest&, int) {}
