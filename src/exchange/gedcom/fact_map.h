#pragma once
// Which tag goes to which field of the family file: what the user chose in "Items to Include".

#include <vector>

#include "exchange/gedcom/tags.h"
#include "storage/family_file.h"

// Where GEDCOM comes from. A family file keeps the choices for each in a permanent style.
enum class GedOrigin { File, Archive };
RecordNo Ged_StyleOf(const FamilyFile& file, GedOrigin origin);

class GedFactMap {
  public:
    GedFactMap() = default;
    GedFactMap(const FamilyFile& file, GedOrigin origin);  // as it was stored last
    void Store(FamilyFile& file, GedOrigin origin) const;
    // With the numbers that facts of the same names have in another file; it gets those that it lacks.
    GedFactMap ForFile(const FamilyFile& from, FamilyFile& to) const;

    void Add(FIELDCODE field, GedTag tag) { pairs_.push_back({field, tag}); }
    FIELDCODE FieldOf(GedTag tag) const;  // FIELDCODE_NONE: the tag is left out

  private:
    std::vector<GedFieldTag> pairs_;
};
