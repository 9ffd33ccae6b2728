#pragma once
// A mark for each record number. All are off at first, however large the number.

#include <cstdint>
#include <vector>

struct BitSet {
    std::vector<bool> bits;
};

inline void BitSet_Set(BitSet& set, std::uint32_t n) {
    if (n >= set.bits.size()) set.bits.resize(std::size_t{n} + 1);
    set.bits[n] = true;
}
inline bool BitSet_Test(const BitSet& set, std::uint32_t n) { return n < set.bits.size() && set.bits[n]; }
inline bool BitSet_TestAndClear(BitSet& set, std::uint32_t n) {
    if (!BitSet_Test(set, n)) return false;
    set.bits[n] = false;
    return true;
}
inline void BitSet_Free(BitSet& set) { set = {}; }  // all off again
