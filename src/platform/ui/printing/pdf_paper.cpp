/*
 * Lets a QPainter draw into a PDF file. The painter reports its state to the engine, which keeps
 * it, maps each shape from dots to points and hands it to the current page. Images go into the
 * file when first drawn, a page's content when the page ends, and what the pages share, fonts,
 * opacities and the page tree, when the painter ends. Shaped text comes past the painter's own
 * text functions but uses the same transformation and clip. The layout must be set before
 * painting, as both the measures and the mapping depend on it.
 */
#include "platform/ui/internal/pdf_paper.h"

#include <QBuffer>
#include <QDateTime>
#include <QImageWriter>
#include <QPaintEngine>
#include <QPainter>
#include <QPixmap>
#include <algorithm>
#include <cmath>

#include "platform/ui/internal/pdf_file.h"
#include "platform/ui/internal/pdf_page.h"

namespace {

constexpr int kPhotoQuality = 94;  // of 100
// Smaller ones are seldom photos; their edges stay sharp, and they take little room.
constexpr qint64 kPhotoPixels = 200 * 200;

// Qt fills up each line to a multiple of 4 bytes, PDF wants them without a gap: of 5 RGB pixels,
// 15 bytes of 16 are taken. The depth must be a multiple of 8.
QByteArray Rows(const QImage& image) {
    QByteArray bytes;
    const qsizetype length = static_cast<qsizetype>(image.width()) * image.depth() / 8;
    bytes.reserve(length * image.height());
    for (int y = 0; y < image.height(); ++y)
        bytes.append(reinterpret_cast<const char*>(image.constScanLine(y)), length);
    return bytes;
}

// Returns the number of the image's object. Transparency becomes a grey image of its own, written
// first because the entries of the colours refer to it.
int AddImage(PdfFile& file, const QImage& image, bool grey, bool lossless) {
    const QByteArray size = "/Type/XObject/Subtype/Image/BitsPerComponent 8/Width " +
                            QByteArray::number(image.width()) + "/Height " +
                            QByteArray::number(image.height());
    QByteArray entries = size + (grey ? "/ColorSpace/DeviceGray" : "/ColorSpace/DeviceRGB");
    if (image.hasAlphaChannel()) {
        const QImage cover = image.convertToFormat(QImage::Format_Alpha8);
        entries += "/SMask " + Pdf_Reference(file.AddStream(size + "/ColorSpace/DeviceGray", Rows(cover)));
    }
    // By way of ARGB32, whose colours aren't multiplied by their cover: the mask applies the cover
    // itself, and would darken them a second time.
    const QImage colors = image.convertToFormat(QImage::Format_ARGB32)
                              .convertToFormat(grey ? QImage::Format_Grayscale8 : QImage::Format_RGB888);
    // An image of 199 by 200 is still kept exactly, one of 200 by 200 becomes a JPEG. The wider
    // type keeps the product from overflowing.
    if (lossless || static_cast<qint64>(image.width()) * image.height() < kPhotoPixels)
        return file.AddStream(entries, Rows(colors));
    QBuffer jpeg;
    QImageWriter writer(&jpeg, "jpeg");
    writer.setQuality(kPhotoQuality);
    // If no JPEG can be written, the pixels go in as they are, so the image isn't lost.
    if (!writer.write(colors)) return file.AddStream(entries, Rows(colors));
    return file.AddStream(entries + "/Filter/DCTDecode", jpeg.data(), true);
}

}  // namespace

// Lives as long as its file: a painter begins it once, NewPage divides it, and end() completes it.
class PdfEngine : public QPaintEngine {
  public:
    // By the features given here the painter leaves transforming shapes and images to the engine,
    // which does it on the way to points.
    PdfEngine(const QString& path, const QString& title, int dots_per_inch, bool grey)
        : QPaintEngine(PrimitiveTransform | PixmapTransform | PainterPaths | Antialiasing | AlphaBlend |
                       ConstantOpacity | PaintOutsidePaintEvent),
          dots_per_inch(dots_per_inch),
          file_(path),
          page_(grey),
          title_(title),
          grey_(grey) {}

    void NewPage(const QPageLayout& next) {
        // Before the layout changes, since the ending page takes its size from it.
        EndPage();
        layout = next;
        page_ = PdfPage(grey_);
        // The painter doesn't tell its clip again for a new page, and the new content knows none.
        Clip();
    }
    bool Write(QPainter& painter, const ShapedText& text, QPointF start, double height, const QColor& color) {
        painter.drawPath({});  // only with something to draw does it tell how it clips, turns and stretches
        page_.SetOpacity(100);
        // Text is measured in parts of its height, so this scales it to dots first; then come the
        // painter's transformation and the points. At 600 dots per inch a height of 100 becomes 12
        // points.
        const QTransform place(height, 0, 0, height, start.x(), start.y());
        return page_.Write(text, place * transform_ * ToPoints(), color, fonts_);
    }

