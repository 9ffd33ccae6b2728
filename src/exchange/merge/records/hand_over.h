#pragma once

#include "model/people/record_ref.h"
#include "storage/family_file.h"

// Gives the survivor the place of an individual or marriage that is about to go: in groups, saved views,
// books, the settings of views and the user's own entry. Before the deletion, which makes them forget it.
void Merge_HandOver(FamilyFile& file, RecordRef gone, RecordNo survivor);
