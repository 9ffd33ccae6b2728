// What is drawn must look and measure the same on the screen, on paper and in a recorded picture.

#include <gtest/gtest.h>

#include <QFontDatabase>
#include <cstdlib>
#include <filesystem>
#include <numbers>

#include "driver/drive.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/drawing/arcs.h"
#include "platform/ui/drawing/bitmap.h"
#include "platform/ui/drawing/picture.h"
#include "platform/ui/drawing/printed_page.h"
#include "platform/ui/images/image.h"
#include "platform/ui/internal/image_pixels.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/internal/surface.h"
#include "platform/ui/internal/widget.h"
#include "platform/ui/printing/printer.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/message.h"
#include "support/paths.h"

namespace {

// Window origin and extent, then viewport origin and extent: 2400 units cover 96 pixels, so a
// pixel is 25 units wide.
constexpr Mapping kInches100{{0, 0}, {2400, 2400}, {0, 0}, {96, 96}};  // 100 % on the screen

// A box, a notched frame, a part of a ring, connected lines and texts in three fonts, one of them turned: 6 x
// 4 inches.
void DrawPage(Device device) {
    // Everything below is measured in 1/2400 inch, so the same numbers give the same size on each
    // device. The page is 14400 x 9600 units.
    DC_SetMapping(device, InchesOn(device));
    DC_SetBkMode(device, TRANSPARENT);
    DC_SelectPen(device, Pen32_Create(PS_SOLID, 72, Color_FromRGB(0, 0, 128)));
    DC_SelectBrush(device, Brush_Create(Color_FromRGB(255, 240, 200)));
    G32_Rectangle(device, {480, 480, 4800, 2400});
    // The last point repeats the first, because a polyline doesn't close itself.
    const Point notched[] = {{6240, 480},   {10000, 480}, {10000, 960}, {10480, 960},
                             {10480, 2400}, {6240, 2400}, {6240, 480}};
    G32_Polyline(device, notched);
    // Each G32_LineTo goes on from where the last call ended, so the order of these calls makes
    // the shape.
    G32_MoveToEx(device, 4800, 1440);
    G32_LineTo(device, 5520, 1440);
    G32_LineTo(device, 5520, 3600);
    DC_SelectPen(device, Pen32_Create(PS_DASH, 48, 0));
    G32_MoveToEx(device, 480, 3600);
    G32_LineTo(device, 12000, 4800);
    G32_FillRect(device, {12000, 480, 13000, 2400}, Brush_Create(Color_FromRGB(0, 128, 0)));

    {
        // The offset holds only to the end of this block; the texts below count from the corner of
        // the page again.
        const SavedDevice saved(device);
        G32_SetOffset(device, 12000, 7000);
        // Inner and outer radius, then the two angles in radians, around the offset set above.
        G32_FilledArc(device, {600, 1800, 0.3, 1.9},
                      {ArcFrameNotchedShadow, Pen32_Create(PS_SOLID, 48, 0), Brush(LTGRAY_BRUSH),
                       Brush(GRAY_BRUSH), 96});
    }

    int y = 5000;
    for (const char16_t* face : {u"Times New Roman", u"Arial", u"Courier New"}) {
        // A negative height is the size of the letters without the leading, as in a Windows
        // LOGFONT: 480 units are a fifth of an inch.
        DC32_SelectFont(device, Font32_Create({.height = -480, .face = face}));
        DC_ExtTextOut(device, 480, y, 0, nullptr, u"Anna Müller, née Łukasz (1852–1910)");
        y += 720;
    }
    // Escapement counts tenths of a degree against the clock, so 2700 lets the text run downwards.
    DC32_SelectFont(device, Font32_Create({.height = -480, .escapement = 2700, .face = u"Arial"}));
    DC_ExtTextOut(device, 13900, 480, 0, nullptr, u"Ancestors");
    {
        const BitmapRef halves = Bitmap_Create(40, 20);  // red and blue
        {
            // The block ends the drawing on the bitmap before it is painted on the page.
            const BitmapDevice colors(halves);
            G32_FillRect(colors, {0, 0, 20, 20}, Brush_Create(Color_FromRGB(255, 0, 0)));
            G32_FillRect(colors, {20, 0, 40, 20}, Brush_Create(Color_FromRGB(0, 0, 255)));
        }
        // Takes the right half of the bitmap only, so just blue may show here; the next call
        // paints both halves.
        Bitmap_PaintPart(device, {480, 7600, 2400, 9200}, *halves, {20, 0, 40, 20});
        Bitmap_Paint(device, {2880, 7600, 4800, 9200}, *halves);
        const SavedDevice saved(device);
        // The triangle reaches to 7200 but is cut off at 6480, so a device that ignores the
        // clipping shows too much.
        DC_IntersectClipRect(device, {5280, 7600, 6480, 9200});
        const Point triangle[] = {{5280, 9200}, {7200, 9200}, {7200, 7600}};
        DC_SelectPen(device, Pen32_Create(PS_NULL, 0, 0));
        G32_Polygon(device, triangle);
    }
    DC32_SelectFont(device, Font32_Create({.height = -360, .escapement = 30, .face = u"Arial"}));
    DC_ExtTextOut(device, 7400, 9000, 0, nullptr, u"Turned by three degrees, as in a fan");
    const Rect narrow{9600, 7400, 12600, 7900};
    DC32_SelectFont(device, Font32_Create({.height = -480, .weight = 700, .face = u"Arial"}));
    // The text is wider than the 3000 units of the rectangle and has to end in an ellipsis inside
    // it.
    DC_ExtTextOutClipWithEllipsis(device, 9600, 7400, ETO_CLIPPED, narrow, u"A name that is far too long");
}

// The 6 x 4 inches of DrawPage at 96 pixels per inch.
constexpr int kWidth = 576, kHeight = 384;

// Runs draw on a white bitmap of the common size and returns the pixels. The device starts out
// with pixels as its units; a draw that wants others sets its own mapping. The device is closed
// before the bitmap is read, and the fixed format lets tests compare whole images and single
// pixels.
QImage OnBitmap(const std::function<void(Device)>& draw) {
    const BitmapRef bitmap = Bitmap_Create(kWidth, kHeight);
    {
        BitmapDevice device(bitmap);
        G32_FillRect(device, {0, 0, kWidth, kHeight}, Brush(WHITE_BRUSH));
        draw(device);
    }
    return Bitmap_ToImage(*bitmap, {}, 1).convertToFormat(QImage::Format_RGB32);
}

// The largest difference in brightness between cells of 8 x 8 pixels: smoothing differs, shapes and places
// may not.
int Difference(const QImage& a, const QImage& b) {
    // Shrinks to 72 x 48 grey pixels, each the average of one cell, so a slightly different edge
    // nearly vanishes while a shifted shape does not.
    const auto coarse = [](const QImage& image) {
        return image.copy(0, 0, kWidth, kHeight)
            .convertToFormat(QImage::Format_Grayscale8)
            .scaled(kWidth / 8, kHeight / 8, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    };
    const QImage first = coarse(a), second = coarse(b);
    // The largest value counts, not the average: one misplaced shape would be lost among many
    // white cells.
    int most = 0;
    for (int y = 0; y < first.height(); ++y)
        for (int x = 0; x < first.width(); ++x)
            most = std::max(most, std::abs(qGray(first.pixel(x, y)) - qGray(second.pixel(x, y))));
    return most;
}

TEST(Drawing, IsTheSameOnScreenOnPaperAndInARecordedPicture) {
    const QImage screen = OnBitmap(DrawPage);

    PictureDevice recorder;
    DrawPage(recorder);
    // The size of the picture in units and the units per inch. Played into 576 x 384 pixels it
    // comes out at 96 pixels per inch, as on the screen.
    const MetaFilePict picture = MetaFile_SetPict(14400, 9600, 2400, 2400, recorder.Close());
    const QImage played = OnBitmap([&](Device device) {
        MetaFile_Play(device, {0, 0, kWidth, kHeight}, picture);
    });
    EXPECT_LE(Difference(screen, played), 5);

    const std::string pdf = TempFile("same.pdf");
    PdfPrinter printer;
    // With a file name given, the document is written there and nobody is asked for one.
    ASSERT_EQ(DC_StartDoc(printer.device, u"Page", pdf), PrintDone);
    DC_StartPage(printer.device);
    DrawPage(printer.device);
    DC_EndPage(printer.device);
    ASSERT_EQ(DC_EndDoc(printer.device), PrintDone);
    ASSERT_EQ(std::system(("pdftoppm -r 96 -png -singlefile " + pdf + " " + TempFile("same")).c_str()), 0);
    // The page begins a quarter of an inch inside the paper, which is 24 pixels in a rendering at
    // 96 per inch. The comparison has to cut off this rim or everything would be shifted.
    constexpr int rim = 96 / 4;
    const QImage paper(QString::fromStdString(TempFile("same.png")));
    // Another program has drawn the letters and edges here, so far more may differ than between
    // two bitmaps of our own.
    EXPECT_LE(Difference(screen, paper.copy(rim, rim, kWidth, kHeight)), 50);
    // Letters painted as mere shapes would look right as well but could not be found.
    EXPECT_NE(OutputOf("pdftotext " + pdf + " -").find("Müller"), std::string::npos);
}

// A book's page with a chart on it, say, of which only a part shows.
TEST(Drawing, APictureWithinAPictureStaysInsideWhatIsLeftFree) {
    PictureDevice inner;
    DrawPage(inner);
    const MetaFilePict page = MetaFile_SetPict(14400, 9600, 2400, 2400, inner.Close());
    // Plays the page through a clipping of its own. When this is recorded and played again, the
    // clipping has to be part of the record and must hold for the inner picture too.
    const auto draw_part = [&](Device device) {
        DC_IntersectClipRect(device, {40, 30, 300, 200});
        MetaFile_Play(device, {0, 0, kWidth, kHeight}, page);
    };
    PictureDevice outer;
    draw_part(outer);
    // Recorded in pixels, 96 to the inch, unlike the page inside it, which has 2400 units to the
    // inch.
    const MetaFilePict part = MetaFile_SetPict(kWidth, kHeight, 96, 96, outer.Close());
    const QImage played = OnBitmap([&](Device device) {
        MetaFile_Play(device, {0, 0, kWidth, kHeight}, part);
    });

    // White everywhere except in the clipped part, which is copied from the page drawn as a whole.
    QImage expected(kWidth, kHeight, QImage::Format_RGB32);
    expected.fill(Qt::white);
    const QImage whole = OnBitmap(DrawPage);
    for (int y = 30; y < 200; ++y)
        for (int x = 40; x < 300; ++x) expected.setPixel(x, y, whole.pixel(x, y));
    EXPECT_LE(Difference(expected, played), 5);
}

TEST(Drawing, TextsMeasureTheSameOnEveryDeviceAndAtEveryZoom) {
    const BitmapRef bitmap = Bitmap_Create(100, 100);
    BitmapDevice screen(bitmap);
    PictureDevice recorder;
    PdfPrinter printer;
    for (const char16_t* face : {u"Times New Roman", u"Arial", u"Courier New", u"No Such Font"}) {
        // Scripts that a family may lack have to come from other fonts, and the last text is a
        // letter with a separate accent; their widths must agree as well.
        for (const char16_t* text : {u"Wilhelmina Ågren", u"Ελένη Παπαδοπούλου", u"Иван Петров", u"דוד כהן",
                                     u"王小明", u"a\u0301"}) {
            const Font font = Font32_Create({.height = -400, .face = face});
            DC32_SelectFont(screen, font);
            DC_SetMapping(screen, kInches100);
            // In units, not pixels, so neither the zoom nor the resolution may show in it. Line
            // breaks would otherwise differ between screen and paper.
            const Size size = G32_GetTextExtentPoint(screen, text);
            EXPECT_GT(size.cx, 0);
            // In hundredths of a percent: 5000 gives 48 pixels per inch. For 1 the division gives
            // 0, which std::max raises to 1, since an extent of 0 can't be divided by.
            for (const int zoom : {1, 1000, 2500, 5000, 20000}) {
                DC_SetMapping(
                    screen,
                    {{}, {2400, 2400}, {}, {std::max(1, 96 * zoom / 10000), std::max(1, 96 * zoom / 10000)}});
                EXPECT_EQ(G32_GetTextExtentPoint(screen, text), size) << zoom;
            }
            for (const Device other : {static_cast<Device>(recorder), printer.device}) {
                DC32_SelectFont(other, font);
                DC_SetMapping(other, InchesOn(other));
                EXPECT_EQ(G32_GetTextExtentPoint(other, text), size);
            }
        }
    }
}

// Sentences are put together from parts. The last letter of some leans out far, which left gaps behind names.
TEST(Drawing, TextsAreAsWideAsTheirParts) {
    const ScreenDevice device;
    // Such a large size makes a gap of a few thousandths visible as many units, while 2 units
    // leave room for rounding.
    DC32_SelectFont(device, Font32_Create({.height = -10000, .face = u"DejaVu Sans"}));
    const auto width = [&](std::u16string_view text) { return G32_GetTextExtentPoint(device, text).cx; };
    EXPECT_NEAR(width(u"\u0645\u062D\u0645\u062F 1"), width(u"\u0645\u062D\u0645\u062F") + width(u" 1"), 2);
}

TEST(Drawing, FontsHaveTheWidthsOfTheFamiliesTheyStandFor) {
    const ScreenDevice device;
    const struct {
        const char16_t* face;
        int width;                     // of "Hamburg" in 1/1000 of the size
        int ascent, descent, leading;  // the same
    } cases[] = {{u"Times New Roman", 722 + 444 + 778 + 500 + 500 + 333 + 500, 891, 216, 42},
                 {u"Arial", 722 + 556 + 833 + 556 + 556 + 333 + 556, 905, 212, 33},
                 {u"Courier New", 7 * 600, 833, 300, 0}};
    for (const auto& c : cases) {
        // At a size of 10000, each thousandth in the table is 10 units. For Arial the seven
        // letters add up to 4112, so "Hamburg" must be 41120 wide, give or take 20.
        DC32_SelectFont(device, Font32_Create({.height = -10000, .face = c.face}));
        EXPECT_NEAR(G32_GetTextExtentPoint(device, u"Hamburg").cx, c.width * 10, 20);
        const TextMetrics metrics = DC_GetTextMetrics(device);
        EXPECT_NEAR(metrics.ascent, c.ascent * 10, 20);
        // The height is ascent and descent together; the leading between lines isn't part of it.
        EXPECT_NEAR(metrics.height, (c.ascent + c.descent) * 10, 20);
        EXPECT_NEAR(metrics.external_leading, c.leading * 10, 20);
    }
    // Asking for the width that a font has anyway changes nothing.
    const Font font = Font32_Create({.height = -400, .face = u"Arial"});
    DC32_SelectFont(device, font);
    const int natural = G32_GetTextExtentPoint(device, u"Hamburg").cx;
    LogFont pinned = Font32_GetLogFont(font);
    // The average width is what a font has when none is asked for, so pinning it must leave the
    // text as it is, and doubling it must double the text.
    pinned.width = DC_GetTextMetrics(device).average_width;
    DC32_SelectFont(device, Font32_Create(pinned));
    EXPECT_EQ(G32_GetTextExtentPoint(device, u"Hamburg").cx, natural);
    pinned.width *= 2;
    DC32_SelectFont(device, Font32_Create(pinned));
    EXPECT_NEAR(G32_GetTextExtentPoint(device, u"Hamburg").cx, natural * 2, 3);
}

// Names in a script that has no slanted font came out as boxes.
TEST(Drawing, SlantedTextHasTheLettersOfUprightText) {
    const auto draw = [](std::u16string_view text, std::uint8_t italic) {
        return OnBitmap([&](Device device) {
            DC32_SelectFont(device,
                            Font32_Create({.height = -100, .italic = italic, .face = u"Times New Roman"}));
            DC_ExtTextOut(device, 50, 50, 0, nullptr, text);
        });
    };
    // Each string holds two different letters of one script.
    for (const std::u16string_view letters :
         {u"\u0627\u0636", u"\u05D0\u05E9", u"\u0E1A\u0E0D", u"\u4E2D\u6751"}) {
        const auto first = letters.substr(0, 1), second = letters.substr(1);
        // Two letters that look alike when upright are both drawn as the box for a missing letter,
        // so no font has them here and nothing can be learned about the slanted ones.
        if (draw(first, 0) == draw(second, 0)) continue;  // this machine can't write them
        EXPECT_NE(draw(first, 1), draw(second, 1)) << int{letters[0]};
    }
    // Those of an Arabic word join, which makes it narrower.
    const ScreenDevice device;
    DC32_SelectFont(device, Font32_Create({.height = -100, .italic = 1, .face = u"Times New Roman"}));
    const auto width = [&](std::u16string_view text) { return G32_GetTextExtentPoint(device, text).cx; };
    // The same question for Arabic: without a font for it nothing joins, and the comparison would
    // fail for no good reason.
    if (draw(u"\u0644", 0) != draw(u"\u0636", 0)) {
        EXPECT_LT(width(u"\u0636\u0644"), width(u"\u0636") + width(u"\u0644"));
    }
}

TEST(Drawing, ListsTheFontsThatFilesName) {
    const std::vector<std::u16string> families = Font32_Families();
    for (const char16_t* face : {u"Times New Roman", u"Arial", u"Courier New"}) {
        EXPECT_EQ(std::count(families.begin(), families.end(), face), 1);
        // Bold and italic may come from different styles; what counts is that the family offers
        // both.
        bool bold = false, italic = false;
        for (const FontStyle& style : Font32_Styles(face)) {
            bold |= style.weight == 700;
            italic |= style.italic;
        }
        EXPECT_TRUE(bold && italic);
    }
    // An unknown family gives an empty list, not the styles of a substitute.
    EXPECT_TRUE(Font32_Styles(u"No Such Font").empty());
    // Where several makers have a family of one name, it is there once.
    for (const QString& family : QFontDatabase::families()) {
        // Qt writes such a family as "Name [Maker]", and the part before the bracket is what our
        // list must have.
        const std::u16string name = family.section(" [", 0, 0).toStdU16String();
        if (!family.contains('[')) continue;
        EXPECT_EQ(std::count(families.begin(), families.end(), name), 1) << family.toStdString();
        EXPECT_FALSE(Font32_Styles(name).empty()) << family.toStdString();
    }
}

TEST(Drawing, JustificationSpreadsOverTheBlanks) {
    const QImage spread = OnBitmap([](Device device) {
        DC_SetBkMode(device, TRANSPARENT);
        DC32_SelectFont(device, Font32_Create({.height = -40, .face = u"Arial"}));
        const int width = G32_GetTextExtentPoint(device, u"l l").cx;
        // Shares out the missing width over one blank, so the text is exactly 200 wide. Measuring
        // has to count it too, or reports would misplace what follows.
        DC_SetTextJustification(device, 200 - width, 1);
        EXPECT_EQ(G32_GetTextExtentPoint(device, u"l l").cx, 200);
        DC_ExtTextOut(device, 0, 0, 0, nullptr, u"l l");
        // The setting stays with the device until it is taken back; the text then has its old
        // width.
        DC_SetTextJustification(device, 0, 0);
        EXPECT_EQ(G32_GetTextExtentPoint(device, u"l l").cx, width);
    });
    // The last dark column at half height is the right edge of the second l. It must lie close to
    // 200; an extra width put behind the text instead of into the blank would leave it far to the
    // left.
    int last = 0;
    for (int x = 0; x < kWidth; ++x)
        if (qGray(spread.pixel(x, 20)) < 128) last = x;
    EXPECT_NEAR(last, 196, 4);
}

TEST(Drawing, InvertedTwiceIsAsBefore) {
    const auto draw = [](int times) {
        return OnBitmap([times](Device device) {
            DrawPage(device);
            for (int i = 0; i < times; ++i) {
                G32_InvertRect(device, {500, 500, 7000, 3000});
                // Ends with each pass, so the mode, the pen and the brush don't reach the next one
                // or the fill at the end.
                SavedDevice saved(device);
                // The result is NOT (pen XOR ground). With a black pen, which is 0, that is the
                // inverted ground, so drawing the same again restores it.
                DC_SetROP2(device, R2_NOTXORPEN);
                DC_SelectPen(device, Pen32_Create(PS_SOLID, 48, 0));
                DC_SelectBrush(device, Brush(NULL_BRUSH));
                G32_Rectangle(device, {1000, 200, 9000, 9000});
                G32_MoveToEx(device, 0, 0);
                G32_LineTo(device, 9000, 5000);
                G32_DrawFocusRect(device, {300, 300, 3000, 1000});
            }
            // What comes afterwards is drawn as ever.
            G32_FillRect(device, {12000, 8000, 13000, 9000}, Brush_Create(Color_FromRGB(0, 128, 0)));
        });
    };
    const QImage plain = draw(0);
    EXPECT_NE(draw(1), plain);
    // Compared exactly, without tolerance: a smoothed edge or a pixel touched twice in one pass
    // would show here.
    EXPECT_EQ(draw(2), plain);
}

TEST(Drawing, PartsOfRingsLieWhereTheirAnglesSay) {
    constexpr double pi = std::numbers::pi;
    constexpr QRgb white = 0xFFFFFFFF, frame = 0xFF000000, fill = 0xFFFF0000, shadow = 0xFF0000FF;
    // Angles run against the clock from the right, while y grows downwards, so this quarter lies
    // at positive x and negative y.
    const RingSegment upper_right{1200, 3600, 0, pi / 2};
    const struct {
        const char* what;
        RingSegment segment;
        ArcFrame style;
        // In units of kInches100; a pixel is 25 of them.
        Point at;  // from the centre
        QRgb color;
    } cases[] = {
        {"inside", upper_right, ArcFrameLine, {1700, -1700}, fill},
        {"the other way round", upper_right, ArcFrameLine, {1700, 1700}, white},
        {"the hole", upper_right, ArcFrameLine, {400, -400}, white},
        {"the frame", upper_right, ArcFrameLine, {2400, -50}, frame},
        {"beside the frame", upper_right, ArcFrameLine, {2400, 25}, white},
        {"no frame", upper_right, ArcFrameNone, {2400, -50}, fill},
        {"the second line", upper_right, ArcFrameDouble, {2400, -350}, frame},
        {"a notch", upper_right, ArcFrameNotched, {3550, -50}, white},
        {"the shadow", upper_right, ArcFrameShadow, {2400, 100}, shadow},
        {"across angle 0", {1200, 3600, 1.75 * pi, pi / 4}, ArcFrameLine, {2400, 0}, fill},
        {"not the long way", {1200, 3600, 1.75 * pi, pi / 4}, ArcFrameLine, {-2400, 0}, white},
        {"a disc has no seam", {0, 3600, 0, 2 * pi}, ArcFrameLine, {25, 0}, fill},
        {"a ring has a hole", {1200, 3600, 0, 2 * pi}, ArcFrameLine, {25, 0}, white},
    };
    for (const auto& c : cases) {
        // The pen is 100 units or 4 pixels wide and lies inside the segment: at y = -50 the frame
        // is hit, at 25 there is white. From 1.75 pi to pi / 4 the part passes angle 0, so it
        // covers the right side and not the left.
        const QImage image = OnBitmap([&](Device device) {
            DC_SetMapping(device, kInches100);
            G32_SetOffset(device, 4800, 4800);
            G32_FilledArc(device, c.segment,
                          {c.style, Pen32_Create(PS_SOLID, 100, 0), Brush_Create(Color_FromRGB(255, 0, 0)),
                           Brush_Create(Color_FromRGB(0, 0, 255)), 200});
        });
        // For a point at 2400, -50 this reads pixel 288, 190.
        EXPECT_EQ(image.pixel((4800 + c.at.x) / 25, (4800 + c.at.y) / 25), c.color) << c.what;
    }

    const auto selected = [&](int times) {
        return OnBitmap([&](Device device) {
            DrawPage(device);
            G32_SetOffset(device, 4800, 4800);
            // Inverting the same part twice must give the page back exactly, as selecting and
            // deselecting does.
            for (int i = 0; i < times; ++i) G32_InvertFilledArc(device, upper_right);
        });
    };
    EXPECT_NE(selected(1), selected(0));
    EXPECT_EQ(selected(2), selected(0));
}

TEST(Drawing, WithoutAColorOnlyTextsShow) {
    const auto write = [](Device device) { DC_ExtTextOut(device, 10, 60, 0, nullptr, u"Anna"); };
    const QImage image = OnBitmap([&](Device device) {
        // A pen without a color draws nothing, so the rectangle stays away. A text without one is
        // written as on a device where no color was set.
        DC_SelectPen(device, Pen32_Create(PS_SOLID, 3, NO_COLOR));
        G32_Rectangle(device, {10, 10, 50, 50});
        DC_SetTextColor(device, NO_COLOR);
        DC_SetBkColor(device, NO_COLOR);
        write(device);
    });
    EXPECT_EQ(image, OnBitmap(write));
}

TEST(Drawing, MappingGoesThereAndBack) {
    const BitmapRef bitmap = Bitmap_Create(10, 10);
    BitmapDevice device(bitmap);
    // A view scrolled to 5000 with a left margin of 600: whole inches in the window origin, the rest in
    // pixels.
    const Mapping scrolled{{2400, 0}, {2400, 2400}, {-80, 0}, {96, 96}};
    DC_SetMapping(device, scrolled);
    // (4400 - 2400) * 96 / 2400 is 80, and the viewport origin takes 80 away again. 4400 is the
    // scroll position 5000 less the margin of 600.
    EXPECT_EQ(G32_LPtoDP(device, Point{4400, 0}), (Point{0, 0}));
    EXPECT_EQ(G32_DPtoLP(device, Point{0, 0}), (Point{4400, 0}));
    for (const Mapping& mapping :
         {kInches100, scrolled, Mapping{{-36, -36}, {2400, 2400}, {7, 9}, {33, 200}}}) {
        DC_SetMapping(device, mapping);
        // Starts from pixels, because a unit is finer than a pixel in all three mappings. The way
        // back from a unit would lose what rounding to pixels cuts off.
        for (const Point pixel : {Point{0, 0}, {1, 1}, {640, 480}, {-17, 12345}})
            EXPECT_EQ(G32_LPtoDP(device, G32_DPtoLP(device, pixel)), pixel);
    }
    // The last mapping of the loop is still set: 2400 units are 33 pixels wide and 200 high.
    // Lengths leave the origins out.
    EXPECT_EQ(G32_DeviceWid(device, 2400), 33);
    EXPECT_EQ(G32_DeviceHgt(device, 2400), 200);
}

TEST(Drawing, ClipsAndPutsTheClippingBack) {
    const QImage image = OnBitmap([](Device device) {
        {
            SavedDevice saved(device);
            DC_IntersectClipRect(device, {10, 10, 40, 40});
            // The second call narrows the first clipping and doesn't replace it; what remains is
            // 20 to 40 across and 10 to 40 down.
            DC_IntersectClipRect(device, {20, 0, 60, 60});
            EXPECT_EQ(DC_GetClipBox(device), (Rect{20, 10, 40, 40}));
            G32_FillRect(device, {0, 0, 100, 100}, Brush(BLACK_BRUSH));
        }
        // Outside of the clipping, so it shows only if the end of the block has put the old one
        // back.
        G32_FillRect(device, {90, 90, 100, 100}, Brush(BLACK_BRUSH));
    });
    // Left and upper edges belong to a rectangle, right and lower ones don't: 20 is black, 19 and
    // 40 are white.
    EXPECT_EQ(qGray(image.pixel(19, 20)), 255);
    EXPECT_EQ(qGray(image.pixel(20, 10)), 0);
    EXPECT_EQ(qGray(image.pixel(40, 20)), 255);
    EXPECT_EQ(qGray(image.pixel(95, 95)), 0);
}

TEST(Drawing, LinesInRectanglesWrapAndCount) {
    const ScreenDevice device;
    DC32_SelectFont(device, Font32_Create({.height = -16, .face = u"Arial"}));
    const int line = DC_GetTextMetrics(device).height;
    const auto width = [&](std::u16string_view text) { return G32_GetTextExtentPoint(device, text).cx; };
    const struct {
        const char16_t* text;
        int format;
        int lines;
        const char16_t* longest;
    } cases[] = {
        {u"one two three", DT_WORDBREAK, 2, u"one two"},
        {u"one two three", DT_SINGLELINE, 1, u"one two three"},
        {u"a\r\nb\nc", 0, 3, u"b"},
        {u"&File && more", DT_SINGLELINE, 1, u"File & more"},
        {u"&File && more", DT_SINGLELINE | DT_NOPREFIX, 1, u"&File && more"},
        {u"Incomprehensibilities", DT_WORDBREAK, 1, u"Incomprehensibilities"},
        {u"", DT_WORDBREAK, 1, u""},
    };
    for (const auto& c : cases) {
        // Wide enough for "one two " and one pixel more, so the third word has to go to the next
        // line.
        Rect rect{5, 5, 5 + width(u"one two ") + 1, 10};
        // DT_CALCRECT draws nothing. It returns the height and fits the rectangle to the longest
        // line, even beyond its old width, as for a single line or a word that can't be broken. An
        // empty text still counts as one line.
        EXPECT_EQ(DrawText(device, c.text, rect, c.format | DT_CALCRECT), c.lines * line);
        EXPECT_EQ(rect, (Rect{5, 5, 5 + width(c.longest), 5 + c.lines * line}));
    }
}

// Paints itself grey, with a black bar where it is asked to.
LResult BarProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message != WM_PAINT) return Window_DefProc(window, message, wParam, lParam);
    // Painting is limited to the part of the window that has become invalid; the test below relies
    // on this.
    const PaintDevice device(window);
    G32_FillRect(device, {0, 0, 10, 100}, Brush(BLACK_BRUSH));
    return 0;
}

