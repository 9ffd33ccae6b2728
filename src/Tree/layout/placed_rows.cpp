/*
 * Puts boxes into rows, stacks the rows downwards and shifts a finished side so that its root lies
 * at the origin. All boxes must be in their rows before stacking, because a row is as high as its
 * highest box and stacking sets each x to 0. The places from left to right come after that, and
 * the shift last.
 */
#include "Tree/layout/placed_rows.h"

#include <algorithm>

void AddToRow(PlacedSide& side, std::size_t row, TreeNode& node) {
    if (side.rows.size() <= row) side.rows.resize(row + 1);
    node.left = side.rows[row].empty() ? nullptr : side.rows[row].back();
    side.rows[row].push_back(&node);
}

void StackRows(PlacedSide& side) {
    Length y = 0;
    for (const std::vector<TreeNode*>& row : side.rows) {
        Length height = 0;
        for (const TreeNode* node : row) height = std::max(height, node->size.height);
        for (TreeNode* node : row) {
            node->place = {0, y, node->size.width, IsContinuation(node->kind) ? node->size.height : height};
            if (node->beside) node->place.y += (height - node->size.height) / 2;
        }
        y += height + ChartBoxGap;
    }
}

void PutRootAtOrigin(PlacedSide& side, const TreeNode& root) {
    // A copy, because the root's own place changes as soon as the loop reaches it.
    const Place origin = root.place;
    side.bounds = {0, 0, origin.width, origin.height};
    for (const std::vector<TreeNode*>& row : side.rows) {
        for (TreeNode* node : row) {
            node->place.x -= origin.x;
            node->place.y -= origin.y;
            if (node->kind != BoxKind::Unseen) side.bounds = Place_Union(side.bounds, node->place);
        }
    }
}

std::optional<Length> RoomAtLeft(const TreeNode& node) {
    if (!node.left) return std::nullopt;
    return node.place.x - node.left->place.right() - ChartBoxGap;
}
