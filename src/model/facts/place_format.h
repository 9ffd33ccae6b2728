#pragma once
// Places, shortened for narrow boxes and columns.

#include <string>

// Each is shorter than the one before, as a rule.
enum PlaceForm {
    PlaceFull,         // Springfield, Sangamon County, Illinois, United States
    PlaceAbbreviated,  // Springfield, Sangamon Co., IL, USA
    PlaceLastParts,    // Illinois, United States
    PlaceShortest,     // IL, USA
};
std::u16string Place_Format(std::u16string place, PlaceForm form);
