#pragma once
// Genealogical dates: a 64-bit value that is copied freely and compared byte by byte as "the same date".
//
// First half: bits 0-2 qualifier, 3-7 day, 8 double year, 9-15 month, 16-31 year (100 to 4095). A part that
// isn't known is 0. An estimated span of years keeps both years in it: the first in bits 20-31, the last in
// 4-15. The second half holds the last date of a range and is 0 otherwise.
//
// A double year is the English way to write a date between 1 January and 24 March while the year still began
// on 25 March: 10 Feb 1731/32 is kept as 10 Feb 1732, marked to be written double.
//
// Word dates ("private", "stillborn") have a code above 12 in place of the month, and no year.

#include <cstdint>
#include <string>
#include <string_view>

struct FamilyFile;

struct DateValue {
    std::uint32_t first = 2;
    std::uint32_t second = 0;
    bool operator==(const DateValue&) const = default;
};

inline constexpr DateValue DateEmpty{2, 0};
inline constexpr std::uint32_t Date1stHalfEmpty = 2;
inline constexpr std::uint32_t Date2ndHalfEmpty = 0;

enum DateQualifier { DateBefore, DateAbout, DatePlain, DateAfter, DateSpan4, DateSpan5, DateRange };

// What is wrong with a date. Text::FirstDateError is the message for the first.
enum DateError {
    DateGood = 0,
    DateOutOfRange = 1,     // no such month, or a year outside 100 to 4095
    DateTwoDigitYear = 3,   // understood, but for the century: ask for it, then DateCheck
    DateImpossibleDay = 5,  // 30 February, 31 April, 29 February of a common year
    DateNotUnderstood = 9,
    DateReversed = 10,      // a range that ends before it begins
    DateNoDoubleYear = 11,  // 12 Mar 1850/51: too late for a double year, or not in January to March
    // "1905-06" is a month, or two years. The answer is the likelier one, for those who can't ask.
    DateTwoMeanings = 12,
};

// These two check nothing. (0, 0, 0, DatePlain) is the empty date.
DateValue DateSet(int year, int month, int day, int qualifier);
DateValue DateRangeSet(int first_year, int last_year, int qualifier);  // an estimated span: DateSpan5
// A range between two dates; DateValidate tells whether they are in order.
DateValue DateBetween(DateValue from, DateValue to);

// The parts of a date; of a range, those of its first date.
int DateGetQualifier(DateValue date);
int DateGetYear(DateValue date);
int DateGetMonth(DateValue date);
int DateGetDay(DateValue date);
// A plain date that holds only the year.
DateValue DateGetFirstYear(DateValue date);
DateValue DateGetLastYear(DateValue date);

int DateCompare(DateValue a, DateValue b);  // -1, 0, 1: a total order, the empty date lowest
// Whole years from one date to the other, negative when `to` is the earlier one. Unknown parts count as
// reached.
int DateDeltaYears(DateValue from, DateValue to);

// The middle of a range or an estimated span, else the year.
int DateGetMidYear(DateValue date);

// For these two a date stands for all the days that it may mean: "1850" for the whole year, "before 1850" for
// the day before it. A date without a year, a word too, matches only itself.
bool DateOverlap(DateValue a, DateValue b);
// Searches store these numbers.
enum DateRelation {
    DateEqual,
    DateNotEqual,
    DateNotEarlier,
    DateLater,
    DateNotLater,
    DateEarlier,
    DateIsEmpty,
    DateIsNotEmpty
};
// Whether one of the days of `date` stands so to `wanted`; for DateNotEqual, whether none is equal.
bool DateSearchCompare(DateValue date, DateValue wanted, int relation);

// The Gregorian calendar, for dates with year, month and day. Any other has weekday 0 and doesn't move.
int DateLastDayOfMonth(int month, int year);  // 0 for no month
int DateDayOfWeek(DateValue date);            // 1 Monday to 7 Sunday

bool DateIsRange(DateValue date);
bool DateIsCMV(DateValue date);  // an estimated span
bool DateIsLDS(DateValue date);  // any word in place of a date, also the four below
bool DateIsUnknown(DateValue date);
bool DateIsPrivate(DateValue date);
bool DateIsMarried(DateValue date);
bool DateIsDead(DateValue date);

struct DateParse {
    DateValue date;
    int error = DateGood;
};
// Reads what a person types and the exchange forms. The file gives the order of day and month in numbers, its
// own words for "about" and the last year of double years. With an error the date is empty, but for
// DateTwoDigitYear and DateTwoMeanings.
DateParse DateFromString(const FamilyFile* file, std::u16string_view text);
// The same date in another year, or range with other years, checked again: for the answer about the century.
DateParse DateCheck(DateValue date, int year);
DateParse DateCheck2(DateValue range, int first_year, int last_year);

// Tidies the value. DateGood, or DateOutOfRange, DateReversed, DateNoDoubleYear.
int DateValidate(DateValue& date);
// Do the bits form a date at all?
bool DateAssert(std::uint32_t first, std::uint32_t second);
// The same, and its years are possible: what a family file may hold.
bool Rpx_IsDateValid(DateValue date);

// At most 49 characters; the month or the words are shortened when need be. DateFromString reads it back as
// the same date.
std::u16string DateToString(const FamilyFile* file, DateValue date);
// The format is 0 for the file's own, which DateToString uses, or bits of date_format.h.
std::u16string DateToStringFormat(const FamilyFile* file, DateValue date, int format);
// The format made shorter by so many steps: first the words, then the month. Further steps change nothing.
int DateNewFormat(int format, int steps);
int DateYearFormat(int format);  // the year alone, with the format's words: "Abt 1850"
std::u16string DateMonthString(int month, int full);
std::u16string DateDayString(int weekday, int full);
DateValue DateSystem();  // today

// The 32-bit form of backup headers and old files; drops what it can't hold.
std::uint32_t DateOld(DateValue date);
DateValue DateNew(std::uint32_t old);

// The open file's preferences, asked whenever a date is read or written. Without them: 1752, ShortWords, and
// "About" and "Abt".
void FunctionSet_DBPrefsGetCutoffYear(int (*function)(const FamilyFile*));  // the last year of double years
void FunctionSet_DBPrefsGetDateFormat(int (*function)(const FamilyFile*));
// The label of a field; asked for GLB_ABOUT and GLB_ABT, which the user may word.
void FunctionSet_Global_String(std::u16string (*function)(const FamilyFile*, int field_code));
