#pragma once
// Focus, capture, keys, cursor and timers.

#include <functional>
#include <string_view>

#include "platform/ui/windows/window.h"

// ---- focus and capture ----

Window Focus_Get();
// The window that had it gets WM_KILLFOCUS first, with all that its handlers do, message boxes included; only
// if the focus then still belongs here does this window get WM_SETFOCUS. Answers the window that had it.
Window Focus_Set(Window window);
Window Capture_Get();
void Capture_Set(Window window);  // all mouse messages go there
void Capture_Release();

// ---- keys ----

// clang-format off
enum : int {
    VK_LBUTTON = 1, VK_RBUTTON = 2, VK_MBUTTON = 4, VK_BACK = 8, VK_TAB = 9, VK_RETURN = 13, VK_SHIFT = 16, VK_CONTROL = 17,
    VK_MENU = 18 /* Alt */, VK_PAUSE = 19, VK_CAPITAL = 20, VK_ESCAPE = 27, VK_SPACE = 32, VK_PRIOR = 33, VK_NEXT = 34, VK_END = 35,
    VK_HOME = 36, VK_LEFT = 37, VK_UP = 38, VK_RIGHT = 39, VK_DOWN = 40, VK_SNAPSHOT = 44, VK_INSERT = 45, VK_DELETE = 46,
    VK_HELP = 47, /* digits and capital letters are their characters */ VK_LWIN = 91, VK_APPS = 93, VK_NUMPAD0 = 96,
    VK_MULTIPLY = 106, VK_ADD = 107, VK_SUBTRACT = 109, VK_DECIMAL = 110, VK_DIVIDE = 111, VK_F1 = 112, VK_F2, VK_F3, VK_F4,
    VK_F5, VK_F6, VK_F7, VK_F8, VK_F9, VK_F10, VK_F11, VK_F12,
    VK_NUMLOCK = 144, VK_SCROLL = 145,
};
// clang-format on
bool Key_IsDown(int key);     // held down now; mouse buttons too
bool Key_IsToggled(int key);  // Caps Lock and Num Lock
// Forgets that the key is held, so that a menu tracked now does not see it.
void Key_Clear(int key);

// ---- cursor ----

enum : Cursor {
    CURSOR_ARROW = 32512,
    CURSOR_IBEAM = 32513,
    CURSOR_WAIT = 32514,
    CURSOR_CROSS = 32515,
    CURSOR_SIZENWSE = 32642,
    CURSOR_SIZENESW = 32643,
    CURSOR_SIZEWE = 32644,
    CURSOR_SIZENS = 32645,
    CURSOR_SIZEALL = 32646,
    CURSOR_HAND = 32649,
    CURSOR_HIDDEN = 32767,
};
// A cursor among the resources by name. The arrow when there is none.
Cursor Cursor_Load(std::string_view name);
// The shape while the mouse stays over the present window: for WM_SETCURSOR.
void Cursor_Show(Cursor cursor);
// Over all of the program, until Cursor_Restore brings the one before back. What a handler left by an error
// leaves behind, the main loop flushes.
void Cursor_Set(Cursor cursor);
void Cursor_Restore();
void Cursor_FlushStack();
Point Cursor_Position();
class CursorScope {
  public:
    explicit CursorScope(Cursor cursor = CURSOR_WAIT) { Cursor_Set(cursor); }
    ~CursorScope() { Cursor_Restore(); }
    CursorScope(const CursorScope&) = delete;
    CursorScope& operator=(const CursorScope&) = delete;
};

// ---- timers ----

// Every interval, until killed: the call-back, or WM_TIMER (posted, never twice at a time). The same window
// and id again change the timer. Without a window, the answer is its id.
using TimerProc = std::function<void(Window window, int id)>;
int Timer_Set(Window window, int id, int milliseconds, TimerProc procedure = {});
void Timer_Kill(Window window, int id);
