#pragma once
// A set of record numbers with a count and access by rank. The work mark IND_TEMP_1 of a file's individuals
// is one; it lives in memory only. Walks may also mark numbers beyond the last individual.

#include <cstddef>
#include <cstdint>
#include <vector>

#include "storage/types.h"

class MarkSet {
  public:
    bool Has(RecordNo n) const { return n / 64 < words_.size() && (words_[n / 64] >> n % 64 & 1); }
    void Set(RecordNo n, bool on);  // raises ErrorBadRecord from 6,029,312 on
    void Clear();
    std::uint32_t Count() const { return count_; }
    // The n-th marked number, from 0, in ascending order; 0 when n isn't below the count. Walking in order
    // costs one step each.
    RecordNo Nth(std::uint32_t n) const;

  private:
    std::vector<std::uint64_t> words_;
    std::uint32_t count_ = 0;
    // Where the last Nth ended: the word, and how many marks lie before it.
    mutable std::size_t cursor_word_ = 0;
    mutable std::uint32_t cursor_rank_ = 0;
};
