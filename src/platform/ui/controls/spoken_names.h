#pragma once
// What screen readers call a control.
//
// Most names are found: a button's own text, the text that stands before a field or below a picture, the tip.
// A control that has none of these gets its name in the dialog's template (resources/dialogs/README.md), or
// here.

#include <string>
#include <string_view>

#include "platform/ui/windows/window.h"

void Control_SetSpokenName(Window control, std::u16string_view name);
std::u16string Control_GetSpokenName(Window control);
