#pragma once
// What a GEDCOM file holds, and to which field of the family file each kind of item goes. An item's source is
// its tag.

#include "exchange/gedcom/import/import.h"
#include "exchange/items/item_map.h"

class GedItems : public ItemMap {
  public:
    // Everything that the import met, each with the field that fits its name. Call it after Scan.
    GedItems(FamilyFile& file, const GedImporter& import, GedOrigin origin);
    GedFactMap Finish();  // makes the facts that are still missing

    Words GetWords() const override;
    std::u16string CodeOf(std::size_t item) const override;
    std::u16string NameOf(std::size_t item) const override;  // as the GEDCOM file calls it
    std::u16string TargetName(std::size_t item, FIELDCODE target) const override;
    bool IsFixed(std::size_t item) const override;  // name, sex, birth, death and marriage always come
    bool MakesFacts() const override { return true; }
    bool CanBeFact(std::size_t item) const override;
    FIELDCODE FactNamed(std::size_t item, std::u16string_view name) override;

  private:
    std::vector<FIELDCODE> Targets(std::size_t item) const override;

    FamilyFile& file_;
    const GedImporter& import_;
    const GedOrigin origin_;
};

// The choices of a batch: as many of the items as a file of the first formats has places for, the most
// frequent first. They are only stored; the import takes everything.
void Ged_BatchDefaultMapping(FamilyFile& file, GedOrigin origin, const GedTagCounts& counts);
