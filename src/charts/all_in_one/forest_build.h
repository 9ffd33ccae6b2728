#pragma once
// Who is in the All-in-One tree: everyone whom parents, spouses and children lead to from the root and, if
// asked for, all others in trees of their own.
//
// Each family is shown once. Whoever belongs to two families that are both reached in other ways, as the
// parents of married cousins do, gets a second box.

#include "Tree/family/census.h"
#include "charts/all_in_one/forest.h"

struct ForestScope {
    int ancestors = ChartMostGenerations;  // generations, the root's own among them
    int descendants = ChartMostGenerations;
    bool step_families = false;  // further parents, and the other marriages of spouses
    bool family_order = false;   // of siblings; else the one who was reached first stands first
    bool unrelated = false;
    bool solitary = false;  // unrelated people without any relative
    bool partly = false;    // stops without a word where the user would be asked whether to go on
};
ForestScope Forest_ReadScope(const FamilyFile& file, RecordNo style);

// May ask the user: see ChartCensus.
Forest Forest_Build(const FamilyFile& file, RecordNo root, const ForestScope& scope);
