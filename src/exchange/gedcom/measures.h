#pragma once
// Height and weight have no tag. They travel as events that name themselves, which every program can show:
// "1 EVEN 180 cm", "2 TYPE Height".

#include <string>
#include <string_view>
#include <vector>

#include "storage/family_file.h"

struct GedMeasure {
    std::u16string_view type;
    std::u16string value;
};
std::vector<GedMeasure> Ged_MeasuresOf(const FamilyFile& file, RecordNo individual);
// False, and nothing is changed, when it isn't written so or the person has that measure already.
bool Ged_ReadMeasure(FamilyFile& file, RecordNo individual, std::u16string_view type,
                     std::u16string_view value);
