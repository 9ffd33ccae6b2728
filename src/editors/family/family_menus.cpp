// What the menus offer on the family page.

#include "editors/editor_services.h"
#include "editors/family/family_page_state.h"
#include "model/people/individual.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "storage/pages/undo_view.h"
#include "viewkit/command_ids.h"
#include "viewkit/frame/menu_tools.h"

namespace {

constexpr int TypingText = 2;  // "Undo Typing"
constexpr int UndoText = 3220, CopyText = 1639, PasteText = 1640, CutText = 1641, DeleteText = 1765,
              SelectAllText = 1766, SearchTipsText = 1781;

void Gray(Menu menu, std::initializer_list<int> commands) {
    for (const int command : commands) Menu_Gray(menu, command);
}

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
    const Window edit = ControlOf(page, page.now.current);
    const bool in_text =
        FamPage_Control(page.now.current).kind == PageControlKind::Edit && Focus_Get() == edit;
    const bool selected = in_text && !Edit_GetSel(edit).empty();
    const bool may_write = in_text && !page.read_only;
    Menu_GrayAll(menu);
    Menu_Enable(menu, CommandCopy, selected);
    Menu_Enable(menu, CommandCut, selected && may_write);
    Menu_Enable(menu, CommandDelete, selected && may_write);
    Menu_Enable(menu, CommandPaste, may_write);
    Menu_Enable(menu, CommandSelectAll, in_text);
    for (const int command : {CommandFind, CommandMasterSources, CommandReplace}) Menu_Enable(menu, command);
    if (page.read_only) return;
    Menu_Enable(menu, CommandFindErrors);
    UpdateUndo(page, menu, right_click);
}

void UpdateFile(const FamPage& page, Menu menu) {
    if (Ind_GetCount(FileOf(page)) == 0)
        Gray(menu,
             {CommandBackup, CommandExport, CommandExportView, CommandContribute, CommandOfferContribution});
    Gray(menu, {CommandSaveView, CommandSaveViewAs, CommandPublish});
    Gray(menu, {CommandPrint, CommandBatchPrint,
                CommandPageSetup});  // it is printed as a family group sheet: there is none yet
}

void UpdateView(const FamPage& page, Menu menu) {
    if (!FamPage_FocusedPerson(page)) {
        Menu_GrayAll(menu);
        Menu_Enable(menu, CommandIndex, Ind_GetCount(FileOf(page)) > 0);
        Menu_Enable(menu, CommandArchive);
        Menu_EnablePopup(menu, PopupNameSearch);  // holds Archive
    }
    Menu_Enable(menu, CommandOnline);
    Menu_EnablePopup(menu, PopupMoreFamily, page.now.family.marriage != 0);
    Gray(menu, {CommandPageLines, CommandZoom});
    Menu_Gray(menu, CommandSource);  // sources can't be edited yet
}

void UpdatePeople(const FamPage& page, Menu menu) {
    const FamilyFile& file = FileOf(page);
    const RecordNo person = FamPage_PersonOf(page, page.now.current);
    const bool child = IsChildControl(page.now.current);
    // The page can't insert, move, delete, sort or merge people yet, nor mend relationships.
    Gray(menu,
         {CommandInsertChild, CommandMoveChild, CommandDeletePerson, CommandSortChildren, CommandMergeTwo});
    Menu_GrayPopup(menu, PopupFixRelations);
    Menu_Enable(menu, CommandOtherSpouses, person && !child && Rec_GetMarriageCount(file, person) > 0);
    Menu_Enable(menu, CommandOtherParents, child && page.now.family.marriage && person);
    Menu_Enable(menu, CommandAddUnrelated, !page.read_only && Ind_GetCount(file) > 0);
}

}  // namespace

void FamPage_OnInitMenuPopup(FamPage& page, Menu menu) {
    switch (Menu_GetPopupKey(menu)) {
        case PopupFile: UpdateFile(page, menu); break;
        case PopupEdit: UpdateEdit(page, menu); break;
        case PopupView: UpdateView(page, menu); break;
        case PopupPeople: UpdatePeople(page, menu); break;
        case PopupPicture:
        case PopupContents:
        case PopupFormat: Menu_GrayAll(menu); break;
        case PopupBooks:
            // No book is open.
            Gray(menu, {CommandBookProperties, CommandHeaderAndFooter, CommandAddBookItem,
                        CommandEditBookItem, CommandItemProperties, CommandRenameItem, CommandRemoveItem});
            break;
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
    if (page.now.current != id) return;  // the field that was left is refused
    Key_Clear(VK_RBUTTON);

    const Menu menu = CreatePopupMenu();
    const auto add = [menu](int command, int text) {
        Menu_AppendText(menu, command, Text_Format(String_Load(text), {std::u16string()}));
    };
    add(CommandUndo, UndoText);
    AppendMenu(menu, MF_SEPARATOR, 0);
    add(CommandCut, CutText);
    add(CommandCopy, CopyText);
    add(CommandPaste, PasteText);
    add(CommandDelete, DeleteText);
    AppendMenu(menu, MF_SEPARATOR, 0);
    add(CommandSelectAll, SelectAllText);
    UpdateEdit(page, menu, true);
    if (Editor_Services().show_search_tips) {
        AppendMenu(menu, MF_SEPARATOR, 0);
        add(CommandBeginnersGuide, SearchTipsText);
    }
    TrackPopupMenu(menu, Window_ToScreen(page.window, point), page.owner.main_window);
    DestroyMenu(menu);
}
