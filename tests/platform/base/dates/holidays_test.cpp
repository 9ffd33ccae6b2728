/*
 * Checks how lines of holiday rules become dated texts for a given year. A fixed date or a
 * numbered or last weekday yields one entry, and a malformed rule or one that matches no day
 * yields none.
 */
#include "platform/base/dates/holidays.h"

#include <gtest/gtest.h>

namespace {

TEST(Holidays, RulesGiveADayOfTheYearOrNone) {
    const struct {
        std::string_view line;
        int month, day;
    } cases[] = {
        {"DATE:25-Dec:x", 12, 25},     {"date:25-Dec:x\r", 12, 25}, {"DAY:4-Thursday-Nov:x", 11, 25},
        {"DAY:last-Mon-May:x", 5, 31}, {"DAYS:2-Sun-May:x", 5, 9},  {"DAY:2nd-mon-Oct:x", 10, 11},
        {"DAY:first-Mon-Sep:x", 0, 0}, {"DAY:1-Xyz-Nov:x", 0, 0},   {"DAY:5-Mon-Feb:x", 0, 0},
        {"DAY:0-Mon-Feb:x", 0, 0},     {"DAY:1-Mon-Xyz:x", 0, 0},   {"DATE:29-Feb:x", 0, 0},
        {"DATE:7/4:x", 7, 4},          {"DATE:4.7.:x", 7, 4},       {"DATE:private:x", 0, 0},
        {"D:25-Dec:x", 0, 0},          {"DATE:25-Dec", 0, 0},       {"Holidays of the year", 0, 0},
    };
    for (const auto& [line, month, day] : cases)
        EXPECT_EQ(Holidays_Read(line, 1999),
                  (month ? std::vector<Holiday>{{month, day, u"x"}} : std::vector<Holiday>()))
            << line;
    // Thursdays fall on 4, 11, 18 and 25 November in 1999 but on 2, 9, 16 and 23 in 2000.
    EXPECT_EQ(Holidays_Read("DAY:4-Thursday-Nov:x", 2000).at(0).day, 23);
}

TEST(Holidays, TextsKeepTheirColonsAndLetters) {
    // The literal is split because the D would otherwise be read as part of the hexadecimal
    // escape.
    EXPECT_EQ(Holidays_Read("\xEF\xBB\xBF"
                            "DATE:1-May:Fête: du travail",
                            1999)
                  .at(0)
                  .text,
              u"Fête: du travail");
    // A lone EA byte is not UTF-8 and is taken as the Latin-1 letter.
    EXPECT_EQ(Holidays_Read("# old\r\nDATE:1-May:F\xEAte\r\n", 1999).at(0).text, u"Fête");
}

}  // namespace
