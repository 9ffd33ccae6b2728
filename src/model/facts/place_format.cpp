#include "model/facts/place_format.h"

#include <algorithm>
#include <span>
#include <string_view>
#include <vector>

#include "model/facts/states.h"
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

bool BeginsWithLetter(std::u16string_view text) {
    return !text.empty() && (Char_Type(text[0]) & CharIsLetter);
}

// The longest whole words that the text begins with, none of them when there are none. It is in capitals.
Abbreviation Match(std::span<const Abbreviation> table, std::u16string_view text) {
    Abbreviation found;
    for (const Abbreviation& row : table)
        if (row.words.size() > found.words.size() && text.starts_with(row.words) &&
            !BeginsWithLetter(text.substr(row.words.size())))
            found = row;
    return found;
}

std::u16string_view FromNextLetter(std::u16string_view text) {
    while (!text.empty() && !BeginsWithLetter(text)) text.remove_prefix(1);
    return text;
}

Abbreviation MatchCountry(std::u16string_view text) {
    const Abbreviation country = Match(countries, text);
    return FromNextLetter(text.substr(country.words.size())).empty() ? country : Abbreviation();
}

std::span<const Abbreviation> NamedStates() {
    static const std::vector<Abbreviation> states = [] {
        std::vector<Abbreviation> named;
        for (const State& state : States())
            if (!state.name.empty()) named.push_back({state.name, state.letters});
        return named;
    }();
    return states;
}

// Only a place's end names a state: "Washington, District of Columbia" and the town of Indiana in Indiana
// County don't begin with one, and "Georgia, Russian Empire" has none.
Abbreviation MatchState(std::u16string_view text, bool may_end_in_state) {
    const Abbreviation state = Match(NamedStates(), text);
    const std::u16string_view behind = FromNextLetter(text.substr(state.words.size()));
    const bool is_state = behind.empty() ? may_end_in_state : !MatchCountry(behind).words.empty();
    return is_state ? state : Abbreviation();
}

std::u16string Abbreviate(std::u16string_view place, bool may_end_in_state) {
    const std::u16string capitals = String_Convert(place, CharUpper);
    std::u16string shorter;
    bool begins_part = true;
    for (std::size_t at = 0; at < place.size();) {
        const std::u16string_view rest = std::u16string_view(capitals).substr(at);
        Abbreviation found;
        if (at == 0 || !BeginsWithLetter(place.substr(at - 1))) {
            if (begins_part) found = MatchState(rest, may_end_in_state);
            if (found.words.empty()) found = MatchCountry(rest);
            if (found.words.empty()) found = Match(common_words, rest);
        }
        shorter += found.words.empty() ? place.substr(at, 1) : found.short_form;
        begins_part = place[at] == u',' || (begins_part && place[at] == u' ');
        at += std::max<std::size_t>(found.words.size(), 1);
    }
    return shorter;
}

std::u16string LastTwoParts(std::u16string_view place) {
    const std::size_t last = place.rfind(u',');
    const std::size_t before = last == place.npos ? last : place.substr(0, last).rfind(u',');
    return before == place.npos ? std::u16string(place) : String_Trim(place.substr(before + 1));
}

// The first part and the country, or the state for those of the United States.
std::u16string TownAndRegion(std::u16string_view place) {
    const std::size_t first = place.find(u',');
    std::size_t last = place.rfind(u',');
    if (first == last) return std::u16string(place);
    const std::u16string country = String_Convert(String_Trim(place.substr(last + 1)), CharUpper);
    if (!MatchCountry(country).words.empty()) {
        place = place.substr(0, last);
        last = place.rfind(u',');
    }
    return std::u16string(place.substr(0, first)).append(place.substr(last));
}

// ", , Wiltshire, England" has levels that nobody filled. "Phone 123,,9" has none.
std::u16string WithoutEmptyLevels(std::u16string place) {
    if (place.find(u',') == place.npos) return place;
    const auto is_between = [](char16_t c) { return c == u',' || Char_Type(c) & CharIsBlank; };
    std::u16string levels;
    for (auto at = place.begin(); at != place.end();) {
        const auto word = std::find_if_not(at, place.end(), is_between);
        const std::u16string between(at, word);
        const auto commas = std::ranges::count(between, u',');
        at = std::find_if(word, place.end(), is_between);
        if (!levels.empty() && word != at)
            levels += commas > 1 && commas < std::ssize(between) ? u", " : between;
        levels.append(word, at);
    }
    return levels;
}

// "Of, Leeds, Yorkshire": somewhere around Leeds.
std::u16string WithoutAround(std::u16string place) {
    const std::size_t comma = place.find(u',');
    const std::u16string first = String_Convert(place.substr(0, comma), CharLower);
    return comma != place.npos && (first == u"of" || first == u"near") ? String_Trim(place.substr(comma + 1))
                                                                       : place;
}

}  // namespace

std::u16string Loc2aprx_ShortenPlace(std::u16string place, PlaceForm form, bool may_end_in_state) {
    place = WithoutEmptyLevels(std::move(place));
    if (form != PlaceFull) place = WithoutAround(std::move(place));
    if (form == PlaceLastParts || form == PlaceShortest) place = LastTwoParts(place);
    if (form == PlaceTownAndState) place = TownAndRegion(place);
    if (form == PlaceTown) place.resize(std::min(place.size(), place.find(u',')));
    if (form == PlaceAbbreviated || form == PlaceShortest || form == PlaceTownAndState)
        place = Abbreviate(place, may_end_in_state);
    return place;
}

bool Loc2aprx_IsUnitedStates(std::u16string_view country) {
    return !MatchCountry(String_Convert(country, CharUpper)).words.empty();
}

std::u16string Loc2aprx_StateAbbrev(std::u16string_view state) {
    const std::u16string capitals = String_Convert(state, CharUpper);
    for (const Abbreviation& row : NamedStates())
        if (capitals == row.words || capitals == row.short_form) return std::u16string(row.short_form);
    return {};
}
