/*
 * Carries out the commands for books that can be given from any view. Opening and publishing first
 * let the user choose a book, and all but deleting lead to Books_Show, which makes the book
 * current and brings the Books window to it. Deleting first leaves a view that shows something
 * from the book, then sees to it that another book, or none, becomes current.
 */
#include "books/window/book_commands.h"

#include "books/contents/book_list.h"
#include "books/dialogs/book_dialogs.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/pages/undo.h"
#include "storage/styles/view_type.h"
#include "texts/books.h"
#include "texts/shared.h"
#include "texts/undo.h"
#include "viewkit/view/view_items.h"
#include "viewkit/view/view_services.h"

namespace {

// 0: there is none, or the user chose none.
RecordNo ChooseBook(AppState& app, BookChoice purpose) {
    const Window owner = app.main_window;
    if (BookList_GetCurrent(*app.file)) return BookChooseDlg_Run(owner, *app.file, purpose);
    if (app.file->IsReadOnly())
        MsgBox_Warning(owner, Text::BookCantBeMade);
    else if (MsgBox_StringId(owner, Text::MakeFirstBook, MB_YESNO | MB_ICONQUESTION) == IDYES)
        Books_New(app);
    // Also after the first book was made: Books_New has shown it already, so the caller has
    // nothing left to do.
    return 0;
}

}  // namespace

bool Books_Show(AppState& app, RecordNo book) {
    // The user's last step, such as a deleted book, can still be undone from here.
    const UndoWayKept last_step(*app.file);
    // A new action begins only when there is none or the last one was toggled. Otherwise this
    // change joins the last step.
    if (!Undo_GetAction(*app.file) || Undo_WasToggled(*app.file)) Undo_BeginAction(*app.file, 0);
    // Must come before the window is shown or reloaded, as it reads the current book.
    BookList_SetCurrent(*app.file, book);
    if (app.view_kind != BooksView)
        return View_Services().show_view(app, BooksView) && app.view_kind == BooksView;
    // The window is already there, so it reloads in place, and the step in the history is added
    // here.
    Window_SendMessage(app.view, WM_COMMAND, CommandReloadBook);
    View_Services().add_to_history(app, BooksView, app.individual, app.marriage);
    return true;
}

void Books_New(AppState& app) {
    if (BookNewDlg_Run(app.main_window, *app.file)) Books_Show(app, BookList_GetCurrent(*app.file));
}

void Books_Open(AppState& app) {
    if (const RecordNo book = ChooseBook(app, BookChoice::Open)) Books_Show(app, book);
}

void Books_ChooseAndPublish(AppState& app) {
    // The command goes to whatever view is shown, so it is sent only once that is the Books
    // window.
    if (const RecordNo book = ChooseBook(app, BookChoice::Publish); book && Books_Show(app, book))
        Window_SendMessage(app.view, WM_COMMAND, CommandPublish);
}

void Books_Delete(AppState& app) {
    FamilyFile& file = *app.file;
    const Window owner = app.main_window;
    const RecordNo current = BookList_GetCurrent(file);
    if (!current) return MsgBox_Warning(owner, Text::NoBooks);
    const RecordNo book = BookChooseDlg_Run(owner, file, BookChoice::Delete);
    if (!book) return;
    // The view shows an item of this book, so it must give way before the book's records go.
    if (ViewMgr_GetShownItem(app).book == book) {
        MsgBox_Warning(owner, Text::ShownItemGoes);
        Style_RestoreLentSlot(file);
        View_Services().show_view(app, FamilyPage);
    }
    UndoAction action(file, Undo::DeleteBook);
    View_Services().forget_book(app, book);
    Book_Delete(file, book);
    // Another book was deleted: the current one stays, and so does the view.
    if (book != current) return;

    const std::vector<RecordNo> left = BookList_GetBooks(file);
    // The last book of the list takes over. If 3 and 8 are left, that is 8; 0 means that none is
    // left.
    BookList_SetCurrent(file, left.empty() ? 0 : left.back());
    action.Keep();
    if (app.view_kind != BooksView) return;
    // Before the question, so that the deleted book's outline doesn't stand behind it.
    Window_SendMessage(app.view, VIEW_REBUILD);
    const bool goes_on = MsgBox_StringId(owner, Text::OpenAnother, MB_YESNO | MB_ICONQUESTION) == IDYES;
    if (goes_on) Books_Open(app);
    // After a yes the window stays if there is a current book, even when the user then chose none.
    if (!goes_on || !BookList_GetCurrent(file)) View_Services().show_view(app, FamilyPage);
}

bool Books_HasRoom(Window owner, const FamilyFile& file, RecordNo book) {
    // A book that holds exactly BookMaxItems is full.
    if (Book_GetItemCount(file, book) < BookMaxItems) return true;
    MsgBox_StringId(owner, book == Book_GetSavedViews(file) ? Text::SavedViewsFull : Text::BookFull,
                    MB_OK | MB_ICONEXCLAMATION, {}, {static_cast<long long>(BookMaxItems)});
    return false;
}
