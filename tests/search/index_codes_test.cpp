/*
 * Checks the codes under which an index files years. A pair of years is coded and decoded again,
 * which shows the span that stands for it; single dates give a year code, none, or the private
 * one.
 */
#include "search/index_codes.h"

#include <gtest/gtest.h>

TEST(IndexCodes, TheNarrowestSpanThatCoversWins) {
    const struct {
        int first, last;
        NdxYears filed_under;
    } cases[] = {{1850, 1850, {1850, 1854}},
                 {1854, 1855, {1840, 1859}},
                 {1859, 1860, {1850, 1869}},
                 {1066, 1087, {1000, 1099}},
                 {1499, 1500, {}},
                 {1850, 1870, {}},
                 {799, 799, {}},
                 {2099, 2099, {2095, 2099}},
                 {1851, 1850, {}}};
    // 1854 to 1855 leaves the five years from 1850 and lands in 1840 to 1859.
    for (const auto& c : cases)
        EXPECT_EQ(NdxCode_YearRange(CdDb_YearRangeCode(c.first, c.last)), c.filed_under) << c.first;
}

TEST(IndexCodes, DatesWithoutAPastYearHaveNoCode) {
    EXPECT_EQ(NdxCode_DateYearCode(DateSet(1502, 3, 4, DatePlain)), 1);
    EXPECT_EQ(NdxCode_DateYearCode(DateRangeSet(1502, 1512, DateSpan5)), 128);
    EXPECT_EQ(NdxCode_DateYearCode(DateEmpty), kNdxNoYear);
    EXPECT_EQ(NdxCode_DateYearCode(DateSet(DateGetYear(DateSystem()) + 1, 0, 0, DatePlain)), kNdxNoYear);
    EXPECT_EQ(NdxCode_DateYearCode(DateSet(0, 63, 0, DatePlain)), kNdxPrivateYear);
}
