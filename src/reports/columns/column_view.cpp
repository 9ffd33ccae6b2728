/*
 * Shows the reports that consist of rows under column headings, all through one kind of view. The
 * table kKinds says for each type which function makes its rows and which commands it offers.
 * Build calls that function, turns the headings into columns and gives both to the RptLayout,
 * which also handles the messages that ColRpt_WndProc does not. MakeRecord prepares the state
 * before CreateView opens the window; ColRpt_Startup registers both for each entry of the table.
 */
#include "reports/columns/column_view.h"

#include "boxes/box_formats.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "reports/columns/kinship_dialog.h"
#include "reports/columns/report_rows.h"
#include "storage/file/preferences.h"
#include "storage/indexes/name_index.h"
#include "storage/styles/style.h"
#include "tables/layout/column_layout.h"
#include "tables/layout/report_layout.h"
#include "texts/reports.h"
#include "viewkit/dialogs/too_big_dialog.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/view/view_services.h"

namespace {

enum CueCards { NoCard = 0, KinshipCard = 5, ReportCard = 8 };

// What sets one report apart from the others. A new report needs an entry in kKinds, which also
// gets it registered at startup.
struct ReportKind {
    ViewType type;
    ReportTable (*table)(const ReportSource&);
    std::vector<int> commands;  // those of kChoices that it offers
    int progress_text = Text::Listing;
    int cue_card = ReportCard;
};
// The commands that differ between the reports. MakeRecord switches off those that an entry does
// not list, so a command missing here cannot be switched off through the table.
constexpr int kChoices[] = {CommandItems,           CommandGenerations,   CommandOptions,
                            CommandPeopleToInclude, CommandMaximumWidths, CommandSort};

// clang-format off
const ReportKind kKinds[] = {
    {KinshipReport,        Kinship_Table,        {CommandGenerations}, Text::Relatives, KinshipCard},
    {RelationshipReport,   Relationship_Table,   {CommandGenerations}, Text::Relatives, KinshipCard},
    {CustomReport,         Custom_Table,         {CommandPeopleToInclude, CommandMaximumWidths, CommandSort, CommandItems}},
    {DataErrorsReport,     DataErrors_Table,     {CommandPeopleToInclude, CommandOptions, CommandSort}, Text::LookingForErrors},
    {MedicalReport,        Medical_Table,        {CommandPeopleToInclude, CommandMaximumWidths, CommandSort}},
    {AddressReport,        Address_Table,        {CommandPeopleToInclude, CommandMaximumWidths, CommandSort}},
    {BirthdayReport,       Birthday_Table,       {CommandPeopleToInclude, CommandMaximumWidths, CommandSort}},
    {ParentageReport,      Parentage_Table,      {CommandPeopleToInclude, CommandMaximumWidths, CommandSort}},
    {MarriageReport,       Marriage_Table,       {CommandMaximumWidths, CommandSort}},
    {LdsOrdinancesReport,  LdsOrdinance_Table,   {CommandMaximumWidths, CommandSort}, Text::Listing, NoCard},
    {LdsSealingReport,     LdsSealing_Table,     {CommandMaximumWidths, CommandSort}, Text::Listing, NoCard},
    {AlternateFactsReport, AlternateFacts_Table, {CommandPeopleToInclude, CommandSort}, Text::Listing, NoCard},
};
// clang-format on

const ReportKind* KindOf(int type) {
    // Null for a type that is not in the table. Build and MakeRecord use the result unchecked
    // because they are registered only for types from it; CreateView uses the null to recognise
    // other views.
    const auto kind = std::ranges::find(kKinds, type, &ReportKind::type);
    return kind == std::end(kKinds) ? nullptr : kind;
}

struct ColRptState : ViewState {
    // The layout is given the state that contains it. The base is complete by then, but the
    // members declared below it are not.
    RptLayout layout{*this};
    // Row numbers, looked up by the position that the name box sends.
    std::vector<std::size_t> relatives;  // see ReportTable

