/*
 * Keeps the main window's place between sessions, lays out its bars and view, passes on focus and
 * desktop changes, and carries out closing. Desktop changes are noted in two flags of MainState
 * and applied later by a posted message, when the program is in front. The ways out run from the
 * polite one, where the user may refuse, to the end of the session, where nobody is asked; both
 * lead to Main_OnDestroy, which ends the message loop.
 */
#include "shell/window/main_frame.h"

#include <climits>
#include <utility>

#include "pictures/objects/open_objects.h"
#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "platform/base/text/locale.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/desktop_place.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "shell/files/archive_file.h"
#include "shell/help/help_mode.h"
#include "shell/help/help_pages.h"
#include "shell/start/splash.h"
#include "shell/start/startup_file.h"
#include "shell/toolbar/toolbar.h"
#include "shell/views/view_switch.h"
#include "storage/pages/undo.h"
#include "texts/labels.h"
#include "texts/shell.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/view/view_messages.h"

// ---- its place on the screen ----

WindowPlace Frame_LoadPlace() {
    const auto read = [](int key, int fallback) {
        return Ini_GetInt(Label(Name::WindowSection), Label(key), fallback);
    };
    // A missing width or height reads as INT_MIN and fails the test for the smallest size below,
    // so a first start takes the default place.
    const int x = read(Name::LeftKey, 0), y = read(Name::TopKey, 0), width = read(Name::WidthKey, INT_MIN),
              height = read(Name::HeightKey, INT_MIN);
    const Rect desktop = Window_DesktopRect();
    // A maximised window is 4 pixels larger on each side, and so isn't taken: it opens maximised again.
    const bool usable = x >= desktop.left && x <= desktop.right && y >= desktop.top - 4 &&
                        y <= desktop.bottom && width >= 320 && height >= 240 &&
                        width <= desktop.width() + 8 && height <= desktop.height() + 8;
    // The left edge sorts out the maximised window: with the desktop at 0, a stored left of -4
    // fails the test, though top and size have room for those pixels.
    if (usable) return {.rect = Window_OnDesktop({x, y, x + width, y + height}), .maximized = false};
    return {.rect = desktop.grown(-desktop.width() / 10, -desktop.height() / 10)};
}

void Frame_StorePlace(Window main_window) {
    const Rect place = Window_Rect(main_window);
    // The place stored earlier stays then, as a minimised window has no useful one.
    if (place.empty() || Window_IsMinimized(main_window)) return;
    const std::pair<int, int> values[] = {{Name::LeftKey, place.left},
                                          {Name::TopKey, place.top},
                                          {Name::WidthKey, place.width()},
                                          {Name::HeightKey, place.height()}};
    for (const auto& [key, value] : values) Ini_PutInt(Label(Name::WindowSection), Label(key), value);
}

// ---- layout ----

void Main_OnSize(MainState& main) {
    // The bars come first, because Main_GetViewArea takes their sizes off the client area.
    StatusBar_Layout(main.app.status_bar);
    Toolbar_Layout(main);
    Window_SendMessage(main.app.view, VIEW_RELAYOUT);
    Splash_Layout(main);
    Window_Invalidate(main.app.main_window);
}

// With a client area of 1000 by 700, a status bar of 20, a toolbar of 40 and no format bar, the
// view gets 0, 40 to 1000, 680.
Rect Main_GetViewArea(const MainState& main) {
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
    // Main_ApplySettings leaves the flags set when the window is minimised or inactive, so the
    // message is posted again here.
    if (main.settings_changed || main.view_outdated)
        Window_PostMessage(main.app.main_window, MAIN_APPLY_SETTINGS);
}

// Changed window metrics have the view made anew; other settings are just passed on to it. Several
// changes in a row cost one rebuild, since the later messages find the flags cleared.
void Main_OnSettingChange(MainState& main, int what) {
    constexpr int window_metrics = 42, minimized_metrics = 44;
    (what == window_metrics || what == minimized_metrics ? main.view_outdated : main.settings_changed) = true;
    Window_PostMessage(main.app.main_window, MAIN_APPLY_SETTINGS);
}

