#include "model/facts/place_format.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "platform/base/text/locale.h"

namespace {

struct Abbreviation {
    std::u16string_view words, short_form;
};
constexpr Abbreviation common_words[] = {{u"COUNTY", u"Co."},
                                         {u"LOS ANGELES", u"L.A."},
                                         {u"NORTH", u"No."},
                                         {u"SAN FRANCISCO", u"S.F."},
                                         {u"SOUTH", u"So."}};
constexpr Abbreviation countries[] = {{u"UNITED STATES", u"USA"},
                                      {u"UNITED STATES OF AMERICA", u"USA"},
                                      {u"US", u"US"},
                                      {u"USA", u"USA"},
                                      {u"U.S.", u"US"},
                                      {u"U.S.A.", u"USA"}};
constexpr Abbreviation states[] = {
    {u"ALABAMA", u"AL"},        {u"ALASKA", u"AK"},         {u"ARIZONA", u"AZ"},
    {u"ARKANSAS", u"AR"},       {u"CALIFORNIA", u"CA"},     {u"COLORADO", u"CO"},
    {u"CONNECTICUT", u"CT"},    {u"DELAWARE", u"DE"},       {u"DISTRICT OF COLUMBIA", u"DC"},
    {u"FLORIDA", u"FL"},        {u"GEORGIA", u"GA"},        {u"GUAM", u"GU"},
    {u"HAWAII", u"HI"},         {u"IDAHO", u"ID"},          {u"ILLINOIS", u"IL"},
    {u"INDIANA", u"IN"},        {u"IOWA", u"IA"},           {u"KANSAS", u"KS"},
    {u"KENTUCKY", u"KY"},       {u"LOUISIANA", u"LA"},      {u"MAINE", u"ME"},
    {u"MARYLAND", u"MD"},       {u"MASSACHUSETTS", u"MA"},  {u"MICHIGAN", u"MI"},
    {u"MINNESOTA", u"MN"},      {u"MISSISSIPPI", u"MS"},    {u"MISSOURI", u"MO"},
    {u"MONTANA", u"MT"},        {u"NEBRASKA", u"NE"},       {u"NEVADA", u"NV"},
    {u"NEW HAMPSHIRE", u"NH"},  {u"NEW JERSEY", u"NJ"},     {u"NEW MEXICO", u"NM"},
    {u"NEW YORK", u"NY"},       {u"NORTH CAROLINA", u"NC"}, {u"NORTH DAKOTA", u"ND"},
    {u"OHIO", u"OH"},           {u"OKLAHOMA", u"OK"},       {u"OREGON", u"OR"},
    {u"PENNSYLVANIA", u"PA"},   {u"PUERTO RICO", u"PR"},    {u"RHODE ISLAND", u"RI"},
    {u"SOUTH CAROLINA", u"SC"}, {u"SOUTH DAKOTA", u"SD"},   {u"TENNESSEE", u"TN"},
    {u"TEXAS", u"TX"},          {u"UTAH", u"UT"},           {u"VERMONT", u"VT"},
    {u"VIRGIN ISLANDS", u"VI"}, {u"VIRGINIA", u"VA"},       {u"WASHINGTON", u"WA"},
    {u"WEST VIRGINIA", u"WV"},  {u"WISCONSIN", u"WI"},      {u"WYOMING", u"WY"}};

bool BeginsWithLetter(std::u16string_view text) { return !text.empty() && (Char_Type(text[0]) & 0x100); }

// The longest whole words that the text begins with, none of them when there are none. It is in capitals.
Abbreviation Match(std::span<const Abbreviation> table, std::u16string_view text) {
    Abbreviation found;
    for (const Abbreviation& row : table)
        if (row.words.size() > found.words.size() && text.starts_with(row.words) &&
            !BeginsWithLetter(text.substr(row.words.size())))
            found = row;
    return found;
}

Abbreviation MatchAny(std::u16string_view text) {
    // "Washington County" and "Kansas City" are no states.
    if (const Abbreviation state = Match(states, text); !state.words.empty()) {
        const std::u16string_view rest =
            text.substr(std::min(text.find_first_not_of(u' ', state.words.size()), text.size()));
        if (!BeginsWithLetter(rest) || !Match(countries, rest).words.empty()) return state;
    }
    const Abbreviation country = Match(countries, text);
    return country.words.empty() ? Match(common_words, text) : country;
}

std::u16string Abbreviate(std::u16string_view place) {
    const std::u16string capitals = String_Convert(place, CharUpper);
    std::u16string shorter;
    for (std::size_t at = 0; at < place.size();) {
        const bool begins_word = at == 0 || !BeginsWithLetter(place.substr(at - 1));
        const Abbreviation found =
            begins_word ? MatchAny(std::u16string_view(capitals).substr(at)) : Abbreviation();
        shorter += found.words.empty() ? place.substr(at, 1) : found.short_form;
        at += std::max<std::size_t>(found.words.size(), 1);
    }
    return shorter;
}

std::u16string LastTwoParts(std::u16string_view place) {
    const std::size_t last = place.rfind(u',');
    const std::size_t before = last == place.npos ? last : place.substr(0, last).rfind(u',');
    return before == place.npos ? std::u16string(place) : String_Trim(place.substr(before + 1));
}

}  // namespace

std::u16string Loc2aprx_ShortenPlace(std::u16string place, PlaceForm form) {
    if (form == PlaceLastParts || form == PlaceShortest) place = LastTwoParts(place);
    if (form == PlaceAbbreviated || form == PlaceShortest) place = Abbreviate(place);
    return place;
}

std::u16string Loc2aprx_StateAbbrev(std::u16string_view state) {
    const std::u16string capitals = String_Convert(state, CharUpper);
    for (const Abbreviation& row : states)
        if (capitals == row.words || capitals == row.short_form) return std::u16string(row.short_form);
    return {};
}
