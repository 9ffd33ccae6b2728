/*
 * Finds the chain with Dijkstra's algorithm, each way counting 1. Find first turns the two people
 * into boxes, then groups the ways by the box they leave, and at last follows came_from back from
 * the target.
 */
#include "Tree/path/relation_path.h"

#include <algorithm>
#include <numeric>

#include "Tree/path/fibonacci_heap.h"
#include "storage/styles/style.h"

RelationEnds RelationPath_GetEnds(const FamilyFile& file, RecordNo style) {
    if (!Style_GetValue(file, style, Opt::HighlightRelation)) return {};
    return {Style_GetValue(file, style, Opt::RelationFrom), Style_GetValue(file, style, Opt::RelationTo)};
}

int PathGraph::Add(RecordNo person) {
    people_.push_back(person);
    return static_cast<int>(people_.size()) - 1;
}

std::vector<int> PathGraph::Find(const RelationEnds& ends) const {
    if (!ends) return {};
    constexpr int none = -1;
    const int count = static_cast<int>(people_.size());
    int source = none, target = none;
    // With the boxes A, A, B, A the search stops at B, so A stands for box 1 and not for box 3.
    for (int box = 0; box < count && (source == none || target == none); ++box) {
        if (people_[box] == ends.from) source = box;
        if (people_[box] == ends.to) target = box;
    }
    if (source == none || target == none) return {};

    // The neighbours of box n stand from begin[n] to begin[n + 1].
    std::vector<int> begin(count + 1), neighbours(ways_.size());
    // Ways from boxes 0, 0 and 2 of three give 0, 2, 0, 1 and summed up 0, 2, 2, 3: box 1 has an
    // empty range.
    for (const auto& [from, to] : ways_) ++begin[from + 1];
    std::partial_sum(begin.begin(), begin.end(), begin.begin());
    std::vector<int> next = begin;
    for (const auto& [from, to] : ways_) neighbours[next[from]++] = to;

    std::vector<int> came_from(count, none);
    std::vector<bool> visited(count);
    FibonacciHeap open(count);
    open.BringNearer(source, 0);
    for (int box = none; box != target;) {
        box = open.TakeNearest();
        const int distance = open.DistanceOf(box);
        // The heap holds all boxes from the start, so an unreachable target shows as a far box and
        // not as an empty heap.
        if (distance == FibonacciHeap::Far) return {};
        visited[box] = true;
        for (int n = begin[box]; n < begin[box + 1]; ++n) {
            const int neighbour = neighbours[n];
            // A box already taken must not go back to the heap. On a tie the first predecessor
            // stays.
            if (visited[neighbour] || open.DistanceOf(neighbour) <= distance + 1) continue;
            came_from[neighbour] = box;
            open.BringNearer(neighbour, distance + 1);
        }
    }

    std::vector<int> path{target};
    while (path.back() != source) path.push_back(came_from[path.back()]);
    std::ranges::reverse(path);
    return path;
}
