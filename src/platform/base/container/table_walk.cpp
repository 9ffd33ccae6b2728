#include "platform/base/container/table_walk.h"

#include <algorithm>
#include <bit>

template <class Each>
std::uint32_t TableWalk::Follow(const OwnedChain& chain, Each each) const {
    std::uint32_t place = chain.first;
    for (std::uint32_t i = 0; i < chain.length && place < next_.size(); ++i, place = next_[place]) {
        // The last one may be marked as free: its end is what was damaged.
        if (next_[place] == kFreePlace && i + 1 < chain.length) break;
        each(place);
    }
    return place;
}

TableWalk::TableWalk(ChainTable& table, const std::vector<OwnedChain>& chains)
    : next_(table.ReadAll()), led_to_(next_.size()), claims_(next_.size()), is_right_(next_.size()) {
    const auto count = [](std::uint8_t& counter) { counter += counter < 255; };
    for (std::uint32_t n = 0; n < next_.size(); ++n) {
        claims_[n] = next_[n] == kFatPlace || next_[n] == kDifatPlace;  // the table's own
        if (next_[n] < next_.size()) count(led_to_[next_[n]]);
    }
    for (const OwnedChain& chain : chains) {
        if (chain.first < next_.size()) count(led_to_[chain.first]);
        Follow(chain, [&](std::uint32_t place) { count(claims_[place]); });
    }
    for (const OwnedChain& chain : chains) {
        const std::vector<std::uint32_t> places = PlacesOf(chain);
        const bool is_right = chain.is_known && places.size() == chain.length && IsAlone(chain) &&
                              (places.empty() || next_[places.back()] != kFreePlace);
        all_right_ &= is_right;
        for (const std::uint32_t place : places) is_right_[place] = is_right;
    }
}

std::vector<std::uint32_t> TableWalk::PlacesOf(const OwnedChain& chain) const {
    std::vector<std::uint32_t> places;
    Follow(chain, [&](std::uint32_t place) { places.push_back(place); });
    return places;
}

bool TableWalk::IsAlone(const OwnedChain& chain) const {
    bool is_alone = true;
    Follow(chain, [&](std::uint32_t place) { is_alone &= claims_[place] == 1; });
    return is_alone;
}

bool TableWalk::HasRightLength(const OwnedChain& chain) const {
    std::uint32_t length = 0;
    const std::uint32_t end = Follow(chain, [&](std::uint32_t) { ++length; });
    return length == chain.length && (length == 0 || end == kChainEnd);
}

std::vector<std::uint32_t> TableWalk::UnclaimedFrom(std::uint32_t place) const {
    std::vector<std::uint32_t> places = PlacesOf({place, static_cast<std::uint32_t>(next_.size())});
    places.erase(std::ranges::find_if(places, [&](std::uint32_t n) { return claims_[n] != 0; }),
                 places.end());
    return places;
}

std::vector<std::uint32_t> TableWalk::Strays() const {
    std::vector<std::uint32_t> strays;
    for (std::uint32_t n = 0; n < next_.size(); ++n)
        if (next_[n] != kFreePlace && claims_[n] == 0) strays.push_back(n);
    return strays;
}

std::vector<TableWalk::Link> TableWalk::LinksInDoubt(std::uint32_t known) const {
    std::vector<Link> links;
    if (all_right_) return links;
    for (std::uint32_t n = 0; n < next_.size(); ++n) {
        const std::uint32_t next = next_[n];
        if (is_right_[n]) continue;
        if (next == kFreePlace || next == kChainEnd || next == kFatPlace || next == kDifatPlace) continue;
        // Of two that lead to the same place, the one right before it is right.
        const bool is_taken = IsPlace(next) && next_[next] != kFatPlace && next_[next] != kDifatPlace;
        if (n == known || !is_taken || (led_to_[next] > 1 && next != n + 1)) links.push_back({n, next});
    }
    return links;
}

std::optional<TableWalk::Link> TableWalk::FindWrongLink(std::uint32_t known) const {
    const std::vector<Link> in_doubt = LinksInDoubt(known);
    if (in_doubt.empty()) return std::nullopt;
    for (std::uint32_t head = 0; head < next_.size(); ++head) {
        if (next_[head] == kFreePlace || claims_[head] || led_to_[head]) continue;
        std::optional<Link> found;
        int best = 0;
        for (const auto& [place, next] : in_doubt) {
            const int hints = (head == place + 1 ? 2 : 0) + (std::has_single_bit(next ^ head) ? 1 : 0);
            if (hints == best) found.reset();
            if (hints > best) found = Link{place, head};
            best = std::max(best, hints);
        }
        if (found) return found;
    }
    for (const auto& [place, next] : in_doubt) {
        if (claims_[place] == 0) continue;
        if (next >= next_.size()) return Link{place, kChainEnd};
        if (next_[next] == kFreePlace) return Link{next, kChainEnd};
    }
    return std::nullopt;
}
