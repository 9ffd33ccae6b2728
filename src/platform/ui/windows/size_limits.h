#pragma once
// How small the user can make a window.

#include "platform/ui/windows/window.h"

// Of a top-level window, without the desktop's frame. Never more than the screen has room for.
void Window_SetMinimumSize(Window window, Size size);
