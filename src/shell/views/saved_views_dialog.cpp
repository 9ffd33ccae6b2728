/*
 * Runs two modal dialogs: one asks for a name that no listed view has, the other lists the saved
 * views to open, copy or delete them. Each keeps its state in a struct on the caller's stack,
 * which reaches the window procedure through lParam and stays in SLOT_USER. The list changes the
 * file at once, under a single undo action that Cancel takes back. Copying there goes through the
 * name dialog as well.
 */
#include "shell/views/saved_views_dialog.h"

#include <algorithm>

#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/input.h"
#include "storage/pages/undo.h"
#include "storage/styles/view_type.h"
#include "texts/shell.h"
#include "texts/undo.h"

namespace {

// ListProc tests for the range from OpenButton to DeleteButton, so these three have to stay
// consecutive.
constexpr int OpenButton = 1001, CopyButton = 1002, DeleteButton = 1003, ViewList = 1004, NameCombo = 1005;

// Texts of books may have been put among the saved views. They are no views.
std::vector<BookItem> ListedItems(const FamilyFile& file) {
    std::vector<BookItem> items = Book_GetItems(file, Book_GetSavedViews(file));
    std::erase_if(items, [&](const BookItem& item) {
        const int view = BookKind_GetViewKind(Book_GetItemKind(file, item));
        return view == EmptyView || view == TextItemView;
    });
    return items;
}

bool HasRoom(Window owner, const FamilyFile& file) {
    // Counts the texts that ListedItems leaves out too, so the room can run out before the list
    // shows that many rows.
    if (Book_GetItemCount(file, Book_GetSavedViews(file)) < BookMaxItems) return true;
    MsgBox_StringId(owner, Text::NoRoomForView, MB_OK | MB_ICONEXCLAMATION);
    return false;
}

// ---- the name ----

struct NameDialog {
    std::u16string caption;
    // Compared without regard to case: "Tree" and "tree" are the same name.
    std::vector<std::u16string> taken;
    std::u16string name;

    bool IsTaken(std::u16string_view text) const {
        return std::ranges::any_of(taken, [&](const std::u16string& other) {
            return Locale_StringCompare(other, text, IgnoreCase) == 0;
        });
    }
    // Returns the proposal, cut to BookMaxTitle, if it is free, and otherwise adds the first
    // number that makes it so. With "Tree" and "tree 1" taken, "Tree" becomes "Tree 2". Each try
    // starts from the base and not from the last try, so the numbers don't pile up.
    std::u16string FreeName(std::u16string_view proposal) const {
        std::u16string name(proposal.substr(0, BookMaxTitle));
        const std::u16string_view base = std::u16string_view(proposal).substr(
            0, Text_CharacterStart(proposal, std::min<std::size_t>(proposal.size(), 123)));
        for (int n = 1; IsTaken(name); ++n) name = std::u16string(base) + u" " + ToUtf16(std::to_string(n));
        return name;
    }
};

void OnName(Window window, NameDialog& dialog) {
    // The name is stored even when it is refused. That does no harm to the caller, who reads it
    // only after IDOK, and the dialog ends with that only for a name that is neither empty nor
    // taken.
    dialog.name = String_Trim(Dialog_GetItemText(window, NameCombo));
    const int problem = dialog.name.empty()           ? Text::ViewNameMissing
                        : dialog.IsTaken(dialog.name) ? Text::ViewNameTaken
                                                      : 0;
    if (!problem) return Dialog_End(window, IDOK);
    MsgBox_StringId(window, problem, MB_OK | MB_ICONEXCLAMATION, {}, {dialog.name});
    Focus_Set(Dialog_Item(window, NameCombo));
}

LResult NameProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        Window_SetLong(window, SLOT_USER, lParam);
        const auto& dialog = *FromParam<NameDialog>(lParam);
        if (!dialog.caption.empty()) Window_SetText(window, dialog.caption);
        const Window combo = Dialog_Item(window, NameCombo);
        for (const std::u16string& name : dialog.taken) Combo_Add(combo, name);
        Window_SendMessage(combo, CB_LIMITTEXT, BookMaxTitle);
        Window_SetText(combo, dialog.name);
        Window_SendMessage(combo, CB_SETEDITSEL, 0, MakeLong(0, 0xFFFF));  // typing replaces it
        Focus_Set(combo);
        return 0;
    }
    // Messages can come before WM_INITDIALOG has stored the pointer, hence the test for null
    // below.
    auto* dialog = FromParam<NameDialog>(Window_GetLong(window, SLOT_USER));
    if (message == WM_COMMAND && dialog && HiWord(wParam) == BN_CLICKED) {
        if (LoWord(wParam) == IDOK) return OnName(window, *dialog), 0;
        if (LoWord(wParam) == IDCANCEL) return Dialog_End(window, IDCANCEL), 0;
    }
    return VkwDlg_DefWndProc(window, message, wParam, lParam);
}

// ---- the list ----

struct ListDialog {
    FamilyFile& file;
    BookItem shown;
    // One for each row, in the same order: a row number is an index into it. FillList renews both
    // together.
    std::vector<BookItem> items;
    SavedViewsAnswer answer;
    // From the first change on: who only looks can still undo his last step.
    std::optional<UndoAction> action;

    // To be called before each change to the file. Later calls keep the first action, so one
    // TakeBack undoes all copies and deletions.
    void BeginChange() {
        if (!action) action.emplace(file, Undo::SaveView);
    }
};

