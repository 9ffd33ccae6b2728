// The People menu and the Source command on the family page: the work is done in relations/ and sources/, and
// here the page follows it.

#include "editors/family/family_page_state.h"
#include "editors/relations/duplicates.h"
#include "editors/relations/relatives_dialogs.h"
#include "editors/sources/source_dialogs.h"
#include "exchange/merge/dialogs/merge_dialog.h"
#include "model/kin/family_ops.h"
#include "storage/pages/undo.h"
#include "texts/editors.h"
#include "viewkit/command_ids.h"
#include "viewkit/view/view_services.h"

namespace {

// An action has begun that leads to this family. Undo leads back to the page as it is now.
void Follow(FamPage& page, const ShownFamily& family) {
    // The action is named before page.now is touched, because the lines below overwrite the family
    // and the row that undo has to come back to.
    FamPage_NameAction(page, Undo_GetAction(FileOf(page)));
    // Another marriage starts at its first child: going from marriage 12 to 15 sets the row back
    // to 1. A family that had no marriage record yet, going from 0 to 15, is still the same people
    // and keeps its row.
    if (family.marriage != page.now.family.marriage && page.now.family.marriage) page.now.first_row = 1;
    page.now.family = family;
    FamPage_DropTypedText(page);
    FamPage_Reload(page);
    // FamPage_Reload enters the field by itself only when it finds page.now changed. The family
    // was already set above, so it may find no difference, and what is left of the earlier typing
    // has to be cleared here.
    FamPage_EnterField(page, page.now.current);
    // While a field is stored the focus is on its way to another, in which the user will go on typing.
    if (!page.committing) FamPage_FocusTo(page, page.now.current);
}

// The child that came last is in sight.
void ScrollToEnd(FamPage& page) {
    page.now.first_row = FamPage_LastFirstRow(page);
    FamPage_Reload(page);
}

// The function returned keeps a reference to the page and must not outlive it. For each child and
// marriage the merge hands back, the user settles the relationship to the parents.
MergePair MergeByDialog(FamPage& page) {
    return [&page](RecordNo first, RecordNo second, int action) {
        FamilyFile& file = FileOf(page);
        for (const auto& [child, marriage] :
             MergeDlg_MergePair(page.window, page.owner, first, second, action)) {
            // A child can have several pairs of parents, so the link is found by its marriage, and
            // looked up anew for each pair.
            const int position = Rec_FindParents(file, marriage, child);
            const ParentLink link = Rec_GetParentLink(file, child, position);
            Rec_SetParentLink(file, child, position,
                              RelDlg_SetRelationship(page.window, file, child, link, false));
            // The link is stored before it is synchronised, once for the father's side and once
            // for the mother's.
            for (const bool father_side : {true, false})
                Rec_SyncParentLinks(file, child, position, father_side);
        }
    };
}

// The family on the page may have become part of another one.
void FollowMerge(FamPage& page, RecordNo survivor) {
    const FamilyFile& file = FileOf(page);
    View_Services().close_find(page.owner);
    const RecordNo shown = page.now.family.marriage;
    // When the marriage shown outlived the merge, the page stays with it and just reads its
    // members again.
    if (Mrg_IsMrg(file, shown)) return Follow(page, Family_AsStored(file, page.now.family));
    // The survivor keeps his part on the page: with the focus in a child's row the family of his
    // parents is shown, otherwise his own preferred marriage.
    const bool child = IsChildControl(page.now.current);
    const RecordNo marriage =
        child ? Rec_GetFirstParents(file, survivor) : Rec_GetPrefMarriage(file, survivor);
    // Without such a marriage, a child stands on the page as a lone child, and anybody else as a
    // family of one.
    Follow(page, marriage ? Family_OfMarriage(file, marriage)
                 : child  ? ShownFamily{.lone_child = survivor}
                          : Family_OfPerson(file, survivor));
}

}  // namespace

void FamPage_RunPeopleCommand(FamPage& page, int command, RelationQuestions& ask) {
    FamilyFile& file = FileOf(page);
    // The command works with a copy. page.now keeps the family as shown until Follow, which
    // compares the marriages of the two.
    ShownFamily family = page.now.family;
    const int current = page.now.current;
    const RecordNo person = FamPage_PersonOf(page, current);
    // Places among the children count from 1 and rows on the page from 0: with first_row 5, the
    // third row is 5 + 2 = 7. Outside the children's rows the place is 0.
    const int position = IsChildControl(current) ? page.now.first_row + RowOf(current) : 0;
    bool changed = false;
    switch (command) {
        case CommandAttachChild: changed = Rel_AttachChild(file, family, ask); break;
        case CommandAttachSpouse: changed = Rel_AttachSpouse(file, family, ask); break;
        case CommandDetachChild: changed = Rel_DetachChild(file, family, person, ask); break;
        case CommandDetachSpouse: changed = Rel_DetachSpouse(file, family, person, ask); break;
        case CommandDeletePerson: changed = Rel_DeleteFocused(file, family, person, ask); break;
        case CommandInsertChild: changed = Rel_InsertChild(file, family, position, ask); break;
        case CommandMoveChild: changed = Rel_MoveChild(file, family, position, page.move, ask); break;
        case CommandSortChildren: changed = Rel_SortChildren(file, family, ask); break;
        case CommandMergeTwo:
            // A merge moves the page through FollowMerge and leaves changed false, so that Follow
            // isn't run a second time below.
            if (Rel_MergeSpecific(file, family, person, ask, MergeByDialog(page))) FollowMerge(page, person);
            break;
    }
    if (changed) Follow(page, family);
    FamPage_UpdateStatus(page, true, false);
    if (!changed) return;
    // Follow sends the focus back to the field it was in, which may be a date. A child just
    // inserted needs a name first, so the name field of the same row gets the focus afterwards.
    if (command == CommandInsertChild) FamPage_FocusTo(page, InRow(ChildName, RowOf(page.now.current)));
    if (command == CommandAttachChild) ScrollToEnd(page);
    if (command == CommandAttachChild || command == CommandAttachSpouse) {
        View_Services().close_find(page.owner);
        // The message comes last, when the page behind it already shows the new family.
        ask.Done(Rel_Text(Text::Attached));
    }
    if (command == CommandDetachChild || command == CommandDetachSpouse) ask.Done(Rel_Text(Text::Detached));
}

bool FamPage_CheckDuplicates(FamPage& page, RecordNo person) {
    RelationDialogs ask(FileOf(page), page.window);
    const RecordNo survivor =
        Rel_CheckDuplicates(FileOf(page), page.now.family, person, ask, MergeByDialog(page));
    // After a merge page.now may hold another family, so a caller that gets true must not go on
    // with what it read from the page before.
    if (survivor) FollowMerge(page, survivor);
    return survivor != 0;
}

bool FamPage_HasSource(const FamPage& page) {
    const PageControl& control = FamPage_Control(page.now.current);
    // Three things are needed: a control that can cite, a field code, which the third fact can
    // lack, and a record, which an empty row or a missing partner doesn't have.
    return control.cites && FamPage_Field(page, control) && FamPage_RecordOf(page, control).number;
}

void FamPage_EditSources(FamPage& page) {
    if (!FamPage_HasSource(page)) return;
    const PageControl& control = FamPage_Control(page.now.current);
    const CitedFact fact{FamPage_RecordOf(page, control), FamPage_Field(page, control)};
    // The family stays the same, but Follow is still needed: it names the action for undo and
    // loads the page again.
    if (Src_RunSourcesDialog(page.window, FileOf(page), fact, {.read_only = page.read_only}))
        Follow(page, page.now.family);
}
