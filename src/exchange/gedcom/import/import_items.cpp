/*
 * Decides which field of the family file each tag of an import goes to. GedItems pairs every
 * counted tag with a proposed target, offers the alternatives, and in Finish turns the choices
 * into a GedFactMap. Ged_BatchDefaultMapping builds and stores such a map without asking anybody,
 * giving the free fact places to the most frequent tags. Both rest on OwnField, which knows the
 * tags whose field isn't open to choice.
 */
#include "exchange/gedcom/import/import_items.h"

#include <algorithm>

#include "model/fields/fields.h"
#include "platform/base/resources/texts.h"
#include "storage/file/preferences.h"
#include "texts/exchange.h"

namespace {

constexpr ItemMap::Words kFileWords{Text::GedcomItemsTitle, Text::GedcomItemSources, Text::GedcomItemTargets,
                                    17290000, 17280000},
    kArchiveWords{Text::RecordItemsTitle, Text::RecordItemSources, Text::RecordItemTargets, 17320000,
                  17280000};

// Tags that have one field to go to.
constexpr GedFieldTag kFields[] = {
    {IND_REF_NUM, GedIndRefNum}, {FGS_NOTES_IND, GedIndNote}, {IND_AKA, GedALIA},
    {IND_TITLE, GedTITL},        {FGS_ADDRESS, GedADDR},      {IND_PHONE, GedPHON},
    {IND_MEDICAL, GedMedical},   {MRG_REF_NUM, GedMrgRefNum}, {FGS_NOTES_MRG, GedMrgNote},
    {IND_AKA, GedMarriedName},   {MRG_DATE_1, GedMrgFact1},   {FGS_NOTES_IND, GedASSO},
};

FIELDCODE OwnField(GedTag tag) {
    const auto own = std::ranges::find(kFields, tag, &GedFieldTag::tag);
    return own == std::end(kFields) ? Ged_TagToField(tag) : own->field;
}

// A tag that individuals can have as well counts as theirs.
bool IsOfMarriage(GedTag tag) { return Ged_IsMrgFactTag(tag) && !Ged_IsIndFactTag(tag); }

// The place of a fact that our own files number; 0 for other tags.
FIELDCODE NumberedPlace(GedTag tag) {
    // Counted from GedFact1, though the first two have tags of their own: GedFact3 gives
    // IND_DATE_2 + 2. The tags and the date fields must each stay in unbroken order.
    if (tag >= GedFact3 && tag <= GedFact13) return IND_DATE_2 + tag - GedFact1;
    return tag == GedIndFact1   ? IND_DATE_2
           : tag == GedIndFact2 ? IND_DATE_3
           : tag == GedMrgFact2 ? MRG_DATE_2
                                : 0;
}

}  // namespace

GedItems::GedItems(FamilyFile& file, const GedImporter& import, GedOrigin origin)
    : file_(file), import_(import), origin_(origin) {
    const GedFactMap stored(file, origin);
    // The first pass gives out the targets that are certain: last time's choice, else the tag's
    // own field. Only then are names compared, so that a likeness of names can't take a field that
    // a later item has already.
    for (const GedTag tag : import.Tags().Items()) {
        // Facts go by their names, which differ from file to file.
        const FIELDCODE last_time =
            Ged_IsReservedTag(tag) && !Ged_IsFixedFactTag(tag) ? stored.FieldOf(tag) : 0;
        items_.push_back({tag, last_time ? last_time : OwnField(tag)});
    }
    for (std::size_t i = 0; i < items_.size(); ++i) {
        if (items_[i].target) continue;
        const GedTag tag = items_[i].source;
        const FIELDCODE named = IsOfMarriage(tag) ? Field_MrgFactByLabel(file, NameOf(i), FactDate)
                                                  : Field_IndFactByLabel(file, NameOf(i), FactDate);
        // Targets given earlier in this loop count, too. Of two tags with the same name the first
        // gets the fact, and the second is proposed as a new one.
        const bool taken = std::ranges::find(items_, named, &Item::target) != items_.end();
        items_[i].target = named && !taken ? named : NewFact;
    }
}

ItemMap::Words GedItems::GetWords() const { return origin_ == GedOrigin::File ? kFileWords : kArchiveWords; }

