/*
 * Checks what is computed from dates once they are read: weekdays, comparisons for a search, the
 * middle year of a span and whether a stored value is valid. Dates are typed as text through
 * Typed, which insists on a clean reading, or built from numbers with DateSet and DateRangeSet.
 * The tests share no state and may run in any order.
 */
#include <gtest/gtest.h>

#include "platform/base/dates/date.h"
#include "platform/base/resources/texts.h"

namespace {

DateValue Typed(std::u16string_view text) {
    const DateParse read = DateFromString(nullptr, text);
    EXPECT_EQ(read.error, DateGood) << ToUtf8(text);
    return read.date;
}

}  // namespace

TEST(DateDays, WeekdaysOfACentury) {
    EXPECT_EQ(DateDayString(DateDayOfWeek(Typed(u"1 Jan 1900")), 1), u"Monday");
    // days runs on over month and year ends, so one wrong month length would shift all weekdays
    // after it. 1 January 1900 gives 0 % 7 + 1 = 1, Monday, and the Sunday after it gives 7.
    int days = 0;
    for (int year = 1900; year < 2001; ++year)
        for (int month = 1; month <= 12; ++month)
            for (int day = 1; day <= DateLastDayOfMonth(month, year); ++day)
                ASSERT_EQ(DateDayOfWeek(DateSet(year, month, day, DatePlain)), days++ % 7 + 1);
    EXPECT_EQ(days, 101 * 365 + 25) << "2000 was a leap year, 1900 wasn't";
    // A date without one definite day has weekday 0.
    for (const DateValue vague :
         {DateEmpty, Typed(u"May 1850"), Typed(u"unknown"), Typed(u"1850-1860"), Typed(u"5-10 May 1850")})
        EXPECT_EQ(DateDayOfWeek(vague), 0);
}

TEST(DateDays, ASearchFindsWhatMayBeMeant) {
    const struct {
        std::u16string_view date, wanted;
        std::string_view holds;  // in the order of DateRelation: = != >= > <= < empty, not empty
    } cases[] = {
        {u"5 May 1850", u"1850", "x.x.x..x"},
        {u"31 Dec 1849", u"1850", ".x..xx.x"},
        {u"1850", u"May 1850", "x.xxxx.x"},
        {u"before 1850", u"1850", ".x..xx.x"},
        {u"after 1850", u"1850", ".xxx...x"},
        {u"about 1850", u"1850", "x.x.x..x"},
        {u"1840-1850", u"Dec 1850", "x.x.xx.x"},
        {u"unknown", u"1850", ".x.....x"},
        {u"31 Dec 1850", u"31 Dec 1850", "x.x.x..x"},
        {u"1 Jan 1851", u"31 Dec 1850", ".xxx...x"},
        {u"31 Dec 1850", u"1 Jan 1851", ".x..xx.x"},
        {u"unknown", u"unknown", "x......x"},
        {u"", u"1850", "......x."},
    };
    for (const auto& row : cases) {
        std::string holds;
        // Builds one mark per relation. 31 Dec 1849 beside 1850 gives ".x..xx.x": unequal, not
        // later, earlier and not empty. An empty date answers to "is empty" alone, and isn't even
        // unequal.
        for (int relation = DateEqual; relation <= DateIsNotEmpty; ++relation)
            holds += DateSearchCompare(Typed(row.date), Typed(row.wanted), relation) ? 'x' : '.';
        EXPECT_EQ(holds, row.holds) << ToUtf8(row.date) << " beside " << ToUtf8(row.wanted);
    }
    // The last year counts to its end, so 31 Dec 1900 still overlaps. The middle is (1800 + 1900)
    // / 2 = 1850.
    const DateValue span = DateRangeSet(1800, 1900, DateSpan5);
    EXPECT_TRUE(DateOverlap(span, Typed(u"31 Dec 1900")));
    EXPECT_EQ(DateGetMidYear(span), 1850);
    EXPECT_EQ(DateGetMidYear(Typed(u"1840-1850")), 1845);
}

TEST(DateDays, WhatAFileMayHold) {
    EXPECT_TRUE(Rpx_IsDateValid(DateEmpty));
    // Both years of a span are checked: 1850 with 50 is refused for its second year.
    EXPECT_TRUE(Rpx_IsDateValid(DateRangeSet(1850, 1900, DateSpan4)));
    EXPECT_FALSE(Rpx_IsDateValid(DateRangeSet(1850, 50, DateSpan4)));
    EXPECT_TRUE(Rpx_IsDateValid(DateSet(4095, 12, 31, DatePlain)));
    EXPECT_FALSE(Rpx_IsDateValid(DateSet(4096, 1, 1, DatePlain)));
    EXPECT_FALSE(Rpx_IsDateValid(DateSet(1850, 99, 1, DatePlain)));
}
