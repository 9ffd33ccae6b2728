#pragma once
// Regions are the coarse places of the archives' name indexes, one byte each: 0 is unknown, 1 to 54 are the
// states and territories of the United States, the others countries and parts of the world.

#include <string>
#include <string_view>

inline constexpr int kRegionCount = 131, kLastAmericanRegion = 54;

std::u16string Region_Text(int region);  // "IL", "Germany"; that of 0 for a number that is none

// The region that a place text seems to lie in, by a list of telling words: "Detroit, Mich.", "Calgary",
// "IN". It asks less of the text than the place search does, and answers less.
int Loc2aprx_PlaceCode(std::u16string_view place);
