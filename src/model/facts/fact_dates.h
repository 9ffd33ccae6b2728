#pragma once
// What follows from the dates of a family: ages, and who or what came first and last.

#include <optional>

#include "platform/base/dates/date.h"
#include "storage/family_file.h"
#include "storage/records/field_code.h"

// -1, 0, 1: the order in which events happened. "After 1852" comes behind June 1852. Dates without a year
// have no place in time: see to them first.
int Fact_CompareTimes(DateValue a, DateValue b);

struct FactAge {
    int years = 0;
    bool known = false;  // both dates are there, with a year
    bool exact = false;  // both are plain dates with a day
};
FactAge Fact_AgeAtDate(const FamilyFile& file, RecordNo individual, DateValue date);
FactAge Fact_MarriageAgeAtDate(const FamilyFile& file, RecordNo marriage, DateValue date);

// By the dates of birth and marriage. What has no year counts only when nothing has one; 0 when there is none
// at all.
RecordNo Fact_EarliestChildAll(const FamilyFile& file, RecordNo individual);  // of all marriages
RecordNo Fact_LatestChildAll(const FamilyFile& file, RecordNo individual);
RecordNo Fact_EarliestMarriage(const FamilyFile& file, RecordNo individual);
// What reports count, such as RPT_NUMCHILD: a child of two of the individual's marriages counts once. None
// for other codes. Nobody (0) has none of anything.
std::optional<int> Fact_Count(const FamilyFile& file, RecordNo individual, FIELDCODE code);

// The date at which RPT_AGEBIRTHFIRSTCHLD, RPT_AGEBIRTHLASTCHLD, RPT_AGEDEATH or RPT_AGEMRG asks for the age.
DateValue Fact_DateOfAge(const FamilyFile& file, RecordNo individual, FIELDCODE code);
