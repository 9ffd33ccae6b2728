/*
 * Shows the rows of a MergeReport as a printable table in a child window. On a rebuild message,
 * Build hands the layout a fresh LineLayout, which draws each row as one line with texts taken
 * from the report. A left click goes through Select to the callback; messages that aren't handled
 * here go to the layout. The report is only referred to, so it must outlive the view. FitToPane
 * may be called before Create and then does nothing.
 */
#include "exchange/merge/report/report_view.h"

#include <utility>

#include "boxes/box_formats.h"
#include "model/fields/fields.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/windows/input.h"
#include "storage/styles/style.h"
#include "tables/layout/cell_text.h"
#include "texts/exchange.h"
#include "viewkit/frame/generic_window.h"
#include "viewkit/printing/print_run.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"

namespace {

constexpr int kGap = ViewInch / 10;
constexpr int kColumnEnds[MergeReport::ColumnCount] = {33, 53, 100};  // in percent of the page's width

// Hands the report's rows to the table. The layout owns this object, but not the report behind it.
class ReportRows : public RptRows {
  public:
    explicit ReportRows(const MergeReport& report) : report_(report) {}
    std::size_t Count() const override { return report_.Count(); }
    std::u16string Cell(std::size_t row, int column) const override { return report_.Cell(row, column); }
    // The table selects only rows that are about somebody, and who it is doesn't matter here.
    RowPeople People(std::size_t row) const override { return {report_.IsHeading(row) ? 0u : 1u}; }

  private:
    const MergeReport& report_;
};

// Each row is one line, so that none needs measuring: there may be one for everybody in the file.
class LineLayout : public RowLayout {
  public:
    LineLayout(const MergeReport& report, std::vector<RptColumn> columns, Font font)
        : RowLayout(std::make_unique<ReportRows>(report), std::move(columns)), report_(report), font_(font) {}

    int Measure(const RenderContext& context, Size page) override {
        // Sizes and places below are reckoned from these two, which are 0 until Measure has run.
        width_ = page.cx;
        line_ = CellText(context, font_).line_height();
        return 0;
    }
    int Width() const override { return width_; }
    int HeadingHeight() const override { return line_ * 3 / 2; }
    Size RowSize(std::size_t) const override { return {width_, line_}; }

    void DrawHeadings(const RenderContext& context, int top) const override {
        Gfx_SelectFont(context, Font_Bold(font_), 0);
        for (int column = 0; column < MergeReport::ColumnCount; ++column)
            Write(context, columns_[column].heading, top, column, column);
        // With a line of 240 the heading takes 360, and the rule under its text runs from 270 to
        // 280.
        Gfx_FillRect(context, {0, top + line_ + line_ / 8, width_, top + line_ + line_ / 6}, 0);
    }

    void DrawRow(const RenderContext& context, std::size_t row, const Rect& place, const Rect&,
                 int) const override {
        using enum MergeReport::Column;
        const bool heading = report_.IsHeading(row);
        // A blank row counts as a heading too, so a text right after one opens a heading and is
        // bold; its further lines aren't.
        const bool first_line = heading && (row == 0 || report_.Cell(row - 1, Name).empty());
        Gfx_SelectFont(context, first_line ? Font_Bold(font_) : font_, 0);
        // Headings run over all three columns and titles of sources into the birth column, which
        // is empty for them; people's names stay within their own.
        Write(context, report_.Cell(row, Name), place.top, Name,
              heading                 ? Remark
              : report_.IsSource(row) ? Birth
                                      : Name);
        for (const int column : {Birth, Remark})
            Write(context, report_.Cell(row, column), place.top, column, column);
    }

  private:
    void Write(const RenderContext& context, std::u16string_view text, int top, int first, int last) const {
        // On a page 1000 wide, column 1 begins at 330 and ends kGap before 530; text that doesn't
        // fit is cut with an ellipsis.
        const Rect room{first ? width_ * kColumnEnds[first - 1] / 100 : 0, top,
                        width_ * kColumnEnds[last] / 100 - kGap, top + line_};
        DC_SetTextAlign(context.drawing, TA_LEFT | TA_TOP);
        DC_SetBkMode(context.drawing, TRANSPARENT);
        if (!text.empty()) DC_ExtTextOutClipWithEllipsis(context.drawing, room.left, top, 0, room, text);
    }

