#pragma once
// All chains of a table at once: does each place belong to one of them? One wrong bit in the table leads from
// a stream into another.

#include <optional>
#include <vector>

#include "platform/base/container/chain.h"

struct OwnedChain {
    std::uint32_t first = kChainEnd;
    std::uint32_t length = 0;  // in places, as its owner tells
    bool is_known = true;      // else only its links tell where it goes, and they may be wrong
};

class TableWalk {
  public:
    TableWalk(ChainTable& table, const std::vector<OwnedChain>& chains);

    // The places of a chain, as many as it should have or as there are.
    std::vector<std::uint32_t> PlacesOf(const OwnedChain& chain) const;
    // None of them belongs to somebody else.
    bool IsAlone(const OwnedChain& chain) const;
    bool HasRightLength(const OwnedChain& chain) const;
    bool IsSound(const OwnedChain& chain) const { return HasRightLength(chain) && IsAlone(chain); }
    // From there on, what belongs to nobody.
    std::vector<std::uint32_t> UnclaimedFrom(std::uint32_t place) const;
    // Places that are taken, and that no chain leads to.
    std::vector<std::uint32_t> Strays() const;

    // A link that can't be right, and where it must lead: to a place that nobody leads to, and that lies
    // right behind it or differs from what stands there in one bit; else to the end of the chain. Chains that
    // are as long as they must be and cross no other are right, whatever leads into them: other programs
    // leave places behind that nobody uses. When all are, no link is wrong.
    struct Link {
        std::uint32_t place, next;
    };
    // `known`: a place whose link is wrong for another reason.
    std::optional<Link> FindWrongLink(std::uint32_t known) const;

  private:
    // Calls each(place) for those that PlacesOf answers, and answers what the last one leads to.
    template <class Each>
    std::uint32_t Follow(const OwnedChain& chain, Each each) const;
    bool IsPlace(std::uint32_t n) const { return n < next_.size() && next_[n] != kFreePlace; }

    std::vector<Link> LinksInDoubt(std::uint32_t known) const;

    std::vector<std::uint32_t> next_;
    std::vector<std::uint8_t> led_to_;  // by how many places and owners
    std::vector<std::uint8_t> claims_;  // by how many chains each place is claimed, up to 255
    std::vector<bool> is_right_;        // places of right chains
    bool all_right_ = true;
};
