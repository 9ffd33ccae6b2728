// What the menus offer on the family page.

#include "editors/family_page_state.h"
#include "model/individual.h"
#include "platform/base/texts.h"
#include "platform/ui/controls.h"
#include "platform/ui/input.h"
#include "storage/undo_view.h"
#include "viewkit/menu_tools.h"
#include "viewkit/view_commands.h"

namespace {

// Enables and grays the entries of a menu before it is seen. FamPage_OnInitMenuPopup goes by the
// key of the popup and leaves the Edit and People menus to UpdateEdit and UpdatePeople, which
// judge by the current control, the focus and the records. FamPage_OnContextMenu builds a menu for
// the field under the mouse, moves the focus there and has UpdateEdit set it, so that both menus
// follow the same rules.
constexpr int TypingText = 2;  // "Undo Typing"

void UpdateUndo(const FamPage& page, Menu menu, bool right_click) {
    // The same choice as in FamPage_Undo: typing is offered only while no action of the file
    // stands, otherwise the menu would name another step than the one taken back.
    if (page.typing.control && Undo_GetAction(FileOf(page)) == 0) {
        const auto set = right_click ? Undo_SetPopupMenuText : Undo_SetMenuText;
        set(menu, CommandUndo, !page.typing.undone, TypingText);
    } else {
        const auto update = right_click ? Undo_UpdatePopupMenu : Undo_UpdateMenu;
        update(&FileOf(page), menu, CommandUndo);
    }
}

void UpdateEdit(const FamPage& page, Menu menu, bool right_click = false) {
    const Window edit = ControlOf(page, page.now.current);
    // now.current stays as it is when the focus leaves the page, so the focus is asked too.
    const bool in_text =
        FamPage_Control(page.now.current).kind == PageControlKind::Edit && Focus_Get() == edit;
    const bool selected = in_text && !Edit_GetSel(edit).empty();
    const bool may_write = in_text && !page.read_only;
    // Everything is grayed first and then enabled by name, so whatever isn't named below stays
    // gray. UpdateUndo must come after this.
    Menu_GrayAll(menu);
    // Copying changes nothing and needs only a selection, so it is offered on a read-only page
    // too.
    Menu_Enable(menu, CommandCopy, selected);
    Menu_Enable(menu, CommandCut, selected && may_write);
    Menu_Enable(menu, CommandDelete, selected && may_write);
    Menu_Enable(menu, CommandPaste, may_write);
    Menu_Enable(menu, CommandSelectAll, in_text);
    if (page.read_only) return;
    UpdateUndo(page, menu, right_click);
    for (const int command : {CommandFind, CommandFindErrors, CommandMasterSources, CommandReplace})
        Menu_Enable(menu, command);  // finding needs no text
}

void UpdatePeople(const FamPage& page, Menu menu) {
    const FamilyFile& file = FileOf(page);
    const PageOwner owner = FamPage_Control(page.now.current).owner;
    const RecordNo person = FamPage_PersonOf(page, page.now.current);
    const bool child = owner == PageOwner::Child;
    // The page can't insert, move, delete, sort or merge people yet, nor mend relationships.
    for (const int command :
         {CommandInsertChild, CommandMoveChild, CommandDeletePerson, CommandSortChildren, CommandMergeTwo})
        Menu_Gray(menu, command);
    Menu_GrayPopup(menu, PopupFixRelations);
    // One marriage is enough here and for the button on the page, whose picture changes only from
    // the second one on.
    Menu_Enable(menu, CommandOtherSpouses, person && !child && Rec_GetMarriageCount(file, person) > 0);
    // An empty child row has no person, and a child shown without a marriage has no parents here
    // to exchange for others.
    Menu_Enable(menu, CommandOtherParents, child && page.now.family.marriage && person);
    Menu_Enable(menu, CommandAddUnrelated, !page.read_only && Ind_GetCount(file) > 0);
}

}  // namespace

