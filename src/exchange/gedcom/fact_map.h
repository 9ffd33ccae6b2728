#pragma once
// Which tag goes to which field of the family file, and the other way round: what the user chose in "Items to
// Include". Kept in a permanent style of the family file, one for imports and one for exports.

#include <vector>

#include "exchange/gedcom/tags.h"
#include "storage/family_file.h"

enum class GedDirection { Import, Export };

class GedFactMap {
  public:
    GedFactMap() = default;
    GedFactMap(const FamilyFile& file, GedDirection direction);
    void Store(FamilyFile& file, GedDirection direction) const;

    void Add(FIELDCODE field, GedTag tag) { pairs_.push_back({field, tag}); }
    FIELDCODE FieldOf(GedTag tag) const;  // FIELDCODE_NONE: the tag is left out
    bool Has(FIELDCODE field) const;
    const std::vector<GedFieldTag>& Pairs() const { return pairs_; }

  private:
    std::vector<GedFieldTag> pairs_;
};
