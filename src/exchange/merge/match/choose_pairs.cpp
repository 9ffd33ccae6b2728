#include "exchange/merge/match/choose_pairs.h"

#include <algorithm>
#include <map>
#include <unordered_map>
#include <utility>

#include "model/kin/family_links.h"

namespace {

// All pairs that were found, by their members.
class FoundPairs {
  public:
    explicit FoundPairs(const PeoplePairs& pairs) {
        for (const PairList* list : {&pairs.sure, &pairs.candidates})
            for (const PairEntry& pair : *list) {
                partners_[pair.first].push_back({pair.second, pair.score});
                partners_[pair.second].push_back({pair.first, pair.score});
            }
    }
    struct Partner {
        RecordNo individual;
        MatchScore score;
    };
    // Whether one of the two is in another pair of which that is true. It gets the partner there, and the one
    // here.
    template <class Test>
    bool HasRival(const PairEntry& pair, Test test) const {
        const auto has_rival = [&](RecordNo member, RecordNo partner) {
            const auto found = partners_.find(member);
            return found != partners_.end() && std::ranges::any_of(found->second, [&](const Partner& rival) {
                       return rival.individual != partner && test(rival, partner);
                   });
        };
        return has_rival(pair.first, pair.second) || has_rival(pair.second, pair.first);
    }

  private:
    std::unordered_map<RecordNo, std::vector<Partner>> partners_;
};

class PairChoice {
  public:
    PairChoice(const FamilyFile& file, Matcher& matcher, Ancestry& ancestry, PeoplePairs& pairs)
        : file_(file), matcher_(matcher), ancestry_(ancestry), pairs_(pairs), found_(pairs) {}

    void Run() {
        PairList others = std::exchange(pairs_.candidates, {});
        for (PairList* list : {&pairs_.sure, &others})
            for (PairEntry& pair : *list) pair.has_rival = HasSiblingForRival(pair);
        std::erase_if(pairs_.sure, [&](const PairEntry& pair) {
            const bool doubtful = pair.has_rival || found_.HasRival(pair, [](const auto& rival, RecordNo) {
                return rival.score.certain;
            });
            if (doubtful) others.push_back(pair);
            return doubtful;
        });
        for (const PairEntry& pair : pairs_.sure) Take(pair);
        PairList relatives = FindRelatives(others);
        Choose(relatives, [](const PairEntry&) { return true; });
        // Of a copy's namesakes about whom nothing is known each has his own double, whoever it is.
        Choose(others, [this](const PairEntry& pair) { return pair.alike || IsBest(pair); });

        MarkSet several;
        for (const PairEntry& pair : pairs_.overlaps)
            for (const RecordNo member : {pair.first, pair.second}) several.Set(member, true);
        pairs_.in_several_pairs = several.Count();
    }

  private:
    // Of two children with one name nobody can tell who is who, unless more speaks for one of them.
    bool HasSiblingForRival(const PairEntry& pair) const {
        return found_.HasRival(pair, [&](const auto& rival, RecordNo partner) {
            return rival.score.points >= pair.score.points &&
                   Rec_AreSiblings(file_, rival.individual, partner);
        });
    }
    // Of namesakes about whom nothing else is known, one always has a point more.
    bool IsBest(const PairEntry& pair) const {
        constexpr unsigned more_than_a_relative = 7;
        return !found_.HasRival(pair, [&](const auto& rival, RecordNo) {
            return rival.score.points + more_than_a_relative > pair.score.points &&
                   !taken_.Has(rival.individual);
        });
    }

    bool IsFree(const PairEntry& pair) const { return !taken_.Has(pair.first) && !taken_.Has(pair.second); }
    void Take(const PairEntry& pair) {
        for (const RecordNo member : {pair.first, pair.second}) taken_.Set(member, true);
    }

    // Those who hold the same place beside people who are surely the same, or would be but for their
    // relatives: each is worth a point, so of two wives the mother of the same child comes first. Takes them
    // out of `others`.
    PairList FindRelatives(PairList& others) {
        std::map<std::pair<RecordNo, RecordNo>, PairEntry> relatives;
        const auto add_relatives_of = [&](const PairEntry& known) {
            for (const PairEntry& pair : matcher_.FindInSamePlace(known.first, known.second))
                if (IsFree(pair) && !ancestry_.AreCouple(pair.first, pair.second) &&
                    !ancestry_.IsEitherAncestor(pair.first, pair.second))
                    ++relatives.try_emplace({pair.first, pair.second}, pair).first->second.score.points;
        };
        std::ranges::for_each(pairs_.sure, add_relatives_of);
        for (const PairEntry& pair : others)
            if (!pair.differs && !pair.has_rival && !matcher_.Merge_LacksMatchData(pair.first))
                add_relatives_of(pair);
        std::erase_if(others, [&](const PairEntry& pair) {
            const auto known = relatives.find({pair.first, pair.second});
            if (known != relatives.end()) known->second = pair;
            return known != relatives.end();
        });
        PairList list;
        for (const auto& [members, pair] : relatives) list.push_back(pair);
        return list;
    }

    template <class Test>
    void Choose(PairList& from, Test test) {
        std::ranges::stable_sort(from, std::greater(),
                                 [](const PairEntry& pair) { return pair.score.points; });
        for (const PairEntry& pair : from) {
            const bool chosen = IsFree(pair) && test(pair);
            if (chosen) Take(pair);
            (chosen ? pairs_.candidates : pairs_.overlaps).push_back(pair);
        }
    }

    const FamilyFile& file_;
    Matcher& matcher_;
    Ancestry& ancestry_;
    PeoplePairs& pairs_;
    const FoundPairs found_;
    MarkSet taken_;  // who is in a chosen pair
};

}  // namespace

void Dup_ChoosePairs(const FamilyFile& file, Matcher& matcher, Ancestry& ancestry, PeoplePairs& pairs) {
    PairChoice(file, matcher, ancestry, pairs).Run();
}
