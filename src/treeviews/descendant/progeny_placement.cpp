/*
 * Works out where the boxes stand, in a table of slots that is filled generation by generation and
 * doesn't grow afterwards. Groups are first placed from their own left edges, the youngest before
 * their parents, and the offsets are then added up from the root down. Next the rows are compacted
 * from below: boxes move left with what hangs from them, and parents follow to stand over their
 * children. Last, rows become heights and the places are written to the nodes. Each pass needs the
 * x values of the one before.
 */
#include "treeviews/descendant/progeny_placement.h"

#include <algorithm>

#include "Tree/layout/placement.h"

namespace {

constexpr Length kGap = ChartBoxGap;
constexpr Length kColumnIndent = 480, kColumnGap = 120;

// The boxes stand in a table, row by row and each row from left to right; 0 is none. A descendant stands in a
// group with the boxes of the spouses, and children's groups hang from the box of their other parent.
struct Slot {
    TreeNode* node = nullptr;
    int descendant = 0;  // of its group; itself, too
    int parent = 0;      // of a descendant
    int others = 0;      // in a descendant's group
    int first = 0;       // child, and
    int last = 0;        // child
    int left = 0;        // neighbour
    // Of the chart, which isn't always the generation: boxes in one column can be in different
    // rows.
    int row = 0;
    bool in_column = false;
    bool stays = false;  // a first box that only moves with all below its parent

    Length x = 0;
    Length width = 0;
    Length offset = 0;  // of a descendant's group in the block of all children
    Length room = 0;    // that a descendant's group takes with all below it
};

struct Range {
    int first = 0;
    int end = 0;
    bool empty() const { return first >= end; }
};

class Placer {
  public:
    Placer(TreeNode& root, ProgenyStyle style, bool own_sizes)
        : columns_(style == ProgenyStyle::Columns), own_sizes_(own_sizes) {
        slots_.resize(1);
        AddGroup(root, 0);
        for (int a = 1; a < std::ssize(slots_); ++a) {
            // When `a` reaches the end of a row, all boxes of that row have had their children
            // added, so the table now ends where the next row does. A couple in slots 1 and 2 with
            // three single children makes the rows 1 to 3 and 3 to 6, ends excluded.
            if (a == rows_.back().end) rows_.push_back({a, static_cast<int>(slots_.size())});
            AddChildren(a);
        }
        LinkNeighbours();
    }

    Place Run() {
        PlaceGroup(At(1).descendant);
        MakeAbsolute(GroupOf(1), 0);
        for (std::size_t row = rows_.size() - 1; row-- > 0;) Compact(rows_[row]);
        return PutDown();
    }

  private:
    // ---- the table ----

    const Slot& At(int a) const { return slots_[a]; }
    Range GroupOf(int a) const {
        const int descendant = At(a).descendant, others = At(descendant).others;
        // Half of the others stand before the descendant and half after, an odd one after:
        // descendant 10 with 3 others gives 9 to 13, end excluded.
        return {descendant - others / 2, descendant + (others + 1) / 2 + 1};
    }
    bool HasChildren(int a) const { return At(a).first != 0; }
    Range ChildrenOf(int a) const {
        return HasChildren(a) ? Range{GroupOf(At(a).first).first, GroupOf(At(a).last).end} : Range();
    }
    // The next generation of all of them.
    Range Below(Range range) const {
        while (!range.empty() && !HasChildren(range.first)) ++range.first;
        while (!range.empty() && !HasChildren(range.end - 1)) --range.end;
        // Slots are added parent by parent, so between these ends there are only the groups of
        // children of this range.
        return range.empty() ? range : Range{ChildrenOf(range.first).first, ChildrenOf(range.end - 1).end};
    }

    void AddGroup(TreeNode& node, int parent) {
        const int others = static_cast<int>(node.spouses.size()), before = others / 2,
                  start = static_cast<int>(slots_.size());
        const int row = parent ? At(parent).row + 1 : 0;
        for (int i = 0; i <= others; ++i) {
            TreeNode* box = i == before ? &node : node.spouses[i < before ? i : i - 1];
            // An earlier layout of the same tree may have left a number here.
            box->column_row = 0;
            slots_.push_back(
                {.node = box, .descendant = start + before, .row = row, .width = box->size.width});
        }
        slots_[start + before].parent = parent;
        slots_[start + before].others = others;
        if (!parent) rows_ = {{1, static_cast<int>(slots_.size())}};
    }

