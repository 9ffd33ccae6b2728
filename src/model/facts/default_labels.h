#pragma once
// The fact labels that a new family file begins with, and a file from before there were any.

#include <string>
#include <vector>

#include "model/facts/fact_codes.h"
#include "storage/family_file.h"

struct DefaultLabel {
    std::u16string name;  // at most 25 characters
    bool marriage = false;
    FactNo number = FactNone;  // none: the next free one
    bool may_rename = false;
    bool foreign = false;  // a fact that only the program's own country knows: not listed elsewhere
};

// In the order in which they are numbered. Names that an older file gave its facts come first and are kept.
std::vector<DefaultLabel> FactLabel_GetDefaults(const FamilyFile& file);
