#pragma once
// What a window shows, kept as an image. WM_PAINT and everything drawn outside it go into the image; the
// widget's paint event only copies it to the screen. So a drawing stays without being asked for again, and
// inverting twice restores, on every desktop.

#include <QImage>
#include <QRegion>
#include <memory>

#include "platform/ui/drawing/device.h"

class QPainter;
struct SharedPainter;

class Surface {
  public:
    // In the widget's own pixels; `scale` physical pixels each. What was painted stays where it was. A
    // see-through surface begins transparent, so that the parent shows where nothing is drawn.
    void Resize(QSize size, qreal scale, bool see_through);
    QSize size() const { return size_; }

    // A see-through surface shows the parent there again.
    void Clear(const QRegion& region);

    // Moves the painted bits inside `rect` and answers what has to be painted again.
    QRegion Scroll(int dx, int dy, const QRect& rect);

    // For the paint event, with a painter on the widget.
    void CopyTo(QPainter& painter, const QRegion& region) const;

    const QImage& image() const { return image_; }
    qreal scale() const { return scale_; }

    // For devices: the one painter on the image while anybody draws.
    std::shared_ptr<SharedPainter> Painter();

  private:
    std::weak_ptr<SharedPainter> painter_;
    QImage image_;
    QSize size_;
    qreal scale_ = 1;
};

// --- Defined by the window layer
// -----------------------------------------------------------------------------

struct PendingPaint {
    QRegion region;  // of the client area, in its pixels
    bool erase = false;
};

Surface* Window_Surface(Window window);  // none for a window that Qt paints
// Hands out what has to be painted; the window then counts as painted.
PendingPaint Window_TakePaint(Window window);
// The surface changed there: shows it soon.
void Window_SurfaceChanged(Window window, const QRegion& region);