TEST(Drawing, StaysInAWindowUntilItIsPaintedAgain) {
    RegisterClass({.name = "Bar", .background = BACKGROUND_WHITE, .procedure = BarProc});
    const Window window = Window_CreateEx(0, "Bar", u"", WS_POPUP | WS_VISIBLE, 0, 0, 100, 100, nullptr, 0);
    Window_Update(window);
    // Reads what the window keeps, not what is on the screen. On a desktop with scaling one unit
    // covers several pixels, so the middle of it is taken.
    const auto grey = [&](int x, int y) {
        const Surface& surface = *Window_Surface(window);
        return qGray(surface.image().pixel(static_cast<int>((x + 0.5) * surface.scale()),
                                           static_cast<int>((y + 0.5) * surface.scale())));
    };
    EXPECT_EQ(grey(5, 50), 0);
    EXPECT_EQ(grey(50, 50), 255);
    // Asks the widget to draw itself through Qt, which must give the same as the kept surface.
    const QImage seen = Widget_As<QWidget>(window)->grab().toImage();
    EXPECT_EQ(qGray(seen.pixel(5, 50)), 0);
    EXPECT_EQ(qGray(seen.pixel(50, 50)), 255);

    // Drawn outside of WM_PAINT and kept nevertheless: the first pass turns white to black, the
    // second back to white.
    for (const int expected : {0, 255}) {
        G32_InvertRect(ScreenDevice(window), {40, 40, 60, 60});
        EXPECT_EQ(grey(50, 50), expected);
    }
    // Covers the bar as well, so that it is known afterwards which parts were painted again.
    G32_FillRect(ScreenDevice(window), {0, 0, 100, 100}, Brush(GRAY_BRUSH));
    EXPECT_EQ(grey(5, 50), 128);
    Window_InvalidateRect(window, {0, 0, 20, 50});
    Window_Update(window);
    EXPECT_EQ(grey(5, 10), 0);
    EXPECT_EQ(grey(15, 10), 255);
    EXPECT_EQ(grey(5, 60), 128);  // outside of what had to be painted

    // Moves the contents up by 10: what is at 45 now was at 55 and grey, what is at 35 was at 45
    // and black.
    ScrollWindow(window, 0, -10);
    EXPECT_EQ(grey(5, 45), 128);
    EXPECT_EQ(grey(5, 35), 0);
    Window_Destroy(window);
}

