#pragma once
// The line of descent behind a descendant's name, "(John², Thomas¹)", and the numbers of the generations. It
// goes on above the report's root, through his forefathers.

#include <unordered_set>

#include "reports/narrative/sentences.h"

class LineageText {
  public:
    // The oldest forefather is generation 1; or the root is, as the immigrant, and his forefathers are A, B,
    // C.
    LineageText(const FamilyFile& file, RecordNo root, bool immigrant);

    std::u16string Generation(int of_report) const;
    // With a blank before it; nothing for a root without a father. Ask in the report's order: a line leads
    // through those who were asked for before.
    RichPiece Of(RecordNo individual, const Sentences& sentences, std::uint32_t emphasis);

  private:
    std::vector<RecordNo> LineUpToRoot(RecordNo individual) const;

    const FamilyFile& file_;
    const RecordNo root_;
    const bool immigrant_;
    std::vector<RecordNo> forefathers_;  // the root's father first
    std::unordered_set<RecordNo> written_;
};
