/*
 * Handles what happens to the main window as a whole: its place on the screen, its layout,
 * activation, changed desktop settings and the ways to close it. Changed settings are only noted
 * in two flags, and a posted message applies them when the program is ready. A normal close asks
 * the view and the file first and can be called off. The end of the session is first queried and
 * then carried out without questions.
 */
#include "shell/main_frame.h"

#include <climits>
#include <utility>

#include "platform/base/error.h"
#include "platform/base/label_numbers.h"
#include "platform/base/progress.h"
#include "platform/base/settings.h"
#include "platform/base/system.h"
#include "platform/base/texts.h"
#include "platform/ui/input.h"
#include "platform/ui/message.h"
#include "platform/ui/msgbox.h"
#include "shell/help_mode.h"
#include "shell/toolbar.h"
#include "shell/view_switch.h"
#include "storage/undo.h"
#include "viewkit/status_bar.h"
#include "viewkit/view_messages.h"

// ---- its place on the screen ----

FramePlace Frame_LoadPlace() {
    const auto read = [](int key, int fallback) { return Ini_GetInt(Label(446), Label(key), fallback); };
    // The smallest int stands for a size that was never stored. It fails the tests for the least
    // width and height, so a first start gets the usual place.
    const int x = read(442, 0), y = read(443, 0), width = read(444, INT_MIN), height = read(445, INT_MIN);
    const Rect desktop = Window_DesktopRect();
    // A maximised window is 4 pixels larger on each side, and so isn't taken: it opens maximised again.
    const bool usable = x >= desktop.left && x <= desktop.right && y >= desktop.top - 4 &&
                        y <= desktop.bottom && width >= 320 && height >= 240 &&
                        width <= desktop.width() + 8 && height <= desktop.height() + 8;
    if (usable) return {.rect = {x, y, x + width, y + height}, .maximized = false};
    // A negative growth shrinks the rectangle: on a desktop of 1920 by 1080 the arguments are -192
    // and -108.
    return {.rect = desktop.grown(-desktop.width() / 10, -desktop.height() / 10)};
}

void Frame_StorePlace(Window main_window) {
    const Rect place = Window_Rect(main_window);
    // A minimized window says nothing about its usual place, so what was stored before is kept.
    if (place.empty() || Window_IsMinimized(main_window)) return;
    const std::pair<int, int> values[] = {
        {442, place.left}, {443, place.top}, {444, place.width()}, {445, place.height()}};
    for (const auto& [key, value] : values) Ini_PutInt(Label(446), Label(key), value);
}

// ---- layout ----

void Main_OnSize(MainState& main) {
    // The bars come before the view, because the view's area is what they leave over.
    StatusBar_Layout(main.app.status_bar);
    Toolbar_Layout(main);
    Window_SendMessage(main.app.view, VIEW_RELAYOUT);
    Window_Invalidate(main.app.main_window);
}

Rect Main_GetViewArea(const MainState& main) {
    // With a client area of 800 by 600, a status bar of 20, a toolbar of 30 and a format bar 40
    // wide, the view gets 760 by 550.
    Rect area = Window_ClientRect(main.app.main_window);
    area.bottom -= StatusBar_Height(main.app.status_bar);
    area.top += Toolbar_Height(main.app.toolbar);
    area.right -= Toolbar_Width(main.app.format_bar);
    return area;
}

// ---- activation and the desktop ----

LResult Main_OnMouseActivate(const MainState& main, int hit) {
    constexpr int client = 1, activate = 1, activate_only = 2;
    if (Window_Active() == main.app.main_window) return activate;
    return hit == client ? activate_only
                         : activate;  // the click that brings the program to the front does nothing else
}

void Main_OnSetFocus(MainState& main) {
    StatusBar_RefreshIndicators();
    if (main.app.view) Focus_Set(main.app.view);
    // Catches up on settings that couldn't be applied earlier. The message is posted, so the
    // change of focus is finished first.
    if (main.settings_changed || main.view_outdated)
        Window_PostMessage(main.app.main_window, MAIN_APPLY_SETTINGS);
}

void Main_OnSettingChange(MainState& main, int what) {
    constexpr int window_metrics = 42, minimized_metrics = 44;
    (what == window_metrics || what == minimized_metrics ? main.view_outdated : main.settings_changed) = true;
    Window_PostMessage(main.app.main_window, MAIN_APPLY_SETTINGS);
}

