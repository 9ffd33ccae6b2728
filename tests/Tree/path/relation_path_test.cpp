#include "Tree/path/relation_path.h"

#include <gtest/gtest.h>

TEST(RelationPath, TakesTheShortestWayOrNone) {
    // 0 - 1 - 2 - 3 - 4, a short cut 0 - 5 - 4 through a box of nobody, and 6 by itself.
    PathGraph graph;
    for (const RecordNo person : {10, 11, 12, 13, 14, 0, 16}) graph.Add(person);
    for (const auto& [a, b] : {std::pair(0, 1), {1, 2}, {2, 3}, {3, 4}, {0, 5}, {4, 5}}) graph.Join(a, b);

    const struct {
        RelationEnds ends;
        std::vector<int> path;
    } cases[] = {{{10, 14}, {0, 5, 4}}, {{13, 11}, {3, 2, 1}}, {{10, 16}, {}},
                 {{10, 0}, {}},         {{10, 10}, {}},        {{10, 99}, {}}};
    for (const auto& each : cases)
        EXPECT_EQ(graph.Find(each.ends), each.path) << each.ends.from << " to " << each.ends.to;
}
