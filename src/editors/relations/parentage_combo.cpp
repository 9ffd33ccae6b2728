/*
 * Fills, selects and reads a combo box whose rows carry the parentage value as data, so callers
 * deal in values and never depend on the order of the rows.
 */
#include "editors/relations/parentage_combo.h"

#include "model/fields/field_values.h"
#include "model/kin/family_links.h"
#include "platform/ui/controls/controls.h"

void Parentage_Fill(Window combo, bool with_natural) {
    for (const int parentage : {1, 2, 3, 0, 4, 5, 6})
        if (parentage != ParentageNatural || with_natural)
            Combo_Add(combo, FldValue_Text(ValueTable::Parentage, parentage), parentage);
}

void Parentage_Select(Window combo, int parentage) {
    // Without a match the search ends at -1, which clears the selection.
    int row = Combo_Count(combo) - 1;
    while (row >= 0 && Combo_GetData(combo, row) != parentage) --row;
    Combo_SetSel(combo, row);
}

std::uint8_t Parentage_Get(Window combo, int without_one) {
    const int row = Combo_GetSel(combo);
    return static_cast<std::uint8_t>(row < 0 ? without_one : Combo_GetData(combo, row));
}
