#pragma once
// A made-up family that is shaped like real ones, for measurements: the villages are small, so cousins marry
// and nearly everybody is related; two of five people have no dates; 550 people share a surname; there are
// long notes and many sources. The same number of people is always the same family.

#include <string>

std::string LifelikeFamily(int people);  // a GEDCOM file