void FamPage_OnInitMenuPopup(FamPage& page, Menu menu) {
    if (!page.owner.file) return;
    const bool people = Ind_GetCount(FileOf(page)) > 0;
    switch (Menu_GetPopupKey(menu)) {
        case PopupFile:
            if (!people)
                for (const int command : {CommandBackup, CommandExport, CommandExportView, CommandContribute,
                                          CommandOfferContribution})
                    Menu_Gray(menu, command);
            for (const int command : {CommandSaveView, CommandSaveViewAs, CommandPublish, CommandPreview})
                Menu_Gray(menu, command);
            for (const int command : {CommandPrint, CommandBatchPrint, CommandPageSetup})
                Menu_Gray(menu, command);  // the page can't be printed yet
            break;
        case PopupEdit: UpdateEdit(page, menu); break;
        case PopupPeople: UpdatePeople(page, menu); break;
        case PopupPicture:
        case PopupContents:
        case PopupFormat: Menu_GrayAll(menu); break;
        case PopupBooks:
            for (const int command :
                 {CommandBookProperties, CommandHeaderAndFooter, CommandAddBookItem, CommandEditBookItem,
                  CommandItemProperties, CommandRenameItem, CommandRemoveItem})
                Menu_Gray(menu, command);  // no book is open
            break;
        // FamPage_FocusedPerson falls back on the partners and the first child row, so an empty
        // field alone doesn't gray this menu.
        case PopupMoreIndividual:
            if (!FamPage_FocusedPerson(page)) Menu_GrayAll(menu);
            break;
        case PopupMoreFamily:
            if (!page.now.family.marriage) Menu_GrayAll(menu);
            break;
        case PopupView: {
            if (!people) Menu_GrayAll(menu);
            // After the graying, so that these two stay open in a file without people.
            Menu_Enable(menu, CommandOnline);
            Menu_Enable(menu, CommandArchive);
            Menu_EnablePopup(menu, PopupMoreIndividual, FamPage_FocusedPerson(page) != 0);
            Menu_EnablePopup(menu, PopupMoreFamily, page.now.family.marriage != 0);
            Menu_Gray(menu, CommandPageLines);
            Menu_Gray(menu, CommandSource);  // sources can't be edited yet
            Menu_Gray(menu, CommandZoom);
            break;
        }
        default: break;
    }
}

void FamPage_OnContextMenu(FamPage& page, Point point) {
    const Window field = Window_ChildAt(page.window, point);
    const int id = Window_Id(field);
    if (FamPage_Control(id).kind != PageControlKind::Edit) return;
    // Sent and not posted as in FamPage_FocusTo: UpdateEdit below asks for the focus and
    // now.current, which must have moved by then. The field that is left is stored on the way.
    Window_SendMessage(page.window, WM_NEXTDLGCTL, reinterpret_cast<WParam>(field), 1);
    Key_Clear(VK_RBUTTON);

    const Menu menu = CreatePopupMenu();
    const auto add = [menu](int command, int text) {
        // The keys behind the tab are for the menu bar.
        const std::u16string words = Text_Format(String_Load(text), {std::u16string()});
        // Of "Copy", a tab and "Ctrl+C" only "Copy" is left. Without a tab, find gives npos and
        // the whole text stays.
        AppendMenu(menu, MF_STRING, command, words.substr(0, words.find(u'\t')));
    };
    add(CommandUndo, 3220);
    AppendMenu(menu, MF_SEPARATOR, 0);
    add(CommandCut, 1641);
    add(CommandCopy, 1639);
    add(CommandPaste, 1640);
    add(CommandDelete, 1765);
    AppendMenu(menu, MF_SEPARATOR, 0);
    add(CommandSelectAll, 1766);
    // Only now, when the entries it enables are there.
    UpdateEdit(page, menu, true);
    TrackPopupMenu(menu, Window_ToScreen(page.window, point), page.owner.main_window);
    // Windows destroys only menus that belong to a window, so this one has to be destroyed here.
    DestroyMenu(menu);
}
