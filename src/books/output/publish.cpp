#include "books/output/publish.h"

#include <algorithm>

#include "books/contents/book_list.h"
#include "books/output/item_loop.h"
#include "books/window/book_commands.h"
#include "platform/base/errors/error.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/pages/undo.h"
#include "viewkit/command_handlers.h"

namespace {

constexpr int kTitle = 4849, kConfirm = 4850, kAddIndex = 4851, kAddContents = 4852, kContributeTitle = 4853,
              kContribute = 4854;

BookPublisher& Publisher() {
    static BookPublisher publisher;
    return publisher;
}

// The site leads its readers through the book by these two.
void EnsureItem(AppState& app, RecordNo book, BookItemKind kind, int question) {
    FamilyFile& file = *app.file;
    if (Book_FindItemKind(file, book, kind)) return;
    if (MsgBox_StringId(app.main_window, question, MB_YESNO | MB_ICONQUESTION, String_Load(kTitle)) !=
            IDYES ||
        !Books_HasRoom(app.main_window, file, book))
        Error(ErrorCancelled);
    const std::vector<AvailableItem> offered = BookList_GetAvailable(file, book, 0);
    const UndoAction action(file, ActionAddItem);
    BookList_Add(file, book, 1, *std::ranges::find(offered, kind, &AvailableItem::kind), {});
}

}  // namespace

void Books_SetPublisher(BookPublisher publisher) {
    Publisher() = std::move(publisher);
    Command_SetHandler(CommandPublishBook, Books_ChooseAndPublish);
}

bool Books_CanPublish() { return static_cast<bool>(Publisher().send); }

void BooksView_Publish(AppState& app, RecordNo book) {
    const Window owner = app.main_window;
    if (MsgBox_StringId(owner, kConfirm, MB_OKCANCEL | MB_ICONINFORMATION, String_Load(kTitle)) != IDOK)
        Error(ErrorCancelled);
    EnsureItem(app, book, BookIndex, kAddIndex);
    EnsureItem(app, book, BookContents, kAddContents);
    BookLoop_CheckLimits(app, book);
    const std::u16string question = Publisher().describe(app) + u"\n\n" + String_Load(kContribute);
    const int answer =
        MsgBox_String(owner, question, MB_YESNOCANCEL | MB_ICONQUESTION, String_Load(kContributeTitle));
    if (answer == IDCANCEL) Error(ErrorCancelled);
    Publisher().send(app, answer == IDYES);
}
