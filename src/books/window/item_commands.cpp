// What the buttons, menus and drops of the Books window do.

#include "books/dialogs/book_dialogs.h"
#include "books/dialogs/item_dialogs.h"
#include "books/dialogs/print_dialog.h"
#include "books/output/publish.h"
#include "books/text/text_search.h"
#include "books/window/book_commands.h"
#include "books/window/books_view.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "search/stoppable.h"
#include "storage/books/book_numbering.h"
#include "storage/pages/undo.h"
#include "texts/books.h"
#include "texts/undo.h"
#include "viewkit/view/view_services.h"

namespace {

constexpr int kLayoutWarning = 1;
// No is the default button, so a hasty Enter deletes nothing.
constexpr unsigned kCarefulQuestion = MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2;

// A button that does the same as a menu command takes that command's number, so one case in
// BooksView_CanRun and one in Run serve both. Other ids pass through unchanged, and UpButton,
// DownButton and HelpButton have cases of their own in Run.
int CommandOf(int id) {
    switch (id) {
        case AddButton: return CommandAddBookItem;
        case EditButton: return CommandEditBookItem;
        case RemoveButton: return CommandRemoveItem;
        case PropertiesButton: return CommandItemProperties;
    }
    return id;
}

// The lists are filled first, because a row can be selected only once it exists. The item's index
// in the book serves as its row in the outline.
void ShowItem(BooksViewState& view, BookItem item) {
    BooksView_ReloadLists(view);
    BooksView_Select(view, {OutlineList, static_cast<int>(Book_GetItemIndex(view.file(), item))});
}

void Reload(BooksViewState& view) {
    FamilyFile& file = view.file();
    // With no current book, which is record number 0, only the lists are read again.
    if (const RecordNo book = BookList_GetCurrent(file))
        Undo_StoreSettings(file, [&] {
            BookList_SetCurrent(file, book);
            Book_SetEdited(file, book, DateSystem());
        });
    BooksView_ReloadLists(view);
}

void Remove(BooksViewState& view, std::size_t row) {
    FamilyFile& file = view.file();
    // Row 0 holds the title. With it turned away here, row - 1 at the end can't wrap below zero.
    if (row == 0) return MsgBox_Warning(view.window, Text::TitleStays);
    const BookItem item = view.outline.at(row).item;
    if (MsgBox_StringId(view.window, Text::AskRemove, kCarefulQuestion, {},
                        {Book_GetItemTitle(file, item)}) != IDYES)
        return;
    // Begun only after the Yes, and in place before both the deletion and the renumbering.
    const UndoAction action(file, Undo::RemoveBookItem);
    Book_DeleteItem(file, item);
    Book_RenumberAll(file, item.book);
    // The argument is worked out before ShowItem refills the lists, so view.outline still shows
    // the state before the deletion. Removing row 4 selects the item that stood in row 3.
    ShowItem(view, view.outline.at(row - 1).item);
}

// None when the user changed his mind.
BookItem AddNew(BooksViewState& view, AvailableItem what, std::size_t position) {
    FamilyFile& file = view.file();
    const AppState& app = *view.owner;
    // The dialog comes before the UndoAction, so that a Cancel leaves with no action begun.
    if (what.kind == BookNewText) {
        const StandardText* text = BookAddTextDlg_Run(view.window);
        if (!text) return {};
        const UndoAction action(file, Undo::AddBookItem);
        return StandardText_Add(file, view.shown_book, position, *text);
    }
    if (what.kind == BookGeneralReport) {
        const std::optional<AvailableItem> report = BookAddGenRptDlg_Run(view.window, file, app.individual);
        if (!report) return {};
        // The chosen report replaces the general entry and then goes through the same steps as an
        // entry picked straight from the list.
        what = *report;
    }
    // This only informs: the result isn't used, and the view is added afterwards in any case.
    if (what.saved_view && BooksView_IsSpecialLayout(file, what.saved_view))
        BookWarningDlg_Run(view.window, kLayoutWarning, Text::LayoutChanges, Text::ViewKeepsLayout);
    const UndoAction action(file, Undo::AddBookItem);
    return BookList_Add(file, view.shown_book, position, what, {app.individual, app.marriage});
}

// False when nothing was added.
bool BooksView_AddEntry(BooksViewState& view, std::size_t row, std::size_t position) {
    // Asked before any dialog opens, so that nobody picks a text or report for a book that can't
    // take it.
    if (!Books_HasRoom(view.window, view.file(), view.shown_book)) return false;
    const BookItem item = AddNew(view, view.available.at(row), position);
    if (!item) return false;
    ShowItem(view, item);
    // A placeholder gets its properties dialog at once. Cancel there goes through Remove, which
    // asks its usual question, and after a No the placeholder stays. ShowItem has already reloaded
    // the outline, which Remove needs to find the row.
    if (Book_GetItemKind(view.file(), item) != BookPlaceholder) return true;
    if (ItemPropsDlg_Run(view.window, view.file(), item, true))
        BooksView_ReloadLists(view);
    else
        Remove(view, Book_GetItemIndex(view.file(), item));
    return true;
}

// The selection goes on to the next entry, so that Add can be pressed again.
void AddAtEnd(BooksViewState& view, std::size_t row) {
    // Counted before the addition, since the added entry may leave the list of what is offered.
    const std::size_t offered = view.available.size();
    const Window focus = Focus_Get();
    if (!BooksView_AddEntry(view, row, view.outline.size())) return;
    // If the entry has left the list, its old row already holds the next one. After adding row 5
    // of 20, next is 5 when 19 are left and 6 when there are still 20. A row past the end is
    // brought back by BooksView_Select.
    std::size_t next = view.available.size() < offered ? row : row + 1;
    // BooksView_Select steps back from a separator. With one in row 6 the selection would return
    // to row 5, so it is sent on to row 7 here.
    if (next + 1 < view.available.size() && view.available[next].kind == BookSeparator) ++next;
    BooksView_Select(view, {AvailableList, static_cast<int>(next)});
    Focus_Set(focus);
}

// The positions aren't tested here: Up on row 0 asks for row 0 again, and Down on the last row
// asks for the place behind it. BookList_Move answers with 0, or with the text to show as its
// refusal. The item itself is kept, so that ShowItem finds it wherever it ends up.
void Move(BooksViewState& view, std::size_t from, std::size_t to) {
    const BookItem item = view.outline.at(from).item;
    if (const int refusal = BookList_Move(view.file(), view.shown_book, from, to))
        return MsgBox_Warning(view.window, refusal);
    ShowItem(view, item);
}

void SaveAsView(BooksViewState& view, BookItem item, std::size_t row) {
    FamilyFile& file = view.file();
    // The saved views sit under a record of their own, which is asked for room and for free titles
    // just as a book is.
    const RecordNo views = Book_GetSavedViews(file);
    if (!Books_HasRoom(view.window, file, views)) return;
    std::optional<std::u16string> title = Book_GetItemTitle(file, item);
    // The user is asked only when the item's own title is empty or taken. Until then title has a
    // value; after the dialog an empty one means Cancel.
    if (title->empty() || !Book_IsItemTitleFree(file, views, *title))
        title = CopyItemDlg_Run(view.window, file, *title);
    if (!title) return;
    while (row < view.available.size() && !view.available[row].saved_view) ++row;
    const UndoAction action(file, Undo::CopyBookItem);
    // The search has moved row from the drop to the first saved view at or below it. With saved
    // views in rows 12 to 15, a drop on row 3 gives 12, and a drop below 15 gives an empty
    // BookItem.
    BookList_SaveAsView(file, item, *title,
                        row < view.available.size() ? view.available[row].saved_view : BookItem());
    ShowItem(view, item);
}

// The parameter saved refers into view.available, which BooksView_ReloadLists replaces, so it
// mustn't be used after that call.
void DeleteSavedView(BooksViewState& view, const AvailableItem& saved) {
    if (MsgBox_StringId(view.window, Text::AskDeleteView, kCarefulQuestion, {}, {saved.title}) != IDYES)
        return;
    const UndoAction action(view.file(), Undo::DeleteSavedView);
    Book_DeleteItem(view.file(), saved.saved_view);
    BooksView_ReloadLists(view);
}

void EditProperties(BooksViewState& view, BookItem item) {
    if (ItemPropsDlg_Run(view.window, view.file(), item)) BooksView_ReloadLists(view);
}

// Another view may take the window's place.
void Edit(BooksViewState& view, BookEntry entry) {
    // A placeholder has nothing to open, so its properties are shown instead, and nothing at all
    // where the book can't be changed.
    if (entry.kind == BookPlaceholder) return view.CanChange() ? EditProperties(view, entry.item) : void();
    const UndoWayKept last_step(view.file());
    // To look at a text commits nothing: a picture that was deleted before can still come back.
    if (entry.kind != BookTextItem) Undo_BeginAction(view.file(), 0);
    // This comes last: view isn't touched after it. The entry was taken by value, so it doesn't
    // depend on the outline either.
    View_Services().open_item(*view.owner, entry.item);
}

void Undo(BooksViewState& view) {
    Undo_Toggle(view.file());
    BooksView_ReloadLists(view);
    // The old row number may stand for something else after the undo, so the selection starts
    // afresh.
    BooksView_Select(view, {});
    Focus_Set(view.window);  // which gives it to the list with the selection
}

void Publish(BooksViewState& view) {
    WaitBox_Stoppable([&] { BooksView_Publish(*view.owner, view.shown_book); });
    // The file can be gone when publishing comes back, and filling the lists needs it.
    if (view.owner->file) BooksView_ReloadLists(view);
}

// The cases take *item and *offered without a test. BooksView_OnCommand has made sure of the
// selection through BooksView_CanRun, or through its own test for a double click, and another
// caller would have to do the same.
void Run(BooksViewState& view, int command) {
    AppState& app = *view.owner;
    const std::optional<std::size_t> item = BooksView_SelectedIn(view, OutlineList),
                                     offered = BooksView_SelectedIn(view, AvailableList);
    switch (command) {
        case CommandReloadBook: return Reload(view);
        case CommandUndo: return Undo(view);
        case CommandPrint: return BookPrintDlg_Run(app, view.shown_book, item);
        case CommandPublish: return Publish(view);
        case CommandSpellCheck: return BookSpell_RunCommand(app, view.shown_book);
        case CommandBookProperties:
            if (BookPropsDlg_Run(view.window, view.file(), view.shown_book)) BooksView_ReloadLists(view);
            return;
        case CommandHeaderAndFooter: return BookHeaderDlg_Run(view.window, view.file(), view.shown_book);
        case CommandAddBookItem: return AddAtEnd(view, *offered);
        case CommandDeleteSavedView: return DeleteSavedView(view, view.available.at(*offered));
        case CommandEditBookItem: return Edit(view, view.outline.at(*item));
        case CommandItemProperties: return EditProperties(view, view.outline.at(*item).item);
        case CommandRemoveItem: return Remove(view, *item);
        // The row is unsigned, so row 0 stays 0 instead of wrapping round to a huge number.
        case UpButton: return Move(view, *item, *item ? *item - 1 : 0);
        case DownButton: return Move(view, *item, *item + 1);
        // Posted, not sent, so this command returns before the main window deals with it.
        case HelpButton: Window_PostMessage(app.main_window, HelpMessage()); return;
    }
}

}  // namespace

