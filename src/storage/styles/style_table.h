#pragma once
// One style as it stands in memory, and its stored form (docs/family-file.md, "Styles").

#include <bitset>
#include <optional>
#include <span>
#include <vector>

#include "storage/styles/style.h"

struct StyleEntry {
    StyleKey key = 0;
    StyleQualifier qualifier;
    std::uint32_t value = 0;
};

// What is wrong with a stored style, by the number and wording of the family-file check.
struct StyleFault {
    int test = 0;
    std::string_view message;
};

class StyleTable {
  public:
    RecordNo parent = 0;

    // Exactly this key under exactly this qualifier.
    const StyleEntry* Find(StyleKey key, StyleQualifier qualifier) const;
    // What serves the key best: see Style_GetValue.
    const StyleEntry* FindNearest(StyleKey key, StyleQualifier qualifier) const;
    // A full style raises ErrorTableFull and is unchanged.
    void Set(StyleKey key, StyleQualifier qualifier, std::uint32_t value);
    // Ascending by key, then qualifier.
    const std::vector<StyleEntry>& Entries() const { return entries_; }
    // Puts other entries in their place, in any order; of several with one key the last one stays.
    void Replace(std::vector<StyleEntry> entries);

    // `self`: the record number under which the style is kept.
    Bytes Store(RecordNo self) const;
    // Nothing when the bytes are no sound style of that number.
    static std::optional<StyleTable> Load(std::span<const std::uint8_t> bytes, RecordNo self);
    // Why they aren't, or what is odd about them although they load.
    static std::vector<StyleFault> FindFaults(std::span<const std::uint8_t> bytes, RecordNo self);

  private:
    std::size_t Position(StyleKey key, StyleQualifier qualifier) const;

    std::vector<StyleEntry> entries_;
    std::bitset<512>
        properties_;        // that have any value, by the low 9 bits of their numbers: most lookups end here
    std::size_t room_ = 0;  // the stored form never shrinks
};
