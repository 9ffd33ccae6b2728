#pragma once
// The program's colours, in combo boxes that show each with its name ("choice ... ownerdraw strings" in the
// dialog's template). A row's data is the colour.

#include <string>

#include "platform/ui/controls/controls.h"

void ColorList_Fill(Window combo, bool with_none);  // none: NO_COLOR, as the first row
// Nothing is selected when the list lacks the colour.
void ColorList_Select(Window combo, ColorRef color);
void ColorList_DrawItem(const DrawItem& item);  // answers the dialog's WM_DRAWITEM
std::u16string ColorList_NameOf(ColorRef color);
