#pragma once
// Colours and brushes. The desktop's colours and the program's own follow a light or dark desktop; what a
// document is drawn with (charts, reports, paper) uses fixed colours.

#include <cstdint>

using ColorRef = std::uint32_t;  // 0x00BBGGRR: red in the low byte

inline constexpr ColorRef NO_COLOR = 0xFF010203;  // no fill, no line; texts are written in black

constexpr ColorRef Color_FromRGB(int red, int green, int blue) {
    return static_cast<ColorRef>((red & 0xFF) | (green & 0xFF) << 8 | (blue & 0xFF) << 16);
}
constexpr int Color_Red(ColorRef color) { return color & 0xFF; }
constexpr int Color_Green(ColorRef color) { return color >> 8 & 0xFF; }
constexpr int Color_Blue(ColorRef color) { return color >> 16 & 0xFF; }

// The desktop's colours. A class's background names them as index + 1.
enum SysColorIndex {
    COLOR_SCROLLBAR = 0,
    COLOR_WINDOW = 5,
    COLOR_WINDOWFRAME = 6,
    COLOR_WINDOWTEXT = 8,
    COLOR_HIGHLIGHT = 13,
    COLOR_HIGHLIGHTTEXT = 14,
    COLOR_BTNFACE = 15,
    COLOR_BTNSHADOW = 16,
    COLOR_GRAYTEXT = 17,
    COLOR_BTNTEXT = 18,
    COLOR_BTNHIGHLIGHT = 20,
};
ColorRef GetSysColor(int index);

// The program's own colours.
enum ProgramColor {
    ColorPending = 29995,  // not final yet: a new reference number, a fixed item of the merge
    ColorGrey = 29996,     // disabled drawings, the strip below the tabs
    ColorBlack = 29998,    // text on ColorWhite
    ColorWhite = 29999,    // background of lists; light on a light desktop, dark on a dark one
    ColorButtonText = 32520,
    ColorField = 32521,
    ColorFieldText = 32522,
    ColorHighlight = 32525,  // the lit edge of a raised face
    ColorShadow = 32526,
    ColorDarkFrame = 32527,
    ColorFace = 32528,
    ColorBarText = 32529,
    ColorLightLine = 32530,
    ColorDarkLine = 32531,
    ColorBarFace = 32532,
    ColorLightEdge = 32533,
    ColorDarkEdge = 32534,
};
ColorRef Color(int id);

// Handles of brushes, pens and fonts are made once for each description and kept: the same description gives
// the same handle, and nothing is ever deleted.
using BrushRef = const struct BrushHandle*;

enum StockBrush {
    WHITE_BRUSH = 0,
    LTGRAY_BRUSH = 1,
    GRAY_BRUSH = 2,
    DKGRAY_BRUSH = 3,
    BLACK_BRUSH = 4,
    NULL_BRUSH = 5
};
// A stock brush, or the brush of a program colour. The brush of a program colour changes with the desktop.
BrushRef Brush(int id);
BrushRef Brush_FromSysColor(int index);
BrushRef Brush_Create(ColorRef color);    // NO_COLOR gives the hollow brush
ColorRef Brush_GetColor(BrushRef brush);  // NO_COLOR for the hollow one

// Reads the desktop's colours again: call it on WM_SYSCOLORCHANGE before anything is painted.
void Brush_SysColorChange();
