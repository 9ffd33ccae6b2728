#pragma once
// The order of the custom report: by one of its columns, then by another. Kept under Opt::CustomSort.

#include <array>

#include "storage/family_file.h"
#include "storage/records/field_code.h"

struct CustomSortKey {
    FIELDCODE code = FIELDCODE_NONE;  // none: this key doesn't count
    bool ascending = true;
    bool operator==(const CustomSortKey&) const = default;
};
using CustomSort = std::array<CustomSortKey, 2>;

CustomSort Style_GetCustomSort(const FamilyFile& file, RecordNo style);  // by name until another is set
void Style_SetCustomSort(FamilyFile& file, RecordNo style, const CustomSort& sort);
