#pragma once
// The main window's frame: where it is, what lies in it, who has the focus, what the desktop changes, and the
// ways out.

#include "platform/ui/drawing/geometry.h"
#include "shell/main_state.h"

// ---- its place on the screen, kept in the settings ----

struct WindowPlace {
    Rect rect;
    bool maximized = true;  // no place is known: the desktop chooses
};
WindowPlace Frame_LoadPlace();
void Frame_StorePlace(Window main_window);

// ---- layout ----

void Main_OnSize(MainState& main);
Rect Main_GetViewArea(const MainState& main);  // client coordinates: what the bars leave

// ---- activation and the desktop ----

// To the main window itself: wakes the message loop, which applies what changed on the desktop.
inline constexpr unsigned MAIN_APPLY_SETTINGS = 3029;

LResult Main_OnMouseActivate(const MainState& main, int hit);
void Main_OnSetFocus(MainState& main);
void Main_OnSettingChange(MainState& main, int what);  // wParam of WM_WININICHANGE
// It may make the view anew and commit the pending action: only for the outermost message loop, where no
// dialog is open and no job runs.
void Main_ApplySettings(MainState& main);

// ---- the ways out ----

// WM_SYSCOMMAND. True when it is dealt with: nothing is closed while a long job goes on, nor while the user
// asks for help.
bool Main_OnSysCommand(MainState& main, int command);

// The user may refuse, or the file can't be saved: then the window stays, and nothing is lost.
void Main_OnClose(MainState& main);
// May the desktop's session end? Every action that is complete is on the disk then, whatever comes.
bool Main_OnQueryEndSession(MainState& main);
// Saves everything and asks nothing.
void Main_OnEndSession(MainState& main);
void Main_OnDestroy(MainState& main);
