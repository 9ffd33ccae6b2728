/*
 * Holds a surface's content in an image of physical pixels, while callers give sizes, rects and
 * distances in logical units that are multiplied by scale_. One painter on that image is shared by
 * its current holders, and resizing moves it to the new image. Clearing and scrolling bypass the
 * painter and change the four-byte pixels in place.
 */
#include "platform/ui/internal/surface.h"

#include <QPainter>
#include <cmath>
#include <cstring>

#include "platform/ui/internal/device_handle.h"

namespace {

QImage NewImage(QSize size, qreal scale, bool see_through) {
    // Rounded up, so that a partly covered last pixel exists: 101 units at 1.25 make 126.25, hence
    // 127. The minimum of one keeps the image valid for an empty size.
    const QSize pixels(std::max(1, static_cast<int>(std::ceil(size.width() * scale))),
                       std::max(1, static_cast<int>(std::ceil(size.height() * scale))));
    QImage image(pixels, see_through ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
    image.fill(see_through ? Qt::transparent : Qt::white);
    return image;
}

}  // namespace

std::shared_ptr<SharedPainter> Surface::Painter() {
    std::shared_ptr<SharedPainter> painter = painter_.lock();
    if (!painter) {
        painter = std::make_shared<SharedPainter>();
        painter->image = &image_;
        painter->painter.begin(&image_);
        painter_ = painter;
    }
    return painter;
}

void Surface::Resize(QSize size, qreal scale, bool see_through) {
    if (size == size_ && scale == scale_ && !image_.isNull()) return;
    QImage image = NewImage(size, scale, see_through);
    const std::shared_ptr<SharedPainter> open = painter_.lock();  // somebody holds a device meanwhile
    // The painter must let go of the old image before that is replaced; it begins again on image_
    // below, with its state reset.
    if (open) open->painter.end();
    if (!image_.isNull() && scale == scale_) {
        QPainter painter(&image);
        // Replaces the fill, alpha included, instead of blending with it.
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.drawImage(0, 0, image_);
    }
    image_ = std::move(image);
    size_ = size;
    scale_ = scale;
    if (open) {
        open->painter.begin(&image_);
        open->current = nullptr;
    }
}

void Surface::Clear(const QRegion& region) {
    if (!image_.hasAlphaChannel()) return;
    const std::ptrdiff_t pitch = image_.bytesPerLine();
    uchar* const bits = const_cast<uchar*>(image_.constBits());
    for (const QRect& rect : region) {
        // Rounded outwards: at scale 1.5 a unit at 1 spans 1.5 to 3 and clears pixels 1 and 2. The
        // intersection keeps memset inside the image.
        const QRect pixels =
            QRectF(rect.x() * scale_, rect.y() * scale_, rect.width() * scale_, rect.height() * scale_)
                .toAlignedRect() &
            image_.rect();
        for (int row = pixels.top(); row <= pixels.bottom(); ++row)
            std::memset(bits + row * pitch + pixels.left() * 4, 0,
                        static_cast<std::size_t>(pixels.width()) * 4);
    }
}

QRegion Surface::Scroll(int dx, int dy, const QRect& rect) {
    const QRect area = rect & QRect(QPoint(), size_);
    const double x = dx * scale_, y = dy * scale_;
    QRect kept = area & area.translated(dx, dy);
    if (scale_ != std::floor(scale_)) kept.adjust(1, 1, -1, -1);  // its edges may cut through physical pixels
    // Only whole physical pixels can be moved: at 1.5 a shift by 2 is 3 pixels, but one by 1 is
    // 1.5, so nothing moves and all of area is returned.
    if (kept.isEmpty() || x != std::floor(x) || y != std::floor(y)) return area;
    const QRect to(QPoint(static_cast<int>(std::ceil(kept.left() * scale_)),
                          static_cast<int>(std::ceil(kept.top() * scale_))),
                   QPoint(static_cast<int>((kept.right() + 1) * scale_) - 1,
                          static_cast<int>((kept.bottom() + 1) * scale_) - 1));
    const QPoint by(static_cast<int>(x), static_cast<int>(y));
    const std::ptrdiff_t pitch = image_.bytesPerLine();
    uchar* const bits = const_cast<uchar*>(image_.constBits());
    const std::size_t count = static_cast<std::size_t>(to.width()) * 4;
    for (int row = 0; row < to.height(); ++row) {
        // Never over rows still to be moved.
        const int target = by.y() > 0 ? to.bottom() - row : to.top() + row;
        std::memmove(bits + target * pitch + to.left() * 4,
                     bits + (target - by.y()) * pitch + (to.left() - by.x()) * 4, count);
    }
    // What the move didn't fill: an area 100 wide shifted right by 10 at scale 1 leaves columns 0
    // to 9.
    return QRegion(area) - kept;
}

void Surface::CopyTo(QPainter& painter, const QRegion& region) const {
    for (const QRect& rect : region)
        painter.drawImage(
            QRectF(rect), image_,
            QRectF(rect.x() * scale_, rect.y() * scale_, rect.width() * scale_, rect.height() * scale_));
}
