#include "charts/all_in_one/forest.h"

#include <algorithm>
#include <utility>

void Forest::AddChild(int parent, int child, int younger) {
    ForestBox& own = boxes[child];
    own.parent = parent;
    own.younger = younger;
    int& before = younger == NoBox ? boxes[parent].last_child : boxes[younger].elder;
    own.elder = std::exchange(before, child);
    (own.elder == NoBox ? boxes[parent].first_child : boxes[own.elder].younger) = child;
}

std::vector<int> Forest_FindPath(const Forest& forest, const RelationEnds& ends) {
    if (!ends) return {};
    // From the top down: the order decides which of several short paths is taken.
    std::vector<int> order;
    for (int tree = 0; tree < std::ssize(forest.trees); ++tree) {
        const auto boxes = forest.BoxesOf(tree);
        const auto first = order.insert(order.end(), boxes.begin(), boxes.end());
        std::sort(first, order.end(), [&](int a, int b) {
            const ForestBox &one = forest.boxes[a], &other = forest.boxes[b];
            return std::pair(one.row, one.x) < std::pair(other.row, other.x);
        });
    }
    PathGraph graph;
    std::vector<int> number(forest.boxes.size());
    for (const int box : order) number[box] = graph.Add(forest.boxes[box].who.individual);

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
