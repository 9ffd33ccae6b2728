#pragma once
// What the placement of both sides has in common.
//
// Each side is placed from left to right, and the root last. What moves to the right takes along the boxes
// that still wait for their places right of it.

#include <optional>

#include "Tree/layout/placement.h"

void AddToRow(PlacedSide& side, std::size_t row, TreeNode& node);
// Every box gets its size and its y, going down from the root.
void StackRows(PlacedSide& side);
void PutRootAtOrigin(PlacedSide& side, const TreeNode& root);
// How far the box could move to the left; below 0 it lies on its neighbour.
std::optional<Length> RoomAtLeft(const TreeNode& node);
