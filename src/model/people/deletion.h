#pragma once
// Whoever shows or remembers individuals and marriages lets go of them when they are deleted.

#include "model/people/record_ref.h"
#include "storage/family_file.h"

// Called after each deletion; the file's current individual and marriage are others by then. Modules add
// themselves at start-up.
void Rec_AddDeletionListener(void (*gone)(FamilyFile&, RecordRef));

// Ind_Delete and Mrg_Delete call it.
void Rec_TellDeletion(FamilyFile& file, RecordRef record);
