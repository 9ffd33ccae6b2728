#include "model/kin/family_links.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "model/people/individual.h"

namespace {

int PositionOf(const std::vector<RecordNo>& list, RecordNo n) {
    const auto found = std::find(list.begin(), list.end(), n);
    return found == list.end() ? 0 : static_cast<int>(found - list.begin()) + 1;
}

// Parents by birth, the last family's first. Whoever stands in the husband's place needn't be the father, so
// sex decides.
std::pair<RecordNo, RecordNo> NaturalParents(const FamilyFile& file, RecordNo individual) {
    std::vector<RecordNo> parents;
    const auto add = [&](RecordNo person, const ParentSide& side) {
        if (person && side.parentage == ParentageNatural && !PositionOf(parents, person))
            parents.push_back(person);
    };
    const std::vector<ParentLink> links = Rec_GetParentLinks(file, individual);
    for (auto link = links.rbegin(); link != links.rend(); ++link) {
        add(Rec_GetHusband(file, link->marriage), link->father);
        add(Rec_GetWife(file, link->marriage), link->mother);
    }
    parents.resize(2);
    if (parents[1] && parents[1] < parents[0]) std::swap(parents[0], parents[1]);
    return {parents[0], parents[1]};
}

RecordNo Filtered(const ParentSide& side, RecordNo parent, bool filter) {
    return filter && side.left_out && side.parentage != ParentageNatural ? 0 : parent;
}

}  // namespace

RecordNo Rec_GetSpouse(const FamilyFile& file, RecordNo individual, RecordNo marriage) {
    const RecordNo husband = Rec_GetHusband(file, marriage);
    return husband == individual ? Rec_GetWife(file, marriage) : husband;
}

int Rec_FindChild(const FamilyFile& file, RecordNo marriage, RecordNo individual) {
    return PositionOf(Rec_GetChildren(file, marriage), individual);
}

int Rec_FindMarriage(const FamilyFile& file, RecordNo marriage, RecordNo individual) {
    return PositionOf(Rec_GetMarriages(file, individual), marriage);
}

RecordNo Rec_GetPrefMarriage(const FamilyFile& file, RecordNo individual) {
    const int position = Ind_GetNumber(file, individual, IND_PREF_MRG);
    return position ? Rec_GetMarriage(file, individual, position) : 0;
}

RecordNo Ind_GetPrefSpouse(const FamilyFile& file, RecordNo individual) {
    const RecordNo marriage = Rec_GetPrefMarriage(file, individual);
    return marriage ? Rec_GetSpouse(file, individual, marriage) : 0;
}

RecordNo Rec_GetParents(const FamilyFile& file, RecordNo individual, int position) {
    return Rec_GetParentLink(file, individual, position).marriage;
}
RecordNo Rec_GetFirstParents(const FamilyFile& file, RecordNo individual) {
    return Rec_GetParents(file, individual, 1);
}

int Rec_FindParents(const FamilyFile& file, RecordNo marriage, RecordNo individual) {
    const std::vector<ParentLink> links = Rec_GetParentLinks(file, individual);
    const auto found = std::find_if(links.begin(), links.end(),
                                    [&](const ParentLink& link) { return link.marriage == marriage; });
    return found == links.end() ? 0 : static_cast<int>(found - links.begin()) + 1;
}

RecordNo Rec_GetFather(const FamilyFile& file, RecordNo individual, bool natural) {
    return natural ? Rec_GetNaturalFather(file, individual) : Rec_GetFatherIn(file, individual, false, 1);
}
RecordNo Rec_GetMother(const FamilyFile& file, RecordNo individual, bool natural) {
    return natural ? Rec_GetNaturalMother(file, individual) : Rec_GetMotherIn(file, individual, false, 1);
}

