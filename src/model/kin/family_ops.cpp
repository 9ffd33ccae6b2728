#include "model/kin/family_ops.h"

#include <algorithm>

#include "model/facts/fact_dates.h"
#include "model/kin/link_lists.h"
#include "model/kin/relations.h"
#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "storage/indexes/name_index.h"
#include "storage/pages/undo.h"
#include "texts/model.h"

namespace {

constexpr std::size_t most_marriages = 99;  // of two that are merged

// Position 0 is the end of a list.
template <class T>
void InsertAt(std::vector<T>& list, int position, const T& value) {
    const bool within = position > 0 && position <= static_cast<int>(list.size());
    list.insert(within ? list.begin() + (position - 1) : list.end(), value);
}

// Where both are the same person, the ties are one tie.
ParentSide* SideTowards(const FamilyFile& file, ParentLink& link, RecordNo parent) {
    if (Rec_GetHusband(file, link.marriage) == parent) return &link.father;
    if (Rec_GetWife(file, link.marriage) == parent) return &link.mother;
    return nullptr;
}

RecordNo ParentAt(const FamilyFile& file, RecordNo marriage, bool father_side) {
    return father_side ? Rec_GetHusband(file, marriage) : Rec_GetWife(file, marriage);
}

void Spread(const FamilyFile& file, std::vector<ParentLink>& links, std::size_t from, bool father_side) {
    const RecordNo parent = ParentAt(file, links[from].marriage, father_side);
    const ParentSide side = father_side ? links[from].father : links[from].mother;
    for (std::size_t i = 0; parent && i < links.size(); ++i) {
        if (i == from) continue;
        if (ParentSide* other = SideTowards(file, links[i], parent)) *other = side;
    }
}

// The reverse: the tie in family `to` becomes the one that the child has to the same parent elsewhere.
void Adopt(const FamilyFile& file, std::vector<ParentLink>& links, std::size_t to, bool father_side) {
    const RecordNo parent = ParentAt(file, links[to].marriage, father_side);
    for (std::size_t i = 0; parent && i < links.size(); ++i) {
        if (i == to) continue;
        if (const ParentSide* other = SideTowards(file, links[i], parent)) {
            (father_side ? links[to].father : links[to].mother) = *other;
            return;
        }
    }
}

bool HasTime(DateValue date) { return DateGetYear(date) != 0; }

// Sorts those whose date tells a time. The others keep their places: nobody knows a better one.
void SortByTime(std::vector<RecordNo>& list, auto date_of) {
    std::vector<RecordNo> dated;
    std::ranges::copy_if(list, std::back_inserter(dated), [&](RecordNo n) { return HasTime(date_of(n)); });
    std::ranges::stable_sort(
        dated, [&](RecordNo a, RecordNo b) { return Fact_CompareTimes(date_of(a), date_of(b)) < 0; });
    for (auto next = dated.begin(); RecordNo & place : list)
        if (HasTime(date_of(place))) place = *next++;
}

auto MarriageDate(const FamilyFile& file) {
    return [&](RecordNo marriage) { return Mrg_GetFactDate(file, marriage, MRG_DATE_0); };
}

// Takes `marriage` past those on the wrong side of it, and a new one to the end otherwise. The order of the
// others stays.
void PutInOrder(const FamilyFile& file, std::vector<RecordNo>& marriages, RecordNo marriage) {
    if (std::ranges::find(marriages, marriage) == marriages.end()) marriages.push_back(marriage);
    const auto date_of = MarriageDate(file);
    const auto own = std::ranges::find(marriages, marriage);
    if (!HasTime(date_of(marriage))) return;
    const auto stands = [&](int order) {
        return [&, order](RecordNo other) {
            return HasTime(date_of(other)) && Fact_CompareTimes(date_of(other), date_of(marriage)) == order;
        };
    };
    if (const auto later = std::find_if(marriages.begin(), own, stands(1)); later != own) {
        std::rotate(later, own, own + 1);
    } else {
        const auto earlier = std::find_if(marriages.rbegin(), std::reverse_iterator(own), stands(-1)).base();
        std::rotate(own, own + 1, std::max(own + 1, earlier));
    }
}

}  // namespace