TEST(Printing, WritesPagesOfTheRightPaper) {
    const struct {
        int paper, orientation;
        const char* size;
    } cases[] = {{9, 1, "595 x 842 pts"},
                 {1, 2, "792 x 612 pts"},
                 {Printer_PaperOfSize(1000, 1500), 1, "283 x 425 pts"}};
    for (const auto& c : cases) {
        PrinterMode mode;
        // Only the members named in fields count; the others are ignored even if they are set.
        mode.fields = DM_PAPERSIZE | DM_ORIENTATION;
        mode.paper_size = c.paper;
        mode.orientation = c.orientation;
        PdfPrinter printer(mode);
        const std::string file = TempFile("paper.pdf");
        ASSERT_EQ(DC_StartDoc(printer.device, u"Two pages", file), PrintDone);
        for (int page = 0; page < 2; ++page) {
            ASSERT_EQ(DC_StartPage(printer.device), PrintDone);
            DrawPage(printer.device);
            ASSERT_EQ(DC_EndPage(printer.device), PrintDone);
        }
        ASSERT_EQ(DC_EndDoc(printer.device), PrintDone);
        const std::string info = OutputOf("pdfinfo " + file);
        EXPECT_NE(info.find(c.size), std::string::npos) << info;
        EXPECT_NE(info.find("Pages:           2"), std::string::npos) << info;
    }
}

