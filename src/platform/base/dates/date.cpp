/*
 * Packs dates into 32-bit halves, takes them apart, and orders and checks them. The low three bits
 * of a half decide its layout, so code that reads the other bits has to ask IsSpan first or go
 * through DateParts::Of, which does. The setters pack without checking; DateValidate and the
 * DateCheck functions then judge the parts with DateParts::Error and the order of a range with
 * IsReversed.
 */
#include "platform/base/dates/date.h"

#include <algorithm>
#include <ctime>
#include <tuple>

#include "platform/base/dates/date_parts.h"

namespace {

constexpr int FirstYear = 100, LastYear = 4095;
constexpr std::uint32_t DoubleYearBit = 1u << 8;

bool IsSpan(std::uint32_t half) { return (half & 7) == DateSpan4 || (half & 7) == DateSpan5; }
int SpanFirstYear(std::uint32_t half) { return static_cast<int>(half >> 20); }
int SpanLastYear(std::uint32_t half) { return static_cast<int>(half >> 4 & 0xFFF); }

// Compares the whole first half, so a word with a year, a day or another qualifier than DatePlain
// doesn't match.
bool IsWord(DateValue date, int code) { return date.first == DateParts{0, code, 0}.Half(DatePlain); }

// The month must be 1 to 12, as it indexes the table. With a cutoff of 1752, February has 29 days
// in 1700 but 28 in 1800. Year 0 counts as a leap year, which lets 29 February without a year
// pass.
int LastDay(int month, int year, int cutoff) {
    constexpr std::array<int, 12> days = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    // Before the change of the calendar every fourth year was a leap year. Without a year any day may be
    // meant.
    const bool leap = year % 4 == 0 && (year <= cutoff || year % 100 != 0 || year % 400 == 0);
    return days[month - 1] + (month == 2 && leap);
}

bool IsCalendarDate(std::uint32_t half) {
    const DateParts parts = DateParts::Of(half);
    return parts.month <= 12 && parts.day <= 31;
}

// Sorts a half by year, month, day and qualifier.
std::uint32_t SortKey(std::uint32_t half) {
    // The day moves up to bits 4-8, above the qualifier, and the double year mark drops to bit 0,
    // so that an unsigned comparison weighs the parts in the right order. A span is keyed by its
    // first year with no month or day: DateSpan5 from 1850 sorts after plain 1850 and before
    // January 1850.
    const std::uint32_t qualifier = half & 7;
    if (IsSpan(half)) return half >> 20 << 16 | qualifier << 1;
    return (half & 0xFFFFFE00) | (half >> 3 & 31) << 4 | qualifier << 1 | (half & DoubleYearBit) >> 8;
}

// Is `to` over before `from` begins? What isn't known decides nothing.
bool IsReversed(const DateParts& from, const DateParts& to) {
    if (from.year != to.year) return to.year < from.year;
    // Days count only within the same known month: March 1850 to 1850 is not reversed, 10 March to
    // 5 March 1850 is.
    if (!from.month || !to.month || from.month != to.month) return to.month && to.month < from.month;
    return to.day && to.day < from.day;
}

}  // namespace

DateParts DateParts::Of(std::uint32_t half) {
    if (IsSpan(half)) return {SpanFirstYear(half), 0, 0};
    return {static_cast<int>(half >> 16), static_cast<int>(half >> 9 & 127), static_cast<int>(half >> 3 & 31),
            (half & DoubleYearBit) != 0};
}

std::uint32_t DateParts::Half(int qualifier) const {
    // The masks keep an oversized part out of its neighbours' bits but change its value: day 32 is
    // stored as 0. Seven bits for the month leave room for word codes up to 127.
    return (qualifier & 7u) | (day & 31u) << 3 | (double_year ? DoubleYearBit : 0) | (month & 127u) << 9 |
           (year & 0xFFFFu) << 16;
}

int DateParts::Error(int cutoff) const {
    // Year 0 means unknown and passes. Word codes fail here, so DateValidateUpTo lets words go
    // before it calls this.
    if (month > 12 || (year && (year < FirstYear || year > LastYear))) return DateOutOfRange;
    // Testing the month first keeps LastDay from indexing the table with -1.
    if (day && (!month || day > LastDay(month, year, cutoff))) return DateImpossibleDay;
    if (double_year && (year > cutoff || std::pair(month, day) > std::pair(3, 24))) return DateNoDoubleYear;
    return DateGood;
}

