#pragma once
// Moves what was appended from one field into another, or leaves it out, as the user chose.

#include <vector>

#include "model/fields/field_ops.h"

struct FieldMapping {
    FIELDCODE source = FIELDCODE_NONE;
    FIELDCODE target = FIELDCODE_NONE;  // none: it is left out
};
// Afterwards each source's value stands in its target, a fact with its text and citations. Name, sex, birth,
// death and marriage stay where they are.
FieldOpScript ImpMap_BuildScript(std::vector<FieldMapping> map);

// Carries out the map of the style PermVkwImport on the people from `first_appended` on, and on the marriages
// that have one of them as a member. Shows the progress box. For an append whose items are chosen before it
// and sorted after it: none does so yet, since GEDCOM's choices are carried out while it is read.
void ImpMap_ApplyFieldMap(FamilyFile& file, RecordNo first_appended);