TEST(Printing, APrinterGetsOnlyWhatItCanDo) {
    const struct {
        PrinterMode wanted;
        int paper, orientation, color;
    } cases[] = {
        {{.fields = DM_PAPERSIZE, .paper_size = DMPAPER_A4}, DMPAPER_A4, DMORIENT_PORTRAIT, DMCOLOR_COLOR},
        {{.fields = DM_PAPERSIZE | DM_ORIENTATION | DM_COLOR,
          .orientation = DMORIENT_LANDSCAPE,
          .paper_size = Printer_PaperOfSize(8410, 11890),
          .color = DMCOLOR_MONOCHROME},
         Printer_PaperOfSize(8410, 11890),
         DMORIENT_LANDSCAPE,
         DMCOLOR_MONOCHROME},
        {{.fields = DM_PAPERSIZE | DM_SCALE, .orientation = DMORIENT_LANDSCAPE, .paper_size = 5, .scale = 50},
         5,
         DMORIENT_PORTRAIT,
         DMCOLOR_COLOR}};
    for (const auto& c : cases) {
        // In the last case landscape is set but not named in fields, so the paper stays upright.
        // Scaling is named, but this printer can't do it, so the flag has to be gone from the
        // result.
        const PrinterMode mode = Printer_Validate(PdfPrinterName, c.wanted);
        EXPECT_EQ(mode.paper_size, c.paper);
        EXPECT_EQ(mode.orientation, c.orientation);
        EXPECT_EQ(mode.color, c.color);
        EXPECT_EQ(mode.duplex, DMDUP_SIMPLEX);
        EXPECT_EQ(mode.copies, 1);
        EXPECT_FALSE(mode.fields & DM_SCALE);
    }
    EXPECT_EQ(Printer_List().back(), PdfPrinterName);
    EXPECT_FALSE(Printer_Exists("no such printer"));
    std::u16string names;
    // Joined with bars, so that the checks below see the order of the sizes and not just that they
    // are there.
    for (const PaperSize& paper : Printer_PaperSizes(PdfPrinterName)) names += paper.name + u'|';
    EXPECT_TRUE(names.starts_with(u"Letter")) << ToUtf8(names);
    EXPECT_TRUE(names.ends_with(u"|A1|A0|2A0|")) << ToUtf8(names);
}

