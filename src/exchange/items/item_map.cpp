/*
 * Finds the fields that an item may go to: those its exchange allows, less those that other items
 * hold, and for that the file's own facts.
 */
#include "exchange/items/item_map.h"

#include <algorithm>

#include "model/fields/field_lists.h"

std::vector<FIELDCODE> ItemMap::FreeTargets(std::size_t item) const {
    std::vector<FIELDCODE> targets = Targets(item);
    if (MakesFacts() && !CanBeFact(item)) return targets;  // its one field, which others may share
    std::erase_if(targets, [&](FIELDCODE target) {
        // The item's present target stays, so an included item's list counts the place it has.
        // NewFact is no place yet, so several items can have it.
        return target != NewFact && target != items_[item].target &&
               std::ranges::find(items_, target, &Item::target) != items_.end();
    });
    return targets;
}

std::vector<FIELDCODE> ItemMap::FurtherFacts(const FamilyFile& file, bool marriage) {
    std::vector<FIELDCODE> standard;
    for (FIELDCODE fact = marriage ? MRG_DATE_2 : IND_DATE_2; fact <= (marriage ? MRG_DATE_2 : IND_DATE_14);
         ++fact)
        if (Field_IsFactDefined(file, fact)) standard.push_back(fact);
    std::vector<FIELDCODE> facts =
        Field_BuildFactList(file, {.individuals = !marriage, .marriages = marriage, .all = true}, standard);
    std::erase_if(facts, [](FIELDCODE fact) { return Field_BaseField(fact) == MRG_DATE_0; });
    return facts;
}
