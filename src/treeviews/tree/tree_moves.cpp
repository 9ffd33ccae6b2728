/*
 * Applies the user's stored moves to a freshly laid out tree and describes new ones for storing. A
 * move finds its box by person and by the box's number among that person's boxes, so applying and
 * describing both count in the order of InOrder; another order in one of them would send moves to
 * the wrong boxes. Mover numbers the boxes, drops the moves whose count no longer fits, and only
 * then shifts the nodes.
 */
#include "treeviews/tree/tree_moves.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "Tree/layout/placement.h"

namespace {

void Shift(TreeNode& node, Length dx, Length dy) {
    node.place.x += dx;
    node.place.y += dy;
}

// Calls back with those who hang directly from the box.
template <class Visit>
void ForRelatives(const TreeNode& node, const Visit& visit) {
    for (TreeNode* parent : {node.father, node.mother})
        if (parent) visit(*parent);
    for (TreeNode* spouse : node.spouses) visit(*spouse);
    for (TreeNode* child : node.children) visit(*child);
}

// One generation after the other, as they stand: someone's boxes are counted in this order.
std::vector<const TreeNode*> InOrder(const TreeNode& root) {
    std::vector<const TreeNode*> all;
    const auto add_group = [&](const TreeNode* node) {
        if (!node) return;
        all.insert(all.end(), node->spouses.begin(), node->spouses.end());
        // Puts the box between its spouses: with three of them and one before, the end minus 2
        // gives spouse, box, spouse, spouse.
        all.insert(all.end() - (node->spouses.size() - SpousesBefore(*node)), node);
    };
    add_group(&root);
    // By index, since add_group lengthens the list during the loop and may move its storage.
    for (std::size_t i = 0; i < all.size(); ++i) {
        const TreeNode* node = all[i];
        add_group(node->father);
        add_group(node->mother);
        for (const TreeNode* child : node->children) add_group(child);
    }
    return all;
}

class Mover {
  public:
    // Numbers start at 1, so 0 is no box's number. FindStale needs the full counts, and Move needs
    // the list without stale moves. People who aren't in the tree are never visited and keep
    // theirs.
    Mover(Lineage& lineage, std::span<const MovedBox> moves) : moves_(moves.begin(), moves.end()) {
        for (const TreeNode* node : InOrder(lineage.root()))
            if (BoxDelta_FindBox(moves, node->who.individual, 0))
                occurrences_[node] = ++counts_[node->who.individual];
        FindStale(lineage.root(), false);
        std::erase_if(moves_, [&](const MovedBox& move) { return stale_.contains(move.individual); });
        Move(lineage.root(), 0, 0);
    }
    std::vector<MovedBox> Kept() && { return std::move(moves_); }

  private:
    void FindStale(const TreeNode& node, bool below_stale) {
        const RecordNo person = node.who.individual;
        const MovedBox* move = BoxDelta_FindBox(moves_, person, 0);
        // The count is kept in 16 bits.
        const bool stale = below_stale || (move && move->occurrences != (counts_.at(person) & 0xFFFF));
        if (move && stale) stale_.insert(person);
        ForRelatives(node, [&](const TreeNode& relative) { FindStale(relative, stale); });
    }

    void Move(TreeNode& node, Length dx, Length dy) {
        const auto occurrence = occurrences_.find(&node);
        if (const MovedBox* move = occurrence == occurrences_.end()
                                       ? nullptr
                                       : BoxDelta_FindBox(moves_, node.who.individual, occurrence->second)) {
            // The way of the branch is passed on and adds up, the way of the box alone is not.
            // With 10 for the branch and 5 alone, the box goes 15 and its relatives 10; a relative
            // with 3 of its own for the branch goes 13.
            dx += move->with_branch.dx;
            dy += move->with_branch.dy;
            Shift(node, move->alone.dx, move->alone.dy);
            node.moved = true;
        }
        Shift(node, dx, dy);
        ForRelatives(node, [&](TreeNode& relative) { Move(relative, dx, dy); });
    }

    std::vector<MovedBox> moves_;
    std::unordered_map<RecordNo, int> counts_;  // of the boxes of those who have moves
    std::unordered_map<const TreeNode*, std::uint32_t> occurrences_;
    std::unordered_set<RecordNo> stale_;
};

}  // namespace

std::vector<MovedBox> TreeMoves_Apply(Lineage& lineage, std::span<const MovedBox> moves) {
    return moves.empty() ? std::vector<MovedBox>() : Mover(lineage, moves).Kept();
}

MovedBox TreeMoves_Describe(const Lineage& lineage, const TreeNode& box, BoxMove by, bool with_branch) {
    MovedBox move{.individual = box.who.individual, .occurrences = 0};
    for (const TreeNode* node : InOrder(lineage.root())) {
        move.occurrences += node->who.individual == box.who.individual;
        // Tested after counting, so the second of three boxes gets occurrence 2 and, at the end,
        // occurrences 3.
        if (node == &box) move.occurrence = move.occurrences;
    }
    (with_branch ? move.with_branch : move.alone) = by;
    return move;
}

void TreeMoves_Shift(TreeNode& box, BoxMove by, bool with_branch) {
    // Only the box that was dragged is marked, as Mover marks only boxes with a move of their own.
    box.moved = true;
    if (!with_branch) return Shift(box, by.dx, by.dy);
    Lineage_Walk(box, [&](TreeNode& node) { Shift(node, by.dx, by.dy); });
}
