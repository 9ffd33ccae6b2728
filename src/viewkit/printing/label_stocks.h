#pragma once
// Sheets of labels and cards that can be bought, from resources/data/label_stocks.tsv. Only stocks whose
// measures are known are offered.

#include <string>
#include <vector>

#include "viewkit/view/view_state.h"

// Lengths are thousandths of an inch, until LabelStock_ToUnits.
struct LabelStock {
    int code = 0;            // what styles keep (Opt::LabelStock)
    std::u16string product;  // its number; may be empty
    int description = 0;     // a user text
    Size page;
    Size label;
    int across = 1;
    int down = 1;
    Point first;   // the corner of the first label, from the sheet's
    Size pitch;    // from one label's corner to the next one's
    Edges insets;  // of the text in a label
    Size corner;   // of the ellipse that rounds it

    bool IsRound() const { return corner.cx == label.cx; }
    bool IsContinuous() const {
        return code < 410;
    }  // endless paper: its labels reach the top and bottom edge
};

const std::vector<LabelStock>& LabelStock_All();
// A code without measures gives the usual sheet of 30 address labels.
const LabelStock& LabelStock_ByCode(int code);
LabelStock LabelStock_ToUnits(LabelStock stock);  // of the views, 1/2400 inch
