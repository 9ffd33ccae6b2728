// Attach Child and Attach Spouse.

#include <algorithm>

#include "editors/relations/people_commands.h"
#include "model/kin/family_ops.h"
#include "model/kin/relations.h"
#include "storage/pages/undo.h"
#include "texts/editors.h"
#include "texts/undo.h"

namespace {

constexpr int AttachChildHelp = 16010000, AttachSpouseHelp = 16020000;

// Both dates are known, and the first is the earlier one.
bool IsBefore(const FamilyFile& file, RecordNo a, FIELDCODE fact_a, RecordNo b, FIELDCODE fact_b) {
    const DateValue first = Ind_GetFactDate(file, a, fact_a), second = Ind_GetFactDate(file, b, fact_b);
    return DateGetYear(first) && DateGetYear(second) && DateCompare(first, second) < 0;
}

// ---- a child ----

// Who can become a child of the family.
class PossibleChildren {
  public:
    // The ancestors are listed once, for Has is asked about the chosen person and again about the
    // siblings. File and family are held by reference and must outlive the object.
    PossibleChildren(const FamilyFile& file, const ShownFamily& family)
        : file_(file), family_(family), ancestors_(Kin_ListAncestors(file, {family.husband, family.wife})) {}
    bool Has(RecordNo person) const {
        return Rec_GetParentsCount(file_, person) < MostRelatives &&
               std::ranges::count(ancestors_, person) == 0 && !Family_HasChild(file_, family_, person);
    }

  private:
    const FamilyFile& file_;
    const ShownFamily& family_;
    std::vector<RecordNo> ancestors_;  // with the partners themselves
};

struct Siblings {
    RecordNo marriage = 0;
    bool unclear = false;  // the child has several families, and none of them is plainly the one
};

// A single family is taken as it is. Among several, the search runs from the last to the first and
// stops at one with a partner and more than one child; when none qualifies, the first family is
// returned as unclear, and AskForSiblings then won't offer the siblings.
Siblings FindSiblings(const FamilyFile& file, RecordNo child) {
    const int count = Rec_GetParentsCount(file, child);
    for (int position = count; count > 1 && position > 0; --position) {
        const RecordNo marriage = Rec_GetParents(file, child, position);
        if (Rec_GetSpouse(file, 0, marriage) && Rec_GetChildCount(file, marriage) > 1) return {marriage};
    }
    return {Rec_GetFirstParents(file, child), count > 1};
}

// The family whose children all come along; 0 when the child comes alone.
RecordNo AskForSiblings(const FamilyFile& file, const ShownFamily& family, RecordNo child,
                        const PossibleChildren& possible, RelationQuestions& ask) {
    const Siblings siblings = FindSiblings(file, child);
    if (!siblings.marriage) return 0;
    const std::vector<RecordNo> all = Rec_GetChildren(file, siblings.marriage);
    if (all.size() < 2) return 0;
    const std::u16string name = Rel_Name(file, child);
    // The list holds the child as well, so both the count and the test with Has cover everybody
    // who would be added. One who can't come keeps all the others from coming, but the child may
    // still be attached alone.
    if (std::ssize(all) + Family_ChildCount(file, family) > MostRelatives)
        ask.Tell(Rel_Text(Text::TooManySiblings));
    else if (siblings.unclear || !std::ranges::all_of(all, [&](RecordNo n) { return possible.Has(n); }))
        ask.Tell(Rel_Text(Text::SiblingsCantCome, {name}));
    else if (ask.WithSiblings(Rel_Text(Text::AskAttachSiblings, {name}), true))
        return siblings.marriage;
    return 0;
}

void AddWithSiblings(FamilyFile& file, const ShownFamily& family, RecordNo child, const ParentLink& link,
                     RecordNo siblings) {
    const std::vector<RecordNo> all = Rec_GetChildren(file, siblings);
    // Everyone is added to the new family before the old one is touched. The child gets the link
    // settled with the user; those of the others go through Family_LinkFor.
    for (const RecordNo each : all)
        Rec_AddChild(file, each, each == child ? link : Family_LinkFor(file, family, each, link));
    // A family with a partner or data of its own stays, and the children then belong to both.
    if (Rec_GetSpouse(file, 0, siblings) || Rel_HoldsData(file, siblings)) return;
    // That family said no more than that they belong together.
    for (const RecordNo each : all) Rec_RemoveChild(file, siblings, each);
    Rec_DissolveIfAlone(file, siblings);
}

std::u16string TitleForChild(const FamilyFile& file, const ShownFamily& family) {
    if (family.husband && family.wife)
        return Rel_Text(Text::ChildOfTwoTitle, {Rel_Name(file, family.husband), Rel_Name(file, family.wife)});
    const RecordNo partner = Family_Partner(family);
    return partner ? Rel_Text(Text::ChildOfOneTitle, {Rel_Name(file, partner)}) : Rel_Text(Text::ChildTitle);
}

// ---- a spouse ----

bool CanBeSpouse(const FamilyFile& file, const ShownFamily& family, RecordNo person) {
    if (person == Family_Partner(family) || Rec_GetMarriageCount(file, person) >= MostRelatives) return false;
    const std::vector<RecordNo> ancestors = Kin_ListAncestors(file, {person});
    // The list includes the person himself, so neither a child of this family nor a descendant of
    // one passes. Without children nothing is found and the answer is yes.
    return std::ranges::find_first_of(ancestors, Family_Children(file, family)) == ancestors.end();
}

bool ConfirmSpouse(const FamilyFile& file, RecordNo partner, RecordNo spouse, RelationQuestions& ask) {
    // An IND_DATE_1 in 1850 and the other's IND_DATE_0 in 1860 bring the NeverMet question.
    // Unknown years count as no conflict, and the ordinary question is asked.
    const bool never_met = IsBefore(file, partner, IND_DATE_1, spouse, IND_DATE_0) ||
                           IsBefore(file, spouse, IND_DATE_1, partner, IND_DATE_0);
    return ask.Confirm(Rel_Text(never_met ? Text::NeverMet : Text::AskAttachSpouse,
                                {Rel_Name(file, spouse), Rel_Name(file, partner)}),
                       RelationQuestions::Warning);
}

}  // namespace

