#pragma once
// Devices: what is drawn on (a window, a bitmap, a printer's page, a recorded picture) and measured with.
//
// Everything is drawn in logical units, through the device's mapping. DC_ functions set the device's state
// and write text; G32_ functions map and draw lines and shapes. All work on every kind of device, with the
// same result.

#include <span>
#include <string>
#include <string_view>

#include "platform/ui/drawing/color.h"
#include "platform/ui/drawing/font.h"
#include "platform/ui/drawing/geometry.h"

using Window = struct WindowHandle*;  // see window.h
using Device = struct DeviceHandle*;

// --- Getting a device -------------------------------------------------------------------------------------

// The client area of a window, outside its WM_PAINT too: what is drawn stays until the window is painted
// again. Without a window the screen: for measuring. Release it in the same handler; ScreenDevice does.
Device DC32_Get(Window window);
void DC32_Release(Device device);

class ScreenDevice {
  public:
    explicit ScreenDevice(Window window = nullptr) : device_(DC32_Get(window)) {}
    ~ScreenDevice() { DC32_Release(device_); }
    ScreenDevice(const ScreenDevice&) = delete;
    ScreenDevice& operator=(const ScreenDevice&) = delete;
    operator Device() const { return device_; }

  private:
    Device device_;
};

// Answers WM_PAINT: a device clipped to what has to be painted, and its rectangle in pixels. The window
// counts as painted when the scope ends, also by an error.
class PaintDevice {
  public:
    explicit PaintDevice(Window window);
    ~PaintDevice();
    PaintDevice(const PaintDevice&) = delete;
    PaintDevice& operator=(const PaintDevice&) = delete;
    operator Device() const { return device_; }
    const Rect& rect() const { return rect_; }

  private:
    Window window_;
    Device device_;
    Rect rect_;
};

// Keeps mapping, clipping, colours, pen, brush and font, and puts them back at its end.
class SavedDevice {
  public:
    explicit SavedDevice(Device device);
    ~SavedDevice();
    SavedDevice(const SavedDevice&) = delete;
    SavedDevice& operator=(const SavedDevice&) = delete;

  private:
    Device device_;
};

// --- What a device is -------------------------------------------------------------------------------------

enum DeviceTechnology { TechnologyScreen = 1 /* or bitmap */, TechnologyPrinter = 2, TechnologyPicture = 5 };
enum DeviceCapability {
    TECHNOLOGY = 2,
    HORZRES = 8,  // pixels across and down; of a printer the printable area
    VERTRES = 10,
    BITSPIXEL = 12,
    PLANES = 14,
    NUMCOLORS = 24,
    RASTERCAPS = 38,  // 1: copies pictures
    LOGPIXELSX = 88,  // pixels to the inch
    LOGPIXELSY = 90,
    SIZEPALETTE = 104,
};
int DC_Capabilities(Device device, int capability);
// The largest drawing that a device takes, in 1/100 inch.
Size G32_GetMax100thInches(Device device);

// --- Mapping ----------------------------------------------------------------------------------------------

// Logical units onto pixels, each direction by itself: the window rectangle lands on the viewport rectangle.
struct Mapping {
    Point window_origin;  // logical units
    Size window_extent{1, 1};
    Point viewport_origin;  // pixels
    Size viewport_extent{1, 1};
    bool operator==(const Mapping&) const = default;
};
Mapping DC_GetMapping(Device device);
void DC_SetMapping(Device device, const Mapping& mapping);

// From now on what is drawn or clipped lies that many logical units further right and down. The end of the
// enclosing SavedDevice ends that, too.
void G32_SetOffset(Device device, double x, double y);

int G32_DeviceWid(Device device, int width);  // pixels of a logical length
int G32_DeviceHgt(Device device, int height);
int G32_LogicalWid(Device device, int pixels);
int G32_LogicalHgt(Device device, int pixels);
Point G32_LPtoDP(Device device, Point point);
Rect G32_LPtoDP(Device device, const Rect& rect);
Point G32_DPtoLP(Device device, Point pixel);
Rect G32_DPtoLP(Device device, const Rect& pixels);

// --- Clipping ---------------------------------------------------------------------------------------------

void DC_IntersectClipRect(Device device, const Rect& rect);
Rect DC_GetClipBox(Device device);  // logical units

// --- Pens, brushes, colours, drawing mode -----------------------------------------------------------------

