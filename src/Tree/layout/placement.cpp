/*
 * Fills the rows of one side and finds an x for its boxes, working from the furthest relatives
 * back to the root. Both sides follow the same path: fill the rows, stack them, place each box
 * after its parents or children, then shift all so that the root's corner is (0, 0). Boxes are
 * placed in the order in which they entered their row, so the left neighbour is done before a box
 * is measured against it. Shifts owed to boxes that have no place yet are kept for each row and
 * used when their turn comes.
 */
#include "Tree/layout/placement.h"

#include <algorithm>
#include <optional>

namespace {

constexpr Length kGap = ChartBoxGap;

// ---- rows ----

void AddToRow(PlacedSide& side, std::size_t row, TreeNode& node) {
    if (side.rows.size() <= row) side.rows.resize(row + 1);
    // The neighbour is fixed here, so the boxes of a row must be added from left to right.
    node.left = side.rows[row].empty() ? nullptr : side.rows[row].back();
    side.rows[row].push_back(&node);
}

// Every box gets its size and its y, going down from the root.
void StackRows(PlacedSide& side, Length row_gap = kGap) {
    Length y = 0;
    for (const std::vector<TreeNode*>& row : side.rows) {
        Length height = 0;
        for (const TreeNode* node : row) height = std::max(height, node->size.height);
        for (TreeNode* node : row) {
            // Boxes fill the height of their row, but continuation boxes keep their own. In a row
            // 60 high, one that stands for spouses and is 20 high begins 20 lower, halfway down.
            node->place = {0, y, node->size.width, IsContinuation(node->kind) ? node->size.height : height};
            if (node->beside) node->place.y += (height - node->size.height) / 2;
        }
        y += height + row_gap;
    }
}

void PutRootAtOrigin(PlacedSide& side, const TreeNode& root) {
    const Place origin = root.place;
    // Starting with the root's box keeps the bounds from being empty. Unseen boxes are shifted
    // like the others but do not widen them.
    side.bounds = {0, 0, origin.width, origin.height};
    for (const std::vector<TreeNode*>& row : side.rows) {
        for (TreeNode* node : row) {
            node->place.x -= origin.x;
            node->place.y -= origin.y;
            if (node->kind != BoxKind::Unseen) side.bounds = Place_Union(side.bounds, node->place);
        }
    }
}

// How far the box could move to the left; below 0 it lies on its neighbour.
std::optional<Length> RoomAtLeft(const TreeNode& node) {
    // Nothing limits the first box of a row. Callers that may meet one take 0 instead and leave it
    // where it is.
    if (!node.left) return std::nullopt;
    return node.place.x - node.left->place.right() - kGap;
}

// Both sides are placed from left to right, and the root last. What moves to the right takes along the boxes
// that still wait for their places right of it.

// ---- ancestors ----

class Ancestors {
  public:
    Ancestors(const TreeNode& root, AncestorSpacing spacing, int most_rows)
        : root_(root), spacing_(spacing), most_rows_(most_rows) {}

    // The father's line goes in first, then the person, then the mother's line, which gives each
    // row its order from left to right. The waiting shifts get one entry for each row, which
    // PlaceBox needs.
    void FillRows(PlacedSide& side, TreeNode& node) {
        if (TreeNode* father = FatherOf(node)) FillRows(side, *father);
        AddToRow(side, RowOf(node), node);
        if (TreeNode* mother = MotherOf(node)) FillRows(side, *mother);
        waiting_.resize(side.rows.size());
    }

    // Parents get their places before their child. Without a father to stand below, the child
    // starts from the shift noted for its row. If it then overlaps its left neighbour, it moves
    // right with its ancestors, which keeps their positions to each other.
    void PlaceBox(TreeNode& node) {
        TreeNode *father = FatherOf(node), *mother = MotherOf(node);
        if (father) PlaceBox(*father);
        if (mother) PlaceBox(*mother);
        node.place.x = father ? BelowFather(node, *father) : waiting_[RowOf(node)];
        if (mother) MeetMother(node, father, *mother);
        if (const Length room = RoomAtLeft(node).value_or(0); room < 0) {
            Move(node, -room);
            MoveWaiting(node, -room);
        }
    }

  private:
    // Generations count down towards the ancestors: with the root at 0, a grandfather at -2 is in
    // row 2.
    int RowOf(const TreeNode& node) const { return root_.generation - node.generation; }
    // Parents beyond the last permitted row count as missing, here and for the mother, so no walk
    // in this class reaches them.
    TreeNode* FatherOf(const TreeNode& node) const {
        return RowOf(node) + 1 < most_rows_ ? node.father : nullptr;
    }
    TreeNode* MotherOf(const TreeNode& node) const {
        return RowOf(node) + 1 < most_rows_ ? node.mother : nullptr;
    }

