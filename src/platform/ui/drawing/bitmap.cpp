/*
 * Loads, creates and paints bitmaps that hold either pixels or an SVG drawing. Painting ends in
 * Bitmap_PaintPart, which asks LookOf for an image: stored pixels come back in their own size,
 * while a drawing is rendered in the size wanted and kept by size, state and ink. A BitmapDevice
 * first turns a drawing into pixels for good, then paints on them with a painter that all devices
 * on the same bitmap share.
 */
#include "platform/ui/drawing/bitmap.h"

#include <QFile>
#include <QGuiApplication>
#include <QSvgRenderer>
#include <cmath>
#include <map>
#include <tuple>

#include "platform/base/errors/error.h"
#include "platform/base/resources/resource_file.h"
#include "platform/ui/internal/device_handle.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/internal/scripted_user.h"
#include "platform/ui/windows/application.h"

// Either pixels, or a drawing whose "currentColor" is the desktop's colour of button texts.
struct Bitmap {
    std::string name;  // none: drawn by the program
    Size size;
    QImage pixels;  // more of them than `size` says on a finer screen
    QByteArray drawing;
    // The devices own the painter and the bitmap only finds it again, so painting ends with the
    // last device.
    std::weak_ptr<SharedPainter> painter;

    // What the drawing looked like in the last sizes asked for.
    using Look = std::tuple<int, int, int, ColorRef>;
    // Mutable, like the renderer, because painting takes a const Bitmap. The ink is part of the
    // key, so a changed desktop colour never finds an old picture.
    mutable std::map<Look, QImage> looks;
    mutable std::unique_ptr<QSvgRenderer> renderer;
    mutable ColorRef renderer_ink = NO_COLOR;

    QSvgRenderer& Renderer(ColorRef ink) const {
        if (!renderer || renderer_ink != ink) {
            // A copy, since replace works in place and the drawing must keep its "currentColor"
            // for the next ink.
            QByteArray inked = drawing;
            renderer =
                std::make_unique<QSvgRenderer>(inked.replace("currentColor", ToQt(ink).name().toLatin1()));
            renderer_ink = ink;
        }
        return *renderer;
    }
};

namespace {

QSize PixelsOf(Size size) { return QSize(size.cx, size.cy) * qGuiApp->devicePixelRatio(); }

// Works on 32-bit premultiplied pixels: colour and alpha shrink together, so no colour exceeds its
// alpha. Opaque white becomes 102 with alpha 102. The image is taken by value and detaches on
// scanLine, so the caller's pixels stay as they were.
QImage Pale(QImage image) {
    for (int y = 0; y < image.height(); ++y) {
        QRgb* const line = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            const int grey = qGray(line[x]) * 2 / 5;
            line[x] = qRgba(grey, grey, grey, qAlpha(line[x]) * 2 / 5);
        }
    }
    return image;
}

// The whole bitmap in the given pixels.
QImage LookOf(const Bitmap& bitmap, QSize pixels, BitmapState state) {
    const bool drawn = !bitmap.drawing.isEmpty();
    // Pixels ignore the size asked for; the callers scale them.
    if (!drawn && state == BitmapNormal) return bitmap.pixels;
    if (!drawn) return Pale(bitmap.pixels);
    const ColorRef ink = Color(ColorButtonText);
    // This inserts an empty image if there is none yet, and a null look therefore means that it
    // must be rendered.
    QImage& look = bitmap.looks[{pixels.width(), pixels.height(), state, ink}];
    if (look.isNull()) {
        // Clearing leaves the reference `look` dangling, so the function starts again; the map
        // then holds one entry and the second call goes through.
        if (bitmap.looks.size() > 16) {  // after many sizes or a change between light and dark
            bitmap.looks.clear();
            return LookOf(bitmap, pixels, state);
        }
        QImage image(pixels, QImage::Format_ARGB32_Premultiplied);
        image.fill(Qt::transparent);
        QPainter painter(&image);
        bitmap.Renderer(ink).render(&painter, QRectF(QPointF(), QSizeF(pixels)));
        painter.end();
        look = state == BitmapDisabled ? Pale(image) : image;
    }
    return look;
}

}  // namespace

