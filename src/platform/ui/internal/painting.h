#pragma once
// Between drawing tools and Qt's, for what Qt paints or shows itself: controls, menus, dialogs.

#include <QColor>
#include <QFont>
#include <QIcon>
#include <QImage>

#include "platform/ui/drawing/bitmap.h"

class QPainter;

inline QColor ToQt(ColorRef color) { return QColor(Color_Red(color), Color_Green(color), Color_Blue(color)); }
inline ColorRef FromQt(const QColor& color) {
    return Color_FromRGB(color.red(), color.green(), color.blue());
}
inline bool IsDark(const QColor& color) { return qGray(color.rgb()) < 128; }
inline QRect ToQt(const Rect& r) { return QRect(r.left, r.top, r.width(), r.height()); }
inline Rect FromQt(const QRect& r) { return {r.left(), r.top(), r.left() + r.width(), r.top() + r.height()}; }

// A device that draws through a painter which somebody else owns: in a control's paint event, for owner-drawn
// items and colour requests. Its pixels are the painter's as they are when it is made. A scripted user reads
// what is written with it in `window`, if there is one.
class PainterDevice {
  public:
    explicit PainterDevice(QPainter* painter, Window window = nullptr);
    ~PainterDevice();
    PainterDevice(const PainterDevice&) = delete;
    PainterDevice& operator=(const PainterDevice&) = delete;
    operator Device() const { return device_; }

  private:
    Device device_;
};

QFont Font_ToQt(Font font);  // for widgets; its lengths count as pixels
QImage Bitmap_ToImage(const Bitmap& bitmap, QSize size, qreal scale, BitmapState state = BitmapNormal);
QIcon Bitmap_ToIcon(const BitmapRef& bitmap);