TEST(Printing, APictureComesWithoutTheTextsOfItsFile) {
    std::string jpeg = Image_EncodeJpeg(Image_Draw({200, 200}, DrawPage), 90);
    // Puts a comment segment right behind the two bytes that open a JPEG file. Its length of 8
    // counts the two length bytes and the six letters. The explicit 10 is needed because the
    // string has a zero byte in it.
    jpeg.insert(2, std::string("\xFF\xFE\0\x08SECRET", 10));
    PdfPrinter printer;
    const std::string file = TempFile("picture.pdf");
    ASSERT_EQ(DC_StartDoc(printer.device, u"Picture", file), PrintDone);
    DC_StartPage(printer.device);
    Image_Paint(printer.device, {0, 0, 2000, 2000}, Image_Decode(jpeg));
    DC_EndPage(printer.device);
    ASSERT_EQ(DC_EndDoc(printer.device), PrintDone);
    const std::string pdf = File_ReadAll(file).value();
    // DCTDecode is the PDF filter for JPEG data: the picture goes in still compressed, yet without
    // the comment.
    EXPECT_NE(pdf.find("DCTDecode"), pdf.npos);
    EXPECT_EQ(pdf.find("SECRET"), pdf.npos);
}

TEST(Printing, PhotosKeepTheirQuality) {
    QImage photo(300, 300, QImage::Format_RGB32);
    for (int y = 0; y < 300; ++y)
        for (int x = 0; x < 300; ++x)
            photo.setPixel(x, y,
                           qRgb(128 + 100 * std::sin(x / 5.0), 128 + 100 * std::cos(y / 7.0), (x + y) / 3));
    PdfPrinter printer;
    const std::string file = TempFile("photo.pdf");
    ASSERT_EQ(DC_StartDoc(printer.device, u"Photo", file), PrintDone);
    DC_StartPage(printer.device);
    DC_SetMapping(printer.device, InchesOn(printer.device));
    // 300 pixels on one inch.
    Image_Paint(printer.device, {0, 0, 2400, 2400}, Image_FromQt(photo));
    DC_EndPage(printer.device);
    ASSERT_EQ(DC_EndDoc(printer.device), PrintDone);
    ASSERT_EQ(std::system(("pdfimages -png " + file + " " + TempFile("photo")).c_str()), 0);
    const QImage printed(QString::fromStdString(TempFile("photo-000.png")));
    // The picture must be in the file with all its pixels, not brought down to the resolution of a
    // screen.
    ASSERT_EQ(printed.size(), photo.size());
    double difference = 0;
    for (int y = 0; y < 300; ++y)
        for (int x = 0; x < 300; ++x)
            difference += std::abs(qRed(printed.pixel(x, y)) - qRed(photo.pixel(x, y)));
    // The mean difference of the red parts, on a scale to 255. A few units are allowed for
    // compression.
    EXPECT_LT(difference / 300 / 300, 4);
}

