/*
 * Checks that a timestamp is shown as the date and time of the local zone.
 */
#include "platform/base/dates/time_text.h"

#include <gtest/gtest.h>

#include "platform/base/dates/date.h"

TEST(TimeText, TellsTheDayAndTimeOfTheUsersOwnClock) {
    // Months count from 0 and years from 1900, so 11 and 139 mean December 2039.
    std::tm local{.tm_min = 59, .tm_hour = 23, .tm_mday = 31, .tm_mon = 11, .tm_year = 139, .tm_isdst = -1};
    const std::time_t time = std::mktime(&local);
    EXPECT_EQ(TimeText_FormatDate(time, nullptr), DateToString(nullptr, DateSet(2039, 12, 31, DatePlain)));
    EXPECT_EQ(TimeText_FormatTime(time), u"23:59");
}
