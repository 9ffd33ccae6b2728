#pragma once
// Family files of formats 28 and 29 have places for thirteen facts of a person and one of a marriage, beside
// birth, death, marriage and its end. Which of a file's facts go there when it is copied into one.

#include "exchange/items/item_map.h"
#include "storage/family_file.h"

class OldFormatItems : public ItemMap {
  public:
    // As chosen last; at first, the facts that stand in those places today.
    explicit OldFormatItems(const FamilyFile& file);
    void Store(FamilyFile& file) const;  // where model/copy/copy_people.h looks for it

    Words GetWords() const override;
    std::u16string NameOf(std::size_t item) const override;
    std::u16string TargetName(std::size_t item, FIELDCODE target) const override;

  private:
    std::vector<FIELDCODE> Targets(std::size_t item) const override;

    const FamilyFile& file_;
};
