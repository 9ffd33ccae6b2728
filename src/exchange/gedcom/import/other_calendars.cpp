/*
 * Finds dates of the French Republican, Hebrew and Julian calendars in a text and writes them anew
 * as Gregorian ones. Ged_InOurCalendars splits each match into a Written, has the function of its
 * calendar turn that into a Period, and puts the result back among the words around it. Periods
 * count in sys_days, so Text can print a day without knowing its calendar. A date that gives no
 * Period isn't an error: its words are kept.
 */
#include "exchange/gedcom/import/other_calendars.h"

#include <algorithm>
#include <chrono>
#include <numeric>
#include <optional>
#include <regex>
#include <span>

#include "platform/base/dates/date.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

using std::chrono::days;
using std::chrono::sys_days;
using namespace std::chrono_literals;

// Both ends are included. A single day has `first` equal to `last`, which is how
// Ged_InOurCalendars tells it from a month or a year.
struct Period {
    sys_days first, last;
};

// With 0 for what isn't given.
struct Written {
    int day = 0;
    // Empty when only a year is written. The expression takes a day only in front of a month, so a
    // day never comes without one.
    std::string month;
    int year = 0;
};

// The position of a month from 0; none for another word.
std::optional<int> MonthOf(const std::string& word, std::span<const std::string_view> months) {
    const auto month = std::ranges::find(months, word);
    return month == months.end() ? std::nullopt : std::optional(static_cast<int>(month - months.begin()));
}

// `length`: how many days each month of the year has.
std::optional<Period> PeriodOf(const Written& date, sys_days new_year,
                               std::span<const std::string_view> months, std::span<const int> lengths) {
    // Adds up the months before the one that is asked for. One past the last month gives the next
    // new year, from which the end of a year or of its last month is one day back.
    const auto start_of = [&](int month) {
        sys_days start = new_year;
        for (int i = 0; i < month; ++i) start += days(lengths[static_cast<std::size_t>(i)]);
        return start;
    };
    if (date.month.empty()) return Period{new_year, start_of(static_cast<int>(months.size())) - days(1)};
    const std::optional<int> month = MonthOf(date.month, months);
    // A day past the month's end is refused, not carried into the next month: 31 VEND gives no
    // period.
    if (!month || date.day > lengths[static_cast<std::size_t>(*month)]) return {};
    const sys_days start = start_of(*month);
    if (date.day) return Period{start + days(date.day - 1), start + days(date.day - 1)};
    return Period{start, start_of(*month + 1) - days(1)};
}

// Twelve months of thirty days, and what is left of the year.
std::optional<Period> OfTheRepublic(const Written& date) {
    static constexpr std::string_view months[] = {"VEND", "BRUM", "FRIM", "NIVO", "PLUV", "VENT", "GERM",
                                                  "FLOR", "PRAI", "MESS", "THER", "FRUC", "COMP"};
    constexpr int last_year = 14;
    if (date.year < 1 || date.year > last_year) return {};
    // Years 3, 7 and 11 have a sixth day in COMP, and `year / 4` below counts those that have
    // passed. Year 4 begins 365 * 3 + 1 = 1096 days after 22 SEP 1792, on 23 SEP 1795.
    const bool is_leap = date.year % 4 == 3;
    int lengths[std::size(months)];
    std::ranges::fill(lengths, 30);
    std::end(lengths)[-1] = 5 + is_leap;
    return PeriodOf(date, sys_days(1792y / 9 / 22) + days(365 * (date.year - 1) + date.year / 4), months,
                    lengths);
}

// By the new moons, and never on a Sunday, Wednesday or Friday.
sys_days HebrewNewYear(int year) {
    // Counts the months of earlier years, 235 in 19 years, then their days, 29 and 13753/25920 for
    // each. Three of the seven weekdays give less than 3 in the last line and move on by a day.
    // Year 5730: 70858 months, day 2092479, moved to 2092480. That is 110 days before 1970: 13 SEP
    // 1969.
    const auto by_moon = [](std::int64_t of_year) {
        const std::int64_t months = (235 * of_year - 234) / 19;
        const std::int64_t day = 29 * months + (12084 + 13753 * months) / 25920;
        return 3 * (day + 1) % 7 < 3 ? day + 1 : day;
    };
    const std::int64_t before = by_moon(year - 1), day = by_moon(year), next = by_moon(year + 1);
    // No year may have 356 or 382 days. Two days' delay makes the first 354, and one day's delay
    // makes the year before 383. OfTheHebrewYear relies on this when it reads the last digit of a
    // year's length.
    const int delay = next - day == 356 ? 2 : day - before == 382 ? 1 : 0;
    constexpr int before_1970 = 2092590;
    return sys_days(days(day + delay - before_1970));
}

