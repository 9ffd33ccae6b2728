/*
 * Runs the window shared by the journal and the report, which differ in their content object,
 * their commands and their menu texts. Messages reach NsView_WndProc, which handles layout and
 * menus itself, offers input to OnInput and passes the rest to the report layout. Keys, clicks and
 * commands end in Run, which asks the content whether it offers the action, lets it act and then
 * lays the rows out again. The selection lives in NsView and is read by reference by the layout,
 * so a repaint is enough to show a change of it.
 */
#include "namesearch/view/list_view.h"

#include "boxes/box_formats.h"
#include "model/journal/journal.h"
#include "model/kin/family_links.h"
#include "namesearch/sources/source_server.h"
#include "namesearch/view/list_layout_view.h"
#include "namesearch/view/option_dialogs.h"
#include "platform/base/errors/error.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "tables/layout/report_layout.h"
#include "texts/namesearch.h"
#include "viewkit/frame/key_state.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/view/view_services.h"

namespace {

// NsView_InitState makes every state of these two view types, which is what permits the casts from
// ViewState in the window procedure and in NsView_Create.
struct NsView : ViewState {
    std::unique_ptr<NsListContent> content;
    NsListSelection selected;
    // Stays below content and selected: members are destroyed in reverse order, and the rows held
    // by the layout refer to both.
    RptLayout layout{*this};
    std::optional<NsListAction> clicked;  // what the last click has hit
};

// ---- selection and actions ----

void Select(NsView& view, NsListSelection row, bool scroll) {
    // The parameter is a copy, so callers may pass view.selected itself to scroll to it and
    // repaint.
    view.selected = row;
    Window_Invalidate(view.window);
    if (!row || !scroll) return;
    ViewPlace place = view.layout.PlaceOf(*row);
    // A row is as wide as the table; without this limit, scrolling it into view could move the
    // window sideways.
    place.rect.right = std::min(place.rect.right, ViewInch);  // its beginning
    View_ScrollIntoView(view, place);
}

// The first row that can be selected, from that one on in that direction.
void SelectFrom(NsView& view, std::size_t row, int direction) {
    // Going up from row 0 wraps the unsigned number to its largest value, which is not below
    // Count() and so ends the loop. If no row is found, the selection stays as it was.
    for (; row < view.content->Count(); row += direction)
        if (view.content->Row(row).IsSelectable()) return Select(view, row, true);
    if (direction < 0) View_ShowEnd(view, ViewHome);  // to what stands above the rows
}

void Run(NsView& view, NsListAction action) {
    // The content is asked again here, as menu commands and clicks arrive without an earlier
    // check.
    if (!view.painting_allowed || !view.content->Offers(action, view.selected)) return;
    if (!view.content->Run(action, view.selected)) return;
    // The new layout comes before the scrolling, because the place of the selected row is taken
    // from it.
    View_RebuildLayout(view);
    Select(view, view.selected, true);
}

bool OnKey(NsView& view, int key) {
    if (!Key_NoModifiers()) return false;
    // Without rows this wraps to the largest number, and SelectFrom then finds nothing.
    const std::size_t last = view.content->Count() - 1;
    switch (key) {
        // With nothing selected, Up starts at the last row and Down at the first. With row 0
        // selected, Up wraps around and shows the top of the view.
        case VK_UP: SelectFrom(view, view.selected ? *view.selected - 1 : last, -1); return true;
        case VK_DOWN: SelectFrom(view, view.selected ? *view.selected + 1 : 0, 1); return true;
        case VK_HOME:
            // Shows the top first, as the first selectable row may stand below headings or
            // explanations.
            View_ShowEnd(view, ViewHome);
            SelectFrom(view, 0, 1);
            return true;
        case VK_END: SelectFrom(view, last, -1); return true;
    }
    constexpr std::pair<int, NsListAction> keys[] = {{VK_SPACE, NsListAction::Done},
                                                     {VK_RETURN, NsListAction::Open},
                                                     {VK_DELETE, NsListAction::Delete},
                                                     {VK_RIGHT, NsListAction::Unfold},
                                                     {VK_LEFT, NsListAction::Fold}};
    // A key whose action is not offered for the selected row counts as unhandled, so OnInput
    // returns false and the report layout gets it.
    for (const auto& [each, action] : keys)
        if (each == key && view.content->Offers(action, view.selected)) {
            Run(view, action);
            return true;
        }
    return false;
}

void OnClick(NsView& view, const ViewPoint& point) {
    const NsListSelection number = view.layout.RowAt(point);
    const NsListRow row = number ? view.content->Row(*number) : NsListRow();
    // The cast holds because Lay is where rows are set, and it sets an NsListLayout. What was hit
    // is just remembered here; the action runs when VIEW_GET_OBJECT_PLACE follows.
    view.clicked = number ? static_cast<const NsListLayout*>(view.layout.row_layout())->ActionAt(row, point.x)
                          : std::nullopt;
    // A click beside the rows, or on one that cannot be selected, clears the selection. There is
    // no scrolling, since the row clicked is already in sight.
    Select(view, row.IsSelectable() ? number : std::nullopt, false);
}

void MakeCurrent(const NsView& view) {
    // Record number 0 stands for no individual, so neither an empty selection nor a row without a
    // person changes the current one.
    if (const RecordNo individual = view.selected ? view.content->Row(*view.selected).individual : 0)
        Main_SetCurrent(*view.owner, individual, Rec_GetPrefMarriage(*view.owner->file, individual));
}

// ---- menus ----

enum OwnCommand { CommandOpenRow = 9201, CommandRowDone, CommandMarkRow, CommandOrderDiscOfRow };
// One table serves both the right-click menu and OnCommand, so an entry added here is shown and
// carried out alike. A text of 0 leaves the entry out of that view's menu.
struct RowCommand {
    int command;
    NsListAction action;
    int in_journal, in_report;  // its text in the right-click menu
};
constexpr RowCommand kRowCommands[] = {
    {CommandNewToDo, NsListAction::New, Text::MenuNewTodo, 0},
    {CommandOpenRow, NsListAction::Open, Text::MenuEditTodo, Text::MenuOpenOrClose},
    {CommandDelete, NsListAction::Delete, Text::MenuDeleteTodo, 0},
    {CommandRowDone, NsListAction::Done, Text::MenuTodoDone, Text::MenuTodoDone},
    {CommandMarkRow, NsListAction::Mark, 0, Text::MenuMark},
    {CommandOrderDiscOfRow, NsListAction::OrderDisc, 0, Text::MenuOrderDisc}};

void ShowContextMenu(NsView& view, Point pixel) {
    Focus_Set(view.window);
    // Selects the row under the pointer before the menu is built, because the enabled and checked
    // states below are asked for the selection.
    OnClick(view, View_DeviceToLogical(view, pixel));
    const std::unique_ptr<MenuHandle, decltype(&DestroyMenu)> popup(CreatePopupMenu(), DestroyMenu);
    for (const RowCommand& row : kRowCommands) {
        const int text = view.type == ResearchJournal ? row.in_journal : row.in_report;
        if (!text) continue;
        Menu_AppendText(popup.get(), row.command, String_Load(text));
        // Entries that are not offered stay in the menu but are disabled.
        Menu_Enable(popup.get(), row.command, view.content->Offers(row.action, view.selected));
    }
    Menu_Check(popup.get(), CommandRowDone,
               view.selected && view.content->Row(*view.selected).done.value_or(false));
    Menu_Check(popup.get(), CommandMarkRow, view.content->IsMarked(view.selected));
    AppendMenu(popup.get(), MF_SEPARATOR, 0);
    // These two are not in kRowCommands, so OnCommand leaves them to the general handling; their
    // dialogs are registered in NsView_Startup.
    Menu_AppendText(popup.get(), CommandItems, String_Load(Text::Items));
    Menu_AppendText(popup.get(), CommandSort, String_Load(Text::Sort));
    Key_Clear(VK_RBUTTON);
    TrackPopupMenu(popup.get(), Window_ToScreen(view.window, pixel), view.window);
}

// In the report, the command that otherwise finds errors.
bool CanUpdateSources(const NsView& view) {
    return !Net_SearchServer().empty() && !view.owner->file->IsReadOnly();
}

void UpdateSources(NsView& view) {
    if (!CanUpdateSources(view)) return MsgBox_Warning(view.window, Text::NoServer);
    FamilyFile& file = *view.owner->file;
    long long added = 0;
    try {
        // Lives just within the try block, so it has ended before the view is rebuilt, and also
        // when the update throws.
        const UndoAction action(file, 0);
        added = NsServer_UpdateSources(file);
    } catch (const ProgramError& error) {
        // He has read why, and the report is as it was.
        if (ErrorLevel(error.code()) >= LevelClosesFile) throw;
        return;
    }
    View_Rebuild(view);
    MsgBox_StringId(view.window, Text::Updated, MB_OK | MB_ICONINFORMATION, {}, {added});
}

// False for a command that is not this view's own, which then goes on to the report layout.
bool OnCommand(NsView& view, int command) {
    const auto row = std::ranges::find(kRowCommands, command, &RowCommand::command);
    if (row != std::end(kRowCommands))
        Run(view, row->action);
    else if (command == CommandFindErrors)
        UpdateSources(view);
    else
        return false;
    return true;
}

void UpdateMenu(const NsView& view, Menu popup) {
    const bool is_report = view.type == KinseekerReport;
    // Whom to search for is no question while nobody can search.
    if (Menu_GetPopupKey(popup) == PopupContents && is_report && !CanUpdateSources(view))
        Menu_Enable(popup, CommandPeopleToInclude, false);
    if (Menu_GetPopupKey(popup) != PopupEdit) return;
    // The Delete entry follows the selected row, by the same question that Run asks before acting.
    Menu_Enable(popup, CommandDelete, view.content->Offers(NsListAction::Delete, view.selected));
    if (is_report) Menu_Enable(popup, CommandFindErrors, CanUpdateSources(view));
}

// ---- the window ----

void Lay(NsView& view, bool load) {
    // The old rows refer to the content and hold its former count, so they go before it is loaded
    // anew.
    view.layout.SetRows(nullptr);
    // Has to precede the new NsListLayout, whose constructor already looks up formats.
    Box_LoadFormats(view);
    if (load) view.content->Load(view.selected);
    view.layout.SetRows(std::make_unique<NsListLayout>(view, *view.content, view.selected));
    view.layout.Paginate();
}

// False: not this view's own.
bool OnInput(NsView& view, unsigned message, WParam wParam, LParam lParam) {
    // Without pages, or while painting is not allowed, there is no layout to find rows in, so
    // input is left to the general handling.
    if (!view.layout.page_count() || view.empty || !view.painting_allowed) return false;
    switch (message) {
        case WM_KEYDOWN: return OnKey(view, static_cast<int>(wParam));
        // An lParam of 0 marks a command from a menu or an accelerator; a control would send its
        // handle.
        case WM_COMMAND: return lParam == 0 && !view.owner->help_mode && OnCommand(view, LoWord(wParam));
        case WM_RBUTTONDOWN: ShowContextMenu(view, PointOf(lParam)); return true;
        case VIEW_CLICK: OnClick(view, *FromParam<const ViewPoint>(lParam)); return true;
        case VIEW_GET_OBJECT_PLACE:  // follows a left click, with 1 for a double one
            // A single click runs something only if it hit a box or a fold mark. A double click
            // elsewhere on a row opens it.
            if (view.clicked || lParam == 1) Run(view, view.clicked.value_or(NsListAction::Open));
            return true;
        case VIEW_MAKE_CURRENT: MakeCurrent(view); return true;
    }
    return false;
}

LResult NsView_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    auto& view = static_cast<NsView&>(*View_GetState(window));
    switch (message) {
        case VIEW_REBUILD:
        // Both messages lay out the rows, but only VIEW_REBUILD loads the content again.
        case VIEW_LAYOUT_AGAIN: Lay(view, message == VIEW_REBUILD); return 0;
        case VIEW_FONTS_CHANGED: View_RebuildLayout(view); return 0;
        case VIEW_TAKES_COMMAND:
            if (lParam == 1 && wParam == (view.type == ResearchJournal ? CommandNewToDo : CommandFindErrors))
                return 1;
            break;
        case WM_INITMENUPOPUP:
            // The general handling comes first, so that UpdateMenu has the last word on the
            // entries it sets.
            View_DefWndProc(window, message, wParam, lParam);
            UpdateMenu(view, reinterpret_cast<Menu>(wParam));
            return 0;
        case WM_DESTROY:
            // The content is closed only while there is still a file; the message then goes on to
            // the general handling as well.
            if (view.owner->file) view.content->Close(view.selected);
            break;
    }
    if (OnInput(view, message, wParam, lParam)) return 0;
    return RptLayout_ViewMessage(view.layout, window, message, wParam, lParam);
}

