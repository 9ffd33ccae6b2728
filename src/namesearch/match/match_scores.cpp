/*
 * Rates how well the date or place of a record fits a person, as a certainty from -1 to 1. Each
 * part of a date and each level of a place is first classed by who has it and whether both agree,
 * and these classes index the score tables. Plain dates go straight to the table, while
 * approximate ones are weighed by how far their possible years overlap. For places, the person's
 * texts are first looked up as location nodes, which can then be scored against the place codes of
 * many records.
 */
#include "namesearch/match/match_scores.h"

#include <algorithm>
#include <cmath>

#include "model/fields/field_text.h"
#include "model/kin/family_links.h"
#include "model/people/marriage.h"
#include "platform/base/resources/texts.h"
#include "search/index_codes.h"
#include "texts/shared.h"

namespace {

// Who has a part of a date or a level of a place. The tables are in this order.
enum Comparison { Neither, OnlyOwn, OnlyRecord, Differ, Agree };

// In hundredths.
// clang-format off
constexpr std::int8_t kDateScores[5][5][5] = {  // by year, month, day
    {{   0,    0,    0,    0,    0}, { -10,  -10,    0,    0,    0}, { -10,    0,  -10,    0,    0},
     {-100, -100, -100, -100,  -50}, {  10,    5,    5,  -70,   30}},
    {{ -10,    0,    0,    0,    0}, { -10,  -10,    0,    0,    0}, { -10,    0,  -10,    0,    0},
     {-100, -100, -100, -100, -100}, {  10,   10,   10,  -90,   20}},
    {{ -10,    0,    0,    0,    0}, { -10,  -10,    0,    0,    0}, { -10,    0,  -10,    0,    0},
     {-100, -100, -100, -100, -100}, {  10,   10,   10,  -90,   20}},
    {{-100,    0,    0,    0,    0}, {-100, -100,    0,    0,    0}, {-100,    0, -100,    0,    0},
     {-100, -100, -100, -100, -100}, {-100, -100, -100, -100,  -70}},
    {{  90,    0,    0,    0,    0}, {  80,   70,    0,    0,    0}, {  80,    0,   70,    0,    0},
     { -40,  -40,  -40,  -70,  -20}, {  90,   80,   80,  -50,  100}},
};
// Used only when both places lie in the same country. With nothing known below the country on
// either side it gives 0.30, the first entry.
constexpr std::int8_t kSameCountryScores[5][5][5] = {  // by state, county, city or town
    {{  30,   20,   20,  -40,   90}, {  30,   20,   20,  -70,   40}, {  30,   20,   20,  -70,   40},
     { -40,  -50,  -50,  -70,  -40}, {  90,   80,   80,  -40,  100}},
    {{  30,   20,   20,  -40,   80}, {  30,   20,   20,  -50,   80}, { -30,  -30,  -30, -100,  -30},
     {-100, -100, -100, -100, -100}, { -10,  -10,  -10, -100,   50}},
    {{  30,   70,   30,  -40,   90}, { -30,  -30,  -30, -100,  -30}, {  30,   20,   30,  -40,   90},
     {-100, -100, -100, -100, -100}, { -10,  -10,  -10, -100,   50}},
    {{ -40,  -50,  -50,  -70,  -40}, { -40,  -40,  -50,  -70,  -40}, { -50,  -50,  -50,  -70,  -40},
     { -70,  -70,  -70,  -70,  -50}, { -50,  -50,  -50,  -70,  -40}},
    {{ 100,   90,   90,  -40,  100}, {  90,   90,   80,  -40,   90}, {  90,   80,   90,  -40,   90},
     { -20,  -30,  -30,  -50,  -10}, { 100,  100,  100,  -20,  100}},
};
// clang-format on

float Score(std::int8_t hundredths) { return static_cast<float>(hundredths) / 100; }

// `same` counts only when both sides have the part. Two missing months are equal as numbers, yet
// come out as Neither and not as Agree.
Comparison Compare(bool own, bool record, bool same) {
    if (own && record) return same ? Agree : Differ;
    return own ? OnlyOwn : record ? OnlyRecord : Neither;
}

bool IsRange(DateValue date) { return DateIsRange(date) || DateIsCMV(date); }
// A date without a year can't be placed in any window of years, so a day and month alone don't
// help.
bool IsUsable(DateValue date) {
    return Rpx_IsDateValid(date) && !DateIsLDS(date) && DateGetYear(DateGetFirstYear(date)) != 0;
}

// Kinds of nodes grow with detail. Each side climbs until it is no finer than `level`, and has the
// level only if it lands right on it. `common` is the kind of the nearest shared ancestor, so the
// levels down to it agree. Two towns of one county have `common` at the county: state and county
// agree, the towns differ.
Comparison CompareLevel(LocNode own, LocNode record, LocKind common, LocKind level) {
    const LocDb& places = LocDb::Instance();
    const auto has_level = [&](LocNode node) {
        while (places.GetNodeKind(node) > level) node = places.GetParent(node);
        return places.GetNodeKind(node) == level;
    };
    return Compare(has_level(own), has_level(record), common >= level);
}

// A city on one side and a town on the other are two places.
Comparison Combine(Comparison city, Comparison town) {
    // Holds when one of the two is OnlyOwn and the other OnlyRecord, whichever way round. It
    // relies on their order in the enum.
    if (std::min(city, town) == OnlyOwn && std::max(city, town) == OnlyRecord) return Differ;
    return city != Neither ? city : town;
}

}  // namespace

