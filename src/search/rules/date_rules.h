#pragma once
// Whether two dates of a family are unlikely together. Each counts as the days that it may stand for, and
// only what is unlikely for all of them is found.

#include "platform/base/dates/date.h"
#include "search/rules/rule_codes.h"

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
