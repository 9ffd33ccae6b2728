/*
 * Carries a view from record to window to content. View_InitState resets the record;
 * View_CreateWindow makes the window, whose WM_CREATE runs OnCreate to read the style, take the
 * current person and family, measure the page and build. Later messages come through
 * View_DefWndProc to HandleMessage. Build sends the kind's own procedure a message for the content
 * and then asks for a layout; if the user cancels, View_SetEmpty leaves one blank page. OnDestroy
 * gives the workspace its previous view back.
 */
#include "viewkit/view/view_base.h"

#include <cstdlib>
#include <utility>

#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "texts/labels.h"
#include "viewkit/frame/generic_window.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/printing/print_settings.h"
#include "viewkit/view/view_commands.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_input.h"
#include "viewkit/view/view_kinds.h"
#include "viewkit/view/view_paint.h"
#include "viewkit/view/view_services.h"
#include "viewkit/view/view_status.h"

namespace {

// What the view's style says about the window itself.
void ReadStyle(ViewState& view) {
    // Without a file both stay off, whatever the record held before.
    view.page_lines = false;
    view.book_item = false;
    if (const FamilyFile* file = view.owner->file.get()) {
        view.style = Style_GetPermanent(*file, view.style_index);
        // The view's own style stands in here unless it is a book item, which names another.
        view.book_style = view.style;
        view.book_item = Style_GetValue(*file, view.style, Opt::BookItem) != 0;
        if (view.book_item) {
            view.book_style = Style_GetValue(*file, view.style, Opt::BookStyle);
            view.book = Style_GetValue(*file, view.style, Opt::Book);
            // The low 16 bits are the index: a stored 0x20003 gives 3.
            view.item_index = static_cast<int>(Style_GetValue(*file, view.style, Opt::ItemIndex) & 0xFFFF);
        }
        view.page_lines = Style_GetValue(*file, view.style, Opt::PageLines) != 0;
    }
    view.zoom_level = View_StoredZoom(view);
    // Level 0 means ViewFullZoom; other levels are scaled, so 75 becomes 7500.
    view.zoom = view.zoom_level ? view.zoom_level * 100 : ViewFullZoom;
}

void OnCreate(Window window, ViewState& view) {
    // Has to be set before Print_SetupView below: the build sends messages to view.window, and
    // View_DefWndProc leaves those of a window that doesn't match to Window_DefProc.
    view.window = window;
    // The view that was active is remembered for OnDestroy to put back.
    view.active_before = std::exchange(view.owner->view, window);
    ReadStyle(view);
    View_TakeCurrent(view);
    view.panels = ScrollPanel_CreatePair(Window_Parent(window), window);

    view.chart = view.content = {};
    view.origin = view.centring = {};
    view.painting_allowed = true;
    view.painting_suspended = view.blank_once = false;
    view.use_color = true;
    view.drawing = nullptr;
    view.drag = {};
    view.last_command = -1;
    view.omit_empty_lines = Ini_GetBool(Label(Name::ProgramSection), Label(Name::OmitEmptyLinesKey), false);
    view.center_short_texts =
        Ini_GetBool(Label(Name::ProgramSection), Label(Name::CenterShortTextsKey), true);
    // Looks at view.style, so ReadStyle has to come first.
    View_UpdateMovedFlag(view);
    if (View_IsAncDescTree(view.type)) View_Services().load_pictures(view);
    view.created = true;

    Print_SetupView(view, !view.print_only);  // whoever isn't printed measures its texts all the same
    if (!view.full_screen) View_ShowEnd(view, ViewHome);
}

void OnDestroy(ViewState& view) {
    // A move still under way is finished while the window and its panels exist.
    View_FinishMove(view);
    // Another view may have become the active one since, and then stays so. The remembered window
    // may itself be gone, which leaves the workspace without a view.
    if (view.owner->view == view.window)
        view.owner->view = Window_Is(view.active_before) ? view.active_before : nullptr;
    if (view.book_item && view.owner->file) View_Services().count_pages(view);
    view.created = false;
    view.panels.reset();
    view.measuring.reset();
    // From here on View_DefWndProc hands whatever still arrives for this window to Window_DefProc.
    view.window = nullptr;
}

void OnSetFocus(ViewState& view) {
    View_UpdateStatusBar(view);
    const Window main = view.owner->main_window;
    // When the main window names the toolbar as its focus pane too, the focus goes straight on to
    // it. An answer of 0 leaves the focus with the view.
    const LResult toolbar = Window_SendMessage(main, MAIN_GET_PANE, PaneToolbar);
    if (toolbar && toolbar == Window_SendMessage(main, MAIN_GET_PANE, PaneFocus))
        Focus_Set(reinterpret_cast<Window>(toolbar));
}

// In a view of whole pages a notch of the wheel turns one page.
bool TurnPages(ViewState& view, int steps) {
    if (!view.paged || view.zoom_level != 0) return false;
    constexpr int notch = 120;
    // Fine wheels send less than a notch at a time, so the remainder is kept: three steps of 50
    // make 150, which turns one page back and leaves 30.
    view.wheel += steps;
    for (; view.wheel >= notch; view.wheel -= notch) View_Scroll(view, true, SB_PREVIOUSPAGE);
    for (; view.wheel <= -notch; view.wheel += notch) View_Scroll(view, true, SB_NEXTPAGE);
    return true;
}

LResult HandleMessage(Window window, ViewState& view, unsigned message, WParam wParam, LParam lParam) {
    switch (message) {
        case WM_SETFOCUS: OnSetFocus(view); return 0;
        case WM_KILLFOCUS: StatusBar_RedrawPanes(view.owner->status_bar, true); return 0;
        case WM_PAINT: View_OnPaint(view); return 0;
        case WM_WININICHANGE:  // not under the feet of a print run, which serves messages
            if (view.painting_allowed) Print_SetupView(view, true);
            return 0;
        case WM_KEYDOWN:
        case WM_KEYUP: View_OnKey(view, static_cast<int>(wParam), message == WM_KEYDOWN); return 0;
        case WM_CHAR: View_OnChar(view, static_cast<char16_t>(wParam), lParam); return 0;
        case WM_COMMAND:
            // A control's notification carries its handle in lParam; commands from menus and
            // shortcut keys have 0 there.
            if (lParam == 0) View_OnCommand(view, LoWord(wParam));
            return 0;
        case WM_HSCROLL:
        case WM_VSCROLL: {
            if (lParam != 0) return 0;  // a scroll bar inside the view, which isn't ours
            const bool vertical = message == WM_VSCROLL;
            // The message has just 16 bits for the thumb's position, so it is converted for the
            // panel before View_Scroll gets it.
            View_Scroll(view, vertical, LoWord(wParam),
                        ScrollPanel_FromProportional(view.panels->Get(vertical), HiWord(wParam)));
            return 0;
        }
        case WM_MOUSEWHEEL:
            // The high word is a signed distance: 0xFF88 has to become -120, not 65416. With Shift
            // held, or when TurnPages declines, the message goes to Window_DefProc.
            if (!(LoWord(wParam) & MK_SHIFT) && TurnPages(view, static_cast<std::int16_t>(HiWord(wParam))))
                return 0;
            break;
        case WM_INITMENUPOPUP: View_OnInitMenuPopup(view, reinterpret_cast<Menu>(wParam), lParam); return 0;
        case WM_MOUSEMOVE: View_OnMouseMove(view, PointOf(lParam), static_cast<int>(wParam)); return 0;
        case WM_LBUTTONUP: View_OnLeftButtonUp(view); return 0;
        case WM_RBUTTONDOWN: Telemetry("Feature", "Rt Mouse Click"); [[fallthrough]];
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
        case WM_MBUTTONDOWN:
            View_OnButtonDown(view, message, PointOf(lParam), static_cast<int>(wParam));
            return 0;
        case VIEW_COMMIT: View_FinishMove(view); return 1;
        case VIEW_RELAYOUT: View_Relayout(view, false, view.zoom_level); return 0;
        case VIEW_TAKES_COMMAND: return lParam == 0 && (wParam == CommandUndo || wParam == CommandCopy);
        case VIEW_UPDATE_STATUS: View_UpdateStatusBar(view, wParam != 0, lParam != 0); return 0;
        case VIEW_FONTS_CHANGED: View_Services().load_fonts(view); return 0;
        case VIEW_GO_TO_CURRENT:
            View_TakeCurrent(view);
            View_Rebuild(view);
            return 1;
        case VIEW_MARK_SELECTED:  // nobody is, and marks left from before mustn't count
            Cache_ClearMarks(*view.owner->file);
            return 0;
        case VIEW_IS_EMPTY: return view.empty;
        // With wParam 0 the content stands and is just painted again.
        case MAIN_OBJECT_CHANGED: wParam ? View_Rebuild(view) : Window_Invalidate(view.window); return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

// Building may be stopped by the user: then there is nothing to show.
void Build(ViewState& view, ViewMessage message) {
    View_SetEmpty(view, false);
    try {
        view.relayout_follows = true;
        // Sent to the window and not passed to HandleMessage, so that the kind's own procedure
        // gets it first. relayout_follows is up during this send and down again before the
        // relayout.
        Window_SendMessage(view.window, message);
        view.relayout_follows = false;
        Window_SendMessage(view.window, VIEW_RELAYOUT);
        View_UpdateStatusBar(view);
        View_Services().update_title(view.owner->main_window);
    } catch (const ProgramError& error) {
        // The error may have skipped the reset above, so it is made up for here, before cancelling
        // is told apart from errors that go on to the caller.
        view.relayout_follows = false;
        if (error.code() != ErrorCancelled) throw;
        View_SetEmpty(view, true, true);
    }
}

}  // namespace

// Without a file each setting reads as 0.
std::uint32_t ViewState::Setting(StyleKey key) const {
    return owner->file ? Style_GetValue(*owner->file, style, key) : 0;
}

void View_InitState(ViewState& view, int type, AppState* owner) {
    // Has to come first, as it wipes the fields that the next lines set.
    view = ViewState();
    view.type = type;
    view.owner = owner;
    view.style_index = View_StyleIndexOfType(type);
    // They change the one family that the family page shows.
    view.unsupported.insert({CommandAddUnrelated, PopupFixRelations, CommandInsertChild, CommandMoveChild,
                             CommandDeletePerson, CommandSortChildren, CommandOtherSpouses,
                             CommandOtherParents});
}

Window View_CreateWindow(ViewState& view, WindowProc procedure) {
    AppState& owner = *view.owner;
    // A sheet that nobody sees, such as Print Setup measures, takes no step back from the user.
    if (owner.file && !view.print_only) Undo_BeginAction(*owner.file, 0);
    View_Services().close_find(owner);
    if (!view.print_only) View_LayOutStatusBar(view);
    // WM_CREATE arrives during this call, so the content is built before it returns. The window
    // holds the address of `view`: the record must stay in place as long as the window lives.
    const Window window = GenWnd_Create(0, {}, view.full_screen ? WS_POPUP : WS_CHILD | WS_CLIPSIBLINGS, {},
                                        owner.main_window, 0, procedure, AsParam(&view));
    // OnCreate has made this window the workspace's view, which is taken back here.
    if (view.print_only) {
        owner.view = view.active_before;  // nobody sees this one: the focus and the menus stay with the shown
        return window;
    }
    Window_Show(window);
    Window_Update(window);
    ScrollPanel_Refresh(*view.panels);
    View_UpdateStatusBar(view);
    // Leads to OnSetFocus, which may pass the focus on to the toolbar.
    Focus_Set(window);
    return window;
}

LResult View_DefWndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // Handled outside the try block, so that even a quiet error leaves this procedure while the
    // view is being made.
    if (message == WM_CREATE) {
        OnCreate(window, *View_GetState(window));
        return 0;
    }
    ViewState* view = View_GetState(window);
    if (!view || view->window != window)
        return Window_DefProc(window, message, wParam, lParam);  // not made yet, or gone
    try {
        if (message != WM_DESTROY) return HandleMessage(window, *view, message, wParam, lParam);
        OnDestroy(*view);
        return 0;
    } catch (const ProgramError& error) {
        // Errors above LevelQuiet go on to the caller; the others end the message with 0.
        if (ErrorLevel(error.code()) > LevelQuiet) throw;
        return 0;
    }
}

ViewState* View_GetState(Window window) { return FromParam<ViewState>(Window_GetLong(window, SLOT_RECORD)); }

// The view keeps its own pair: when the workspace turns to another person, these stay until the
// next call.
void View_TakeCurrent(ViewState& view) {
    view.primary_individual = view.owner->individual;
    view.primary_marriage = view.owner->marriage;
}

// Differs from View_RebuildLayout in the message alone; both leave the rest to Build.
void View_Rebuild(ViewState& view) { Build(view, VIEW_REBUILD); }
void View_RebuildLayout(ViewState& view) { Build(view, VIEW_LAYOUT_AGAIN); }

void View_SetEmpty(ViewState& view, bool empty, bool warn) {
    view.empty = empty;
    // Leaving the empty state touches just the toolbar; the sizes are left for the build.
    if (!empty) return View_Services().update_toolbar(*view.owner);

    view.selected_picture = -1;
    Window_SendMessage(view.window, VIEW_FORGET_OBJECT);
    // The extent becomes one page of the paper's size before VIEW_RELAYOUT is sent, so that the
    // layout meets the blank page and not the old chart.
    view.pages_across = view.pages_down = 1;
    view.total_width = view.page_metrics.paper.cx;
    view.total_height = view.page_metrics.paper.cy;
    // A build that was stopped may have left painting suspended, and the blank page has to be
    // drawn.
    View_SuspendPaint(view, false);
    Window_SendMessage(view.window, VIEW_RELAYOUT);
    View_UpdateStatusBar(view);
    View_Services().update_title(view.owner->main_window);
    const ViewKind* kind = View_KindOf(view.type);
    // Print-only views and kinds without a stopped_text stay silent even with `warn`.
    if (warn && !view.print_only && kind && kind->stopped_text)
        MsgBox_StringId(view.window, kind->stopped_text, MB_OK);
}

void View_PostChanged(ViewState& view, int topic) {
    // Posted, not sent: the main window handles it later, from its message queue, and this call
    // doesn't wait.
    if (view.window && !view.owner->archive_mode && !view.print_only)
        Window_PostMessage(view.owner->main_window, MAIN_VIEW_CHANGED, topic);
}

void View_BeginEdit(ViewState& view, int action) {
    AppState& owner = *view.owner;
    // Noted before the action begins, so that they are the ones from before the edit. The file
    // must be open.
    owner.undo_individual = owner.individual;
    owner.undo_marriage = owner.marriage;
    Undo_BeginAction(*owner.file, action);
}

void View_UpdateMovedFlag(ViewState& view) {
    const FamilyFile* file = view.owner->file.get();
    // Either setting is enough to raise the flag; without a file it is false.
    view.boxes_moved = file && (Style_GetValue(*file, view.style, Opt::MovedBoxes) ||
                                Style_GetValue(*file, view.style, Opt::PlacedPictures));
}

bool View_ChartSizeChanged(const ViewState& view) {
    const FamilyFile& file = *view.owner->file;
    // The tolerance is a percentage of the kept size, 5 unless set otherwise: with 1000 kept, 1050
    // passes and 1051 counts as changed. The division rounds down, so with 10 kept a single unit
    // counts, and with 0 kept any other size does.
    const int percent = Ini_GetInt(Label(Name::ProgramSection), "DataChangeRange", 5);
    const auto changed = [&](StyleKey key, int now) {
        // Signed and 64 bits wide, because the difference can be negative and the product can
        // outgrow 32 bits.
        const auto kept = static_cast<std::int64_t>(Style_GetValue(file, view.style, key));
        return percent * kept / 100 < std::abs(kept - now);
    };
    return changed(Opt::ChartWidth, view.chart.cx) || changed(Opt::ChartHeight, view.chart.cy);
}

int View_StyleIndexOfType(int type) {
    const ViewKind* kind = View_KindOf(type);
    return kind ? kind->style : 0;
}

// A type without a ViewKind counts as not publishable.
bool View_IsPublishable(int type) {
    const ViewKind* kind = View_KindOf(type);
    return kind && kind->publishable;
}