// Decides both whether a menu entry is enabled and whether a command runs. What isn't listed, such
// as Undo, reload and help, is always allowed.
bool BooksView_CanRun(const BooksViewState& view, int command) {
    const std::optional<std::size_t> offered = BooksView_SelectedIn(view, AvailableList);
    switch (command) {
        case CommandPrint: return view.shown_book;
        case CommandPublish: return view.shown_book && Books_CanPublish();
        case CommandSpellCheck:
        case CommandBookProperties:
        case CommandHeaderAndFooter: return view.CanChange();
        case CommandAddBookItem: return view.CanChange() && offered;
        case CommandDeleteSavedView:
            // The order counts: the row is looked up only when something is selected. The last
            // part lets through just those entries that are saved views.
            return view.CanChange() && offered && view.available.at(*offered).saved_view;
        case CommandEditBookItem:
        case CommandItemProperties:
        case CommandRemoveItem:
        case UpButton:
        case DownButton: return view.CanChange() && BooksView_SelectedIn(view, OutlineList);
    }
    return true;
}

void BooksView_OnCommand(BooksViewState& view, int id) {
    const int command = CommandOf(id);
    // Where nothing can be changed, a double click still shows the item.
    const bool only_looks = command == CommandEditBookItem && BooksView_SelectedIn(view, OutlineList);
    // A double click that only looks skips BooksView_CanRun, but has checked that an outline row
    // is selected, which is what Run needs for it.
    if (only_looks || BooksView_CanRun(view, command)) WaitBox_Stoppable([&] { Run(view, command); });
}

// The list where the drag began and the one where it ended choose the action. Additions go in at
// the target row, which may be one past the last to append. Outline items dropped on the other
// list become saved views, and the rest are moves.
void BooksView_Drop(BooksViewState& view, BookRow from, BookRow to) {
    const auto row = static_cast<std::size_t>(from.row), target = static_cast<std::size_t>(to.row);
    if (from.list == AvailableList) {
        if (BooksView_AddEntry(view, row, target)) Focus_Set(view.Control(OutlineList));
    } else if (to.list == AvailableList) {
        // Here target is a row of the available list, not a place in the book.
        SaveAsView(view, view.outline.at(row).item, target);
    } else if (target == 0 && row != 0) {
        MsgBox_Warning(view.window, Text::TitleStaysFirst);
    } else {
        Move(view, row, target);
    }
}
