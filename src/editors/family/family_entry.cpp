/*
 * Finds out who belongs to the family on the page, and changes the records when a partner, a child
 * or another marriage is added. A ShownFamily can do without a marriage while it holds one person
 * at most, as husband, wife or lone child. Once a second person comes, a marriage is made and
 * those present are linked to it; from then on the children are read from the records. Functions
 * that take the family by plain reference bring it up to date themselves, while Family_AsStored
 * compares it with the file again.
 */
#include "editors/family/family_entry.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "model/kin/family_ops.h"
#include "storage/file/preferences.h"
#include "storage/indexes/name_index.h"
#include "storage/records/ind_record.h"

namespace {

constexpr int MostParentsFamilies = 99;

// The chosen ties hold for one child only. They are cleared after use, so the next child starts
// with the default ones.
void LinkChild(FamilyFile& file, ShownFamily& family, RecordNo child) {
    Rec_AddChild(file, child, {family.marriage, family.to_father, family.to_mother});
    family.to_father = family.to_mother = {};
}

// Brings those who so far stood only on the page into the marriage. A place that the marriage has
// already filled is left alone.
void LinkAll(FamilyFile& file, ShownFamily& family) {
    if (!family.marriage) return;
    if (family.wife && !Rec_GetWife(file, family.marriage))
        Family_LinkPartner(file, family.marriage, family.wife, false);
    if (family.husband && !Rec_GetHusband(file, family.marriage))
        Family_LinkPartner(file, family.marriage, family.husband, true);
    // The child comes after the partners, so Family_LinkPartner doesn't meet it and its chosen
    // ties stay as they are. Clearing lone_child keeps it from being linked again.
    if (const RecordNo child = std::exchange(family.lone_child, 0)) LinkChild(file, family, child);
}

// The tie that the child already has to this parent in one of its families, the first found; empty
// if there is none.
std::optional<ParentSide> TieTo(const FamilyFile& file, RecordNo child, RecordNo parent) {
    if (!parent) return {};
    for (const ParentLink& link : Rec_GetParentLinks(file, child)) {
        if (Rec_GetHusband(file, link.marriage) == parent) return link.father;
        if (Rec_GetWife(file, link.marriage) == parent) return link.mother;
    }
    return {};
}

}  // namespace

ShownFamily Family_OfMarriage(const FamilyFile& file, RecordNo marriage) {
    return {
        .marriage = marriage, .husband = Rec_GetHusband(file, marriage), .wife = Rec_GetWife(file, marriage)};
}

// Only a person stored as female stands in the wife's place; an unknown sex goes to the husband's.
ShownFamily Family_OfPerson(const FamilyFile& file, RecordNo individual) {
    ShownFamily family;
    (Ind_GetSex(file, individual) == SexFemale ? family.wife : family.husband) = individual;
    return family;
}

ShownFamily Family_OfSomebody(const FamilyFile& file) {
    RecordNo person = DBPrefsGetCurrentInd(file);
    // The remembered person may no longer be in use; then the first in the name index takes his
    // place.
    if (!Ind_IsInUse(file, person)) person = NameNdx_GetAt(file, 0).individual;
    if (!person) return {};
    const RecordNo marriage = Rec_GetPrefMarriage(file, person);
    return marriage ? Family_OfMarriage(file, marriage) : Family_OfPerson(file, person);
}

// For a family that may have changed in the file since it was shown. If the marriage still exists,
// its partners are read anew.
ShownFamily Family_AsStored(const FamilyFile& file, ShownFamily family) {
    if (Mrg_IsMrg(file, family.marriage)) {
        family.husband = Rec_GetHusband(file, family.marriage);
        family.wife = Rec_GetWife(file, family.marriage);
        return family;
    }
    // Without a marriage there is one person at most.
    family.marriage = 0;
    bool found = false;
    // The first who is still in use stays, the others are cleared. If the marriage and husband 5
    // are gone but wife 7 is there, she alone remains.
    for (RecordNo* person : {&family.husband, &family.wife, &family.lone_child}) {
        if (found || !Ind_IsInUse(file, *person)) *person = 0;
        found = found || *person;
    }
    return family;
}

int Family_ChildCount(const FamilyFile& file, const ShownFamily& family) {
    return family.marriage ? Rec_GetChildCount(file, family.marriage) : family.lone_child != 0;
}

// Positions count from 1; a lone child is at position 1, and any other position gives 0.
RecordNo Family_Child(const FamilyFile& file, const ShownFamily& family, int position) {
    if (!family.marriage) return position == 1 ? family.lone_child : 0;
    return position > 0 ? Rec_GetChild(file, family.marriage, position) : 0;
}

std::vector<RecordNo> Family_Children(const FamilyFile& file, const ShownFamily& family) {
    if (family.marriage) return Rec_GetChildren(file, family.marriage);
    // The comparison serves as the length: one element if there is a lone child, otherwise none.
    return std::vector<RecordNo>(family.lone_child != 0, family.lone_child);
}

// Works out each side by itself. A tie that the child already has to that parent wins over the
// chosen one.
ParentLink Family_LinkFor(const FamilyFile& file, const ShownFamily& family, RecordNo child,
                          const ParentLink& chosen) {
    const auto side = [&](const ParentSide& tie, RecordNo parent, RecordNo natural) {
        // Keeps a child from getting a second natural father or mother. If natural is chosen for
        // husband 12 but the child has natural father 5, the tie becomes a step one. With nobody
        // in the place, the choice stands.
        const bool taken = tie.parentage == ParentageNatural && parent && natural;
        return TieTo(file, child, parent)
            .value_or(ParentSide{taken ? std::uint8_t{ParentageStep} : tie.parentage});
    };
    return {family.marriage, side(chosen.father, family.husband, Rec_GetFather(file, child, true)),
            side(chosen.mother, family.wife, Rec_GetMother(file, child, true))};
}

