#include "model/facts/own_labels.h"

#include "model/facts/fact_labels.h"
#include "model/fields/fields.h"
#include "storage/file/preferences.h"

namespace {

// Also those in which older files named their facts.
int SlotOf(FIELDCODE field) {
    for (int slot = 0; slot < PrefLabelCount; ++slot)
        if (Pref_LabelSlotField(slot) == field) return slot;
    return Pref_FieldLabelSlot(field);
}

bool IsStandard(const FamilyFile& file, FIELDCODE field, std::u16string_view text) {
    const std::u16string standard = Field_GetName(field, Caption::Label),
                         lds = Field_GetName(field, Caption::Lds);
    // An empty slot would show the LDS label then.
    if (DBPrefsIsLdsLayout(&file) && !lds.empty() && lds != standard) return false;
    return text == standard;
}

}  // namespace

std::u16string Pref_GetFieldLabel(const FamilyFile& file, FIELDCODE field) {
    const FactNo fact = Fact_Number(field);
    const bool is_date = fact != FactNone && Field_FactPart(field, FactDate) == field;
    return is_date ? FactLabel_GetText(file, fact) : std::u16string();
}

void DBPrefsSetLabelText(FamilyFile& file, FIELDCODE field, std::u16string_view text) {
    if (!Pref_GetFieldLabel(file, field).empty()) {
        if (!DBPrefsIsLdsLayout(&file)) FactLabel_SetText(file, Fact_Number(field), text);
    } else if (const int slot = SlotOf(field); slot != -1) {
        DBPrefsSetLabelSlot(file, slot, IsStandard(file, field, text) ? std::u16string_view() : text);
    }
}

void DBPrefsSetLdsLayout(FamilyFile& file, bool on) {
    DBPrefsSetLdsSwitch(file, on);
    if (!on) return;
    for (const FIELDCODE field : {MRG_HUSBAND, MRG_WIFE, GLB_MARRIAGE, GLB_MARRIED}) {
        const int slot = SlotOf(field);
        if (DBPrefsGetLabelSlot(file, slot).empty())
            DBPrefsSetLabelSlot(file, slot, Field_GetName(field, Caption::Lds));
    }
}
