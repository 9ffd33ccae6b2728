/*
 * Runs the search field in the toolbar: typing moves the view to the name that fits, and the keys
 * for moving in a list go to the view while the field keeps the focus. The box owns a record that
 * its window procedure creates and deletes. The field's own procedure is replaced, so that keys
 * are looked at before the field gets them, while changes of its text come back as notices. The
 * names searched are kept with the family file and listed anew when its marked list changes.
 */
#include "shell/toolbar/name_box.h"

#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/menus/menu.h"
#include "platform/ui/windows/input.h"
#include "search/index/people_rows_control.h"
#include "storage/pages/undo_view.h"
#include "texts/undo.h"
#include "viewkit/command_ids.h"
#include "viewkit/frame/key_state.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/view/view_messages.h"

namespace {

constexpr int Field = 1001, LongestName = 53;

struct NameBox {
    MainState& main;
    // The one that the field had before. FieldProc hands it whatever it doesn't deal with itself.
    WindowProc field_procedure = nullptr;
};

// Null before WM_INITDIALOG has stored the record and after WM_NCDESTROY has taken it out.
NameBox* BoxOf(Window window) { return FromParam<NameBox>(Window_GetLong(window, SLOT_DIALOG_RECORD)); }

void SetFocusPane(const NameBox& box, Window pane) {
    Window_SendMessage(box.main.app.main_window, MAIN_SET_FOCUS_PANE, PaneFocus, AsParam(pane));
}

// The names that the view lists.
struct ListedNames {
    // A value that no real revision has, so the first call makes the list.
    std::uint64_t revision = UINT64_MAX;  // of the file's marked list
    PeopleList list;
};

const PeopleList& NamesOf(const FamilyFile& file) {
    // A reference to what is kept with the file, so that the assignment below lasts. The list
    // answered is good until the next call that finds another revision.
    auto& names = File_State<ListedNames>(file);
    if (const std::uint64_t revision = NameNdx_GetRevision(file); names.revision != revision)
        names = {revision, PeopleList(file, IndList::Marked)};
    return names.list;
}

void Search(const NameBox& box, const std::u16string& typed) {
    const AppState& app = box.main.app;
    // An emptied field leaves the selection where it is.
    if (typed.empty() || !app.file) return;
    Telemetry("Toolbar->Find", "Name Fast Search");
    // Row 0 is a hit, too; only a negative number means that no name fits. Posted, so the field is
    // done with its change before the view moves.
    if (const int row = NamesOf(*app.file).FindTyped(typed); row >= 0)
        Window_PostMessage(app.view, VIEW_GO_TO_ROW, 0, row);
}

void ReadAhead(Window window, const NameBox& box) {
    constexpr int timer = 1, pause = 10;
    // Reads a little at each tick, so that typing isn't held up, and ends when nothing is left or
    // the file is closed. The names are asked for anew each time, as the list may have been
    // replaced since. The record is held by reference, which works because it lives as long as the
    // window.
    Timer_Set(window, timer, pause, [&box](Window owner, int id) {
        if (!box.main.app.file || !NamesOf(*box.main.app.file).ReadAhead()) Timer_Kill(owner, id);
    });
}

// True when the field is not to get the key.
bool OnKey(const NameBox& box, Window field, unsigned message, WParam key, LParam details) {
    const Window view = box.main.app.view;
    const bool alone = Key_NoModifiers();
    if (alone && (key == VK_RETURN || key == VK_TAB || key == VK_ESCAPE)) {
        // The release of these keys is kept from the field as well, but only the press acts.
        if (message != WM_KEYDOWN) return true;
        // With "Smith" in the field, the first Escape empties it and the second goes back to the
        // view.
        if (key == VK_ESCAPE && !Window_GetText(field).empty())
            Window_SetText(field, {});
        else
            SetFocusPane(box, view);
        return true;
    }
    // Home and End alone move the caret in the field; only with Ctrl do they belong to the list.
    const bool moves_in_list = key == VK_UP || key == VK_DOWN || key == VK_PRIOR || key == VK_NEXT ||
                               ((key == VK_HOME || key == VK_END) && Key_CtrlOnly());
    // Press and release are both passed on, so the view gets them as a pair.
    if (moves_in_list) Window_SendMessage(view, message, key, details);
    return moves_in_list;
}

LResult FieldProc(Window field, unsigned message, WParam wParam, LParam lParam) {
    const NameBox& box = *BoxOf(Window_Parent(field));
    // Otherwise the dialog's key handling would take Tab, Return and Escape before OnKey sees
    // them.
    if (message == WM_GETDLGCODE) return DLGC_WANTALLKEYS;
    if ((message == WM_KEYDOWN || message == WM_KEYUP) && OnKey(box, field, message, wParam, lParam))
        return 0;
    return Window_CallProcedure(box.field_procedure, field, message, wParam, lParam);
}

void OnFieldNotice(const NameBox& box, Window field, int notice) {
    if (notice == EN_CHANGE) Search(box, Window_GetText(field));
    if (notice == EN_SETFOCUS) {
        // Begins as soon as the field is entered, to have names ready for the first letters.
        ReadAhead(Window_Parent(field), box);
        SetFocusPane(box, box.main.app.toolbar);
    }
    // The view goes on showing its selection as the active one.
    if (notice == EN_SETFOCUS || notice == EN_KILLFOCUS)
        Window_SendMessage(box.main.app.view, VIEW_UPDATE_STATUS, notice == EN_SETFOCUS,
                           notice == EN_SETFOCUS);
}

void OnEditCommand(Window field, int command) {
    constexpr struct {
        int command;
        unsigned message;
        const char* name;
    } rows[] = {{CommandUndo, WM_UNDO, "Undo"},
                {CommandCut, WM_CUT, "Cut"},
                {CommandCopy, WM_COPY, "Copy"},
                {CommandPaste, WM_PASTE, "Paste"},
                {CommandDelete, WM_CLEAR, "Delete"}};
    // A command that has no row is ignored.
    for (const auto& row : rows) {
        if (row.command != command) continue;
        Telemetry("Toolbar->Edit", row.name);
        Window_SendMessage(field, row.message);
    }
}

void UpdateEditMenu(Window field, Menu menu) {
    // Other menus are left as they are.
    if (Menu_GetPopupKey(menu) != PopupEdit) return;
    for (const int command : {CommandCut, CommandCopy, CommandDelete})
        Menu_Enable(menu, command, !Edit_GetSel(field).empty());
    // Offered whatever the clipboard holds, while the three above need selected text.
    Menu_Enable(menu, CommandPaste);
    Menu_Gray(menu, CommandPasteSpecial);
    Undo_SetMenuText(menu, CommandUndo, true, Window_SendMessage(field, EM_CANUNDO) ? Undo::Typing : 0);
}

LResult BoxProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    const Window field = Dialog_Item(window, Field);
    if (message == WM_INITDIALOG) {
        // Stored before the procedure is replaced, since FieldProc uses the record without testing
        // for it.
        Window_SetLong(window, SLOT_DIALOG_RECORD, AsParam(new NameBox{*FromParam<MainState>(lParam)}));
        BoxOf(window)->field_procedure = Window_SetProcedure(field, FieldProc);
        Edit_SetLimit(field, LongestName);
        return 0;
    }
    NameBox* box = BoxOf(window);
    if (!box) return VkwDlg_DefWndProc(window, message, wParam, lParam);
    switch (message) {
        // The slot is set to 0 and gives back the record in one step, so a later message finds
        // none and takes the default way.
        case WM_NCDESTROY: delete FromParam<NameBox>(Window_SetLong(window, SLOT_DIALOG_RECORD, 0)); break;
        case WM_SETFOCUS: Focus_Set(field); return 0;
        // Letters that reach the box go on to the field. Control characters are dropped, as Tab
        // with 9 or Return with 13.
        case WM_CHAR: return wParam < u' ' ? 0 : Window_SendMessage(field, message, wParam, lParam);
        case WM_INITMENUPOPUP: UpdateEditMenu(field, reinterpret_cast<Menu>(wParam)); return 0;
        case WM_COMMAND:
            // The low word is the field's number for a notice and otherwise a command; the high
            // word tells which notice.
            if (LoWord(wParam) == Field)
                OnFieldNotice(*box, field, HiWord(wParam));
            else
                OnEditCommand(field, LoWord(wParam));
            return 0;
    }
    return VkwDlg_DefWndProc(window, message, wParam, lParam);
}

}  // namespace

Window NameBox_Create(MainState& main, Window toolbar) {
    // The record keeps a reference to the main state, which must therefore outlive the box.
    return VkwDlg_Create("VKWDlgNameBox", toolbar, BoxProc, AsParam(&main));
}

void NameBox_Clear(Window box) {
    Dialog_SetItemText(box, Field, {});
    // Without this, Undo could bring back the name that was just cleared.
    Dialog_SendItem(box, Field, EM_EMPTYUNDOBUFFER);
}
