#pragma once
// Moves the boxes of the All-in-One chart into other rows where there is room, without moving them sideways:
// a person with his spouses, past the lines of others.

#include "charts/all_in_one/forest.h"

// Up. `passes`: at most so many times through the rows of a tree; 0: until nothing moves.
void Forest_MoveUp(Forest& forest, int passes);
// Down: parents to their children, and whoever has none to his siblings.
void Forest_MoveDown(Forest& forest);