    bool IsKinship() const { return type == KinshipReport || type == RelationshipReport; }
    // These reports ignore the style's fixed widths, and their columns wrap.
    bool HasOwnColumns() const { return IsKinship() || type == DataErrorsReport; }
};

std::vector<RptColumn> ColumnsOf(const ColRptState& view, const std::vector<std::u16string>& headings) {
    const FamilyFile& file = *view.owner->file;
    const bool fixed = !view.HasOwnColumns() && Style_GetValue(file, view.style, Opt::FixedColumns);
    std::vector<RptColumn> columns;
    for (const std::u16string& heading : headings) {
        // The column's number, counted from 1, is combined with the key. It comes from the columns
        // made so far, so this must be called before the new one is added.
        const auto length = [&](StyleKey key) {
            const float inches =
                Style_GetFloat(file, view.style, key | static_cast<StyleKey>(columns.size() + 1));
            // Held between 0.1 and 100 inches: a stored 0 becomes 0.1 and 250 becomes 100. A fixed
            // column thus does not get the width 0 that marks the others.
            return static_cast<int>((inches > 0.1f ? std::min(inches, 100.0f) : 0.1f) * ViewInch);
        };
        // From the third column on, the kinship report is centred.
        const bool degree = view.type == KinshipReport && columns.size() >= 2;
        // The size still counts only the earlier columns while these values are worked out, so 2
        // means the third column.
        columns.push_back({.heading = heading,
                           .look = Box_GetFormat(view, SlotSmallText)
                                       .Item({}, degree ? TextAlignment::Centered : TextAlignment::Left),
                           .width = fixed ? length(Opt::ColumnWidth) : 0,
                           .gap = fixed                  ? length(Opt::ColumnGap)
                                  : view.HasOwnColumns() ? ViewInch / 2
                                                         : ViewInch / 4,
                           .wraps = view.HasOwnColumns(),
                           .beside = view.type == ParentageReport && columns.size() == 2});
    }
    return columns;
}

void Build(ColRptState& view) {
    const ReportKind& kind = *KindOf(view.type);
    // The old rows go before anything is reloaded, so that a listing that is broken off does not
    // leave them in the layout.
    view.layout.SetRows(nullptr);
    Box_LoadFormats(view);
    // Needed after the block, since the question about cut text should wait until the progress box
    // is gone.
    int found = 0;
    {
        const WaitBoxScope progress(kind.progress_text);
        WaitBox_SetRange(0, 50);
        ReportTable table = kind.table({*view.owner->file, view.style, view.primary_individual});
        view.relatives = std::move(table.relatives);
        WaitBox_SetRange(50, 100);
        // Only the rows are moved out of the table; its headings are still read in the same call.
        view.layout.SetRows(
            std::make_unique<ColumnLayout>(std::move(table.rows), ColumnsOf(view, table.headings)));
        found = view.layout.Paginate();
    }
    // An empty report shows a sentence instead. For the data errors an empty list is good news, so
    // it has its own wording.
    view.bare_text = view.layout.row_layout()->rows().Count() ? 0
                     : view.type == DataErrorsReport          ? Text::NoErrors
                                                              : Text::NothingToList;
    // Brings the selected row back into sight if the layout has a selection after the rebuild.
    if (const auto& selection = view.layout.selection()) view.layout.GoToRow(selection->row);
    // The result is a set of flags. A view made only for printing asks nothing.
    if (found & RptTextCut && !view.print_only) ViewTooBig_Ask(view, TooBigAccept);
}

// The name box has found somebody among the relatives.
void GoToRelative(ColRptState& view, std::uint32_t position) {
    // The position arrives as a message parameter. Being unsigned, a negative one turns into a
    // very large number and fails the comparison. Reports that supply no relatives ignore the
    // message.
    if (!view.empty && position < view.relatives.size()) view.layout.GoToRow(view.relatives[position]);
}

// Does nothing for reports other than the two kinship ones. Switching off also frees the marked
// name list, but the window may be destroyed when the file is already closed, hence the test.
void ShowNameBox(const ColRptState& view, bool on) {
    if (!view.IsKinship() || view.print_only) return;
    Window_SendMessage(view.owner->toolbar, TOOLBAR_SET_STATE, ToolbarPlain | (on ? ToolbarNameBox : 0u));
    if (!on && view.owner->file) NameNdx_FreeMarkedList(*view.owner->file);
}

LResult ColRpt_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    auto& view = static_cast<ColRptState&>(*View_GetState(window));
    switch (message) {
        case VIEW_REBUILD: Build(view); return 0;
        case VIEW_CURRENT_CHANGED:
        // The rows depend on the current person and the columns on the fonts, so both changes need
        // a full Build.
        case VIEW_FONTS_CHANGED: View_Rebuild(view); return 0;
        case VIEW_GO_TO_ROW: GoToRelative(view, static_cast<std::uint32_t>(lParam)); return 0;
        // Leaves the switch instead of returning, so that the layout gets the message too.
        case WM_DESTROY: ShowNameBox(view, false); break;
    }
    return RptLayout_ViewMessage(view.layout, window, message, wParam, lParam);
}

std::unique_ptr<ViewState> MakeRecord(int type, AppState& workspace) {
    auto view = std::make_unique<ColRptState>();
    View_InitState(*view, type, &workspace);
    RptLayout_InitView(*view);
    // The marriage report lists only widths and sorting, so items, generations, options and people
    // to include become unsupported.
    for (const int command : kChoices)
        if (!std::ranges::count(KindOf(type)->commands, command)) view->unsupported.insert(command);
    if (view->IsKinship()) view->unsupported.insert(CommandRelationshipCalculator);
    return view;
}

Window CreateView(ViewState& state) {
    auto& view = static_cast<ColRptState&>(state);
    const Window window = View_CreateWindow(view, ColRpt_WndProc);
    // A view for printing stops here: it leaves the remembered report kind, the toolbar and the
    // focus as they are.
    if (view.print_only) return window;
    FamilyFile& file = *view.owner->file;
    // The kinship kind is kept separately, so opening some other report later does not overwrite
    // which of the two was used last.
    if (view.IsKinship()) DBPrefsSetKinshipKind(file, view.type);
    DBPrefsSetReportKind(file, view.type);
    ShowNameBox(view, true);
    if (view.IsKinship())
        Window_SendMessage(view.owner->main_window, MAIN_SET_FOCUS_PANE, PaneFocus, AsParam(window));
    const int previous = view.owner->previous_kind;
    // Changing from one report to another brings up no cue card; coming from a different kind of
    // view does, if the entry names one.
    const bool from_report =
        KindOf(previous) || previous == DocumentedEventsReport || previous == BibliographyReport;
    if (const int card = KindOf(view.type)->cue_card; card && !from_report) View_PostChanged(view, card);
    return window;
}

}  // namespace

void ColRpt_Startup() {
    for (const ReportKind& kind : kKinds)
        ViewKind_SetMaker({kind.type}, {.record = MakeRecord, .create = CreateView});
    // One dialog sets the generations for both kinds of permission.
    View_SetDialog(CommandGenerations, {PermKinship, PermKinshipOnly}, KinGenDlg_Run);
}