// Not now? The next activation posts it again.
void Main_OnApplySettings(MainState& main) {
    // Leaving here keeps both flags set, so nothing is lost by waiting.
    if (ErrorGet() || Window_IsMinimized(main.app.main_window) || !Task_IsActive()) return;
    // The flag is cleared before the views change, since a change of focus on the way would
    // otherwise post the message again.
    if (std::exchange(main.view_outdated, false) && main.app.view) {
        // Must be read before the empty view is shown, which replaces it. Going there and back
        // makes the view anew with the new measures.
        const int kind = main.view_kind;
        Main_ShowView(main, EmptyView, {.notice = false, .check = false, .history = false});
        Main_ShowView(main, kind, {.notice = false, .check = false, .history = false});
    }
    if (std::exchange(main.settings_changed, false)) Window_SendMessage(main.app.view, WM_WININICHANGE);
}

// ---- the ways out ----

namespace {

// The user must see what keeps the session from ending.
bool RefuseToEnd(const MainState& main) {
    // Always returns false, so that a caller can pass it on as its answer.
    const Window window = main.app.main_window;
    MessageBeep(0);
    Window_Show(window, Window_IsMinimized(window) ? SW_RESTORE : SW_SHOW);
    Window_BringToTop(Window_LastActivePopup(window));
    constexpr int something_is_open = 6121;
    MsgBox_StringId(nullptr, something_is_open, MB_OK | MB_ICONSTOP | MB_SYSTEMMODAL);
    return false;
}

}  // namespace

bool Main_OnSysCommand(MainState& main, int command) {
    if (command != SC_CLOSE) return false;
    // While a job runs or help mode is on, closing is swallowed: true means that the command is
    // dealt with. Help mode ends, but the job goes on.
    if (WaitBox_ActiveRanges() == 0 && !main.app.help_mode) return false;
    MessageBeep(0);
    Help_End(main);
    return true;
}

void Main_OnClose(MainState& main) {
    if (ErrorGet()) return Main_OnEndSession(main);  // an error ends the program: nobody is asked
    // A view that can't commit its input stops the closing. It then gets the message again with 1,
    // posted so that this call is over by then.
    if (main.app.view && !Window_SendMessage(main.app.view, VIEW_COMMIT, 0)) {
        Window_PostMessage(main.app.view, VIEW_COMMIT, 1);
        return;
    }
    Frame_StorePlace(main.app.main_window);
    // Remembered because the file can only be closed with no view on it. If the file stays open,
    // this view returns, without the checks it has already passed.
    const int kind = main.view_kind;
    // A view that refuses to go leaves everything open.
    if (!Main_ShowView(main, EmptyView, {.history = false})) return;
    Main_LeaveArchiveFile(main);
    if (Main_TryCloseFile(main))
        Window_Destroy(main.app.main_window);
    else
        Main_ShowView(main, kind, {.check = false, .history = false});
}

bool Main_OnQueryEndSession(MainState& main) {
    const Window window = main.app.main_window;
    // Without an open dialog the last active popup is the window itself.
    const bool busy = ErrorGet() || Window_LastActivePopup(window) != window;
    // A busy program doesn't ask the view, as a dialog may be in the middle of changing something.
    const bool stored = !busy && (!main.app.view || Window_SendMessage(main.app.view, VIEW_COMMIT, 0));
    // The file is saved even when the answer will be no, in case the session ends all the same. A
    // failure is only logged and doesn't change the answer.
    if (main.app.file && !ErrorGet() && !Error_Try([&] { Cache_Commit(*main.app.file); }))
        Log("the session ends, and the file can't be saved");
    if (stored) return true;
    // Posted only when the view itself refused. Behind an open dialog it would come at the wrong
    // time.
    if (!busy) Window_PostMessage(main.app.view, VIEW_COMMIT, 1);
    return RefuseToEnd(main);
}

// Nobody is asked here, and no step can stop the next. Main_OnClose comes this way too after an
// error.
void Main_OnEndSession(MainState& main) {
    Frame_StorePlace(main.app.main_window);
    Main_CloseAll(main);
    Window_Destroy(main.app.main_window);
}

void Main_OnDestroy(MainState& main) {
    constexpr int archive = 4;  // begins with its disc again
    if (Vkw_Edition() == archive) {
        Ini_PutString(Label(LastFileSection), Label(LastFileKey), {});
        Ini_PutString(Label(LastFolderSection), Label(LastFolderKey), {});
    } else if (!main.path.empty()) {
        // With no path the entry stays as it is, so the file before is still remembered.
        Ini_PutString(Label(LastFileSection), Label(LastFileKey), ToUtf16(main.path));
    }
    // Cleared before the message loop is told to quit, so what runs afterwards finds no window
    // instead of a dead one.
    main.app.main_window = nullptr;
    Message_PostQuit(0);
}
