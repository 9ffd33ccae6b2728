#pragma once
// A fact of a family file has one text. Where it says where it was and what there was, the place comes first:
// "Lowell, Massachusetts, Weaver". GEDCOM has a line for each.
//
// Places have commas, too. So the one that an import puts between the two is followed by a blank that doesn't
// break, which looks the same. People who type both write "Teacher; Lincoln School".

#include <string>
#include <string_view>

struct GedFactText {
    std::u16string what, where;
};
std::u16string Ged_JoinFactText(const GedFactText& parts);
GedFactText Ged_SplitFactText(std::u16string_view text);  // as it was joined; else all is what there was
// At the last semicolon: what follows may be a place.
GedFactText Ged_SplitTypedText(std::u16string_view text);
// Whether the text names a place that is known, and nothing behind it.
bool Ged_NamesPlace(std::u16string_view text);
