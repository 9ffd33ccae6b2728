#include "viewkit/controls/field_cell.h"

#include "model/fields/fields.h"
#include "model/kin/family_links.h"
#include "model/names/record_names.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "storage/file/streams.h"
#include "viewkit/controls/date_cell.h"

namespace {

void DrawCell(Device device, const Rect& cell, std::u16string_view text) {
    DC_ExtTextOutClipWithEllipsis(device, cell.left, cell.top, ETO_CLIPPED, cell, text);
}

std::u16string NameText(const FamilyFile& file, RecordNo n, FIELDCODE field, const CellFormat& cell) {
    if (field == IND_AKA) return Name_Format(Ind_GetName(file, n, IND_AKA), cell.name_style);
    return Rec_CoupleName(file, Rec_GetPrefMarriage(file, n), n,
                          {.style = cell.name_style,
                           .aka = cell.aka_in_name ? AkaUse::Within : AkaUse::None,
                           .married = field == IND_SPOUSE,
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
                 DateCell_Text(device, file,
                               Db_ReadDamaged([&] { return Ind_GetFactDate(file, individual, field); }),
                               cell.width()));
}

void MrgCell_Draw(const FamilyFile& file, RecordNo marriage, FIELDCODE field, Device device,
                  const Rect& cell) {
    if (marriage && Field_GetType(field) == FieldType::Date)
        DrawCell(device, cell,
                 DateCell_Text(device, file, Mrg_GetFactDate(file, marriage, field), cell.width()));
}
