/*
 * Leads the user through publishing a book and hands the sending to functions that are set at
 * start-up. After the confirmation the book gets an index and a contents if it lacks them, then it
 * is paginated and checked against the limits, and only then sent. A refusal on the way raises
 * ErrorCancelled and nothing is sent.
 */
#include "books/output/publish.h"

#include <algorithm>

#include "books/contents/book_list.h"
#include "books/output/item_loop.h"
#include "books/window/book_commands.h"
#include "platform/base/errors/error.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/pages/undo.h"
#include "texts/books.h"
#include "texts/undo.h"
#include "viewkit/command_handlers.h"

namespace {

// Made on first use and empty until Books_SetPublisher fills it, which is what Books_CanPublish
// tests.
BookPublisher& Publisher() {
    static BookPublisher publisher;
    return publisher;
}

// The site leads its readers through the book by these two.
void EnsureItem(AppState& app, RecordNo book, BookItemKind kind, int question) {
    FamilyFile& file = *app.file;
    if (Book_FindItemKind(file, book, kind)) return;
    if (MsgBox_StringId(app.main_window, question, MB_YESNO | MB_ICONQUESTION,
                        String_Load(Text::PublishBookTitle)) != IDYES ||
        !Books_HasRoom(app.main_window, file, book))
        Error(ErrorCancelled);
    // Kept in a variable because the iterator found below points into it.
    const std::vector<AvailableItem> offered = BookList_GetAvailable(file, book, 0);
    const UndoAction action(file, Undo::AddBookItem);
    BookList_Add(file, book, 1, *std::ranges::find(offered, kind, &AvailableItem::kind), {});
}

}  // namespace

void Books_SetPublisher(BookPublisher publisher) {
    Publisher() = std::move(publisher);
    Command_SetHandler(CommandPublishBook, Books_ChooseAndPublish);
}

bool Books_CanPublish() { return static_cast<bool>(Publisher().send); }

// Needs a publisher to be set, as describe is called for the very first question.
void BooksView_Publish(AppState& app, RecordNo book) {
    const Window owner = app.main_window;
    if (MsgBox_StringId(owner, Text::Confirm, MB_OKCANCEL | MB_ICONINFORMATION,
                        String_Load(Text::PublishBookTitle), {Publisher().describe(app)}) != IDOK)
        Error(ErrorCancelled);
    EnsureItem(app, book, BookIndex, Text::AddIndex);
    EnsureItem(app, book, BookContents, Text::AddContents);
    // Comes after both items were added, so that their pages are counted too.
    BookLoop_CheckLimits(app, book);
    // The answer decides only about the contribution; the book is sent with No as well.
    Publisher().send(app, MsgBox_StringId(owner, Text::Contribute, MB_YESNO | MB_ICONQUESTION,
                                          String_Load(Text::ContributeTitle)) == IDYES);
}
