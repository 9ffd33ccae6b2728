// What the menus offer on the family page.

#include "editors/editor_services.h"
#include "editors/family/family_page_state.h"
#include "editors/page/page_menus.h"
#include "model/people/individual.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "storage/pages/undo_view.h"
#include "texts/editors.h"
#include "viewkit/command_ids.h"
#include "viewkit/frame/menu_tools.h"

namespace {

// Decides which commands are gray, enabled or reworded when a menu opens on the family page, and
// builds the field's own menu for the right mouse button. FamPage_OnInitMenuPopup lets
// Page_UpdateMenu run first, then picks a correction by the popup's key, judged mostly by
// page.now: the current control, the person under it and the family shown. The context menu takes
// another route and shares UpdateEdit with it.
constexpr int TypingText = 2;  // "Undo Typing"

// Typed text is offered only while the file has no action of its own to take back; otherwise the
// storage's undo words the item. With typing.undone false the item offers Undo, with true Redo.
// right_click must match the kind of menu passed in, since it picks the call.
void UpdateUndo(const FamPage& page, Menu menu, bool right_click) {
    if (page.typing.control && Undo_GetAction(FileOf(page)) == 0) {
        const auto set = right_click ? Undo_SetPopupMenuText : Undo_SetMenuText;
        set(menu, CommandUndo, !page.typing.undone, TypingText);
    } else {
        const auto update = right_click ? Undo_UpdatePopupMenu : Undo_UpdateMenu;
        update(&FileOf(page), menu, CommandUndo);
    }
}

void UpdateEdit(const FamPage& page, Menu menu, bool right_click = false) {
    // A current edit control without the focus counts as no field, so both tests must hold before
    // its window is passed on.
    const Window edit = ControlOf(page, page.now.current);
    const bool in_text =
        FamPage_Control(page.now.current).kind == PageControlKind::Edit && Focus_Get() == edit;
    Page_UpdateEditMenu(menu, in_text ? edit : nullptr, page.read_only);
    Menu_Enable(menu, CommandBeginnersGuide);  // in the field's own menu
    if (!page.read_only) UpdateUndo(page, menu, right_click);
}

void UpdateFile(const FamPage& page, Menu menu) {
    if (Ind_GetCount(FileOf(page)) == 0)
        Page_Gray(menu, {CommandBackup, CommandExport, CommandExportView, CommandContribute,
                         CommandPublishPeople, CommandPrint, CommandBatchPrint});
}

void UpdateView(const FamPage& page, Menu menu) {
    // Graying comes first because it covers the whole popup; what makes sense without a person is
    // then enabled again. The lines after this block run in both cases and have the last word on
    // their commands.
    if (!FamPage_FocusedPerson(page)) {
        Menu_GrayAll(menu);
        Menu_Enable(menu, CommandIndex, Ind_GetCount(FileOf(page)) > 0);
        Menu_Enable(menu, CommandGroupSheet);  // as a blank form
        Menu_Enable(menu, CommandArchive);
        Menu_EnablePopup(menu, PopupNameSearch);  // holds Archive
    }
    Menu_Enable(menu, CommandOnline);
    Menu_EnablePopup(menu, PopupMoreFamily, page.now.family.marriage != 0);
    Page_Gray(menu, {CommandPageLines, CommandZoom});
    Menu_Enable(menu, CommandSource, FamPage_HasSource(page));
}

void UpdatePeople(const FamPage& page, Menu menu) {
    const FamilyFile& file = FileOf(page);
    // This is 0 on the marriage's controls, while FamPage_FocusedPerson takes the nearest person.
    // On the marriage date Delete is therefore gray, though Merge may be enabled.
    const RecordNo person = FamPage_PersonOf(page, page.now.current);
    const bool child = IsChildControl(page.now.current);
    const int children = FamPage_ChildCount(page);
    const bool has_order = page.now.family.marriage && children > 0;
    Menu_Enable(menu, CommandInsertChild, child && children > 0 && children < MostRelatives);
    // Once a move has begun, the command stays enabled wherever the focus goes, so that it can be
    // finished. Beginning one takes two children: with a single child Sort is enabled and Move is
    // not.
    Menu_Enable(menu, CommandMoveChild, page.move.child || (has_order && children > 1));
    Menu_SetTextId(menu, CommandMoveChild, page.move.child ? Text::FinishMove : Text::MoveChild);
    Menu_Enable(menu, CommandSortChildren, has_order);
    Menu_Enable(menu, CommandDeletePerson, person != 0);
    Menu_Enable(menu, CommandMergeTwo, FamPage_FocusedPerson(page) != 0);
    Menu_EnablePopup(menu, PopupFixRelations, FamPage_FocusedPerson(page) != 0);
    Menu_Enable(menu, CommandOtherSpouses, person && !child && Rec_GetMarriageCount(file, person) > 0);
    Menu_Enable(menu, CommandOtherParents, child && page.now.family.marriage && person);
    Menu_Enable(menu, CommandAddUnrelated, !page.read_only && Ind_GetCount(file) > 0);
}

void UpdateFixRelations(const FamPage& page, Menu menu) {
    // Detaching needs a marriage and a person exactly under the current control; a child's row
    // then enables one command, a spouse's field the other.
    const bool in_family = page.now.family.marriage && FamPage_PersonOf(page, page.now.current);
    Menu_Enable(menu, CommandDetachChild, in_family && IsChildControl(page.now.current));
    Menu_Enable(menu, CommandDetachSpouse, in_family && !IsChildControl(page.now.current));
    if (!FamPage_FocusedPerson(page)) Page_Gray(menu, {CommandAttachChild, CommandAttachSpouse});
}

}  // namespace

