#pragma once
// What is drawn on a page, in the language of PDF files. All places are points (1/72 inch), up from the
// page's lower left corner. What stays as it was isn't said again.

#include <QPainterPath>
#include <QPen>
#include <QTransform>
#include <string>

#include "platform/ui/internal/pdf_fonts.h"
#include "platform/ui/internal/typeface.h"

class PdfPage {
  public:
    explicit PdfPage(bool grey = false) : grey_(grey) {}
    const std::string& Finish();  // -> all that it says

    void Clip(const QList<QPainterPath>& areas);  // to what lies in all of them
    void SetOpacity(int percent);                 // "/A50" for 50
    void Fill(const QPainterPath& path, const QColor& color);
    void Draw(const QPainterPath& path, const QPen& pen, double width);
    void Paint(int image, const QTransform& place);  // "/I5" for 5, from a square of 1 with y downwards
    // `place` leads from parts of the text's size. False when a font may not be used.
    bool Write(const ShapedText& text, const QTransform& place, const QColor& color, PdfFonts& fonts);

  private:
    struct Look {  // since the last clipping
        std::string fill, line, pen, font;
        int opacity = 100;
        double thick = 0;  // of the edges of letters
    };
    void Numbers(std::initializer_list<double> numbers) {
        for (const double number : numbers) Pdf_Append(content_, number);
    }
    void Set(std::string& current, std::string wanted);
    std::string ColorOf(const QColor& color, const char* grey, const char* full) const;
    void AddPath(const QPainterPath& path);
    void EndText();
    void EndString();
    void GoTo(QPointF place);
    void SetThick(double width);
    void WriteGlyph(const PdfGlyph& glyph, QPointF place, double size);

    bool grey_;
    std::string content_ = "q ";
    Look look_;
    bool in_text_ = false;
    bool askew_ = false;       // the open text is turned or stretched
    long long x_ = 0, y_ = 0;  // where its line began, 1/100 points: rounding mustn't add up

    // The open string: what follows on its line goes on with it, also when callers write each word by itself.
    std::string string_;
    bool moved_ = false;  // some of its glyphs
    QPointF end_;
    int font_ = 0;
    double size_ = 0;
};
