#pragma once
// The one-byte codes under which the name indexes of archive discs file a place and a span of years.

#include <string>

#include "platform/base/dates/date.h"

// ---- localities: the regions of search/location/place_regions.h ----

inline constexpr int kNdxNoLocality = 0, kNdxOtherLocality = 255;

std::u16string NdxCode_LocalityText(int code);  // "IL", "Germany"; empty for a code that is none
bool NdxCode_IsForeign(int code);               // outside the states and territories of the United States

// ---- years: 1-120 five years each from 1500; 121-127 the centuries from 800 to 1499; 128-182 twenty years,
// of which one begins every ten from 1500 ----

inline constexpr int kNdxNoYear = 0, kNdxLastYearCode = 182, kNdxPrivateYear = 255;

struct NdxYears {
    int first = 0, last = 0;
    bool operator==(const NdxYears&) const = default;
};
NdxYears NdxCode_YearRange(int code);  // {0, 0} for a code without years
// The narrowest code whose years hold all of these, the earlier of two; kNdxNoYear if there is none.
int CdDb_YearRangeCode(int first_year, int last_year);
// kNdxPrivateYear for the word "private"; kNdxNoYear for a date without a year or one that reaches into the
// future.
int NdxCode_DateYearCode(DateValue date);
