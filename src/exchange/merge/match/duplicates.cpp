#include "exchange/merge/match/duplicates.h"

#include <algorithm>
#include <map>
#include <span>
#include <unordered_map>

#include "exchange/merge/match/choose_pairs.h"
#include "exchange/merge/match/namesakes.h"
#include "model/sources/sources.h"
#include "platform/base/progress.h"
#include "storage/indexes/name_index.h"

namespace {

constexpr int kMostPairs = 63;

void FindPartners(Matcher& matcher, Ancestry& ancestry, RecordNo person, std::span<const RecordNo> others,
                  PeoplePairs& pairs) {
    int candidates = 0, weak = 0, conflicts = 0;
    for (const RecordNo other : others) {
        const auto [score, relatives_conflict, differs, alike] = matcher.Dup_ScorePair(person, other);
        if (score.excluded && !relatives_conflict) continue;
        int& count = score.IsCandidate() ? candidates : relatives_conflict ? conflicts : weak;
        if (count == kMostPairs || ancestry.AreCouple(person, other) ||
            ancestry.IsEitherAncestor(person, other))
            continue;
        ++count;
        (score.IsCandidate()  ? score.certain ? pairs.sure : pairs.candidates
         : relatives_conflict ? pairs.conflicts
                              : pairs.weak)
            .push_back({person, other, score, 0, differs, alike});
        if (candidates == kMostPairs) return;
    }
}

}  // namespace

PeoplePairs Dup_FindPeople(const FamilyFile& file, Matcher& matcher, RecordNo first_appended) {
    std::vector<RecordNo> seekers, others;
    for (std::uint32_t position = 0, count = NameNdx_GetCount(file); position < count; ++position) {
        const auto [individual, variant] = NameNdx_GetAt(file, position);
        if (variant) continue;
        if (!first_appended || individual < first_appended) seekers.push_back(individual);
        if (individual >= first_appended) others.push_back(individual);
        WaitBox_CheckAbort();
    }
    PeoplePairs pairs;
    Namesakes namesakes(matcher, others);
    Ancestry ancestry(file);
    for (std::size_t i = 0; i < seekers.size() && !others.empty(); ++i) {
        WaitBox(static_cast<long long>(i), std::ssize(seekers));
        FindPartners(matcher, ancestry, seekers[i], namesakes.FindAfter(seekers[i]), pairs);
    }
    Dup_ChoosePairs(file, matcher, ancestry, pairs);
    std::unordered_map<RecordNo, std::size_t> places;
    for (std::size_t i = 0; i < seekers.size(); ++i) places[seekers[i]] = i;
    std::ranges::stable_sort(pairs.candidates, {}, [&](const PairEntry& pair) { return places[pair.first]; });
    return pairs;
}

SourcePairs Dup_FindSources(const FamilyFile& file, std::span<const RecordNo> old_sources) {
    std::vector<std::vector<RecordNo>> groups;  // in the order of their titles
    std::unordered_map<std::u16string, std::size_t> group_of;
    const std::vector<RecordNo> sources = Cite_ListSources(file);
    for (std::size_t i = 0; i < sources.size(); ++i) {
        WaitBox(static_cast<long long>(i), std::ssize(sources));
        const auto [known, is_new] =
            group_of.try_emplace(Cite_GetSourceTitle(file, sources[i]), groups.size());
        if (is_new) groups.emplace_back();
        groups[known->second].push_back(sources[i]);
    }
    SourcePairs pairs;
    for (std::vector<RecordNo>& group : groups) {
        std::ranges::stable_partition(group,
                                      [&](RecordNo n) { return std::ranges::binary_search(old_sources, n); });
        std::vector<RecordNo> distinct;
        std::map<MasterSource, RecordNo> known;
        for (const RecordNo source : group) {
            WaitBox_CheckAbort();
            const auto [twin, is_new] = known.try_emplace(Cite_ReadSource(file, source), source);
            if (is_new)
                distinct.push_back(source);
            else
                pairs.identical.push_back({twin->second, source, {.certain = true}});
        }
        if (distinct.size() < 2) continue;
        (distinct.size() == 2 ? pairs.differing : pairs.group_heads)
            .push_back({distinct[0], distinct[1], {.certain = true}});
        for (std::size_t i = 2; i < distinct.size(); ++i)
            pairs.group_rest.push_back({distinct[0], distinct[i], {.certain = true}});
    }
    return pairs;
}
