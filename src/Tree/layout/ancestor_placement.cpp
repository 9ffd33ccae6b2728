/*
 * Gives the ancestors' boxes their places, with the root in the lowest row. The rows are filled
 * from left to right and stacked first; then each box is placed after its parents, and either the
 * mother's side or the box itself moves until they fit. Boxes still to come learn from `waiting_`
 * how far their row was moved meanwhile. Finally y is turned over and the root is put at the
 * origin.
 */
#include <algorithm>

#include "Tree/layout/placed_rows.h"

namespace {

constexpr Length kGap = ChartBoxGap;

class Ancestors {
  public:
    Ancestors(TreeNode& root, AncestorSpacing spacing, int most_rows)
        : root_(root), spacing_(spacing), most_rows_(most_rows) {}

    PlacedSide PlaceAll() {
        FillRows(root_);
        StackRows(side_);
        waiting_.resize(side_.rows.size());
        PlaceBox(root_);
        // The rows were stacked downwards from the root's, but ancestors belong above it: a box
        // from y 40 to 70 gets y -70 and ends at -40.
        for (const std::vector<TreeNode*>& row : side_.rows)
            for (TreeNode* node : row) node->place.y = -node->place.bottom();
        PutRootAtOrigin(side_, root_);
        return std::move(side_);
    }

  private:
    void FillRows(TreeNode& node) {
        if (TreeNode* father = FatherOf(node)) FillRows(*father);
        AddToRow(side_, RowOf(node), node);
        if (TreeNode* mother = MotherOf(node)) FillRows(*mother);
    }

    void PlaceBox(TreeNode& node) {
        TreeNode *father = FatherOf(node), *mother = MotherOf(node);
        // The father's side goes first: what stands further left in a row has its place by then,
        // and RoomAtLeft can measure against it.
        if (father) PlaceBox(*father);
        if (mother) PlaceBox(*mother);
        node.place.x = father ? BelowFather(node, *father) : waiting_[RowOf(node)];
        if (mother) MeetMother(node, father, *mother);
        if (const Length room = RoomAtLeft(node).value_or(0); room < 0) {
            Move(node, -room);
            MoveWaiting(node, -room);
        }
    }

    int RowOf(const TreeNode& node) const { return root_.generation - node.generation; }
    // Parents beyond the rows asked for are treated as missing: with most_rows_ 2, those of a box
    // in row 1 fail at 2 < 2.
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
        const auto last_parent = [&](const TreeNode& each) {
            const TreeNode* mother = MotherOf(each);
            return mother ? mother : FatherOf(each);
        };
        for (const TreeNode* each = last_parent(node); each; each = last_parent(*each))
            for (auto row = waiting_.begin() + RowOf(*each); row != waiting_.end(); ++row) *row += dx;
    }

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
        // Negative when she already stands further right than the box needs.
        Length dx = wanted - mother.place.x;

        // Whole branches are kept apart here, not just single rows: his rightmost ancestor ends at
        // least a gap before her leftmost begins. With dx at 0 the box is then centred between its
        // parents below.
        if (father && spacing_ != AncestorSpacing::Squished) {
            Length his_end = father->place.right(), her_start = mother.place.x;
            WithAncestors(*father, [&](const Place& each) { his_end = std::max(his_end, each.right()); });
            WithAncestors(mother, [&](const Place& each) { her_start = std::min(her_start, each.x); });
            Move(mother, std::max(dx, his_end + kGap - her_start));
            dx = 0;
        }
        // She moves if she stands too near, else the box goes to her or to the middle of both.
        // With the father's centre at 50, the mother's at 170 and the box's at 100, it moves by
        // (220 - 200) / 2 = 10.
        if (dx > 0)
            Move(mother, dx);
        else if (father)
            place.x += (mother.place.centre() + father->place.centre() - 2 * place.centre()) / 2;
        else
            place.x -= dx;
    }

    TreeNode& root_;
    const AncestorSpacing spacing_;
    const int most_rows_;
    PlacedSide side_;
    std::vector<Length> waiting_;  // for each row, how far its waiting boxes were moved
};

}  // namespace

PlacedSide Tree_PlaceAncestors(TreeNode& root, AncestorSpacing spacing, int most_rows) {
    return Ancestors(root, spacing, most_rows).PlaceAll();
}
