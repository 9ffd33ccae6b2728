// Somebody leaves a family: Detach Child, Detach Spouse and Delete Individual. A family of which less than
// two remain is dissolved.

#include <algorithm>

#include "editors/relations/people_commands.h"
#include "model/facts/facts.h"
#include "model/kin/family_ops.h"
#include "model/people/attachment_list.h"
#include "storage/books/book_objects.h"
#include "storage/file/preferences.h"
#include "storage/objects/attachment.h"
#include "storage/pages/undo.h"
#include "texts/editors.h"
#include "texts/undo.h"

namespace {

// One less, and the family is gone with something that was entered about it. Children who leave together
// count as one.
bool Rel_FamilyWouldLoseData(const FamilyFile& file, RecordNo marriage, bool count_children = true) {
    if (!marriage) return false;
    // With two members or fewer, one departure dissolves the family. Husband, wife and one child
    // make 3, so nothing is lost; a husband with three children who leave together counts 1 + 1 =
    // 2, and what was entered would go.
    const int members = (Rec_GetHusband(file, marriage) != 0) + (Rec_GetWife(file, marriage) != 0) +
                        (count_children ? Rec_GetChildCount(file, marriage) : 1);
    return members <= 2 && Rel_HoldsData(file, marriage);
}

bool Confirm(RelationQuestions& ask, const std::u16string& question, bool loses_data, int warning) {
    return ask.Confirm(loses_data ? question + Rel_Text(warning) : question, RelationQuestions::Warning);
}

// Who remains in sight when `gone` has left. `children` are those that the family had before.
ShownFamily WhatRemains(const FamilyFile& file, ShownFamily family, RecordNo gone,
                        const std::vector<RecordNo>& children) {
    // Runs after the change to the file. A dissolved family no longer tells who was in it, so the
    // child who stays is taken from the list made beforehand.
    for (RecordNo* member : {&family.husband, &family.wife, &family.lone_child})
        if (*member == gone) *member = 0;
    if (!Mrg_IsMrg(file, family.marriage))
        for (const RecordNo child : children)
            if (child != gone) family.lone_child = child;
    family = Family_AsStored(file, family);
    // Parents typed above a child who has some by birth are others.
    if (family.lone_child && Rec_GetFather(file, family.lone_child, true)) family.to_father = {ParentageStep};
    if (family.lone_child && Rec_GetMother(file, family.lone_child, true)) family.to_mother = {ParentageStep};
    return family;
}

bool IsPartner(const ShownFamily& family, RecordNo person) {
    return person && (person == family.husband || person == family.wife);
}

// The empty place isn't that of a parent by birth for children who have another family.
void LoosenTies(FamilyFile& file, RecordNo marriage, bool father_side) {
    // A child with no other family keeps its tie, and a side that isn't natural stays as it is.
    // The link is a copy, so the new parentage takes effect with Rec_SetParentLink.
    for (const RecordNo child : Rec_GetChildren(file, marriage)) {
        if (Rec_GetParentsCount(file, child) < 2) continue;
        const int position = Rec_FindParents(file, marriage, child);
        ParentLink link = Rec_GetParentLink(file, child, position);
        ParentSide& side = father_side ? link.father : link.mother;
        if (side.parentage != ParentageNatural) continue;
        side.parentage = ParentageStep;
        Rec_SetParentLink(file, child, position, link);
    }
}

bool ConfirmDeletion(const FamilyFile& file, const ShownFamily& family, RecordNo person,
                     RelationQuestions& ask) {
    const bool partner = IsPartner(family, person);
    const std::vector<TextArg> name{Rel_Name(file, person)};
    std::vector<RecordNo> families = Rec_GetMarriages(file, person);
    // For a partner further marriages count, for a child further parents. This has to be worked
    // out before the parents' families join the list, or they would be counted as marriages.
    const bool has_others = partner ? families.size() > 1 : Rec_GetParentsCount(file, person) > 1;
    for (const ParentLink& link : Rec_GetParentLinks(file, person)) families.push_back(link.marriage);
    std::vector<RecordRef> deleted{IndRef(person)};
    // The person leaves them all, so each is checked for being dissolved with its data. One hit
    // makes the list longer than 1, which adds the warning below.
    for (const RecordNo each : families)
        if (Rel_FamilyWouldLoseData(file, each)) deleted.push_back(MrgRef(each));
    const std::u16string question = has_others
                                        ? Rel_Text(partner ? Text::HasMarriages : Text::HasParents, name) +
                                              Rel_Text(Text::AskDeleteAnyway, name)
                                        : Rel_Text(Text::AskDeletePerson, name);
    // An attachment goes with its owner, the person or one of those families, and the texts that
    // use it are named in the question.
    const auto goes = [&](RecordRef owner) { return std::ranges::count(deleted, owner) > 0; };
    return Confirm(ask, question + Rel_WarnOfTexts(file, goes), deleted.size() > 1, Text::DeletingLosesData);
}

}  // namespace

// Lists the titles of texts with an attachment whose owner `goes` accepts. When there are none the
// result is empty, so it can be added to a question as it is.
std::u16string Rel_WarnOfTexts(const FamilyFile& file, const std::function<bool(RecordRef owner)>& goes) {
    std::u16string list;
    for (const std::u16string& title : Book_ListTextsWith(file, [&](RecordNo attachment) {
             const RecordNo individual = Attch_GetIndOwner(file, attachment);
             return goes(individual ? IndRef(individual) : MrgRef(Attch_GetMrgOwner(file, attachment)));
         }))
        list += u'\n' + title;
    return list.empty() ? list : Rel_Text(Text::DeletingTakesFromTexts, {list});
}

