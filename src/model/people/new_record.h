#pragma once
// What the record of a person or marriage begins with, written over zeros. Those aren't empty: they tell of a
// death, or of a marriage that was annulled.

#include <cstdint>

void Ind_Initialise(std::uint8_t* record);
void Mrg_Initialise(std::uint8_t* record);
