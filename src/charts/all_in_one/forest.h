#pragma once
// Who is in the All-in-One tree, and how the boxes hang together: everyone whom parents, spouses and children
// lead to from the root and, if asked for, all others in trees of their own.
//
// Each family is shown once. Whoever belongs to two families that are both reached in other ways, as the
// parents of married cousins do, gets a second box. So the lines never form a ring, and never have to cross.

#include <vector>

#include "Tree/family/census.h"
#include "Tree/path/relation_path.h"

inline constexpr int NoBox = -1;

struct ForestBox {
    ChartPerson who;     // nobody: joins siblings whose parents are unknown or not shown
    int generation = 0;  // 0 that of its tree's first person, negative above

    // A couple's children hang from the spouse's box, which for parents is the mother's.
    int parent = NoBox;
    std::vector<int> children;

    // Boxes that stand side by side: a person, his spouses, and second boxes of theirs with their own
    // spouses.
    int head = NoBox;     // the first of them
    int next = NoBox;     // at the right
    int partner = NoBox;  // whose spouse this is

    int same = NoBox;  // an earlier box of this person
};

struct ForestScope {
    int ancestors = ChartMostGenerations;  // generations, the root's own among them
    int descendants = ChartMostGenerations;
    bool step_families = false;  // further parents, and the other marriages of spouses
    bool family_order = false;   // of siblings; else the one who was reached first stands first
    bool unrelated = false;
    bool solitary = false;  // unrelated people without any relative
};
ForestScope Forest_ReadScope(const FamilyFile& file, RecordNo style);

struct Forest {
    std::vector<ForestBox> boxes;  // tree by tree
    std::vector<int> trees;        // the box that each was begun with; the root's first
    int generations = 1;           // of the root's tree
    bool stopped = false;          // it grew too large, and is incomplete
};
// May ask the user: see ChartCensus.
Forest Forest_Build(const FamilyFile& file, RecordNo root, const ForestScope& scope);

// The boxes from the one person to the other; none when they aren't connected.
std::vector<int> Forest_FindPath(const Forest& forest, const RelationEnds& ends);
