#pragma once
// Numbers that are found by a key of three parts, such as the row of a search report by source, record and
// level.

#include <cstdint>
#include <unordered_map>

class KeyMap {
  public:
    static constexpr std::int32_t None = -1;

    // The key's value. A key that has none gets `value`; with `replace` any key does. None only asks.
    std::int32_t Lookup(std::uint16_t a, std::uint32_t b, std::uint16_t c, std::int32_t value = None,
                        bool replace = false) {
        const std::uint64_t key = std::uint64_t{a} << 48 | std::uint64_t{c} << 32 | b;
        if (replace) values_.erase(key);
        if (value != None) return values_.try_emplace(key, value).first->second;
        const auto found = values_.find(key);
        return found == values_.end() ? None : found->second;
    }
    void Free() { values_ = {}; }

  private:
    std::unordered_map<std::uint64_t, std::int32_t> values_;
};
