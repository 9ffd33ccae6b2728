#include <algorithm>

#include "Tree/layout/placed_rows.h"

namespace {

constexpr Length kGap = ChartBoxGap;
constexpr Length kColumnIndent = kGap * 3 / 2;  // from the left edge of the parent

// Calls back with the person and his spouses in the order in which they stand.
template <class Visit>
void WithSpouses(TreeNode& node, const Visit& visit) {
    const std::size_t before = SpousesBefore(node);
    for (std::size_t i = 0; i < before; ++i) visit(*node.spouses[i]);
    visit(node);
    for (std::size_t i = before; i < node.spouses.size(); ++i) visit(*node.spouses[i]);
}

class Descendants {
  public:
    Descendants(TreeNode& root, bool columns, int most_rows)
        : root_(root), columns_(columns), most_rows_(most_rows) {}

    PlacedSide PlaceAll() {
        WithSpouses(root_, [&](TreeNode& node) { FillRows(node); });
        StackRows(side_);
        waiting_.resize(side_.rows.size());
        for (TreeNode* node : order_) PlaceBox(*node);
        PutRootAtOrigin(side_, root_);
        return std::move(side_);
    }

  private:
    // The boxes of a row that still wait for their places.
    struct WaitingRow {
        std::size_t first = 0;
        Length boxes = 0;     // how far they were moved alone
        Length branches = 0;  // and with their descendants
    };

    void FillRows(TreeNode& node) {
        int row = 0;
        const bool column = columns_ && !Lineage_HasGrandchildren(node);
        ForChildren(node, [&](TreeNode& child) {
            child.column_row = column ? ++row : 0;
            FillRows(child);
        });
        AddToRow(side_, RowOf(node), node);
        order_.push_back(&node);
    }

    int GenerationOf(const TreeNode& node) const { return node.generation - root_.generation; }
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
        for (int row = 0; row < GenerationOf(node); ++row) x += waiting_[row].branches;
        return x;
    }

    void PlaceBox(TreeNode& node) {
        node.place.x = WaitingX(node);
        ++waiting_[RowOf(node)].first;
        if (columns_ && !Lineage_HasGrandchildren(node)) return PlaceOverColumn(node);
        if (HasChildren(node)) {
            PackFirstLeaves(node);
            CentreOverChildren(node);
        }
        const Length room = RoomAtLeft(node).value_or(0);
        if (room < 0) Move(node, -room);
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
        Length room = INT64_MAX;
        int deepest = RowOf(node);
        const auto visit = [&](const auto& again, TreeNode& each, bool waits) -> void {
            if (RowOf(each) > deepest) {
                deepest = RowOf(each);
                const Length x = waits ? WaitingX(each) : each.place.x;
                if (each.left) room = std::min(room, x - each.left->place.right() - kGap);
            }
            if (room > 0) ForChildren(each, [&](TreeNode& child) { again(again, child, waits); });
        };
        visit(visit, node, false);
        for (TreeNode* spouse : node.spouses) visit(visit, *spouse, true);
        return std::max<Length>(0, room);
    }

    // Of parents without grandchildren, and of people without children.
    void PlaceOverColumn(TreeNode& node) {
        Length x = node.place.x + kColumnIndent;
        ForChildren(node, [&](const TreeNode& child) { x = std::max(x, child.place.x); });
        node.place.x = x - kColumnIndent;
        ForChildren(node, [&](TreeNode& child) { child.place.x = x; });

        const Length dx = -RoomAtLeft(node).value_or(0);
        if (dx <= 0) return;
        Move(node, dx);
        for (const TreeNode* child : node.children) {
            waiting_[RowOf(*child)].boxes += dx;
            // Beside a spouse only those before the next column.
            for (const TreeNode* spouse : child->spouses) {
                const std::vector<TreeNode*>& row = side_.rows[RowOf(*spouse)];
                for (std::size_t i = waiting_[RowOf(*spouse)].first; i < row.size() && !row[i]->column_row;
                     ++i)
                    row[i]->place.x += dx;
            }
        }
    }

    TreeNode& root_;
    const bool columns_;
    const int most_rows_;
    PlacedSide side_;
    std::vector<TreeNode*> order_;  // from left to right, children before their parents
    std::vector<WaitingRow> waiting_;
};

}  // namespace

PlacedSide Tree_PlaceDescendants(TreeNode& root, bool columns, int most_rows) {
    return Descendants(root, columns, most_rows).PlaceAll();
}
