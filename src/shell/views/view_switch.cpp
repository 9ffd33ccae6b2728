/*
 * Takes the main window from one view to another and keeps history, title, toolbar and menu in
 * step. Main_ShowView asks about and commits the old view while it still stands, settles which
 * kind is possible, and then either refreshes what is there or has another view made. The window,
 * its kind, its record, the chart and the focus pane in MainState belong together: DestroyView
 * clears the pointers, and Replace sets them again.
 */
#include "shell/views/view_switch.h"

#include <optional>
#include <utility>

#include "model/kin/family_links.h"
#include "namesearch/wizard/wizard_dialog.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/controls/spoken_names.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "search/find/find_dialog.h"
#include "shell/files/archive_file.h"
#include "shell/start/splash.h"
#include "shell/toolbar/toolbar.h"
#include "shell/views/view_manager.h"
#include "shell/window/menu_state.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "storage/styles/view_type.h"
#include "texts/shell.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_items.h"
#include "viewkit/view/view_messages.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/view/view_status.h"

namespace {

// The present time goes into view_since, so the next interval begins here, even when the user then
// refuses the switch. Minutes are cut off, not rounded: 119 seconds are reported as 1.
void RecordViewTime(MainState& main) {
    const auto now = std::chrono::steady_clock::now();
    const auto minutes =
        std::chrono::duration_cast<std::chrono::minutes>(now - std::exchange(main.view_since, now));
    Telemetry("View Time(in min)", Main_GetUsageName(main.app.view_kind), std::to_string(minutes.count()));
}

// On an empty family page nobody is current.
bool NeedsSomebody(int kind) {
    return kind != EmptyView && kind != ArchiveView && kind != FamilyPage && kind != GroupSheet;
}

// What can be shown: a chart needs somebody, and everything but the archive viewer a file.
int Possible(const MainState& main, int kind) {
    if (kind == EmptyView || kind == ArchiveView) return kind;
    if (!main.app.file) return EmptyView;
    // The book kinds are tested as a range, so they must stay consecutive. Without an open item of
    // its own style such a view has nothing to show.
    const bool only_in_books = kind >= BookIndexView && kind <= TextItemView;
    if (only_in_books && !ViewMgr_GetShownItem(*main.app.file, View_StyleIndexOfType(kind)))
        return FamilyPage;
    return main.app.individual || kind == GroupSheet ? kind : FamilyPage;  // the sheet is a blank form then
}

// The same kind again: the view on the screen is told. False when it has to be made anew after all.
bool RefreshShown(MainState& main) {
    const Window view = main.app.view;
    if (Window_SendMessage(view, VIEW_IS_EMPTY)) {
        if (main.chart) View_TakeCurrent(*main.chart);
        Window_SendMessage(view, VIEW_GO_TO_CURRENT);
        Window_PostMessage(main.focus_pane, VIEW_UPDATE_STATUS, 1);
        return true;
    }
    // The selection in the view wins over the workspace: with person 12 current and 40 selected,
    // 40 becomes current, with the preferred marriage of 40. Zero means that nobody is selected.
    const auto selected = static_cast<RecordNo>(Window_SendMessage(view, VIEW_GET_INDIVIDUAL));
    if (selected && selected != main.app.individual) {
        Main_SetCurrent(main.app, selected, Rec_GetPrefMarriage(*main.app.file, selected));
        Main_ShowCurrent(main);
        Window_PostMessage(main.focus_pane, VIEW_UPDATE_STATUS, 1);
    }
    // A view with an open item counts as refreshed. A plain one answers false here, and
    // Main_ShowView makes it anew.
    return static_cast<bool>(ViewMgr_GetShownItem(main.app));
}

// Also clears up after a creation that failed halfway. app.view is emptied before the window is
// destroyed, so messages that arrive meanwhile find no view. The record isn't freed here but put
// aside in old_records; chart may point to it and is cleared.
void DestroyView(MainState& main) {
    if (main.app.view) Window_Destroy(std::exchange(main.app.view, nullptr));
    if (main.view_record) main.old_records.push_back(std::exchange(main.view_record, nullptr));
    main.chart = nullptr;
    main.focus_pane = nullptr;
    Window_SendMessage(main.app.toolbar, TOOLBAR_SET_STATE, ToolbarPlain);
    ViewMgr_FreeStyles(main);
}

// None when nobody makes this kind.
Window CreateView(MainState& main, int kind) {
    const ViewMaker* maker = ViewKind_GetMaker(kind);
    if (!maker) return nullptr;
    if (maker->page) {
        ViewPage page = maker->page(kind, main.app);
        main.view_record = std::move(page.record);
        return page.window;
    }
    // The record is stored before the window is created, so that messages during creation find it.
    // If no window comes, Replace has it put aside.
    const std::shared_ptr<ViewState> view = maker->record(kind, main.app);
    main.view_record = view;
    main.chart = view.get();
    return maker->create(*view);
}

void Replace(MainState& main, int kind) {
    // A text of a book that was written over can still be taken back from another view.
    std::optional<UndoWayKept> last_step;
    if (main.app.file && ViewKind_GetMaker(kind) && kind != ArchiveView) last_step.emplace(*main.app.file);
    StatusBar_RedrawPanes(main.app.status_bar, false);
    main.app.view_kind = EmptyView;  // while there is none
    DestroyView(main);
    if (kind == ArchiveView) Main_LeaveArchiveFile(main);
    ViewMgr_PrepareSlot(main, kind);
    if (kind >= FactsPage && kind <= LineagePage) main.individual_page = kind;
    if (kind == MarriageFactsPage || kind == MarriageNotesPage) main.marriage_page = kind;
    main.app.view = CreateView(main, kind);
    Control_SetSpokenName(main.app.view, ViewKind_GetName(kind));
    if (main.app.view)
        main.app.view_kind = kind;
    else
        DestroyView(main);  // its record
    main.focus_pane = main.app.view;
    if (!main.app.view) StatusBar_SetPanes(main.app.status_bar, StatusAllKeys, {100});
}

// Each failure steps down, so the loop ends: with a file open, a chart gives way to the family
// page, that to the empty view, and an error there goes to the caller. Without a file the empty
// view is tried at once.
void ReplaceOrFallBack(MainState& main, int kind) {
    for (;;) {
        try {
            return Replace(main, kind);
        } catch (const ProgramError& error) {
            DestroyView(main);
            if (kind == EmptyView || ErrorLevel(error.code()) >= LevelClosesFile) throw;
            kind = kind == FamilyPage || !main.app.file ? EmptyView : FamilyPage;
        }
    }
}

// Over an empty window: a family page behind it would show nobody, whoever is typed.
void RunWizard(MainState& main) {
    Replace(main, EmptyView);
    Splash_Layout(main);
    Main_UpdateTitle(main);
    Window_Invalidate(main.app.main_window);
    NsWizard_Run(main.app);
}

// A focus already inside the view stays where it is. While another program is in front, the focus
// isn't touched.
void TakeFocus(const MainState& main, bool notice) {
    if (Task_IsActive()) {
        const Window focus = Focus_Get();
        if (!main.app.view)
            Focus_Set(main.app.main_window);
        else if (focus != main.app.view && !Window_IsChild(main.app.view, focus))
            Focus_Set(main.app.view);
    } else if (notice && main.app.view && main.app.view_kind != SlideShow) {
        MsgBox_TaskComplete();
    }
}

}  // namespace

