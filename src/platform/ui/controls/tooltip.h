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
