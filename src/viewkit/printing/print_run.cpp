#include "viewkit/printing/print_run.h"

#include <algorithm>
#include <cstdint>

#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/printing/print_dialog.h"
#include "storage/pages/undo.h"
#include "viewkit/printing/print_settings.h"
#include "viewkit/view/view_commands.h"
#include "viewkit/view/view_paint.h"

namespace {

constexpr int kSetupTemplate = 277, kPrintTemplate = 278;
constexpr int kTextPrinting = 268;

PrintDialog DialogFor(const ViewState& view, const PrinterChoice& choice, unsigned flags) {
    const int pages = static_cast<int>(
        std::min<std::int64_t>(std::int64_t{view.pages_across} * view.pages_down, INT32_MAX));
    return {.owner = view.window,
            .names = choice.names,
            .mode = choice.mode,
            .flags = flags,
            .to_page = pages,
            .min_page = 1,
            .max_page = pages,
            .print_template = Label(kPrintTemplate),
            .setup_template = Label(kSetupTemplate)};
}

// One direction of one page, in the view's units.
struct Strip {
    int paper_edge;
    int from, to;  // what is drawn
};
// The margins stay free only where the next page shows the rest: a line at the chart's own edge is whole, as
// it is on the screen.
Strip StripOf(int page, int pages, int paper, int margin, int printable, int overlap, bool join,
              int centring) {
    const int start = page * (join ? paper : printable - overlap) - centring;
    Strip strip{start - margin, start - margin, start - margin + paper};
    if (!join && page > 0) strip.from = start;
    if (!join && page < pages - 1) strip.to = start + printable;
    return strip;
}

// Pages count from 1, row by row.
void DrawPaper(ViewState& view, Device printer, int number) {
    const PageMetrics& page = view.page_metrics;
    const int column = (number - 1) % view.pages_across, row = (number - 1) / view.pages_across;
    const bool own_pages = view.paged && !view.one_drawing;  // y begins anew on each
    const Strip x = StripOf(column, view.pages_across, page.paper.cx, page.margins.left, page.printable.cx,
                            page.overlap.cx, page.join_across, view.centring.x);
    const Strip y =
        StripOf(own_pages ? 0 : row, own_pages ? 1 : view.pages_down, page.paper.cy, page.margins.top,
                page.printable.cy, page.overlap.cy, page.join_down || view.paged, view.centring.y);

    const SavedDevice saved(printer);
    Mapping mapping = DC_GetMapping(printer);
    mapping.window_origin = {x.paper_edge + page.unprintable.left, y.paper_edge + page.unprintable.top};
    DC_SetMapping(printer, mapping);
    const Rect drawn{x.from, y.from, x.to, y.to};
    DC_IntersectClipRect(printer, drawn.grown(1, 1));
    view.drawing_rect = drawn.moved(0, own_pages ? -view.header_height : 0);
    view.page = row + 1;
    View_DrawPage(view);
}

void Check(int result, ErrorCode failure = ErrorPrintFailed) {
    if (result == PrintAborted || result == PrintUserAborted) Error(ErrorCancelled);
    if (result < 0) Error(result == PrintDiskFull ? ErrorPrintDiskFull : failure);
}

// A device of its own: deleting it drops a document that isn't complete.
void PrintPages(ViewState& view, const PrintDialog& wanted) {
    const PrinterDevice device = Print_CreatePrinterDC({wanted.names, wanted.mode});
    const Device printer = device.get();
    const bool some = wanted.flags & PD_PAGENUMS;
    const int first = some ? std::min(wanted.from_page, wanted.to_page) : 1;
    const int last = some ? std::max(wanted.from_page, wanted.to_page) : wanted.max_page;
    const std::int64_t pages = last - first + 1, sheets = pages * wanted.copies;

    Check(DC_StartDoc(printer, Vkw_GetAppName()), ErrorPrintNotStarted);
    const ViewDrawing drawing(view, printer);
    const WaitBoxScope progress(kTextPrinting);
    for (std::int64_t sheet = 0; sheet < sheets; ++sheet) {
        WaitBox(sheet, sheets);
        Check(DC_StartPage(printer));
        DrawPaper(
            view, printer,
            first + static_cast<int>(wanted.flags & PD_COLLATE ? sheet % pages : sheet / wanted.copies));
        Check(DC_EndPage(printer));
    }
    Check(DC_EndDoc(printer));
}

}  // namespace

void Print_RunCommand(ViewState& view, bool without_dialog) {
    if (view.empty) return;
    PrintDialog wanted = DialogFor(view, Print_SettingsFromStyle(view), PD_COLLATE);
    if (!without_dialog && PrintDlg(wanted) != 1) return;
    try {
        PrintPages(view, wanted);
    } catch (const ProgramError& error) {
        if (ErrorLevel(error.code()) > LevelEndsCommand) throw;
        ErrorClear();
    }
    Window_Invalidate(view.window);  // it wasn't painted meanwhile
}

void Print_RunPageSetup(ViewState& view) {
    FamilyFile* file = view.owner->file.get();
    PrintDialog wanted = DialogFor(view, Print_SettingsFromStyle(view), PD_PRINTSETUP);
    if (!file || PrintDlg(wanted) != 1) return;
    Undo_BeginAction(*file, ActionPrinterSettings);
    Print_SettingsToStyle(view, {wanted.names, wanted.mode});
    Print_SetupView(view, false);
}
