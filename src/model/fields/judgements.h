#pragma once
// Whom a person was told apart from, and which errors were to be ignored, was said of one name and one pair
// of dates.

#include "model/fields/field_text.h"

// After that field has changed. Rec_SetFieldText does it by itself.
void Rec_ForgetJudgements(FamilyFile& file, RecordRef record, FIELDCODE code);
