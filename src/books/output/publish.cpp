#include "books/output/publish.h"

#include <algorithm>

#include "books/contents/book_list.h"
#include "books/output/item_loop.h"
#include "books/window/book_commands.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "viewkit/command_handlers.h"

namespace {

constexpr int kTitle = 4849, kConfirm = 4850, kAddIndex = 4851, kAddContents = 4852, kContributeTitle = 4853,
              kContribute = 4854;
constexpr int kUploadBook = 8, kUploadContributedBook = 9;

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
    Undo_BeginAction(file, ActionAddItem);
    BookList_Add(file, book, 1, *std::ranges::find(offered, kind, &AvailableItem::kind), {});
}

// It holds the family's data: it is gone again however the work ends.
struct Package {
    ~Package() { File_Delete(path); }
    const std::string path = File_TempFile("CMV.FBC");
};

}  // namespace

void Books_SetPublisher(BookPublisher publisher) {
    Publisher() = std::move(publisher);
    Command_SetHandler(CommandPublishBook, Books_ChooseAndPublish);
}

bool Books_CanPublish() { return static_cast<bool>(Publisher().upload); }

void BooksView_Publish(AppState& app, RecordNo book) {
    const Window owner = app.main_window;
    if (MsgBox_StringId(owner, kConfirm, MB_OKCANCEL | MB_ICONINFORMATION, String_Load(kTitle)) != IDOK)
        Error(ErrorCancelled);
    EnsureItem(app, book, BookIndex, kAddIndex);
    EnsureItem(app, book, BookContents, kAddContents);
    BookLoop_CheckLimits(app, book);
    const bool contribute = MsgBox_StringId(owner, kContribute, MB_YESNO | MB_ICONQUESTION,
                                            String_Load(kContributeTitle)) == IDYES &&
                            Publisher().ask_contributor(app);

    FamilyFile& file = *app.file;
    Undo_BeginAction(file, 0);
    const bool is_private = DBPrefsIsPrivatized(&file);
    if (is_private) {
        Cache_ClearMarks(file);
        for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n) file.marks.Set(n, Ind_IsInUse(file, n));
    }
    const Package package;
    Publisher().pack(app, package.path, is_private);
    Publisher().upload(app, package.path, contribute ? kUploadContributedBook : kUploadBook);
}
