#include "search/rules/date_rules.h"

#include <algorithm>
#include <compare>
#include <utility>

#include "model/fields/fields.h"
#include "platform/base/resources/texts.h"
#include "texts/search.h"
#include "texts/shared.h"

namespace {

constexpr int FirstYear = 100, LastYear = 4095;  // that a date can have

constexpr FIELDCODE Birth = IND_DATE_0, Death = IND_DATE_1, Marriage = MRG_DATE_0,
                    Burial = DataRule_FactNamed(Text::Burial);
using enum DateRule::Span;
using enum DateRule::Limit;
using enum DateRule::Whose;
using enum DateRule::Names;
// clang-format off
constexpr DateRule kRules[] = {
    {RuleFatherTooYoung,        FromBToA, Under,   13 * 12,  Birth, Fathers,   Birth,    Text::BornToSomebodyTooYoung,         Relative, 9,  Text::AskFatherTooYoung},
    {RuleFatherTooOld,          FromBToA, AtLeast, 80 * 12,  Birth, Fathers,   Birth,    Text::BornToFatherTooOld,             Relative},
    {RuleBornAfterFatherDied,   FromBToA, AtLeast, 10,       Birth, Fathers,   Death,    Text::BornAfterFathersDeath,          Relative, 7,  Text::AskBornAfterFatherDied},
    {RuleMotherTooYoung,        FromBToA, Under,   13 * 12,  Birth, Mothers,   Birth,    Text::BornToSomebodyTooYoung,         Relative, 8,  Text::AskMotherTooYoung},
    {RuleMotherTooOld,          FromBToA, AtLeast, 50 * 12,  Birth, Mothers,   Birth,    Text::BornToSomebodyTooOld,           Relative, 5,  Text::AskMotherTooOld},
    {RuleBornAfterMotherDied,   FromBToA, Over,    0,        Birth, Mothers,   Death,    Text::BornAfterMothersDeath,          Relative, 6,  Text::AskBornAfterMotherDied},
    {RuleBornAfterDeath,        FromBToA, Over,    0,        Birth, Own,       Death,    Text::BornAfterOwnDeath,              Nobody,   2,  Text::AskBornAfterDeath},
    {RuleLivedTooLong,          FromAToB, Over,    120 * 12, Birth, Own,       Death,    Text::LivedTooLong,                   Nobody,   1,  Text::AskLivedTooLong},
    {RuleBornAfterBurial,       FromBToA, Over,    0,        Birth, Own,       Burial,   Text::BornAfterOwnBurial,             Nobody,   3,  Text::AskBornAfterBurial},
    {RuleDiedAfterBurial,       FromBToA, Over,    0,        Death, Own,       Burial,   Text::DiedAfterOwnBurial,             Nobody,   4,  Text::AskDiedAfterBurial},
    {RuleMarriedTooYoung,       FromAToB, Under,   10 * 12,  Birth, Marriages, Marriage, Text::MarriedTooYoung,                Relative, 10, Text::AskMarriedTooYoung},
    {RuleMarriedAfterDeath,     FromAToB, Over,    0,        Death, Marriages, Marriage, 0,                                    Nobody,   11, Text::AskMarriedAfterDeath},
    {RuleBornLongAfterMarriage, FromBToA, Over,    20 * 12,  Birth, Parents,   Marriage, Text::BornLongAfterMarriageOfParents, Couple},
    {RuleBornBeforeMarriage,    FromBToA, Under,   0,        Birth, Parents,   Marriage, Text::BornBeforeMarriageOfParents,    Couple},
    {RuleChildrenOutOfOrder,    FromAToB, Under,   0,        Birth, Siblings,  Birth,    Text::ChildrenOutOfOrder},
};
// clang-format on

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

std::span<const DateRule> DataRule_DateRules() { return kRules; }

const DateRule* DataRule_FindDateRule(int rule) {
    const auto row = std::ranges::find(kRules, rule, &DateRule::rule);
    return row == std::end(kRules) ? nullptr : row;
}

FIELDCODE DataRule_FieldOf(const FamilyFile& file, FIELDCODE date) {
    if (date < FIELDCODE_LAST) return date;
    return Field_IndFactByLabel(file, String_Load(static_cast<std::uint32_t>(date - FIELDCODE_LAST)),
                                FactDate);
}

int Match_TestDateRule(int rule, const RuleDateRange& a, const RuleDateRange& b) {
    const DateRule* const row = DataRule_FindDateRule(rule);
    if (!row) return OutcomeNoSuchRule;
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
