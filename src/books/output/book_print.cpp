/*
 * Turns typed page numbers into a range of places in the book, counts the pages in it and prints
 * them. BookPrint_Run refuses a range that holds nothing, then a PrintJob builds the items through
 * BookLoop_Run and prints each while its view exists. One document stays open over several items
 * until the printer changes or a copy ends. The count, the printing and the progress line all use
 * the same rules for partial items and blank backs, so a change to one must be made in the others.
 */
#include "books/output/book_print.h"

#include "books/contents/running_heads.h"
#include "books/output/item_loop.h"
#include "platform/base/text/locale.h"
#include "platform/ui/dialogs/dialog.h"
#include "texts/books.h"
#include "viewkit/printing/print_document.h"
#include "viewkit/printing/print_progress.h"

namespace {

enum { ItemName = 1100, BookName = 1101, PageLine = 1102 };

bool HasNumber(const BookNumbering& numbering, PageNumber number) {
    return number.roman ? number.value <= numbering.roman_pages()
                        : number.value >= numbering.start_page() && number.value <= numbering.last_page();
}

// The pages of one item that lie in the range.
std::pair<int, int> PagesOf(const BookRange& range, std::size_t position, int pages) {
    // Only the items at the two ends are cut. From page 3 of item 2 to page 4 of item 5, item 2 is
    // printed from 3 to its end, items 3 and 4 whole, and item 5 from 1 to 4.
    return {position == range.first.position ? range.first.page : 1,
            position == range.last.position ? range.last.page : pages};
}

// The last item of the range gets no blank back, since nothing follows it that would have to begin
// on a new sheet.
bool PrintsBlankBack(const BookNumbering& numbering, const BookRange& range, std::size_t position,
                     BookNumbering::Sheets sheets) {
    return position < range.last.position && numbering.HasBlankBack(position, sheets);
}

// One run of the printing with all its copies. It keeps a reference to the request, which must
// outlive it.
class PrintJob {
  public:
    PrintJob(AppState& app, RecordNo book, const BookPrintRequest& request)
        : app_(app),
          book_(book),
          request_(request),
          numbering_(Book_GetNumbering(*app.file, book)),
          total_(std::int64_t{BookPrint_CountPages(numbering_, request.range, request.mirror_margins)} *
                 request.copies),
          box_("VKWDlgBookPrinting", app.main_window) {
        Dialog_SetItemText(box_.window(), BookName, Book_GetTitle(*app.file, book));
    }

    void Run() {
        for (int copy = 0; copy < request_.copies; ++copy) {
            // Each copy begins on a sheet of its own. For a PDF file the user is asked only once.
            if (printer_ != PdfPrinterName) EndDocument();
            BookLoop_Run(app_, book_, request_.range.first.position, request_.range.last.position,
                         [&](const LoopItem& item) {
                             // Placeholders come without a view and print nothing, just as
                             // BookPrint_CountPages leaves them out.
                             if (item.view) Print(item);
                         });
        }
        // Finishes the document still open after the last copy. An error or Cancel raised by an
        // item skips this, and the document is then destroyed without Finish.
        EndDocument();
    }

  private:
    void Print(const LoopItem& item) {
        ViewState& view = *item.view;
        Dialog_SetItemText(box_.window(), ItemName, Book_GetItemTitle(*app_.file, item.entry.item));
        box_.Serve();
        UsePrinterOf(view);

        // A page of the book is a row of the view's sheets.
        const auto [first, last] = PagesOf(request_.range, item.position, view.pages_down);
        // Sheets are counted row by row from 1. With 2 sheets across, pages 2 to 3 of the item are
        // sheets (2 - 1) * 2 + 1 = 3 to 3 * 2 = 6.
        SheetRange sheets{.first = (first - 1) * view.pages_across + 1,
                          .last = last * view.pages_across,
                          .use_color = request_.use_color};
        const bool mirrored = request_.mirror_margins;
        if (mirrored) sheets.mirror_from = numbering_.FirstSide(item.position);
        const auto has_blank_back = [&](int across) {
            return PrintsBlankBack(numbering_, request_.range, item.position, {mirrored, across});
        };
        // The total was first counted with one sheet for each page, as the width of a view is
        // known only once it is built. Three pages that are 2 sheets across add 3 * 1 here. The
        // blank back is corrected by the difference of two truth values, which can be -1, 0 or 1.
        // This happens in every copy, as the first count was multiplied by the copies.
        total_ += std::int64_t{last - first + 1} * (view.pages_across - 1) +
                  has_blank_back(view.pages_across) - has_blank_back(1);
        document_->Print(view, sheets);
        // The blank page takes the row after the view's last one.
        if (has_blank_back(view.pages_across)) document_->PrintBlank(view, view.pages_down + 1, sheets);
    }

