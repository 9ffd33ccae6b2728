#pragma once
// Windows that are nothing but a procedure: the main window, the views, the book windows. Slot 0 is for their record.

#include "platform/ui/window.h"

// Always answers a window: when there is none, the user may retry, and giving up raises 426. An error that the
// procedure raises while it is created destroys the half-made window and comes back here.
Window GenWnd_Create(unsigned ex_style, std::u16string_view title, unsigned style, const Rect& place, Window parent,
                     MenuOrId menu_or_id, WindowProc procedure, LParam parameter = 0);