RecordNo Rec_NewInd(FamilyFile& file, Sex sex) {
    const RecordNo n = Ind_New(file);
    Ind_SetSex(file, n, sex);
    return n;
}

RecordNo Rec_NewMrg(FamilyFile& file) {
    const RecordNo n = Mrg_New(file, 0);
    Mrg_SetKind(file, n, MarriageMarried);
    return n;
}

void Rec_AddMarriage(FamilyFile& file, RecordNo individual, RecordNo marriage, bool as_husband,
                     bool propagate) {
    if (individual) {
        std::vector<RecordNo> marriages = Rec_GetMarriages(file, individual);
        PutInOrder(file, marriages, marriage);
        Links_SetMarriages(file, individual, marriages);
    }
    (as_husband ? Links_SetHusband : Links_SetWife)(file, marriage, individual);
    for (const RecordNo child : Rec_GetChildren(file, marriage)) {
        const int position = Rec_FindParents(file, marriage, child);
        if (!position) continue;
        std::vector<ParentLink> links = Rec_GetParentLinks(file, child);
        (propagate ? Spread : Adopt)(file, links, position - 1, as_husband);
        Links_SetParents(file, child, links);
    }
}

void Rec_RemoveMarriage(FamilyFile& file, RecordNo individual, RecordNo marriage) {
    if (!individual || !marriage) return;
    std::vector<RecordNo> marriages = Rec_GetMarriages(file, individual);
    if (std::erase(marriages, marriage)) Links_SetMarriages(file, individual, marriages);
    if (!Mrg_IsMrg(file, marriage)) return;
    if (Rec_GetHusband(file, marriage) == individual) {
        Links_SetHusband(file, marriage, 0);
    } else if (Rec_GetWife(file, marriage) == individual) {
        Links_SetWife(file, marriage, 0);
    }
}

void Rec_AddChild(FamilyFile& file, RecordNo child, const ParentLink& link, int place_in_marriage,
                  int place_in_child) {
    std::vector<RecordNo> children = Rec_GetChildren(file, link.marriage);
    InsertAt(children, place_in_marriage, child);
    Links_SetChildren(file, link.marriage, children);

    std::vector<ParentLink> links = Rec_GetParentLinks(file, child);
    InsertAt(links, place_in_child, link);
    const bool within = place_in_child > 0 && place_in_child <= static_cast<int>(links.size());
    const std::size_t place = within ? place_in_child - 1 : links.size() - 1;
    for (const bool father_side : {true, false}) Spread(file, links, place, father_side);
    Links_SetParents(file, child, links);
}

void Rec_RemoveChild(FamilyFile& file, RecordNo marriage, RecordNo child) {
    if (!marriage || !child) return;
    if (Mrg_IsMrg(file, marriage)) {
        std::vector<RecordNo> children = Rec_GetChildren(file, marriage);
        if (std::erase(children, child)) Links_SetChildren(file, marriage, children);
    }
    std::vector<ParentLink> links = Rec_GetParentLinks(file, child);
    if (std::erase_if(links, [&](const ParentLink& link) { return link.marriage == marriage; })) {
        Links_SetParents(file, child, links);
    }
}

void Rec_MoveChildren(FamilyFile& file, RecordNo from, RecordNo to) {
    if (from == to) return;
    for (const RecordNo child : Rec_GetChildren(file, from)) {
        ParentLink link = Rec_GetParentLink(file, child, Rec_FindParents(file, from, child));
        link.marriage = to;
        Rec_RemoveChild(file, from, child);
        if (!Rec_FindChild(file, to, child)) Rec_AddChild(file, child, link);
    }
}

void Rec_SetParentLink(FamilyFile& file, RecordNo child, int position, const ParentLink& link) {
    std::vector<ParentLink> links = Rec_GetParentLinks(file, child);
    if (position == 0) position = static_cast<int>(links.size());
    if (position <= 0 || position > static_cast<int>(links.size())) return;
    links[position - 1] = link;
    Links_SetParents(file, child, links);
}

