/*
 * Keeps one written report per view and serves requests from it. A rebuild has the kind's maker
 * write the document, lays it out in pages and stores both in the view. Messages for drawing,
 * copying and export go first to HandleWithReport, which is asked only while a report is held;
 * what it leaves goes on to the window procedure's own cases and View_DefWndProc.
 * RichReportView_Enter ties this to view types: MakeRecord fills the view's state, and CreateView
 * gives it a window.
 */
#include "reports/document/rich_report_view.h"

#include "boxes/chart_title.h"
#include "boxes/page_background.h"
#include "boxes/page_bands.h"
#include "platform/base/progress.h"
#include "platform/ui/dialogs/msgbox.h"
#include "reports/document/report_file.h"
#include "richtext/layout/page_view.h"
#include "richtext/text_writer.h"
#include "texts/reports.h"
#include "texts/shared.h"
#include "viewkit/drawing/font_cache.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/printing/book_pages.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_paint.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/view/view_services.h"

namespace {

// Members are initialised in this order, and layout is built on doc and measurer, so both must
// stay above it. The document is filled in later, in place, before LayOut runs.
struct WrittenReport {
    RichTextDoc doc;
    DeviceMeasurer measurer;
    RichLayout layout{doc, measurer};
    bool title_apart = false;  // drawn above the columns
    // A text for MsgBox_Warning; 0 when there is nothing to tell.
    int warning = 0;
};

struct RichReportView : ViewState {
    RichReportKind kind;
    // Shared with whatever works on it under a progress box, where a message may build the view anew.
    std::shared_ptr<const WrittenReport> report;
};

// Needs an open file, which Rebuild tests before it calls Write. The font function holds a
// reference to the view, so the input must not outlive it.
ReportInput InputOf(const ViewState& view) {
    const auto font = [&view](int slot) {
        const BoxFormat& format = Box_GetFormat(view, slot);
        return Rich_CharFormat(FontCache_GetLogFont(format.font), format.color);
    };
    return {*view.owner->file,
            view.style,
            view.primary_individual,
            Box_GetTitleText(view),
            view.page_metrics.printable.cx,
            font};
}

// The column count comes from the finished layout, so this is for a report that has been through
// LayOut.
RtfPaper PaperOf(const ViewState& view, const WrittenReport& report) {
    const PageMetrics& page = view.page_metrics;
    return {page.paper.cx,
            page.paper.cy,
            page.margins.left,
            page.margins.top,
            page.margins.right,
            page.margins.bottom,
            report.layout.shape().columns};
}

// The progress range is shared out by hand: 0 to 25 for making the writer, 25 to 80 for the text,
// 80 to 100 for the pages. Null when the kind's maker gives no writer.
std::shared_ptr<WrittenReport> Write(RichReportView& view) {
    const WaitBoxScope box(Text::CollectingForReport);
    WaitBox_SetRange(0, 25);
    const std::unique_ptr<ReportDoc> writer = view.kind.make(view, InputOf(view));
    if (!writer) return nullptr;

    auto report = std::make_shared<WrittenReport>();
    WaitBox_SetLabel(Text::LayingOutReport);
    WaitBox_SetRange(25, 80);
    report->doc = writer->Write();
    report->warning = writer->Warning();
    report->title_apart = writer->Columns() > 0;

    // A title above the columns takes room from the first page only: one 40 units high gives a
    // first_page_top of 40 * 3 / 2 = 60, which leaves half its height free below it.
    PageShape shape{view.page_metrics.printable.cx, Box_UsablePageHeight(view), writer->Columns()};
    if (report->title_apart)
        shape.first_page_top = Box_DrawIndexTitle(view, Gfx_BeginRender(view), false).cy * 3 / 2;
    WaitBox_SetLabel(Text::LayingOutPages);
    WaitBox_SetRange(80, 100);
    report->layout.LayOut(shape, WaitBox);
    return report;
}

// Runs after the layout, since a mark's page is known only then. PageOf counts from 0 and the
// index from 1, so a mark on layout page 4 is entered with 5.
void EnterIntoBookIndex(RichReportView& view) {
    BookPage_BeginItem(view);
    if (!BookPage_IsIndexPass(view)) return;
    const std::vector<RichParagraph>& paragraphs = view.report->doc.paragraphs;
    for (std::size_t i = 0; i < paragraphs.size(); ++i) {
        for (const RichMark& mark : paragraphs[i].marks) {
            if (mark.kind != MarkKind::Person) continue;
            const RecordNo person = mark.value;
            BookPage_AddPage(view, static_cast<int>(view.report->layout.PageOf({i, mark.at})) + 1,
                             {&person, 1});
        }
    }
}

// The old report goes first, so a message that arrives while the new one is being written finds
// none and takes the default path.
void Rebuild(RichReportView& view) {
    view.report.reset();
    if (!view.owner->file) return View_SetEmpty(view, true);
    View_SuspendPaint(view, true);
    try {
        Box_LoadFormats(view);
        view.report = Write(view);
    } catch (...) {
        View_SetEmpty(view, true);
        throw;
    }
    if (!view.report) return View_SetEmpty(view, true);
    view.bare_text = view.report->doc.paragraphs.size() > 1 ? 0 : view.kind.bare_text;
    EnterIntoBookIndex(view);
    View_SetExtentPages(view, view.page_metrics.printable.cx,
                        static_cast<int>(view.report->layout.page_count()));
    View_SuspendPaint(view, false);
    // A message box dispatches messages while it is open, so it comes last, when the report and
    // its extent are in place and painting is on again.
    if (view.report->warning && !view.print_only) MsgBox_Warning(view.window, view.report->warning);
}

// The view counts pages from 1, the layout from 0. The title goes into the room that Write kept
// free on the first page.
void Draw(RichReportView& view) {
    const RenderContext context = Gfx_BeginRender(view);
    Box_PaintBackground(view, context);
    if (view.report->title_apart && view.page == 1) Box_DrawIndexTitle(view, context, true);
    Rich_DrawPage(context.drawing, view.report->layout, view.page - 1, {.use_color = context.use_color});
}

// The first or the last line.
void GetEnd(const RichLayout& layout, ViewPlace& place) {
    const bool last = place.which == ViewLast;
    place.page = last ? static_cast<int>(layout.page_count()) : 1;
    const std::vector<PageLine> lines = layout.LinesOf(place.page - 1);
    if (!last || lines.empty()) return;
    const PageLine& line = lines.back();
    // A square as high as the line, at the left of its column: left 100, top 500 and height 20
    // give 100, 500, 120, 520.
    place.rect = {line.column_left, line.top, line.column_left + line.height, line.top + line.height};
}

// Calls `use` with the document as it leaves the program: with its title in it.
template <typename Use>
void WithWholeReport(const RichReportView& view, Use use) {
    // `use` may open a dialog or a progress box, and a rebuild in the meantime replaces
    // view.report. This copy of the pointer keeps the document alive until `use` returns.
    const std::shared_ptr<const WrittenReport> report = view.report;
    if (!report->title_apart) return use(report->doc, PaperOf(view, *report));
    // The title goes into a copy, because the layout on the screen belongs to the document without
    // it.
    RichTextDoc doc = report->doc;
    ReportDoc_InsertTitle(doc, InputOf(view));
    use(doc, PaperOf(view, *report));
}

bool Publish(RichReportView& view) {
    bool sent = false;
    WithWholeReport(view, [&](const RichTextDoc& doc, const RtfPaper& paper) {
        sent = RptView_Upload(view, doc, paper, view.kind.upload_kind);
    });
    return sent;
}

// False: the message isn't about the report.
bool HandleWithReport(RichReportView& view, unsigned message, WParam wParam, LParam lParam) {
    using Doc = const RichTextDoc&;
    using Paper = const RtfPaper&;
    switch (message) {
        case VIEW_DRAW: Draw(view); return true;
        case VIEW_GET_END: GetEnd(view.report->layout, *FromParam<ViewPlace>(lParam)); return true;
        case VIEW_GET_TEXT:
            WithWholeReport(view,
                            [&](Doc doc, Paper) { *FromParam<std::u16string>(lParam) = PlainText_Of(doc); });
            return true;
        case VIEW_GET_RICH_TEXT:
            WithWholeReport(view, [&](Doc doc, Paper paper) {
                const WaitBoxScope box(Text::Copying);
                *FromParam<std::string>(lParam) = Rtf_Text(doc, paper, WaitBox);
            });
            return true;
        case WM_COMMAND:
            // Other commands are left to the window procedure and its default.
            if (LoWord(wParam) != CommandExport) return false;
            WithWholeReport(view, [&](Doc doc, Paper paper) {
                RptView_SaveDialog(view.window, doc, paper, view.kind.save_title);
            });
            return true;
    }
    return false;
}

LResult RichReportView_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    auto* view = static_cast<RichReportView*>(View_GetState(window));
    if (view && view->report && HandleWithReport(*view, message, wParam, lParam)) return 1;
    // Without a state the switch sees WM_NULL, which has no case, so no case below can meet a null
    // view.
    switch (view ? message : WM_NULL) {
        case VIEW_REBUILD: Rebuild(*view); return 0;
        case VIEW_PUBLISH: return view->report && Publish(*view);
        case VIEW_CURRENT_CHANGED:
            View_TakeCurrent(*view);
            View_Rebuild(*view);
            return 0;
        case VIEW_TAKES_COMMAND:
            if (wParam == CommandExport) return lParam == 0;
            break;
        case WM_INITMENUPOPUP:
            // Without a report HandleWithReport is not asked, and Export would have nothing to
            // save.
            if (!view->report) Menu_Gray(reinterpret_cast<Menu>(wParam), CommandExport);
            break;
        case WM_DESTROY: view->report.reset(); break;
    }
    return View_DefWndProc(window, message, wParam, lParam);
}