BitmapRef Bitmap_Load(std::string_view name) {
    Ui_Initialize();
    const QString path = QString::fromStdString(Resource_Folder() + "bitmaps/" + std::string(name));
    auto bitmap = std::make_shared<Bitmap>();
    bitmap->name = name;
    // A drawing is preferred to a PNG of the same name. An empty name skips the search for a
    // drawing.
    if (QFile file(path + ".svg"); !name.empty() && file.open(QIODevice::ReadOnly)) {
        bitmap->drawing = file.readAll();
        const QSize size = QSvgRenderer(bitmap->drawing).defaultSize();
        bitmap->size = {size.width(), size.height()};
    } else {
        bitmap->pixels = QImage(path + ".png").convertToFormat(QImage::Format_ARGB32_Premultiplied);
        bitmap->size = {bitmap->pixels.width(), bitmap->pixels.height()};
    }
    // A missing or unreadable picture has no positive size, whichever branch it came from.
    if (bitmap->size.cx <= 0 || bitmap->size.cy <= 0) Error(ErrorNoControl);
    return bitmap;
}

BitmapRef Bitmap_Create(int width, int height) {
    Ui_Initialize();
    auto bitmap = std::make_shared<Bitmap>();
    // At least one pixel each way, as BitmapDevice divides by the size.
    bitmap->size = {std::max(width, 1), std::max(height, 1)};
    bitmap->pixels = QImage(PixelsOf(bitmap->size), QImage::Format_ARGB32_Premultiplied);
    bitmap->pixels.fill(Qt::transparent);
    return bitmap;
}

Size Bitmap_Size(const Bitmap& bitmap) { return bitmap.size; }

BitmapDevice::BitmapDevice(BitmapRef bitmap) : bitmap_(std::move(bitmap)), device_(new DeviceHandle) {
    // The pixels must be made before the drawing is cleared, because LookOf tells the two kinds
    // apart by it. The ink of this moment stays in them.
    if (!bitmap_->drawing.isEmpty()) {  // from now on it is pixels
        bitmap_->pixels = LookOf(*bitmap_, PixelsOf(bitmap_->size), BitmapNormal);
        bitmap_->drawing.clear();
    }
    device_->size = bitmap_->size;
    // Callers draw in units of the bitmap's size: 16 units on 32 pixels give a scale of 2.
    device_->placement.scale_x = static_cast<double>(bitmap_->pixels.width()) / bitmap_->size.cx;
    device_->placement.scale_y = static_cast<double>(bitmap_->pixels.height()) / bitmap_->size.cy;
    // An image can have only one active painter, so a second device joins the first one's.
    device_->target = bitmap_->painter.lock();
    if (!device_->target) {
        device_->target = std::make_shared<SharedPainter>();
        device_->target->image = &bitmap_->pixels;
        device_->target->painter.begin(&bitmap_->pixels);
        bitmap_->painter = device_->target;
    }
}

// The device goes before bitmap_ is released, so the painter never outlives the image it points
// to.
BitmapDevice::~BitmapDevice() { delete device_; }

void Bitmap_Paint(Device device, const Rect& rect, const Bitmap& bitmap, BitmapState state) {
    Bitmap_PaintPart(device, rect, bitmap, {0, 0, bitmap.size.cx, bitmap.size.cy}, state);
}