// The first half only says that this is a range; which kind it is stands in the qualifier bits of
// the second.
DateValue DateRangeOf(const DateParts& from, const DateParts& to, int kind) {
    return {from.Half(DateRange), to.Half(kind)};
}

DateValue DateSet(int year, int month, int day, int qualifier) {
    if (qualifier == DateSpan4 || qualifier == DateSpan5) return DateRangeSet(year, year, qualifier);
    return {DateParts{year, month, day}.Half(qualifier), Date2ndHalfEmpty};
}

DateValue DateRangeSet(int first_year, int last_year, int qualifier) {
    return {(first_year & 0xFFFu) << 20 | (last_year & 0xFFFu) << 4 | (qualifier & 7u), Date2ndHalfEmpty};
}

// Only the first half of each argument is used, and its qualifier is dropped. A span contributes
// its first year.
DateValue DateBetween(DateValue from, DateValue to) {
    return DateRangeOf(DateParts::Of(from.first), DateParts::Of(to.first), RangeBetween);
}

int DateGetQualifier(DateValue date) { return static_cast<int>(date.first & 7); }
int DateGetYear(DateValue date) { return DateParts::Of(date.first).year; }
int DateGetMonth(DateValue date) { return DateParts::Of(date.first).month; }
int DateGetDay(DateValue date) { return DateParts::Of(date.first).day; }

DateValue DateGetFirstYear(DateValue date) { return DateSet(DateGetYear(date), 0, 0, DatePlain); }

DateValue DateGetLastYear(DateValue date) {
    if (IsSpan(date.first)) return DateSet(SpanLastYear(date.first), 0, 0, DatePlain);
    // The second half is passed as the first half of a temporary date, so that the usual getters
    // can read it.
    if (DateIsRange(date) && date.second != Date2ndHalfEmpty) return DateGetFirstYear({date.second, 0});
    return DateGetFirstYear(date);
}

int DateGetMidYear(DateValue date) { return (DateGetYear(date) + DateGetYear(DateGetLastYear(date))) / 2; }

int DateCompare(DateValue a, DateValue b) {
    // The leading bool puts the empty date below all others. A second half counts only for a
    // range, so two dates can compare as 0 and still differ under ==.
    auto order = [](DateValue date) {
        const std::uint32_t last = IsSpan(date.first)  ? static_cast<std::uint32_t>(SpanLastYear(date.first))
                                   : DateIsRange(date) ? SortKey(date.second)
                                                       : 0;
        return std::tuple(date.first != Date1stHalfEmpty, SortKey(date.first), last);
    };
    const auto result = order(a) <=> order(b);
    return result < 0 ? -1 : result > 0;
}

int DateDeltaYears(DateValue from, DateValue to) {
    const DateParts a = DateParts::Of(from.first), b = DateParts::Of(to.first);
    if (b.year < a.year) return -DateDeltaYears(to, from);
    // The anniversary is placed in the later year and one year is taken off if it is still to
    // come: 10 May 1850 to 3 March 1880 gives 29. Within one year that could give -1, hence the
    // lower bound of 0.
    const DateParts birthday{b.year, a.month, a.day};
    return std::max(0, b.year - a.year - (IsReversed(birthday, b) ? 1 : 0));
}

bool DateIsRange(DateValue date) { return DateGetQualifier(date) == DateRange; }
bool DateIsCMV(DateValue date) { return IsSpan(date.first); }
bool DateIsLDS(DateValue date) { return DateGetMonth(date) > 12 && IsWord(date, DateGetMonth(date)); }
bool DateIsUnknown(DateValue date) { return IsWord(date, WordUnknown); }
bool DateIsPrivate(DateValue date) { return IsWord(date, WordPrivate); }
bool DateIsMarried(DateValue date) { return IsWord(date, WordMarried); }
bool DateIsDead(DateValue date) { return IsWord(date, WordDead); }

