#pragma once
// Whether two dates of a family are unlikely together. Each counts as the days that it may stand for, and
// only what is unlikely for all of them is found.

#include <span>

#include "platform/base/dates/date.h"
#include "search/rules/rule_codes.h"
#include "storage/family_file.h"
#include "storage/records/field_code.h"

// All there is to know about a rule, so that a new one is a new row: the dates, the limit, and what the user
// reads.
struct DateRule {
    int rule;
    // How long it is between the two dates.
    enum Span { FromAToB, FromBToA } span;
    enum Limit { Under, Over, AtLeast } limit;
    int months;
    // The dates' fields, or DataRule_FactNamed. A is the person's own, but for the order of children: there
    // it is the one before.
    FIELDCODE a;
    enum Whose { Own, Fathers, Mothers, Marriages, Parents, Siblings } whose;
    FIELDCODE b;
    // In the data errors report, which doesn't look for those without a text. It may name the relative or the
    // couple.
    int report_text = 0;
    enum Names { Nobody, Relative, Couple } names = Nobody;
    // Find Error asks for them one by one, in the order of `asked`; 0: not at all.
    int asked = 0;
    int question = 0;
};
// In the order in which the report lists what they find.
std::span<const DateRule> DataRule_DateRules();
const DateRule* DataRule_FindDateRule(int rule);  // none for a number that isn't one
// Stands for the date of a fact that has another field in each file, such as the burial: `name` is the text
// that names it.
constexpr FIELDCODE DataRule_FactNamed(int name) { return FIELDCODE_LAST + name; }
// The field in this file; 0 when it hasn't that fact.
FIELDCODE DataRule_FieldOf(const FamilyFile& file, FIELDCODE date);

struct RuleDay {
    int day = 0, month = 0, year = 0;
    bool operator==(const RuleDay&) const = default;
};
struct RuleDateRange {
    RuleDay start, end;
    bool operator==(const RuleDateRange&) const = default;
};
// "1850" is 1 January to 31 December; "before" and "after" are open at their far end. Zeros for a word.
RuleDateRange DataRule_DateRange(DateValue date);

// The rule's own number when the two are unlikely, else 0; OutcomeNoSuchRule for a number that is no date
// rule.
int Match_TestDateRule(int rule, const RuleDateRange& a, const RuleDateRange& b);

// The same with dates as they are stored. One without a year is never unlikely.
bool DataRule_IsUnlikely(int rule, DateValue a, DateValue b);
