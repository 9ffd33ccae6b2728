/*
 * Turns paths, images and shaped text into the operators of one PDF page's content stream. The
 * look written last is remembered, so that a colour, pen or font is written again only when it
 * changes. Letters gather in an open string until something else has to be written; whatever
 * changes the look ends that string first, and paths and images end the whole text object, in
 * which PDF doesn't allow them. A glyph continues the string if it stands near enough to where the
 * last one ended. A new clip also forgets the remembered look.
 */
#include "platform/ui/internal/pdf_page.h"

#include <cmath>

namespace {

constexpr double kUnnoticed = 0.002;  // part of a text's size that a glyph may stand off
constexpr double kFarthestMove = 3;   // the same, between words that are one string

void AddLetter(std::string& to, char code) {
    if (code == '(' || code == ')' || code == '\\') to += '\\';
    if (code == '\r')
        to += "\\r";  // plain it would be read as another end of line
    else
        to += code;
}

}  // namespace

// The open string is ended first: its letters aren't in the content yet and would otherwise come
// after the new setting and take it on.
void PdfPage::Set(std::string& current, std::string wanted) {
    if (current == wanted) return;
    EndString();
    content_ += wanted;
    current = std::move(wanted);
}

// The two operators decide what is coloured: small letters for areas, capitals for lines. A grey
// page, or a colour of equal parts, needs one number: 51, 51, 51 becomes 0.2.
std::string PdfPage::ColorOf(const QColor& color, const char* grey, const char* full) const {
    std::string text;
    if (grey_ || (color.red() == color.green() && color.green() == color.blue())) {
        Pdf_Append(text, qGray(color.rgb()) / 255.0);
        return text + grey;
    }
    // Three digits keep all 256 steps apart, and even 1/255 is written as 0.00392, without an
    // exponent, which PDF can't read.
    for (const int part : {color.red(), color.green(), color.blue()}) {
        text += QByteArray::number(part / 255.0, 'g', 3).toStdString();
        text += ' ';
    }
    return text + full;
}

void PdfPage::Clip(const QList<QPainterPath>& areas) {
    EndText();
    // In PDF a clip can only shrink. Q brings back the state from before the last one, and q keeps
    // that state for the next time.
    content_ += "Q q ";
    // Q has also undone colours, pen and font, so nothing remembered holds any longer.
    look_ = {};
    for (const QPainterPath& area : areas) {
        AddPath(area);
        // A rectangle without area clips everything away; without it there would be no path to
        // clip to.
        if (area.isEmpty()) content_ += "0 0 0 0 re ";
        content_ += area.fillRule() == Qt::OddEvenFill ? "W* n " : "W n ";
    }
}

const std::string& PdfPage::Finish() {
    EndText();
    return content_ += "Q";
}

void PdfPage::SetOpacity(int percent) {
    if (look_.opacity == percent) return;
    EndString();
    // The name is looked up in the resources that PdfEngine::end writes, which run from /A0 to
    // /A100; other percentages have no entry.
    content_ += "/A" + std::to_string(percent) + " gs ";
    look_.opacity = percent;
}

void PdfPage::AddPath(const QPainterPath& path) {
    QPointF start;
    const int count = path.elementCount();
    for (int i = 0; i < count; ++i) {
        const QPainterPath::Element& element = path.elementAt(i);
        Numbers({element.x, element.y});
        if (element.isMoveTo()) {
            content_ += "m ";
            start = element;
            continue;
        }
        if (element.isCurveTo()) {
            // Qt keeps a curve as three elements, two control points and the end. Moving i along
            // leaves it at the end point, which the test for a closed line below needs.
            for (int more = 0; more < 2; ++more) {
                ++i;
                Numbers({path.elementAt(i).x, path.elementAt(i).y});
            }
            content_ += "c ";
        } else {
            content_ += "l ";
        }
        // The first and the last line meet in a corner, not in two ends.
        if ((i + 1 == count || path.elementAt(i + 1).isMoveTo()) && QPointF(path.elementAt(i)) == start)
            content_ += "h ";
    }
}

void PdfPage::Fill(const QPainterPath& path, const QColor& color) {
    EndText();
    Set(look_.fill, ColorOf(color, "g ", "rg "));
    AddPath(path);
    content_ += path.fillRule() == Qt::OddEvenFill ? "f* " : "f ";
}

void PdfPage::Draw(const QPainterPath& path, const QPen& pen, double width) {
    EndText();
    Set(look_.line, ColorOf(pen.color(), "G ", "RG "));
    std::string look;
    Pdf_Append(look, width);
    const int cap = pen.capStyle() == Qt::SquareCap ? 2 : pen.capStyle() == Qt::RoundCap ? 1 : 0;
    const int join = pen.joinStyle() == Qt::BevelJoin ? 2 : pen.joinStyle() == Qt::RoundJoin ? 1 : 0;
    look += "w " + std::to_string(cap) + " J " + std::to_string(join) + " j ";
    // Qt measures the tip from the joint, PDF over its whole length, hence the double: 2 becomes
    // 4. PDF takes nothing below 1.
    Pdf_Append(look, std::max(1.0, 2 * pen.miterLimit()));
    look += "M [";
    // Qt counts dashes in pen widths, PDF in points: a dash of 4 with a width of 0.5 is 2 long. A
    // solid line has no dashes and gives the empty brackets that PDF expects.
    for (const qreal dash : pen.dashPattern()) Pdf_Append(look, dash * width);
    look += "] ";
    Pdf_Append(look, pen.dashOffset() * width);
    Set(look_.pen, look + "d ");
    AddPath(path);
    content_ += "S ";
}

