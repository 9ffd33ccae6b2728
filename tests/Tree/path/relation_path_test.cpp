/*
 * Checks that a PathGraph finds the shortest row of boxes between two people. Add numbers the
 * boxes from 0 in the order of its calls, AddWay joins them by these numbers, and Find takes two
 * people but answers with box numbers, or with an empty list when there is no path.
 */
#include "Tree/path/relation_path.h"

#include <gtest/gtest.h>

#include <map>
#include <random>

TEST(RelationPath, TakesTheShortestWayOrNone) {
    // 0 - 1 - 2 - 3 - 4, a short cut 0 - 5 - 4 through a box of nobody, and 6 by itself.
    PathGraph graph;
    for (const RecordNo person : {10, 11, 12, 13, 14, 0, 16}) graph.Add(person);
    for (const auto& [a, b] : {std::pair(0, 1), {1, 2}, {2, 3}, {3, 4}, {0, 5}, {4, 5}})
        graph.AddWay(a, b), graph.AddWay(b, a);

    // By the short cut 10 reaches 14 in three boxes instead of five. The last four cases have no
    // path: 16 is cut off, 0 means nobody although box 5 carries it, 10 is already there, and 99
    // has no box.
    const struct {
        RelationEnds ends;
        std::vector<int> path;
    } cases[] = {{{10, 14}, {0, 5, 4}}, {{13, 11}, {3, 2, 1}}, {{10, 16}, {}},
                 {{10, 0}, {}},         {{10, 10}, {}},        {{10, 99}, {}}};
    for (const auto& each : cases)
        EXPECT_EQ(graph.Find(each.ends), each.path) << each.ends.from << " to " << each.ends.to;
}

// Held against the distances that a plain search finds.
TEST(RelationPath, NoWayThroughARandomChartIsShorter) {
    std::mt19937 random(1);
    for (int round = 0; round < 50; ++round) {
        constexpr int count = 200;
        PathGraph graph;
        std::map<int, std::vector<int>> ways;
        for (int box = 0; box < count; ++box) graph.Add(box + 1);
        for (int i = 0; i < 260; ++i) {
            const int a = random() % count, b = random() % count;
            graph.AddWay(a, b), graph.AddWay(b, a);
            ways[a].push_back(b), ways[b].push_back(a);
        }
        std::map<int, std::size_t> length{{0, 1}};  // in boxes
        std::vector<int> reached{0};
        // The index stays good while push_back lengthens the list, where an iterator might not.
        for (std::size_t i = 0; i < reached.size(); ++i)
            for (const int next : ways[reached[i]])
                if (length.try_emplace(next, length[reached[i]] + 1).second) reached.push_back(next);

        // Box n holds person n + 1, as 0 would be nobody. A box out of reach has no length and
        // must give an empty path.
        for (int target = 1; target < count; ++target) {
            const std::vector<int> path = graph.Find({1, static_cast<RecordNo>(target + 1)});
            ASSERT_EQ(path.size(), length.contains(target) ? length[target] : 0);
            for (std::size_t i = 1; i < path.size(); ++i)
                ASSERT_GT(std::ranges::count(ways[path[i - 1]], path[i]), 0);
        }
    }
}

TEST(RelationPath, OfEquallyShortWaysTheFirstNeighbourDecides) {
    for (const bool second_first : {false, true}) {
        PathGraph graph;
        for (const RecordNo person : {10, 11, 12, 13}) graph.Add(person);
        // Both ways are three boxes long, so the order of these two calls settles which is taken.
        graph.AddWay(0, second_first ? 2 : 1);
        graph.AddWay(0, second_first ? 1 : 2);
        graph.AddWay(1, 3), graph.AddWay(2, 3);
        EXPECT_EQ(graph.Find({10, 13}), (std::vector{0, second_first ? 2 : 1, 3}));
    }
}
