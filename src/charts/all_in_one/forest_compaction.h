#pragma once
// Moves the boxes of the All-in-One chart into other rows where there is room, without moving them sideways:
// a person with his spouses, who pass nobody and no line.

#include "charts/all_in_one/forest.h"

// As far up as anybody can.
void Forest_MoveUp(Forest& forest);
// Down: parents to their children, and whoever has none to his siblings.
void Forest_MoveDown(Forest& forest);
