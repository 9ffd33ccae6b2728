#pragma once
// Fonts. One font serves every device: its widths are the font's own, unhinted and scaled, so a text measures
// the same on the screen, on paper and in a recorded picture.

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/text/font.h"

using Font = const struct FontHandle*;

// Lengths are logical units of the device that the font is selected into. Equal descriptions give the same
// handle, and it is never deleted. An all-zero description is the default font.
Font Font32_Create(const LogFont& description);
const LogFont& Font32_GetLogFont(Font font);

enum StockFont { OEM_FIXED_FONT = 10, SYSTEM_FONT = 13, DEVICE_DEFAULT_FONT = 14 };
Font Font32_Stock(int stock);

// The height for LogFont of a size in points: -(points x pixels or units to the inch / 72).
int Font32_HeightFromPoints(int points, int per_inch);

struct FontStyle {
    int weight = 400;
    bool italic = false;
};
// In alphabetical order. "Times New Roman", "Arial" and "Courier New" are always among them, if only by fonts
// of the same widths: files name them.
std::vector<std::u16string> Font32_Families();
std::vector<FontStyle> Font32_Styles(std::u16string_view family);  // empty for an unknown family
