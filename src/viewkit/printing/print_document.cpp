/*
 * Works out which pages of a view are printed and in what order, cuts each page's rectangle out of
 * the view's drawing, and has the view paint it through a shifted mapping and a clip. Printing and
 * the search for empty sheets both take their pages from Print_SheetOrder and draw them with
 * DrawPaper, one on the printer and the other into a small picture. The document is started in the
 * constructor and ended in Finish, so one that is left in between, also by a raised error, is
 * dropped with its device.
 */
#include "viewkit/printing/print_document.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/images/image.h"
#include "texts/viewkit.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/view/view_paint.h"

namespace {

// A switch of the view that is otherwise for as long as a sheet is drawn.
class SetMeanwhile {
  public:
    // The old value is kept in the same step that sets the new one, and the destructor puts it
    // back also when drawing raises.
    SetMeanwhile(bool& flag, bool value) : flag_(flag), before_(std::exchange(flag, value)) {}
    ~SetMeanwhile() { flag_ = before_; }
    // A copy would restore the flag a second time, perhaps after something else has set it.
    SetMeanwhile(const SetMeanwhile&) = delete;
    SetMeanwhile& operator=(const SetMeanwhile&) = delete;

  private:
    bool& flag_;
    bool before_;
};

// One direction of one page, in the view's units.
struct Strip {
    int paper_edge;
    int from, to;  // what is drawn
};
// The margins stay free only where the next page shows the rest: a line at the chart's own edge is whole, as
// it is on the screen.
Strip StripOf(int page, int pages, int paper, int margin, int printable, int overlap, bool join,
              int centring) {
    // With paper 850, margin 50, printable 750, overlap 20 and no centring, page 0 of two draws
    // -50 to 750 and page 1 draws 730 to 1530, so 730 to 750 is on both. Joined pages advance by
    // the whole paper: -50 to 800, then 800 to 1650.
    const int start = page * (join ? paper : printable - overlap) - centring;
    Strip strip{start - margin, start - margin, start - margin + paper};
    if (!join && page > 0) strip.from = start;
    if (!join && page < pages - 1) strip.to = start + printable;
    return strip;
}

// The margin at the binding stays at the binding. A page that lies on its side is bound at its top.
Edges Mirrored(const PageMetrics& page) {
    // The sum of the two margins stays, so the page shows the same piece of the chart, only
    // shifted on the paper: with 100 left and 50 right, a turned page begins 50 from the paper's
    // left edge.
    Edges margins = page.margins;
    if (page.paper.cx > page.paper.cy)
        std::swap(margins.top, margins.bottom);
    else
        std::swap(margins.left, margins.right);
    return margins;
}

void DrawPaper(ViewState& view, Device printer, const Edges& rim, int number, const Edges& margins) {
    const PageMetrics& page = view.page_metrics;
    // Pages run row by row: with 3 across, number 5 is column 1, row 1. For a blank page the
    // number counts rows alone.
    const int column = view.blank_page ? 0 : (number - 1) % view.pages_across;
    const int row = view.blank_page ? number - 1 : (number - 1) / view.pages_across;
    const bool own_pages = (view.paged && !view.one_drawing) || view.blank_page;  // y begins anew on each
    const Strip x = StripOf(column, view.pages_across, page.paper.cx, margins.left, page.printable.cx,
                            page.overlap.cx, page.join_across, view.centring.x);
    const Strip y =
        StripOf(own_pages ? 0 : row, own_pages ? 1 : view.pages_down, page.paper.cy, margins.top,
                page.printable.cy, page.overlap.cy, page.join_down || view.paged, view.centring.y);

    const SavedDevice saved(printer);
    Mapping mapping = DC_GetMapping(printer);
    // A printer's origin is the corner of its printable area, not of the paper. Without the rim
    // everything would lie too far right and down by that much; a picture has no rim and passes
    // zeros.
    mapping.window_origin = {x.paper_edge + rim.left, y.paper_edge + rim.top};
    DC_SetMapping(printer, mapping);
    const Rect drawn{x.from, y.from, x.to, y.to};
    // A clip rectangle leaves out its right and bottom edges, so a line exactly there would be
    // lost without the extra unit.
    DC_IntersectClipRect(printer, drawn.grown(1, 1));
    view.drawing_rect = drawn.moved(0, own_pages ? -view.header_height : 0);
    view.page = row + 1;
    View_DrawPage(view);
}

void Check(int result, ErrorCode failure = ErrorPrintFailed) {
    // Tested first, so that a stop is raised as a cancel and not as a printer failure.
    if (result == PrintAborted || result == PrintUserAborted) Error(ErrorCancelled);
    if (result < 0) Error(result == PrintDiskFull ? ErrorPrintDiskFull : failure);
}

}  // namespace

std::vector<int> Print_SheetOrder(int across, int down, const PageMetrics& page, const SheetRange& range) {
    // Multiplied in 64 bits and then capped, as across times down may not fit an int. The loop
    // counts in 64 bits too, or it could not step past a last page of INT32_MAX.
    const int pages = static_cast<int>(std::min<std::int64_t>(std::int64_t{across} * down, INT32_MAX));
    const int last = range.last ? std::min(range.last, pages) : pages;
    std::vector<int> once;
    // A first page beyond the end becomes the last page. With no pages at all the loop doesn't
    // run.
    for (std::int64_t number = std::clamp(range.first, 1, std::max(pages, 1)); number <= last; ++number)
        if (!std::ranges::binary_search(range.without, static_cast<int>(number)))
            once.push_back(static_cast<int>(number));
    // What is printed whole before it is repeated: all, a joined column or row, or a single page.
    const auto strip = [&](int number) {
        return page.join_down ? (number - 1) % across : page.join_across ? (number - 1) / across : number;
    };
    // With 3 across, 2 down and join_down, the keys are the columns and the order becomes 1, 4, 2,
    // 5, 3, 6. Two copies that aren't collated then give 1, 4, 1, 4, 2, 5, 2, 5 and so on.
    std::ranges::stable_sort(once, {}, strip);
    std::vector<int> order;
    for (auto from = once.begin(), to = from; from != once.end(); from = to) {
        to = range.collate ? once.end()
                           : std::find_if(from, once.end(), [&](int n) { return strip(n) != strip(*from); });
        for (int copy = 0; copy < range.copies; ++copy) order.insert(order.end(), from, to);
    }
    return order;
}

