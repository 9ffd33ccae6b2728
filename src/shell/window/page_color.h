#pragma once
// The colour behind the family page and its sisters. It tells a file that can't be changed, or hides private
// facts, from the others. The settings may name other colours.

#include "platform/ui/drawing/color.h"
#include "shell/main_state.h"

ColorRef Main_GetPageColor(const MainState& main);
