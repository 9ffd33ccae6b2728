/*
 * Stores link words in a hash map under owner, key and source, and answers whether two owners
 * share a link. Insertion and the queries all go through the same lookup, which never creates an
 * entry.
 */
#include "namesearch/match/pair_table.h"

#include <algorithm>

void NsPairTable::Insert(std::uint32_t owner, std::uint32_t key, int source, NsLinkWord link) {
    if (!Has(owner, key, source, link)) links_[{owner, key, source}].push_back(link);
}

// The span points into the stored vector. Inserting for the same owner, key and source may move
// it, so don't keep it across an insertion.
std::span<const NsLinkWord> NsPairTable::Find(std::uint32_t owner, std::uint32_t key, int source) const {
    const auto found = links_.find({owner, key, source});
    return found == links_.end() ? std::span<const NsLinkWord>() : found->second;
}

bool NsPairTable::Has(std::uint32_t owner, std::uint32_t key, int source, NsLinkWord link) const {
    return std::ranges::count(Find(owner, key, source), link) > 0;
}

bool NsPairTable::Related(std::uint32_t first, std::uint32_t second, std::uint32_t key, int source,
                          NsPairKind kind) const {
    using enum NsPairKind;
    for (const NsLinkWord one : Find(first, key, source))
        for (const NsLinkWord other : Find(second, key, source)) {
            // Flags are judged in the order of the arguments: 0x8005 for the first and 0x0005 for
            // the second share the value 5 and are FirstFlagged. Swapping the two people makes it
            // SecondFlagged.
            const NsPairKind found = one.Flag() ? (other.Flag() ? BothFlagged : FirstFlagged)
                                                : (other.Flag() ? SecondFlagged : NoneFlagged);
            if (one.Value() == other.Value() && found == kind) return true;
        }
    return false;
}