RecordNo Rec_GetFatherIn(const FamilyFile& file, RecordNo individual, bool filter, int position) {
    const ParentLink link = Rec_GetParentLink(file, individual, position);
    return link.marriage ? Filtered(link.father, Rec_GetHusband(file, link.marriage), filter) : 0;
}
RecordNo Rec_GetMotherIn(const FamilyFile& file, RecordNo individual, bool filter, int position) {
    const ParentLink link = Rec_GetParentLink(file, individual, position);
    return link.marriage ? Filtered(link.mother, Rec_GetWife(file, link.marriage), filter) : 0;
}

// Of two parents of unknown sex, or of the same, the one with the lower number counts as the father and the
// other as the mother; so both questions together name both.
RecordNo Rec_GetNaturalFather(const FamilyFile& file, RecordNo individual) {
    const auto [a, b] = NaturalParents(file, individual);
    if (!a) return 0;
    const Sex sex_a = Ind_GetSex(file, a);
    if (sex_a == SexMale) return a;
    if (!b) return 0;
    const Sex sex_b = Ind_GetSex(file, b);
    return sex_b == SexMale || (sex_a != SexUnknown && sex_b == SexUnknown) ? b : a;
}

RecordNo Rec_GetNaturalMother(const FamilyFile& file, RecordNo individual) {
    const auto [a, b] = NaturalParents(file, individual);
    if (!a) return 0;
    const Sex sex_a = Ind_GetSex(file, a);
    if (!b) return sex_a == SexFemale ? a : 0;
    const Sex sex_b = Ind_GetSex(file, b);
    if (sex_b == SexFemale) return b;
    return sex_a == SexFemale || (sex_b != SexUnknown && sex_a == SexUnknown) ? a : b;
}

RecordNo Rec_GetNaturalParents(const FamilyFile& file, RecordNo individual) {
    const std::vector<ParentLink> links = Rec_GetParentLinks(file, individual);
    const auto found = std::find_if(links.rbegin(), links.rend(), [&](const ParentLink& link) {
        return link.father.parentage == ParentageNatural && link.mother.parentage == ParentageNatural &&
               Rec_GetHusband(file, link.marriage) && Rec_GetWife(file, link.marriage);
    });
    return found == links.rend() ? 0 : found->marriage;
}

bool Rec_IsChildOf(const FamilyFile& file, RecordNo child, RecordNo person) {
    const std::vector<ParentLink> links = Rec_GetParentLinks(file, child);
    return person && std::any_of(links.begin(), links.end(), [&](const ParentLink& link) {
               return Rec_GetHusband(file, link.marriage) == person ||
                      Rec_GetWife(file, link.marriage) == person;
           });
}

int Rec_ParentageTo(const FamilyFile& file, RecordNo child, RecordNo person) {
    const std::vector<ParentLink> links = Rec_GetParentLinks(file, child);
    for (auto link = links.rbegin(); person && link != links.rend(); ++link) {
        if (Rec_GetHusband(file, link->marriage) == person) return link->father.parentage;
        if (Rec_GetWife(file, link->marriage) == person) return link->mother.parentage;
    }
    return 0;
}

RecordNo Rec_AncestorByNumber(const FamilyFile& file, RecordNo individual, std::uint64_t number,
                              bool natural) {
    for (int bit = std::bit_width(number) - 2; bit >= 0 && individual; --bit) {
        individual = number >> bit & 1 ? Rec_GetMother(file, individual, natural)
                                       : Rec_GetFather(file, individual, natural);
    }
    return individual;
}

bool Rec_AreSiblings(const FamilyFile& file, RecordNo a, RecordNo b) {
    return std::ranges::any_of(Rec_GetParentLinks(file, a), [&](const ParentLink& link) {
        return Rec_FindParents(file, link.marriage, b) != 0;
    });
}

RecordNo Rec_GetSibling(const FamilyFile& file, RecordNo individual, int position, bool next) {
    const RecordNo parents = Rec_GetParents(file, individual, position);
    if (!parents) return 0;
    const std::vector<RecordNo> children = Rec_GetChildren(file, parents);
    const int place = PositionOf(children, individual);
    const int wanted = next ? place + 1 : place - 1;
    return place && wanted > 0 && wanted <= static_cast<int>(children.size()) ? children[wanted - 1] : 0;
}
