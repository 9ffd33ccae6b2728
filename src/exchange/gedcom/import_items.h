#pragma once
// "Items to Include": what a GEDCOM file holds, and to which field of the family file each kind of item goes.
// Nothing is changed before Finish.

#include <string>
#include <vector>

#include "exchange/gedcom/import.h"

class GedItems {
  public:
    // Everything that the import met, each with the field that fits its name.
    GedItems(FamilyFile& file, const GedImporter& import);

    struct Item {
        GedTag tag;
        FIELDCODE target;  // 0: it is left out
    };
    static constexpr FIELDCODE NewFact = -1;  // as target: a fact of the item's own name, made by Finish

    const std::vector<Item>& All() const { return items_; }
    std::u16string NameOf(std::size_t item) const;  // of the fact in the GEDCOM file
    std::u16string TargetName(std::size_t item, FIELDCODE target) const;
    bool IsFixed(std::size_t item) const;  // name, sex, birth, death and marriage always come
    bool CanBeFact(std::size_t item) const;
    // Fields that the item could go to and that no other item takes; its own is among them.
    std::vector<FIELDCODE> FreeTargets(std::size_t item) const;
    void SetTarget(std::size_t item, FIELDCODE target) { items_[item].target = target; }
    // The fact of that name, made when there is none.
    FIELDCODE FactNamed(std::size_t item, std::u16string_view name);

    GedFactMap Finish();

  private:
    FamilyFile& file_;
    const GedImporter& import_;
    std::vector<Item> items_;
};
