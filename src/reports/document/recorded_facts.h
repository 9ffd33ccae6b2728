#pragma once
// The facts of an individual or a marriage, in the order in which reports list them. A wedding comes as the
// fact of its marriage's kind.

#include <string>
#include <unordered_map>
#include <vector>

#include "model/people/record_ref.h"
#include "model/sources/citations.h"

// One occurrence.
struct RecordedFact {
    RecordRef record;
    FIELDCODE code = 0;  // of the date, where the fact has one
    int occurrence = 0;
    int count = 1;  // of the fact's occurrences
    std::vector<Citation> citations = {};
};

enum class FactOrder {
    ByLife,     // name, birth and death, then the others by their captions
    ByCaption,  // all
};

class FactWalk {
  public:
    explicit FactWalk(const FamilyFile& file, FactOrder order = FactOrder::ByLife);
    // Some may have neither a value nor citations. When a program last changed the record is left out.
    std::vector<RecordedFact> FactsOf(RecordRef record) const;

    std::u16string Value(const RecordedFact& fact) const;  // "date, place"; a name in full
    std::u16string Label(const RecordedFact& fact, bool numbered) const;

  private:
    const FamilyFile& file_;
    std::unordered_map<FIELDCODE, std::size_t> ranks_;
};
