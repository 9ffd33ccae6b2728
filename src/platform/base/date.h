#pragma once
// Genealogical dates: a 64-bit value that is copied freely and compared byte by byte as "the same date".

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

struct FamilyFile;

// First half: bits 0-2 qualifier, 3-8 day, 9-15 month, 16-31 year. Second half: only for a range.
struct DateValue {
    std::uint32_t first = 2;
    std::uint32_t second = 0;
    bool operator==(const DateValue&) const = default;
};

inline constexpr DateValue DateEmpty{2, 0};
inline constexpr std::uint32_t Date1stHalfEmpty = 2;
inline constexpr std::uint32_t Date2ndHalfEmpty = 0;

enum DateQualifier { DateBefore, DateAbout, DatePlain, DateAfter, DateSpan4, DateSpan5, DateRange };

// What DateFromString answers beside the date.
enum DateError { DateGood = 0, DateTwoDigitYear = 3, DateImpossibleDay = 5, DateNotUnderstood = 9 };

DateValue DateSet(int year, int month, int day, int qualifier);
// The years first..last as an estimated span in one half.
DateValue DateRangeSet(int first_year, int last_year, int qualifier);
// A range between two dates.
DateValue DateBetween(DateValue from, DateValue to);

int DateGetQualifier(DateValue date);
int DateGetYear(DateValue date);
int DateGetMonth(DateValue date);
int DateGetDay(DateValue date);
DateValue DateGetFirstYear(DateValue date);
DateValue DateGetLastYear(DateValue date);

int DateCompare(DateValue a, DateValue b);  // -1, 0, 1: a total order, the empty date lowest
int DateDeltaYears(DateValue from, DateValue to);

bool DateIsRange(DateValue date);
bool DateIsCMV(DateValue date);  // an estimated span
bool DateIsUnknown(DateValue date);
bool DateIsLDS(DateValue date);
bool DateIsPrivate(DateValue date);
bool DateIsMarried(DateValue date);
bool DateIsDead(DateValue date);

struct DateParse {
    DateValue date;
    int error = 0;  // 0 good; else the message is text 1570 + error
};
// What a person types, and the exchange forms. `file` gives the cut-off year and the order of day and month.
DateParse DateFromString(const FamilyFile* file, std::u16string_view text);
int DateValidate(DateValue& date);  // normalises; 0 valid, else 1, 10 or 11
bool DateAssert(std::uint32_t first, std::uint32_t second);

std::u16string DateToString(const FamilyFile* file, DateValue date);
std::u16string DateToStringFormat(const FamilyFile* file, DateValue date, int format);
std::u16string DateMonthString(int month, int full);
DateValue DateSystem();  // today

std::uint32_t DateOld(DateValue date);
DateValue DateNew(std::uint32_t old);
DateValue DateCompactToDate(std::uint32_t compact);

// The open file's preferences, asked whenever a date is formatted, parsed or compared.
void FunctionSet_DBPrefsGetCutoffYear(int (*function)(const FamilyFile*));
void FunctionSet_DBPrefsGetDateFormat(int (*function)(const FamilyFile*));
void FunctionSet_DBPrefsGetLocaleId(std::uint32_t (*function)(const FamilyFile*));

std::uint32_t Clock_Now();                        // seconds since 1970-01-01 UTC
std::string Clock_LocalTime();                    // "Www Mmm dd hh:mm:ss yyyy"
std::u16string Clock_TimeText(std::uint32_t now); // by the pattern of text 5080
std::uint32_t GetTickCount();                     // milliseconds, wraps