void FamPage_OnInitMenuPopup(FamPage& page, Menu menu) {
    // Must stay ahead of the switch, whose cases correct what this sets.
    Page_UpdateMenu(menu);
    switch (Menu_GetPopupKey(menu)) {
        case PopupFile: UpdateFile(page, menu); break;
        case PopupEdit: UpdateEdit(page, menu); break;
        case PopupView: UpdateView(page, menu); break;
        case PopupPeople: UpdatePeople(page, menu); break;
        case PopupPicture: Page_OfferPictures(menu, !page.read_only && FamPage_FocusedPerson(page)); break;
        case PopupFixRelations: UpdateFixRelations(page, menu); break;
        case PopupMoreIndividual:
            if (!FamPage_FocusedPerson(page)) Menu_GrayAll(menu);
            break;
        case PopupMoreFamily:
            if (!page.now.family.marriage) Menu_GrayAll(menu);
            break;
        case PopupSearch:
            if (Ind_GetCount(FileOf(page)) == 0) Menu_GrayAll(menu);
            break;
        default: break;
    }
}

void FamPage_OnContextMenu(FamPage& page, Point point) {
    const Window field = Window_ChildAt(page.window, point);
    const int id = Window_Id(field);
    if (FamPage_Control(id).kind != PageControlKind::Edit) return;
    // What is selected in the field with the focus stays so: it is what the user wants to copy.
    if (Focus_Get() != field)
        Window_SendMessage(page.window, WM_NEXTDLGCTL, reinterpret_cast<WParam>(field), 1);
    // The focus message was sent, not posted, so the current control already tells whether the
    // move succeeded.
    if (page.now.current != id) return;  // the field that was left is refused
    Key_Clear(VK_RBUTTON);

    const Menu menu = Page_MakeFieldMenu();
    UpdateEdit(page, menu, true);
    if (Editor_Services().show_search_tips) Page_AppendToMenu(menu, CommandBeginnersGuide, Text::SearchTips);
    TrackPopupMenu(menu, Window_ToScreen(page.window, point), page.owner.main_window);
    DestroyMenu(menu);
}
