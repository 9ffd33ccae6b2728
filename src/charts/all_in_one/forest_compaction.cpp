#include "charts/all_in_one/forest_compaction.h"

#include <algorithm>
#include <ranges>

#include "platform/base/progress.h"

namespace {

class Compaction {
  public:
    explicit Compaction(Forest& forest)
        : forest_(forest),
          boxes_(forest.boxes),
          groups_(forest.rows.size()),
          depth_(forest.rows.size()),
          changed_at_(forest.rows.size()),
          looked_at_(forest.rows.size()) {
        for (int row = 0; row < std::ssize(groups_); ++row)
            for (int box = forest_.rows[row].first; box != NoBox; box = boxes_[box].right)
                if (!forest_.IsConnector(box) && boxes_[box].partner == NoBox) groups_[row].push_back(box);
    }

    bool MoveAllUp(int tree) {
        bool moved = false;
        for (int row = forest_.TopRow(tree); row != NoBox; row = forest_.rows[row].below) {
            if (!HasChanged(row)) continue;
            looked_at_[row] = ++visits_;
            WaitBox_CheckAbort();
            ForEachGroup(row, [&](int first) {
                while (MoveUp(first)) moved = true;
            });
        }
        DropEmptyRows(tree);
        return moved;
    }

    void MoveAllDown(int tree) {
        std::vector<int> from_top;
        for (int row = forest_.TopRow(tree); row != NoBox; row = forest_.rows[row].below) {
            depth_[row] = static_cast<int>(from_top.size());
            from_top.push_back(row);
        }
        for (const int row : from_top | std::views::reverse) {
            WaitBox_CheckAbort();
            ForEachGroup(row, [&](int first) {
                const bool is_parent = std::ranges::any_of(
                    GroupOf(first), [&](int each) { return boxes_[each].first_child != NoBox; });
                const int sibling = is_parent ? NoBox : LowestSibling(first);
                if (!is_parent && sibling == NoBox) return;
                while ((is_parent || depth_[boxes_[first].row] + 1 < depth_[boxes_[sibling].row]) &&
                       MoveDown(first)) {
                }
            });
        }
        DropEmptyRows(tree);
    }

  private:
    // From left to right. `move` may take the group into another row.
    void ForEachGroup(int row, auto move) {
        std::vector<int>& groups = groups_[row];
        for (std::size_t i = 0; i < groups.size();) {
            const int first = groups[i];
            move(first);
            if (boxes_[first].row == row) {
                ++i;
                continue;
            }
            groups.erase(groups.begin() + static_cast<std::ptrdiff_t>(i));
            std::vector<int>& others = groups_[boxes_[first].row];
            const auto x = [&](int each) { return boxes_[each].x; };
            others.insert(std::ranges::upper_bound(others, x(first), {}, x), first);
        }
    }

    // Who finds room above a row depends on this row and the two above it.
    bool HasChanged(int row) const {
        const int last = looked_at_[row];
        for (int i = 0; i < 3 && row != NoBox; ++i, row = forest_.rows[row].above)
            if (changed_at_[row] >= last) return true;
        return false;
    }
    void NoteChange(int row) {
        if (row != NoBox) changed_at_[row] = visits_;
    }

    std::vector<int> GroupOf(int first) const {
        std::vector<int> group{first};
        while (group.back() != forest_.LastOfGroup(first)) group.push_back(boxes_[group.back()].right);
        return group;
    }

    int CentreOf(int box) const { return boxes_[box].x + boxes_[box].width / 2; }
    // Where the box and the lines below it leave room for the next.
    int EndOf(int box) const {
        const ForestBox& own = boxes_[box];
        int end = own.x + own.width;
        if (own.last_child != NoBox) end = std::max(end, CentreOf(own.last_child));
        return end + ChartBoxGap;
    }

    // Nobody comes between a couple, however far apart they stand.
    bool IsRoomBefore(int right, int end) const {
        return right == NoBox || (boxes_[right].x >= end && boxes_[right].partner == NoBox);
    }

    void DropEmptyRows(int tree) {
        for (int row = forest_.TopRow(tree); row != NoBox; row = forest_.rows[row].below) {
            int box = forest_.rows[row].first;
            while (box != NoBox && boxes_[box].left_behind) box = boxes_[box].right;
            if (box != NoBox) continue;
            while (forest_.rows[row].first != NoBox) forest_.RemoveConnector(forest_.rows[row].first);
            forest_.DropRow(row);
            NoteChange(forest_.rows[row].above);
            NoteChange(forest_.rows[row].below);
        }
    }

