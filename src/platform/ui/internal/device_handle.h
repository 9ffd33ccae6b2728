#pragma once
// The inside of a device. Three steps lead from logical units to the screen: the mapping (logical units to
// the device's pixels, set by callers), the placement (those pixels to the painter's, set when the device is
// made: the desktop's scale, or the place where a recorded picture is played), and the painter.

#include <QImage>
#include <QPainter>
#include <QRegion>
#include <cmath>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "platform/ui/drawing/device.h"

inline int Rounded(double value) { return static_cast<int>(std::lround(value)); }
inline QRect WholePixels(const QRectF& rect) {
    return QRect(QPoint(Rounded(rect.left()), Rounded(rect.top())),
                 QPoint(Rounded(rect.right()) - 1, Rounded(rect.bottom()) - 1));
}

// What SavedDevice keeps and a recorded picture notes beside each drawing.
struct DrawState {
    Mapping mapping;
    QPointF offset;              // logical units, added to every place that is drawn
    std::optional<QRectF> clip;  // the device's pixels
    Pen pen;
    BrushRef brush;
    Font font;
    ColorRef text_color = 0;
    ColorRef back_color = 0xFFFFFF;
    int back_mode = OPAQUE;
    int draw_mode = R2_COPYPEN;
    int align = TA_LEFT;
    int extra = 0;  // justification
    int breaks = 0;

    DrawState();
    bool operator==(const DrawState&) const = default;
};

// Straight along both axes: x * scale_x + dx.
struct Placement {
    double scale_x = 1;
    double scale_y = 1;
    double dx = 0;
    double dy = 0;

    QPointF map(double x, double y) const { return {x * scale_x + dx, y * scale_y + dy}; }
    QRectF map(const QRectF& r) const {
        return QRectF(map(r.left(), r.top()), map(r.right(), r.bottom())).normalized();
    }
    Placement after(const Placement& first) const {  // first, then this
        return {first.scale_x * scale_x, first.scale_y * scale_y, first.dx * scale_x + dx,
                first.dy * scale_y + dy};
    }
    bool operator==(const Placement&) const = default;
};

// A painter that several devices may draw with in turn: Qt allows one for each image.
struct SharedPainter {
    QPainter painter;
    QPainter* used = &painter;        // or somebody else's
    QImage* image = nullptr;          // when it paints on an image: inverting works on its pixels
    bool vector = false;              // paper: nothing is rounded to pixels
    class PdfPaper* pdf = nullptr;    // when it paints on one: texts go there by themselves
    DeviceHandle* current = nullptr;  // whose clipping is set
};

using RecordedCall = std::function<void(Device)>;

// The printer behind a device. See printer.cpp.
struct PrintJob {
    virtual ~PrintJob() = default;
};

struct DeviceHandle {
    int technology = TechnologyScreen;
    int pixels_per_inch_x = 96;
    int pixels_per_inch_y = 96;
    Size size;  // pixels
    Placement placement;
    std::optional<QRegion> limits;  // the painter's pixels: what may be painted, whatever callers clip

    DrawState state;
    Point position;  // of the pen
    std::vector<DrawState> saved;

    std::shared_ptr<SharedPainter> target;             // none: only measures
    Window window = nullptr;                           // told about what changed
    QRectF changed;                                    // the painter's pixels
    std::unique_ptr<std::vector<RecordedCall>> calls;  // of a recording device
    std::optional<DrawState> recorded;                 // the state that the last call was recorded with
    std::unique_ptr<PrintJob> print;

    DeviceHandle() = default;
    ~DeviceHandle();

    // Logical units to the painter's pixels.
    Placement logical() const;
    // The painter with this device's clipping, or null when there is nothing to paint on. Everything that it
    // draws lies within `bounds` (the painter's pixels).
    QPainter* Paint(const QRectF& bounds);
    bool vector() const { return target && target->vector; }
    // The painter's pixels in the thinnest line: one of the device's, on paper (which has too many) 1/300
    // inch.
    double ThinLine() const;
    void SetState(const DrawState& to);
};

// Notes the call when the device records, and then answers true: the caller has no more to do.
template <typename Call>
bool Record(Device device, Call call) {
    if (!device->calls) return false;
    if (device->recorded != device->state) {
        device->recorded = device->state;
        device->calls->push_back([state = device->state](Device d) { d->SetState(state); });
    }
    device->calls->push_back(std::move(call));
    return true;
}
