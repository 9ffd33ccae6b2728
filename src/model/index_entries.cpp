/*
 * Keeps no order: entering and leaving do nothing, and the first is 0.
 */
#include "model/index_entries.h"

void Index_Enter(FamilyFile&, RecordNo) {}
void Index_Leave(FamilyFile&, RecordNo) {}
RecordNo Index_First(const FamilyFile&) { return 0; }