    bool MoveUp(int first) {
        const int last = forest_.LastOfGroup(first), row = boxes_[first].row, above = forest_.rows[row].above;
        if (above == NoBox) return false;
        const std::vector<int> group = GroupOf(first);
        const int before = boxes_[first].left, behind = boxes_[last].right;
        int end = 0;
        for (const int box : group) {
            const ForestBox& own = boxes_[box];
            if (own.parent != NoBox && !forest_.IsConnector(own.parent)) return false;
            // The lines to its children stay behind in the row.
            if (before != NoBox && own.first_child != NoBox &&
                CentreOf(own.first_child) < boxes_[before].x + boxes_[before].width + ChartBoxGap)
                return false;
            end = std::max(end, EndOf(box));
        }
        if (behind != NoBox && boxes_[behind].x < end) return false;

        const auto is_own_line = [&](int box) {
            return std::ranges::any_of(group, [&](int each) { return boxes_[each].parent == box; });
        };
        const int line = boxes_[first].parent;
        int beside = first;  // whose line stands near the place
        while (beside != NoBox && boxes_[beside].parent == NoBox) beside = boxes_[beside].left;
        int right = beside == NoBox ? forest_.rows[above].first : boxes_[beside].parent;
        while (right != NoBox && boxes_[right].left != NoBox &&
               boxes_[boxes_[right].left].x >= boxes_[first].x)
            right = boxes_[right].left;
        while (right != NoBox && (boxes_[right].x < boxes_[first].x || is_own_line(right)))
            right = boxes_[right].right;
        if (!IsRoomBefore(right, boxes_[last].x + boxes_[last].width + ChartBoxGap)) return false;

        const int left = right == NoBox ? forest_.rows[above].last : boxes_[right].left;
        for (int box = left; box != NoBox; box = boxes_[box].left) {
            if (is_own_line(box)) continue;
            if (EndOf(box) > boxes_[first].x) return false;
            if (boxes_[box].last_child != NoBox) break;
        }
        if (LiesBetweenSiblings(left, right, line)) return false;

        NoteChange(row);
        NoteChange(above);
        for (const int box : group) {
            forest_.TakeOut(box);
            if (boxes_[box].parent != NoBox) forest_.RemoveConnector(boxes_[box].parent);
            forest_.PutInto(above, box, right);
            for (int child = boxes_[box].first_child, next; child != NoBox; child = next) {
                next = boxes_[child].younger;
                LeaveLine(child, row, behind);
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

    int LowestSibling(int box) const {
        int parent = boxes_[box].parent, lowest = NoBox;
        while (parent != NoBox && forest_.IsConnector(parent)) parent = boxes_[parent].parent;
        if (parent == NoBox) return NoBox;
        for (int line = boxes_[parent].first_child; line != NoBox; line = boxes_[line].younger) {
            const int sibling = boxes_[line].leads_to;
            if (sibling != box &&
                (lowest == NoBox || depth_[boxes_[sibling].row] > depth_[boxes_[lowest].row]))
                lowest = sibling;
        }
        return lowest;
    }

    bool MoveDown(int first) {
        const int last = forest_.LastOfGroup(first), row = boxes_[first].row, below = forest_.rows[row].below;
        if (below == NoBox) return false;
        const std::vector<int> group = GroupOf(first);
        int left_end = boxes_[first].x, right_end = boxes_[last].x + boxes_[last].width + ChartBoxGap;
        for (const int box : group) {
            for (int line = boxes_[box].first_child; line != NoBox; line = boxes_[line].younger) {
                if (!forest_.IsConnector(line)) return false;
                const int x = CentreOf(boxes_[line].first_child);
                left_end = std::min(left_end, x);
                right_end = std::max(right_end, static_cast<int>(x + ChartBoxGap));
            }
        }

        // Between the lines of those who stand beside it.
        int before = boxes_[first].left, behind = boxes_[last].right;
        while (before != NoBox && boxes_[before].last_child == NoBox) before = boxes_[before].left;
        while (behind != NoBox && boxes_[behind].first_child == NoBox) behind = boxes_[behind].right;
        const int end = behind == NoBox ? NoBox : boxes_[behind].first_child;
        int right = before == NoBox ? forest_.rows[below].first : boxes_[boxes_[before].last_child].right;
        const auto is_own_line = [&](int box) {
            return boxes_[box].parent != NoBox && std::ranges::count(group, boxes_[box].parent);
        };
        while (right != end && (boxes_[right].x < boxes_[first].x || is_own_line(right)))
            right = boxes_[right].right;
        if (!IsRoomBefore(right, right_end)) return false;
        int left = right == NoBox ? forest_.rows[below].last : boxes_[right].left;
        while (left != NoBox && is_own_line(left)) left = boxes_[left].left;
        if (left != NoBox && EndOf(left) > left_end) return false;

        const int place = boxes_[last].right;
        for (const int box : group) {
            forest_.TakeOut(box);
            if (boxes_[box].parent != NoBox) LeaveLine(box, row, place);
            for (int line = boxes_[box].first_child, next; line != NoBox; line = next) {
                next = boxes_[line].younger;
                forest_.RemoveConnector(line);
            }
            forest_.PutInto(below, box, right);
        }
        return true;
    }

    // To its parent, in a row that it doesn't stand in any more.
    void LeaveLine(int child, int row, int right) {
        const int line = forest_.AddConnector(child);
        boxes_[line].x = CentreOf(child);
        boxes_[line].left_behind = true;
        forest_.PutInto(row, line, right);
    }

    Forest& forest_;
    std::vector<ForestBox>& boxes_;
    std::vector<std::vector<int>> groups_;     // their first boxes in each row
    std::vector<int> depth_;                   // of the rows below the top one
    int visits_ = 0;                           // of rows
    std::vector<int> changed_at_, looked_at_;  // for each row, counted in visits
};

}  // namespace

void Forest_MoveUp(Forest& forest, int passes) {
    Compaction compaction(forest);
    for (int tree = 0; tree < std::ssize(forest.trees); ++tree)
        for (int pass = 1; compaction.MoveAllUp(tree) && pass != passes;) ++pass;
}

void Forest_MoveDown(Forest& forest) {
    Compaction compaction(forest);
    for (int tree = 0; tree < std::ssize(forest.trees); ++tree) compaction.MoveAllDown(tree);
}
