#pragma once
// A name or a date in a cell of a list that draws its own rows: at the cell's top left, in the device's font
// and colour, ending in an ellipsis where it doesn't fit. Other fields, and record 0, draw nothing.

#include "model/names/name_format.h"
#include "platform/ui/drawing/device.h"
#include "storage/family_file.h"
#include "storage/records/field_code.h"

struct CellFormat {
    int name_style = NameSurnameFirst;
    bool aka_in_name = false;  // the other name behind the given name, in quotes
};
// IND_SPOUSE stands for the name that a woman has by her marriage. Dates are shortened first (date_cell.h).
void FieldCell_Draw(const FamilyFile& file, RecordNo individual, FIELDCODE field, Device device,
                    const Rect& cell, const CellFormat& format = {});
void MrgCell_Draw(const FamilyFile& file, RecordNo marriage, FIELDCODE field, Device device,
                  const Rect& cell);
