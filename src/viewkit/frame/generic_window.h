#pragma once
// Windows that are nothing but a procedure and a record: the main window, the views, the book windows.

#include "platform/ui/windows/window.h"

// Always answers a window: when there is none, the user may retry, and giving up raises ErrorNoWindow. An
// error that the procedure raises while it is created destroys the half-made window and comes back here.
// `record` stands in the window's slot 0 (SLOT_RECORD) from its first message on.
Window GenWnd_Create(unsigned ex_style, std::u16string_view title, unsigned style, const Rect& place,
                     Window parent, MenuOrId menu_or_id, WindowProc procedure, LParam record = 0);
