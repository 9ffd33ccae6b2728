// The Matcher's comparison of parents, marriages and children.

#include <algorithm>

#include "exchange/merge/match/differences.h"
#include "exchange/merge/match/match_score.h"
#include "model/kin/family_links.h"

namespace {

constexpr std::uint32_t kPointsWhenSame = 6, kPointsWhenSimilar = 3;

RecordNo NumberOf(RecordNo record) { return record; }
RecordNo NumberOf(const ParentLink& link) { return link.marriage; }

std::vector<RecordNo> AllChildren(const FamilyFile& file, RecordNo individual) {
    std::vector<RecordNo> all;
    for (const RecordNo marriage : Rec_GetMarriages(file, individual))
        std::ranges::copy(Rec_GetChildren(file, marriage), std::back_inserter(all));
    return all;
}

bool MayBeSameYear(DateValue a, DateValue b) {
    if (Dup_DateUnknown(a) || Dup_DateUnknown(b)) return true;
    const YearBounds of_a = Dup_YearsOf(a), of_b = Dup_YearsOf(b);
    return of_a.low <= of_b.high && of_b.low <= of_a.high;
}

// "Emma" alone was typed as a surname.
SimilarNames::Word GivenName(const Matcher::Person& person) {
    const auto& parts = person.name->parts;
    return parts[NameGiven] ? parts[NameGiven] : parts[NameSurname];
}

// Calls back with each two people who hold the same place beside the two: fathers, mothers, partners and
// children. Ends when the answer is true.
template <class Visit>
bool AnyInSamePlace(const FamilyFile& file, RecordNo first, RecordNo second, Visit visit) {
    const auto relatives = [&](RecordNo individual) {
        std::array<std::vector<RecordNo>, 4> places;
        auto& [fathers, mothers, partners, children] = places;
        for (const ParentLink& link : Rec_GetParentLinks(file, individual)) {
            fathers.push_back(Rec_GetHusband(file, link.marriage));
            mothers.push_back(Rec_GetWife(file, link.marriage));
        }
        for (const RecordNo marriage : Rec_GetMarriages(file, individual))
            partners.push_back(Rec_GetSpouse(file, individual, marriage));
        children = AllChildren(file, individual);
        return places;
    };
    const auto of_first = relatives(first), of_second = relatives(second);
    for (std::size_t place = 0; place < of_first.size(); ++place)
        for (const RecordNo a : of_first[place])
            for (const RecordNo b : of_second[place])
                if (a && b && visit(a, b)) return true;
    return false;
}

}  // namespace

// A day may have been corrected, a year that doesn't fit tells of somebody else.
bool Matcher::YearsFit(RecordNo a, RecordNo b) {
    return MayBeSameYear(Know(a).birth, Know(b).birth) && MayBeSameYear(Know(a).death, Know(b).death);
}

bool Matcher::IsSamePerson(RecordNo a, RecordNo b) {
    return a == b || (a && b && Know(a).name->exact == Know(b).name->exact && YearsFit(a, b));
}

bool Matcher::IsSimilarPerson(RecordNo a, RecordNo b) {
    if (a == b || !a || !b) return a == b;
    const Person &one = Know(a), &other = Know(b);
    return names_.SurnameStart(*one.name, 1) == names_.SurnameStart(*other.name, 1) &&
           names_.AreSimilar(*one.name, *other.name, one.sex) && YearsFit(a, b);
}

bool Matcher::ShareKnownRelative(RecordNo first, RecordNo second) {
    return AnyInSamePlace(file_, first, second, [&](RecordNo a, RecordNo b) {
        return a == b ? (first < first_appended_) != (second < first_appended_)
                      : IsSamePerson(a, b) && Know(a).birth == Know(b).birth && IsBornOnKnownDay(a);
    });
}

PairList Matcher::FindInSamePlace(RecordNo first, RecordNo second) {
    PairList pairs;
    AnyInSamePlace(file_, first, second, [&](RecordNo a, RecordNo b) {
        const Person &one = Know(a), &other = Know(b);
        const bool same_sex = one.sex == other.sex;  // else they may be twins
        const bool same_name = one.name->exact && one.name->exact == other.name->exact,
                   same_birth = same_sex && one.birth == other.birth && !Dup_DateUnknown(one.birth),
                   same_given = same_sex && YearsFit(a, b) &&
                                names_.IsSameGivenName(GivenName(one), GivenName(other), one.sex);
        const auto [older, newer] = std::minmax(a, b);
        const bool may_match =
            older != newer && (!first_appended_ || (older < first_appended_ && newer >= first_appended_));
        if (may_match && (same_name || same_birth || same_given))
            pairs.push_back({older, newer, {}, 0, true});
        return false;
    });
    return pairs;
}

// Each of a's looks for a partner among b's: first one that is the same, then a similar one.
template <class Item, class Same, class Similar>
Matcher::RelativeMatch Matcher::MatchLists(const std::vector<Item>& a, const std::vector<Item>& b, Same same,
                                           Similar similar) {
    RelativeMatch match{.score = {}, .same_count = a.size() == b.size()};
    std::vector<Item> rest_of_a = a, rest_of_b = b;
    const auto pair_off = [&](auto fits, std::uint32_t points) {
        std::erase_if(rest_of_a, [&](const Item& one) {
            const auto other = std::ranges::find_if(rest_of_b, [&](const Item& it) { return fits(one, it); });
            if (other == rest_of_b.end()) return false;
            if (!match.of_a && !match.of_b) match.of_a = NumberOf(one), match.of_b = NumberOf(*other);
            rest_of_b.erase(other);
            match.score.points += points;
            return true;
        });
    };
    pair_off(same, kPointsWhenSame);
    match.score.certain = rest_of_a.empty();
    if (!rest_of_a.empty() || !rest_of_b.empty()) {
        match.of_a = rest_of_a.empty() ? 0 : NumberOf(rest_of_a[0]);
        match.of_b = rest_of_b.empty() ? 0 : NumberOf(rest_of_b[0]);
    }
    pair_off(similar, kPointsWhenSimilar);
    return match;
}

