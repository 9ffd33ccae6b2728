#pragma once
// Where the columns of a sheet's blocks stand, from how wide their texts are. Plain arithmetic.

#include <array>

#include "reports/fgs/sheet.h"

inline constexpr int SheetPictureSize = 2400;  // of a person's

struct SheetColumns {
    struct Column {
        int x = 0;
        int width = 0;
    };
    std::array<Column, SheetSlots> slots = {};
    int divider = 0;  // x of the line down
    // False: the labels leave the values too little room. The columns stand side by side all the same.
    bool fits = true;
};

using SheetWidths = std::array<int, SheetSlots>;  // of the widest text in each slot

SheetColumns Fgs_PlaceColumns(const Sheet& sheet, SheetPlan plan, SheetWidths widths, Size page);