std::u16string GedItems::CodeOf(std::size_t item) const {
    return origin_ == GedOrigin::File ? ToUtf16(Ged_TagText(items_[item].source)) : std::u16string();
}

std::u16string GedItems::NameOf(std::size_t item) const { return import_.FactNameOf(items_[item].source); }

std::u16string GedItems::TargetName(std::size_t item, FIELDCODE target) const {
    if (target == NewFact) return Text_Format(String_Load(Text::NewFactOfImport), {NameOf(item)});
    return Field_GetCaption(&file_, target, Caption::Name);
}

bool GedItems::IsFixed(std::size_t item) const { return Ged_IsFixedFactTag(items_[item].source); }
bool GedItems::CanBeFact(std::size_t item) const { return !OwnField(items_[item].source); }

std::vector<FIELDCODE> GedItems::Targets(std::size_t item) const {
    const GedTag tag = items_[item].source;
    // A tag with a field of its own has just that one target. For the others a new fact heads the
    // list.
    if (!CanBeFact(item)) return {OwnField(tag)};
    std::vector<FIELDCODE> targets = FurtherFacts(file_, IsOfMarriage(tag));
    targets.insert(targets.begin(), NewFact);
    return targets;
}

FIELDCODE GedItems::FactNamed(std::size_t item, std::u16string_view name) {
    const FIELDCODE fact = IsOfMarriage(items_[item].source) ? Field_MrgFactByName(file_, name)
                                                             : Field_IndFactByName(file_, name);
    // The name may belong to a field that holds no fact, and that can't be a target.
    return Field_IsFactField(fact) ? fact : FIELDCODE_NONE;
}

// NewFact is only a mark, so here it is replaced by the fact that has the item's name by now. If
// there is none, the target is empty and the tag stays out of the map.
GedFactMap GedItems::Finish() {
    GedFactMap map;
    for (std::size_t i = 0; i < items_.size(); ++i) {
        Item& item = items_[i];
        if (item.target == NewFact) item.target = FactNamed(i, NameOf(i));
        if (item.target) map.Add(item.target, item.source);
    }
    return map;
}

void Ged_BatchDefaultMapping(FamilyFile& file, GedOrigin origin, const GedTagCounts& counts) {
    GedFactMap map;
    // These five are in the map whether the file has them or not.
    for (const GedTag tag : {GedNAME, GedBIRT, GedDEAT, GedMARR, GedSEX}) map.Add(OwnField(tag), tag);
    std::vector<GedTag> others;
    bool is_ours = false;
    for (const GedTag tag : counts.Items()) {
        // One numbered tag is enough to show that the file is one of our own. Its facts have their
        // places already, so `fill` then gives out none.
        is_ours |= NumberedPlace(tag) != 0;
        if (const FIELDCODE field = NumberedPlace(tag) ? NumberedPlace(tag) : OwnField(tag); !field)
            others.push_back(tag);
        else if (!Ged_IsFixedFactTag(tag))
            map.Add(field, tag);
    }
    // The most frequent come first, and tags with equal counts keep their order. With more tags
    // than places, it is the rare ones that go without.
    std::ranges::stable_sort(others, std::greater(), [&](GedTag tag) { return counts.Of(tag); });
    const auto fill = [&](int label_slot, FIELDCODE place, bool (*fits)(GedTag)) {
        // Takes the first tag that fits, names the place after it and removes it from the list, so
        // that no tag gets two places.
        const auto tag = std::ranges::find_if(others, fits);
        if (is_ours || tag == others.end()) return;
        map.Add(place, *tag);
        DBPrefsSetLabelSlot(file, label_slot, Ged_TagFactName(*tag));
        others.erase(tag);
    };
    // Thirteen places, with label slots 0 to 12. Slot 13, right behind them, belongs to the one
    // place of a marriage.
    constexpr int individual_places = IND_DATE_14 - IND_DATE_2 + 1;
    fill(individual_places, MRG_DATE_2, IsOfMarriage);
    for (int slot = 0; slot < individual_places; ++slot) fill(slot, IND_DATE_2 + slot, Ged_IsIndFactTag);
    map.Store(file, origin);
}
