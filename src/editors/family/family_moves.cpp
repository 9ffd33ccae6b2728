// From one family to another: parents, spouses, children, siblings.

#include "editors/family/family_page_state.h"
#include "editors/relations/relatives_dialogs.h"
#include "model/fields/field_text.h"
#include "model/kin/family_ops.h"
#include "model/names/name_format.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "storage/pages/undo.h"
#include "storage/styles/view_type.h"
#include "texts/editors.h"
#include "texts/undo.h"
#include "viewkit/view/view_services.h"

namespace {

// Takes the page from one family to another and, for new partners or parents, prepares a family
// that is still to be typed in. The simple moves work out a person or marriage, note it in the
// history and leave the loading to FamPage_Show. The two dialog-driven moves first name the undo
// action for what the dialog did, then show the chosen family or make a new one. In the latter
// case the records are changed and the action is kept before the page is shown. AskAbout puts the
// yes-or-no questions on the way, with No as the default button.
bool AskAbout(const FamPage& page, int text, RecordNo person) {
    return MsgBox_StringId(page.window, text, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2, {},
                           {Rec_IndName(FileOf(page), person, NameFull)}) == IDYES;
}

}  // namespace

void FamPage_AddToHistory(FamPage& page, RecordNo individual, RecordNo marriage) {
    if (!page.owner.archive_mode)
        View_Services().add_to_history(page.owner, FamilyPage, individual, marriage);
}

void FamPage_ShowParents(FamPage& page, RecordNo individual) {
    if (!individual) return;
    const FamilyFile& file = FileOf(page);
    const RecordNo parents = Rec_GetFirstParents(file, individual);
    // The history entry is for a parent, not for the child. If 12 has no parents, the entry is 0
    // and 0, and the page gets child 12 without a marriage.
    const RecordNo parent = parents ? Rec_GetSpouse(file, 0, parents) : 0;
    FamPage_AddToHistory(page, parent, parent ? parents : 0);
    // Without parents the child stands alone: typing their names makes them.
    FamPage_Show(page, {.marriage = parents, .child = individual});
}

void FamPage_ShowPerson(FamPage& page, RecordNo individual) {
    if (!individual) return;
    // The marriage is looked up for the history alone; FamPage_Show finds the preferred one itself
    // when given just an individual.
    FamPage_AddToHistory(page, individual, Rec_GetPrefMarriage(FileOf(page), individual));
    FamPage_Show(page, {.individual = individual});
}

void FamPage_ShowNobody(FamPage& page) {
    FamPage_AddToHistory(page, 0, 0);
    FamPage_Show(page, {});
}

void FamPage_WalkSiblings(FamPage& page, bool next) {
    const PageOwner owner = FamPage_Control(page.now.current).owner;
    // Only on a husband's or wife's field does this lead to another family; elsewhere it moves
    // through the child rows already on the page.
    if (owner != PageOwner::Husband && owner != PageOwner::Wife) {
        FamPage_MoveInChildren(page, next ? VK_DOWN : VK_UP);
        return;
    }
    const RecordNo person = FamPage_PersonOf(page, page.now.current);
    if (!person) return;
    if (const RecordNo sibling = Rec_GetSibling(FileOf(page), person, 1, next))
        FamPage_Show(page, {.individual = sibling});
    else
        MsgBox_Warning(page.window, next ? Text::NoNextSibling : Text::NoPreviousSibling);
}

void FamPage_OtherSpouses(FamPage& page, RecordNo individual) {
    FamilyFile& file = FileOf(page);
    const ShownFamily& family = page.now.family;
    if (!individual || (individual != family.husband && individual != family.wife) ||
        !Rec_GetMarriageCount(file, individual))
        return;
    const SpouseChoice choice = RelDlg_ChooseSpouse(
        file, individual, {.marriage = family.marriage, .can_create = true, .read_only = page.read_only},
        page.window);
    if (choice.acts) FamPage_NameAction(page, Undo::OtherSpouses);
    if (choice.marriage && choice.marriage != family.marriage) {
        FamPage_AddToHistory(page, individual, choice.marriage);
        FamPage_Show(page, {.marriage = choice.marriage, .individual = individual});
    }
    if (!choice.create) return;
    UndoAction action(file);  // the dialog's
    RecordNo marriage = 0;
    // The order saves a needless question: it is put only when there are children who can still
    // get parents. After No, marriage stays 0 and the individual is shown alone, ready for a new
    // partner.
    if (FamPage_ChildCount(page) > 0 && Family_ChildrenCanGetParents(file, family) &&
        AskAbout(page, Text::ChildrenOfBoth, individual))
        marriage = Family_ForNewSpouse(file, family, individual, true);
    Cache_MarkChanged(file);  // undo leads back, whether or not a record has changed
    action.Keep();
    FamPage_Show(page, {.marriage = marriage, .individual = individual, .alone = true});
}

void FamPage_OtherParents(FamPage& page, RecordNo individual) {
    FamilyFile& file = FileOf(page);
    ShownFamily& family = page.now.family;
    if (!individual || individual == family.husband || individual == family.wife) return;
    // Where the shown family stands among this person's parents. 0, for no family or not found,
    // becomes 1 in the dialog call below.
    const int position = family.marriage ? Rec_FindParents(file, family.marriage, individual) : 0;
    const ParentsChoice choice =
        RelDlg_OtherParents(file, individual, position > 0 ? position : 1, page.read_only, page.window);
    if (choice.acts) FamPage_NameAction(page, Undo::OtherParents);
    if (choice.marriage && choice.marriage != family.marriage)
        FamPage_Show(page, {.marriage = choice.marriage, .child = individual});
    if (!choice.create) return;
    UndoAction action(file);  // the dialog's
    // The person is one of the children counted, so it takes more than one before there are
    // siblings to ask about.
    const bool siblings = FamPage_ChildCount(page) > 1 && Family_ChildrenCanGetParents(file, family) &&
                          AskAbout(page, Text::AskAttachSiblings, individual);
    const RecordNo marriage = Family_ForNewParents(file, family, individual, choice.parents, siblings);
    Cache_MarkChanged(file);
    action.Keep();
    // Must be set before FamPage_Show. Without a marriage record the parents are yet to be typed
    // in, and the ties have to last until then; with one, the flag is cleared.
    page.keep_ties = marriage == 0;
    FamPage_Show(page, {.marriage = marriage, .child = individual, .alone = true});
}