std::optional<Period> OfTheHebrewYear(Written date) {
    static constexpr std::string_view months[] = {"TSH", "CSH", "KSL", "TVT", "SHV", "ADR", "ADS",
                                                  "NSN", "IYR", "SVN", "TMZ", "AAV", "ELL"};
    constexpr int first_year = 3861, last_year = 6000;  // a date's year has three or four digits
    if (date.year < first_year || date.year > last_year) return {};
    const sys_days new_year = HebrewNewYear(date.year);
    const auto length = (HebrewNewYear(date.year + 1) - new_year).count();
    const bool is_leap = length > 380;
    if (!is_leap && date.month == "ADS") date.month = "ADR";  // there is only one Adar
    // A last digit of 5 gives CSH its 30th day, 3 takes one from KSL, and 4 changes neither. ADS
    // has no days in a common year, so the lengths add up to 354 or, in a leap year, 384.
    const int lengths[] = {30,
                           29 + (length % 10 == 5),
                           30 - (length % 10 == 3),
                           29,
                           30,
                           is_leap ? 30 : 29,
                           is_leap ? 29 : 0,
                           30,
                           29,
                           30,
                           29,
                           30,
                           29};
    return PeriodOf(date, new_year, months, lengths);
}

// Text writes these names and OfTheJulianYear looks months up by them, so reading and writing
// agree.
std::string OurMonth(int month) {
    return ToUtf8(String_Convert(DateMonthString(month, /*full=*/false), CharUpper));
}

std::optional<Period> OfTheJulianYear(const Written& date) {
    int month = 1;
    while (month <= 12 && date.month != OurMonth(month)) ++month;
    if (!date.day || month > 12) return {};
    const int lengths[] = {31, 28 + (date.year % 4 == 0), 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    // Every fourth Julian year is a leap year, 1900 too, so `years / 4` counts all leap days. 1
    // JAN 1900 gives 365 * 1899 + 474 - 719164 = -25555, which is 13 JAN 1900.
    constexpr int before_1970 = 719164;
    const int years = date.year - 1, before = std::accumulate(lengths, lengths + month - 1, date.day - 1);
    if (date.day > lengths[month - 1]) return {};
    const sys_days day(days(365 * years + years / 4 - before_1970 + before));
    return Period{day, day};
}

std::string Text(sys_days day) {
    const std::chrono::year_month_day date(day);
    return std::to_string(unsigned{date.day()}) + " " + OurMonth(static_cast<int>(unsigned{date.month()})) +
           " " + std::to_string(int{date.year()});
}

// Of a month or a year behind other words, what they speak of: "before 5630" is before its first day.
std::string PartOf(const Period& period, std::string_view words) {
    const auto end_with_one_of = [&](std::initializer_list<std::string_view> some) {
        return std::ranges::any_of(some, [&](std::string_view word) { return words.ends_with(word); });
    };
    if (end_with_one_of({"BEF ", "BET ", "FROM "})) return Text(period.first);
    if (end_with_one_of({"AFT ", "AND ", "TO "})) return Text(period.last);
    // "ABT HEBREW 5630" becomes "ABT 1870": that year began in 1869 and ended in 1870.
    return std::to_string(int{std::chrono::year_month_day(period.last).year()});  // most of a year is in it
}

}  // namespace

std::u16string Ged_InOurCalendars(const std::u16string& date, int cutoff) {
    // The expression takes its time, and hardly any date of a large file needs it.
    const std::u16string capitals = String_Convert(date, CharUpper);
    const auto is_in = [&](std::u16string_view calendar) { return capitals.find(calendar) != capitals.npos; };
    // Such a date goes back in its own case, while a converted one comes out in capitals.
    if (!is_in(u"FRENCH") && !is_in(u"HEBREW") && !is_in(u"JULIAN")) return date;
    static const std::regex other(
        R"((?:@#D)?(FRENCH[ _]R|HEBREW|JULIAN)(?:@ *| +)((?:(?:(\d{1,2}) +)?([A-Z]{3,4}) +)?(\d{1,4}))\b)");
    std::string text, rest = ToUtf8(capitals);
    bool is_other = false;
    for (std::smatch found; std::regex_search(rest, found, other); rest = found.suffix()) {
        const Written day{found[3].matched ? std::stoi(found[3]) : 0, found[4], std::stoi(found[5])};
        const bool is_julian = found[1] == "JULIAN",
                   is_alone = text.empty() && !found.prefix().length() && !found.suffix().length();
        // Stays empty for a Julian date up to `cutoff`, and for a later one without a day or a
        // known month. These lose only the calendar's name; dates of the other two calendars that
        // give no period keep even that.
        std::optional<Period> period;
        if (!is_julian)
            period = found[1] == "HEBREW" ? OfTheHebrewYear(day) : OfTheRepublic(day);
        else if (day.year > cutoff)
            period = OfTheJulianYear(day);
        // This comes after `is_alone` is settled and before PartOf, which looks at how `text`
        // ends.
        text += found.prefix();
        if (period && period->first == period->last)
            text += Text(period->first);
        else if (period && is_alone)
            text = "BET " + Text(period->first) + " AND " + Text(period->last);
        else if (period)
            text += PartOf(*period, text);
        else
            text += is_julian ? found.str(2) : found.str();
        is_other = true;
    }
    return is_other ? ToUtf16(text + rest) : date;
}
