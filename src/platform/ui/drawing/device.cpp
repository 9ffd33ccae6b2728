/*
 * Keeps the drawing state of a device: its mapping, clip and tools. Coordinates pass through two
 * stages, from logical units to device pixels by the mapping and offset, then to the target by the
 * device's placement. Several devices may share one painter, so Paint installs a device's clip
 * only when the target's `current` names another device or none. Whatever changes a clip therefore
 * has to reset `current`. SavedDevice brackets temporary changes and brings back the whole state
 * at the end of its scope.
 */
#include "platform/ui/drawing/device.h"

#include <cmath>
#include <map>
#include <tuple>

#include "platform/ui/internal/brush_handle.h"
#include "platform/ui/internal/device_handle.h"
#include "platform/ui/internal/painting.h"

namespace {

constexpr int kTrueColors = 1 << 24;

// No clip means no limit, so the rectangle passes unchanged.
QRectF Touching(const std::optional<QRectF>& clip, const QRectF& rect) {
    return clip ? clip->intersected(rect) : rect;
}

// A window extent of 0 counts as 1 to avoid dividing by zero.
double Scale(int viewport, int window) { return static_cast<double>(viewport) / (window == 0 ? 1 : window); }

// The pixel is viewport origin + (logical + offset - window origin) * scale. With extents of 96 to
// 2400 the scale is 0.04, so 1200 lands on 48, or on 144 with an offset of 2400.
Placement PixelsOf(const DrawState& state) {
    const Mapping& m = state.mapping;
    const double x = Scale(m.viewport_extent.cx, m.window_extent.cx);
    const double y = Scale(m.viewport_extent.cy, m.window_extent.cy);
    return {x, y, m.viewport_origin.x + (state.offset.x() - m.window_origin.x) * x,
            m.viewport_origin.y + (state.offset.y() - m.window_origin.y) * y};
}

}  // namespace

DrawState::DrawState()
    : pen(Pen32_Create(PS_SOLID, 0, 0)), brush(Brush(WHITE_BRUSH)), font(Font32_Stock(SYSTEM_FONT)) {}

// A later device could get the same address; a stale `current` would make it paint with this one's
// clip.
DeviceHandle::~DeviceHandle() {
    if (target && target->current == this) target->current = nullptr;
}

Placement DeviceHandle::logical() const { return placement.after(PixelsOf(state)); }

// In target pixels. On vector output it is a 300th of an inch, such as 2 at 600 per inch;
// elsewhere whole pixels and at least 1, so a scale of 1.25 gives 1 and 1.5 gives 2.
double DeviceHandle::ThinLine() const {
    const double scale = std::abs(placement.scale_x);
    return vector() ? pixels_per_inch_x * scale / 300 : std::max(1.0, std::round(scale));
}

// Takes bounds in target pixels and returns null when there is no target or the bounds miss the
// limits, so callers must test the result. The test uses only the limits' bounding box; the clip
// region does the exact cutting.
QPainter* DeviceHandle::Paint(const QRectF& bounds) {
    if (!target) return nullptr;
    if (limits && !limits->boundingRect().intersects(bounds.toAlignedRect())) return nullptr;
    QPainter& painter = *target->used;
    if (target->current != this) {
        target->current = this;
        // The state's clip is in device pixels and still needs the placement, while the limits are
        // in target pixels already. Only a vector target without limits keeps fractions of a pixel
        // in its clip.
        const QRectF clip = state.clip ? placement.map(*state.clip) : QRectF();
        if (!limits && !state.clip)
            painter.setClipping(false);
        else if (!state.clip)
            painter.setClipRegion(*limits);
        else if (target->vector && !limits)
            painter.setClipRect(clip);
        else
            painter.setClipRegion(limits ? *limits & WholePixels(clip) : WholePixels(clip));
    }
    // Gathers what has been painted in a window, including calls that reuse the installed clip.
    if (window) changed |= bounds;
    return &painter;
}

void DeviceHandle::SetState(const DrawState& to) {
    // Compared before the state is overwritten. An unchanged clip leaves the painter's setup in
    // place, which keeps frequent saving and restoring cheap.
    if (target && to.clip != state.clip) target->current = nullptr;
    state = to;
}

// --- State
// --------------------------------------------------------------------------------------------------

SavedDevice::SavedDevice(Device device) : device_(device) { device_->saved.push_back(device_->state); }

// Guards must end in reverse order, as nested scopes do, for each takes the last entry. SetState
// reads that entry by reference, so it is removed only afterwards.
SavedDevice::~SavedDevice() {
    device_->SetState(device_->saved.back());
    device_->saved.pop_back();
}

int DC_Capabilities(Device device, int capability) {
    switch (capability) {
        case TECHNOLOGY: return device->technology;
        case HORZRES: return device->size.cx;
        case VERTRES: return device->size.cy;
        case BITSPIXEL: return 24;
        case PLANES: return 1;
        case NUMCOLORS: return kTrueColors;
        case RASTERCAPS: return 1;
        case LOGPIXELSX: return device->pixels_per_inch_x;
        case LOGPIXELSY: return device->pixels_per_inch_y;
        default: return 0;
    }
}

// 50,000 inches are 120 million units: sums of a few such lengths still fit 32 bits.
Size G32_GetMax100thInches(Device) { return {5'000'000, 5'000'000}; }

Mapping DC_GetMapping(Device device) { return device->state.mapping; }
void DC_SetMapping(Device device, const Mapping& mapping) { device->state.mapping = mapping; }

// Takes fractions of a unit and acts through PixelsOf; the whole-number conversions below use the
// mapping alone.
void G32_SetOffset(Device device, double x, double y) { device->state.offset = {x, y}; }