    template <class Visit>
    void WithAncestors(TreeNode& node, const Visit& visit) const {
        visit(node.place);
        if (TreeNode* father = FatherOf(node)) WithAncestors(*father, visit);
        if (TreeNode* mother = MotherOf(node)) WithAncestors(*mother, visit);
    }
    void Move(TreeNode& node, Length dx) const {
        WithAncestors(node, [&](Place& place) { place.x += dx; });
    }
    // Beside each of the last ancestors that the node has, with their own ancestors.
    void MoveWaiting(const TreeNode& node, Length dx) {
        // The mother stands furthest right; the father takes her part only when she is missing.
        const auto last_parent = [&](const TreeNode& each) {
            const TreeNode* mother = MotherOf(each);
            return mother ? mother : FatherOf(each);
        };
        for (const TreeNode* each = last_parent(node); each; each = last_parent(*each))
            for (auto row = waiting_.begin() + RowOf(*each); row != waiting_.end(); ++row) *row += dx;
    }

    // Leaves the child ready for a mother on the right. With a gap of 10 and a father from 0 to
    // 100, a child 60 wide starts at 65 and one 140 wide at 55. If either is a continuation box,
    // the child is centred below him.
    static Length BelowFather(const TreeNode& node, const TreeNode& father) {
        const Place& above = father.place;
        const Length width = node.place.width;
        if (IsContinuation(node.kind) || IsContinuation(father.kind))
            return above.x + (above.width - width) / 2;
        return width < above.width ? above.right() - (width + kGap) / 2 : above.x + (above.width + kGap) / 2;
    }

    void MeetMother(TreeNode& node, TreeNode* father, TreeNode& mother) const {
        Place& place = node.place;
        Length wanted = place.x + (place.width + kGap) / 2;  // for her left edge
        if (place.width >= mother.place.width)
            wanted = std::max(wanted, place.right() - mother.place.width / 2);
        // How far the mother would have to go right; below 0 she already stands further out than
        // wanted.
        Length dx = wanted - mother.place.x;

        // Unless squished, her whole line stays to the right of his whole line, even where the two
        // share no row. The larger shift counts, and as both can be negative she may also come
        // closer. Setting dx to 0 then leads to the centring below.
        if (father && spacing_ != AncestorSpacing::Squished) {
            Length his_end = father->place.right(), her_start = mother.place.x;
            WithAncestors(*father, [&](const Place& each) { his_end = std::max(his_end, each.right()); });
            WithAncestors(mother, [&](const Place& each) { her_start = std::min(her_start, each.x); });
            Move(mother, std::max(dx, his_end + kGap - her_start));
            dx = 0;
        }
        // A mother too far left moves over, and the child stays. Otherwise the child goes midway
        // between the parents: centres at 50 and 250 give 150. With no father, it moves right by
        // -dx instead, towards the mother.
        if (dx > 0)
            Move(mother, dx);
        else if (father)
            place.x += (mother.place.centre() + father->place.centre() - 2 * place.centre()) / 2;
        else
            place.x -= dx;
    }

    const TreeNode& root_;
    const AncestorSpacing spacing_;
    const int most_rows_;
    std::vector<Length> waiting_;  // for each row, how far its waiting boxes were moved
};

// ---- descendants ----

bool HasGrandchildren(const TreeNode& node) {
    // Children of a child's spouse count too, since they belong to the spouse's own box. Someone
    // without children also gives false, which is why PlaceBox sends childless people to
    // PlaceOverColumn.
    const auto has_children = [](const TreeNode* parent) { return !parent->children.empty(); };
    return std::ranges::any_of(node.children, [&](const TreeNode* child) {
        return has_children(child) || std::ranges::any_of(child->spouses, has_children);
    });
}

// Calls back with the person and his spouses in the order in which they stand.
template <class Visit>
void WithSpouses(TreeNode& node, const Visit& visit) {
    // Of three spouses, one comes before the person and two behind.
    const std::size_t before = SpousesBefore(node);
    for (std::size_t i = 0; i < before; ++i) visit(*node.spouses[i]);
    visit(node);
    for (std::size_t i = before; i < node.spouses.size(); ++i) visit(*node.spouses[i]);
}

class Descendants {
  public:
    // Does the whole placement except the shift to the origin. The rows must be complete before
    // they are stacked and before the waiting shifts get their size; only then can the boxes be
    // placed in the order noted by FillRows.
    Descendants(const TreeNode& root, bool columns, int most_rows, const DescendantGaps& gaps)
        : root_(root), columns_(columns), most_rows_(most_rows), indent_(gaps.column_indent) {
        WithSpouses(const_cast<TreeNode&>(root), [&](TreeNode& node) { FillRows(node); });
        StackRows(side_, gaps.row);
        waiting_.resize(side_.rows.size());
        for (TreeNode* node : order_) PlaceBox(*node);
    }

