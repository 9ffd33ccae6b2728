#pragma once
// The All-in-One tree as rows of boxes. A row is a level of the drawing, not a generation: a couple of
// parents gets a new row above their child when the one that is there is taken, and the lines of all others
// pass it. A line runs straight down from the row below the parent's to the child, and none crosses another.

#include <ranges>
#include <vector>

#include "Tree/chart_sheet.h"
#include "Tree/path/relation_path.h"

inline constexpr int NoBox = -1;

struct ForestBox {
    ChartPerson who;     // nobody: joins siblings whose parents are unknown or not shown
    int generation = 0;  // 0 that of its tree's first person, negative above

    // A couple's children hang from the spouse's box, which for parents is the mother's.
    int parent = NoBox;
    int first_child = NoBox, last_child = NoBox;
    int elder = NoBox, younger = NoBox;  // siblings

    int partner = NoBox;  // whose spouse this is; spouses stand at the right
    int beside = NoBox;   // the partner, or the spouse before
    int last_spouse = NoBox;
    int same = NoBox;  // the box of this person that it was made beside

    int row = 0;    // of its tree, from the top
    int place = 0;  // who stands left of whom, until there is an x
    int x = 0, width = 0, height = 0;

    int Centre() const { return x + width / 2; }
};

struct Forest {
    std::vector<ForestBox> boxes;  // tree by tree
    std::vector<int> trees;  // the box that each was begun with, its first; the root's is the first tree
    int generations = 1;     // of the root's tree
    bool stopped = false;    // it grew too large, and is incomplete

    auto BoxesOf(int tree) const {
        const bool is_last = tree + 1 == std::ssize(trees);
        return std::views::iota(trees[tree], is_last ? static_cast<int>(boxes.size()) : trees[tree + 1]);
    }
    int LastOfGroup(int person) const {  // a person and the spouses
        return boxes[person].last_spouse == NoBox ? person : boxes[person].last_spouse;
    }
    void AddChild(int parent, int child, int younger = NoBox);  // before that sibling, or as the youngest
};

// The boxes from the one person to the other; none when they aren't connected.
std::vector<int> Forest_FindPath(const Forest& forest, const RelationEnds& ends);