// Not now? The next activation posts it again.
void Main_ApplySettings(MainState& main) {
    if (!(main.view_outdated || main.settings_changed) || !main.app.main_window) return;
    if (Window_IsMinimized(main.app.main_window) || !Task_IsActive()) return;
    // The flag is cleared first, so a message that arrives during the rebuild doesn't start it
    // again. The kind is read before the empty view replaces it. Commit stays on, so the new view
    // begins with the people selected in the old one.
    if (std::exchange(main.view_outdated, false) && main.app.view) {
        const int kind = main.app.view_kind;
        Main_ShowView(main, EmptyView, {.notice = false, .check = false, .history = false});
        Main_ShowView(main, kind, {.notice = false, .check = false, .history = false});
    }
    if (!std::exchange(main.settings_changed, false)) return;
    Window_SendMessage(main.app.view, WM_WININICHANGE);
}

// ---- the ways out ----

namespace {

// The user must see what keeps the session from ending.
bool RefuseToEnd(const MainState& main) {
    const Window window = main.app.main_window;
    MessageBeep();
    Window_Show(window, Window_IsMinimized(window) ? SW_RESTORE : SW_SHOW);
    Window_BringToTop(Window_LastActivePopup(window));
    MsgBox_StringId(nullptr, Text::SomethingIsOpen, MB_OK | MB_ICONSTOP | MB_SYSTEMMODAL);
    return false;
}

}  // namespace

bool Main_OnSysCommand(MainState& main, int command) {
    if (command != SC_CLOSE) return false;
    // With neither a job nor help mode, false leaves the command to the default handling, which
    // sends WM_CLOSE. Otherwise help mode is ended and the window stays.
    if (WaitBox_ActiveRanges() == 0 && !main.app.help_mode) return false;
    MessageBeep();
    Help_End(main);
    return true;
}

void Main_OnClose(MainState& main) {
    if (main.error) return Main_OnEndSession(main);  // an error ends the program: nobody is asked
    if (!Main_CommitView(main) || !Ole_QueryCloseObjects(main.app.file.get(), main.app.main_window)) return;
    Frame_StorePlace(main.app.main_window);
    // Remembered because the view has to go before the file: if the file can't be closed, the same
    // kind is shown again, without a question.
    const int kind = main.app.view_kind;
    if (!Main_ShowView(main, EmptyView, {.history = false})) return;
    Main_LeaveArchiveFile(main);
    if (Main_TryCloseFile(main))
        Window_Destroy(main.app.main_window);
    else
        Main_ShowView(main, kind, {.check = false, .history = false});
}

bool Main_OnQueryEndSession(MainState& main) {
    const Window window = main.app.main_window;
    // A dialog or a long job may stand in the middle of an action. All before it is on the disk.
    const bool busy = main.error || Window_LastActivePopup(window) != window || WaitBox_ActiveRanges() > 0;
    if (busy) return RefuseToEnd(main);
    // A view that can't be committed doesn't stop the saving: both files get their turn before the
    // refusal.
    const bool stored = Main_CommitView(main);
    for (FamilyFile* file : {main.app.file.get(), main.own.file.get()})
        if (file && !Main_SaveAnywhere(main, *file)) Log("the session ends, and the file can't be saved");
    return stored || RefuseToEnd(main);
}

void Main_OnEndSession(MainState& main) {
    Frame_StorePlace(main.app.main_window);
    Main_CloseAll(main);
    Window_Destroy(main.app.main_window);
}

void Main_OnDestroy(MainState& main) {
    if (Vkw_Edition() == EditionArchive)
        Main_ForgetLastFile();  // it begins with its disc again
    else
        Main_StoreLastFile(main);
    Help_Detach(main);
    // Main_ApplySettings tests this, and does nothing once the window is gone.
    main.app.main_window = nullptr;
    Message_PostQuit(0);
}
