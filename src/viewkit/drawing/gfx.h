#pragma once
// What charts and reports draw with: where texts are measured, where the drawing goes, and whether it has
// colours.

#include "platform/ui/drawing/device.h"

struct ViewState;

enum class DeviceKind { Display = 1, Printer = 2, Metafile = 5 };  // as TECHNOLOGY answers

// Made by Gfx_BeginRender. The end of its scope ends the render, also after an error: both devices are as
// they were.
class RenderContext {
  public:
    RenderContext(const RenderContext&) = delete;
    RenderContext& operator=(const RenderContext&) = delete;

    const Device measuring;
    const Device drawing;
    const DeviceKind kind;  // of the drawing device: what is selected shows only on a display
    const bool use_color;   // off: lines and texts are black, nothing is filled
    const int brightness;   // of pictures, 0 normal

  private:
    RenderContext(Device measuring, Device drawing, bool use_color, int brightness);
    friend RenderContext Gfx_BeginRender(Device, Device, bool, int);

    SavedDevice saved_measuring_;
    SavedDevice saved_drawing_;
};

RenderContext Gfx_BeginRender(Device measuring, Device drawing, bool use_color = true, int brightness = 0);
// As the view draws right now. While it isn't drawing, what is drawn goes to its measuring device and is
// lost.
RenderContext Gfx_BeginRender(const ViewState& view);

void Gfx_SelectPen(const RenderContext& context, int style, int width, ColorRef color);
void Gfx_SelectBrush(const RenderContext& context, ColorRef color);
void Gfx_SelectFont(const RenderContext& context, Font font, ColorRef color);  // for measuring and drawing
void Gfx_SetTextColor(const RenderContext& context, ColorRef color);           // NO_COLOR leaves it as it is
TextMetrics Gfx_SelectMeasureFont(const RenderContext& context, Font font);    // for measuring alone
// How many of the character fill the width, as the dots before a page number do.
int Gfx_FillCharCount(const RenderContext& context, Font font, int width, char16_t character);
void Gfx_FillRect(const RenderContext& context, const Rect& rect, ColorRef color);

// How a picture lies in its room. Without a side it is centred.
enum PictureFit {
    FitLeft = 2,
    FitRight = 4,
    FitTop = 8,
    FitBottom = 0x10,
    FitNotLarger = 0x40,  // than it is
    FitInPixels = 0x200,  // the room is in pixels of the screen, not in a view's units
};
// As large as fits with the picture's proportions.
Rect Obj_FitRect(const Rect& room, Size picture, int fit);
