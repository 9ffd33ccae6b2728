/*
 * Draws one cell of a table: a person's name or the date of a fact, as the field code asks;
 * marriages have dates only. The public functions choose the text and hand it to DrawCell, which
 * clips it to the cell. For record number 0, or a field of another type, nothing is drawn and the
 * cell stays as it was.
 */
#include "viewkit/field_cell.h"

#include "model/fields.h"
#include "model/individual.h"
#include "model/marriage.h"
#include "viewkit/date_cell.h"

namespace {

void DrawCell(Device device, const Rect& cell, std::u16string_view text) {
    DC_ExtTextOutClipWithEllipsis(device, cell.left, cell.top, ETO_CLIPPED, cell, text);
}

std::u16string NameText(const FamilyFile& file, RecordNo n, FIELDCODE field, const CellFormat& cell) {
    // Needed for each of the three fields: for IND_AKA it is the whole text, and to the other two
    // it may lend its nickname.
    const NameValue aka = Ind_GetName(file, n, IND_AKA);
    if (field == IND_AKA) return Name_Format(aka, cell.name_style);
    return Name_Format(field == IND_SPOUSE ? Name_MarriedName(file, n) : Ind_GetName(file, n),
                       {.style = cell.name_style,
                        .nickname = cell.aka_in_name ? Name_Nickname(aka) : u"",
                        .placeholder = true});
}

}  // namespace

void FieldCell_Draw(const FamilyFile& file, RecordNo individual, FIELDCODE field, Device device,
                    const Rect& cell, const CellFormat& format) {
    if (!individual) return;
    if (field == IND_NAME || field == IND_SPOUSE || field == IND_AKA)
        DrawCell(device, cell, NameText(file, individual, field, format));
    else if (Field_GetType(field) == FieldType::Date)
        DrawCell(device, cell,
                 DateCell_Text(device, file, Ind_GetFactDate(file, individual, field), cell.width()));
}

void MrgCell_Draw(const FamilyFile& file, RecordNo marriage, FIELDCODE field, Device device,
                  const Rect& cell) {
    if (marriage && Field_GetType(field) == FieldType::Date)
        DrawCell(device, cell,
                 DateCell_Text(device, file, Mrg_GetFactDate(file, marriage, field), cell.width()));
}
