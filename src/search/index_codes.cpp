/*
 * Turns the codes for localities and years into texts and ranges of years, and turns years and
 * dates back into codes. Both directions of the year codes go through kSeries and YearsOf, so a
 * change to the table changes them together.
 */
#include "search/index_codes.h"

#include "platform/base/resources/texts.h"
#include "search/location/place_regions.h"
#include "texts/search.h"

namespace {

struct YearSeries {
    int first_code, last_code, first_year, step, years;
};
constexpr YearSeries kSeries[] = {{1, 120, 1500, 5, 5}, {128, 182, 1500, 10, 20}, {121, 127, 800, 100, 100}};

NdxYears YearsOf(const YearSeries& series, int code) {
    const int first = series.first_year + (code - series.first_code) * series.step;
    return {first, first + series.years - 1};
}

}  // namespace

std::u16string NdxCode_LocalityText(int code) {
    if (code == kNdxOtherLocality) return String_Load(Text::OtherLocality);
    return code >= 0 && code < kRegionCount ? Region_Text(code) : std::u16string();
}

bool NdxCode_IsForeign(int code) { return code > kLastAmericanRegion && code < kNdxOtherLocality; }

NdxYears NdxCode_YearRange(int code) {
    for (const YearSeries& series : kSeries)
        if (code >= series.first_code && code <= series.last_code) return YearsOf(series, code);
    return {};
}

// 1850 to 1854 gives 71, since 1500 + 70 * 5 = 1850. 1853 to 1856 crosses into the five years from
// 1855, so it goes on to the twenty-year series and gives 162, 1840 to 1859. A span across 1500,
// such as 1495 to 1505, fits no series.
int CdDb_YearRangeCode(int first_year, int last_year) {
    if (last_year < first_year) return kNdxNoYear;
    for (const YearSeries& series : kSeries)  // the narrowest first
        for (int code = series.first_code; code <= series.last_code; ++code) {
            const NdxYears years = YearsOf(series, code);
            if (years.first <= first_year && last_year <= years.last) return code;
        }
    return kNdxNoYear;
}

int NdxCode_DateYearCode(DateValue date) {
    if (DateIsPrivate(date)) return kNdxPrivateYear;
    const int first = DateGetYear(DateGetFirstYear(date)), last = DateGetYear(DateGetLastYear(date));
    if (first == 0 || last == 0 || last > DateGetYear(DateSystem())) return kNdxNoYear;
    return CdDb_YearRangeCode(first, last);
}
