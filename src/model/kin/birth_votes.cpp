#include "model/kin/birth_votes.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "model/kin/family_graph.h"
#include "model/kin/life_signs.h"
#include "model/people/individual.h"

namespace {

// Years from one birth to another or to a wedding, and how many fewer or more they may well be.
struct Step {
    int years, fewer, more;
    constexpr Step Back() const { return {-years, more, fewer}; }
};
constexpr Step kFatherToChild = {31, 9, 21}, kMotherToChild = {28, 8, 11}, kToPartner = {0, 12, 12},
               kToSibling = {0, 13, 13}, kToWedding = {26, 6, 18};

// More aren't brothers and sisters, but people whom somebody put together in one place. To ask each of them
// about each other would take the square of their number.
constexpr std::size_t most_siblings = 50;

}  // namespace

YearBounds BirthVotes::Vote::Born() const {
    return {born.low - static_cast<int>(std::sqrt(fewer)), born.high + static_cast<int>(std::sqrt(more))};
}

std::span<const BirthVotes::Vote> BirthVotes::ListVotes(RecordNo individual) const {
    if (individual >= counts_.size()) return {};
    return std::span(votes_[individual]).first(counts_[individual]);
}

BirthVotes::BirthVotes(const FamilyFile& file)
    : people_(Ind_GetCount(file)), counts_(Ind_GetTableSize(file)), votes_(counts_.size()) {
    struct Told {
        RecordNo individual;
        std::uint32_t vote;
    };
    std::vector<Told> told;  // the nearest first
    const auto tell = [&](RecordNo n, RecordNo through, const Vote& of, Step step) {
        if (!n || counts_[n] == most_votes) return;
        const std::span known = ListVotes(n);
        if (std::ranges::count(known, of.source, &Vote::source) ||
            std::ranges::count(known, through, &Vote::through) == most_through_one)
            return;
        votes_[n][counts_[n]] = {of.source,
                                 through,
                                 {of.born.low + step.years, of.born.high + step.years},
                                 of.fewer + step.fewer * step.fewer,
                                 of.more + step.more * step.more};
        told.push_back({n, counts_[n]++});
    };
    const FamilyGraph graph(file);
    const RecordNo end = Ind_GetTableSize(file);
    for (RecordNo n = 1; n < end; ++n)
        if (Ind_IsInUse(file, n))
            if (const auto born = Life_BirthByOwnDates(file, n)) tell(n, n, {n, n, *born}, {});
    for (RecordNo n = 1; n < end; ++n)
        for (const RecordNo marriage : graph.MarriagesOf(n))
            if (const auto wed = Life_WeddingByOwnDates(file, marriage))
                tell(n, end + marriage, {end + marriage, 0, *wed}, kToWedding.Back());
    for (std::size_t i = 0; i < told.size(); ++i) {
        const RecordNo n = told[i].individual;
        const Vote vote = votes_[n][told[i].vote];
        for (const ParentLink& link : graph.ParentsOf(n)) {
            const FamilyGraph::Family family = graph.FamilyOf(link.marriage);
            tell(family.husband, n, vote, kFatherToChild.Back());
            tell(family.wife, n, vote, kMotherToChild.Back());
            if (family.children.size() <= most_siblings)
                for (const RecordNo sibling : family.children) tell(sibling, n, vote, kToSibling);
        }
        for (const RecordNo marriage : graph.MarriagesOf(n)) {
            const FamilyGraph::Family family = graph.FamilyOf(marriage);
            const bool is_father = n == family.husband;
            tell(is_father ? family.wife : family.husband, n, vote, kToPartner);
            for (const RecordNo child : family.children)
                tell(child, n, vote, is_father ? kFatherToChild : kMotherToChild);
        }
    }
}

bool BirthVotes::MayBeBornSince(RecordNo individual, int year) const {
    std::vector<YearBounds> votes;
    bool born_before = false, wed_since = false;  // by what is told of himself
    for (const Vote& vote : ListVotes(individual)) {
        votes.push_back(vote.Born());
        const bool is_own = vote.source == individual, is_wedding = vote.through >= counts_.size(),
                   is_since = votes.back().high >= year;
        born_before |= (is_own || is_wedding) && !is_since;
        wed_since |= is_wedding && is_since;
        if (is_own) votes.push_back(votes.back());  // it counts twice
    }
    if (wed_since && !born_before) return true;
    // How many agree on a year since that one, at best.
    const auto agree = [&](int since) {
        std::ptrdiff_t most = 0;
        for (const YearBounds& vote : votes)
            most = std::max(
                most, std::ranges::count_if(votes, [born = std::max(vote.low, since)](YearBounds years) {
                    return years.low <= born && born <= years.high;
                }));
        return most;
    };
    return votes.empty() || agree(INT_MIN) - agree(year) < std::min(2, static_cast<int>(votes.size()));
}