std::unique_ptr<ViewState> MakeRecord(const RichReportKind& kind, int type, AppState& workspace) {
    auto view = std::make_unique<RichReportView>();
    View_InitState(*view, type, &workspace);
    view->kind = kind;
    view->paged = view->footer = view->no_picture_copy = true;
    view->unsupported = kind.unsupported;
    view->unsupported.insert({CommandBatchPrint, PopupPeople, CommandItems, CommandMaximumWidths, CommandSort,
                              CommandBoxStyles, CommandBackgroundPicture});
    // Publishing needs both a kind to upload as and a service to do it.
    if (!kind.upload_kind || !View_Services().upload) view->unsupported.insert(CommandPublish);
    return view;
}

Window CreateView(ViewState& view) {
    const RichReportKind& kind = static_cast<RichReportView&>(view).kind;
    const Window window = View_CreateWindow(view, RichReportView_WndProc);
    if (kind.shown && view.owner->file && !view.print_only && !view.book_item) kind.shown(view);
    if (kind.cue_card) View_PostChanged(view, kind.cue_card);
    return window;
}

}  // namespace

void RichReportView_Enter(std::initializer_list<int> types, const RichReportKind& kind) {
    // The lambda holds its own copy of the kind, so the caller may pass a temporary.
    ViewKind_SetMaker(types,
                      {.record = [kind](int type, AppState& app) { return MakeRecord(kind, type, app); },
                       .create = CreateView});
}