    QPageLayout layout;
    const int dots_per_inch;

  private:
    // While clipping is off the areas are kept, so that turning it on again needs no new ones.
    void Clip() { page_.Clip(clips_now_ ? clips_ : QList<QPainterPath>()); }
    // PDF counts upwards from the lower edge. At 600 dots per inch on a page 842 points high, the
    // dot 600, 600 lands at 72, 770.
    QTransform ToPoints() const {
        const double scale = 72.0 / dots_per_inch;
        return QTransform(scale, 0, 0, -scale, 0, layout.fullRectPoints().height());
    }

    bool begin(QPaintDevice*) override {
        // The pages refer to these three before their contents are known, so only their numbers
        // are taken now.
        page_tree_ = file_.Reserve(), font_names_ = file_.Reserve(), opacity_names_ = file_.Reserve();
        return file_.Begin();
    }

    void EndPage() {
        const int content = file_.AddStream("", QByteArray::fromStdString(page_.Finish()));
        QByteArray images;
        // Taking the list also empties it for the next page. An image drawn on several pages is
        // one object that each of them names.
        for (const int image : std::exchange(page_images_, {}))
            images += "/I" + QByteArray::number(image) + " " + Pdf_Reference(image);
        const QSize size = layout.fullRectPoints().size();
        pages_ << file_.AddObject("<</Type/Page/Parent " + Pdf_Reference(page_tree_) + "/MediaBox[0 0 " +
                                  QByteArray::number(size.width()) + " " + QByteArray::number(size.height()) +
                                  "]/Contents " + Pdf_Reference(content) + "/Resources<</Font " +
                                  Pdf_Reference(font_names_) + "/ExtGState " + Pdf_Reference(opacity_names_) +
                                  "/XObject<<" + images + ">>>>>>");
    }

    bool end() override {
        // First of all, because the last page still needs its place in pages_.
        EndPage();
        file_.WriteObject(font_names_, fonts_.Write(file_));
        QByteArray opacities, pages;
        // One entry for each whole percent, the form in which the page names them; ca is for
        // areas, CA for lines.
        for (int percent = 0; percent <= 100; ++percent) {
            const QByteArray part = QByteArray::number(percent / 100.0);
            opacities += "/A" + QByteArray::number(percent) + "<</ca " + part + "/CA " + part + ">>";
        }
        file_.WriteObject(opacity_names_, "<<" + opacities + ">>");
        for (const int page : pages_) pages += Pdf_Reference(page) + " ";
        file_.WriteObject(page_tree_, "<</Type/Pages/Count " + QByteArray::number(pages_.size()) + "/Kids[" +
                                          pages + "]>>");
        const int catalog = file_.AddObject("<</Type/Catalog/Pages " + Pdf_Reference(page_tree_) + ">>");
        const int info =
            file_.AddObject("<</Title " + Pdf_Text(title_) + "/Producer(Vinekeep)/CreationDate(D:" +
                            QDateTime::currentDateTimeUtc().toString(u"yyyyMMddHHmmss").toLatin1() + "Z)>>");
        // The result becomes that of QPainter::end, by which DC_EndDoc learns whether the file is
        // complete.
        return file_.Finish(catalog, info);
    }

    void updateState(const QPaintEngineState& state) override {
        const DirtyFlags changed = state.state();
        // Ahead of the clip, which is mapped with it below.
        if (changed & DirtyTransform) transform_ = state.transform();
        if (changed & DirtyPen) pen_ = state.pen();
        if (changed & DirtyBrush) brush_ = state.brush();
        if (changed & DirtyOpacity) opacity_ = state.opacity();
        if (changed & (DirtyClipPath | DirtyClipRegion)) {
            QPainterPath area = state.clipPath();
            if (!(changed & DirtyClipPath)) area.addRegion(state.clipRegion());
            // Only an intersection keeps the earlier areas; a replacing clip starts anew, and
            // NoClip leaves none.
            if (state.clipOperation() != Qt::IntersectClip) clips_.clear();
            // Mapped at once, so that later transformations don't move it.
            if (state.clipOperation() != Qt::NoClip) clips_ << (transform_ * ToPoints()).map(area);
        }
        if (changed & (DirtyClipPath | DirtyClipRegion | DirtyClipEnabled)) {
            clips_now_ = state.isClipEnabled();
            Clip();
        }
    }