    void UsePrinterOf(const ViewState& view) {
        const PrinterChoice choice = Print_SettingsFromStyle(view);
        // With a file requested the first document serves for all items, whatever their printers.
        // Otherwise it goes on only while the device stays the same.
        if (document_ && (!request_.file.empty() || choice.names.device == printer_)) return;
        EndDocument();
        printer_ = choice.names.device;
        document_.emplace(choice, Book_GetTitle(*app_.file, book_), request_.file);
        // The document's own figures are ignored: printed_ runs on over all documents and copies,
        // so that the line tells the progress of the whole job.
        document_->progress = [this](std::int64_t, std::int64_t) {
            Dialog_SetItemText(box_.window(), PageLine,
                               Text_Format(String_Load(Text::PageOfBook), {++printed_, total_}));
            box_.Serve();
        };
    }

    // Does nothing without an open document, so it may be called before the first one exists.
    void EndDocument() {
        if (document_) document_->Finish();
        document_.reset();
    }

    AppState& app_;
    const RecordNo book_;
    const BookPrintRequest& request_;
    // Must stay declared before total_, which the constructor computes from it.
    const BookNumbering numbering_;
    long long printed_ = 0, total_;
    PrintProgress box_;
    std::optional<PrintDocument> document_;
    std::string printer_;  // of that document
};

}  // namespace

BookRange BookPrint_ItemRange(const BookNumbering& numbering, std::size_t first, std::size_t last) {
    return {{first, 1}, {last, numbering.items().at(last).pages}};
}

std::optional<BookRange> BookPrint_PageRange(const BookNumbering& numbering, std::u16string_view from,
                                             std::u16string_view to) {
    const std::optional<PageNumber> first = Book_ReadPageNumber(from), last = Book_ReadPageNumber(to);
    if (!first || !HasNumber(numbering, *first)) return std::nullopt;
    BookRange range = BookPrint_ItemRange(numbering, 0, numbering.items().size() - 1);
    // If no place is found for the first number, the range starts at the book's last page.
    // Together with the default place used for a missing end below, this can give a range that
    // ends before it begins, which BookPrint_Run refuses.
    range.first = numbering.FindPage(*first, true).value_or(range.last);
    if (String_Trim(to).empty()) return range;
    if (!last || !HasNumber(numbering, *last)) return std::nullopt;
    // Roman pages come before the others, so iv to 7 is in order and 7 to iv is not. Numbers of
    // one kind are compared by value.
    if (first->roman == last->roman ? last->value < first->value : last->roman) return std::nullopt;
    range.last = numbering.FindPage(*last, false).value_or(BookPlace());
    return range;
}

// Pages 3 to 5 of one item and 1 to 2 of the next give 3 + 2 = 5, plus one for each blank back. A
// range whose last item lies before its first counts 0.
int BookPrint_CountPages(const BookNumbering& numbering, const BookRange& range, bool mirror_margins) {
    int count = 0;
    for (std::size_t position = range.first.position; position <= range.last.position; ++position) {
        const NumberedItem& item = numbering.items().at(position);
        const auto [first, last] = PagesOf(range, position, item.pages);
        if (item.kind != BookPlaceholder)
            count += last - first + 1 + PrintsBlankBack(numbering, range, position, {mirror_margins});
    }
    return count;
}

// A range of nothing but placeholders counts 0 and gets the same warning as one that is the wrong
// way round. The message of completion appears only if the job raised nothing.
void BookPrint_Run(AppState& app, RecordNo book, const BookPrintRequest& request) {
    if (request.range.last < request.range.first ||
        BookPrint_CountPages(Book_GetNumbering(*app.file, book), request.range) == 0)
        return MsgBox_Warning(app.main_window, Text::Backwards);
    PrintJob(app, book, request).Run();
    MsgBox_TaskComplete();
}
