#pragma once
// Pages of a PDF file, as something that a QPainter draws on. Texts don't go through the painter, which would
// place each letter by itself: they are written whole, so that files are small and soon made, and readers
// find and copy their words.

#include <QPageLayout>
#include <QPaintDevice>
#include <memory>

#include "platform/ui/internal/typeface.h"

class PdfPaper : public QPaintDevice {
  public:
    // The first page begins with the painter. The painter's end completes the file; it fails on a full disk.
    PdfPaper(const QString& path, const QString& title, const QPageLayout& layout, int dots_per_inch,
             bool grey);
    ~PdfPaper() override;
    void NewPage(const QPageLayout& layout);

    // In the painter's units, the baseline's left end at `start`. False when the font's maker forbids that
    // files hold it: the painter can still draw its outlines.
    bool Write(QPainter& painter, const ShapedText& text, QPointF start, double height, const QColor& color);

  private:
    QPaintEngine* paintEngine() const override;
    int metric(PaintDeviceMetric metric) const override;

    std::unique_ptr<class PdfEngine> engine_;
};
