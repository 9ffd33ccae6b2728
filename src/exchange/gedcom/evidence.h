#pragma once
// How good a source is for a fact. GEDCOM says it in a figure from 0 to 3; a citation has words for it behind
// its text: "Born on a Tuesday [primary evidence]".

#include <string>
#include <string_view>

std::u16string Ged_EvidenceWords(std::u16string_view figure);
// Takes them from the text's end -> the figure, empty for none.
std::u16string Ged_TakeEvidence(std::u16string& text);