    void AddChildren(int a) {
        // A reference to the node, not to its slot: AddGroup makes slots_ grow, which may move the
        // slots.
        const TreeNode& parent = *At(a).node;
        if (parent.children.empty()) return;
        const bool leaves =
            !Lineage_HasGrandchildren(parent) && parent.children[0]->kind != BoxKind::ContinuedFrom;
        const int start = static_cast<int>(slots_.size());
        for (TreeNode* child : parent.children) {
            const int first = static_cast<int>(slots_.size());
            AddGroup(*child, a);
            const int descendant = At(first).descendant;
            // Asked before `first` is set below, so that the last test holds for the first child
            // alone.
            slots_[first].stays = leaves || first < descendant || !HasChildren(a);
            if (!HasChildren(a)) slots_[a].first = descendant;
            slots_[a].last = descendant;
        }
        if (!leaves || !columns_) return;
        for (int i = start; i < std::ssize(slots_); ++i) {
            slots_[i].in_column = true;
            slots_[i].node->column_row = i - start + 1;
        }
    }

    // ---- neighbours ----

    void LinkNeighbours() {
        // A column spreads one generation over several rows, so the slot before needn't be the
        // neighbour. The tree is then walked from left to right, noting the last box seen in each
        // row.
        if (columns_) {
            std::vector<int> last;  // of each row
            return LinkGroup(GroupOf(1), last);
        }
        for (const Range& row : rows_)
            for (int a = row.first + 1; a < row.end; ++a) slots_[a].left = a - 1;
    }
    static int& In(std::vector<int>& last, int row) {
        if (std::ssize(last) <= row) last.resize(row + 1);
        return last[row];
    }
    void LinkGroup(Range group, std::vector<int>& last) {
        for (int a = group.first; a < group.end; ++a) {
            if (HasChildren(a) && At(At(a).first).in_column)
                LinkColumn(a, last);
            else if (HasChildren(a))
                for (int child = At(a).first; child <= At(a).last; ++child)
                    if (At(child).descendant == child) LinkGroup(GroupOf(child), last);
            slots_[a].left = std::exchange(In(last, At(a).row), a);
        }
    }
    // Boxes of one size stand closer than the rows: several may share one.
    void LinkColumn(int a, std::vector<int>& last) {
        const Range column = ChildrenOf(a);
        const Length height = At(a).node->size.height;
        for (int i = column.first; i < column.end; ++i) {
            const int n = i - column.first + 1;
            // Were the height 600 and the row gap 360, steps of 720 would be counted in rows of
            // 960: boxes 1 to 4 come 1 to 4 rows below the parent, and box 5, with 3600 / 960 = 3,
            // shares the row of box 4.
            slots_[i].row =
                At(a).row +
                (own_sizes_ ? n : 1 + static_cast<int>(n * (height + kColumnGap) / (height + ProgenyRowGap)));
            const bool shares = i > column.first && At(i).row == At(i - 1).row;
            // The box above it in the same row isn't beside this one, so both have the same
            // neighbour at the left.
            slots_[i].left = shares ? At(i - 1).left : In(last, At(i).row);
            In(last, At(i).row) = i;
        }
    }

    // ---- from the youngest up: each group with all below it, from its own left edge ----

    Length ColumnExtra(int a) const {
        if (!HasChildren(a) || !At(At(a).first).in_column) return 0;
        // How far the column sticks out at the right: a parent 1000 wide over boxes of 800 gives
        // 800 + 480 - 1000 = 280.
        Length widest = At(a).width;
        const Range column = ChildrenOf(a);
        for (int i = column.first; i < column.end; ++i)
            widest = std::max(widest, At(i).width + kColumnIndent);
        return widest - At(a).width;
    }