// Two certainties of the same sign strengthen each other without passing 1 or -1: 0.5 and 0.5 make
// 0.75. Opposite ones weaken each other: 0.8 and -0.5 make 0.3 / 0.5 = 0.6.
float CertaintyFactor(float a, float b) {
    if (a >= 0 && b >= 0) return a + b - a * b;
    if (a < 0 && b < 0) return a + b + a * b;
    const float doubt = 1 - std::min(std::abs(a), std::abs(b));
    // `doubt` is 0 only for 1 against -1, which would divide by zero.
    return doubt > 0 ? (a + b) / doubt : 0;
}

// ---- dates ----

float NsMatch_DateComponentScore(DateValue own, DateValue record) {
    const auto compare = [&](int (*part)(DateValue)) {
        // A range has no single year, month or day to compare. All three then count as Neither,
        // which picks the first entry of the table, 0.
        return IsRange(own) || IsRange(record) ? Neither
                                               : Compare(part(own), part(record), part(own) == part(record));
    };
    // Same year and month with a day only on the person's side gives 0.80. Same month and day in
    // different years gives -0.70.
    return Score(kDateScores[compare(DateGetYear)][compare(DateGetMonth)][compare(DateGetDay)]);
}

bool NsMatch_IsApprox(DateValue date) { return IsRange(date) || DateGetQualifier(date) != DatePlain; }

// Before 1850 becomes 1830 to 1849, about 1850 becomes 1842 to 1858, and after 1850 becomes 1851
// to 1870. The bounds are held at the year 100 below and the current year above. A date without
// such a qualifier keeps its own first and last year.
YearBounds NsMatch_YearWindow(DateValue date) {
    constexpr int earliest = 100, one_side = 20, both_sides = 8;
    const int first = DateGetYear(DateGetFirstYear(date)), last = DateGetYear(DateGetLastYear(date));
    const int now = DateGetYear(DateSystem());
    switch (DateGetQualifier(date)) {
        case DateBefore: return {std::max(first - one_side, earliest), std::max(last - 1, earliest)};
        case DateAbout: return {std::max(first - both_sides, earliest), std::min(last + both_sides, now)};
        case DateAfter: return {std::min(first + 1, now), std::min(last + one_side, now)};
        default: return {first, last};
    }
}

float NsMatch_DateScore(const FamilyFile& file, RecordNo individual, std::uint32_t record_date,
                        FIELDCODE fact, const YearHistogram* likely_years, bool of_marriage) {
    const RecordNo marriage = of_marriage ? Rec_GetPrefMarriage(file, individual) : 0;
    // Without a marriage there is no fact to read, and 0 leaves the question open.
    if (record_date == Date1stHalfEmpty || (of_marriage && !marriage)) return 0;
    const DateValue own =
        of_marriage ? Mrg_GetFactDate(file, marriage, fact) : Ind_GetFactDate(file, individual, fact);
    const DateValue record = DateNew(record_date);
    const bool has_own = IsUsable(own);
    if ((!has_own && !likely_years) || !IsUsable(record)) return 0;
    if (!NsMatch_IsApprox(own) && !NsMatch_IsApprox(record)) return NsMatch_DateComponentScore(own, record);

    const YearBounds own_years = NsMatch_YearWindow(own), window = NsMatch_YearWindow(record);
    // Holding the bounds can turn a window round: "about" a year well in the future begins after
    // the current year, where it has to end. Such a window says nothing. The person's own window
    // counts only if he has a usable date.
    if (window.high < window.low || (has_own && own_years.high < own_years.low)) return 0;
    // The share of the person's possible years that falls into the record's window.
    double share =
        has_own ? YearHistogram::Uniform(own_years.low, own_years.high).Probability(window.low, window.high)
                : likely_years->Probability(window.low, window.high);
    // Full overlap of a plain date with an approximate one is weak proof, so it counts half, and
    // so do years taken from the histogram. Two approximate dates keep their share.
    if ((share == 1 || !has_own) && !(NsMatch_IsApprox(own) && NsMatch_IsApprox(record))) share /= 2;
    // No year in common: surely somebody else.
    if (share == 0) return -1;

    // Month and day are taken from one side only, the person's if the record is a range and
    // otherwise the record's. They can thus never agree or differ, only be there or not.
    const auto lone = [&](int (*part)(DateValue)) {
        return IsRange(record) ? Compare(part(own), false, false) : Compare(false, part(record), false);
    };
    const float best = Score(kDateScores[Agree][lone(DateGetMonth)][lone(DateGetDay)]);
    // Scales between -1 at no overlap and `best` at full overlap, or between 0 and `best` if that
    // is positive. The plain year 1850 against "about 1850" has a share of 1, halved to 0.5, and a
    // `best` of 0.90, which makes 0.45.
    return static_cast<float>(best > 0 ? best * share : (best + 1) * share - 1);
}

