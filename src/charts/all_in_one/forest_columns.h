#pragma once
// Gives the boxes of the All-in-One chart their places from left to right: the first child of a
// couple stands right below it, and everybody as far left as that allows.

#include "charts/all_in_one/forest.h"

void Forest_PlaceAcross(Forest& forest);
// Again, when boxes have moved into other rows.
void Forest_CloseGaps(Forest& forest);
