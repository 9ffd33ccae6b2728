#pragma once
// All chains of a table at once: does each place belong to one of them? One wrong bit in the table leads from
// a stream into another.

#include <optional>
#include <vector>

#include "platform/base/container/chain.h"

struct OwnedChain {
    std::uint32_t first = kChainEnd;
    std::uint32_t length = 0;  // in places, as its owner tells
};

class TableWalk {
  public:
    TableWalk(ChainTable& table, const std::vector<OwnedChain>& chains);

    // The places of a chain, as many as it should have or as there are.
    std::vector<std::uint32_t> PlacesOf(const OwnedChain& chain) const;
    // None of them belongs to somebody else.
    bool IsAlone(const OwnedChain& chain) const;
    // It has all its places for itself, and ends behind them.
    bool IsSound(const OwnedChain& chain) const;
    // What follows behind its end and belongs to nobody else.
    std::vector<std::uint32_t> Surplus(const OwnedChain& chain) const;
    // Places that are taken, and that no chain leads to.
    std::vector<std::uint32_t> Strays() const;

    // Where one place names a wrong next one, the rest of its chain is left without anybody who leads to it.
    // When just one such rest makes the chain as long as it should be: which place goes on where.
    struct Link {
        std::uint32_t place, next;
    };
    std::optional<Link> FindLostLink(const OwnedChain& chain) const;

  private:
    bool IsPlace(std::uint32_t n) const { return n < next_.size() && next_[n] != kFreePlace; }

    std::vector<std::uint32_t> next_;
    std::vector<std::uint8_t> claims_;  // by how many chains each place is claimed, up to 255
};
