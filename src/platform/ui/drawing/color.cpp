/*
 * Resolves colours and hands out brushes that are made once and kept. System colours are read from
 * Qt's palette on first use, and program colours lead to them through a table. Brushes for ids and
 * system colours live in one map and are recoloured in place when the desktop changes, while those
 * for plain colours and patterns stay fixed. Brush_SysColorChange empties the colour map, which
 * makes the next lookup read the palette again.
 */
#include "platform/ui/drawing/color.h"

#include <QGuiApplication>
#include <QPalette>
#include <map>
#include <memory>

#include "platform/ui/drawing/bitmap.h"
#include "platform/ui/internal/brush_handle.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/windows/application.h"

namespace {

struct SysColorRow {
    int index;
    QPalette::ColorGroup group;
    QPalette::ColorRole role;
};

const SysColorRow kSysColors[] = {
    {COLOR_SCROLLBAR, QPalette::Active, QPalette::Window},
    {COLOR_WINDOW, QPalette::Active, QPalette::Base},
    {COLOR_WINDOWFRAME, QPalette::Active, QPalette::Dark},
    {COLOR_WINDOWTEXT, QPalette::Active, QPalette::Text},
    {COLOR_HIGHLIGHT, QPalette::Active, QPalette::Highlight},
    {COLOR_HIGHLIGHTTEXT, QPalette::Active, QPalette::HighlightedText},
    {COLOR_BTNFACE, QPalette::Active, QPalette::Window},
    {COLOR_BTNSHADOW, QPalette::Active, QPalette::Mid},
    {COLOR_GRAYTEXT, QPalette::Disabled, QPalette::Text},
    {COLOR_BTNTEXT, QPalette::Active, QPalette::WindowText},
    {COLOR_BTNHIGHLIGHT, QPalette::Active, QPalette::Light},
};

// Program colours are desktop colours under the names of their use.
struct ProgramColorRow {
    int id;
    int sys_color;
};

constexpr ProgramColorRow kProgramColors[] = {
    {ColorGrey, COLOR_GRAYTEXT},          {ColorBlack, COLOR_WINDOWTEXT},
    {ColorWhite, COLOR_WINDOW},           {ColorButtonText, COLOR_BTNTEXT},
    {ColorField, COLOR_WINDOW},           {ColorFieldText, COLOR_WINDOWTEXT},
    {ColorHighlight, COLOR_BTNHIGHLIGHT}, {ColorShadow, COLOR_BTNSHADOW},
    {ColorDarkFrame, COLOR_WINDOWFRAME},  {ColorFace, COLOR_BTNFACE},
    {ColorBarText, COLOR_BTNTEXT},        {ColorBarFace, COLOR_BTNFACE},
    {ColorLightLine, COLOR_BTNHIGHLIGHT}, {ColorDarkLine, COLOR_BTNSHADOW},
    {ColorLightEdge, COLOR_BTNHIGHLIGHT}, {ColorDarkEdge, COLOR_BTNSHADOW},
};

// Indexed by StockBrush, so the order must match; the last entry is the hollow brush.
constexpr ColorRef kStockColors[] = {0xFFFFFF, 0xC0C0C0, 0x808080, 0x404040, 0x000000, NO_COLOR};

ColorRef Mixed(ColorRef a, ColorRef b, int percent_of_b) {
    // Whole-number mixing: 200 and 100 at 25 percent give 175.
    const auto mix = [=](int x, int y) { return (x * (100 - percent_of_b) + y * percent_of_b) / 100; };
    return Color_FromRGB(mix(Color_Red(a), Color_Red(b)), mix(Color_Green(a), Color_Green(b)),
                         mix(Color_Blue(a), Color_Blue(b)));
}

std::map<int, ColorRef>& SysColors() {
    static std::map<int, ColorRef> colors;
    // Empty means not read yet, or cleared by Brush_SysColorChange.
    if (colors.empty()) {
        Ui_Initialize();
        const QPalette palette = QGuiApplication::palette();
        for (const SysColorRow& row : kSysColors)
            colors[row.index] = FromQt(palette.color(row.group, row.role));
        // On a dark desktop the edges move from the face towards the text. With a face of 40 and a
        // text of 240, highlight, shadow and frame become 60, 90 and 120.
        const ColorRef face = colors[COLOR_BTNFACE], text = colors[COLOR_BTNTEXT];
        if (IsDark(ToQt(face))) {  // darker lines than the face can't be seen there
            colors[COLOR_BTNHIGHLIGHT] = Mixed(face, text, 10);
            colors[COLOR_BTNSHADOW] = Mixed(face, text, 25);
            colors[COLOR_WINDOWFRAME] = Mixed(face, text, 40);
        }
    }
    return colors;
}

// Brushes that follow the desktop: by program colour, or by system colour below 0.
using LivingBrushes = std::map<int, std::unique_ptr<BrushHandle>>;
LivingBrushes& AllLivingBrushes() {
    static LivingBrushes brushes;
    return brushes;
}

// Its own inverse: 15 becomes -16, and -16 becomes 15 again. Index 0 becomes -1, so system colours
// never meet the ids from 0 up.
constexpr int SysColorKey(int index) { return -1 - index; }
ColorRef ColorOfKey(int key) { return key < 0 ? GetSysColor(SysColorKey(key)) : Color(key); }

BrushRef LivingBrush(int key) {
    // A new key yields a null pointer, filled on the next line. The handle has its own allocation,
    // so its address stays valid as the map grows.
    std::unique_ptr<BrushHandle>& brush = AllLivingBrushes()[key];
    if (!brush) brush = std::make_unique<BrushHandle>(BrushHandle{ColorOfKey(key), nullptr});
    return brush.get();
}

}  // namespace

