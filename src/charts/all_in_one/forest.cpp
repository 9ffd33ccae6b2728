#include "charts/all_in_one/forest.h"

#include <utility>

int Forest::TopRow(int tree) const {
    int row = boxes[trees[tree]].row;
    while (rows[row].above != NoBox) row = rows[row].above;
    return row;
}

// ---- rows ----

int Forest::AddRow(int above, int below) {
    const int row = static_cast<int>(rows.size());
    rows.push_back({.above = above, .below = below});
    if (above != NoBox) rows[above].below = row;
    if (below != NoBox) rows[below].above = row;
    return row;
}

void Forest::DropRow(int row) {
    const auto [above, below, first, last] = rows[row];
    if (above != NoBox) rows[above].below = below;
    if (below != NoBox) rows[below].above = above;
}

void Forest::PutInto(int row, int box, int right) {
    ForestBox& own = boxes[box];
    own.row = row;
    own.right = right;
    int& before = right == NoBox ? rows[row].last : boxes[right].left;
    own.left = std::exchange(before, box);
    (own.left == NoBox ? rows[row].first : boxes[own.left].right) = box;
}

void Forest::TakeOut(int box) {
    ForestBox& own = boxes[box];
    (own.left == NoBox ? rows[own.row].first : boxes[own.left].right) = own.right;
    (own.right == NoBox ? rows[own.row].last : boxes[own.right].left) = own.left;
    own.row = own.left = own.right = NoBox;
}

// ---- lines ----

void Forest::AddChild(int parent, int child, int younger) {
    ForestBox& own = boxes[child];
    own.parent = parent;
    own.younger = younger;
    int& before = younger == NoBox ? boxes[parent].last_child : boxes[younger].elder;
    own.elder = std::exchange(before, child);
    (own.elder == NoBox ? boxes[parent].first_child : boxes[own.elder].younger) = child;
}

int Forest::AddConnector(int child) {
    const ForestBox line{.generation = boxes[child].generation, .leads_to = boxes[child].leads_to};
    int connector = spare_;
    if (connector == NoBox) {
        connector = static_cast<int>(boxes.size());
        boxes.push_back(line);
    } else {
        spare_ = boxes[connector].right;
        boxes[connector] = line;
    }
    TakePlace(connector, child);
    AddChild(connector, child);
    return connector;
}

void Forest::RemoveConnector(int connector) {
    TakePlace(boxes[connector].first_child, connector);
    TakeOut(connector);
    boxes[connector].right = std::exchange(spare_, connector);
}

void Forest::TakePlace(int box, int of) {
    ForestBox& own = boxes[box];
    own.parent = boxes[of].parent;
    own.elder = boxes[of].elder;
    own.younger = boxes[of].younger;
    (own.elder == NoBox ? boxes[own.parent].first_child : boxes[own.elder].younger) = box;
    (own.younger == NoBox ? boxes[own.parent].last_child : boxes[own.younger].elder) = box;
}

std::vector<int> Forest_FindPath(const Forest& forest, const RelationEnds& ends) {
    if (!ends) return {};
    // In the order of the rows, with the connectors: it decides which of several short paths is taken.
    PathGraph graph;
    std::vector<int> order, number(forest.boxes.size());
    for (std::size_t tree = 0; tree < forest.trees.size(); ++tree)
        for (int row = forest.TopRow(tree); row != NoBox; row = forest.rows[row].below)
            for (int box = forest.rows[row].first; box != NoBox; box = forest.boxes[box].right) {
                number[box] = graph.Add(forest.boxes[box].who.individual);
                order.push_back(box);
            }

    const auto add_way = [&](int from, int to) {
        if (from != NoBox && to != NoBox) graph.AddWay(number[from], number[to]);
    };
    for (const int box : order) add_way(box, forest.boxes[box].parent);
    for (const int parent : order)
        for (int box = forest.boxes[parent].first_child; box != NoBox; box = forest.boxes[box].younger)
            add_way(parent, box);
    for (const int box : order) add_way(box, forest.boxes[box].partner);
    for (const int box : order) add_way(forest.boxes[box].partner, box);  // spouses stand in their order
    for (const int box : order) add_way(box, forest.boxes[box].same);
    for (std::size_t box = 0; box < forest.boxes.size(); ++box) add_way(forest.boxes[box].same, box);

    std::vector<int> path = graph.Find(ends);
    for (int& box : path) box = order[box];
    return path;
}
