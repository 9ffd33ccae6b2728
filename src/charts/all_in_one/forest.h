#pragma once
// The All-in-One tree as rows of boxes. A row is a level of the drawing, not a generation: a couple of
// parents gets a new row above their child when the one that is there is taken, and the lines of all others
// pass it as connectors. So a box and its children always stand in neighbouring rows, and no line has to
// cross.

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
    // The box at the end of the line that a connector stands for; of other boxes their own number.
    int leads_to = NoBox;
    bool left_behind = false;  // a connector in a row that its box has moved out of

    int partner = NoBox;  // whose spouse this is; spouses stand at the right
    int last_spouse = NoBox;
    int same = NoBox;  // the box of this person that it was made beside

    int row = NoBox;
    int left = NoBox, right = NoBox;  // neighbours in the row

    int x = 0, width = 0, height = 0;
};

struct ForestRow {
    int above = NoBox, below = NoBox;  // rows
    int first = NoBox, last = NoBox;   // boxes
};

struct Forest {
    std::vector<ForestBox> boxes;  // also some that are in no row any more
    std::vector<ForestRow> rows;
    std::vector<int> trees;  // the box that each was begun with; the root's first
    int generations = 1;     // of the root's tree
    bool stopped = false;    // it grew too large: not to be drawn

    bool IsConnector(int box) const { return boxes[box].leads_to != box; }
    int TopRow(int tree) const;
    int LastOfGroup(int person) const {  // a person and the spouses
        return boxes[person].last_spouse == NoBox ? person : boxes[person].last_spouse;
    }

    int AddRow(int above, int below);
    void DropRow(int row);                              // an empty one
    void PutInto(int row, int box, int right = NoBox);  // before that neighbour, or at the end
    void TakeOut(int box);
    void AddChild(int parent, int child, int younger = NoBox);  // likewise
    // Into the line from the box to its parent. It has no place in a row yet.
    int AddConnector(int child);
    void RemoveConnector(int connector);

  private:
    void TakePlace(int box, int of);  // among the children of a parent

    int spare_ = NoBox;  // removed connectors, each with the next one at its right
};

// The boxes from the one person to the other; none when they aren't connected.
std::vector<int> Forest_FindPath(const Forest& forest, const RelationEnds& ends);
