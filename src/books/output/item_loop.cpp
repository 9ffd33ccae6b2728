/*
 * Builds the items of a book one at a time in hidden views and hands each to a visitor, for
 * counting, indexing or printing. BookLoop_Run walks the entries and Visit builds each one as a
 * ShownItem, which borrows the slot and the current people of the workspace and gives both back
 * when it dies. Paginate is such a walk that feeds the book's index and, on request, checks the
 * limits. Errors leave the walk as exceptions, so what was borrowed must be returned by
 * destructors.
 */
#include "books/output/item_loop.h"

#include <algorithm>

#include "books/contents/book_list.h"
#include "books/index/index_data.h"
#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/pages/undo.h"
#include "storage/styles/view_type.h"
#include "texts/books.h"
#include "texts/labels.h"
#include "viewkit/view/view_items.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/view/view_services.h"

namespace {

[[noreturn]] void StopAt(const AppState& app, const BookItem& item, int why) {
    const WaitBoxHold hidden;
    MsgBox_StringId(app.main_window, why, MB_OK | MB_ICONEXCLAMATION, {},
                    {Book_GetItemTitle(*app.file, item)});
    Error(ErrorCancelled);
}

// Lending a slot commits several times. A whole pass is one commit.
struct OneCommit {
    // The comma makes the action begin before the hold is taken on the same file.
    explicit OneCommit(FamilyFile& file) : hold((Undo_BeginAction(file, 0), file)) {}
    CacheHold hold;
};

void Visit(AppState& app, std::size_t position, const BookEntry& entry,
           const std::function<void(const LoopItem&)>& visit) {
    // Declared before the shown item, because the view keeps a pointer to it for as long as it
    // lives.
    BookPages people;
    // A kind without a view is a placeholder: the visitor still hears of its position, but gets no
    // view and no people.
    if (BookKind_GetViewKind(entry.kind) == EmptyView) return visit({position, entry, nullptr, people});
    if (const auto& has_person = View_Services().check_item_person;
        has_person && !has_person(app, entry.item))
        Error(ErrorCancelled);
    // It lists the numbers of all pages before it.
    if (entry.kind == BookIndex) Book_RenumberAll(*app.file, entry.item.book);

    std::optional<ShownItem> shown;
    try {
        shown.emplace(app, entry.item, &people);
    } catch (const ProgramError& error) {
        // The user's Stop and errors graver than LevelEndsCommand go on unchanged. The others are
        // reported with the item's title and become ErrorCancelled.
        if (error.code() == ErrorCancelled || ErrorLevel(error.code()) > LevelEndsCommand) throw;
        StopAt(app, entry.item, Text::ItemFailed);
    }
    if (shown->view().empty) {
        WaitBox_Update();  // views are empty, too, when the user has stopped them
        StopAt(app, entry.item, Text::ItemEmpty);
    }
    // The view and the people last only for this call, so a visitor must not keep references to
    // them.
    visit({position, entry, &shown->view(), people});
}

class Limits {
  public:
    explicit Limits(const AppState& app) : app_(app) {}

    // The item is added first and compared afterwards, so a book that exactly reaches a limit
    // passes. People are counted for the kinds in `trees` only, and someone who stands on two
    // pages counts twice.
    void Check(const LoopItem& item) {
        constexpr BookItemKind trees[] = {BookAncestorTree,  BookDescendantTree, BookAncestorFan,
                                          BookDescendantFan, BookHourglassFan,   BookHourglass};
        long long people = 0;
        if (std::ranges::count(trees, item.entry.kind))
            for (const std::vector<RecordNo>& page : item.people.people) people += std::ssize(page);
        people_ += people;
        pages_ += item.view ? item.view->pages_down : 0;
        const std::u16string title = Book_GetItemTitle(*app_.file, item.entry.item);
        if (people > per_tree_) Refuse(Text::TreeTooLarge, {title, Grouped(per_tree_)});
        if (people_ > in_all_trees_) Refuse(Text::TreesTooLarge, {Grouped(in_all_trees_), title});
        if (pages_ > most_pages_) Refuse(Text::TooManyPages, {Grouped(most_pages_)});
    }

