#pragma once
// Roughly when somebody lived, worked out from the dates of relatives: for people without a birth date.
//
// A date counts when it has a year and is no range, no estimate and no word such as "unknown".

#include <array>
#include <memory>
#include <optional>

#include "model/kin/birth_votes.h"
#include "model/kin/dated_kin.h"
#include "model/kin/life_signs.h"
#include "model/kin/year_histogram.h"
#include "platform/base/dates/date.h"
#include "storage/family_file.h"

// How many years lie between two events of a life, as likely as they are. Made once and used for many people
// of one file, as long as its dates and families stay as they are.
struct LifeEstimator {
    // Years from the first event to the second.
    enum Span {
        FatherToChild,
        ChildToFather,
        MotherToChild,
        ChildToMother,
        HusbandToMarriage,
        MarriageToHusband,
        WifeToMarriage,
        MarriageToWife,
        ManToDeath,
        DeathToMan,
        WomanToDeath,
        DeathToWoman,
        HusbandToWife,
        WifeToHusband,
        SpanCount
    };
    std::array<YearHistogram, SpanCount> spans;
    // Made when first needed, by a walk over the whole file.
    mutable std::shared_ptr<const DatedKin> dated_kin = {};
    mutable std::shared_ptr<const BirthVotes> birth_votes = {};
};
LifeEstimator Est_LoadTables();
const DatedKin& Est_GetDatedKin(const LifeEstimator& estimator, const FamilyFile& file);

// The years between which it happened, with 95 % certainty. None for a birth that is known already, and where
// nothing is known of anybody near.
std::optional<YearBounds> Est_BirthYear(const LifeEstimator& estimator, const FamilyFile& file,
                                        RecordNo individual);
std::optional<YearBounds> Est_DeathYear(const LifeEstimator& estimator, const FamilyFile& file,
                                        RecordNo individual);
// Both at once, which takes half the time where neither is known.
struct LifeYears {
    std::optional<YearBounds> birth, death;
};
LifeYears Est_LifeYears(const LifeEstimator& estimator, const FamilyFile& file, RecordNo individual);
std::optional<YearBounds> Est_MarriageYear(const LifeEstimator& estimator, const FamilyFile& file,
                                           RecordNo marriage);
// Without a sign of his death by his own date of birth, then by all dates around him (birth_votes.h). Whoever
// nothing is known of may be living. `oldest`: so many years after the birth.
bool Est_MayBeLiving(const LifeEstimator& estimator, const FamilyFile& file, RecordNo individual,
                     DateValue date, int oldest = YearsOfDoubt);

// For a file whose estimates were stored as spans of years: nobody's death begins before the estimates of his
// marriages and of his children's births do.
void Est_NarrowDeathRanges(FamilyFile& file);
