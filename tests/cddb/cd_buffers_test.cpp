/*
 * Stores three blocks of two fifths of the room each, so that the third one has to drive out
 * whichever earlier block went unused the longest.
 */
#include "cddb/cd_buffers.h"

#include <gtest/gtest.h>

TEST(CdBuffers, TheOneUsedLongestAgoMakesRoom) {
    const int one = 0, other = 0;
    constexpr std::size_t size = CdBuffersRoom * 2 / 5;
    Cache_HostBufAlloc(&one, 1, size)[0] = 7;
    Cache_HostBufAlloc(&one, 2, size);
    // Finding a block counts as using it, so block 2 is now the older one.
    EXPECT_EQ(Cache_HostBufFind(&one, 1)[0], 7);
    Cache_HostBufAlloc(&other, 1, size);
    EXPECT_TRUE(Cache_HostBufFind(&one, 2).empty());
    EXPECT_TRUE(Cache_HostBufAlloc(&one, 3, CdBuffersRoom + 1).empty());
    Cache_HostBufFreeAll(&other);
    EXPECT_TRUE(Cache_HostBufFind(&other, 1).empty());
    EXPECT_EQ(Cache_HostBufFind(&one, 1).size(), size);
    Cache_HostBufFreeAll(&one);
}
