/*
 * Shows mailing labels in a view with pages. MakeRecord and CreateView set up the state and its
 * window, and LabelView_WndProc then drives it: a rebuild message runs Build, which collects the
 * rows, chooses the label stock and paginates, and a draw message paints the current page of the
 * result. What the window procedure doesn't handle itself goes to the shared report layout.
 */
#include "reports/labels/label_view.h"

#include "boxes/box_formats.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "reports/labels/label_layout.h"
#include "storage/styles/style.h"
#include "tables/layout/report_layout.h"
#include "texts/reports.h"
#include "texts/undo.h"
#include "viewkit/dialogs/option_dialog.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/view/view_services.h"
#include "viewkit/view/view_warnings.h"

namespace {

constexpr int kCueCard = 9;

struct LabelState : ViewState {
    RptLayout layout{*this};
};

void Build(LabelState& view) {
    FamilyFile& file = *view.owner->file;
    const auto setting = [&](StyleKey key) {
        return static_cast<int>(Style_GetValue(file, view.style, key));
    };
    // Lets go of the earlier rows first, so that a search which the user stops doesn't leave old
    // labels in the layout.
    view.layout.SetRows(nullptr);
    Box_LoadFormats(view);
    view.omit_empty_lines = !setting(Opt::BlankRows);
    view.center_short_texts = false;
    bool borrowed = false;
    int found = 0;
    {
        // The progress box lives in this inner block, so it is gone before a message box opens
        // below. That is why `borrowed` and `found` are declared outside.
        const WaitBoxScope progress(Text::FindingWhoGetsLabel);
        WaitBox_SetRange(0, 40);
        std::vector<LabelRow> labels = LabelRows_Collect(file, view.style);
        // Has to come before `labels` is moved into the layout. A borrowed address matters only if
        // the format shows addresses.
        borrowed = Box_ShowsAddress(view) && std::ranges::any_of(labels, &LabelRow::borrowed);
        const LabelStock stock =
            LabelStock_OnPage(LabelStock_ByCode(setting(Opt::LabelStock)),
                              setting(Opt::Orientation) == DMORIENT_LANDSCAPE, view.page_metrics);
        // Finding the rows had the first 40 of 100 steps; pagination has the rest.
        WaitBox_SetRange(40, 100);
        view.layout.SetRows(std::make_unique<LabelLayout>(view, std::move(labels), stock));
        found = view.layout.Paginate();
    }
    if (view.print_only) return;
    // Both conditions are passed on whether true or false: View_IsNews, not this code, decides if
    // a message is due.
    if (View_IsNews(view, Text::LabelTextsCut, found & RptTextCut))
        MsgBox_StringId(view.window, Text::LabelTextsCut, MB_ICONINFORMATION, {},
                        {String_Load(Text::LabelsOrCards)});
    if (View_IsNews(view, Text::Borrowed, borrowed)) MsgBox_Warning(view.window, Text::Borrowed);
}

void Draw(const LabelState& view) {
    if (!view.layout.page_count()) return;
    view.layout.PaintPage();
    // The cast holds because the rows that Build sets are a LabelLayout, and the page test above
    // has ruled out a view without pages. The number of places tells DrawUnused how many labels of
    // the page are taken.
    static_cast<const LabelLayout*>(view.layout.row_layout())
        ->DrawUnused(Gfx_BeginRender(view), view.layout.RowsOn(view.page).places.size());
}

LResult LabelView_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    auto& view = static_cast<LabelState&>(*View_GetState(window));
    switch (message) {
        case VIEW_REBUILD: Build(view); return 0;
        case VIEW_CURRENT_CHANGED:
        case VIEW_FONTS_CHANGED: View_Rebuild(view); return 0;
        case VIEW_DRAW: Draw(view); return 0;
        case VIEW_CLICK: {
            // The layout takes the click first, because the selection tested next has to be the
            // one that this click leaves.
            RptLayout_ViewMessage(view.layout, window, message, wParam, lParam);
            // The right button is for the menu of a picture; it never takes a whole label.
            const auto& selection = view.layout.selection();
            if (wParam == WM_RBUTTONDOWN && selection && !selection->picture) view.layout.Deselect();
            return 0;
        }
    }
    return RptLayout_ViewMessage(view.layout, window, message, wParam, lParam);
}

std::unique_ptr<ViewState> MakeRecord(int type, AppState& workspace) {
    auto view = std::make_unique<LabelState>();
    View_InitState(*view, type, &workspace);
    RptLayout_InitView(*view);
    // Set after both init calls, so that these values stand whatever the calls put there.
    view->header = view->footer = false;
    view->printing.one_page_wide = true;
    view->unsupported.insert({PopupPeople, CommandTitle, CommandGenerations});
    view->layout.options = {.framed = false, .progress_text = Text::LayingOutLabels};
    return view;
}

Window CreateView(ViewState& view) {
    const Window window = View_CreateWindow(view, LabelView_WndProc);
    View_PostChanged(view, kCueCard);
    return window;
}

bool RunOptions(ViewState& view) {
    constexpr int per_family = 201, blank_rows = 103;
    // Changes the same setting as RunFormat, Opt::LabelsPer, but with two choices where that
    // dialog has three.
    return OptionDlg_Run(view, {.dialog = "VKWDLGLABELOPTIONS",
                                .action = Undo::Options,
                                .options = {Option_Choice(per_family, 2, Opt::LabelsPer, NameOfFamily),
                                            Option_Check(blank_rows, Opt::BlankRows)}});
}

bool RunFormat(ViewState& view) {
    constexpr int per_family = 101;
    return OptionDlg_Run(view, {.dialog = "VKWDLGLABELFORMAT",
                                .action = Undo::Options,
                                .options = {Option_Choice(per_family, 3, Opt::LabelsPer, NameOfFamily)}});
}

}  // namespace

void LabelView_Startup() {
    ViewKind_SetMaker({LabelsView}, {.record = MakeRecord, .create = CreateView});
    View_SetDialog(CommandOptions, {PermLabels}, RunOptions);
    View_SetDialog(CommandFormat, {PermLabels}, RunFormat);
}
