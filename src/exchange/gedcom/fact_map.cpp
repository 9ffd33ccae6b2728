/*
 * Keeps pairs of field and tag, and stores them in a permanent style of the family file, one list
 * for each origin. The constructor reads back what Store wrote, line by line, and ForFile makes a
 * copy whose fact numbers fit another file.
 */
#include "exchange/gedcom/fact_map.h"

#include <algorithm>

#include "model/facts/fact_labels.h"
#include "model/fields/fields.h"
#include "storage/styles/style.h"

namespace {

// A pair stands in a line of Field and the same line of MapTo. Zeros end the list.
constexpr StyleKey max_pairs = 200;

}  // namespace

RecordNo Ged_StyleOf(const FamilyFile& file, GedOrigin origin) {
    return Style_GetPermanent(file, origin == GedOrigin::File ? PermGedcomImport : PermKinseekCopy);
}

GedFactMap::GedFactMap(const FamilyFile& file, GedOrigin origin) {
    const RecordNo style = Ged_StyleOf(file, origin);
    for (StyleKey line = 1; line <= max_pairs; ++line) {
        const auto field = static_cast<FIELDCODE>(Style_GetValue(file, style, Opt::Field | line));
        if (!field) break;
        Add(field, static_cast<GedTag>(Style_GetValue(file, style, Opt::MapTo | line)));
    }
}

void GedFactMap::Store(FamilyFile& file, GedOrigin origin) const {
    const RecordNo style = Ged_StyleOf(file, origin);
    for (StyleKey line = 1; line <= pairs_.size() + 1; ++line) {
        const GedFieldTag pair = line <= pairs_.size() ? pairs_[line - 1] : GedFieldTag{0, 0};
        Style_SetValue(file, style, Opt::Field | line, static_cast<std::uint32_t>(pair.field));
        Style_SetValue(file, style, Opt::MapTo | line, static_cast<std::uint32_t>(pair.tag));
    }
}

GedFactMap GedFactMap::ForFile(const FamilyFile& from, FamilyFile& to) const {
    GedFactMap map = *this;
    // Only fact fields are translated, by their label; other codes stay as they are.
    for (GedFieldTag& pair : map.pairs_)
        if (Field_IsFactField(pair.field))
            pair.field = Fact_FieldCode(FactLabel_MapToFile(from, Fact_Number(pair.field), to), FactDate);
    return map;
}

FIELDCODE GedFactMap::FieldOf(GedTag tag) const {
    // When a tag stands in two pairs, the first one wins.
    const auto found = std::ranges::find(pairs_, tag, &GedFieldTag::tag);
    return found == pairs_.end() ? FIELDCODE_NONE : found->field;
}
