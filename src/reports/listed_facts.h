#pragma once
// The facts that a person or a marriage has, as reports list them.

#include "model/fields/field_lists.h"

// Field_ListFacts in the order of their captions.
std::vector<FactTally> Facts_ByCaption(const FamilyFile& file, RecordRef record);
