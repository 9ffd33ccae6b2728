#pragma once
// The individuals' entries in the orders by name and by birth date, one for the name and one for the
// alternate name. The orders compare by what the records hold at that moment: take somebody out before his
// name or birth date changes.

#include "storage/family_file.h"

void Index_Enter(FamilyFile& file, RecordNo individual);
void Index_Leave(FamilyFile& file, RecordNo individual);
RecordNo Index_First(const FamilyFile& file);  // the first by name; 0 when there is nobody

template <class Change>
void Index_Around(FamilyFile& file, RecordNo individual, Change change) {
    Index_Leave(file, individual);
    change();
    Index_Enter(file, individual);
}
