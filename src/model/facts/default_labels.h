#pragma once
// The fact labels that a new family file begins with, and a file from before there were any.

#include <vector>

#include "model/facts/fact_labels.h"

// With the numbers that they have in every new file. Names that an older file gave its facts come first and
// are kept.
std::vector<FactLabel> FactLabel_GetDefaults(const FamilyFile& file);