// Converts a length, so no origin takes part: 1200 units at 96 to 2400 are 48 pixels.
int G32_DeviceWid(Device device, int width) {
    const Mapping& m = device->state.mapping;
    return MulDiv(width, m.viewport_extent.cx, m.window_extent.cx);
}
int G32_DeviceHgt(Device device, int height) {
    const Mapping& m = device->state.mapping;
    return MulDiv(height, m.viewport_extent.cy, m.window_extent.cy);
}
// The way back: 2 pixels at 96 to 2400 are 50 units. A mapping with one negative extent gives a
// negative length.
int G32_LogicalWid(Device device, int pixels) {
    const Mapping& m = device->state.mapping;
    return MulDiv(pixels, m.window_extent.cx, m.viewport_extent.cx);
}
int G32_LogicalHgt(Device device, int pixels) {
    const Mapping& m = device->state.mapping;
    return MulDiv(pixels, m.window_extent.cy, m.viewport_extent.cy);
}
// The window origin is subtracted before scaling and the viewport origin added after it;
// G32_DPtoLP does the reverse.
Point G32_LPtoDP(Device device, Point point) {
    const Mapping& m = device->state.mapping;
    return {G32_DeviceWid(device, point.x - m.window_origin.x) + m.viewport_origin.x,
            G32_DeviceHgt(device, point.y - m.window_origin.y) + m.viewport_origin.y};
}
Point G32_DPtoLP(Device device, Point pixel) {
    const Mapping& m = device->state.mapping;
    return {G32_LogicalWid(device, pixel.x - m.viewport_origin.x) + m.window_origin.x,
            G32_LogicalHgt(device, pixel.y - m.viewport_origin.y) + m.window_origin.y};
}
// Corners are converted one by one and not sorted, so a mapping that flips an axis also swaps the
// edges.
Rect G32_LPtoDP(Device device, const Rect& rect) {
    const Point a = G32_LPtoDP(device, Point{rect.left, rect.top});
    const Point b = G32_LPtoDP(device, Point{rect.right, rect.bottom});
    return {a.x, a.y, b.x, b.y};
}
Rect G32_DPtoLP(Device device, const Rect& pixels) {
    const Point a = G32_DPtoLP(device, Point{pixels.left, pixels.top});
    const Point b = G32_DPtoLP(device, Point{pixels.right, pixels.bottom});
    return {a.x, a.y, b.x, b.y};
}

// --- Clipping
// -----------------------------------------------------------------------------------------------

namespace {

void SetClip(Device device, const std::optional<QRectF>& clip) {
    device->state.clip = clip;
    // Makes the next Paint install the new clip, even if this device painted last.
    if (device->target) device->target->current = nullptr;
}

}  // namespace

// The clip is stored in device pixels, so a later change of mapping or offset doesn't move it. It
// can only shrink here; restoring a saved state widens it again. Sorting the corners keeps the
// intersection valid under a flipped axis.
void DC_IntersectClipRect(Device device, const Rect& rect) {
    const Placement pixels = PixelsOf(device->state);
    const QRectF more =
        QRectF(pixels.map(rect.left, rect.top), pixels.map(rect.right, rect.bottom)).normalized();
    SetClip(device, Touching(device->state.clip, more));
}

Rect DC_GetClipBox(Device device) {
    QRectF box(0, 0, device->size.cx, device->size.cy);
    if (device->limits) {
        // The limits are in target pixels, so the placement is undone before they meet the clip.
        const QRectF limits = device->limits->boundingRect();
        const Placement& p = device->placement;
        box = QRectF((limits.left() - p.dx) / p.scale_x, (limits.top() - p.dy) / p.scale_y,
                     limits.width() / p.scale_x, limits.height() / p.scale_y);
    }
    box = Touching(device->state.clip, box);
    // Rounded outwards, so that partly covered pixels count as visible.
    return G32_DPtoLP(device, FromQt(box.toAlignedRect()));
}

// --- Tools
// --------------------------------------------------------------------------------------------------

Pen Pen32_Create(int style, int width, ColorRef color) {
    // Entries of a std::map never move, so the returned address stays good and equal descriptions
    // share one pen.
    static std::map<std::tuple<int, int, ColorRef>, PenHandle> pens;
    if (color == NO_COLOR) style = PS_NULL;
    return &pens.try_emplace({style, width, color}, PenHandle{style, width, color}).first->second;
}

// Like the other setters that return a value, it hands back the previous one, so a caller can
// restore it.
Pen DC_SelectPen(Device device, Pen pen) { return std::exchange(device->state.pen, pen); }
BrushRef DC_SelectBrush(Device device, BrushRef brush) { return std::exchange(device->state.brush, brush); }
Font DC32_SelectFont(Device device, Font font) {
    // A null font selects the default one, so the state doesn't take over the null.
    return std::exchange(device->state.font, font ? font : Font32_Stock(DEVICE_DEFAULT_FONT));
}
void DC_SetBkMode(Device device, int mode) { device->state.back_mode = mode; }
ColorRef DC_SetBkColor(Device device, ColorRef color) {
    return std::exchange(device->state.back_color, color);
}
ColorRef DC_SetTextColor(Device device, ColorRef color) {
    // NO_COLOR is stored as black, because texts are always written.
    return std::exchange(device->state.text_color, color == NO_COLOR ? 0 : color);
}
ColorRef DC_GetTextColor(Device device) { return device->state.text_color; }
int DC_SetROP2(Device device, int mode) { return std::exchange(device->state.draw_mode, mode); }
int DC_SetTextAlign(Device device, int align) { return std::exchange(device->state.align, align); }
void DC_SetTextJustification(Device device, int extra, int breaks) {
    device->state.extra = extra;
    device->state.breaks = breaks;
}
