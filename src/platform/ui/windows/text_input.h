#pragma once
// For a window that draws the text that is typed into it: dead keys and input methods work there as in a text
// field. What they finish arrives as WM_CHAR.

#include <string>

#include "platform/ui/windows/window.h"

// Where the caret stands, in the client area: an input method shows its choices beside it. The first call
// switches all this on.
void TextInput_SetCaret(Window window, const Rect& caret);
// What is being composed; the window draws it at the caret. It is invalidated when that changes.
std::u16string TextInput_GetUnfinished(Window window);
