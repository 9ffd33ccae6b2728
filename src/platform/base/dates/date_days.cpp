// Dates as days of the calendar: weekdays, and the days that a vague date may mean.
#include <chrono>
#include <optional>

#include "platform/base/dates/date.h"
#include "platform/base/dates/date_parts.h"

namespace {

using Day = std::chrono::sys_days;
constexpr std::chrono::days one_day{1};

// A 29 February that only the older calendar had counts as 1 March.
Day DayOf(int year, int month, int day) { return std::chrono::year(year) / month / day; }

std::optional<Day> ExactDay(DateValue date) {
    const DateParts parts = DateParts::Of(date.first);
    if (DateIsRange(date) || !parts.year || !parts.day || !DateLastDayOfMonth(parts.month, parts.year))
        return std::nullopt;
    return DayOf(parts.year, parts.month, parts.day);
}

struct Period {
    Day first, last;
};

Period PeriodOf(const DateParts& parts) {
    if (parts.month < 1 || parts.month > 12) return {DayOf(parts.year, 1, 1), DayOf(parts.year, 12, 31)};
    const int last = parts.day ? parts.day : DateLastDayOfMonth(parts.month, parts.year);
    return {DayOf(parts.year, parts.month, parts.day ? parts.day : 1), DayOf(parts.year, parts.month, last)};
}

std::optional<Period> PeriodOf(DateValue date) {
    if (!DateGetYear(date)) return std::nullopt;
    const Period own = PeriodOf(DateParts::Of(date.first));
    if (DateIsCMV(date)) return Period{own.first, DayOf(DateGetYear(DateGetLastYear(date)), 12, 31)};
    if (DateIsRange(date) && date.second != Date2ndHalfEmpty)
        return Period{own.first, PeriodOf(DateParts::Of(date.second)).last};
    if (DateGetQualifier(date) == DateBefore) return Period{own.first - one_day, own.first - one_day};
    if (DateGetQualifier(date) == DateAfter) return Period{own.last + one_day, own.last + one_day};
    return own;
}

}  // namespace

int DateLastDayOfMonth(int month, int year) {
    if (month < 1 || month > 12) return 0;
    return static_cast<int>(unsigned{(std::chrono::year(year) / month / std::chrono::last).day()});
}

int DateDayOfWeek(DateValue date) {
    const std::optional<Day> day = ExactDay(date);
    return day ? static_cast<int>(std::chrono::weekday(*day).iso_encoding()) : 0;
}

bool DateOverlap(DateValue a, DateValue b) {
    const std::optional<Period> one = PeriodOf(a), other = PeriodOf(b);
    if (!one || !other) return a == b;
    return one->first <= other->last && other->first <= one->last;
}

bool DateSearchCompare(DateValue date, DateValue wanted, int relation) {
    const bool empty = date.first == Date1stHalfEmpty;
    if (relation == DateIsEmpty || empty) return relation == DateIsEmpty && empty;
    if (relation == DateIsNotEmpty) return true;
    if (relation == DateEqual || relation == DateNotEqual)
        return DateOverlap(date, wanted) == (relation == DateEqual);
    const std::optional<Period> has = PeriodOf(date), bound = PeriodOf(wanted);
    if (!has || !bound) return false;
    switch (relation) {
        case DateNotEarlier: return has->last >= bound->first;
        case DateLater: return has->last > bound->last;
        case DateNotLater: return has->first <= bound->last;
        case DateEarlier: return has->first < bound->first;
        default: return false;
    }
}
