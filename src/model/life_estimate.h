#pragma once
// Roughly when somebody lived, worked out from the dates of relatives: for people without a birth date.
//
// A date counts when it has a year and is no range, no estimate and no word such as "unknown".

#include <array>
#include <optional>

#include "model/year_histogram.h"
#include "platform/base/date.h"
#include "storage/family_file.h"

// Made once and used for many people; reading its tables takes a while.
class LifeEstimator {
  public:
    LifeEstimator();

    // The years between which it happened, with 95 % certainty. None for what is known already, and where
    // nothing is known of anybody near.
    std::optional<YearBounds> BirthYear(const FamilyFile& file, RecordNo individual) const;
    std::optional<YearBounds> DeathYear(const FamilyFile& file, RecordNo individual) const;
    std::optional<YearBounds> MarriageYear(const FamilyFile& file, RecordNo marriage) const;
    // Whoever nothing is known of may be living.
    bool MayBeLiving(const FamilyFile& file, RecordNo individual, DateValue date) const;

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
    const YearHistogram& Of(Span span) const { return spans_[span]; }

  private:
    std::optional<YearHistogram> Birth(const FamilyFile& file, RecordNo individual) const;
    std::optional<YearHistogram> Death(const FamilyFile& file, RecordNo individual) const;
    std::optional<YearHistogram> Marriage(const FamilyFile& file, RecordNo partner, Span span) const;

    std::array<YearHistogram, SpanCount> spans_;
};
