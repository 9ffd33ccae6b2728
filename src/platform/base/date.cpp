#include "platform/base/date.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <tuple>

namespace {

struct Fields {
    int year, month, day, qualifier;
    auto operator<=>(const Fields&) const = default;
};

constexpr int kLastYear = 4095;
constexpr int kFirstSpanYear = 100;
constexpr int kWordDead = 30, kWordPrivate = 63, kWordUnknown = 13, kWordMarried = 14;
constexpr int kFirstLds = 19, kLastLds = 27;

bool IsSpan(std::uint32_t half) { return (half & 7) == DateSpan4 || (half & 7) == DateSpan5; }

std::uint32_t Pack(int year, int month, int day, int qualifier) {
    return (qualifier & 7u) | (day & 63u) << 3 | (month & 127u) << 9 | (year & 0xFFFFu) << 16;
}

Fields Unpack(std::uint32_t half) {
    if (IsSpan(half)) return {int(half >> 20), 0, 0, int(half & 7)};
    return {int(half >> 16), int(half >> 9 & 127), int(half >> 3 & 63), int(half & 7)};
}

int SpanLastYear(std::uint32_t half) { return int(half >> 4 & 0xFFF); }

bool IsWord(DateValue date, int word) { return date.first == Pack(0, word, 0, DatePlain); }

}  // namespace

DateValue DateSet(int year, int month, int day, int qualifier) {
    if (qualifier == DateSpan4 || qualifier == DateSpan5) return DateRangeSet(year, year, qualifier);
    return {Pack(year, month, day, qualifier), Date2ndHalfEmpty};
}

DateValue DateRangeSet(int first_year, int last_year, int qualifier) {
    return {(first_year & 0xFFFu) << 20 | (last_year & 0xFFFu) << 4 | (qualifier & 7u), Date2ndHalfEmpty};
}

int DateGetQualifier(DateValue date) { return date.first & 7; }
int DateGetYear(DateValue date) { return Unpack(date.first).year; }
int DateGetMonth(DateValue date) { return Unpack(date.first).month; }
int DateGetDay(DateValue date) { return Unpack(date.first).day; }

DateValue DateBetween(DateValue from, DateValue to) {
    const Fields a = Unpack(from.first), b = Unpack(to.first);
    return {Pack(a.year, a.month, a.day, DateRange), Pack(b.year, b.month, b.day, DateAbout)};
}

DateValue DateGetFirstYear(DateValue date) { return DateSet(DateGetYear(date), 0, 0, DatePlain); }

DateValue DateGetLastYear(DateValue date) {
    if (IsSpan(date.first)) return DateSet(SpanLastYear(date.first), 0, 0, DatePlain);
    if (DateIsRange(date) && date.second != Date2ndHalfEmpty)
        return DateSet(Unpack(date.second).year, 0, 0, DatePlain);
    return DateGetFirstYear(date);
}

int DateCompare(DateValue a, DateValue b) {
    auto key = [](DateValue date) {
        const std::uint32_t second = DateIsRange(date) ? date.second : 0;
        return std::tuple(date.first != Date1stHalfEmpty, Unpack(date.first),
                          IsSpan(date.first) ? SpanLastYear(date.first) : 0, Unpack(second));
    };
    const auto order = key(a) <=> key(b);
    return order < 0 ? -1 : order > 0;
}

int DateDeltaYears(DateValue from, DateValue to) {
    const Fields a = Unpack(from.first), b = Unpack(to.first);
    if (std::tuple(b.year, b.month, b.day) < std::tuple(a.year, a.month, a.day) && b.year < a.year)
        return -DateDeltaYears(to, from);
    const bool before_birthday =
        a.month && b.month && (b.month < a.month || (b.month == a.month && a.day && b.day && b.day < a.day));
    return std::max(0, b.year - a.year - (before_birthday ? 1 : 0));
}

bool DateIsRange(DateValue date) { return DateGetQualifier(date) == DateRange; }
bool DateIsCMV(DateValue date) { return IsSpan(date.first); }
bool DateIsUnknown(DateValue date) { return IsWord(date, kWordUnknown); }
bool DateIsPrivate(DateValue date) { return IsWord(date, kWordPrivate); }
bool DateIsMarried(DateValue date) { return IsWord(date, kWordMarried); }
bool DateIsDead(DateValue date) { return IsWord(date, kWordDead); }
bool DateIsLDS(DateValue date) {
    const int word = DateGetMonth(date);
    return word >= kFirstLds && word <= kLastLds && IsWord(date, word);
}

bool DateAssert(std::uint32_t first, std::uint32_t second) {
    if (IsSpan(first)) return Unpack(first).year <= SpanLastYear(first);
    const Fields fields = Unpack(first);
    if (fields.qualifier == 7 || fields.day > 31 || fields.month > kWordPrivate) return false;
    if (fields.qualifier != DateRange || second == Date2ndHalfEmpty) return true;
    const Fields last = Unpack(second);
    return last.day <= 31 && last.month <= 12 && last.year <= kLastYear;
}

int DateValidate(DateValue& date) {
    if (!DateAssert(date.first, date.second)) return 1;
    if (!DateIsRange(date)) date.second = Date2ndHalfEmpty;
    if (DateIsCMV(date)) return DateGetYear(date) >= kFirstSpanYear ? 0 : 11;
    return DateGetYear(date) <= kLastYear ? 0 : 1;
}

DateValue DateSystem() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return DateSet(local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, DatePlain);
}

std::uint32_t DateOld(DateValue date) { return date.first; }
DateValue DateNew(std::uint32_t old) { return {old, Date2ndHalfEmpty}; }
DateValue DateCompactToDate(std::uint32_t compact) { return {compact, Date2ndHalfEmpty}; }
