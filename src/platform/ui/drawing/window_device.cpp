// Devices on windows and on other people's painters.

#include <QGuiApplication>
#include <QPaintEngine>
#include <QScreen>
#include <cmath>

#include "platform/ui/drawing/device.h"
#include "platform/ui/internal/device_handle.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/internal/surface.h"
#include "platform/ui/windows/message.h"

namespace {

Size SizeOfScreen() {
    const QScreen* screen = QGuiApplication::primaryScreen();
    return screen ? Size{screen->size().width(), screen->size().height()} : Size{1024, 768};
}

// A device without a window or surface keeps an empty target and takes the screen's size, so sizes
// can still be asked of it.
std::unique_ptr<DeviceHandle> DeviceOf(Window window) {
    auto device = std::make_unique<DeviceHandle>();
    Surface* surface = window ? Window_Surface(window) : nullptr;
    if (!surface) {  // only measures
        device->size = SizeOfScreen();
        return device;
    }
    device->size = {surface->size().width(), surface->size().height()};
    // Both axes get the same scale, which is why Close can divide by scale_x alone.
    device->placement.scale_x = device->placement.scale_y = surface->scale();
    device->target = surface->Painter();
    device->window = window;
    return device;
}

QRegion Scaled(const QRegion& region, double scale) {
    if (scale == 1) return region;
    QRegion scaled;
    for (const QRect& rect : region)
        scaled += QRectF(rect.x() * scale, rect.y() * scale, rect.width() * scale, rect.height() * scale)
                      .toAlignedRect();
    return scaled;
}

// Shows what was drawn.
void Close(Device device) {
    // The changed area is in device pixels and the window wants its own units, again rounded
    // outwards: at a scale of 2, 3 to 7 becomes 1.5 to 3.5 and then 1 to 4.
    if (device->window && !device->changed.isEmpty()) {
        const double scale = device->placement.scale_x;
        const QRectF& changed = device->changed;
        Window_SurfaceChanged(device->window,
                              QRectF(changed.topLeft() / scale, changed.size() / scale).toAlignedRect());
    }
    delete device;
}

}  // namespace

// The caller owns the device until DC32_Release, which also reports the changes to the window.
Device DC32_Get(Window window) { return DeviceOf(window).release(); }

void DC32_Release(Device device) {
    if (device) Close(device);
}

PaintDevice::PaintDevice(Window window) : window_(window) {
    const PendingPaint pending = Window_TakePaint(window);
    std::unique_ptr<DeviceHandle> device = DeviceOf(window);
    // The limits must stand before WM_ERASEBKGND goes out, since its handler gets this very
    // device. The unique_ptr keeps it until then, so an exception on the way frees it.
    device->limits = Scaled(pending.region, device->placement.scale_x);
    rect_ = FromQt(pending.region.boundingRect());
    if (pending.erase) Window_SendMessage(window, WM_ERASEBKGND, AsParam(device.get()));
    device_ = device.release();
}

PaintDevice::~PaintDevice() { Close(device_); }

PainterDevice::PainterDevice(QPainter* painter, Window window) : device_(new DeviceHandle) {
    device_->window = window;
    device_->size = SizeOfScreen();
    // The painter is only borrowed and has to outlive this object, whose destructor still calls
    // restore on it.
    device_->target = std::make_shared<SharedPainter>();
    device_->target->used = painter;
    const QPaintEngine::Type engine = painter->paintEngine()->type();
    device_->target->vector = engine == QPaintEngine::SVG || engine == QPaintEngine::Pdf;
    if (painter->hasClipping()) device_->limits = painter->clipRegion();
    painter->save();
}

PainterDevice::~PainterDevice() {
    device_->target->used->restore();
    // Deleted without Close: nothing is reported to the window, even if one was given.
    delete device_;
}
