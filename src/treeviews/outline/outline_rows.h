#pragma once
// The rows of the outline descendant tree: who stands where, and who comes more than once.

#include <optional>
#include <vector>

#include "Tree/family/direct_line.h"

struct OutlineRow {
    // Repeated names a descendant again, before a further spouse or the children of an unknown one.
    enum Kind { Descendant, Spouse, Repeated };

    Kind kind = Descendant;
    RecordNo individual = 0;
    RecordNo marriage = 0;  // not of a descendant's own row
    int depth = 1;
    int ordinal = 0;    // of the spouse among the marriages; 0 for partners and friends
    int duplicate = 0;  // the same number in all rows of someone who is reached twice
};

struct OutlineOptions {
    int generations = 1;
    bool spouses = true;
    bool duplicates = true;     // the children of a couple that is reached twice come twice
    bool mark_spouses = false;  // several marriages give a duplicate number, too
    DirectLine line = {};
    std::size_t most_rows = 1000000;
};

// Nothing when there would be more than most_rows. May be stopped through the progress box.
std::optional<std::vector<OutlineRow>> Outline_CollectRows(const FamilyFile& file, RecordNo root,
                                                           const OutlineOptions& options);