TEST(Printing, TurnsThePaperBetweenPages) {
    PdfPrinter printer({.fields = DM_PAPERSIZE, .paper_size = DMPAPER_A4});
    const std::string file = TempFile("turned.pdf");
    ASSERT_EQ(DC_StartDoc(printer.device, u"Book", file), PrintDone);
    for (const int orientation : {DMORIENT_PORTRAIT, DMORIENT_LANDSCAPE}) {
        // The paper can be changed only between pages, so this comes before DC_StartPage. Only the
        // orientation is named; the A4 from above must stay.
        DC_Reset(printer.device, {.fields = DM_ORIENTATION, .orientation = orientation});
        DC_StartPage(printer.device);
        DrawPage(printer.device);
        DC_EndPage(printer.device);
    }
    ASSERT_EQ(DC_EndDoc(printer.device), PrintDone);
    const std::string info = OutputOf("pdfinfo -l 2 " + file);
    EXPECT_NE(info.find("1 size:  595 x 842"), std::string::npos) << info;
    EXPECT_NE(info.find("2 size:  842 x 595"), std::string::npos) << info;
}

TEST(Printing, ReadersFindTheWordsOfAPdf) {
    // More letters than one font of the file holds, then what its strings have to mark, and letters that
    // join.
    std::u16string many;
    // 400 letters, cut below into strings of 130, 130 and 140.
    for (char16_t c = 0xC0; c < 0x250; ++c) many += c;
    const std::u16string lines[] = {
        many.substr(0, 130),   many.substr(130, 130),
        many.substr(260),      u"Anna (née \\ Müller) 1850–1910",
        u"Ελένη Иван",         u"דוד כהן",
        u"محمد أحمد",          u"José",
        u"fianX\u030C office", u"\U00010280\U00010281\U00010282"};  // in no usual font
    const std::string text =
        OutputOf("pdftotext " + Printed([&](Device device) {
                     DC32_SelectFont(device, Font32_Create({.height = -160, .face = u"DejaVu Sans"}));
                     int y = 0;
                     for (const std::u16string& line : lines) {
                         // As reports do it: each word by itself, and spaces that are stretched.
                         std::u16string_view rest = line;
                         for (int x = 0; !rest.empty(); x += 20) {
                             // Up to the next blank, or to the end if find returns npos. At a
                             // blank the length would be 0 and the loop would never end, so at
                             // least one character is taken: "Anna", then " ", then "(née".
                             const std::size_t end =
                                 std::max<std::size_t>(1, std::min(rest.find(u' '), rest.size()));
                             // Lines that begin with Hebrew or anything of a higher code stay
                             // whole, since their words can't simply be set from left to right.
                             const std::u16string_view word = line[0] > 0x590 ? rest : rest.substr(0, end);
                             DC_ExtTextOut(device, x, y, 0, nullptr, word);
                             // The next word begins where this one ends, and the loop adds 20
                             // units more, as stretched blanks do.
                             x += G32_GetTextExtentPoint(device, word).cx;
                             rest.remove_prefix(word.size());
                         }
                         y += 480;
                     }
                 }) +
                 " -");
    // Each line must be found as a whole, blanks included, although its words were drawn one by
    // one.
    for (const std::u16string& line : lines)
        EXPECT_NE(text.find(ToUtf8(line)), text.npos) << ToUtf8(line) << text;
}

