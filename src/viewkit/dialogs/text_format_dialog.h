#pragma once
// The dialog behind Format > Text Styles: font, size, colour and alignment of the texts of a chart, report or
// book, kept in its style.

#include <vector>

#include "storage/styles/style.h"
#include "viewkit/view/view_state.h"

struct TextFormat {
    RecordNo style = 0;
    int kind = 0;  // PermanentStyle: which texts there are, and what of them can be changed
    StyleQualifier qualifier;
    int fixed_size = 0;       // the size that the view shows whatever is set; 0 none
    bool slide_show = false;  // the scrapbook's style is meant for one
    // For a dialog that lists the view's lines itself: only these, counted from 0, and all selected. The
    // changes then belong to the action that the caller has begun.
    std::vector<int> lines;
};
// One undoable action. True when the user changed something and kept it.
bool TextFmt_RunDialog(Window owner, FamilyFile& file, const TextFormat& format);