    void PlaceGroup(int descendant) {
        Slot& own = slots_[descendant];
        if (own.others == 1) {
            // The couple stands over the children, who hang from the spouse.
            Slot& spouse = slots_[descendant + 1];
            const Length couple = own.width + spouse.width + kGap;
            if (!HasChildren(descendant)) {
                // The couple counts as one box here. Children 3000 wide under a couple of 2200 put
                // it at (3000 - 2200) / 2 = 400.
                const Length width = PlaceChildren(descendant + 1, 0, couple);
                own.x = (width - couple) / 2;
                spouse.x = own.x + own.width + kGap;
                own.room = width + ColumnExtra(descendant + 1);
                return;
            }
        }
        Length x = 0;
        const Range group = GroupOf(descendant);
        for (int a = group.first; a < group.end; ++a) {
            const Length width = PlaceChildren(a, x, At(a).width);
            slots_[a].x = x + (width - At(a).width) / 2;
            x += width + ColumnExtra(a) + kGap;
        }
        own.room = x - kGap;
    }

    // -> the width that they take, at least that of their parent
    Length PlaceChildren(int a, Length x, Length least) {
        if (!HasChildren(a)) return least;
        if (At(At(a).first).in_column) {
            const Range column = ChildrenOf(a);
            // The indent counts from the parent's own left edge; under a couple, `least` less the
            // width is where the spouse begins.
            for (int i = column.first; i < column.end; ++i)
                slots_[i].x = x + least - At(a).width + kColumnIndent;
            return least;
        }
        // Starts below 0 to make up for the gap added after the last child.
        Length width = -kGap;
        const auto for_each_child = [&](const auto& visit) {
            for (int child = At(a).first; child <= At(a).last; ++child)
                if (At(child).descendant == child) visit(child);
        };
        for_each_child([&](int child) {
            PlaceGroup(child);
            width += At(child).room + kGap;
        });
        x += std::max<Length>(0, least - width) / 2;
        for_each_child([&](int child) {
            slots_[child].offset = x;
            x += At(child).room + kGap;
        });
        return std::max(width, least);
    }

    void MakeAbsolute(Range group, Length x) {
        for (int a = group.first; a < group.end; ++a) {
            slots_[a].x += x;
            if (!HasChildren(a)) continue;
            // Boxes in a column were placed from the left edge of their parent's group, not from
            // one of their own, so they take the same shift.
            if (At(At(a).first).in_column) {
                const Range column = ChildrenOf(a);
                for (int i = column.first; i < column.end; ++i) slots_[i].x += x;
                continue;
            }
            for (int child = At(a).first; child <= At(a).last; ++child)
                if (At(child).descendant == child) MakeAbsolute(GroupOf(child), x + At(child).offset);
        }
    }

    // ---- everything moves to the left as far as it can ----

    void Compact(Range row) {
        for (int a = row.first; a < row.end; ++a) {
            const Slot& slot = At(a);
            const bool with_spouse = slot.descendant == a && slot.others == 1 && !HasChildren(a);
            if (slot.stays || slot.in_column || with_spouse) continue;
            MoveLeft({a, a + 1}, ChildrenOf(a));
        }
        for (int a = row.first; a < row.end; ++a) {
            const Slot& slot = At(a);
            if (slot.descendant != a || slot.in_column || !slot.parent) continue;
            // The group of the first child isn't moved here. After the last child the whole family
            // has settled, and only then can the parent be centred over it.
            if (At(slot.parent).first != a) MoveLeft(GroupOf(a), Below(GroupOf(a)));
            if (At(slot.parent).last == a) Centre(slot.parent);
        }
    }

    Length RoomAtLeft(int a) const {
        const int left = At(a).left;
        if (!left) return INT64_MAX;
        return At(a).x - At(left).x - At(left).width - kGap - (At(a).in_column ? kGap : 0);
    }

    // Boxes side by side, with those below them.
    void MoveLeft(Range boxes, Range below) {
        if (!At(boxes.first).left) return;
        Length room = RoomAtLeft(boxes.first);
        // The leftmost box of each row decides.
        leftmost_.clear();
        // Goes by chart row, since a generation in columns lies in several. Without these limits a
        // wide family further down would run into the one at its left.
        for (Range range = below; !range.empty() && room > 0; range = Below(range)) {
            for (int a = range.first; a < range.end; ++a) {
                int& leftmost = In(leftmost_, At(a).row);
                if (!leftmost || At(a).x < At(leftmost).x) leftmost = a;
            }
        }
        for (const int a : leftmost_)
            if (a) room = std::min(room, RoomAtLeft(a));
        if (room <= 2) return;
        for (Range range = boxes; !range.empty(); range = range.first == boxes.first ? below : Below(range))
            for (int a = range.first; a < range.end; ++a) slots_[a].x -= room;
    }

