#pragma once
// What files say of the language that they are written in.

#include <array>
#include <string>
#include <string_view>
#include <vector>

// "Polish", "polski", "pl" or "pl-PL" -> "pl"; empty for a word that names none.
std::string Language_Find(std::u16string_view name);

// What each month is called, in lower case and without accents: also its short form, and the one that stands
// behind a day.
using MonthNames = std::array<std::vector<std::u16string>, 12>;
MonthNames Language_Months(const std::string& language);

// As those are written: "März" -> "marz".
std::u16string Language_PlainWord(std::u16string_view word);
