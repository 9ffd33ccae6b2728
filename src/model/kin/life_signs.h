#pragma once
// What somebody's own facts tell of his birth and death. Whether he may be living Est_MayBeLiving tells,
// which hears the dates around him, too.

#include <optional>

#include "model/kin/year_histogram.h"
#include "platform/base/dates/date.h"
#include "storage/family_file.h"

// So many years after a birth somebody may still be living.
inline constexpr int YearsOfDoubt = 110;

// "After 2010" as a date of death is when somebody was last heard of.
inline bool Life_IsLastNews(DateValue death) { return DateGetQualifier(death) == DateAfter; }

// Programs fill an empty field with 1 January 1900 or with the day of the birth. Such a day without a year,
// before the birth, or long before somebody wed and had children, is none on which he died.
bool Life_IsDummyDeath(const FamilyFile& file, RecordNo individual);

// Buried, cremated, or another fact that only the dead have. A death that is known is the caller's to find.
bool Life_IsBuried(const FamilyFile& file, RecordNo individual, DateValue today);

// A span of years, an estimate excepted. "Before 1950" begins with the first.
std::optional<YearBounds> Life_YearsOf(DateValue date);
// Between which years he was born, by his own birth, death and all between; and a couple was wed, by banns,
// wedding, divorce and all between. Where these dates contradict each other, it may have been any year among
// them.
std::optional<YearBounds> Life_BirthByOwnDates(const FamilyFile& file, RecordNo individual);
std::optional<YearBounds> Life_WeddingByOwnDates(const FamilyFile& file, RecordNo marriage);
