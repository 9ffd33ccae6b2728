#pragma once
// The status bar along the bottom of the main window: up to four panes of text, and the state of Insert, Caps
// Lock and Num Lock.
//
// The user may have switched it off. Then there is none, and every function takes none and does nothing.

#include <string>
#include <string_view>
#include <vector>

#include "platform/ui/drawing/color.h"
#include "platform/ui/windows/window.h"

enum : unsigned { StatusInsert = 1, StatusCapsLock = 2, StatusNumLock = 4, StatusAllKeys = 7 };

// A pane's width: above 0 percent of what is left, below 0 that many pixels.
Window StatusBar_Create(Window parent, unsigned keys, const std::vector<int>& widths);
void StatusBar_SetPanes(Window bar, unsigned keys, const std::vector<int>& widths);  // and empties them
// Along the bottom of its parent, whose size has changed.
void StatusBar_Layout(Window bar);
int StatusBar_Height(Window bar);
int StatusBar_TextWidth(Window bar, std::u16string_view text);  // of a pane for the text

void StatusBar_SetText(Window bar, int pane, std::u16string_view text,
                       bool now = false);  // now: painted at once
std::u16string StatusBar_GetText(Window bar, int pane);
// Where a file went that the user asked for. The first pane shows that for a while, or until it has something
// new to say: the view behind a dialog repeats its text as soon as it has the focus again.
void StatusBar_TellSaved(Window bar, const std::string& path);
void StatusBar_RedrawPanes(Window bar, bool now);  // empties all panes
void StatusBar_SetPaneColour(Window bar, int pane, ColorRef text, ColorRef background);
void StatusBar_SetDefaultColour(Window bar, int pane);
void StatusBar_RefreshIndicators();  // of every status bar, when a key has changed

// The pane or, behind the panes, the key under a point of the screen, with its place on the screen; -1 none.
int StatusBar_PaneAt(Window bar, Point screen, Rect& place);

// What is there to say about the place under the mouse?
struct BubbleQuery {
    Point point;      // on the screen
    int text = 0;     // the answer: a text of the help library,
    Rect place = {};  // and where on the screen it holds
};
// False when the point is on no pane, or the panes of that kind of view have no tips.
bool StatusBar_BubbleQuery(Window bar, int view_kind, BubbleQuery& query);
