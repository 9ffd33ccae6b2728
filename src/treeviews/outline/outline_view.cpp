/*
 * Runs the outline view from its registration to its fitted pages. A rebuild collects the rows,
 * wraps them in texts and a layout, hands these to the report layout and then fits them to the
 * page by paginating up to three times. Other messages go on to the report layout. The view's
 * item_count holds the deepest generation and must be set before fitting, which divides by it. Too
 * many rows or too little width can change the stored settings as well as the picture.
 */
#include "treeviews/outline/outline_view.h"

#include <algorithm>

#include "boxes/box_formats.h"
#include "model/people/individual.h"
#include "platform/base/progress.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "tables/layout/report_layout.h"
#include "texts/shared.h"
#include "texts/treeviews.h"
#include "treeviews/outline/outline_texts.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/view/view_services.h"

namespace {

constexpr int kCueCard = 4, kMostGenerations = 250, kFewGenerations = 4, kMostLines = 99;
constexpr int kWidestIndent = ViewInch / 2, kSmallestFont = 6;

struct OutlineView : ViewState {
    RptLayout layout{*this};

    FamilyFile& file() const { return *owner->file; }
    // When this is false, a reduced number of generations or a smaller indent applies to the
    // present rebuild only, and the stored style keeps its values.
    bool MayStore() const { return !print_only && !Undo_WasToggled(file()); }
};

void Warn(const OutlineView& view, int text, const std::vector<TextArg>& arguments = {}) {
    const WaitBoxHold hold;
    if (!view.print_only) MsgBox_StringId(view.owner->main_window, text, MB_ICONEXCLAMATION, {}, arguments);
}

std::vector<OutlineRow> CollectRows(OutlineView& view) {
    // A stored 0 becomes 1 generation, and 400 becomes 250.
    OutlineOptions options{.generations = static_cast<int>(std::clamp<std::uint32_t>(
                               view.Setting(Opt::Generations), 1, kMostGenerations)),
                           .spouses = view.Setting(Opt::Spouses) != 0,
                           .duplicates = view.Setting(Opt::Duplicates) != 0,
                           .mark_spouses = view.Setting(Opt::MarkSpouses) != 0,
                           .line = DirectLine_Read(view.file(), view.style, view.primary_individual)};
    // The command is released first, so that it comes back once the direct line is switched off.
    view.unsupported.erase(CommandGenerations);
    if (options.line.on) {
        options.generations = kMostGenerations;
        view.unsupported.insert(CommandGenerations);
    }
    const WaitBoxScope progress(Text::FirstPass);
    if (auto rows = Outline_CollectRows(view.file(), view.primary_individual, options))
        return std::move(*rows);
    // The first attempt gave nothing because it passed most_rows. A second one with four
    // generations follows; if that is too large as well, the empty result leaves the view empty.
    Warn(view, Text::TooManyBoxes, {static_cast<long long>(options.most_rows)});
    options.generations = kFewGenerations;
    if (view.MayStore()) Style_SetValue(view.file(), view.style, Opt::Generations, kFewGenerations);
    return Outline_CollectRows(view.file(), view.primary_individual, options)
        .value_or(std::vector<OutlineRow>());
}

OutlineFormat FormatOf(const OutlineView& view) {
    const auto fill = static_cast<char16_t>(view.Setting(Opt::IndentCharacter));
    const float indent = Style_GetFloat(view.file(), view.style, Opt::Indent);
    // An indent outside 0 to 100 inches counts as none. At least one text column is kept, since
    // repeated rows write into column 0 even if the box has no lines. A width_limit of 0 stands
    // for one page's width, and fitting relies on that meaning.
    return {.look = Box_GetFormat(view, SlotSmallText).Item({}, TextAlignment::Left),
            .texts = std::max(Box_Look(view).line_count(), 1),
            .fill = fill ? fill : u' ',
            .indent = indent > 0 && indent < 100 ? static_cast<int>(indent * ViewInch) : 0,
            .most_lines =
                static_cast<int>(std::clamp<std::uint32_t>(view.Setting(Opt::RowsPerPerson), 1, kMostLines)),
            .width_limit = view.Setting(Opt::OnePageWide)
                               ? 0
                               : G32_GetMax100thInches(view.measuring.get()).cx / 2 * (ViewInch / 100)};
}

// Rows that don't fit first lose indent, until the deepest begins in the middle of the page; then the letters
// shrink, until the longest fits the other half.
void Outline_FitWidth(OutlineView& view, OutlineLayout& rows) {
    // Each call paginates everything again with the present format. Cut text always fails; excess
    // width fails only if the rows are held to one page.
    const auto fits = [&](int progress_text) {
        view.layout.options.progress_text = progress_text;
        const int flags = view.layout.Paginate();
        return !(flags & RptTextCut) && (rows.format.width_limit || !(flags & RptTooWide));
    };
    if (fits(Text::FirstPass)) return;
    const int half_page = view.page_metrics.printable.cx / 2;
    // The deepest row is indented item_count - 1 times: with 5 generations each step may take a
    // quarter of the half page. The lower bound of 1 avoids dividing by zero when the root stands
    // alone.
    const int indent = std::min(half_page / std::max(view.item_count - 1, 1), kWidestIndent);
    const bool narrower = indent < rows.format.indent;
    if (narrower) {
        rows.format.indent = indent;
        if (view.MayStore())
            Style_SetFloat(view.file(), view.style, Opt::Indent, static_cast<float>(indent) / ViewInch);
    }
    // If the indent was small enough already, nothing has changed and a second pass would only
    // fail again.
    if (!narrower || !fits(Text::SecondPass)) {
        // The longest text may spread over most_lines lines, and a tenth is held back. With a half
        // page of 300, 2 lines and a longest text of 900, the factor is 0.6, and 12 points become
        // 7.
        const double factor = 0.9 * half_page * rows.format.most_lines / std::max(rows.longest_text(), 1);
        const int points = Style_GetFont(view.file(), view.style, Opt::Font | SlotSmallText).height;
        if (factor < 1 && points > kSmallestFont) {
            Box_SetFontSize(view, std::max(static_cast<int>(points * factor), kSmallestFont));
            // The layout's format holds its own copy of the font, so the new size must be put
            // there before the last pass. The result of that pass is not asked for, as no further
            // step follows.
            rows.format.look.font = Box_GetFormat(view, SlotSmallText).font;
            fits(Text::LastPass);
        }
    }
    Warn(view, Text::Narrowed);
}

// It counts as empty until it is whole: the progress box lets it be painted.
void Outline_Rebuild(OutlineView& view) {
    view.empty = true;
    view.forced_font_size = 0;
    Box_LoadFormats(view);
    std::vector<OutlineRow> rows;
    if (view.owner->file && Ind_IsInUse(view.file(), view.primary_individual)) rows = CollectRows(view);
    // No file, an unused record and a failed collection all end here, before the layout gets new
    // rows.
    if (rows.empty()) return View_SetEmpty(view, true);
    view.item_count = std::ranges::max(rows, {}, &OutlineRow::depth).depth;
    auto layout = std::make_unique<OutlineLayout>(std::make_unique<OutlineTexts>(view, std::move(rows)),
                                                  FormatOf(view));
    // Moving the pointer leaves the layout object where it is, so this reference stays good after
    // SetRows and fitting can change the format in place.
    OutlineLayout& fitted = *layout;
    view.layout.SetRows(std::move(layout));
    Outline_FitWidth(view, fitted);
    View_SetEmpty(view, false);
    View_Services().update_toolbar(*view.owner);
}

LResult Outline_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // Messages can arrive before the window has its state; they get the default treatment.
    auto* view = static_cast<OutlineView*>(View_GetState(window));
    if (!view) return View_DefWndProc(window, message, wParam, lParam);
    switch (message) {
        case VIEW_REBUILD: Outline_Rebuild(*view); return 0;
        case VIEW_CURRENT_CHANGED: View_TakeCurrent(*view); [[fallthrough]];
        case VIEW_FONTS_CHANGED: View_Rebuild(*view); return 0;
    }
    return RptLayout_ViewMessage(view->layout, window, message, wParam, lParam);
}

}  // namespace

// The view kind gets two makers: record builds the state without a window, and create adds the
// window to an existing state.
void Outline_EnterView() {
    const auto record = [](int type, AppState& workspace) -> std::unique_ptr<ViewState> {
        auto view = std::make_unique<OutlineView>();
        View_InitState(*view, type, &workspace);
        RptLayout_InitView(*view);
        view->layout.options.gap = 600;
        view->unsupported.insert({CommandMaximumWidths, CommandSort});
        return view;
    };
    const auto create = [](ViewState& view) {
        const Window window = View_CreateWindow(view, Outline_WndProc);
        View_PostChanged(view, kCueCard);
        return window;
    };
    ViewKind_SetMaker({OutlineTree}, {.record = record, .create = create});
}
