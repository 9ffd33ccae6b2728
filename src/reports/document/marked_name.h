#pragma once
// A person's name in a report, with the marks by which a book's index and the web service find it.

#include "richtext/piece.h"
#include "storage/family_file.h"

struct MarkedName {
    std::uint32_t emphasis = 0;
    bool title = false;
    bool brief = false;              // given name and surname only
    std::u16string generation = {};  // raised, behind the given names
    RecordNo descendant = 0;         // a surname shared with this person is left out
};
RichPiece Report_Name(const FamilyFile& file, RecordNo individual, const MarkedName& how = {});