int NsMatch_YearCode(std::uint32_t record_date) { return NdxCode_DateYearCode(DateNew(record_date)); }

// ---- places ----

std::optional<NsPlaceKeys> NsMatch_PlaceKeys(const FamilyFile& file, RecordNo individual,
                                             std::optional<FoldTable> fold) {
    // Set by any of the four lookups. It tells a person without place texts, who gets no keys,
    // from one whose texts match no single place, who gets keys of 0.
    bool has_text = false;
    const auto node = [&](RecordRef record, FIELDCODE field, std::optional<FoldTable> folding) -> LocNode {
        // A missing marriage or burial fact comes as 0 and is treated like an empty text.
        const std::u16string text =
            record.number && field ? Rec_GetFieldText(file, record, field) : std::u16string();
        has_text |= !text.empty();
        return text.empty() ? 0 : PlaceSearch::Find(text, folding).One();
    };
    const RecordRef person = IndRef(individual);
    const NsPlaceKeys keys{
        node(person, IND_LINE_0, fold), node(MrgRef(Rec_GetPrefMarriage(file, individual)), MRG_LINE_0, {}),
        node(person, IND_LINE_1, fold),
        node(person, Field_IndFactByLabel(file, String_Load(Text::Burial), FactText), fold)};
    return has_text ? std::optional(keys) : std::nullopt;
}

float NsMatch_PlaceScore(std::uint16_t record_place, const NsPlaceKeys& keys, FIELDCODE field) {
    const LocNode own = field == MRG_LINE_0 ? keys.marriage : field == IND_LINE_1 ? keys.death : keys.birth;
    const LocNode record = record_place ? LocDb::Instance().NodeFromCode(record_place) : 0;
    // An unknown place on either side is no evidence, hence 0 and not -1.
    return own && record ? NsMatch_PlaceSimilarity(own, record) : 0;
}

// An unknown place scores 0, so the best falls below 0 only if birth, death and marriage are all
// known and all speak against the record. Burial takes no part.
float NsMatch_BestPlaceScore(std::uint16_t record_place, const NsPlaceKeys& keys) {
    const auto score = [&](FIELDCODE field) { return NsMatch_PlaceScore(record_place, keys, field); };
    return std::max({score(IND_LINE_0), score(IND_LINE_1), score(MRG_LINE_0)});
}

float NsMatch_PlaceSimilarity(LocNode own, LocNode record) {
    const LocNode common = LocDb::Instance().CommonAncestor(own, record);
    if (!common) return -1;
    const auto at = [&](LocKind level) {
        // `common` was found to exist above, so its kind is valid for each level asked.
        return CompareLevel(own, record, LocDb::Instance().GetNodeKind(common), level);
    };
    const Comparison country = at(LocCountry), state = at(LocState), county = at(LocCounty);
    const Comparison town = Combine(at(LocMajorCity), at(LocTown));
    // Two different towns in the same county and state give -0.20, while the same town gives 1.
    if (country == Agree) return Score(kSameCountryScores[state][county][town]);
    if (country == Differ) return -1;
    // From here on at most one side names a country. This asks whether a level is given by that
    // same side or by nobody.
    const auto one_sided = [&](Comparison level) { return level == Neither || level == country; };
    // If one side alone fills every level that is given, the two hardly touch and the score is
    // slightly negative. Any other mix says nothing.
    return country != Neither && one_sided(state) && one_sided(county) && one_sided(town) ? -0.1f : 0;
}