void UpdateButtons(Window window, const ListDialog& dialog) {
    // The selection is negative when no row is selected. Opening works in a read-only file,
    // copying and deleting don't.
    const bool selected = ListBox_GetSel(Dialog_Item(window, ViewList)) >= 0;
    Window_Enable(Dialog_Item(window, OpenButton), selected);
    for (const int id : {CopyButton, DeleteButton})
        Window_Enable(Dialog_Item(window, id), selected && !dialog.file.IsReadOnly());
}

void FillList(Window window, ListDialog& dialog, int selected) {
    dialog.items = ListedItems(dialog.file);
    const Window list = Dialog_Item(window, ViewList);
    ListBox_Clear(list);
    for (const BookItem& item : dialog.items) ListBox_Add(list, Book_GetItemTitle(dialog.file, item));
    // A row past the end becomes the last one: after deleting row 2 of 3, row 1 is selected. An
    // empty list gives -1, which selects nothing and disables the buttons.
    ListBox_SetSel(list, std::min(selected, static_cast<int>(dialog.items.size()) - 1));
    UpdateButtons(window, dialog);
}

void Copy(Window window, ListDialog& dialog, const BookItem& item) {
    const std::u16string proposal =
        Text_Format(String_Load(Text::CopyOf), {Book_GetItemTitle(dialog.file, item)});
    // Asked before BeginChange, so a cancelled copy leaves no undo action behind.
    const auto name = SaveView_AskName(window, dialog.file, proposal, String_Load(Text::CopyViewCaption));
    if (!name) return;
    dialog.BeginChange();
    const BookItem copy = Book_CopyItem(dialog.file, item, item.book);
    Book_SetItemTitle(dialog.file, copy, *name);
    // The count is still the one from before the copy. With 4 items it asks for row 4, the last of
    // 5.
    FillList(window, dialog, static_cast<int>(dialog.items.size()));
}

void Delete(Window window, ListDialog& dialog, const BookItem& item) {
    const std::u16string title = Book_GetItemTitle(dialog.file, item);
    if (MsgBox_StringId(window, Text::AskDeleteSavedView, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2, {},
                        {title}) != IDYES)
        return;
    if (item == dialog.shown) return MsgBox_Warning(window, Text::IsShown);
    dialog.BeginChange();
    Book_DeleteItem(dialog.file, item);
    dialog.answer.deleted.push_back(item);
    FillList(window, dialog, ListBox_GetSel(Dialog_Item(window, ViewList)));
}

void OnListCommand(Window window, ListDialog& dialog, int id) {
    // OK without opening anything keeps the changes too; answer.open then stays empty.
    if (id == IDOK || id == IDCANCEL) return Dialog_End(window, id);
    const int row = ListBox_GetSel(Dialog_Item(window, ViewList));
    if (row < 0) return;
    // A copy, because FillList replaces the vector while the item is being worked on.
    const BookItem item = dialog.items.at(static_cast<std::size_t>(row));
    if (id == CopyButton) return Copy(window, dialog, item);
    if (id == DeleteButton) return Delete(window, dialog, item);
    // Only OpenButton is left here, from the button or a double click.
    dialog.answer.open = item;
    Dialog_End(window, IDOK);
}

LResult ListProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        Window_SetLong(window, SLOT_USER, lParam);
        auto& dialog = *FromParam<ListDialog>(lParam);
        FillList(window, dialog, 0);
        // FillList has already selected the first row. That stays when the shown item isn't in the
        // list, as when a plain view is open.
        const auto shown = std::ranges::find(dialog.items, dialog.shown);
        if (shown != dialog.items.end())
            ListBox_SetSel(Dialog_Item(window, ViewList), static_cast<int>(shown - dialog.items.begin()));
        return 0;
    }
    auto* dialog = FromParam<ListDialog>(Window_GetLong(window, SLOT_USER));
    if (message == WM_COMMAND && dialog) {
        const int id = LoWord(wParam), what = HiWord(wParam);
        if (id == ViewList && what == LBN_SELCHANGE) return UpdateButtons(window, *dialog), 0;
        if (id == ViewList && what == LBN_DBLCLK) return OnListCommand(window, *dialog, OpenButton), 0;
        const bool is_ours = id == IDOK || id == IDCANCEL || (id >= OpenButton && id <= DeleteButton);
        if (what == BN_CLICKED && is_ours) return OnListCommand(window, *dialog, id), 0;
    }
    return VkwDlg_DefWndProc(window, message, wParam, lParam);
}

}  // namespace

std::optional<std::u16string> SaveView_AskName(Window owner, const FamilyFile& file,
                                               std::u16string_view proposal, std::u16string caption) {
    if (!HasRoom(owner, file)) return std::nullopt;
    NameDialog dialog{.caption = std::move(caption)};
    for (const BookItem& item : ListedItems(file)) dialog.taken.push_back(Book_GetItemTitle(file, item));
    // FreeName searches the taken names, so they have to be collected first.
    dialog.name = dialog.FreeName(proposal);
    if (VkwDlg_Box("VKWSaveView", owner, NameProc, AsParam(&dialog)) != IDOK) return std::nullopt;
    return dialog.name;
}

SavedViewsAnswer SaveView_RunList(Window owner, FamilyFile& file, const BookItem& shown) {
    ListDialog dialog{file, shown, {}, {}, {}};
    if (VkwDlg_Box("VKWEditSavedView", owner, ListProc, AsParam(&dialog)) == IDOK) return dialog.answer;
    if (dialog.action) dialog.action->TakeBack();
    // An empty answer: the deletions noted in the dialog were taken back and mustn't reach the
    // caller.
    return {};
}