std::unique_ptr<ViewState> NsView_InitState(int type, AppState& workspace) {
    auto view = std::make_unique<NsView>();
    View_InitState(*view, type, &workspace);
    RptLayout_InitView(*view);
    view->layout.options.gap = ViewInch / 4;
    view->unsupported.insert({CommandOptions, CommandFormat, CommandMaximumWidths, PopupPicture});
    if (type == ResearchJournal) view->unsupported.insert({CommandGenerations, CommandPeopleToInclude});
    return view;
}

Window NsView_Create(ViewState& state) {
    auto& view = static_cast<NsView&>(state);
    FamilyFile& file = *view.owner->file;
    Journal(file).MakeDefaults();
    // A read-only file is left alone. Otherwise the entries are deleted before the content is
    // made, so that it does not show them.
    if (!file.IsReadOnly()) {
        Undo_BeginAction(file, 0);
        Journal(file).DeleteAll(TodoDisc);  // they last only while a search is looked at
    }
    view.content = view.type == ResearchJournal ? NsJournal_MakeContent(view) : NsResults_MakeContent(view);
    const Window window = View_CreateWindow(view, NsView_WndProc);
    // Comes after the window is created, as Select repaints that window and asks the layout for a
    // place. A view made for printing needs neither.
    if (!view.print_only && view.selected) Select(view, view.selected, true);
    return window;
}

}  // namespace

void NsView_Startup() {
    ViewKind_SetMaker({KinseekerReport, ResearchJournal},
                      {.record = NsView_InitState, .create = NsView_Create});
    View_SetDialog(CommandItems, {PermKinseekerReport, PermResearchJournal}, NsDlg_ItemsToDisplay);
    View_SetDialog(CommandSort, {PermKinseekerReport, PermResearchJournal}, NsDlg_Sort);
    // Registered for the report alone, in line with NsView_InitState, which marks the command as
    // unsupported in the journal.
    View_SetDialog(CommandGenerations, {PermKinseekerReport}, NsDlg_LevelOption);
}
