/*
 * Puts callbacks in place of the wait box's window and records which label and percentage they
 * get, how often the box closes and how often events are pumped. The tests nest boxes and ranges,
 * then stop, hold back or replace the window and compare these counters. The wait box keeps its
 * state outside the fixture, so each test has to leave it empty.
 */
#include "platform/base/progress.h"

#include <gtest/gtest.h>

#include <vector>

#include "platform/base/errors/error.h"
#include "texts/model.h"
#include "texts/storage.h"

namespace {

struct Progress : testing::Test {
    int label = 0, percent = -1, closed = 0, pumped = 0;
    bool stop = false;
    Progress() {
        // Without a delay the box shows at the first update; a test below sets 60000 to keep it
        // away.
        WaitBox_SetTimes(0);
        WaitBox_SetWindow({[this](int text, int part) {
                               label = text;
                               percent = part;
                               return stop;
                           },
                           [this] { ++closed; }, [this] { ++pumped; }});
    }
    ~Progress() {
        while (WaitBox_ActiveRanges()) WaitBox_End();
        // The callbacks point into this fixture, so they must go before it does.
        WaitBox_SetWindow({});
        WaitBox_ResetTimes();
    }
    int At(long long done, long long total) {
        WaitBox(done, total);
        WaitBox_Update();
        return percent;
    }
};

}  // namespace

TEST_F(Progress, NestedBoxesFillTheirShare) {
    WaitBoxScope closing(4102);
    WaitBox_SetRange(0, 90);
    EXPECT_EQ(At(1, 3), 30);
    WaitBox_SetRange(30, 90);
    {
        WaitBoxScope commit(Text::CopyingFamilyFile);
        WaitBox_SetRange(0, 100);
        EXPECT_EQ(WaitBox_ActiveRanges(), 2);
        // The inner box fills the outer range of 30 to 90, so half of it is 30 + 60 / 2 = 60.
        EXPECT_EQ(At(1, 2), 60);
        EXPECT_EQ(label, 4103);
        WaitBox_SetRange(50, 200);  // above 100 counts as 100
        // Half of 50 to 100 is 75 percent of the inner box, and 30 + 0.75 * 60 = 75.
        EXPECT_EQ(At(5000, 10000), 75);
        // More done than there is counts as finished, which is the end of the outer range.
        EXPECT_EQ(At(7, 2), 90);
    }
    EXPECT_EQ(closed, 0);
    WaitBox_SetRange(91, 100);
    // A total of zero gives the start of the range instead of a division by zero.
    EXPECT_EQ(At(0, 0), 91);
    EXPECT_EQ(label, 4102);
    {
        WaitBox_SetRange(0, 0);  // what follows leaves the bar where it is
        WaitBoxScope inner(Text::Relating);
        EXPECT_EQ(At(1, 2), 91);
    }
}

TEST_F(Progress, StopRaisesOnceAndClosesTheBox) {
    stop = true;
    try {
        WaitBoxScope box(Text::Relating);
        // No WaitBox_Update here: WaitBox itself has to notice the stop, long before the loop is
        // through.
        for (int i = 0; i < 1000000000; ++i) WaitBox(i, 1000000000);
        ADD_FAILURE();
    } catch (const ProgramError& error) {
        EXPECT_EQ(error.code(), ErrorCancelled);
    }
    EXPECT_EQ(closed, 1);
    EXPECT_EQ(WaitBox_ActiveRanges(), 0);
}

TEST_F(Progress, HeldBackItCantBeStopped) {
    stop = true;
    WaitBox_Begin();
    {
        WaitBoxHold outer;
        { WaitBoxHold inner; }
        At(1, 2);
        // Still -1, so the window was not asked: the end of the inner hold did not lift the outer
        // one. Events were pumped all the same.
        EXPECT_EQ(percent, -1);
        EXPECT_EQ(pumped, 1);
    }
    EXPECT_THROW(At(1, 2), ProgramError);
    WaitBox_End();
    WaitBox_SetTimes(60000);  // too short a job for a box
    WaitBox_Begin();
    // stop is still true, yet nothing is thrown, since a box that isn't shown can't be stopped.
    At(1, 2);
    EXPECT_EQ(pumped, 2);
}

TEST_F(Progress, AQuestionStandsWithoutTheBox) {
    WaitBoxScope job(Text::Relating);
    EXPECT_EQ(At(1, 2), 50);
    {
        const WaitBoxHold question;
        EXPECT_EQ(closed, 1);
        // The window keeps its old 50 while the question is open; the 75 arrives with the first
        // update after it.
        EXPECT_EQ(At(3, 4), 50);
    }
    EXPECT_EQ(At(3, 4), 75);
}

TEST_F(Progress, AWindowOfTheJobsOwnStopsItUnlessAQuestionIsOpen) {
    WaitBoxScope job(Text::Relating);
    const WaitBoxStandIn stand_in([] { return true; });
    {
        const WaitBoxHold question;
        At(1, 2);
    }
    EXPECT_THROW(At(1, 2), ProgramError);
    EXPECT_EQ(percent, -1);
    EXPECT_EQ(pumped, 2);
}
