#pragma once
// A fact of a family file has one text. Where it says what there was and where, a semicolon stands between
// the two: "Teacher; Lincoln School". GEDCOM has a line for each.

#include <string>
#include <string_view>

struct GedFactText {
    std::u16string what, where;
};
std::u16string Ged_JoinFactText(const GedFactText& parts);
GedFactText Ged_SplitFactText(std::u16string_view text);  // without a semicolon, all of it is what there was
// Whether the text names a place that is known, and nothing behind it.
bool Ged_NamesPlace(std::u16string_view text);
