/*
 * Prepares a measuring and a drawing device for one render and passes pens, brushes, fonts and
 * fills on to them. Text sizes come from the measuring device and output goes to the drawing one,
 * so Gfx_SelectFont keeps both on the same font. The functions that only measure change the
 * measuring device's font alone, so text drawn after them needs its font selected again.
 */
#include "viewkit/drawing/gfx.h"

#include <algorithm>
#include <bit>
#include <string>

#include "viewkit/drawing/text_block.h"
#include "viewkit/view/view_state.h"

RenderContext::RenderContext(Device measuring_device, Device drawing_device, bool color,
                             int picture_brightness)
    : measuring(measuring_device),
      drawing(drawing_device),
      kind(static_cast<DeviceKind>(DC_Capabilities(drawing_device, TECHNOLOGY))),
      use_color(color),
      brightness(picture_brightness),
      saved_measuring_(measuring_device),
      saved_drawing_(drawing_device) {
    // Both devices were saved in the initialisers above, so this change is undone with the rest.
    // Texts then leave what lies behind them visible.
    DC_SetBkMode(drawing, TRANSPARENT);
}

RenderContext Gfx_BeginRender(Device measuring, Device drawing, bool use_color, int brightness) {
    return {measuring, drawing, use_color, brightness};
}

RenderContext Gfx_BeginRender(const ViewState& view) {
    const Device measuring = view.measuring.get();
    return Gfx_BeginRender(measuring, view.drawing ? view.drawing : measuring, view.use_color,
                           view.brightness);
}

void Gfx_SelectPen(const RenderContext& context, int style, int width, ColorRef color) {
    DC_SelectPen(context.drawing, Pen32_Create(style, width, context.use_color ? color : 0));
}

void Gfx_SelectBrush(const RenderContext& context, ColorRef color) {
    DC_SelectBrush(context.drawing, Brush_Create(color));
}

void Gfx_SelectFont(const RenderContext& context, Font font, ColorRef color) {
    DC32_SelectFont(context.measuring, font);
    if (context.drawing != context.measuring) DC32_SelectFont(context.drawing, font);
    Gfx_SetTextColor(context, color);
}

void Gfx_SetTextColor(const RenderContext& context, ColorRef color) {
    if (color != NO_COLOR) DC_SetTextColor(context.drawing, context.use_color ? color : 0);
}

TextMetrics Gfx_SelectMeasureFont(const RenderContext& context, Font font) {
    DC32_SelectFont(context.measuring, font);
    return DC_GetTextMetrics(context.measuring);
}

int Gfx_FillCharCount(const RenderContext& context, Font font, int width, char16_t character) {
    DC32_SelectFont(context.measuring, font);
    // One character's width is rounded, so a few more or fewer than that tells may fit.
    const int about = std::max(width, 0) / std::max(G32_GetCharWidth(context.measuring, character), 1);
    // For a width of 1000 and characters of 30, 33 is the estimate and 45 characters are tried;
    // the measured string decides.
    return static_cast<int>(
        TextBlock_FitChars(context, std::u16string(about + about / 3 + 1, character), width));
}

void Gfx_FillRect(const RenderContext& context, const Rect& rect, ColorRef color) {
    if (color != NO_COLOR && context.use_color) G32_FillRect(context.drawing, rect, Brush_Create(color));
}

Rect Obj_FitRect(const Rect& room, Size picture, int fit) {
    // A picture of 600 by 400 in a room of 3000 by 1000 gets the smaller scale, 2.5, and becomes
    // 1500 by 1000. With FitNotLarger it stays 600 by 400. A side without length leaves the scale
    // to the other one.
    const double across = picture.cx > 0 ? static_cast<double>(room.width()) / picture.cx : 1;
    const double down = picture.cy > 0 ? static_cast<double>(room.height()) / picture.cy : 1;
    double scale = std::min(across, down);
    if (fit & FitNotLarger) scale = std::min(scale, 1.0);
    const auto scaled = [&](int length, int space) {  // however thin, it can be seen
        return std::max(static_cast<int>(length * scale + 0.5), length > 0 && space > 0 ? 1 : 0);
    };
    const int width = scaled(picture.cx, room.width()), height = scaled(picture.cy, room.height());
    const int spare_x = room.width() - width, spare_y = room.height() - height;
    // Right wins over left, and bottom over top, when both are set.
    const int left = room.left + (fit & FitRight ? spare_x : fit & FitLeft ? 0 : spare_x / 2);
    const int top = room.top + (fit & FitBottom ? spare_y : fit & FitTop ? 0 : spare_y / 2);
    return {left, top, left + width, top + height};
}