    const MergeReport& report_;
    const Font font_;
    int width_ = 0, line_ = 0;
};

}  // namespace

MergeView::MergeView(AppState& app, const MergeReport& report, int title,
                     std::function<void(std::size_t)> on_select)
    : report_(report), on_select_(std::move(on_select)), status_bar_(std::exchange(app.status_bar, nullptr)) {
    View_InitState(*this, CustomReport, &app);
    RptLayout_InitView(*this);
    style_index = PermMergeReport;
    embedded = true;
    printing.may_be_blank = false;
    printing.title = title;
    layout_.options.title = String_Load(title);
    layout_.options.progress_text = Text::Preparing;
    layout_.options.gap = ViewInch / 4;
}

MergeView::~MergeView() {
    // The window goes first, while the members that its procedure uses still exist; then the
    // workspace gets its status bar back.
    Window_Destroy(window);
    owner->status_bar = status_bar_;
}

void MergeView::Create(Window pane) {
    // Passed as a ViewState, since Procedure reads it back as one before it casts to MergeView.
    GenWnd_Create(0, {}, WS_CHILD | WS_CLIPSIBLINGS, {}, pane, 0, Procedure, AsParam<ViewState>(this));
    Window_Show(window);
    FitToPane();
}

// The page is as wide as the window.
void MergeView::FitToPane() {
    if (!window) return;
    const ScreenDevice screen;
    const int room = Window_ClientRect(Window_Parent(window)).width() - ScrollPanel_BarWidth();
    constexpr int beside_page = ViewInch / 4;
    // The zoom at which the paper and the space beside it fill the room: 8.25 inches at 96 dots
    // per inch are 792 pixels, so a room of 396 gives 50 percent.
    const int percent = MulDiv(room, 100 * ViewInch,
                               (page_metrics.paper.cx + beside_page) * DC_Capabilities(screen, LOGPIXELSX));
    // The exchange sets the new zoom, at least 25 percent, before View_Relayout runs, and hands
    // over the old one.
    View_Relayout(*this, false, std::exchange(zoom_level, std::max(percent, 25)));
    ScrollPanel_Refresh(*panels);
    Window_Invalidate(window);
}

void MergeView::Print() {
    Print_RunCommand(*this, false);
    FitToPane();  // the paper may be another
}

bool MergeView::OnKey(int key) {
    constexpr struct {
        int key;
        bool vertical;
        int how;
    } keys[] = {{VK_PRIOR, true, SB_PAGEUP},  {VK_NEXT, true, SB_PAGEDOWN}, {VK_UP, true, SB_LINEUP},
                {VK_DOWN, true, SB_LINEDOWN}, {VK_LEFT, false, SB_PAGEUP},  {VK_RIGHT, false, SB_PAGEDOWN}};
    for (const auto& row : keys)
        if (row.key == key) return View_Scroll(*this, row.vertical, row.how), true;
    return false;
}

void MergeView::Build() {
    // The formats must be loaded before the font of format 0 is taken for the rows.
    Box_LoadFormats(*this);
    std::vector<RptColumn> columns{{String_Load(Text::MergeNameHeading)},
                                   {Field_GetCaption(owner->file.get(), IND_DATE_0, Caption::Heading)},
                                   {String_Load(Text::Remark)}};
    layout_.SetRows(std::make_unique<LineLayout>(report_, std::move(columns), Box_GetFormat(*this, 0).font));
    layout_.Paginate();
}

void MergeView::Select(Point pixel) {
    layout_.SelectAt(View_DeviceToLogical(*this, pixel));
    // If nothing is selected after the click, the detail lines stay as they are.
    if (layout_.selection()) on_select_(layout_.selection()->row);
}

LResult MergeView::Procedure(Window window, unsigned message, WParam wParam, LParam lParam) {
    auto& view = static_cast<MergeView&>(*View_GetState(window));
    switch (message) {
        case VIEW_REBUILD:
        case VIEW_CURRENT_CHANGED: view.Build(); return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: view.Select(PointOf(lParam)); return 0;
        // These would lead to the main window.
        case WM_RBUTTONDOWN:
        case WM_MBUTTONDOWN:
        case WM_SETFOCUS:
        case WM_CHAR: return 0;
    }
    return RptLayout_ViewMessage(view.layout_, window, message, wParam, lParam);
}
