#pragma once
// How well the date and the place of an archive's record fit a person. All scores are certainties: from -1,
// surely somebody else, over 0, which says nothing, to 1. The year under which an index files a date:
// search/index_codes.h.

#include <optional>

#include "model/kin/year_histogram.h"
#include "platform/base/dates/date.h"
#include "search/location/place_search.h"
#include "storage/family_file.h"
#include "storage/records/field_code.h"

// Two certainties about the same thing as one. Sure of it and sure of its contrary is 0.
float CertaintyFactor(float a, float b);

// ---- dates; a record has them in their 32-bit form ----

// Against the person's fact, or with `of_marriage` that of his preferred marriage. `likely_years` stands in
// where he has no date to go by.
float NsMatch_DateScore(const FamilyFile& file, RecordNo individual, std::uint32_t record_date,
                        FIELDCODE fact, const YearHistogram* likely_years, bool of_marriage);
float NsMatch_DateComponentScore(DateValue own, DateValue record);  // by year, month and day
bool NsMatch_IsApprox(DateValue date);
YearBounds NsMatch_YearWindow(DateValue date);  // the years that it may mean
int NsMatch_YearCode(std::uint32_t record_date);

// ---- places ----

struct NsPlaceKeys {
    LocNode birth = 0, marriage = 0, death = 0, burial = 0;  // 0 where the text means no place, or several
};
// None when the person has none of the four texts.
std::optional<NsPlaceKeys> NsMatch_PlaceKeys(const FamilyFile& file, RecordNo individual,
                                             std::optional<FoldTable> fold = {});
// `field` is MRG_LINE_0, IND_LINE_1 or, like any other, IND_LINE_0.
float NsMatch_PlaceScore(std::uint16_t record_place, const NsPlaceKeys& keys, FIELDCODE field);
float NsMatch_BestPlaceScore(std::uint16_t record_place, const NsPlaceKeys& keys);
float NsMatch_PlaceSimilarity(LocNode own, LocNode record);
