#pragma once
// What a family file calls its fields in place of the standard labels. The preferences keep the texts, the
// fact labels those of facts; here is decided which of the two a field's label goes to. The caller begins an
// undoable action.

#include <string>
#include <string_view>

#include "storage/family_file.h"
#include "storage/records/field_code.h"

// The label of the fact whose date the field is; empty for every other field.
std::u16string Pref_GetFieldLabel(const FamilyFile& file, FIELDCODE field);
// The standard label takes the user's own away. Facts keep their names while the LDS layout is on, and a
// field that can have no label of its own is passed over.
void DBPrefsSetLabelText(FamilyFile& file, FIELDCODE field, std::u16string_view text);
// Switching it on gives husband, wife, marriage and married their LDS labels, unless the user has labelled
// them.
void DBPrefsSetLdsLayout(FamilyFile& file, bool on);