    PlacedSide& side() { return side_; }

  private:
    // How far the boxes of a row that still wait for their places were moved.
    struct WaitingRow {
        Length boxes = 0;     // alone
        Length branches = 0;  // with their descendants
        // Index of the first box that still waits; it grows by one with each box placed.
        std::size_t first = 0;
    };

    // The column number is set before going into the child, because RowOf depends on it. Spouses
    // take numbers of their own: a child with one spouse uses 1 and 2, and the next child begins
    // at 3. Outside a column the number goes back to 0.
    void FillRows(TreeNode& node) {
        int row = 0;
        const bool column = columns_ && !HasGrandchildren(node);
        ForChildren(node, [&](TreeNode& child) {
            child.column_row = column ? ++row : 0;
            FillRows(child);
        });
        AddToRow(side_, RowOf(node), node);
        order_.push_back(&node);
    }

    int GenerationOf(const TreeNode& node) const { return node.generation - root_.generation; }
    // Numbers 0 and 1 both mean the generation's own row. In generation 1, number 3 gives row 3,
    // so columns share their rows with later generations.
    int RowOf(const TreeNode& node) const { return GenerationOf(node) + std::max(0, node.column_row - 1); }
    bool HasChildren(const TreeNode& node) const {
        return !node.children.empty() && RowOf(node) + 1 < most_rows_;
    }

    // With their spouses.
    template <class Visit>
    void ForChildren(TreeNode& node, const Visit& visit) const {
        if (!HasChildren(node)) return;
        for (TreeNode* child : node.children) WithSpouses(*child, visit);
    }
    void Move(TreeNode& node, Length dx) const {
        if (!dx) return;
        node.place.x += dx;
        ForChildren(node, [&](TreeNode& child) { Move(child, dx); });
    }

    // Where a waiting box has come to stand.
    Length WaitingX(const TreeNode& node) const {
        const WaitingRow& own = waiting_[RowOf(node)];
        Length x = node.place.x + own.boxes + own.branches;
        // Branches shifted in the rows above take their descendants along, so those shifts count
        // here too. A shift of boxes alone stays in its row.
        for (int row = 0; row < GenerationOf(node); ++row) x += waiting_[row].branches;
        return x;
    }

    void PlaceBox(TreeNode& node) {
        node.place.x = WaitingX(node);
        ++waiting_[RowOf(node)].first;
        if (columns_ && !HasGrandchildren(node)) return PlaceOverColumn(node);
        if (HasChildren(node)) {
            PackFirstLeaves(node);
            CentreOverChildren(node);
        }
        const Length room = RoomAtLeft(node).value_or(0);
        if (room < 0) Move(node, -room);
        // With fewer than two spouses nobody stands before the person, so the spouse and the
        // spouse's children still wait, as RoomOfBranch takes for granted. The branch moves left
        // only as far as both its top box and its lower rows allow.
        if (room > 0 && node.spouses.size() < 2) Move(node, -std::min(room, RoomOfBranch(node)));
    }

    // The person whose only spouse this is, when he has no children of his own: the two stay side by side.
    static TreeNode* PartnerOf(const TreeNode& node) {
        TreeNode* left = node.left;
        return left && left->children.empty() && left->spouses.size() == 1 && left->spouses[0] == &node
                   ? left
                   : nullptr;
    }

    // The first children, if they have no families, close up to the first one who has.
    static void PackFirstLeaves(TreeNode& node) {
        const auto end = std::ranges::find_if(node.children, [](const TreeNode* child) {
            return !child->spouses.empty() || !child->children.empty();
        });
        if (end == node.children.begin() || end == node.children.end()) return;
        const TreeNode& next = SpousesBefore(**end) ? *(*end)->spouses.front() : **end;
        // There is a neighbour for certain, since at least one leaf stands before this family. The
        // free space passes from behind the leaves to the front of them.
        const Length room = *RoomAtLeft(next);
        std::for_each(node.children.begin(), end, [&](TreeNode* leaf) { leaf->place.x += room; });
    }