void Rec_MakeParentsFirst(FamilyFile& file, RecordNo child, int position) {
    std::vector<ParentLink> links = Rec_GetParentLinks(file, child);
    if (position <= 1 || position > static_cast<int>(links.size())) return;
    std::swap(links[0], links[position - 1]);
    Links_SetParents(file, child, links);
}

void Rec_SyncParentLinks(FamilyFile& file, RecordNo child, int position, bool father_side) {
    std::vector<ParentLink> links = Rec_GetParentLinks(file, child);
    if (position <= 0 || position > static_cast<int>(links.size())) return;
    Spread(file, links, position - 1, father_side);
    Links_SetParents(file, child, links);
}

void Rec_SortChildrenByBirth(FamilyFile& file, RecordNo marriage) {
    std::vector<RecordNo> children = Rec_GetChildren(file, marriage);
    SortByTime(children, [&](RecordNo child) { return Ind_GetFactDate(file, child, IND_DATE_0); });
    Links_SetChildren(file, marriage, children);
}

void Rec_SortMarriagesByDate(FamilyFile& file, RecordNo individual) {
    std::vector<RecordNo> marriages = Rec_GetMarriages(file, individual);
    SortByTime(marriages, MarriageDate(file));
    Links_SetMarriages(file, individual, marriages);
}

void Rec_OrderMarriages(FamilyFile& file, RecordNo individual, std::span<const RecordNo> order) {
    std::vector<RecordNo> marriages = Rec_GetMarriages(file, individual);
    std::ranges::stable_sort(marriages, {}, [&](RecordNo n) { return std::ranges::find(order, n); });
    Links_SetMarriages(file, individual, marriages);
}

void Rec_ResortMarriage(FamilyFile& file, RecordNo marriage) {
    for (const RecordNo partner : {Rec_GetHusband(file, marriage), Rec_GetWife(file, marriage)}) {
        if (!partner || !Rec_FindMarriage(file, marriage, partner)) continue;
        std::vector<RecordNo> marriages = Rec_GetMarriages(file, partner);
        PutInOrder(file, marriages, marriage);
        Links_SetMarriages(file, partner, marriages);
    }
}

void Rec_FixSpouseSexes(FamilyFile& file, RecordNo marriage) {
    const RecordNo husband = Rec_GetHusband(file, marriage), wife = Rec_GetWife(file, marriage);
    const Sex husbands_sex = husband ? Ind_GetSex(file, husband) : SexUnknown;
    const Sex wifes_sex = wife ? Ind_GetSex(file, wife) : SexUnknown;
    const bool wrong = husband && wife ? (husbands_sex == SexFemale && wifes_sex != SexFemale) ||
                                             (husbands_sex == SexUnknown && wifes_sex == SexMale)
                       : husband ? husbands_sex == SexFemale
                       : wife    ? wifes_sex != SexFemale
                                 : false;
    if (!wrong) return;

    // Everything about the children is read while the partners still stand in their old places.
    struct Change {
        RecordNo child;
        int position;
        ParentLink link;
    };
    std::vector<Change> changes;
    for (const RecordNo child : Rec_GetChildren(file, marriage)) {
        const int position = Rec_FindParents(file, marriage, child);
        if (!position) continue;
        ParentLink link = Rec_GetParentLink(file, child, position);
        std::swap(link.father, link.mother);  // they are the same two people, with the same ties
        // Whoever takes an empty place isn't the natural father or mother when somebody else is.
        const auto settle = [](ParentSide& side, RecordNo parent, RecordNo natural) {
            if (!parent && natural && side.parentage == ParentageNatural) side.parentage = ParentageNone;
        };
        settle(link.father, wife, Rec_GetNaturalFather(file, child));
        settle(link.mother, husband, Rec_GetNaturalMother(file, child));
        changes.push_back({child, position, link});
    }
    Links_SetHusband(file, marriage, wife);
    Links_SetWife(file, marriage, husband);
    for (const Change& change : changes) Rec_SetParentLink(file, change.child, change.position, change.link);
}

