#pragma once
// Words that end a name: "Jr.", "Ph.D.", "III", "2nd", "d. Ä.". They stand in resources/data/titles.txt and
// name_endings.txt.

#include <string_view>

// Of what stands behind a comma: a single word, or a phrase such as "Master of Arts".
bool Name_IsEnding(std::u16string_view text);
// The same without a comma: never a name, as "MA" and "Neto" may be. A numeral may have one before it.
bool Name_IsNeverAName(std::u16string_view text);
bool Name_IsJunior(std::u16string_view word);      // or senior: "Jr.", "SR", but "J.R." are initials
bool Name_IsGeneration(std::u16string_view word);  // without X, and neither Iv nor Vi: Xi and Vi are surnames