bool Rel_HoldsData(const FamilyFile& file, RecordNo marriage) {
    // Decides both whether to warn before a family is dissolved and whether AddWithSiblings may
    // clear one away. A kind other than MarriageMarried is enough by itself.
    return Mrg_HasData(file, marriage) || Rec_GetScrapbookCount(file, MrgRef(marriage)) > 0 ||
           !Fact_IsEmpty(Fact_Get(file, MrgRef(marriage), MRG_DATE_0, 0)) ||
           Mrg_GetKind(file, marriage) != MarriageMarried;
}

bool Rel_DetachChild(FamilyFile& file, ShownFamily& family, RecordNo person, RelationQuestions& ask) {
    if (!Family_HasChild(file, family, person)) return ask.Tell(Rel_Text(Text::ChooseChildToDetach)), false;
    if (!family.marriage) return ask.Tell(Rel_Text(Text::NoFamily)), false;
    const std::vector<RecordNo> children = Family_Children(file, family);
    const std::vector<TextArg> name{Rel_Name(file, person)};
    // The siblings are offered only when this is the sole family of all of them. Saying no doesn't
    // cancel: the question that follows is then about the one child.
    const bool siblings =
        children.size() > 1 &&
        std::ranges::all_of(children, [&](RecordNo n) { return Rec_GetParentsCount(file, n) == 1; }) &&
        ask.WithSiblings(Rel_Text(Text::AskDetachSiblings, name), false);
    if (!Confirm(ask, Rel_Text(siblings ? Text::AskDetachChildAndSiblings : Text::AskDetachChild, name),
                 Rel_FamilyWouldLoseData(file, family.marriage, !siblings), Text::DetachingLosesData))
        return false;

    const UndoAction action(file, Undo::DetachChild);
    if (siblings) {
        const RecordNo together = Rec_NewMrg(file);  // they stay brothers and sisters
        Rec_MoveChildren(file, family.marriage, together);
        // With both parents left the old family lives on and stays in view; with one or none it is
        // dissolved, and the siblings' new family is shown instead.
        if (Rec_DissolveIfAlone(file, family.marriage)) family = Family_OfMarriage(file, together);
    } else {
        Rec_RemoveChild(file, family.marriage, person);
        Rec_DissolveIfAlone(file, family.marriage);
        // Comes last, since WhatRemains looks whether the family still exists.
        family = WhatRemains(file, family, person, children);
    }
    return true;
}

bool Rel_DetachSpouse(FamilyFile& file, ShownFamily& family, RecordNo person, RelationQuestions& ask) {
    if (!IsPartner(family, person)) return ask.Tell(Rel_Text(Text::NoSpouseFocused)), false;
    if (!family.marriage) return ask.Tell(Rel_Text(Text::NoFamily)), false;
    const std::vector<RecordNo> children = Family_Children(file, family);
    // The question names the spouse or, if there are children, the first of them.
    const RecordNo other = children.empty() ? Rec_GetSpouse(file, person, family.marriage) : children.front();
    if (!Confirm(ask,
                 Rel_Text(children.empty() ? Text::AskPartner : Text::AskParent,
                          {Rel_Name(file, person), Rel_Name(file, other)}),
                 Rel_FamilyWouldLoseData(file, family.marriage), Text::DetachingLosesData))
        return false;

    const UndoAction action(file, Undo::DetachSpouse);
    Rec_RemoveMarriage(file, person, family.marriage);
    // A dissolved family has no ties left to loosen. The side is found from `family` while it
    // still shows the person; WhatRemains clears that place.
    if (!Rec_DissolveIfAlone(file, family.marriage))
        LoosenTies(file, family.marriage, person == family.husband);
    family = WhatRemains(file, family, person, children);
    return true;
}

bool Rel_DeleteFocused(FamilyFile& file, ShownFamily& family, RecordNo person, RelationQuestions& ask) {
    if (!person) return ask.Tell(Rel_Text(Text::ChooseWhomToDelete)), false;
    if (!ConfirmDeletion(file, family, person, ask)) return false;
    const std::vector<RecordNo> children = Family_Children(file, family);
    // Where to go if nobody remains in view: from a partner to his parents' family, from a child
    // to its own marriage. It must be read while the links still exist.
    const RecordNo nearest =
        IsPartner(family, person) ? Rec_GetFirstParents(file, person) : Rec_GetPrefMarriage(file, person);

    const UndoAction action(file, Undo::DeleteIndividual);
    // Likewise asked beforehand, while the person's record is still there.
    const bool was_current = DBPrefsGetCurrentInd(file) == person;
    Rec_DeleteWithLinks(file, person);
    family = WhatRemains(file, family, person, children);
    // The deletion may have dissolved that family too, hence the check before it is shown.
    if (Rel_CountMembers(file, family) == 0)
        family = Mrg_IsMrg(file, nearest) ? Family_OfMarriage(file, nearest) : Family_OfSomebody(file);
    else if (was_current)
        DBPrefsSetCurrentInd(file,
                             Family_Partner(family) ? Family_Partner(family) : Family_Child(file, family, 1));
    return true;
}
