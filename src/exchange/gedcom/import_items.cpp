/*
 * Pairs each kind of item met in a GEDCOM file with a field of the family file and turns the pairs
 * into the map that the import goes by. The constructor proposes a target for each item, SetTarget
 * changes it, and Finish makes the facts still wanted. A field found by name is proposed only if
 * no other item has it.
 */
#include "exchange/gedcom/import_items.h"

#include <algorithm>

#include "model/fact_labels.h"
#include "model/field_lists.h"
#include "platform/base/texts.h"

namespace {

constexpr int TextNewFact = 2784;

// Fields that aren't facts have one tag each.
constexpr GedFieldTag kFields[] = {
    {IND_REF_NUM, GedIndRefNum}, {FGS_NOTES_IND, GedIndNote}, {IND_AKA, GedALIA},
    {IND_TITLE, GedTITL},        {FGS_ADDRESS, GedADDR},      {IND_PHONE, GedPHON},
    {IND_MEDICAL, GedMedical},   {MRG_REF_NUM, GedMrgRefNum}, {FGS_NOTES_MRG, GedMrgNote},
};

// FIELDCODE_NONE means that the tag has no such field and may become a fact.
FIELDCODE OwnField(GedTag tag) {
    const auto own = std::ranges::find(kFields, tag, &GedFieldTag::tag);
    return own == std::end(kFields) ? FIELDCODE_NONE : own->field;
}

// A tag that persons and families share counts as a person's.
bool IsOfMarriage(GedTag tag) { return Ged_IsMrgFactTag(tag) && !Ged_IsIndFactTag(tag); }

}  // namespace

GedItems::GedItems(FamilyFile& file, const GedImporter& import) : file_(file), import_(import) {
    // The targets that can't be chosen are filled in first, for all items. Otherwise the search by
    // name below could give one of their fields to another item.
    for (GedTag tag = import.Tags().NextPresent(GedUnknown, false); tag;
         tag = import.Tags().NextPresent(tag, false))
        items_.push_back({tag, Ged_IsFixedFactTag(tag) ? Ged_TagToField(tag) : OwnField(tag)});
    for (std::size_t i = 0; i < items_.size(); ++i) {
        if (items_[i].target) continue;
        const FIELDCODE named = IsOfMarriage(items_[i].tag) ? Field_MrgFactByLabel(file, NameOf(i), FactDate)
                                                            : Field_IndFactByLabel(file, NameOf(i), FactDate);
        // Of two items with the same label the first gets the field, and the second starts as a
        // new fact.
        const bool taken = std::ranges::find(items_, named, &Item::target) != items_.end();
        items_[i].target = named && !taken ? named : NewFact;
    }
}

std::u16string GedItems::NameOf(std::size_t item) const { return import_.FactNameOf(items_[item].tag); }

std::u16string GedItems::TargetName(std::size_t item, FIELDCODE target) const {
    if (target == NewFact) return Text_Format(String_Load(TextNewFact), {NameOf(item)});
    return target ? Field_GetCaption(&file_, target, Caption::Name) : std::u16string();
}

bool GedItems::IsFixed(std::size_t item) const { return Ged_IsFixedFactTag(items_[item].tag); }
bool GedItems::CanBeFact(std::size_t item) const { return !IsFixed(item) && !OwnField(items_[item].tag); }

std::vector<FIELDCODE> GedItems::FreeTargets(std::size_t item) const {
    const GedTag tag = items_[item].tag;
    // An item with a fixed place has just this one choice.
    if (!CanBeFact(item)) return {IsFixed(item) ? items_[item].target : OwnField(tag)};
    const bool marriage = IsOfMarriage(tag);
    std::vector<FIELDCODE> targets{NewFact};
    std::vector<FIELDCODE> standard;  // but birth, death and how a marriage began and ended
    for (FIELDCODE fact = marriage ? MRG_DATE_2 : IND_DATE_2; fact <= (marriage ? MRG_DATE_2 : IND_DATE_14);
         ++fact)
        if (Field_IsFactDefined(file_, fact)) standard.push_back(fact);
    for (const FIELDCODE fact : Field_BuildFactList(file_, {!marriage, marriage}, standard)) {
        // A field held by this very item stays on offer, or its present choice would be missing
        // from the list.
        const auto taken = std::ranges::find(items_, fact, &Item::target);
        if (taken == items_.end() || taken == items_.begin() + static_cast<std::ptrdiff_t>(item))
            targets.push_back(fact);
    }
    return targets;
}

FIELDCODE GedItems::FactNamed(std::size_t item, std::u16string_view name) {
    return IsOfMarriage(items_[item].tag) ? Field_MrgFactByName(file_, name)
                                          : Field_IndFactByName(file_, name);
}

// Only here are new facts made, so giving up before leaves the family file's facts as they were.
GedFactMap GedItems::Finish() {
    GedFactMap map;
    for (std::size_t i = 0; i < items_.size(); ++i) {
        Item& item = items_[i];
        // The code replaces NewFact in the item, so a second call finds it settled. An item with
        // target 0 gets no entry in the map, and the import then leaves it out.
        if (item.target == NewFact) item.target = FactNamed(i, NameOf(i));
        if (item.target) map.Add(item.target, item.tag);
    }
    return map;
}