    void drawPath(const QPainterPath& path) override {
        if (path.isEmpty()) return;
        const QTransform to_points = transform_ * ToPoints();
        const QPainterPath points = to_points.map(path);
        // The area comes before the outline, which would otherwise be half covered.
        if (brush_.style() != Qt::NoBrush && brush_.color().alpha() > 0) {
            SetOpacity(brush_.color());
            page_.Fill(points, brush_.color());
        }
        if (pen_.style() == Qt::NoPen || pen_.color().alpha() == 0) return;
        SetOpacity(pen_.color());
        // The root of the determinant is the mean scale: 3 across and 12 down give 6. A cosmetic
        // pen ignores the painter's transformation and is at least one dot wide, 0.12 points at
        // 600 dots per inch.
        const double scale = std::sqrt(std::abs((pen_.isCosmetic() ? ToPoints() : to_points).determinant()));
        page_.Draw(points, pen_, std::max(pen_.widthF(), pen_.isCosmetic() ? 1 : 0.0) * scale);
    }

    void drawPolygon(const QPointF* points, int count, PolygonDrawMode mode) override {
        QPainterPath path(points[0]);
        for (int i = 1; i < count; ++i) path.lineTo(points[i]);
        if (mode != PolylineMode) path.closeSubpath();
        path.setFillRule(mode == WindingMode ? Qt::WindingFill : Qt::OddEvenFill);
        // A polyline isn't filled, so the brush is taken away for this one drawing and put back
        // after it. There must be at least one point.
        const QBrush brush = mode == PolylineMode ? std::exchange(brush_, Qt::NoBrush) : brush_;
        drawPath(path);
        brush_ = brush;
    }

    void drawImage(const QRectF& place, const QImage& image, const QRectF& part,
                   Qt::ImageConversionFlags) override {
        // A whole image keeps the key by which it is found again; a copy would get a new one.
        const bool whole = part == QRectF(image.rect());
        const QImage shown = whole ? image : image.copy(part.toAlignedRect());
        if (shown.isNull()) return;
        // A new key starts with 0, which stands for not yet written.
        int& number = images_[shown.cacheKey()];
        if (number == 0)
            number =
                AddImage(file_, shown, grey_, painter()->testRenderHint(QPainter::LosslessImageRendering));
        if (!page_images_.contains(number)) page_images_ << number;
        // Black is opaque, so only the painter's opacity counts; the image's own transparency is
        // in its mask.
        SetOpacity(Qt::black);
        page_.Paint(number, QTransform(place.width(), 0, 0, place.height(), place.x(), place.y()) *
                                transform_ * ToPoints());
    }
    void drawPixmap(const QRectF& place, const QPixmap& pixmap, const QRectF& part) override {
        drawImage(place, pixmap.toImage(), part, Qt::AutoColor);
    }
    Type type() const override { return User; }

    void SetOpacity(const QColor& color) {
        // Both multiply: a painter at 0.5 and a colour at half cover give 25 percent.
        page_.SetOpacity(static_cast<int>(std::lround(opacity_ * color.alphaF() * 100)));
    }

    PdfFile file_;
    PdfFonts fonts_;
    PdfPage page_;
    QString title_;
    bool grey_;

    int page_tree_ = 0, font_names_ = 0, opacity_names_ = 0;  // written last
    QList<int> pages_, page_images_;
    QHash<qint64, int> images_;  // by Qt's number of their pixels

    // The painter's.
    QTransform transform_;
    QPen pen_ = Qt::NoPen;
    QBrush brush_;
    double opacity_ = 1;
    QList<QPainterPath> clips_;  // points
    bool clips_now_ = false;
};

PdfPaper::PdfPaper(const QString& path, const QString& title, const QPageLayout& layout, int dots_per_inch,
                   bool grey)
    : engine_(std::make_unique<PdfEngine>(path, title, dots_per_inch, grey)) {
    engine_->layout = layout;
}
// Here because PdfEngine is complete only in this place, and deleting it needs that.
PdfPaper::~PdfPaper() = default;

void PdfPaper::NewPage(const QPageLayout& layout) { engine_->NewPage(layout); }
bool PdfPaper::Write(QPainter& painter, const ShapedText& text, QPointF start, double height,
                     const QColor& color) {
    return engine_->Write(painter, text, start, height, color);
}
QPaintEngine* PdfPaper::paintEngine() const { return engine_.get(); }

int PdfPaper::metric(PaintDeviceMetric metric) const {
    const QSize size = engine_->layout.fullRectPixels(engine_->dots_per_inch).size();
    const QSize points = engine_->layout.fullRectPoints().size();
    switch (metric) {
        case PdmWidth: return size.width();
        case PdmHeight: return size.height();
        // From points: a width of 595 gives 210 millimetres.
        case PdmWidthMM: return static_cast<int>(std::lround(points.width() * 25.4 / 72));
        case PdmHeightMM: return static_cast<int>(std::lround(points.height() * 25.4 / 72));
        case PdmNumColors: return INT_MAX;
        case PdmDepth: return 32;
        case PdmDevicePixelRatio: return 1;
        case PdmDpiX:
        case PdmDpiY:
        case PdmPhysicalDpiX:
        case PdmPhysicalDpiY: return engine_->dots_per_inch;
        default: return QPaintDevice::metric(metric);
    }
}
