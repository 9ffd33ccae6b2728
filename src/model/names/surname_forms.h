#pragma once
// "Kowalska" is the name of Kowalski's daughter.

#include <string>
#include <string_view>
#include <vector>

#include "model/names/name_value.h"

// The surname itself first, then what men and women of that family may be called in its language. Most of
// them are nobody's name: "Martin" has "Martina".
std::vector<std::u16string> Surname_Forms(std::u16string_view surname);
// Whatever their capitals and accents.
bool Surname_IsFormOf(std::u16string_view surname, std::u16string_view other);
// May their child be called so? A form of his surname; "Hansen" and "Hansdatter", if he is Hans; "Cano
// Medina" of Juan Cano Pérez and Ana Medina Gil.
bool Surname_IsOfChild(std::u16string_view surname, const NameValue& father, const NameValue& mother);
