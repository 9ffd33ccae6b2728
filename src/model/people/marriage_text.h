#pragma once
// Sets a marriage's fields from lines of plain text. This is for a viewer of the bare records, a tool of those
// who maintain family files; the program's own menus have none. What people type goes through field_text.h,
// which understands their words and asks about what it doesn't.

#include <string_view>

#include "storage/family_file.h"
#include "storage/records/field_code.h"

// Lists are numbers with "|" between them. People: up to the first 0, or number that nobody has; only this
// side of the link changes. Attachments: all of them, zeros included. Kinds are the letters D U M F P S O R,
// statuses A X D N O ? S U P. A date that can't be read becomes the empty date. Other fields stay as they
// are.
void Mrg_SetFieldFromText(FamilyFile& file, RecordNo marriage, FIELDCODE field, std::u16string_view text);