  private:
    static long Setting(std::string_view key, long usual) {
        return Ini_GetLong(Label(Name::ProgramSection), key, usual);
    }
    static std::u16string Grouped(long long n) {
        // Splits off three digits at a time: 60000 becomes the text of 60, a comma and 000. The
        // padding keeps the zeros of the last group.
        return n < 1000 ? Text_Format(u"%d", {n}) : Text_Format(u"%s,%03d", {Grouped(n / 1000), n % 1000});
    }
    [[noreturn]] void Refuse(int text, const std::vector<TextArg>& arguments) const {
        const WaitBoxHold hidden;
        MsgBox_StringId(app_.main_window, text, MB_OK, String_Load(Text::LimitTitle), arguments);
        Error(ErrorCancelled);
    }

    const AppState& app_;
    const long per_tree_ = Setting("MaxIndsPerTree", 2000);
    const long in_all_trees_ = Setting("MaxIndsInAllTrees", 60000);
    const long most_pages_ = Setting("MaxPagesPerBook", 10000);
    long long people_ = 0, pages_ = 0;
};

BookNumbering Paginate(AppState& app, RecordNo book, Limits* limits) {
    FamilyFile& file = *app.file;
    const UndoWayKept last_step(file);
    const WaitBoxScope progress(Text::Paginating);
    // Must come before the walk, or the new occurrences would be added to those of the last
    // pagination.
    BookIndex_Begin(file, book);
    // BookMaxItems is just an upper bound here; BookLoop_Run cuts it to the entries there are.
    BookLoop_Run(app, book, 0, BookMaxItems, [&](const LoopItem& item) {
        BookIndex_AddItem(file, item.entry.item, item.people);
        if (limits) limits->Check(item);
    });
    return Book_RenumberAll(file, book);
}

}  // namespace

ShownItem::ShownItem(AppState& app, const BookItem& item, BookPages* people)
    : app_(app), current_{app.individual, app.marriage} {
    FamilyFile& file = *app.file;
    const BookItemKind kind = Book_GetItemKind(file, item);
    view_ = ViewKind_Register(BookKind_GetViewKind(kind), app, true);
    // Raised outside the try, as no slot has been lent and no current person changed yet.
    if (!view_) ErrorLongJmp(ErrorNothingToDo);
    try {
        Book_PrepareItemStyle(file, item);
        ViewMgr_LoadItem(file, item);
        if (const BookPeople shown = Book_GetItemPerson(file, item); shown.individual)
            Main_SetCurrent(app, shown.individual, shown.marriage);
        // Has to be set before ViewKind_Create, since the people are gathered while the view is
        // built.
        view_->book_pages = people;
        ViewKind_Create(*view_);
    } catch (...) {
        // A constructor that throws gets no destructor call, so the slot and the current people
        // must be given back here.
        Close();
        throw;
    }
}

// When its commit fails, the next one saves the slot's return.
void ShownItem::Close() {
    Error_Try([&] {
        Window_Destroy(view_->window);
        Style_RestoreLentSlot(*app_.file);
    });
    // Stands outside Error_Try, so that the current people come back even if giving back the slot
    // failed.
    Main_SetCurrent(app_, current_.individual, current_.marriage);
}

void BookLoop_Run(AppState& app, RecordNo book, std::size_t first, std::size_t last,
                  const std::function<void(const LoopItem&)>& visit) {
    const std::vector<BookEntry> entries = Book_GetEntries(*app.file, book);
    // `last` is included, hence the 1. If `first` isn't below `end` the loop doesn't run, and so
    // percent never divides by zero.
    const std::size_t end = std::min(last + 1, entries.size());
    const UndoWayKept last_step(*app.file);
    {
        const OneCommit held(*app.file);
        // Each item gets an equal share of the progress box: from 2 up to end 6, position 3 goes
        // from 25 to 50 percent.
        const auto percent = [&](std::size_t position) {
            return static_cast<int>(100 * (position - first) / (end - first));
        };
        for (std::size_t position = first; position < end; ++position) {
            WaitBox_SetRange(percent(position), percent(position + 1));
            WaitBox(0, 1);
            Visit(app, position, entries[position], visit);
        }
    }
    // Comes after the block, so that the hold has ended when the pass is committed.
    Cache_Commit(*app.file);
}

BookNumbering BookLoop_Repaginate(AppState& app, RecordNo book) { return Paginate(app, book, nullptr); }

void BookLoop_CheckLimits(AppState& app, RecordNo book) {
    Limits limits(app);
    Paginate(app, book, &limits);
}
