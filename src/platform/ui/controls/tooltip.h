#pragma once
// Tooltips: a short text beside the mouse while it rests on a window.

#include <functional>
#include <string>

#include "platform/ui/drawing/color.h"
#include "platform/ui/windows/window.h"

enum class TooltipKind {
    Name,  // of a button: soon, in the desktop's look, for ten seconds
    Help,  // explains a place: in the look below, as long as the mouse rests
};

// Some time after the mouse came to rest, and at once when another tip was just showing, the text is asked
// for; an empty one shows nothing. The tip goes when the mouse leaves or a button or key is pressed. A window
// has one text; it ends with the window.
using TooltipText = std::function<std::u16string(Window window)>;
void Tooltip_Set(Window window, TooltipText text, TooltipKind kind = TooltipKind::Name);
std::u16string Tooltip_GetText(Window window);  // as it would show now

struct HelpTipLook {
    int delay = 2000;  // ms
    ColorRef text = 0, background = 0x00FFFF, shadow = 0;
    std::u16string face = u"Arial";
    int points = 8;
};
void Tooltip_SetHelpLook(const HelpTipLook& look);

// Help on what has no window of its own, such as a box in a chart. It is asked about every place in the
// top-level window that has no text as above; the tip stays while the mouse is on its spot. Only one window
// has spots.
struct TooltipSpot {
    std::u16string text;  // empty: nothing to say
    Rect screen = {};
};
void Tooltip_SetSpots(Window top, std::function<TooltipSpot(Point screen)> spot_at);
