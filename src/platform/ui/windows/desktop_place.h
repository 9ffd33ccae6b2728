#pragma once
// Where a window may open that was left somewhere else, perhaps on another screen.

#include "platform/ui/drawing/geometry.h"

Rect Window_OnDesktop(const Rect& place);  // moved, and made smaller if need be, so that all of it is seen
