#pragma once
// Who gets a label: each person, each couple, or each household (Opt::LabelsPer).

#include <vector>

#include "model/names/item_text.h"

struct LabelRow {
    RecordNo individual = 0;  // of a household, its head
    RecordNo marriage = 0;    // whose partners and children the label may name
    bool borrowed = false;    // the address is that of somebody whom the label doesn't name
    bool operator==(const LabelRow&) const = default;
};

// For the people that the style includes, in its order. The user may stop it (ErrorCancelled).
std::vector<LabelRow> LabelRows_Collect(FamilyFile& file, RecordNo style);
NameItemMode LabelRows_Mode(const FamilyFile& file, RecordNo style);
