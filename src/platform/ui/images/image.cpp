/*
 * Makes, examines, changes and paints images whose pixels are shared and never altered. A change
 * works on a new QImage and hands it to Image_FromQt, which turns a null image into none and drops
 * its texts. Most changes get there through Changed, which carries over whether the picture is
 * line art and whether it was cut off. For painting, Image_PixelsFor tells how many pixels are
 * worth having, and Image_Paint maps the rectangle to the device and stretches the picture into
 * it.
 */
#include "platform/ui/images/image.h"

#include <QColorSpace>
#include <QTransform>
#include <array>

#include "platform/ui/internal/device_handle.h"
#include "platform/ui/internal/image_pixels.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/windows/application.h"

namespace {

constexpr int kPaperPixelsPerInch = 300;

// Qt would write a file's texts into each PDF, picture file and clipboard that the image comes to, and they
// may tell more than it shows. An image can't drop them, but another one can show the same pixels.
QImage WithoutTexts(QImage image) {
    if (image.textKeys().isEmpty()) return image;
    const auto let_go = [](void* shown) { delete static_cast<QImage*>(shown); };
    auto* shown = new QImage(std::move(image));
    // This image borrows the pixels of `shown` without copying them. Qt calls let_go when the last
    // image that uses them is gone, so `shown` must live on the heap and not be deleted here.
    QImage bare(shown->constBits(), shown->width(), shown->height(), shown->bytesPerLine(), shown->format(),
                let_go, shown);
    // An image made from bare pixels knows only size and format. Without the colour table, one
    // with indexed pixels would lose its colours.
    bare.setColorTable(shown->colorTable());
    bare.setColorSpace(shown->colorSpace());
    bare.setDotsPerMeterX(shown->dotsPerMeterX());
    bare.setDotsPerMeterY(shown->dotsPerMeterY());
    return bare;
}

PicImage Changed(const PicImage& before, QImage after) {
    return Image_FromQt(std::move(after), before && before.pixels->line_art, Image_IsCutOff(before));
}

QImage LeftForRight(const QImage& image) {
#if QT_VERSION >= QT_VERSION_CHECK(6, 9, 0)
    return image.flipped(Qt::Horizontal);
#else
    return image.mirrored(true, false);
#endif
}

// Before it scales a picture, Qt makes 4 or 8 bytes of each pixel: of a huge one some gigabytes. Strip by
// strip it takes next to nothing.
QImage MadeSmaller(const QImage& image, int times) {
    constexpr int strip = 8;
    QImage smaller(image.width() / times, image.height() / times,
                   image.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
    // The last strip takes the rows that the division left over. With 10007 rows and times 4,
    // `smaller` has 2501: strips of 8 rows come from 32 each, and the last, 2496 to 2500, from the
    // 23 rows that begin at 9984.
    for (int row = 0; row < smaller.height(); row += strip) {
        const int end = std::min(row + strip, smaller.height()), top = row * times,
                  bottom = end == smaller.height() ? image.height() : end * times;
        const QImage part =
            image.copy(0, top, image.width(), bottom - top)
                .convertToFormat(smaller.format())
                .scaled(smaller.width(), end - row, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
        if (part.isNull()) return {};
        // Both images have the same width and format, so their lines are equally long and can be
        // copied whole.
        for (int y = row; y < end; ++y)
            std::copy_n(part.constScanLine(y - row), part.bytesPerLine(), smaller.scanLine(y));
    }
    return smaller;
}

}  // namespace

PicImage Image_FromQt(QImage image, bool line_art, bool cut_off) {
    if (image.isNull()) return {};
    // Read before the image is moved away. One bit for each pixel makes it line art, whatever the
    // caller says.
    line_art = line_art || image.depth() == 1;
    return {
        std::make_shared<const ImagePixels>(ImagePixels{WithoutTexts(std::move(image)), line_art, cut_off})};
}

Size PicImage_GetSize(const PicImage& image) { return {ToQt(image).width(), ToQt(image).height()}; }
std::size_t Image_MemorySize(const PicImage& image) {
    return static_cast<std::size_t>(ToQt(image).sizeInBytes());
}
ColorRef Image_GetPixel(const PicImage& image, Point at) {
    return FromQt(ToQt(image).pixelColor(at.x, at.y));
}

bool Image_IsWhite(const PicImage& image) {
    // In this format the alpha byte is 255, as in qRgb, so whole pixels can be compared.
    const QImage look = ToQt(image).convertToFormat(QImage::Format_RGB32);
    for (int y = 0; y < look.height(); ++y) {
        const auto* const line = reinterpret_cast<const QRgb*>(look.constScanLine(y));
        if (!std::all_of(line, line + look.width(), [](QRgb c) { return c == qRgb(255, 255, 255); }))
            return false;
    }
    return true;
}

bool Image_IsCutOff(const PicImage& decoded) { return decoded && decoded.pixels->cut_off; }

bool Image_IsTransparent(const PicImage& image) {
    if (!ToQt(image).hasAlphaChannel()) return false;
    const QImage alpha = ToQt(image).convertToFormat(QImage::Format_Alpha8);
    for (int y = 0; y < alpha.height(); ++y) {
        // One byte for each pixel, and only width() of them: Qt fills lines up to a multiple of 4
        // bytes, and the filling says nothing about the picture.
        const std::string_view line(reinterpret_cast<const char*>(alpha.constScanLine(y)),
                                    static_cast<std::size_t>(alpha.width()));
        if (line.find_first_not_of('\xFF') != std::string_view::npos) return true;
    }
    return false;
}

PicImage Image_Draw(Size size, const std::function<void(Device)>& draw) {
    Ui_Initialize();
    QImage image(size.cx, size.cy, QImage::Format_RGB32);
    if (image.isNull()) return {};
    image.fill(Qt::white);
    {
        // The painter has to end before the image is handed on, hence the inner block. The
        // PainterDevice goes even earlier, at the end of its statement, and restores the painter
        // while that still exists.
        QPainter painter(&image);
        draw(PainterDevice(&painter));
    }
    return Image_FromQt(std::move(image));
}

PicImage Image_Scale(const PicImage& image, Size size) {
    if (!image || size == PicImage_GetSize(image)) return image;
    constexpr std::int64_t huge = 50'000'000;
    constexpr int most_times = 16;  // a strip of a thumbnail would be half the picture
    const Size before = PicImage_GetSize(image);
    // Half of the smaller ratio, so that the first step leaves at least twice the wanted size for
    // the smooth second one. From 12000 x 8000 to 300 x 200 the ratios are 40, limited to 32, and
    // times is 16: the strips give 750 x 500. In the second call times is 1, and Qt does the rest.
    const int times =
        std::min({before.cx / std::max(size.cx, 1), before.cy / std::max(size.cy, 1), 2 * most_times}) / 2;
    // Multiplied in 64 bits, as the product of two sides may not fit an int.
    if (times > 1 && std::int64_t{before.cx} * before.cy > huge)
        return Image_Scale(Changed(image, MadeSmaller(ToQt(image), times)), size);
    // Qt doesn't smooth two colours: a scanned page would lose parts of its letters.
    const QImage pixels =
        ToQt(image).depth() == 1 ? ToQt(image).convertToFormat(QImage::Format_RGB32) : ToQt(image);
    return Changed(image, pixels.scaled(std::max(size.cx, 1), std::max(size.cy, 1), Qt::IgnoreAspectRatio,
                                        Qt::SmoothTransformation));
}

PicImage Image_Crop(const PicImage& image, const Rect& part) {
    // The part may reach beyond the picture: only what lies inside counts, and none is returned if
    // nothing does. The whole picture comes back as it is, with shared pixels.
    const QRect inside = ToQt(part) & ToQt(image).rect();
    if (inside.isEmpty()) return {};
    return inside == ToQt(image).rect() ? image : Changed(image, ToQt(image).copy(inside));
}

PicImage Image_Orient(const PicImage& image, bool mirrored, int quarter_turns) {
    if (!mirrored && quarter_turns == 0) return image;
    // Mirroring has to come first: after a quarter turn it would flip the other axis of the
    // picture.
    const QImage turned = mirrored ? LeftForRight(ToQt(image)) : ToQt(image);
    return Changed(image, turned.transformed(QTransform().rotate(90 * quarter_turns)));
}

PicImage Image_ToTwoColors(const PicImage& image, int threshold) {
    const QImage grey = ToQt(image).convertToFormat(QImage::Format_Grayscale8);
    QImage two(grey.size(), QImage::Format_Mono);
    if (two.isNull()) return {};
    two.setColorTable({qRgb(0, 0, 0), qRgb(255, 255, 255)});
    // Index 0 is black, so the page starts black and the loop only sets the white bits.
    two.fill(0);
    for (int y = 0; y < grey.height(); ++y) {
        const uchar* const from = grey.constScanLine(y);
        uchar* const to = two.scanLine(y);
        // The first pixel of a byte is its highest bit: x = 10 is byte 1 and the bit 0x80 >> 2, or
        // 0x20.
        for (int x = 0, width = grey.width(); x < width; ++x)
            if (from[x] >= threshold) to[x / 8] |= static_cast<uchar>(0x80 >> x % 8);
    }
    return Image_FromQt(std::move(two));
}

PicImage Image_Tone(const PicImage& image, const ImageTone& tone) {
    if (!image || tone == ImageTone{}) return image;
    std::array<int, 256> toned;
    // Contrast stretches the distance from 128, then brightness shifts the result. With contrast
    // 100, 200 becomes 128 + 72 * 1.5 = 236. With contrast 200, 255 would become 382 and is held
    // at 255.
    for (int value = 0; value < 256; ++value)
        toned[value] = std::clamp(
            Rounded(128 + (value - 128) * (1 + tone.contrast / 200.0) + 127 * tone.brightness / 200.0), 0,
            255);
    // Not premultiplied: there the colours are already multiplied by alpha, and the table would
    // tone half-transparent pixels wrongly.
    QImage pixels = ToQt(image).convertToFormat(ToQt(image).hasAlphaChannel() ? QImage::Format_ARGB32
                                                                              : QImage::Format_RGB32);
    for (int y = 0; y < pixels.height(); ++y) {
        // The conversion may still share its pixels with the source. scanLine makes a copy of them
        // before the first write, and answers null if there is no memory for it.
        QRgb* const line = reinterpret_cast<QRgb*>(pixels.scanLine(y));
        if (!line) return {};
        for (QRgb& pixel : std::span(line, static_cast<std::size_t>(pixels.width()))) {
            pixel = qRgba(toned[qRed(pixel)], toned[qGreen(pixel)], toned[qBlue(pixel)], qAlpha(pixel));
            if (tone.grey) pixel = qRgba(qGray(pixel), qGray(pixel), qGray(pixel), qAlpha(pixel));
        }
    }
    return Changed(image, std::move(pixels));
}

// For paper, device units are converted by its resolution: 1200 of them at 600 to the inch are 2
// inches, so 600 pixels. The sizes are made positive, since an axis may run backwards. On the
// screen the mapped rectangle is the answer already.
Size Image_PixelsFor(Device device, const Rect& rect) {
    if (device->technology != TechnologyScreen)
        return {MulDiv(std::abs(G32_DeviceWid(device, rect.width())), kPaperPixelsPerInch,
                       device->pixels_per_inch_x),
                MulDiv(std::abs(G32_DeviceHgt(device, rect.height())), kPaperPixelsPerInch,
                       device->pixels_per_inch_y)};
    const QRectF place = device->logical().map(QRectF(ToQt(rect)));
    return {Rounded(place.width()), Rounded(place.height())};
}

void Image_Paint(Device device, const Rect& rect, const PicImage& image) {
    // The lambda holds copies of the rectangle and the image, which keep the pixels alive for a
    // later call. When Record answers true, nothing is painted now.
    if (!image || Record(device, [=](Device d) { Image_Paint(d, rect, image); })) return;
    QRectF place = device->logical().map(QRectF(ToQt(rect)));
    if (!device->vector())  // the same size at every place, and a thin picture is a line at least
        place = QRectF(Rounded(place.left()), Rounded(place.top()), std::max(1, Rounded(place.width())),
                       std::max(1, Rounded(place.height())));
    QPainter* const painter = device->Paint(place);
    if (!painter || place.isEmpty()) return;
    painter->setRenderHint(QPainter::SmoothPixmapTransform);
    // Set on or off for each picture, as the painter keeps its hints. In a PDF it keeps line art
    // from being stored as JPEG, which would blur its edges.
    painter->setRenderHint(QPainter::LosslessImageRendering, image.pixels->line_art);
    painter->drawImage(place, image.pixels->image);
}
