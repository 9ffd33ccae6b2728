#include "Tree/path/relation_path.h"

#include <algorithm>
#include <numeric>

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
    for (int box = 0; box < count && (source == none || target == none); ++box) {
        if (people_[box] == ends.from) source = box;
        if (people_[box] == ends.to) target = box;
    }
    if (source == none || target == none) return {};

    // The neighbours of box n stand from begin[n] to begin[n + 1].
    std::vector<int> begin(count + 1), neighbours(2 * joins_.size());
    for (const auto& [a, b] : joins_) ++begin[a + 1], ++begin[b + 1];
    std::partial_sum(begin.begin(), begin.end(), begin.begin());
    std::vector<int> next = begin;
    for (const auto& [a, b] : joins_) neighbours[next[a]++] = b, neighbours[next[b]++] = a;

    // Every step counts the same, so a search in breadth comes by the shortest way.
    std::vector<int> came_from(count, none), reached{source};
    came_from[source] = source;
    for (std::size_t i = 0; i < reached.size() && came_from[target] == none; ++i) {
        const int box = reached[i];
        for (int n = begin[box]; n < begin[box + 1]; ++n) {
            if (came_from[neighbours[n]] != none) continue;
            came_from[neighbours[n]] = box;
            reached.push_back(neighbours[n]);
        }
    }
    if (came_from[target] == none) return {};

    std::vector<int> path{target};
    while (path.back() != source) path.push_back(came_from[path.back()]);
    std::ranges::reverse(path);
    return path;
}
