#pragma once
// How two people of a chart are related: the shortest chain of boxes between them, which every chart can show
// in a colour of its own.
//
//     const RelationEnds ends = RelationPath_GetEnds(file, view.style);
//     if (!ends) return;
//     PathGraph graph;
//     for (const Entry& entry : entries) graph.Add(entry.person);   // numbers them 0, 1, 2 ...
//     graph.AddWay(child, father); graph.AddWay(father, child); ...
//     for (const int box : graph.Find(ends)) entries[box].on_path = true;

#include <utility>
#include <vector>

#include "storage/family_file.h"

struct RelationEnds {
    RecordNo from = 0;
    RecordNo to = 0;
    explicit operator bool() const { return from && to && from != to; }
};
// The two people that the style names; nobody while highlighting is off.
RelationEnds RelationPath_GetEnds(const FamilyFile& file, RecordNo style);

class PathGraph {
  public:
    // A box -> its number. Person 0: one that a path may pass but doesn't end in, such as a continuation box.
    int Add(RecordNo person);
    // From one box to the next, in this direction only. Of equally short paths, the order of the boxes and of
    // the ways that leave each one decides.
    void AddWay(int from, int to) { ways_.emplace_back(from, to); }

    // The boxes from the one person to the other. Empty when one has no box or nothing leads to the other.
    // Of someone's several boxes it takes the last one that was added before both people were there.
    std::vector<int> Find(const RelationEnds& ends) const;

  private:
    std::vector<RecordNo> people_;
    std::vector<std::pair<int, int>> ways_;
};
