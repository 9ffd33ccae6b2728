// Where texts stand beside their reference points and in their rectangles, and which pixels lines and shapes
// cover.

#include <gtest/gtest.h>

#include <functional>

#include "platform/ui/drawing/bitmap.h"
#include "platform/ui/internal/painting.h"

namespace {

// Checks on real pixels where the drawing functions put text, lines, frames and pictures. The
// tests draw through Draw, which gives a callback a fresh white bitmap and returns the result as
// an image. InkOf reduces such an image to the rectangle round its dark pixels, which is compared
// with the place expected; other tests read single pixels or compare whole images. Some calls of
// Draw serve only to measure the font inside a device, and their image is dropped. No drawing
// carries over into another, since each call makes its own bitmap and device.
constexpr int kWidth = 200, kHeight = 160;

// The callback finds transparent background mode and a 24 pixel Arial already selected, so a test
// changes only what it is about. Text measured in one call fits the text drawn in another, because
// both start from the same font.
QImage Draw(const std::function<void(Device)>& draw) {
    const BitmapRef bitmap = Bitmap_Create(kWidth, kHeight);
    {
        // The device lives in an inner block, so that it is destroyed before the bitmap is read
        // below.
        const BitmapDevice device(bitmap);
        G32_FillRect(device, {0, 0, kWidth, kHeight}, Brush(WHITE_BRUSH));
        DC_SetBkMode(device, TRANSPARENT);
        DC32_SelectFont(device, Font32_Create({.height = -24, .face = u"Arial"}));
        draw(device);
    }
    // RGB32 has no transparency, so pixel() gives 0xFF in its top byte. That is why the expected
    // colours in this file are written as 0xFFRRGGBB.
    return Bitmap_ToImage(*bitmap, {}, 1).convertToFormat(QImage::Format_RGB32);
}

// The smallest rectangle round all that isn't white.
Rect InkOf(const QImage& image, Rect part = {0, 0, kWidth, kHeight}) {
    // Stays empty if no dark pixel is found, which callers use to tell that nothing was drawn. The
    // limit of 200 leaves out pale edges of smoothed letters, and yellow as well: qGray makes (255
    // * 11 + 255 * 16) / 32 = 215 of it.
    Rect ink;
    for (int y = part.top; y < part.bottom; ++y)
        for (int x = part.left; x < part.right; ++x)
            if (qGray(image.pixel(x, y)) < 200) ink = Rect_Union(ink, {x, y, x + 1, y + 1});
    return ink;
}

// H has ink from edge to edge, and stands on its baseline.
constexpr char16_t kText[] = u"HH";

TEST(Places, TextsLieOnTheSideThatTheirAlignmentSays) {
    // Turns are in tenths of a degree against the clock. At 900 with TA_LEFT the text starts at
    // the point and runs upwards, so its ink is above (-1); the tops of its letters face left, so
    // the body lies to the right (1).
    const struct {
        int turned, align;
        int across, down;  // -1: before the point, 0: on both sides, 1: behind it
    } cases[] = {{0, TA_LEFT, 1, 1},      {0, TA_CENTER, 0, 1},   {0, TA_RIGHT, -1, 1},
                 {0, TA_BOTTOM, 1, -1},   {900, TA_LEFT, 1, -1},  {900, TA_RIGHT, 1, 1},
                 {1800, TA_LEFT, -1, -1}, {2700, TA_LEFT, -1, 1}, {2700, TA_CENTER, -1, 0}};
    for (const auto& c : cases) {
        const Rect ink = InkOf(Draw([&](Device device) {
            DC32_SelectFont(device, Font32_Create({.height = -24, .escapement = c.turned, .face = u"Arial"}));
            DC_SetTextAlign(device, c.align);
            DC_ExtTextOut(device, 100, 80, 0, nullptr, kText);
        }));
        // Ink rectangles exclude their right and bottom edges, so ink that ends at 100 still lies
        // wholly before the point 100. Ink from 88 to 112 is on both sides and gives 0.
        const auto side = [](int from, int to, int point) {
            return from >= point ? 1 : to <= point ? -1 : 0;
        };
        EXPECT_EQ(side(ink.left, ink.right, 100), c.across) << c.turned << ", " << c.align;
        EXPECT_EQ(side(ink.top, ink.bottom, 80), c.down) << c.turned << ", " << c.align;
    }
}

TEST(Places, TextsStandInTheirRectangles) {
    const Rect room{20, 30, 180, 130};
    int height = 0, ascent = 0;
    // Only measures: the expected places below depend on the height and ascent of the font that
    // Draw selects.
    Draw([&](Device device) {
        height = DC_GetTextMetrics(device).height;
        ascent = DC_GetTextMetrics(device).ascent;
    });
    // The rectangle reaches from 30 to 130, so its middle is 80. With a line height of 27, say, a
    // centred line begins at 80 - 13 = 67 and one at the bottom at 130 - 27 = 103.
    const int line = DT_SINGLELINE, top = 30, middle = 80 - height / 2, bottom = 130 - height;
    const struct {
        int format;
        int across;  // the middle of the ink
        int top;     // of the line
    } cases[] = {{line, -1, top},
                 {line | DT_CENTER, 0, top},
                 {line | DT_RIGHT, 1, top},
                 {line | DT_VCENTER, -1, middle},
                 {line | DT_VCENTER | DT_CENTER, 0, middle},
                 {line | DT_BOTTOM, -1, bottom}};
    for (const auto& c : cases) {
        const Rect ink = InkOf(Draw([&](Device device) {
            // A copy for each case, so that the comparisons below use the rectangle as it was,
            // whatever DrawText does with its own.
            Rect rect = room;
            DrawText(device, kText, rect, c.format);
        }));
        // The margins left and right of the ink. Up to four pixels are allowed at the aligned
        // side, since a letter may keep a little room before its first stem; centred text may
        // differ by three between both sides.
        const int left = ink.left - room.left, right = room.right - ink.right;
        EXPECT_TRUE(c.across < 0   ? left < 5
                    : c.across > 0 ? right < 5
                                   : std::abs(left - right) < 4)
            << c.format << ": " << left << ", " << right;
        // Ink has no line top to measure, but H ends on the baseline, so the bottom of the ink
        // must be the top of the line plus the ascent.
        EXPECT_NEAR(ink.bottom, c.top + ascent, 1) << c.format;
    }
}

TEST(Places, OneLetterIsUnderlined) {
    // The number is the index of the underlined letter once the & is gone. With -1 there is no &,
    // expected stays empty, and so must the ink below the baseline.
    const std::pair<const char16_t*, int> cases[] = {{u"&HIH", 0}, {u"H&IH", 1}, {u"HI&H", 2}, {u"HIH", -1}};
    for (const auto& [text, letter] : cases) {
        int baseline = 0;
        Rect expected;
        // The captures with an initializer make plain variables of the structured bindings, which
        // lambdas couldn't capture before C++20.
        const QImage image = Draw([&, text = text, letter = letter](Device device) {
            baseline = 10 + DC_GetTextMetrics(device).ascent;
            // Where the first letters of HIH end, counted from the left edge at 10. For letter 1
            // the line must reach from the end of H to the end of HI.
            const auto end_of = [&](int letters) {
                return 10 + G32_GetTextExtentPoint(device, std::u16string_view(u"HIH").substr(0, letters)).cx;
            };
            if (letter >= 0) expected = {end_of(letter), baseline + 1, end_of(letter + 1), baseline + 2};
            Rect rect{10, 10, 180, 60};
            DrawText(device, text, rect, DT_SINGLELINE);
        });
        // The letters end on the baseline, so from one row below it only the underline can show.
        // The baseline is set inside the callback and is valid only after Draw has returned.
        const Rect line = InkOf(image, {0, baseline + 1, kWidth, kHeight});
        EXPECT_NEAR(line.left, expected.left, 1) << letter;
        EXPECT_NEAR(line.right, expected.right, 1) << letter;
        EXPECT_EQ(line.height(), expected.height()) << letter;
    }
}

TEST(Places, LinesOfTextLieUnderAndThroughIt) {
    const auto ink = [](const LogFont& font) {
        return Draw([&](Device device) {
            DC32_SelectFont(device, Font32_Create(font));
            DC_ExtTextOut(device, 10, 10, 0, nullptr, u"H H");
        });
    };
    int baseline = 0, space = 0;
    Draw([&](Device device) {
        baseline = 10 + DC_GetTextMetrics(device).ascent;
        // The middle of the space in "H H": behind the left edge, the first H and half a space.
        space = 10 + G32_GetTextExtentPoint(device, u"H").cx + G32_GetTextExtentPoint(device, u" ").cx / 2;
    });
    const Rect gap{space, 0, space + 1, kHeight};  // between the letters only the line shows
    EXPECT_TRUE(InkOf(ink({.height = -24, .face = u"Arial"}), gap).empty());
    EXPECT_GE(InkOf(ink({.height = -24, .underline = 1, .face = u"Arial"}), gap).top, baseline);
    const Rect through = InkOf(ink({.height = -24, .strike_out = 1, .face = u"Arial"}), gap);
    EXPECT_FALSE(through.empty());
    // The line through the text must lie above the baseline, but not above the letters. With a
    // baseline at 32 its bottom is at most 28 and its top at least 18.
    EXPECT_LT(through.bottom, baseline - 3);
    EXPECT_GT(through.top, baseline - 15);
}

// As many letters as fit, and three dots.
TEST(Places, ATextThatIsTooWideEndsInDots) {
    // Each of the three script letters takes two char16_t units, so the search below also tries
    // beginnings that end in the middle of one.
    const std::u16string name = u"Wilhelmina \U0001D49C\U0001D49C\U0001D49C Smith";
    const auto written = [](std::u16string_view text) {
        return Draw([&](Device device) { DC_ExtTextOut(device, 0, 10, 0, nullptr, text); });
    };
    for (int width = 30; width < 200; width += 17) {
        const QImage image = Draw([&](Device device) {
            DC_ExtTextOutClipWithEllipsis(device, 0, 10, 0, {0, 0, width, 50}, name);
        });
        // Finds out how many units were kept by drawing ever longer beginnings with the dots
        // behind them, until one gives the same picture pixel for pixel. Reaching the full size
        // means that none did.
        std::size_t letters = 0;
        while (letters < name.size() && written(name.substr(0, letters) + u"\u2026") != image) ++letters;
        EXPECT_LT(letters, name.size()) << width;
        // The text must stay within the width and yet use it: at width 81 the ink has to end
        // between 47 and 81, so no letter that had room is given up.
        EXPECT_LE(InkOf(image).right, width);
        EXPECT_GT(InkOf(image).right, width - 35);
    }
}

TEST(Places, BackgroundsAreFilledAsFarAsTheyWereAskedFor) {
    constexpr QRgb yellow = 0xFFFFFF00, white = 0xFFFFFFFF;
    const Rect rect{10, 10, 190, 100};
    const struct {
        const char* what;
        int mode, options;
        const char16_t* text;
        QRgb cell, rest;  // beside the letters, and behind them in the rectangle
    } cases[] = {{"transparent", TRANSPARENT, 0, u"HH", white, white},
                 {"opaque", OPAQUE, 0, u"HH", yellow, white},
                 {"the rectangle", TRANSPARENT, ETO_OPAQUE, u"HH", yellow, yellow},
                 {"without a text", TRANSPARENT, ETO_OPAQUE, u"", yellow, yellow}};
    for (const auto& c : cases) {
        const QImage image = Draw([&](Device device) {
            DC_SetBkMode(device, c.mode);
            // Yellow is set in the transparent cases, too, so white there shows that the colour
            // wasn't used. ETO_OPAQUE fills the rectangle in spite of the transparent mode.
            DC_SetBkColor(device, Color_FromRGB(255, 255, 0));
            DC_ExtTextOut(device, 10, 10, c.options, &rect, c.text);
        });
        // 20, 11 is in the text's cell but above the ink of the letters, 180, 90 is in the
        // rectangle far from the text, and 5, 5 is outside both.
        EXPECT_EQ(image.pixel(20, 11), c.cell) << c.what;
        EXPECT_EQ(image.pixel(180, 90), c.rest) << c.what;
        EXPECT_EQ(image.pixel(5, 5), white) << c.what;
    }
}

// So that what meets in a chart meets on the screen, too.
TEST(Places, LinesAndFramesCoverWholePixels) {
    const Rect box{40, 40, 100, 80};
    const auto pen = [](int style, int width) {
        // Captures by value, because the function is called only after pen has returned and its
        // parameters are gone.
        return [=](Device device) {
            DC_SelectPen(device, Pen32_Create(style, width, 0));
            DC_SelectBrush(device, Brush_Create(Color_FromRGB(255, 255, 0)));
        };
    };
    // Thin lines leave out their end point: from 40 to 20 they cover 21 to 40. A pen of 4 reaches
    // two pixels round the line and beyond both ends, so 40 to 100 becomes 38 to 102.
    const auto line = [](int x, int y) {
        return [=](Device device) {
            G32_MoveToEx(device, 40, 40);
            G32_LineTo(device, x, y);
        };
    };
    const auto rectangle = [&](Device device) { G32_Rectangle(device, box); };
    // A rectangle's outline runs through 40 and 99, as its right and bottom edges are excluded.
    // Four pixels round 99 are 97 to 100, so the thick frame ends at 101. PS_INSIDEFRAME moves the
    // pen inwards instead, and at 30 wide the two sides meet in a box 40 high.
    const struct {
        const char* what;
        std::function<void(Device)> select, draw;
        Rect ink;
        QRgb inside;  // at 50, 50
    } cases[] = {
        {"thin to the right", pen(PS_SOLID, 0), line(100, 40), {40, 40, 100, 41}, qRgb(255, 255, 255)},
        {"thin to the left", pen(PS_SOLID, 0), line(20, 40), {21, 40, 41, 41}, qRgb(255, 255, 255)},
        {"thin down", pen(PS_SOLID, 0), line(40, 80), {40, 40, 41, 80}, qRgb(255, 255, 255)},
        {"thick", pen(PS_SOLID, 4), line(100, 40), {38, 38, 102, 42}, qRgb(255, 255, 255)},
        {"thick upwards", pen(PS_SOLID, 4), line(40, 10), {38, 8, 42, 42}, qRgb(255, 255, 255)},
        {"thin frame", pen(PS_SOLID, 0), rectangle, box, qRgb(255, 255, 0)},
        {"thick frame", pen(PS_SOLID, 4), rectangle, {38, 38, 101, 81}, qRgb(255, 255, 0)},
        {"dashed frame", pen(PS_DASH, 0), rectangle, box, qRgb(255, 255, 0)},
        {"frame inside", pen(PS_INSIDEFRAME, 4), rectangle, box, qRgb(255, 255, 0)},
        {"thick enough to fill it", pen(PS_INSIDEFRAME, 30), rectangle, box, qRgb(0, 0, 0)},
        {"outline", pen(PS_SOLID, 9), [&](Device device) { G32_FrameRect(device, box, Brush(BLACK_BRUSH)); },
         box, qRgb(255, 255, 255)},
        {"polygon", pen(PS_SOLID, 0),
         [&](Device device) {
             // A polygon's outline includes its corners, so 99 and 79 are needed to cover the same
             // pixels as a box that ends at 100 and 80.
             const Point corners[] = {{40, 40}, {99, 40}, {99, 79}, {40, 79}};
             G32_Polygon(device, corners);
         },
         box, qRgb(255, 255, 0)},
        {"ellipse", pen(PS_SOLID, 2), [&](Device device) { G32_Ellipse(device, box); }, box,
         qRgb(255, 255, 0)},
    };
    for (const auto& c : cases) {
        const QImage image = Draw([&](Device device) {
            c.select(device);
            c.draw(device);
        });
        // Stricter than InkOf: only pixels darker than 100 count, so one that a smoothed curve
        // covers by half, at about 127, doesn't widen the rectangle.
        Rect black;
        for (int y = 0; y < kHeight; ++y)
            for (int x = 0; x < kWidth; ++x)
                if (qGray(image.pixel(x, y)) < 100) black = Rect_Union(black, {x, y, x + 1, y + 1});
        EXPECT_EQ(black, c.ink) << c.what << ": " << black.left << " " << black.top << " " << black.right
                                << " " << black.bottom;
        EXPECT_EQ(image.pixel(52, 58), c.inside | 0xFF000000) << c.what;
    }
}

TEST(Places, APartOfAPictureIsThatPart) {
    const BitmapRef strip = Bitmap_Create(30, 10);  // red, green, blue
    {
        const BitmapDevice device(strip);
        int x = 0;
        for (const ColorRef color :
             {Color_FromRGB(255, 0, 0), Color_FromRGB(0, 255, 0), Color_FromRGB(0, 0, 255)}) {
            G32_FillRect(device, {x, 0, x + 10, 10}, Brush_Create(color));
            x += 10;
        }
    }
    const QImage image = Draw([&](Device device) {
        Bitmap_PaintPart(device, {10, 10, 50, 50}, *strip, {10, 0, 20, 10});
        Bitmap_Tile(device, {60, 60, 125, 75}, *strip);
    });
    // Green alone fills 10 to 50, as only the middle third was painted. The tiles begin at 60, 90
    // and 120 and are cut at 125: x 85 is 25 into the first, hence blue, and 122 is 2 into the
    // third, hence red. 127 and row 77 lie outside.
    const std::pair<QPoint, QRgb> pixels[] = {
        {{30, 30}, 0xFF00FF00}, {{55, 30}, 0xFFFFFFFF},  {{65, 65}, 0xFFFF0000},  {{85, 65}, 0xFF0000FF},
        {{95, 65}, 0xFFFF0000}, {{122, 72}, 0xFFFF0000}, {{127, 65}, 0xFFFFFFFF}, {{65, 77}, 0xFFFFFFFF}};
    for (const auto& [at, color] : pixels) EXPECT_EQ(image.pixel(at), color) << at.x() << ", " << at.y();
}

}  // namespace