void Rec_FixMarriagesSexes(FamilyFile& file, RecordNo individual) {
    for (const RecordNo marriage : Rec_GetMarriages(file, individual)) Rec_FixSpouseSexes(file, marriage);
}

bool Rec_DissolveIfAlone(FamilyFile& file, RecordNo marriage) {
    const RecordNo husband = Rec_GetHusband(file, marriage), wife = Rec_GetWife(file, marriage);
    const std::vector<RecordNo> children = Rec_GetChildren(file, marriage);
    if ((husband != 0) + (wife != 0) + children.size() >= 2) return false;
    for (const RecordNo partner : {husband, wife}) Rec_RemoveMarriage(file, partner, marriage);
    for (const RecordNo child : children) Rec_RemoveChild(file, marriage, child);
    Mrg_Delete(file, marriage);
    return true;
}

void Rec_DeleteWithLinks(FamilyFile& file, RecordNo individual) {
    for (const RecordNo marriage : Rec_GetMarriages(file, individual)) {
        Rec_RemoveMarriage(file, individual, marriage);
        if (Mrg_IsMrg(file, marriage)) Rec_DissolveIfAlone(file, marriage);
    }
    for (const ParentLink& link : Rec_GetParentLinks(file, individual)) {
        Rec_RemoveChild(file, link.marriage, individual);
        if (Mrg_IsMrg(file, link.marriage)) Rec_DissolveIfAlone(file, link.marriage);
    }
    Ind_Delete(file, individual);
}

void Rec_DeleteMarked(FamilyFile& file, FIELDCODE flag) {
    const UndoAction action(file);  // the caller's: nobody may be lost by halves
    const WaitBoxScope progress(Text::Deleting);
    WaitBox_SetRange(0, 100);
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n) {
        WaitBox(n, Ind_GetTableSize(file));
        if (Ind_IsInUse(file, n) && Ind_GetFlag(file, n, flag)) Rec_DeleteWithLinks(file, n);
    }
}

bool Rec_CanMerge(const FamilyFile& file, RecordNo a, RecordNo b) {
    if (a == b) return false;
    const std::vector<RecordNo> marriages = Rec_GetMarriages(file, a);
    if (marriages.size() + Rec_GetMarriages(file, b).size() > most_marriages) return false;
    const auto joins_both = [&](RecordNo marriage) { return Rec_GetSpouse(file, a, marriage) == b; };
    return std::none_of(marriages.begin(), marriages.end(), joins_both) && !Kin_IsEitherAncestor(file, a, b);
}

std::vector<RecordNo> Rec_ListLookAlikes(const FamilyFile& file, RecordNo individual) {
    std::vector<RecordNo> found;
    const DateValue birth = Ind_GetFactDate(file, individual, IND_DATE_0);
    if (birth == DateEmpty) return found;
    const NameValue name = Ind_GetName(file, individual);
    // Equal names stand together, by birth date.
    const std::uint32_t own = NameNdx_Find(file, {individual, 0}), count = NameNdx_GetCount(file);
    for (const bool forward : {true, false}) {
        for (std::uint32_t position = own; forward ? ++position < count : position-- > 0;) {
            const IndEntry entry = NameNdx_GetAt(file, position);
            if (DateCompare(Ind_GetFactDate(file, entry.individual, IND_DATE_0), birth) != 0) break;
            if (entry.variant == 0 && Name_Compare(Ind_GetName(file, entry.individual), name) == 0)
                found.push_back(entry.individual);
        }
    }
    return found;
}

RecordNo Rec_FindMergeCandidate(const FamilyFile& file, RecordNo individual) {
    const bool differs = Ind_GetFlag(file, individual, IND_DONT_MAKE_SAME);
    for (const RecordNo other : Rec_ListLookAlikes(file, individual))
        if (!(differs && Ind_GetFlag(file, other, IND_DONT_MAKE_SAME)) &&
            Rec_CanMerge(file, individual, other))
            return other;
    return 0;
}
