#pragma once
// What charts and reports draw with: where texts are measured, where the drawing goes, and whether it has
// colours.

#include "platform/ui/device.h"

struct ViewState;

// Put both devices back as they were at its end, also after an error.
class RenderContext {
  public:
    // brightness: of pictures, 0 normal
    RenderContext(Device measuring, Device drawing, bool use_color = true, int brightness = 0);
    // As the view draws right now. While it isn't drawing, what is drawn goes to its measuring device and is
    // lost.
    explicit RenderContext(const ViewState& view);
    RenderContext(const RenderContext&) = delete;
    RenderContext& operator=(const RenderContext&) = delete;

    const Device measuring;
    const Device drawing;
    const bool use_color;  // off: lines and texts are black, nothing is filled
    const int brightness;

  private:
    SavedDevice saved_measuring_;
    SavedDevice saved_drawing_;
};

void Gfx_SelectPen(const RenderContext& context, int style, int width, ColorRef color);
void Gfx_SelectBrush(const RenderContext& context, ColorRef color);
void Gfx_SelectFont(const RenderContext& context, Font font, ColorRef color);  // for measuring and drawing
void Gfx_FillRect(const RenderContext& context, const Rect& rect, ColorRef color);

// How a picture lies in its room. Without a side it is centred.
enum PictureFit {
    FitLeft = 2,
    FitRight = 4,
    FitTop = 8,
    FitBottom = 0x10,
    FitNotLarger = 0x40 /* than it is */
};
// As large as fits with the picture's proportions.
Rect Obj_FitRect(const Rect& room, Size picture, int fit);
