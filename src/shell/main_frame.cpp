#include "shell/main_frame.h"

#include <climits>

#include "platform/base/error.h"
#include "platform/base/settings.h"
#include "platform/base/texts.h"
#include "platform/ui/input.h"
#include "platform/ui/message.h"
#include "platform/ui/msgbox.h"
#include "shell/toolbar.h"
#include "viewkit/status_bar.h"
#include "viewkit/view_messages.h"

FramePlace Frame_LoadPlace() {
    const auto read = [](int key, int fallback) { return Ini_GetInt(Label(446), Label(key), fallback); };
    const int x = read(442, 0), y = read(443, 0), width = read(444, INT_MIN), height = read(445, INT_MIN);
    const Rect desktop = Window_DesktopRect();
    const bool usable = x >= desktop.left && x <= desktop.right && y >= desktop.top - 4 && y <= desktop.bottom && width >= 320 && height >= 240 &&
                        width <= desktop.width() + 8 && height <= desktop.height() + 8;
    if (usable) return {.rect = {x, y, x + width, y + height}, .maximized = false};
    return {.rect = {DEFAULT_POSITION, DEFAULT_POSITION, 0, 0}};
}

void Frame_StorePlace(Window main_window) {
    const Rect place = Window_Rect(main_window);
    if (place.empty()) return;
    const std::pair<int, int> values[] = {{442, place.left}, {443, place.top}, {444, place.width()}, {445, place.height()}};
    for (const auto& [key, value] : values) Ini_PutInt(Label(446), Label(key), value);
}

void Main_OnSize(MainState& main) {
    StatusBar_Layout(main.app.status_bar);
    Toolbar_Layout(main);
    Window_SendMessage(main.app.view, VIEW_RELAYOUT);
    if (!main.app.view) Window_Invalidate(main.app.main_window);
}

Rect Main_GetViewArea(const MainState& main) {
    Rect area = Window_ClientRect(main.app.main_window);
    area.bottom -= StatusBar_Height(main.app.status_bar);
    area.top += Toolbar_Height(main.app.toolbar);
    area.right -= Toolbar_Width(main.app.format_bar);
    return area;
}

LResult Main_OnMouseActivate(const MainState& main, int hit) {
    constexpr int client = 1, activate = 1, activate_only = 2;
    if (Window_Active() == main.app.main_window) return activate;
    return hit == client ? activate_only : activate;  // the click that brings the program to the front does nothing else
}

void Main_OnSetFocus(MainState& main) {
    StatusBar_RefreshIndicators();
    if (main.app.view) Focus_Set(main.app.view);
}

void Main_OnClose(MainState& main) { Main_OnEndSession(main); }

bool Main_OnQueryEndSession(MainState& main) {
    const Window popup = Window_LastActivePopup(main.app.main_window);
    return popup == main.app.main_window && (!main.app.view || Window_SendMessage(main.app.view, VIEW_COMMIT, 0));
}

void Main_OnEndSession(MainState& main) {
    Frame_StorePlace(main.app.main_window);
    Main_CloseAll(main);
    Window_Destroy(main.app.main_window);
}

void Main_OnDestroy(MainState& main) {
    Ini_PutString(Label(360), Label(361), ToUtf16(main.path));
    main.app.main_window = nullptr;
    Message_PostQuit(0);
}
