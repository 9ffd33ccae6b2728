#pragma once
// Gives the boxes of a tree in the All-in-One chart their places from left to right: each row is packed, and
// the first child of a couple stands right below it. Whatever has to move for that moves to the right.

#include "charts/all_in_one/forest.h"

void Forest_PlaceAcross(Forest& forest, int tree);