std::vector<int> Print_FindEmptySheets(ViewState& view, const SheetRange& range) {
    const PageMetrics& page = view.page_metrics;
    const bool on_separate_sheets = !page.join_across && !page.join_down;
    const bool has_picture = view.Setting(Opt::BackdropShown) && view.Setting(Opt::Backdrop);
    // An empty result here means that nothing was examined, not that each sheet has something on
    // it.
    if ((view.paged && !view.one_drawing) || !on_separate_sheets || has_picture) return {};
    constexpr int dots = 24;  // to the inch: the thinnest line still has one
    const Size size{page.paper.cx * dots / ViewInch, page.paper.cy * dots / ViewInch};
    const SetMeanwhile background(view.background, false), grid(view.grid, false);
    const WaitBoxScope box(Text::Printing);
    std::vector<int> empty;
    // Only first and last are passed on, so each page is drawn once whatever the copies. Joined
    // pages are ruled out above, so the order is ascending, as SheetRange::without needs it, and
    // back() is the highest page.
    const std::vector<int> sheets = Print_SheetOrder(view.pages_across, view.pages_down, page,
                                                     {.first = range.first, .last = range.last});
    for (const int sheet : sheets) {
        const PicImage look = Image_Draw(size, [&](Device device) {
            const ViewDrawing drawing(view, device);
            DC_SetMapping(device, {{}, {ViewInch, ViewInch}, {}, {dots, dots}});
            DrawPaper(view, device, {}, sheet, page.margins);
        });
        if (Image_IsWhite(look)) empty.push_back(sheet);
        WaitBox(sheet, sheets.back());
    }
    return empty;
}

// A device of its own: deleting it drops a document that isn't complete.
PrintDocument::PrintDocument(const PrinterChoice& choice, const std::u16string& title,
                             const std::string& file)
    : names_(choice.names), device_(Print_CreatePrinterDC(choice)) {
    // If this raises, device_ is already built and is still released.
    Check(DC_StartDoc(device_.get(), title.empty() ? Vkw_GetAppName() : title, file), ErrorPrintNotStarted);
}

void PrintDocument::TakePaperOf(const ViewState& view, bool use_color) {
    PrinterMode mode = Print_SettingsFromStyle(view).mode;
    mode.color = use_color ? DMCOLOR_COLOR : DMCOLOR_MONOCHROME;
    // Validated for the printer of this document, which may not be the one that the view's style
    // names.
    mode = Printer_Validate(names_.device, mode);
    mode.fields &= ~DM_DUPLEX;  // holds for the whole document
    DC_Reset(device_.get(), mode);
}

void PrintDocument::PrintSheet(ViewState& view, int page, const SheetRange& range) {
    // A blank page's number counts rows, each of pages_across sheets. With mirror_from 5, page 2
    // of an ordinary view is sheet 6, which is even and so turned.
    const int sheets_before = (page - 1) * (view.blank_page ? view.pages_across : 1);
    const bool turned = range.mirror_from && (*range.mirror_from + sheets_before) % 2 == 0;
    const SetMeanwhile color(view.use_color, range.use_color);
    Check(DC_StartPage(device_.get()));
    DrawPaper(view, device_.get(), Print_GetRim(device_.get()), page,
              turned ? Mirrored(view.page_metrics) : view.page_metrics.margins);
    Check(DC_EndPage(device_.get()));
    // Counted only after EndPage has succeeded; Finish relies on this to know whether there is
    // anything to keep.
    ++sheets_;
}

void PrintDocument::Print(ViewState& view, const SheetRange& range) {
    const std::vector<int> order =
        Print_SheetOrder(view.pages_across, view.pages_down, view.page_metrics, range);
    // Comes before the first StartPage, since a printer device can't change its mode within a
    // page.
    TakePaperOf(view, range.use_color);
    status_bar_ = view.owner->status_bar;
    const ViewDrawing drawing(view, device_.get());
    std::optional<WaitBoxScope> box;
    if (!progress) box.emplace(Text::Printing);
    std::int64_t done = 0;
    for (const int page : order) {
        PrintSheet(view, page, range);
        progress ? progress(++done, std::ssize(order)) : WaitBox(++done, std::ssize(order));
    }
}

void PrintDocument::PrintBlank(ViewState& view, int page, const SheetRange& range) {
    TakePaperOf(view, range.use_color);
    const ViewDrawing drawing(view, device_.get());
    // Makes DrawPaper and PrintSheet read `page` as a row instead of a sheet.
    const SetMeanwhile blank(view.blank_page, true);
    PrintSheet(view, page, range);
    if (progress) progress(1, 1);
}

std::string PrintDocument::Finish() {
    // Without a sheet EndDoc is never reached, so the started document is dropped with the device.
    if (sheets_ == 0) return {};
    const std::string file = DC_GetDocFile(device_.get());
    Check(DC_EndDoc(device_.get()));
    if (!file.empty()) StatusBar_TellSaved(status_bar_, file);
    return file;
}
