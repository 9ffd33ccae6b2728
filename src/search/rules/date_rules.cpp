#include "search/rules/date_rules.h"

#include <algorithm>
#include <compare>
#include <iterator>
#include <utility>

namespace {

constexpr int FirstYear = 100, LastYear = 4095;  // that a date can have

enum Span { FromAToB, FromBToA };
enum Limit { Under, Over, AtLeast };
struct DateRule {
    int rule;
    Span span;
    Limit limit;
    int months;
};
constexpr DateRule kRules[] = {
    {RuleMotherTooYoung, FromBToA, Under, 13 * 12},  {RuleFatherTooYoung, FromBToA, Under, 13 * 12},
    {RuleMotherTooOld, FromBToA, AtLeast, 50 * 12},  {RuleFatherTooOld, FromBToA, AtLeast, 80 * 12},
    {RuleBornAfterMotherDied, FromBToA, Over, 0},    {RuleBornAfterFatherDied, FromBToA, AtLeast, 10},
    {RuleBornBeforeMarriage, FromBToA, Under, 0},    {RuleBornLongAfterMarriage, FromBToA, Over, 20 * 12},
    {RuleLivedTooLong, FromAToB, Over, 120 * 12},    {RuleBornAfterDeath, FromBToA, Over, 0},
    {RuleBornAfterBurial, FromBToA, Over, 0},        {RuleDiedAfterBurial, FromBToA, Over, 0},
    {RuleMarriedTooYoung, FromAToB, Under, 10 * 12}, {RuleChildrenOutOfOrder, FromAToB, Under, 0},
    {RuleMarriedAfterDeath, FromAToB, Over, 0},
};

// Months, and the days that decide at the limit.
std::pair<int, int> Between(const RuleDay& from, const RuleDay& to, int unknown_last_day) {
    return {12 * (to.year - from.year) + std::max(to.month, 1) - std::max(from.month, 1),
            (to.day ? to.day : unknown_last_day) - std::max(from.day, 1)};
}

RuleDay LastDayOf(DateValue date) {
    const int year = DateGetYear(date), month = DateGetMonth(date) ? DateGetMonth(date) : 12;
    return {DateGetDay(date) ? DateGetDay(date) : DateLastDayOfMonth(month, year), month, year};
}

bool HasYear(DateValue date) { return date != DateEmpty && !DateIsLDS(date) && DateGetYear(date) != 0; }

}  // namespace

RuleDateRange DataRule_DateRange(DateValue date) {
    if (date == DateEmpty || DateIsLDS(date)) return {};
    if (DateIsCMV(date)) return {{1, 1, DateGetYear(date)}, LastDayOf(DateGetLastYear(date))};
    RuleDateRange range{{std::max(DateGetDay(date), 1), std::max(DateGetMonth(date), 1), DateGetYear(date)},
                        LastDayOf(DateIsRange(date) && date.second ? DateValue{date.second} : date)};
    if (DateGetQualifier(date) == DateBefore) range.start = {1, 1, FirstYear};
    if (DateGetQualifier(date) == DateAfter) range.end = {31, 12, LastYear};
    return range;
}

int Match_TestDateRule(int rule, const RuleDateRange& a, const RuleDateRange& b) {
    const auto row = std::ranges::find(kRules, rule, &DateRule::rule);
    if (row == std::end(kRules)) return OutcomeNoSuchRule;
    const RuleDateRange &from = row->span == FromAToB ? a : b, &to = row->span == FromAToB ? b : a;
    const std::pair limit(row->months, 0);
    // Too short even at its longest, or too long even at its shortest.
    if (row->limit == Under) return Between(from.start, to.end, 31) < limit ? rule : 0;
    const std::pair shortest = Between(from.end, to.start, 1);
    return (row->limit == Over ? shortest > limit : shortest >= limit) ? rule : 0;
}

bool DataRule_IsUnlikely(int rule, DateValue a, DateValue b) {
    return HasYear(a) && HasYear(b) &&
           Match_TestDateRule(rule, DataRule_DateRange(a), DataRule_DateRange(b)) == rule;
}
