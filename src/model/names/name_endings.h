#pragma once
// Words that end a name: "Jr.", "Ph.D.", "III", "2nd". The titles among them stand in
// resources/data/titles.txt.

#include <string_view>

// Of a single word, or of a phrase such as "Master of Arts". Only letters and digits count, and not their
// case.
bool Name_IsEnding(std::u16string_view text);
bool Name_IsGeneration(std::u16string_view word);  // without X, and neither Iv nor Vi: Xi and Vi are surnames
bool Name_IsJunior(std::u16string_view word);      // "Jr.", "sr"
