#pragma once
// Rules about what stands in the given names and belongs elsewhere. Both always correct.

#include <string>

// "Ludwig van" and "Beethoven" become "Ludwig" and "van Beethoven". A surname that begins with a comma
// changes places with the given names first. True when a particle moved.
bool Match_MoveParticles(std::u16string& given, std::u16string& surname);

// Cuts what stands in round brackets off the end of the given names, and answers it: "(Jack) (twin)".
std::u16string Match_CutBracketedEndings(std::u16string& given);