void PdfPage::Paint(int image, const QTransform& place) {
    EndText();
    const QTransform up = QTransform(1, 0, 0, -1, 0, 1) * place;  // its first line is the upper one
    content_ += "q ";
    Numbers({up.m11(), up.m12(), up.m21(), up.m22(), up.dx(), up.dy()});
    content_ += "cm /I" + std::to_string(image) + " Do Q ";
}

void PdfPage::EndString() {
    // With moves inside, the string already holds its inner brackets: "Hel)50(lo" becomes
    // [(Hel)50(lo)]TJ.
    if (!string_.empty()) content_ += moved_ ? "[(" + string_ + ")]TJ " : "(" + string_ + ")Tj ";
    string_.clear();
    moved_ = false;
}

void PdfPage::EndText() {
    EndString();
    if (in_text_) content_ += "ET ";
    in_text_ = false;
}

void PdfPage::GoTo(QPointF place) {
    // Whole hundredths of the place itself are subtracted, not rounded steps, so errors don't add
    // up: places 0.333, 0.666 and 0.999 give steps of 0.33, 0.34 and 0.33.
    const long long x = std::llround(place.x() * 100), y = std::llround(place.y() * 100);
    end_ = QPointF(static_cast<double>(x), static_cast<double>(y)) / 100;
    // Also where the line began: letters written there have moved on from it.
    Numbers({static_cast<double>(x - x_) / 100, static_cast<double>(y - y_) / 100});
    content_ += "Td ";
    x_ = x, y_ = y;
}

// Returns false before anything is written if one of the fonts may not be used, so the page never
// holds half a text.
bool PdfPage::Write(const ShapedText& text, const QTransform& place, const QColor& color, PdfFonts& fonts) {
    for (const GlyphRow& row : text.rows)
        if (!fonts.Allows(row.font)) return false;
    // The size is the height; what is left of the transformation turns and stretches.
    const double size = std::hypot(place.m21(), place.m22());
    const bool askew = std::abs(place.m11() - size) > kUnnoticed * size || std::abs(place.m12()) > 1e-6;
    // The matrix of askew text holds until ET, so neither it nor the text after it can share a
    // text object with others.
    if (askew || askew_) EndText();
    Set(look_.fill, ColorOf(color, "g ", "rg "));
    if (!in_text_) content_ += "BT ", x_ = y_ = 0;
    in_text_ = true;
    askew_ = askew;
    QPointF start(place.dx(), place.dy());
    if (askew) {
        // The size is divided out because the font brings it. Text 10 high and squeezed to half
        // its width, with 5, 0, 0, -10, gives 0.5 0 0 1.
        for (const double part : {place.m11(), place.m12(), -place.m21(), -place.m22()})
            content_ += QByteArray::number(part / size, 'f', 5).toStdString() + " ";
        Numbers({start.x(), start.y()});
        content_ += "Tm ";
        start = {};
    }
    const auto write = [&](const PdfGlyph& glyph, QPointF at) {
        WriteGlyph(glyph, start + QPointF(at.x(), -at.y()) * size, size);
    };
    for (const GlyphRow& row : text.rows) {
        if (row.is_sign) write(fonts.FindSign(row), row.places[0]);
        for (std::size_t i = 0; !row.is_sign && i < row.glyphs.size(); ++i)
            write(fonts.Find(row.font, row.glyphs[i], row.letters[i]), row.places[i]);
    }
    return true;
}

void PdfPage::SetThick(double width) {
    std::string edge = look_.fill;  // its colour, in capitals for lines
    for (char& c : edge) c = static_cast<char>(std::toupper(c));
    if (width == look_.thick && (width == 0 || edge == look_.line)) return;
    look_.thick = width;
    if (width == 0) {
        content_ += "0 Tr ";
        return;
    }
    Set(look_.line, edge);
    // The edge overwrites the width of the pen, so the next line has to write its pen again.
    look_.pen.clear();
    Numbers({width});
    content_ += "w 2 Tr ";
}

void PdfPage::WriteGlyph(const PdfGlyph& glyph, QPointF place, double size) {
    // In parts of the size, and positive if the glyph belongs further left than the last one
    // ended.
    const double back = (end_.x() - place.x()) / size;
    const bool goes_on = !string_.empty() && glyph.font == font_ && size == size_ &&
                         std::abs(place.y() - end_.y()) < 0.01 && std::abs(back) < kFarthestMove;
    if (!goes_on) {
        EndString();
        font_ = glyph.font, size_ = size;
        std::string chosen = "/F" + std::to_string(font_) + " ";
        Pdf_Append(chosen, size);
        Set(look_.font, chosen + "Tf ");
        SetThick(glyph.thick ? size / 24 : 0);
        GoTo(place);
    } else if (std::abs(back) > kUnnoticed) {
        // PDF subtracts thousandths of the size: at size 10, a glyph wanted at 51.5 after an end
        // at 52 gives 50. The end then moves by the rounded number, so the rest is made up for
        // later.
        const auto thousandths = std::lround(back * 1000);
        string_ += ")" + std::to_string(thousandths) + "(";
        end_.rx() -= static_cast<double>(thousandths) / 1000 * size;
        moved_ = true;
    }
    AddLetter(string_, glyph.code);
    end_.rx() += glyph.width * size;
}