Matcher::RelativeMatch Matcher::MatchParents(RecordNo a, RecordNo b) {
    const auto parents_fit = [&](const ParentLink& one, const ParentLink& other, auto fits) {
        return (this->*fits)(Rec_GetHusband(file_, one.marriage), Rec_GetHusband(file_, other.marriage)) &&
               (this->*fits)(Rec_GetWife(file_, one.marriage), Rec_GetWife(file_, other.marriage));
    };
    const auto ties_fit = [&](const ParentLink& one, const ParentLink& other) {
        return (!Rec_GetHusband(file_, one.marriage) || one.father.parentage == other.father.parentage) &&
               (!Rec_GetWife(file_, one.marriage) || one.mother.parentage == other.mother.parentage);
    };
    bool parentages_differ = false;
    RelativeMatch match = MatchLists(
        Rec_GetParentLinks(file_, a), Rec_GetParentLinks(file_, b),
        [&](const ParentLink& one, const ParentLink& other) {
            return parents_fit(one, other, &Matcher::IsSamePerson) && ties_fit(one, other);
        },
        [&](const ParentLink& one, const ParentLink& other) {
            if (!parents_fit(one, other, &Matcher::IsSimilarPerson)) return false;
            parentages_differ |= !ties_fit(one, other);
            return ties_fit(one, other);
        });
    match.parentages_differ = parentages_differ;
    return match;
}

Matcher::RelativeMatch Matcher::MatchMarriages(RecordNo a, RecordNo b) {
    const std::vector<RecordNo> of_a = Rec_GetMarriages(file_, a), of_b = Rec_GetMarriages(file_, b);
    RelativeMatch match = MatchLists(
        of_a, of_b,
        [&](RecordNo one, RecordNo other) {
            return IsSamePerson(Rec_GetSpouse(file_, a, one), Rec_GetSpouse(file_, b, other)) &&
                   Merge_Differences(file_, MrgRef(one), MrgRef(other)).list.empty();
        },
        [&](RecordNo one, RecordNo other) {
            return IsSimilarPerson(Rec_GetSpouse(file_, a, one), Rec_GetSpouse(file_, b, other));
        });
    match.score.excluded = of_b.size() < of_a.size() || std::ranges::find_first_of(of_a, of_b) != of_a.end();
    if (match.of_a) match.of_a = Rec_GetSpouse(file_, a, match.of_a);
    if (match.of_b) match.of_b = Rec_GetSpouse(file_, b, match.of_b);
    return match;
}

// The relatives of the one who has fewer are looked for among the other's.
Matcher::Relatives Matcher::MatchRelatives(RecordNo a, RecordNo b) {
    std::vector<RecordNo> children_of_a = AllChildren(file_, a), children_of_b = AllChildren(file_, b);
    const auto count = [&](RecordNo individual, const std::vector<RecordNo>& children) {
        return Rec_GetParentsCount(file_, individual) + Rec_GetMarriageCount(file_, individual) +
               std::ssize(children);
    };
    const auto of_a = count(a, children_of_a), of_b = count(b, children_of_b);
    const bool turned = of_b <= of_a;
    if (turned) std::swap(a, b), std::swap(children_of_a, children_of_b);
    Relatives relatives{
        MatchParents(a, b), MatchMarriages(a, b),
        MatchLists(children_of_a, children_of_b, std::bind_front(&Matcher::IsSamePerson, this),
                   std::bind_front(&Matcher::IsSimilarPerson, this)),
        (of_a == 0) == (of_b == 0)};
    if (turned)
        for (RelativeMatch* match : {&relatives.parents, &relatives.marriages, &relatives.children})
            std::swap(match->of_a, match->of_b);
    return relatives;
}

std::vector<CheckCode> Matcher::Merge_ExplainPair(RecordNo a, RecordNo b) {
    std::vector<CheckCode> codes;
    const auto explain = [&](const RelativeMatch& match, CheckCode excluded, CheckCode counts,
                             CheckCode not_exact) {
        if (match.parentages_differ) return codes.push_back(ParentagesDiffer);
        if (match.score.excluded) codes.push_back(excluded);
        if (!match.same_count) codes.push_back(counts);
        if (!match.score.excluded && match.same_count && !match.score.certain) codes.push_back(not_exact);
    };
    const Relatives relatives = MatchRelatives(a, b);
    explain(relatives.parents, ParentsExclude, ParentCountsDiffer, ParentsNotExact);
    explain(relatives.marriages, MarriagesExclude, MarriageCountsDiffer, MarriagesNotExact);
    explain(relatives.children, ChildrenExclude, ChildCountsDiffer, ChildrenNotExact);
    return codes;
}

std::pair<RecordNo, RecordNo> Matcher::Merge_FindRelativeForCode(RecordNo a, RecordNo b, CheckCode code) {
    const Relatives relatives = MatchRelatives(a, b);
    const RelativeMatch& match =
        code == ChildCountsDiffer || code == ChildrenExclude || code == ChildrenNotExact ? relatives.children
        : code == MarriageCountsDiffer || code == MarriagesExclude || code == MarriagesNotExact
            ? relatives.marriages
            : relatives.parents;
    return {match.of_a, match.of_b};
}