// An index outside the table gives 0, which is black.
ColorRef GetSysColor(int index) {
    const auto found = SysColors().find(index);
    return found == SysColors().end() ? 0 : found->second;
}

ColorRef Color(int id) {
    // On the background of a field: amber reads on light ones only when it is dark.
    if (id == ColorPending)
        return IsDark(ToQt(GetSysColor(COLOR_WINDOW))) ? Color_FromRGB(255, 183, 77)
                                                       : Color_FromRGB(166, 84, 0);
    for (const ProgramColorRow& row : kProgramColors)
        if (row.id == id) return GetSysColor(row.sys_color);
    // Ids 0 to 5 are the stock colours, far below the program colours; anything else is black.
    return id >= WHITE_BRUSH && id <= NULL_BRUSH ? kStockColors[id] : 0;
}

BrushRef Brush(int id) { return LivingBrush(id); }

BrushRef Brush_FromSysColor(int index) { return LivingBrush(SysColorKey(index)); }

BrushRef Brush_Create(ColorRef color) {
    static std::map<ColorRef, std::unique_ptr<BrushHandle>> brushes;
    // Drops the unused top byte so that equal colours share a handle. NO_COLOR is told apart by
    // that byte and must escape the mask.
    if (color != NO_COLOR) color &= 0xFFFFFF;
    std::unique_ptr<BrushHandle>& brush = brushes[color];
    if (!brush) brush = std::make_unique<BrushHandle>(BrushHandle{color, nullptr});
    return brush.get();
}

// Keyed by address. The handle keeps the bitmap alive, so the address can't pass to another bitmap
// and find the wrong brush.
BrushRef Brush_CreatePattern(BitmapRef bitmap) {
    static std::map<Bitmap*, std::unique_ptr<BrushHandle>> brushes;
    std::unique_ptr<BrushHandle>& brush = brushes[bitmap.get()];
    if (!brush) brush = std::make_unique<BrushHandle>(BrushHandle{0, bitmap});
    return brush.get();
}

ColorRef Brush_GetColor(BrushRef brush) { return brush->color; }

// The colours must be cleared first, since ColorOfKey reads through them. Only the colour inside
// each handle changes, so a BrushRef held elsewhere stays valid and shows the new one.
void Brush_SysColorChange() {
    SysColors().clear();
    for (auto& [key, brush] : AllLivingBrushes()) brush->color = ColorOfKey(key);
}