// Returns true only if the child was attached. The questions that can call it off come before the
// UndoAction, so a refusal leaves the family as it was.
bool Rel_AttachChild(FamilyFile& file, ShownFamily& family, RelationQuestions& ask) {
    if (Rel_CountMembers(file, family) == 0) return ask.Tell(Rel_Text(Text::NobodyThere)), false;
    if (Family_ChildCount(file, family) >= MostRelatives)
        return ask.Refuse(Rel_Text(Text::TooManyChildren), "too many children already"), false;

    const PossibleChildren possible(file, family);
    RecordNo child = 0;
    // Choose gives 0 when nobody is picked, which ends the loop; after an impossible choice Reject
    // decides whether to ask again.
    while ((child = ask.Choose({TitleForChild(file, family), AttachChildHelp})) && !possible.Has(child))
        if (!ask.Reject(Rel_Text(Text::NotAChild, {Rel_Name(file, child)}), "illegal child")) return false;
    if (!child) return false;

    const std::u16string name = Rel_Name(file, child);
    const RecordNo partner = Family_Partner(family);
    if (partner && IsBefore(file, child, IND_DATE_0, partner, IND_DATE_0) &&
        !ask.Confirm(Rel_Text(Text::BornBeforeParent, {name, Rel_Name(file, partner)}),
                     RelationQuestions::Warning))
        return false;
    const RecordNo siblings = AskForSiblings(file, family, child, possible, ask);
    if (!ask.Confirm(Rel_Text(siblings ? Text::AskAttachChildAndSiblings : Text::AskAttachChild, {name}),
                     RelationQuestions::Question))
        return false;

    const UndoAction action(file, Undo::AttachChild);
    // A family shown so far without a record gets one here; the link below needs its number.
    Family_MakeMarriage(file, family);
    ParentLink link{family.marriage, {}, {}};
    // Must be counted before the child is added. One who already has parents starts out as a
    // stepchild on both sides, and the user is asked about it; a first family keeps the default
    // link.
    if (Rec_GetParentsCount(file, child) > 0) {
        link = Family_LinkFor(file, family, child, {family.marriage, {ParentageStep}, {ParentageStep}});
        link = ask.SetRelationship(child, link, siblings != 0);
    }
    if (siblings)
        AddWithSiblings(file, family, child, link, siblings);
    else
        Rec_AddChild(file, child, link);
    return true;
}

bool Rel_AttachSpouse(FamilyFile& file, ShownFamily& family, RelationQuestions& ask) {
    if (Rel_CountMembers(file, family) == 0) return ask.Tell(Rel_Text(Text::NobodyThere)), false;
    if (family.husband && family.wife) return ask.Tell(Rel_Text(Text::BothThere)), false;
    // At most one place is taken from here on, so this is the lone partner, or 0 when the family
    // shows just children.
    const RecordNo partner = Family_Partner(family);
    if (partner && Rec_GetMarriageCount(file, partner) >= MostRelatives)
        return ask.Refuse(Rel_Text(Text::TooManySpouses, {Rel_Name(file, partner)}), "too many spouses"),
               false;

    const PersonWanted wanted{
        partner ? Rel_Text(Text::SpouseOfTitle, {Rel_Name(file, partner)}) : Rel_Text(Text::SpouseTitle),
        AttachSpouseHelp};
    RecordNo spouse = 0;
    while ((spouse = ask.Choose(wanted)) && !CanBeSpouse(file, family, spouse))
        if (!ask.Reject(Rel_Text(Text::NotASpouse, {Rel_Name(file, spouse)}), "illegal spouse")) return false;
    // Without a partner the choice itself is enough: there is nobody to name in the question.
    if (!spouse || (partner && !ConfirmSpouse(file, partner, spouse, ask))) return false;

    const UndoAction action(file, Undo::AttachSpouse);
    Family_MakeMarriage(file, family);
    // The free place decides, and sex only when both are free: beside a husband anybody becomes
    // the wife, beside a wife the husband, and in a family of children alone a woman becomes the
    // wife and anybody else the husband.
    const bool as_wife = family.husband || (!family.wife && Ind_GetSex(file, spouse) == SexFemale);
    Family_LinkPartner(file, family.marriage, spouse, !as_wife);
    if (partner) Rec_FixSpouseSexes(file, family.marriage);
    // Read back so that the caller's family shows the new partner.
    family = Family_OfMarriage(file, family.marriage);
    return true;
}
