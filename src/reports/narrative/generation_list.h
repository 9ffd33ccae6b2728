#pragma once
// Who gets a paragraph of his own in a genealogy report, generation by generation.

#include <map>
#include <optional>
#include <vector>

#include "model/kin/big_number.h"
#include "storage/family_file.h"

struct GenerationEntry {
    RecordNo individual = 0;  // among ancestors 0 holds the place of a missing parent
    int generation = 1;
    BigNum number = {};
    RecordNo family = 0;  // among ancestors: the one that led here
};

class GenerationList {
  public:
    const std::vector<GenerationEntry>& entries() const { return entries_; }
    std::optional<std::size_t> IndexOf(RecordNo individual) const;  // of the first entry
    std::optional<std::size_t> FindInGeneration(RecordNo individual, int generation) const;

    void Add(GenerationEntry entry);
    void SetNumber(std::size_t index, BigNum number) { entries_[index].number = std::move(number); }

  private:
    std::vector<GenerationEntry> entries_;
    std::map<std::pair<RecordNo, int>, std::size_t> first_;  // by individual and generation
};

// Both advance the progress box.

// The root and each descendant who has children, once, numbered 1, 2, 3.
GenerationList GenerationList_Descendants(const FamilyFile& file, RecordNo root, int generations);
// The root, then pairs of father and mother with their ancestor numbers. Who is reached again stands again,
// under his first number, if his partner is new.
GenerationList GenerationList_Ancestors(const FamilyFile& file, RecordNo root, int generations);

// A child is reported only under its first parents.
std::vector<RecordNo> Narrative_ChildrenOf(const FamilyFile& file, RecordNo marriage);
