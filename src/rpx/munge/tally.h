#pragma once
// Counts values, to tell the most common ones of a tree.

#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "platform/base/text/locale.h"

inline constexpr std::size_t RpxTallyRanks = 8;

template <class Value, class Less = std::less<Value>>
class RpxTally {
  public:
    void Add(const Value& value) { ++counts_[value]; }

    // The most common first, and equally common ones in their own order. Beyond the first two, only those
    // that came four times at least.
    std::vector<Value> Top() const {
        constexpr std::size_t always = 2, fewest = 4;
        std::vector<std::pair<Value, std::size_t>> ranked(counts_.begin(), counts_.end());
        std::ranges::stable_sort(ranked, std::greater(), &std::pair<Value, std::size_t>::second);
        std::vector<Value> top;
        for (const auto& [value, count] : ranked) {
            if (top.size() == RpxTallyRanks || (top.size() >= always && count < fewest)) break;
            top.push_back(value);
        }
        return top;
    }

  private:
    std::map<Value, std::size_t, Less> counts_;
};

// Spellings that differ only in case are one value, written as it came first.
struct RpxCaselessLess {
    bool operator()(const std::u16string& a, const std::u16string& b) const {
        return Locale_StringCompare(a, b, IgnoreCase) < 0;
    }
};
using RpxTextTally = RpxTally<std::u16string, RpxCaselessLess>;
