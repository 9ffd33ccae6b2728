#pragma once
// Orders the rows of reports and scrapbooks by the fields that the user chose.

#include <cstddef>
#include <span>
#include <vector>

#include "model/fields/fields.h"
#include "model/names/name_format.h"
#include "storage/family_file.h"
#include "storage/records/field_code.h"

struct SortKey {
    FIELDCODE code = FIELDCODE_NONE;
    bool ascending = true;
    int name_style = NameSurnameFirst;  // names compare as they would read in it
    bool married_name = false;          // a woman counts by the name of her marriage
    bool exact_text = false;            // capitals count
};

// The positions of the rows in their new order. The first key counts most; rows that are equal in all keep
// their order. Whoever has nothing to be sorted by comes first, and last in a descending order. `progress`
// shows the progress box, where the user may stop it all (ErrorCancelled).
std::vector<std::size_t> RecSort_Sort(const FamilyFile& file, std::span<const FieldRow> rows,
                                      std::span<const SortKey> keys, bool progress = false);
