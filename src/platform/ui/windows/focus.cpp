// Which window is active, which has the focus, which the mouse is captured by. This is decided here; Qt's own
// focus follows.

#include <algorithm>
#include <chrono>

#include "platform/ui/internal/dialog.h"
#include "platform/ui/windows/input.h"

namespace {

Window focus = nullptr;
Window told = nullptr;         // has had WM_SETFOCUS and no WM_KILLFOCUS yet
std::vector<Window> arriving;  // will be told when those before them have let go
Window active = nullptr;       // a top-level window; none while another program is active
Window capture = nullptr;
bool in_background = false;
std::chrono::steady_clock::time_point came_back;

// The click that brought the program to the front arrives within this time of its activation.
constexpr auto ActivatingClick = std::chrono::milliseconds(100);

WindowRecord* TopOf(WindowRecord* record) {
    while (record && record->parent) record = record->parent;
    return record;
}

bool CanTakeFocus(const WindowRecord* record) {
    for (; record; record = record->parent)
        if (record->destroying || record->style & WS_DISABLED) return false;
    return true;
}

// A top-level window that takes the focus back after a question would hand it to the field that is being
// left, and what is typed next would land there.
Window ArrivingIn(Window window) {
    for (const Window control : arriving) {
        WindowRecord* record = Window_Record(control);
        if (record && CanTakeFocus(record) && TopOf(record)->handle == window) return control;
    }
    return window;
}

void TellProgram(bool on) {
    in_background = !on;
    const std::vector<WindowRecord*> all = Record_TopLevels();
    for (const WindowRecord* record : all) Window_SendMessage(record->handle, WM_ACTIVATEAPP, on);
}

// Only the state and the messages; who gets the focus is the new window's decision.
void SwitchActive(Window now) {
    const Window before = std::exchange(active, now);
    if (now && in_background) {
        came_back = std::chrono::steady_clock::now();
        TellProgram(true);
    }
    Window_SendMessage(before, WM_ACTIVATE, 0, reinterpret_cast<LParam>(now));
    if (active == now) Window_SendMessage(now, WM_ACTIVATE, 1, reinterpret_cast<LParam>(before));
}

}  // namespace

Window Focus_Get() { return Window_Is(focus) ? focus : nullptr; }

Window Focus_Set(Window window) {
    const Window before = Focus_Get();
    window = ArrivingIn(window);
    WindowRecord* record = Window_Record(window);
    if (const WindowRecord* dialog = Dialog_Of(window)) dialog->dialog->placed_focus = window;
    if (window == before || (window && !CanTakeFocus(record))) return before;
    focus = window;
    WindowRecord* top = TopOf(record);
    if (top) top->last_focus = window;

    // Only who was told that it has the focus hears that it is gone. Its handler may store data, ask
    // questions, move the focus on or destroy the window. A question gives the focus back to who is about to
    // get it: that one is told here, when the handler has returned.
    const bool arrives_already = std::find(arriving.begin(), arriving.end(), window) != arriving.end();
    arriving.push_back(window);
    struct Arrived {
        ~Arrived() { arriving.pop_back(); }
    };
    {
        Arrived arrived;
        if (Window_Is(told))
            Window_SendMessage(std::exchange(told, nullptr), WM_KILLFOCUS, reinterpret_cast<WParam>(window));
    }
    if (arrives_already || focus != window || !window) return before;
    if (record->destroying || !record->widget) {
        focus = nullptr;
        return before;
    }
    told = window;
    if (!record->native_input)
        CallQt([&] {
            record->widget->setFocus(Qt::OtherFocusReason);
            Frame_BringIntoSight(*record);
        });
    if (focus == window) Window_SendMessage(window, WM_SETFOCUS, reinterpret_cast<WParam>(before));
    if (focus == window) Dialog_FocusMoved(window);
    if (top->handle != active && top->style & WS_VISIBLE && focus == window) {
        CallQt([&] { top->frame->activateWindow(); });
        SwitchActive(top->handle);
    }
    return before;
}

void Focus_Activate(WindowRecord* top) {
    const Window now = top ? top->handle : nullptr;
    if (now == active || (top && (top->style & WS_DISABLED || top->destroying))) return;
    SwitchActive(now);
    if (now || active) return;
    TellProgram(false);
    Focus_Set(nullptr);
}

void Focus_LeaveWindow(WindowRecord& record) {
    const Window held = Focus_Get();
    const bool inside = held && (held == record.handle || Window_IsChild(record.handle, held));
    if (record.isChild()) {
        if (inside) Focus_Set(record.parent->handle);
        return;
    }
    if (active != record.handle) {
        if (inside) Focus_Set(nullptr);
        return;
    }
    WindowRecord* next = record.owner;
    while (next && (!(next->style & WS_VISIBLE) || next->style & WS_DISABLED)) next = next->owner;
    if (next) {
        CallQt([&] { next->frame->activateWindow(); });
        SwitchActive(next->handle);
    } else {
        active = nullptr;
        Window_SendMessage(record.handle, WM_ACTIVATE, 0);
    }
    if (Focus_Get() == held && inside) Focus_Set(nullptr);
}

bool Focus_WasJustActivated(const WindowRecord& top) {
    return active == top.handle && std::chrono::steady_clock::now() - came_back < ActivatingClick;
}

Window Window_Active() { return Window_Is(active) ? active : nullptr; }

bool Task_IsActive() { return Window_Active() != nullptr; }

Window Capture_Get() { return Window_Is(capture) ? capture : nullptr; }
void Capture_Set(Window window) { capture = window; }
void Capture_Release() { capture = nullptr; }
