#include "exchange/gedcom/fact_map.h"

#include <algorithm>

#include "storage/style.h"

namespace {

constexpr StyleKey max_pairs = 200;

// The two sides of a pair stand in Field and MapTo, the target first: an import goes to fields, an export to
// tags.
RecordNo StyleOf(const FamilyFile& file, GedDirection direction) {
    return Style_GetPermanent(file, direction == GedDirection::Import ? PermGedcomImport : PermGedcomExport);
}

}  // namespace

GedFactMap::GedFactMap(const FamilyFile& file, GedDirection direction) {
    const RecordNo style = StyleOf(file, direction);
    for (StyleKey line = 1; line <= max_pairs; ++line) {
        const int to = static_cast<int>(Style_GetValue(file, style, Opt::Field | line));
        const int from = static_cast<int>(Style_GetValue(file, style, Opt::MapTo | line));
        if (!to && !from) break;
        const GedFieldTag pair =
            direction == GedDirection::Import ? GedFieldTag{to, from} : GedFieldTag{from, to};
        if (pair.tag > 0 && pair.tag < GedTagEnd) pairs_.push_back(pair);
    }
}

void GedFactMap::Store(FamilyFile& file, GedDirection direction) const {
    const RecordNo style = StyleOf(file, direction);
    for (StyleKey line = 1; line <= max_pairs; ++line) {
        const GedFieldTag pair = line <= pairs_.size() ? pairs_[line - 1] : GedFieldTag{0, 0};
        const bool import = direction == GedDirection::Import;
        if (line > pairs_.size() && !Style_GetValue(file, style, Opt::Field | line)) break;
        Style_SetValue(file, style, Opt::Field | line,
                       static_cast<std::uint32_t>(import ? pair.field : pair.tag));
        Style_SetValue(file, style, Opt::MapTo | line,
                       static_cast<std::uint32_t>(import ? pair.tag : pair.field));
    }
}

FIELDCODE GedFactMap::FieldOf(GedTag tag) const {
    const auto found = std::ranges::find(pairs_, tag, &GedFieldTag::tag);
    return found == pairs_.end() ? FIELDCODE_NONE : found->field;
}

bool GedFactMap::Has(FIELDCODE field) const {
    return std::ranges::find(pairs_, field, &GedFieldTag::field) != pairs_.end();
}
