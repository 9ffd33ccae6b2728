#pragma once
// What a family's facts tell of who is alive: the estimator knows births, deaths and marriages alone, and
// passes over spans of years. Facts beside that, such as christenings, and births a hundred years ago count
// here.

#include "platform/base/dates/date.h"
#include "storage/family_file.h"

// So many years after a birth somebody may still be living.
inline constexpr int YearsOfDoubt = 110;

// "After 2010" as a date of death is when somebody was last heard of.
inline bool Life_IsLastNews(DateValue death) { return DateGetQualifier(death) == DateAfter; }

// Programs fill an empty field with 1 January 1900 or with the day of the birth. Such a day without a year,
// before the birth, or long before somebody wed and had children, is none on which he died.
bool Life_IsDummyDeath(const FamilyFile& file, RecordNo individual);

enum class LifeSign {
    None,
    Alive,  // so lately that he may still be
    Dead,   // buried, or last heard of longer ago than anybody lives
};
// A death that is known is the caller's to find first.
LifeSign Life_ReadSigns(const FamilyFile& file, RecordNo individual, DateValue today);
