#pragma once
// The main window's frame: where it is, what lies in it, who has the focus, and the ways out.

#include "platform/ui/geometry.h"
#include "shell/main_state.h"

// ---- its place on the screen, kept in the settings ----

struct FramePlace {
    Rect rect;
    bool maximized = true;  // no place is known: the desktop chooses
};
FramePlace Frame_LoadPlace();
void Frame_StorePlace(Window main_window);

// ---- layout ----

void Main_OnSize(MainState& main);
Rect Main_GetViewArea(const MainState& main);  // client coordinates: what the bars leave

// ---- activation ----

LResult Main_OnMouseActivate(const MainState& main, int hit);
void Main_OnSetFocus(MainState& main);

// ---- the ways out ----

// The user may refuse. Then nothing has changed.
void Main_OnClose(MainState& main);
bool Main_OnQueryEndSession(MainState& main);
// Saves everything and asks nothing: the desktop ends, or an error ended the program.
void Main_OnEndSession(MainState& main);
void Main_OnDestroy(MainState& main);
