#pragma once
// The links that a search read from the archives' records, for each person, record and source. Two people who
// share a link stand in one family of that record.

#include <cstdint>
#include <span>
#include <unordered_map>
#include <vector>

struct NsLinkWord {
    std::uint16_t word = 0;
    bool Flag() const { return word >> 15; }
    int Value() const { return word & 0x7FFF; }
    bool operator==(const NsLinkWord&) const = default;
};

// Whose link must have its flag, of two people.
enum class NsPairKind { BothFlagged = 1, SecondFlagged, NoneFlagged, FirstFlagged };

class NsPairTable {
  public:
    // `key` is the hit's extension value, 0xFFFF for a source without any. The same four are kept once.
    void Insert(std::uint32_t owner, std::uint32_t key, int source, NsLinkWord link);
    std::span<const NsLinkWord> Find(std::uint32_t owner, std::uint32_t key,
                                     int source) const;  // as they came
    bool Has(std::uint32_t owner, std::uint32_t key, int source, NsLinkWord link) const;
    bool Related(std::uint32_t first, std::uint32_t second, std::uint32_t key, int source,
                 NsPairKind kind) const;

  private:
    struct Place {
        std::uint32_t owner, key;
        int source;
        bool operator==(const Place&) const = default;
    };
    struct Hash {
        std::size_t operator()(const Place& at) const {
            return (std::size_t{at.owner} << 32 | at.key) * 4099 + at.source;
        }
    };
    std::unordered_map<Place, std::vector<NsLinkWord>, Hash> links_;
};