    // Moves a parent to the left until it stands over the children, with the childless neighbours that are in
    // its way.
    void Centre(int parent) {
        const Slot& slot = At(parent);
        const bool couple =
            slot.descendant == parent - 1 && At(parent - 1).others == 1 && !HasChildren(parent - 1);
        Length wanted = CentreBelow(parent);
        // `wanted` suits a box alone. Here the middle of the couple belongs there, so the spouse
        // goes half a box and gap further right: 600 for a width of 1000 and a gap of 200.
        if (couple && (slot.first == slot.last || !Lineage_HasGrandchildren(*slot.node)))
            wanted += (slot.width + kGap) / 2;
        const Length way = slot.x - wanted;
        if (way <= 0) return;

        const auto family = [&](int a) { return At(At(a).descendant).parent; };
        // A neighbour joins when the free space before the next box is less than the way to go,
        // such as 200 of 500. It must belong to the same family and have no children, who would be
        // left behind.
        int first = parent;
        while (first > 1 && At(first - 1).row == slot.row && family(first - 1) == family(parent) &&
               !HasChildren(first - 1) && At(first).x - At(first - 1).x - At(first - 1).width - kGap < way)
            --first;
        Length x = wanted;
        // The parent is to end up at `wanted`, so one neighbour 1000 wide puts x at wanted - 1000
        // - kGap.
        for (int a = first; a < parent; ++a) x -= At(a).width + kGap;
        // The next box at the left doesn't give way; the parent then stops short of the middle.
        if (const int left = At(first).left) x = std::max(x, At(left).x + At(left).width + kGap);
        for (int a = first; a <= parent; ++a) {
            slots_[a].x = x;
            x += At(a).width + kGap;
        }
    }

    // The left edge of a box in the middle of all below this one.
    Length CentreBelow(int parent) const {
        Range range = ChildrenOf(parent);
        // Needs at least one child. Left edges are averaged, which for boxes of one width centres
        // them as well: 0 and 4000 give 2000.
        Length first = At(range.first).x, last = At(range.end - 1).x;
        while (!(range = Below(range)).empty()) {
            first = std::min(first, At(range.first).x);
            if (!At(range.end - 1).in_column) last = std::max(last, At(range.end - 1).x);
        }
        return (first + last) / 2;
    }

    // ---- rows ----

    Place PutDown() {
        std::vector<Length> heights;
        for (const Slot& slot : slots_) {
            if (!slot.node) continue;
            if (std::ssize(heights) <= slot.row) heights.resize(slot.row + 1);
            heights[slot.row] = std::max(heights[slot.row], slot.node->size.height);
        }
        std::vector<Length> tops{0};
        for (const Length height : heights) tops.push_back(tops.back() + height + ProgenyRowGap);

        Length least = INT64_MAX;
        for (const Slot& slot : slots_)
            if (slot.node) least = std::min(least, slot.x);
        for (const Slot& slot : slots_) {
            if (!slot.node) continue;
            TreeNode& node = *slot.node;
            const Length height = heights[slot.row];
            node.place = {slot.x - least, tops[slot.row], slot.width, height};
            if (slot.in_column && !own_sizes_) {
                // Two boxes of a column may share a row, so they are stacked by their own number
                // from the parent's top: at a height of 600, number 2 stands 1440 below it.
                const int parent = At(slot.descendant).parent;
                node.place.y = tops[At(parent).row] + node.column_row * (height + kColumnGap);
            }
            if (!IsContinuation(node.kind)) continue;
            node.place.height = node.size.height;
            if (node.beside) node.place.y += (height - node.size.height) / 2;
        }
        return LaidTree_Bounds(*At(At(1).descendant).node);
    }

    const bool columns_, own_sizes_;
    std::vector<Slot> slots_;
    std::vector<Range> rows_;
    std::vector<int> leftmost_;
};

}  // namespace

// Builds a new table for each call and changes only `place` and `column_row` of the nodes, so a
// tree can be placed again whenever its lists have changed.
Place DescLay_PlaceBoxes(TreeNode& root, ProgenyStyle style, bool own_sizes) {
    return Placer(root, style, own_sizes).Run();
}
