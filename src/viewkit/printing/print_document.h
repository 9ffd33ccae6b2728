#pragma once
// One document on its way to the printer or into a PDF file. Print, a batch and a book all put the sheets of
// their views into one of these:
//
//     PrintDocument document(Print_SettingsFromStyle(view), u"Ancestors of Anna Smith");
//     document.Print(view, {.first = 2, .last = 3});
//     document.Finish();
//
// Failures and the user's Stop are raised. A document that isn't finished leaves nothing behind.

#include <cstdint>
#include <functional>
#include <string>

#include "viewkit/printing/print_settings.h"

// Which sheets of a view. Its pages count from 1, row by row.
struct SheetRange {
    int first = 1;
    int last = 0;  // 0: to the end. Both are brought within the pages that there are
    int copies = 1;
    bool collate = true;
    bool use_color = true;
    // Of a book with mirrored margins: the number that the view's first sheet has there. Even ones are
    // turned.
    std::optional<int> mirror_from = {};
    std::vector<int> without = {};  // ascending
};

// The pages in the order in which they are printed. Pages that join on endless paper stay together.
std::vector<int> Print_SheetOrder(int across, int down, const PageMetrics& page, const SheetRange& range);

// Those of a chart that would show nothing but the background.
std::vector<int> Print_FindEmptySheets(ViewState& view, const SheetRange& range);

class PrintDocument {
  public:
    // `title` tells people what it is: in the printer's queue, and as the name of a PDF file. The PDF printer
    // asks for that name unless one is given; any printer writes into a given `file`.
    PrintDocument(const PrinterChoice& choice, const std::u16string& title, const std::string& file = {});

    // Each view is printed on the paper and in the orientation of its own style.
    void Print(ViewState& view, const SheetRange& range = {});
    // The back of a book item's last sheet: only the header and footer that `page` of the view would have.
    void PrintBlank(ViewState& view, int page, const SheetRange& range = {});
    // The status bar tells where a file has gone. Its path; none on paper.
    std::string Finish();

    std::int64_t sheets() const { return sheets_; }  // printed so far
    // Called after each sheet with the number of those that this call of Print has done and has to do. It may
    // raise. Without one the usual progress box shows.
    std::function<void(std::int64_t done, std::int64_t total)> progress;

  private:
    void TakePaperOf(const ViewState& view, bool use_color);
    void PrintSheet(ViewState& view, int page, const SheetRange& range);

    PrinterNames names_;
    PrinterDevice device_;
    Window status_bar_ = nullptr;
    std::int64_t sheets_ = 0;
};
