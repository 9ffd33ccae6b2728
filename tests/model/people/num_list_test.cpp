/*
 * Checks a list of numbered people with counts and flags, first with more entries than 16 bits can
 * count, then as a queue ordered by count.
 */
#include "model/people/num_list.h"

#include <gtest/gtest.h>

namespace {

TEST(NumList, KeepsMorePeopleThan16BitsCount) {
    NumList list;
    constexpr RecordNo people = 70'001;
    // 7919 and 70,001 have no common factor, so each number from 1 to 70,001 comes once, in
    // scattered order.
    for (RecordNo i = 0; i < people; ++i) ASSERT_TRUE(NumList_Add(list, i * 7919 % people + 1));
    EXPECT_FALSE(NumList_Add(list, 3));
    // A new entry counts 1, hence 70,001; the repeated add before it changed nothing.
    EXPECT_EQ(NumList_AddCount(list, 3, 70'000), 70'001);
    EXPECT_TRUE(NumList_SetFlag(list, 3, 5, 0));
    EXPECT_EQ(NumList_GetFlag(list, 3, 5), 0);
    EXPECT_EQ(NumList_GetFlag(list, 4, 5), 1);

    EXPECT_TRUE(NumList_Remove(list, people));
    EXPECT_FALSE(NumList_SetValue(list, people, 9));
    EXPECT_EQ(NumList_AddCount(list, people, 1), 0);
    EXPECT_EQ(NumList_Find(list, people), nullptr);
    for (RecordNo n = people - 1; n > 0; --n) ASSERT_EQ(NumList_Pop(list), n);
    EXPECT_EQ(NumList_Pop(list), 0u);
}

TEST(NumList, AsAQueueGivesTheLowestCountThatCameFirst) {
    NumList queue;
    RecordNo n = 0;
    for (const int count : {2, 5, 2, 7, 2}) NumList_PushByCount(queue, ++n, count);
    // Those pushed with count 2 come first, in the order of pushing, then 5 and 7; 0 tells that
    // the queue is empty.
    for (const RecordNo expected : {1, 3, 5, 2, 4, 0}) EXPECT_EQ(NumList_Pop(queue), expected);
}

}  // namespace