bool Family_HasChild(const FamilyFile& file, const ShownFamily& family, RecordNo person) {
    return std::ranges::count(Family_Children(file, family), person) > 0;
}

int Rel_CountMembers(const FamilyFile& file, const ShownFamily& family) {
    return (family.husband != 0) + (family.wife != 0) + Family_ChildCount(file, family);
}

void Family_MakeMarriage(FamilyFile& file, ShownFamily& family) {
    if (family.marriage) return;
    // The number must be in `family` before LinkAll, which does nothing without a marriage.
    family.marriage = Rec_NewMrg(file);
    LinkAll(file, family);
}

// Before the partner joins, the ties of the children on his or her side are put right: a child
// with natural father 5 can't stay a natural child of a new husband 12.
void Family_LinkPartner(FamilyFile& file, RecordNo marriage, RecordNo partner, bool as_husband) {
    for (const RecordNo child : Rec_GetChildren(file, marriage)) {
        const RecordNo natural =
            as_husband ? Rec_GetFather(file, child, true) : Rec_GetMother(file, child, true);
        // The tie may stay natural if the child has no natural parent on this side yet, or if the
        // partner is that parent.
        if (!natural || natural == partner) continue;
        const int position = Rec_FindParents(file, marriage, child);
        ParentLink link = Rec_GetParentLink(file, child, position);
        std::uint8_t& parentage = (as_husband ? link.father : link.mother).parentage;
        if (parentage != ParentageNatural) continue;
        parentage = ParentageStep;
        // `link` is a copy, so the change counts only once it is written back.
        Rec_SetParentLink(file, child, position, link);
    }
    Rec_AddMarriage(file, partner, marriage, as_husband);
}

RecordNo Family_AddPartner(FamilyFile& file, ShownFamily& family, bool as_husband) {
    const RecordNo partner = Rec_NewInd(file, as_husband ? SexMale : SexFemale);
    // Must be asked before the new partner is entered, or nobody would ever be alone.
    const bool alone = !family.husband && !family.wife && !family.lone_child;
    (as_husband ? family.husband : family.wife) = partner;
    // The first person on an empty page gets no marriage. If wife 7 is there and a husband is
    // added, one is made and LinkAll ties both to it.
    if (!family.marriage && !alone) family.marriage = Rec_NewMrg(file);
    LinkAll(file, family);
    return partner;
}

RecordNo Family_AddChild(FamilyFile& file, ShownFamily& family) {
    const RecordNo child = Rec_NewInd(file, SexFemale);
    if (!family.marriage) {
        // On an empty page the child waits as lone_child, with no marriage, until somebody joins
        // it.
        if (!family.husband && !family.wife && !family.lone_child) return family.lone_child = child;
        // An earlier lone child is linked here first and uses up the chosen ties; the new child
        // then gets the default ones.
        Family_MakeMarriage(file, family);
    }
    LinkChild(file, family, child);
    return child;
}

// Makes a marriage with `person` alone, leaving the other place free, and returns its number;
// `family` itself stays as it is.
RecordNo Family_ForNewSpouse(FamilyFile& file, const ShownFamily& family, RecordNo person,
                             bool with_children) {
    const RecordNo marriage = Rec_NewMrg(file);
    const bool husband = person == family.husband;
    Rec_AddMarriage(file, person, marriage, husband, true);
    if (!with_children) return marriage;
    for (const RecordNo child : Rec_GetChildren(file, family.marriage)) {
        // The link from the old marriage is the model: the tie to `person` is kept, the one to the
        // coming spouse becomes a step tie. The child stays in the old marriage as well.
        ParentLink link = Rec_GetParentLink(file, child, Rec_FindParents(file, family.marriage, child));
        link.marriage = marriage;
        (husband ? link.mother : link.father) = {ParentageStep, false};
        Rec_AddChild(file, child, link);
    }
    return marriage;
}

RecordNo Family_ForNewParents(FamilyFile& file, ShownFamily& family, RecordNo child,
                              const NewParents& parents, bool with_siblings) {
    const bool keeps_one = parents.keep_father || parents.keep_mother;
    // With no parent kept and no siblings there is nobody to put into a marriage yet. The ties
    // wait in `family` until LinkChild uses them, and 0 tells the caller that no marriage was
    // made.
    if (!keeps_one && !with_siblings) {
        family.to_father = parents.to_father;
        family.to_mother = parents.to_mother;
        return 0;
    }
    const RecordNo marriage = Rec_NewMrg(file);
    if (parents.keep_father)
        Rec_AddMarriage(file, Rec_GetHusband(file, parents.kept_from), marriage, true, true);
    if (parents.keep_mother)
        Rec_AddMarriage(file, Rec_GetWife(file, parents.kept_from), marriage, false, true);
    // Read only after the kept parents are in, because Family_LinkFor needs to know who stands in
    // each place.
    const ShownFamily added = Family_OfMarriage(file, marriage);
    const std::vector<RecordNo> children =
        with_siblings ? Rec_GetChildren(file, family.marriage) : std::vector{child};
    for (const RecordNo each : children)
        Rec_AddChild(file, each,
                     Family_LinkFor(file, added, each, {marriage, parents.to_father, parents.to_mother}));
    return marriage;
}

// Asked about all the children, since taking them along into another marriage gives each one more
// parents' family. A child with 98 may get another, one with 99 may not; without children the
// answer is yes.
bool Family_ChildrenCanGetParents(const FamilyFile& file, const ShownFamily& family) {
    return std::ranges::all_of(Rec_GetChildren(file, family.marriage), [&](RecordNo child) {
        return Rec_GetParentsCount(file, child) < MostParentsFamilies;
    });
}
