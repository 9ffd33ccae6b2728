/*
 * Connects the books with the rest of the program: Books_Startup stores their functions in tables
 * of views, commands and services, through which they are then called. The functions before it are
 * the services for showing an item; those that get a view look its item up anew through ItemOf,
 * since it may have gone in the meantime.
 */
#include "books/books_startup.h"

#include "books/contents/running_heads.h"
#include "books/index/index_view.h"
#include "books/output/item_loop.h"
#include "books/text/editor_window.h"
#include "books/text/text_search.h"
#include "books/text/text_view.h"
#include "books/window/book_commands.h"
#include "books/window/books_view.h"
#include "platform/ui/dialogs/msgbox.h"
#include "search/replace/file_texts.h"
#include "search/search_services.h"
#include "search/stoppable.h"
#include "texts/books.h"
#include "viewkit/command_handlers.h"

namespace {

// None when it was deleted under the view.
BookItem ItemOf(const ViewState& view) {
    const BookItem item{view.book, static_cast<std::uint16_t>(view.item_index)};
    return Book_HasItem(*view.owner->file, item) ? item : BookItem();
}

void PrepareItem(AppState& app, const BookItem& item) {
    FamilyFile& file = *app.file;
    const BookItemKind kind = Book_GetItemKind(file, item);
    // Contents and index depend on the pages of the other items, so the whole book is paginated
    // first. If the user stops that, he is warned and the item is still prepared. Other kinds skip
    // this step.
    if ((kind == BookContents || kind == BookIndex) &&
        !WaitBox_Stoppable([&] { BookLoop_Repaginate(app, item.book); }))
        MsgBox_Warning(app.main_window, kind == BookIndex ? Text::IndexIncomplete : Text::ContentsIncomplete);
    // Has to come before the style is prepared, which stores the item's first page from this
    // numbering.
    Book_RenumberAll(file, item.book);
    Book_PrepareItemStyle(file, item);
}

void CountPages(ViewState& view) {
    // An empty view leaves the stored count alone.
    if (const BookItem item = ItemOf(view); item && !view.empty)
        Book_SetItemPageCount(*view.owner->file, item, view.pages_down);
}

// A blank page has a number of its own only where the next item leaves one out.
bool IsCounted(const FamilyFile& file, const BookItem& item, int blank_page) {
    const BookNumbering numbering = Book_GetNumbering(file, item.book);
    const PageNumber number = Book_GetPageNumber(file, item, blank_page);
    // If the blank page would be 12 and the place found bears 12 itself, the number belongs to
    // that place. If it bears 13, or there is none, 12 is left to the blank page. A title page
    // never gets one.
    const std::optional<BookPlace> behind = numbering.FindPage(number, true);
    return Book_GetItemKind(file, item) != BookTitlePage &&
           !(behind && numbering.NumberOf(*behind) == number);
}

std::u16string PageText(const ViewState& view, bool footer) {
    const FamilyFile& file = *view.owner->file;
    const BookItem item = ItemOf(view);
    if (!item || (view.blank_page && !IsCounted(file, item, view.page))) return {};
    // Header and footer are settings of the book's style, not of the item's own.
    return RunningHead_Text(file, item, view.page,
                            Style_GetValue(file, view.book_style, footer ? Opt::Footer : Opt::Header));
}

std::u16string PageNumberText(const ViewState& view, int page) {
    return Book_FormatPageNumber(Book_GetPageNumber(*view.owner->file, ItemOf(view), page));
}

}  // namespace

void Books_Startup() {
    ViewKind_SetMaker({BooksView}, {.page = BooksView_Create});
    BookIndexView_Enter();
    TextEdView_Enter();

    Command_SetHandler(CommandNewBook, Books_New);
    Command_SetHandler(CommandOpenBook, Books_Open);
    Command_SetHandler(CommandDeleteBook, Books_Delete);

    // A reference to the shared table; assigning to a copy would leave the services unset.
    ViewServices& services = View_Services();
    services.prepare_item = PrepareItem;
    services.edit_text = TextEd_OpenEditor;
    services.count_pages = CountPages;
    services.book_page_text = PageText;
    services.book_page_number = PageNumberText;
    Search_Services().check_book_spelling = BookSpell_CheckAllBooks;
    Replace_Passes().book_text_items = Book_ReplaceInTextItems;
}