void Bitmap_PaintPart(Device device, const Rect& rect, const Bitmap& bitmap, const Rect& part,
                      BitmapState state) {
    if (device->calls) {
        // The unique_ptr inside rules out copying the struct whole. The painter and the kept looks
        // are left out; a drawing is rendered anew on replay.
        const auto kept = std::make_shared<Bitmap>();  // the caller may draw on its own again
        kept->name = bitmap.name;
        kept->size = bitmap.size;
        kept->pixels = bitmap.pixels;
        kept->drawing = bitmap.drawing;
        Record(device, [=](Device d) { Bitmap_PaintPart(d, rect, *kept, part, state); });
        return;
    }
    // Also protects the divisions by the part's width and height below.
    if (part.empty()) return;
    const Placement place = device->logical();
    QRectF target = place.map(QRectF(QPointF(rect.left, rect.top), QPointF(rect.right, rect.bottom)));
    // Width and height are rounded by themselves, not the right and bottom edges: 16.4 wide at
    // 10.4 becomes 16 at 10, where rounding the edges would give 17.
    if (!device->vector())  // the same size at every place
        target = QRectF(Rounded(target.left()), Rounded(target.top()), Rounded(target.width()),
                        Rounded(target.height()));
    QPainter* painter = device->Paint(target);
    if (!painter || target.isEmpty()) return;
    const bool whole = part == Rect{0, 0, bitmap.size.cx, bitmap.size.cy};
    // Reports 0 for the whole bitmap, else the cell counted from 1: left 32 in cells of 16 is cell
    // 3.
    if (device->window && !bitmap.name.empty())
        Ui_ScriptedUser().OnPictureDrawn(device->window, target, bitmap.name,
                                         whole ? 0 : part.left / part.width() + 1);
    // Vector output gets the drawing itself, with black ink instead of the desktop's colour.
    if (device->vector() && whole && state == BitmapNormal && !bitmap.drawing.isEmpty())
        return bitmap.Renderer(0).render(painter, target);
    // A drawing is made in the size it is shown in.
    const double across = target.width() / part.width(), down = target.height() / part.height();
    // The whole strip is scaled so that the part fits its target: a 64 by 16 strip whose 16 wide
    // cell is shown 32 by 32 is rendered at 128 by 32.
    const QImage look = LookOf(
        bitmap,
        QSize(std::max(1, Rounded(bitmap.size.cx * across)), std::max(1, Rounded(bitmap.size.cy * down))),
        state);
    // Converts the part into pixels of the look, which for stored pixels may have any relation to
    // the target.
    const double x = static_cast<double>(look.width()) / bitmap.size.cx,
                 y = static_cast<double>(look.height()) / bitmap.size.cy;
    painter->setRenderHint(QPainter::SmoothPixmapTransform);
    painter->drawImage(target, look,
                       QRectF(part.left * x, part.top * y, part.width() * x, part.height() * y));
}

void Bitmap_Tile(Device device, const Rect& rect, const Bitmap& bitmap) {
    SavedDevice saved(device);
    DC_IntersectClipRect(device, rect);
    // One bitmap pixel covers one device pixel. The minimum of 1 keeps the loops advancing; tiles
    // that stick out are cut by the clip.
    const int width = std::max(1, G32_LogicalWid(device, bitmap.size.cx)),
              height = std::max(1, G32_LogicalHgt(device, bitmap.size.cy));
    for (int y = rect.top; y < rect.bottom; y += height)
        for (int x = rect.left; x < rect.right; x += width)
            Bitmap_Paint(device, {x, y, x + width, y + height}, bitmap);
}

QImage Bitmap_ToImage(const Bitmap& bitmap, QSize size, qreal scale, BitmapState state) {
    if (size.isEmpty()) size = QSize(bitmap.size.cx, bitmap.size.cy);
    QImage image = LookOf(bitmap, size * scale, state);
    // Drawings already arrive in this size; stored pixels may not.
    if (image.size() != size * scale)
        image = image.scaled(size * scale, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    image.setDevicePixelRatio(scale);
    return image;
}

QIcon Bitmap_ToIcon(const BitmapRef& bitmap) {
    QIcon icon;
    // One picture for ordinary screens and one for those with double density.
    for (const int factor : {1, 2}) {
        icon.addPixmap(QPixmap::fromImage(Bitmap_ToImage(*bitmap, {}, factor)), QIcon::Normal);
        icon.addPixmap(QPixmap::fromImage(Bitmap_ToImage(*bitmap, {}, factor, BitmapDisabled)),
                       QIcon::Disabled);
    }
    return icon;
}
