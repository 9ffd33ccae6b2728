#include "platform/base/container/table_walk.h"

#include <algorithm>

TableWalk::TableWalk(ChainTable& table, const std::vector<OwnedChain>& chains)
    : next_(table.Capacity()), claims_(table.Capacity()) {
    for (std::uint32_t n = 0; n < next_.size(); ++n) {
        next_[n] = table.Next(n);
        claims_[n] = next_[n] == kFatPlace || next_[n] == kDifatPlace;  // the table's own
    }
    for (const OwnedChain& chain : chains)
        for (const std::uint32_t place : PlacesOf(chain))
            if (claims_[place] < 255) ++claims_[place];
}

std::vector<std::uint32_t> TableWalk::PlacesOf(const OwnedChain& chain) const {
    std::vector<std::uint32_t> places;
    // The last one may be marked as free: its end is what was damaged.
    const auto is_there = [&](std::uint32_t n) {
        return IsPlace(n) || (places.size() + 1 == chain.length && n < next_.size());
    };
    for (std::uint32_t n = chain.first; places.size() < chain.length && is_there(n); n = next_[n])
        places.push_back(n);
    return places;
}

bool TableWalk::IsAlone(const OwnedChain& chain) const {
    const std::vector<std::uint32_t> places = PlacesOf(chain);
    // A place that is free may belong to somebody tomorrow.
    const bool leads_to_free =
        places.size() < chain.length && !places.empty() && next_[places.back()] < next_.size();
    return !leads_to_free && std::ranges::all_of(places, [&](std::uint32_t n) { return claims_[n] == 1; });
}

bool TableWalk::IsSound(const OwnedChain& chain) const {
    if (chain.length == 0) return true;
    const std::vector<std::uint32_t> places = PlacesOf(chain);
    return places.size() == chain.length && next_[places.back()] == kChainEnd && IsAlone(chain);
}

std::vector<std::uint32_t> TableWalk::Surplus(const OwnedChain& chain) const {
    const std::vector<std::uint32_t> places = PlacesOf(chain);
    if (places.empty() || places.size() < chain.length) return {};
    std::vector<std::uint32_t> more =
        PlacesOf({next_[places.back()], static_cast<std::uint32_t>(next_.size())});
    more.erase(std::ranges::find_if(more, [&](std::uint32_t n) { return claims_[n] != 0; }), more.end());
    return more;
}

std::vector<std::uint32_t> TableWalk::Strays() const {
    std::vector<std::uint32_t> strays;
    for (std::uint32_t n = 0; n < next_.size(); ++n)
        if (next_[n] != kFreePlace && claims_[n] == 0) strays.push_back(n);
    return strays;
}

std::optional<TableWalk::Link> TableWalk::FindLostLink(const OwnedChain& chain) const {
    const std::vector<std::uint32_t> places = PlacesOf(chain);
    std::vector<std::uint8_t> of_others = claims_;
    for (const std::uint32_t n : places)
        if (of_others[n]) --of_others[n];
    std::vector<bool> is_led_to(next_.size());
    for (const std::uint32_t next : next_)
        if (next < next_.size()) is_led_to[next] = true;

    std::optional<Link> found;
    for (const std::uint32_t head : Strays()) {
        if (is_led_to[head]) continue;
        const std::vector<std::uint32_t> rest = PlacesOf({head, chain.length});
        const std::size_t before = chain.length - rest.size();
        if (before == 0 || before > places.size() || next_[rest.back()] != kChainEnd) continue;
        const auto is_own = [&](std::uint32_t n) { return of_others[n] == 0; };
        const auto kept = places.begin() + static_cast<std::ptrdiff_t>(before);
        if (!std::all_of(places.begin(), kept, is_own) || !std::ranges::all_of(rest, is_own)) continue;
        // The link that gives way must be the wrong one: it leads nowhere, to somebody else, back, or too
        // far.
        const std::uint32_t wrong = next_[places[before - 1]];
        if (IsPlace(wrong) && is_own(wrong) && std::find(places.begin(), kept, wrong) == kept &&
            std::ranges::find(rest, wrong) == rest.end())
            continue;
        if (found) return std::nullopt;
        found = Link{places[before - 1], head};
    }
    return found;
}