// Three letters of a word are drawn as four glyphs, in another order. Readers that know nothing but the
// letters of each glyph had question marks there, as in all Tamil and Hindi names.
TEST(Printing, LettersThatAreDrawnTogetherCanBeCopied) {
    const std::u16string water = u"\u0E99\u0EC9\u0EB3 office";  // Lao
    // The letters must come back in the order in which they were typed, not in that of the glyphs.
    const std::string pages = ReadPages(Printed([&](Device device) {
        DC32_SelectFont(device, Font32_Create({.height = -160, .face = u"DejaVu Sans"}));
        DC_ExtTextOut(device, 0, 0, 0, nullptr, water);
    }));
    EXPECT_NE(pages.find(ToUtf8(water)), pages.npos) << pages;
}

// Some readers copy words in the order in which a file has them.
TEST(Printing, WordsFromRightToLeftAreWrittenInTheirOrder) {
    const std::u16string text = u"דוד (בן) כהן";
    // With -raw, pdftotext keeps the order of the file instead of sorting the words by their
    // place.
    std::u16string raw = ToUtf16(OutputOf("pdftotext -raw " + Printed([&](Device device) {
                                              DC32_SelectFont(device, Font32_Create({.height = -160}));
                                              DC_ExtTextOut(device, 0, 0, 0, nullptr, text);
                                          }) +
                                          " -"));
    // Blanks, line ends and invisible marks of direction may differ from reader to reader; only
    // letters and brackets are compared.
    std::erase_if(raw, [](char16_t c) { return c <= u' ' || (c >= 0x2000 && c < 0x2070); });
    EXPECT_EQ(ToUtf8(raw), "דוד(בן)כהן");
    const auto look = [](std::u16string_view sign) {
        return OnBitmap([&](Device device) { DC_ExtTextOut(device, 10, 10, 0, nullptr, sign); });
    };
    // Between letters that run from right to left an opening bracket is drawn mirrored. The
    // invisible mark in front says so when the bracket stands alone.
    EXPECT_EQ(look(u"\u200F("), look(u")")) << "cut off from such a text";
}

// The second was put behind the first.
TEST(Printing, TextsOfTwoFontsAtOnePlaceLieOnEachOther) {
    const std::string words =
        OutputOf("pdftotext -bbox " + Printed([](Device device) {
                     // Both letters start at the same point, so their boxes must have the same
                     // left edge.
                     for (const char16_t* face : {u"Times New Roman", u"Courier New"}) {
                         DC32_SelectFont(device, Font32_Create({.height = -480, .face = face}));
                         DC_ExtTextOut(device, 2400, 2400, 0, nullptr, u"O");
                     }
                 }) +
                 " - | grep -o 'xMin=[^ ]*' | uniq | wc -l");
    // uniq merges equal neighbours, so one line is left if both edges agree and two if they don't.
    EXPECT_EQ(words, "1\n");
}

// They left a gap.
TEST(Printing, EmojiAreOnPaperToo) {
    Ui_Initialize();  // a font can be added only then
    const std::string font = SourceFolder() + "/tests/platform/ui/drawing/red_pictures.ttf";  // a red square
    ASSERT_GE(QFontDatabase::addApplicationFont(QString::fromStdString(font)), 0);
    const std::string file = Printed([](Device device) {
        DC32_SelectFont(device, Font32_Create({.height = -2400, .face = u"Red Pictures"}));
        // Each square is 2400 units or one inch wide, which makes 24 pixels at the 24 per inch
        // used below.
        DC_ExtTextOut(device, 0, 0, 0, nullptr, u"\U0001F600 \U0001F600");
    });
    ASSERT_EQ(std::system(("pdftoppm -r 24 -png -singlefile " + file + " " + TempFile("emoji")).c_str()), 0);
    const QImage paper(QString::fromStdString(TempFile("emoji.png")));
    int red = 0;
    // White paper has full green and a red square hardly any. Row 18 cuts through both squares, so
    // 48 pixels are expected.
    for (int x = 0; x < paper.width(); ++x) red += paper.pixelColor(x, 18).green() < 50;
    EXPECT_NEAR(red, 2 * 24, 4);
}