bool Main_ShowView(MainState& main, int kind, const ShowOptions& options) {
    Telemetry("View", Main_GetUsageName(main.app.view_kind));
    RecordViewTime(main);
    if (Vkw_Edition() == EditionArchive && kind == ArchiveView && main.app.view_kind == ArchiveView)
        return true;

    // An open item of the same kind stays open: with check on, RefreshShown deals with it below,
    // without a question.
    const bool stays_in_item = kind == main.app.view_kind && ViewMgr_GetShownItem(main.app);
    if (options.check && !stays_in_item && !ViewMgr_MayLeave(main)) return false;

    const bool same_page = kind == FamilyPage && main.app.view_kind == FamilyPage;
    // Must happen while the old view exists. The history is told after VIEW_MAKE_CURRENT, so it
    // gets the people just taken over from the view.
    if (main.app.view && main.app.file && options.commit && !same_page && !stays_in_item) {
        Window_SendMessage(main.app.view, VIEW_MAKE_CURRENT);
        if (options.history) main.history.Leave(main.app.view_kind, main.app.individual, main.app.marriage);
    }
    // Comes before Possible, which would send a chart without a current person to the family page.
    if (!main.app.individual && main.app.file && NeedsSomebody(kind)) Main_TakeFirst(main.app);
    kind = Possible(main, kind);
    if (kind == main.app.view_kind && main.app.view && options.check && RefreshShown(main)) return true;

    // Read before the wizard runs, whose empty window sets the kind to EmptyView.
    const int previous = main.app.view_kind;
    if (kind == FamilyPage && NsWizard_IsDue(main.app)) RunWizard(main);
    main.app.previous_kind = previous;  // the new view asks for it while it is made
    ReplaceOrFallBack(main, kind);

    // The kind is read back from the workspace, because a chart that failed may have ended as the
    // family page.
    if (options.history && main.app.view && !main.app.archive_mode)
        main.history.Add(ViewMgr_GetPlace(main, main.app.view_kind));
    if (options.toolbars) Toolbar_SetButtons(main);
    Splash_Layout(main);
    Main_BuildMenuBar(main);
    Main_UpdateTitle(main);
    Window_Invalidate(main.app.main_window);
    Find_Control(main.app, FindAction::ViewShown);
    TakeFocus(main, options.notice);
    return true;
}

void Main_ShowCurrent(MainState& main) {
    if (main.chart) View_TakeCurrent(*main.chart);
    Window_SendMessage(main.app.view, VIEW_CURRENT_CHANGED);
}

std::string Main_GetUsageName(int kind) { return ToUtf8(String_Load(ViewType_UsageName(kind))); }

void Main_UpdateTitle(MainState& main, std::u16string_view detail) {
    std::u16string title = Vkw_GetAppName();
    if (main.app.archive_mode) {
        title = Text_Format(String_Load(Text::ArchiveCaption), {static_cast<long long>(main.archive_number)});
    } else if (main.app.file) {
        // A private copy is named as such, whatever item is shown. The text about moved boxes
        // appears when there is no name. With a name the title reads: File (Name) - Program.
        const bool is_private = DBPrefsIsPrivatized(main.app.file.get());
        std::u16string more(detail);
        if (more.empty()) more = ViewMgr_GetShownTitle(main);
        if (is_private)
            more = String_Load(Text::PrivateCopy);
        else if (more.empty() && main.chart && main.chart->boxes_moved)
            more = View_HandworkText(*main.chart);
        title = Main_GetFileTitle(main) + (more.empty() ? u"" : u" (" + more + u")") + u" - " + title;
    }
    Window_SetText(main.app.main_window, title);
}
