#pragma once
// Find Error, the same dialog right after something doubtful was typed, and the options of the report.

#include "model/people/record_ref.h"
#include "storage/records/field_code.h"
#include "viewkit/view/view_state.h"

void DataErr_RunFindErrors(AppState& app);

// After a field was stored: names, and the dates of birth, death, burial and marriage are checked, as far as
// the file's preferences allow. True when the dialog was shown: any of the family's names and dates may be
// others now.
bool DataErr_CheckEntry(Window owner, FamilyFile& file, RecordRef record, FIELDCODE field,
                        int occurrence = 0);

bool DataErrRpt_RunOptions(ViewState& view);
