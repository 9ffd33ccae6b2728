#pragma once
// What a date is made of, for the files that compute, read and write dates. Everyone else uses date.h.

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "platform/base/dates/date.h"

struct DateParts {
    int year = 0, month = 0, day = 0;
    bool double_year = false;  // `year` is the later one
    bool operator==(const DateParts&) const = default;

    static DateParts Of(std::uint32_t half);
    std::uint32_t Half(int qualifier) const;
    // DateGood, or what keeps it from being a day of the calendar that was in use up to `cutoff` or after it.
    int Error(int cutoff) const;
};

// The qualifier of a range's second half tells "between a and b" from "from a to b".
inline constexpr int RangeBetween = DateAbout, RangePeriod = DateAfter;

DateValue DateRangeOf(const DateParts& from, const DateParts& to, int kind);
// DateValidate with double years up to `cutoff`.
int DateValidateUpTo(DateValue& date, int cutoff);

inline constexpr std::array<std::u16string_view, 12> DateMonths = {
    u"January", u"February", u"March",     u"April",   u"May",      u"June",
    u"July",    u"August",   u"September", u"October", u"November", u"December"};
inline constexpr std::array<std::u16string_view, 7> DateWeekdays = {
    u"Monday", u"Tuesday", u"Wednesday", u"Thursday", u"Friday", u"Saturday", u"Sunday"};

// Words that stand in place of a date, with the code kept in the month's place. Of several words for one code
// the first is written. 19, 20 and 24 tell when a child died; 26 and 27 that the person did.
struct DateWord {
    int code;
    std::u16string_view text;
};
enum DateWordCode { WordUnknown = 13, WordMarried = 14, WordDead = 30, WordPrivate = 63 };
std::span<const DateWord> DateWords();

int DateCutoffYear(const FamilyFile* file);
int DateFormatOf(const FamilyFile* file);
// The file's own word for "about"; never too long for a date's text.
std::u16string DateAboutWord(const FamilyFile* file, bool abbreviated);
