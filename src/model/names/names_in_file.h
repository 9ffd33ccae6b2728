#pragma once
// Whether a word that somebody types is a name in the open file.

#include <string_view>

#include "storage/family_file.h"

// Anybody's surname, whatever its capitals and accents.
bool Name_IsSurnameOf(const FamilyFile& file, std::u16string_view surname);