DateParse DateCheck(DateValue date, int year) {
    DateParts parts = DateParts::Of(date.first);
    parts.year = year;
    const int error = parts.Error(DateCutoffYear(nullptr));
    if (error) return {DateEmpty, error};
    return {{parts.Half(DateGetQualifier(date)), Date2ndHalfEmpty}};
}

DateParse DateCheck2(DateValue range, int first_year, int last_year) {
    DateParts from = DateParts::Of(range.first), to = DateParts::Of(range.second);
    from.year = first_year;
    to.year = last_year;
    for (const DateParts& end : {from, to}) {
        if (const int error = end.Error(DateCutoffYear(nullptr))) return {DateEmpty, error};
    }
    if (IsReversed(from, to)) return {DateEmpty, DateReversed};
    return {DateRangeOf(from, to, static_cast<int>(range.second & 7))};
}

// Tests only the layout, so 30 February passes. Qualifier 7, which has no meaning in
// DateQualifier, is refused, and a month above 12 passes only as a word outside a range.
bool DateAssert(std::uint32_t first, std::uint32_t second) {
    if (IsSpan(first)) return true;
    const DateValue date{first, second};
    if (DateIsRange(date)) return IsCalendarDate(first) && IsCalendarDate(second);
    return DateGetQualifier(date) < DateRange && (IsCalendarDate(first) || DateIsLDS(date));
}

bool Rpx_IsDateValid(DateValue date) {
    if (!DateAssert(date.first, date.second)) return false;
    if (!IsSpan(date.first)) return DateGetYear(date) <= LastYear;
    // Span years have 12 bits and can't exceed 4095, so only the lower bound needs a test.
    return SpanFirstYear(date.first) >= FirstYear && SpanLastYear(date.first) >= FirstYear;
}

int DateValidate(DateValue& date) { return DateValidateUpTo(date, DateCutoffYear(nullptr)); }

int DateValidateUpTo(DateValue& date, int cutoff) {
    if (!DateAssert(date.first, date.second)) return DateOutOfRange;
    if (DateIsCMV(date)) {
        const int first = SpanFirstYear(date.first), last = SpanLastYear(date.first);
        if (first < FirstYear || last < FirstYear) return DateOutOfRange;
        return first <= last ? DateGood : DateReversed;
    }
    // A leftover second half would make equal dates differ under ==. It is cleared even if an
    // error is returned further down.
    if (!DateIsRange(date)) date.second = Date2ndHalfEmpty;
    if (DateIsLDS(date)) return DateGood;

    const DateParts from = DateParts::Of(date.first);
    int error = from.Error(cutoff);
    if (!error && DateIsRange(date)) {
        const DateParts to = DateParts::Of(date.second);
        error = to.Error(cutoff);
        // An empty second half has year 0 and would look earlier than any dated start, so it is
        // left out here and handled below.
        if (!error && date.second != Date2ndHalfEmpty && IsReversed(from, to)) error = DateReversed;
        // A range of one day is that day.
        if (!error && (date.second == Date2ndHalfEmpty || from.Half(0) == to.Half(0))) {
            date = {from.Half(DatePlain), Date2ndHalfEmpty};
        }
    }
    // Callers get DateOutOfRange for an impossible day too; DateCheck and DateCheck2 do tell the
    // two apart.
    return error == DateImpossibleDay ? DateOutOfRange : error;
}

DateValue DateSystem() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return DateSet(local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, DatePlain);
}

// A span already fits into one half and is returned unchanged. The range 1850 to 1860 becomes
// "about 1850", and a double year keeps its stored year but loses the mark.
std::uint32_t DateOld(DateValue date) {
    if (DateIsCMV(date)) return date.first;
    // The old form knows neither ranges nor double years. A range began about its first date.
    DateParts parts = DateParts::Of(date.first);
    parts.double_year = false;
    return parts.Half(DateIsRange(date) ? static_cast<int>(DateAbout) : DateGetQualifier(date));
}

// The bits are taken over unchecked; DateValidate or Rpx_IsDateValid can judge the result.
DateValue DateNew(std::uint32_t old) { return {old, Date2ndHalfEmpty}; }
