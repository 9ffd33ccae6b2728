/*
 * Joins boxes into families and finds the way between two people in the finished trees. AddChild
 * keeps the links between a parent and the list of siblings; the search turns these links, with
 * those of spouses and second boxes, into a graph that can be walked in both directions.
 */
#include "charts/all_in_one/forest.h"

#include <algorithm>
#include <utility>

// The child must not hang from a parent yet, since no old links are undone. To put B before C in
// the list A, C: C's elder, A, is swapped for B, B takes A as its elder, and A's younger becomes
// B.
void Forest::AddChild(int parent, int child, int younger) {
    ForestBox& own = boxes[child];
    own.parent = parent;
    own.younger = younger;
    int& before = younger == NoBox ? boxes[parent].last_child : boxes[younger].elder;
    own.elder = std::exchange(before, child);
    (own.elder == NoBox ? boxes[parent].first_child : boxes[own.elder].younger) = child;
}

namespace {

std::vector<int> FindPathInTree(const Forest& forest, int tree, const RelationEnds& ends) {
    // From the top down: the order decides which of several short paths is taken.
    const auto boxes = forest.BoxesOf(tree);
    std::vector<int> order(boxes.begin(), boxes.end());
    std::ranges::sort(order, {},
                      [&](int box) { return std::pair(forest.boxes[box].row, forest.boxes[box].x); });
    PathGraph graph;
    std::vector<int> numbers(order.size());
    // A tree's boxes follow one another, so the distance from its first box serves as index.
    const auto number = [&](int box) -> int& { return numbers[box - boxes.front()]; };
    for (const int box : order) number(box) = graph.Add(forest.boxes[box].who.individual);

    const auto add_way = [&](int from, int to) {
        if (from != NoBox && to != NoBox) graph.AddWay(number(from), number(to));
    };
    for (const int box : order) add_way(box, forest.boxes[box].parent);
    for (const int parent : order)
        for (int box = forest.boxes[parent].first_child; box != NoBox; box = forest.boxes[box].younger)
            add_way(parent, box);
    for (const int box : order) add_way(box, forest.boxes[box].partner);
    for (const int box : order) add_way(forest.boxes[box].partner, box);  // spouses stand in their order
    for (const int box : order) add_way(box, forest.boxes[box].same);
    for (const int box : boxes) add_way(forest.boxes[box].same, box);

    std::vector<int> path = graph.Find(ends);
    // The graph's numbers are positions in `order`, because people were added in that order.
    for (int& box : path) box = order[box];
    return path;
}

}  // namespace

// No way leads from tree to tree, but one person may have boxes in several.
std::vector<int> Forest_FindPath(const Forest& forest, const RelationEnds& ends) {
    std::vector<int> path;
    for (int tree = 0; ends && path.empty() && tree < std::ssize(forest.trees); ++tree)
        path = FindPathInTree(forest, tree, ends);
    return path;
}
