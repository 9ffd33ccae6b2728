/*
 * Pairs the facts of a file with the places of the old formats and keeps the pairing in the
 * permanent export style. The constructor lists the facts first and then fills in targets from the
 * style, or from the facts' own codes if the style names none of them. Store writes the same lines
 * back, so the next construction finds the choice again. PlaceOf ties a style line to its place
 * for both directions, and for the targets on offer.
 */
#include "exchange/items/old_format_items.h"

#include <algorithm>

#include "exchange/gedcom/tags.h"
#include "model/fields/fields.h"
#include "platform/base/resources/texts.h"
#include "storage/styles/style.h"
#include "texts/exchange.h"
#include "texts/shared.h"

namespace {

// The places stand in the style's lines 1 to 15: IND_DATE_2 to 14, MRG_DATE_1 and 2.
constexpr StyleKey individual_places = IND_DATE_14 - IND_DATE_2 + 1, places = individual_places + 2;
constexpr FIELDCODE PlaceOf(StyleKey line) {
    return static_cast<FIELDCODE>(line <= individual_places ? IND_DATE_2 + line - 1
                                                            : MRG_DATE_0 + line - individual_places);
}

bool IsOfMarriage(const ItemMap::Item& item) { return Field_GetClass(item.source) == FieldClass::Marriage; }

}  // namespace

OldFormatItems::OldFormatItems(const FamilyFile& file) : file_(file) {
    for (const bool marriage : {false, true})
        for (const FIELDCODE fact : FurtherFacts(file, marriage))
            if (Field_BaseField(fact) != MRG_DATE_1) items_.push_back({fact, FIELDCODE_NONE});
    const RecordNo style = Style_GetPermanent(file, PermVkwExport);
    for (StyleKey line = 1; line <= places; ++line) {
        const auto fact = static_cast<FIELDCODE>(Style_GetValue(file, style, Opt::Field | line));
        // A line whose fact isn't in the list is passed over. If two lines name the same fact, the
        // later one wins.
        if (const auto item = std::ranges::find(items_, fact, &Item::source); item != items_.end())
            item->target = PlaceOf(line);
    }
    // One target is enough to show that a choice was stored; the defaults below must not mix with
    // it.
    if (std::ranges::any_of(items_, &Item::target)) return;
    for (Item& item : items_)
        if (!Field_IsCustomFact(item.source)) item.target = item.source;
}

void OldFormatItems::Store(FamilyFile& file) const {
    for (StyleKey line = 1; line <= places; ++line) {
        // The search goes from place to fact, so each line is written: a place that nobody has
        // gets 0, which wipes out an earlier choice.
        const auto item = std::ranges::find(items_, PlaceOf(line), &Item::target);
        Style_SetValue(file, Style_GetPermanent(file, PermVkwExport), Opt::Field | line,
                       item == items_.end() ? 0 : static_cast<std::uint32_t>(item->source));
    }
}

ItemMap::Words OldFormatItems::GetWords() const {
    return {Text::ItemsInCopyTitle, Text::Sources, Text::Targets, 17321000, 17250000};
}

std::u16string OldFormatItems::NameOf(std::size_t item) const {
    std::u16string name = Field_GetLabel(&file_, items_[item].source);
    if (IsOfMarriage(items_[item]) && Field_IndFactByLabel(file_, name, FactDate))
        name += u" " + String_Load(Text::MarriageFactSuffix);  // people have a fact of that name, too
    return name;
}

std::u16string OldFormatItems::TargetName(std::size_t, FIELDCODE target) const {
    // IND_DATE_2 is the first place and IND_DATE_5 the one at distance 3, so they take GedFact1
    // and GedFact1 + 3.
    const int place = target == MRG_DATE_2 ? 0 : target - IND_DATE_2;  // a marriage has only one
    return Ged_TagFactName(GedFact1 + place);
}

std::vector<FIELDCODE> OldFormatItems::Targets(std::size_t item) const {
    if (IsOfMarriage(items_[item])) return {MRG_DATE_2};
    std::vector<FIELDCODE> targets;
    for (StyleKey line = 1; line <= individual_places; ++line) targets.push_back(PlaceOf(line));
    return targets;
}
