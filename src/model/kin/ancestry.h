#pragma once
// Whether two people are ancestor and descendant, or a couple: for many pairs, as the family was when this
// was made. relations.h answers the same for a single pair.

#include <cstdint>
#include <vector>

#include "model/kin/family_graph.h"

class Ancestry {
  public:
    explicit Ancestry(const FamilyFile& file);
    bool IsEitherAncestor(RecordNo a, RecordNo b) { return IsAncestor(a, b) || IsAncestor(b, a); }
    bool AreCouple(RecordNo a, RecordNo b) const;

  private:
    // The longest lines that lead up and down from somebody. An ancestor's line up is shorter and the one
    // down is longer, so most searches end where they begin.
    struct Lines {
        std::uint8_t up = 0, down = 0;
    };
    bool MayBeAncestor(RecordNo individual, RecordNo candidate) const;
    bool IsAncestor(RecordNo individual, RecordNo candidate);
    template <class Visit>
    void ForEachParent(RecordNo individual, Visit visit) const;
    bool Lengthen();

    FamilyGraph graph_;
    std::vector<Lines> lines_;
    // Who was met in the running search: its number.
    std::vector<std::uint32_t> met_;
    std::uint32_t search_ = 0;
    std::vector<RecordNo> open_;
};
