#pragma once
// Which place of the location database a typed text means: "Springfield, Sangamon, Illinois, USA",
// "St. Louis, Missouri". Words that fit nowhere are passed over, so "Smallville, Kansas" is Kansas. A
// place outside of a region that the text names isn't meant, so "Wellington, Somerset, England" is Somerset.
// The name of a town or county alone is not enough.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "search/location/locdb.h"
#include "search/names/match_text.h"

struct PlaceResult {
    std::vector<LocNode> places;  // none, the one, or several to choose from
    int names = 0;                // how many names of the text agree on it
    bool unknown = false;         // the text is empty or "?": there is nothing to find

    LocNode One() const { return places.size() == 1 ? places[0] : 0; }
};

namespace PlaceSearch {
// What stands behind the last "/" decides first: that is where a user's choice among several is noted. With
// `fold`, the text is first made capitals as the name indexes have it, so that its case doesn't count.
PlaceResult Find(std::u16string_view text, std::optional<FoldTable> fold = {});
}  // namespace PlaceSearch

// Stands between the place of a fact and its other words, where an import has put them together: a comma, and
// a blank that doesn't break. People's own commas have another blank.
inline constexpr std::u16string_view BehindPlace = u",\u00A0";

// The text without the words that only name its place: "Old Stone Church" of "Old Stone Church, Springfield,
// Illinois", "Weaver" of "Lowell, Massachusetts, Weaver".
std::u16string LocDb_TrimPlace(std::u16string_view text);