TEST(Printing, AnAbortedDocumentLeavesTheOldFileAlone) {
    const std::string file = TempFile("kept.pdf");
    std::filesystem::remove(file);
    {
        std::FILE* const old = std::fopen(file.c_str(), "w");
        std::fputs("old", old);
        std::fclose(old);
    }
    {
        // The block ends the printer's life before the files are looked at, so its cleaning up is
        // covered as well.
        PdfPrinter printer;
        ASSERT_EQ(DC_StartDoc(printer.device, u"x", file), PrintDone);
        DC_StartPage(printer.device);
        DrawPage(printer.device);
        DC_AbortDoc(printer.device);
        // An aborted document takes no more pages; the call reports that with a negative value.
        EXPECT_LT(DC_StartPage(printer.device), 0);
    }
    // Still the three letters of "old": a new document may replace a file only when it is
    // complete.
    EXPECT_EQ(std::filesystem::file_size(file), 3u);
    EXPECT_FALSE(std::filesystem::exists(file + ".part"));
    PdfPrinter printer;
    // A folder that doesn't exist must be reported at the start, not after all pages are drawn.
    EXPECT_LT(DC_StartDoc(printer.device, u"x", TempFile("no such folder/x.pdf")), 0);
}

TEST(Printing, AsksWhereThePdfGoes) {
    const std::string file = TempFile("asked.pdf");
    std::filesystem::remove(file);
    RegisterClass({.name = "Bar", .background = BACKGROUND_WHITE, .procedure = BarProc});
    const Window owner =
        Window_CreateEx(0, "Bar", u"Chart", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 600, 500, nullptr, 0);
    PdfPrinter printer;
    const std::string documents = std::filesystem::path(Desktop_DocumentsFolder()).parent_path();
    // The title is offered as the file name. A slash would split it into folder and file, so
    // "Smith/Miller" becomes "Smith-Miller.pdf".
    Drive_Play("expect \"Smith-Miller.pdf\"\nexpect \"" + documents + "\"\nfile " + file);
    EXPECT_EQ(DC_StartDoc(printer.device, u"Smith/Miller"), PrintDone);
    Drive_Finish();
    DC_StartPage(printer.device);
    DC_EndPage(printer.device);
    EXPECT_EQ(DC_EndDoc(printer.device), PrintDone);
    EXPECT_TRUE(std::filesystem::exists(file));

    Drive_Play("key Esc");
    // Leaving the file dialog has a result of its own, so callers can tell it from a failure. The
    // same device is used again after a finished document.
    EXPECT_EQ(DC_StartDoc(printer.device, u"x"), PrintUserAborted);
    Drive_Finish();
    Window_Destroy(owner);
}

TEST(Bitmaps, EveryPictureAmongTheResourcesIsThere) {
    int count = 0;
    for (const auto& entry : std::filesystem::directory_iterator(SourceFolder() + "/resources/bitmaps")) {
        const BitmapRef bitmap = Bitmap_Load(entry.path().stem().string());
        const QImage image = Bitmap_ToImage(*bitmap, {}, 1);
        EXPECT_EQ(image.width(), Bitmap_Size(*bitmap).cx);
        QImage empty(image.size(), image.format());
        empty.fill(Qt::transparent);
        // Both sides are compared as truth values: the blank picture must be empty, and all others
        // must show something.
        EXPECT_EQ(image == empty, entry.path().stem() == "VKWBmpBlank") << entry.path();
        ++count;
    }
    // Without this an empty folder would let the test pass without looking at a picture.
    EXPECT_GT(count, 80);
    const ErrorQuiet quiet;
    EXPECT_THROW(Bitmap_Load("NoSuchPicture"), ProgramError);
}

// Somebody's own drawing, as a coat of arms with its motto.
TEST(Bitmaps, DrawingsHaveTheirTexts) {
    const auto draw = [](const std::string& words) {
        const PicImage image = Image_FromDrawing(
            "<svg xmlns='http://www.w3.org/2000/svg' width='60' height='20'><rect width='60' height='20' "
            "fill='white'/><text x='2' y='16' font-size='16'>" +
                words + "</text></svg>",
            {60, 20});
        // Counts dark pixels, so the test doesn't depend on the exact shape of the letters in the
        // font at hand.
        int dark = 0;
        for (int x = 0; x < 60; ++x)
            for (int y = 0; y < 20; ++y) dark += Color_Green(Image_GetPixel(image, {x, y})) < 128;
        return dark;
    };
    EXPECT_EQ(draw(""), 0);
    // The ampersand comes as an XML entity; more ink than for "A" alone shows that the text behind
    // the letter was drawn too.
    EXPECT_GT(draw("A &amp; B"), draw("A"));
    EXPECT_GT(draw("A"), 10);
}

TEST(Bitmaps, KeepWhatLiesUnderTheirTransparentParts) {
    // Only the middle 4 x 4 pixels are filled below; the rim of 2 stays transparent.
    const BitmapRef dot = Bitmap_Create(8, 8);
    {
        BitmapDevice device(dot);
        G32_FillRect(device, {2, 2, 6, 6}, Brush_Create(Color_FromRGB(255, 0, 0)));
    }
    const auto paint = [&](BitmapState state) {
        return OnBitmap([&, state](Device device) {
            G32_FillRect(device, {0, 0, 50, 50}, Brush_Create(Color_FromRGB(0, 0, 255)));
            // Painted at twice its size: the red part covers 14 to 22 on the page, so pixel 11
            // lies on the transparent rim and must stay blue, while 18 lies in the middle.
            Bitmap_Paint(device, {10, 10, 26, 26}, *dot, state);
        });
    };
    const QImage normal = paint(BitmapNormal);
    EXPECT_EQ(normal.pixel(11, 11), qRgb(0, 0, 255));
    EXPECT_EQ(normal.pixel(18, 18), qRgb(255, 0, 0));
    const BrushRef pattern = Brush_CreatePattern(Bitmap_Load("BMSelectedBrush"));
    const auto fill = [&](int times) {
        return OnBitmap([&, times](Device device) {
            for (int i = 0; i < times; ++i) G32_FillRect(device, {0, 0, 20, 20}, pattern);
        });
    };
    // Filling again must change nothing. A pattern that was mixed with the ground, or that started
    // at another place each time, would grow denser.
    EXPECT_EQ(fill(3), fill(1));
    // The disabled state lets the ground through: over blue, red must fall below half and blue
    // stay above it.
    const QRgb pale = paint(BitmapDisabled).pixel(18, 18);
    EXPECT_LT(qRed(pale), 128);
    EXPECT_GT(qBlue(pale), 128);
}

}  // namespace
