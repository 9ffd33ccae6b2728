/*
 * Creates the main window and distributes its messages. Main_WndProc sends the system's messages
 * to the frame, command, menu and help functions; what it doesn't finish there is tried as a
 * private message, then as the help message, and then goes to the default handling.
 * Main_CreateWindow makes the window, with the bars built during WM_CREATE, and Main_ShowWindows
 * brings it to the screen afterwards.
 */
#include "shell/window/main_window.h"

#include "platform/base/resources/texts.h"
#include "platform/ui/drawing/device.h"
#include "platform/ui/menus/menu.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "platform/ui/windows/size_limits.h"
#include "shell/commands/commands.h"
#include "shell/commands/test_commands.h"
#include "shell/help/help_mode.h"
#include "shell/help/help_pages.h"
#include "shell/start/edition.h"
#include "shell/toolbar/toolbar.h"
#include "shell/views/empty_view.h"
#include "shell/window/main_frame.h"
#include "shell/window/main_messages.h"
#include "shell/window/menu_state.h"
#include "shell/window/page_color.h"
#include "texts/labels.h"
#include "viewkit/frame/generic_window.h"
#include "viewkit/frame/status_bar.h"

namespace {

constexpr Size SmallestFrame{720, 500};  // the family page can still be read in it

void OnCreate(MainState& main, Window window) {
    // Set first, because the toolbar, menu and help functions below get just the state and not the
    // window.
    main.app.main_window = window;
    Window_SetMinimumSize(window, SmallestFrame);
    Main_ReadSettings(main);
    main.app.status_bar = StatusBar_Create(window, StatusAllKeys, {100});
    Toolbar_Create(main);
    Toolbar_SetButtons(main);
    Main_BuildMenuBar(main);
    Help_Attach(main);
}

LResult Main_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    MainState& main = *Main_GetState(window);
    switch (message) {
        case WM_CREATE: OnCreate(main, window); return 0;
        case WM_DESTROY: Main_OnDestroy(main); return 0;
        case WM_SIZE: Main_OnSize(main); return 0;
        case WM_ERASEBKGND:
            // Pages of controls are transparent: this is their background.
            G32_FillRect(FromParam<DeviceHandle>(wParam), Window_ClientRect(window),
                         Brush_Create(Main_GetPageColor(main)));
            return 1;
        case WM_PAINT: EmptyView_Paint(main); return 0;
        case WM_ACTIVATE:
            // wParam is 0 when the window is being deactivated. Otherwise the focus comes here
            // first, and WM_SETFOCUS then passes it on to the view.
            if (wParam && !Window_IsMinimized(window)) Focus_Set(window);
            break;
        case WM_MOUSEACTIVATE: return Main_OnMouseActivate(main, LoWord(lParam));
        case WM_SETFOCUS: Main_OnSetFocus(main); return 0;
        case WM_CLOSE: Main_OnClose(main); return 0;
        case WM_QUERYENDSESSION: return Main_OnQueryEndSession(main);
        case WM_ENDSESSION:
            // wParam is 0 when the session goes on after all, for instance because another program
            // refused; the window stays then.
            if (wParam) Main_OnEndSession(main);
            return 0;
        case WM_SYSCOLORCHANGE: Window_SendMessage(main.app.view, WM_SYSCOLORCHANGE); return 0;
        case WM_WININICHANGE: Main_OnSettingChange(main, static_cast<int>(wParam)); return 0;
        case WM_MOUSEWHEEL:
        case WM_MOUSEHWHEEL:  // over the grey beside a narrow page
            return main.chart ? Window_SendMessage(main.app.view, message, wParam, lParam) : 0;
        case WM_SETCURSOR:
            if (!main.app.help_mode) break;
            Help_Begin(main);
            return 1;
        case WM_LBUTTONDOWN:
            if (!main.app.help_mode) break;
            Help_Ask(main, HelpOnProgram);
            return 0;
        case WM_SYSCOMMAND:
            // A command that isn't dealt with must reach the default handling, or the window could
            // no longer be moved, sized or closed from its system menu.
            if (!Main_OnSysCommand(main, static_cast<int>(wParam))) break;
            return 0;
        case WM_COMMAND:
            if (TestHook_OnCommand(LoWord(wParam), lParam)) return 0;
            Main_OnCommand({main, LoWord(wParam), HiWord(wParam), reinterpret_cast<Window>(lParam)});
            return 0;
        case WM_INITMENUPOPUP: Main_OnInitMenuPopup(main, reinterpret_cast<Menu>(wParam), lParam); return 0;
        case WM_MENUSELECT:
            Main_OnMenuSelect(main, LoWord(wParam), static_cast<unsigned>(HiWord(wParam)),
                              reinterpret_cast<Menu>(lParam));
            return 0;
    }
    // Messages that left the switch by break come here as well. The number of the help message
    // comes from a call and isn't a constant, so it can't be a case above.
    if (const auto answer = Main_OnPrivateMessage(main, message, wParam, lParam)) return *answer;
    if (message == HelpMessage()) {
        Main_OnHelpMessage(main, wParam, lParam);
        return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

}  // namespace

Window Main_CreateWindow(MainState& main) {
    const WindowPlace place = Frame_LoadPlace();
    // The state travels as the creation parameter, so it must outlive the window: Main_WndProc
    // works on it by reference.
    return GenWnd_Create(
        0, Vkw_GetAppName(), WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN | (place.maximized ? WS_MAXIMIZE : 0u),
        place.rect, nullptr, LoadMenu(Edition_Traits().menu, LoadAccelerators(Label(Name::UsualKeys))),
        Main_WndProc, AsParam(&main));
}

void Main_ShowWindows(MainState& main) {
    Window_Show(main.app.status_bar, SW_SHOW);
    // The window's own style is asked, since a plain SW_SHOW isn't the request for a maximised
    // window.
    const bool maximized = Window_Style(main.app.main_window) & WS_MAXIMIZE;
    Window_Show(main.app.main_window, maximized ? SW_MAXIMIZE : SW_SHOW);
}
