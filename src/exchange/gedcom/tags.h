#pragma once
// The tags of GEDCOM files. A tag is a small number, which family files store. What each of them means is a
// row in resources/data/gedcom_tags.tsv; GedBIRT and the like are made from it.

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "storage/records/field_code.h"

using GedTag = int;
enum : GedTag {
    GedUnknown = 0,
#define GED_TAG(name, number, ...) Ged##name = number,
#include "gedcom_tags.inc"
#undef GED_TAG
    GedTagEnd,
};

// What a tag's line means, as bits.
enum GedTagFlags {
    GedTagName = 1,
    GedTagSex = 2,
    GedTagText = 4,
    GedTagToIndividual = 8,
    GedTagToFamily = 16,
    GedTagSubmitter = 32,
    GedTagEvent = 64,
    GedTagPlace = 128,
    GedTagNote = 256,
    GedTagTypedEvent = 512,
    GedTagAddress = 1024,
    GedTagPhone = 2048,
    GedTagMedical = 4096,
    GedTagRefNum = 8192,
    GedTagAttribute = 16384,  // with GedTagEvent: its line has a text of its own, as an occupation's
};
int Ged_TagFlags(GedTag tag);  // 0: the tag takes no value
bool Ged_IsEventTag(GedTag tag);
bool Ged_IsAttributeTag(GedTag tag);  // a fact whose text is the tag's own value, as an occupation's
bool Ged_IsOrdinance(GedTag tag);     // of a temple
// Whether its line may say what there was, beside the place: of other events only the place is known.
bool Ged_TakesWords(GedTag tag);

GedTag Ged_TagByAnyText(std::string_view text);                      // the short or long text
GedTag Ged_TagByText(std::u16string_view fact_name, bool marriage);  // the tag whose fact has the name
std::string_view Ged_TagText(GedTag tag);
std::string_view Ged_TagAltText(GedTag tag);
std::u16string Ged_TagFactName(GedTag tag);

// What a tag means in a record of a person or a family; GedUnknown where it isn't admitted.
GedTag Ged_MapTagInContext(GedTag tag, GedTag record);
inline GedTag Ged_MapIndTag(GedTag tag) { return Ged_MapTagInContext(tag, GedINDI); }
inline GedTag Ged_MapMrgTag(GedTag tag) { return Ged_MapTagInContext(tag, GedFAM); }

// The five that always go to the same field: name, birth, death, marriage, sex.
bool Ged_IsFixedFactTag(GedTag tag);
// Those, and the tags of the record's other fields.
bool Ged_IsReservedTag(GedTag tag);
bool Ged_IsIndFactTag(GedTag tag);
bool Ged_IsMrgFactTag(GedTag tag);
FIELDCODE Ged_TagToField(GedTag tag);  // of the five fixed ones; 0 for others

struct GedFieldTag {
    FIELDCODE field;
    GedTag tag;
};

// How often each tag was met while reading.
class GedTagCounts {
  public:
    void Count(GedTag tag) { ++counts_[static_cast<std::size_t>(tag)]; }
    void CountInContext(GedTag tag, GedTag parent);
    int Of(GedTag tag) const { return counts_[static_cast<std::size_t>(tag)]; }
    // Items are the tags that were met and hold something to import: those that the user may leave out.
    bool IsItem(GedTag tag) const;
    std::vector<GedTag> Items() const;

  private:
    std::array<int, GedTagEnd> counts_{};
};