    void CentreOverChildren(TreeNode& node) {
        const TreeNode *first = node.children.front(), *last = node.children.back();
        if (SpousesBefore(*first)) first = first->spouses.front();
        if (!last->spouses.empty()) last = last->spouses.back();

        TreeNode* partner = PartnerOf(node);
        if (partner) node.place.x = partner->place.right() + kGap;
        const Length left = (partner ? partner : &node)->place.x;
        // Centres the box, or the couple as one, over the children and their outer spouses.
        // Children from 0 to 300 and a parent 100 wide at 0 give 100. With the parent at 150 it is
        // -50: the children go 50 to the right instead, and the branches waiting in their row are
        // owed the same.
        const Length dx = (first->place.x + last->place.right() - (node.place.right() - left)) / 2 - left;
        if (dx < 0) {
            ForChildren(node, [&](TreeNode& child) { Move(child, -dx); });
            waiting_[RowOf(*last)].branches -= dx;
            return;
        }
        node.place.x += dx;
        if (partner) partner->place.x += dx;
    }

    // How far all of them could move to the left together: the first box of each row decides. A spouse's
    // children, who still wait, must not be in the way either.
    Length RoomOfBranch(TreeNode& node) const {
        // Stays this large when no lower row has a neighbour on the left; the caller then limits
        // the move by the room of the box itself.
        Length room = INT64_MAX;
        int deepest = RowOf(node);
        const auto visit = [&](const auto& again, TreeNode& each, bool waits) -> void {
            if (RowOf(each) > deepest) {
                deepest = RowOf(each);
                const Length x = waits ? WaitingX(each) : each.place.x;
                if (each.left) room = std::min(room, x - each.left->place.right() - kGap);
            }
            // Once there is no room left, going deeper cannot change the result.
            if (room > 0) ForChildren(each, [&](TreeNode& child) { again(again, child, waits); });
        };
        visit(visit, node, false);
        for (TreeNode* spouse : node.spouses) visit(visit, *spouse, true);
        return std::max<Length>(0, room);
    }

    // Of parents without grandchildren, and of people without children.
    void PlaceOverColumn(TreeNode& node) {
        // The box furthest right decides for the whole column, and the parent stands one indent
        // before it. With an indent of 20, a parent at 0 and children at 0, 45 and 30, the parent
        // goes to 25 and all children to 45.
        Length x = node.place.x + indent_;
        ForChildren(node, [&](const TreeNode& child) { x = std::max(x, child.place.x); });
        node.place.x = x - indent_;
        ForChildren(node, [&](TreeNode& child) { child.place.x = x; });

        // Only an overlap leads to a move; free room on the left is not used. Boxes waiting in the
        // children's rows are owed the same shift, or the column would move towards them.
        const Length dx = -RoomAtLeft(node).value_or(0);
        if (dx <= 0) return;
        Move(node, dx);
        for (const TreeNode* child : node.children) {
            waiting_[RowOf(*child)].boxes += dx;
            // Beside a spouse only those before the next column.
            for (const TreeNode* spouse : child->spouses) {
                const std::vector<TreeNode*>& row = side_.rows[RowOf(*spouse)];
                // Boxes before this index have their places already, so they must not be shifted
                // again. For the waiting ones the shift goes straight into x, to which WaitingX
                // adds the rest.
                for (std::size_t i = waiting_[RowOf(*spouse)].first; i < row.size() && !row[i]->column_row;
                     ++i)
                    row[i]->place.x += dx;
            }
        }
    }

    const TreeNode& root_;
    const bool columns_;
    const int most_rows_;
    const Length indent_;
    PlacedSide side_;
    std::vector<TreeNode*> order_;  // from left to right, children before their parents
    std::vector<WaitingRow> waiting_;
};

}  // namespace

PlacedSide Tree_PlaceAncestors(TreeNode& root, AncestorSpacing spacing, int most_rows) {
    PlacedSide side;
    Ancestors ancestors(root, spacing, most_rows);
    ancestors.FillRows(side, root);
    StackRows(side);
    ancestors.PlaceBox(root);
    // Rows were stacked downwards; this turns them upwards. With a gap of 10 and boxes 40 high,
    // the root gets -40 and his parents -90, so after the shift they lie at 0 and -50.
    for (const std::vector<TreeNode*>& row : side.rows)
        for (TreeNode* node : row) node->place.y = -node->place.bottom();
    PutRootAtOrigin(side, root);
    return side;
}

PlacedSide Tree_PlaceDescendants(TreeNode& root, bool columns, int most_rows, const DescendantGaps& gaps) {
    Descendants descendants(root, columns, most_rows, gaps);
    PutRootAtOrigin(descendants.side(), root);
    // The accessor gives a reference, so without the move all rows would be copied.
    return std::move(descendants.side());
}

void Tree_Move(TreeNode& root, Length dx, Length dy) {
    // Changes the boxes only: bounds kept in a PlacedSide stay as they were.
    Lineage_Walk(root, [&](TreeNode& node) {
        node.place.x += dx;
        node.place.y += dy;
    });
}
