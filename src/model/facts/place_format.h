#pragma once
// Places, shortened for narrow boxes and columns.

#include <string>
#include <string_view>

enum PlaceForm {
    PlaceFull,          // Springfield, Sangamon County, Illinois, United States
    PlaceAbbreviated,   // Springfield, Sangamon Co., IL, USA
    PlaceLastParts,     // Illinois, United States
    PlaceShortest,      // IL, USA
    PlaceTownAndState,  // Springfield, IL
    PlaceTown,          // Springfield
};
// Of a text that ends with a city or a country, the last part is never taken for a state.
std::u16string Loc2aprx_ShortenPlace(std::u16string place, PlaceForm form, bool may_end_in_state = true);

bool Loc2aprx_IsUnitedStates(std::u16string_view country);  // "USA", "United States"
// "IL" for "Illinois", "ILLINOIS" and "il"; empty for what is no state or territory of the United States.
std::u16string Loc2aprx_StateAbbrev(std::u16string_view state);
