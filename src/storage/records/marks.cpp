/*
 * Keeps the marks as bits in 64-bit words; Set corrects the cursor that Nth leaves behind.
 */
#include "storage/records/marks.h"

#include <bit>

#include "platform/base/errors/error.h"

namespace {
constexpr RecordNo end_of_marks = 6029312;
}

void MarkSet::Set(RecordNo n, bool on) {
    if (n >= end_of_marks) Error(ErrorBadRecord);
    // The bit is flipped below, so it must really differ.
    if (Has(n) == on) return;
    const std::size_t word = n / 64;
    if (word >= words_.size()) words_.resize(word + 1 + word / 4);
    words_[word] ^= std::uint64_t{1} << n % 64;
    // Adding ~0u subtracts 1 in unsigned arithmetic.
    const std::uint32_t change = on ? 1u : ~0u;
    count_ += change;
    if (word < cursor_word_) cursor_rank_ += change;
}

void MarkSet::Clear() { *this = MarkSet(); }

RecordNo MarkSet::Nth(std::uint32_t n) const {
    if (n >= count_) return 0;
    while (n < cursor_rank_) cursor_rank_ -= std::popcount(words_[--cursor_word_]);
    for (std::uint32_t here; n >= cursor_rank_ + (here = std::popcount(words_[cursor_word_])); ++cursor_word_)
        cursor_rank_ += here;
    std::uint64_t word = words_[cursor_word_];
    // Drops the lowest marks: from 10110 with one left, 10100 remains, which is bit 2.
    for (std::uint32_t left = n - cursor_rank_; left; --left) word &= word - 1;
    return static_cast<RecordNo>(cursor_word_ * 64 + std::countr_zero(word));
}