using Pen = const struct PenHandle*;
enum PenStyle { PS_SOLID = 0, PS_DASH = 1, PS_DOT = 2, PS_NULL = 5, PS_INSIDEFRAME = 6 };
// Width in logical units; 0 is one pixel on every device. Inside frame: the line lies within the rectangle.
// A new device has a black pen of one pixel, a white brush and the system font.
Pen Pen32_Create(int style, int width, ColorRef color);

Pen DC_SelectPen(Device device, Pen pen);  // -> the pen before
BrushRef DC_SelectBrush(Device device, BrushRef brush);
Font DC32_SelectFont(Device device, Font font);  // null: the default font

// A new device writes black on opaque white, as documents need it. Controls set the desktop's colours
// (color.h).
enum BackgroundMode { TRANSPARENT = 1, OPAQUE = 2 };
void DC_SetBkMode(Device device, int mode);
ColorRef DC_SetBkColor(Device device, ColorRef color);  // -> the colour before
ColorRef DC_SetTextColor(Device device, ColorRef color);
ColorRef DC_GetTextColor(Device device);

enum DrawMode { R2_NOTXORPEN = 10, R2_COPYPEN = 13 };
// With R2_NOTXORPEN a black line inverts what lies under it: drawn twice it is gone.
int DC_SetROP2(Device device, int mode);

// --- Lines and shapes -------------------------------------------------------------------------------------

void G32_MoveToEx(Device device, int x, int y);
void G32_LineTo(Device device, int x, int y);  // with the pen, from the last place
void G32_Polyline(Device device, std::span<const Point> points);
void G32_Polygon(Device device, std::span<const Point> points);  // pen and brush
void G32_Rectangle(Device device, const Rect& rect);             // pen and brush
void G32_Ellipse(Device device, const Rect& rect);               // pen and brush
void G32_FillRect(Device device, const Rect& rect, BrushRef brush);
void G32_FrameRect(Device device, const Rect& rect, BrushRef brush);  // an outline of one pixel
void G32_DrawFocusRect(Device device, const Rect& rect);              // drawn twice it is gone
void G32_DrawControlFrame(Device device, const Rect& rect);           // the sunken frame of a field
void G32_InvertRect(Device device, const Rect& rect);                 // twice restores

// --- Text -------------------------------------------------------------------------------------------------

struct TextMetrics {  // logical units
    int height = 0;   // ascent + descent
    int ascent = 0;
    int external_leading = 0;  // a line takes height + external_leading
    int average_width = 0;
    int max_width = 0;
    int overhang = 0;
    char16_t break_char = u' ';
    int pitch_and_family = 0;  // 2 vector, 4 scalable
};
TextMetrics DC_GetTextMetrics(Device device);
// What a line of the text takes: more than `height` where letters that the font lacks come from a higher one.
int G32_GetLineHeight(Device device, std::u16string_view text);
Size G32_GetTextExtentPoint(Device device, std::u16string_view text);
int G32_GetCharWidth(Device device, char16_t character);

enum TextAlign { TA_LEFT = 0, TA_RIGHT = 2, TA_CENTER = 6, TA_TOP = 0, TA_BOTTOM = 8 };
int DC_SetTextAlign(Device device, int align);  // -> the alignment before
// Spreads `extra` over the `breaks` break characters of the next texts; (0, 0) ends it. May be negative.
void DC_SetTextJustification(Device device, int extra, int breaks);

enum TextOutOption { ETO_OPAQUE = 2, ETO_CLIPPED = 4 };
// Writes at (x, y) by the alignment. ETO_OPAQUE fills the rectangle with the background colour, also for an
// empty text. `rect` may be null without options.
void DC_ExtTextOut(Device device, int x, int y, int options, const Rect* rect, std::u16string_view text);
// The same; a text wider than the rectangle ends in an ellipsis.
void DC_ExtTextOutClipWithEllipsis(Device device, int x, int y, int options, const Rect& rect,
                                   std::u16string_view text);

enum DrawTextFormat {
    DT_LEFT = 0,
    DT_CENTER = 1,
    DT_RIGHT = 2,
    DT_VCENTER = 4,  // with DT_SINGLELINE
    DT_BOTTOM = 8,   // with DT_SINGLELINE
    DT_WORDBREAK = 0x10,
    DT_SINGLELINE = 0x20,
    DT_NOCLIP = 0x100,
    DT_CALCRECT = 0x400,       // draws nothing: `rect` becomes the text's
    DT_NOPREFIX = 0x800,       // "&" is no mark
    DT_END_ELLIPSIS = 0x8000,  // also where lines have no room
};
int DrawText(Device device, std::u16string_view text, Rect& rect, int format);  // -> height of the text
