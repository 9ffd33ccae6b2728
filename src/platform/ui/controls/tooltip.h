#pragma once
// Tooltips: a short text beside the mouse while it rests on a window.

#include <functional>
#include <string>

#include "platform/ui/windows/window.h"

// Half a second after the mouse came to rest, and at once when another tip was just showing, the text is
// asked for; an empty one shows nothing. The tip goes after ten seconds, or when the mouse leaves or a button
// or key is pressed. A window has one text; it ends with the window.
using TooltipText = std::function<std::u16string(Window window)>;
void Tooltip_Set(Window window, TooltipText text);
std::u16string Tooltip_GetText(Window window);  // as it would show now

inline constexpr int TooltipDelay = 500;  // ms

// For what has no window of its own, such as a box in a chart. It is asked about every place in the top-level
// window that has no text as above; the tip stays while the mouse is on its spot. Only one window has spots.
struct TooltipSpot {
    std::u16string text;  // empty: nothing to say
    Rect screen = {};
};
void Tooltip_SetSpots(Window top, std::function<TooltipSpot(Point screen)> spot_at, int delay = TooltipDelay);
