#pragma once
// What the relationship calculator says about two people.

#include <string>

#include "storage/family_file.h"

// Somebody near, to begin with: the spouse, a parent, the oldest child or sibling, else the individual
// himself.
RecordNo RelCalc_SecondPerson(const FamilyFile& file, RecordNo individual, RecordNo marriage);

struct RelationshipTexts {
    std::u16string sentence;      // what the first is to the second
    std::u16string degrees = {};  // of blood relatives
    RecordNo common = 0;          // the nearest common ancestor, unless it is one of the two
};
// Shows the progress box; clears the work marks.
RelationshipTexts RelCalc_Compute(FamilyFile& file, RecordNo first, RecordNo second);
