/*
 * Runs coroutines that await themselves many thousands of levels deep, and checks that each level
 * is left again even after an exception.
 */
#include "charts/all_in_one/deep_calls.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace {

struct Counted {
    explicit Counted(int& open) : open(open) { ++open; }
    ~Counted() { --open; }
    int& open;
};

DeepCall GoDown(int left, int& open, int& deepest) {
    const Counted counted(open);
    deepest = std::max(deepest, open);
    if (left < 0) throw std::runtime_error("stopped");
    // From 300000 down to 1000 there are 299001 levels. The one below gets -1 and throws, which
    // makes 299002.
    if (left) co_await GoDown(left == 1000 ? -1 : left - 1, open, deepest);
}

TEST(DeepCalls, NeitherDepthNorAnErrorHarmsTheStack) {
    int open = 0, deepest = 0;
    DeepCall_Run(GoDown(999, open, deepest));
    EXPECT_EQ(deepest, 1000);
    EXPECT_THROW(DeepCall_Run(GoDown(300000, open, deepest)), std::runtime_error);
    EXPECT_EQ(deepest, 299002);
    EXPECT_EQ(open, 0);
}

}  // namespace
