// Pictures turned, cut, toned and scaled, pixel by pixel.

#include "platform/ui/images/image.h"

#include <gtest/gtest.h>

#include <fstream>

#include "platform/ui/drawing/device.h"
#include "platform/ui/drawing/printed_page.h"

namespace {

// Checks picture operations on tiny images that are written as text, one letter for each pixel.
// Picture draws such a text into an image and InWords reads an image back, so that a turned or cut
// picture can be compared as a string. Both go through this table, in opposite directions, so no
// letter and no colour may stand in it twice. Tests of tones, sizes and files ask for single
// pixels or sizes instead, and the later ones put image files together in memory.
constexpr std::pair<char, ColorRef> kColors[] = {
    {'r', Color_FromRGB(255, 0, 0)}, {'g', Color_FromRGB(0, 255, 0)},     {'b', Color_FromRGB(0, 0, 255)},
    {'k', Color_FromRGB(0, 0, 0)},   {'w', Color_FromRGB(255, 255, 255)}, {'y', Color_FromRGB(255, 255, 0)}};

// "rg/bk" has red and green above blue and black.
PicImage Picture(std::string_view rows) {
    // Without a slash find gives npos, and the smaller value is the length of the whole text: "rb"
    // is 2 wide and 1 high.
    const int width = static_cast<int>(std::min(rows.find('/'), rows.size()));
    const int height = static_cast<int>(std::ranges::count(rows, '/')) + 1;
    // The 1 added to the width steps over the slash: in "rg/bk" the k at 1, 1 is letter 1 * 3 + 1
    // = 4. All rows must be as long as the first, and their letters must be in kColors.
    return Image_Draw({width, height}, [&](Device device) {
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                G32_FillRect(device, {x, y, x + 1, y + 1},
                             Brush_Create(std::ranges::find(kColors, rows[y * (width + 1) + x],
                                                            &std::pair<char, ColorRef>::first)
                                              ->second));
    });
}

std::string InWords(const PicImage& image) {
    if (!image) return "none";
    const Size size = PicImage_GetSize(image);
    std::string rows;
    for (int y = 0; y < size.cy; ++y) {
        if (y > 0) rows += '/';
        for (int x = 0; x < size.cx; ++x) {
            // Colours must match exactly, so a pixel that was blended or rounded shows as a
            // question mark.
            const auto color =
                std::ranges::find(kColors, Image_GetPixel(image, {x, y}), &std::pair<char, ColorRef>::second);
            rows += color == std::end(kColors) ? '?' : color->first;
        }
    }
    return rows;
}

// The picture is mirrored first and then turned clockwise by quarters: "rgb/kwy" becomes
// "bgr/ywk", and one turn puts its left column, read from below, on top as "yb".
TEST(Images, TurnAndMirror) {
    const struct {
        bool mirrored;
        int turns;
        const char* seen;
    } cases[] = {{false, 0, "rgb/kwy"}, {false, 1, "kr/wg/yb"}, {false, 2, "ywk/bgr"}, {false, 3, "by/gw/rk"},
                 {true, 0, "bgr/ywk"},  {true, 1, "yb/wg/kr"},  {true, 2, "kwy/rgb"}};
    for (const auto& each : cases)
        EXPECT_EQ(InWords(Image_Orient(Picture("rgb/kwy"), each.mirrored, each.turns)), each.seen)
            << each.mirrored << each.turns;
}

TEST(Images, AreCutWithinTheirEdges) {
    // Parts are cut to the picture of 3 by 2: from 2, 1 to 9, 9 only the last pixel is left. A
    // part that begins at the right edge holds nothing and gives no image.
    const std::pair<Rect, const char*> cases[] = {{{1, 0, 3, 1}, "gb"},
                                                  {{0, 1, 2, 2}, "kw"},
                                                  {{2, 1, 9, 9}, "y"},
                                                  {{-5, -5, 9, 9}, "rgb/kwy"},
                                                  {{3, 0, 5, 2}, "none"}};
    for (const auto& [part, seen] : cases) EXPECT_EQ(InWords(Image_Crop(Picture("rgb/kwy"), part)), seen);
}

TEST(Images, BecomeLighterPlainerAndGrey) {
    // Contrast works on the distance from 128: at 100, 64 becomes 128 - 64 * 1.5 = 32. Brightness
    // 100 adds about 64, and results stop at 0 and 255. With both, contrast comes first: all
    // becomes 128 and then white. Grey weighs red with 11/32, which makes 87 of 255.
    const struct {
        ImageTone tone;
        ColorRef before, after;
    } cases[] = {
        {{}, Color_FromRGB(64, 128, 192), Color_FromRGB(64, 128, 192)},
        {{.contrast = 100}, Color_FromRGB(64, 128, 192), Color_FromRGB(32, 128, 224)},
        {{.contrast = -200}, Color_FromRGB(0, 128, 255), Color_FromRGB(128, 128, 128)},
        {{.brightness = 100}, Color_FromRGB(64, 128, 255), Color_FromRGB(128, 192, 255)},
        {{.brightness = -200}, Color_FromRGB(64, 128, 255), Color_FromRGB(0, 1, 128)},
        {{.contrast = -200, .brightness = 200}, Color_FromRGB(0, 128, 255), Color_FromRGB(255, 255, 255)},
        {{.grey = true}, Color_FromRGB(255, 0, 0), Color_FromRGB(87, 87, 87)}};
    for (const auto& each : cases) {
        const PicImage image = Image_Draw({1, 1}, [&](Device device) {
            G32_FillRect(device, {0, 0, 1, 1}, Brush_Create(each.before));
        });
        const ColorRef after = Image_GetPixel(Image_Tone(image, each.tone), {0, 0});
        for (const auto part : {Color_Red, Color_Green, Color_Blue})
            EXPECT_NEAR(part(after), part(each.after), 1)
                << each.tone.contrast << " " << each.tone.brightness;
    }
}

// By the weights of qGray blue is 39 and yellow 215, so at 100 yellow turns white and at 250 only
// white itself does.
TEST(Images, OfTwoColorsAreWhiteFromTheThresholdOn) {
    EXPECT_EQ(InWords(Image_ToTwoColors(Picture("bkwybkwybkw"), 100)), "kkwwkkwwkkw");
    EXPECT_EQ(InWords(Image_ToTwoColors(Picture("ky/wr"), 250)), "kk/wk");
}

TEST(Images, KeepTheirColorsInAnySizeAndFile) {
    const PicImage image = Image_Scale(Picture("rb"), {40, 20});
    EXPECT_EQ(PicImage_GetSize(image), (Size{40, 20}));
    // Read near the outer edges, away from the middle where scaling may blend red into blue.
    EXPECT_EQ(Image_GetPixel(image, {2, 10}), kColors[0].second);
    EXPECT_EQ(Image_GetPixel(image, {37, 10}), kColors[2].second);
    // A side of 0 is raised to 1, so that scaling still gives a picture.
    EXPECT_EQ(PicImage_GetSize(Image_Scale(image, {0, 5})), (Size{1, 5}));
    EXPECT_FALSE(Image_IsTransparent(image));

    const std::string png = Image_EncodePng(image), jpeg = Image_EncodeJpeg(image, 95);
    for (const auto& [file, type] : {std::pair(png, "image/png"), {jpeg, "image/jpeg"}}) {
        ASSERT_TRUE(Image_Probe(file)) << type;
        EXPECT_EQ(Image_Probe(file)->media_type, type);
        EXPECT_EQ(Image_Probe(file)->size, (Size{40, 20}));
        EXPECT_TRUE(Image_BeginsLikeFile(file.substr(0, 64)));
        // JPEG doesn't keep colours exactly, so the red only has to be nearly full.
        EXPECT_GT(Color_Red(Image_GetPixel(Image_Decode(file), {2, 10})), 240);
    }
    EXPECT_FALSE(Image_BeginsLikeFile("Dear Anna"));
    EXPECT_FALSE(Image_Probe("Dear Anna"));
}

// Four bytes by shifting: 26 with the big end first gives 0, 0, 0, 26, and otherwise 26, 0, 0, 0.
std::string Number(std::size_t value, bool big_end_first) {
    std::string bytes;
    for (int i = 0; i < 4; ++i) bytes += static_cast<char>(value >> (big_end_first ? 24 - 8 * i : 8 * i));
    return bytes;
}

// Cameras and telephones don't turn a photo, but note how they were held.
TEST(Images, AreTurnedAsTheCameraWasHeld) {
    using namespace std::string_literals;
    const char* const seen[] = {"rgb/kwy",  "bgr/ywk",  "ywk/bgr",  "kwy/rgb",
                                "rk/gw/by", "kr/wg/yb", "yb/wg/kr", "by/gw/rk"};
    const std::string png = Image_EncodePng(Picture("rgb/kwy"));
    // A PNG file begins with 8 bytes of signature and a header chunk of 25: length 4, type 4, data
    // 13 and checksum 4. The new chunk goes in right behind them.
    constexpr std::size_t behind_head = 33;
    for (int orientation = 1; orientation <= 8; ++orientation) {
        // Only the orientation differs among the eight files. The s suffix keeps the zeros inside
        // the text, at the first of which a plain literal would end.
        const std::string data = "II*\0\x08\0\0\0\x01\0\x12\x01\x03\0\x01\0\0\0"s +
                                 static_cast<char>(orientation) + "\0\0\0\0\0\0\0"s;
        std::string file = png;
        file.insert(behind_head, Number(data.size(), true) + "eXIf" + data + "\0\0\0\0"s);
        // A family file keeps that beside the photo, where the user's own turns stand as well.
        const ImageInfo info = *Image_Probe(file);
        // Decoding leaves the pixels as they are stored, and the turn that Image_Probe reports is
        // applied here. If decoding turned them as well, they would be turned twice.
        const PicImage upright = Image_Orient(Image_Decode(file), info.mirrored, info.quarter_turns);
        EXPECT_EQ(InWords(upright), seen[orientation - 1]) << orientation;
    }
}

TEST(Images, AHugeOneIsMadeSmallerWithItsEdges) {
    // Divisible by 8, so each row fills 1001 whole bytes. The first 500 are black, which is 4000
    // pixels; a set bit is black in this format.
    constexpr int side = 8008, bytes = side / 8;
    std::string file = "P4 8008 8008 ";  // black on the left, and in its last rows
    for (int y = 0; y < side; ++y)
        file +=
            std::string(bytes / 2, '\xFF') + std::string(bytes - bytes / 2, y < side - 500 ? '\0' : '\xFF');
    // Each small pixel stands for about 80 large ones. Column 48 ends before 4000 and 51 begins
    // behind it, while 49 straddles the edge and isn't asked. Row 92 ends before the black rows
    // from 7508 on.
    const PicImage small = Image_Scale(Image_Decode(file), {100, 100});
    const ColorRef black = 0, white = 0xFFFFFF;
    EXPECT_EQ(PicImage_GetSize(small), (Size{100, 100}));
    for (const auto& [at, color] : {std::pair{Point{0, 0}, black},
                                    {Point{48, 50}, black},
                                    {Point{51, 50}, white},
                                    {Point{99, 92}, white},
                                    {Point{99, 99}, black}})
        EXPECT_EQ(Image_GetPixel(small, at), color) << at.x << " " << at.y;
}

// 144 megapixels take 576 MB in colour, which a thumbnail mustn't ask for.
TEST(Images, AHugeOneIsMadeSmallerInLittleMemory) {
    const PicImage huge = Image_Decode("P4 12000 12000 " + std::string(12000 * 12000 / 8, '\xAA'));
    // The largest memory the process has held so far, in kilobytes, or 0 if the line isn't found.
    const auto peak = [] {
        std::ifstream status("/proc/self/status");
        for (std::string word; status >> word;)
            if (long kilobytes = 0; word == "VmHWM:" && status >> kilobytes) return kilobytes;
        return 0L;
    };
    // Writing 5 sets the peak back to the present use; otherwise a higher one from before would
    // hide what scaling takes. The temporary stream closes at the end of the statement, so the
    // reset is done before the first reading.
    std::ofstream("/proc/self/clear_refs") << 5;  // other tests' peak
    const long before = peak();
    EXPECT_EQ(PicImage_GetSize(Image_Scale(huge, {2, 2})), (Size{2, 2}));
    EXPECT_LT(peak() - before, 400'000);
}

// What a photo needs in a box of an inch, whatever the printer could do.
TEST(Images, NeedNoMorePixelsThanShow) {
    PdfPrinter printer;
    DC_SetMapping(printer.device, InchesOn(printer.device));
    EXPECT_EQ(Image_PixelsFor(printer.device, {0, 0, 2400, 1200}), (Size{300, 150}));
    const ScreenDevice screen;
    // 2400 units are an inch here as in InchesOn, so the box is 1 by 1/2 inch. The screen's 96
    // dots an inch give 96 by 48, while the printer's answer above stays at 300 an inch.
    DC_SetMapping(screen, {{}, {2400, 2400}, {}, {96, 96}});
    EXPECT_EQ(Image_PixelsFor(screen, {0, 0, 2400, 1200}), (Size{96, 48}));
}

}  // namespace
