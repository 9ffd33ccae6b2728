/*
 * Checks how picture files are recognized, measured, decoded, edited and compressed, without a
 * family file. Most tests build their bytes in memory, from Speckled or Plain images, by hand, or
 * by running `gm`, which has to be installed. They wrap the bytes in a PictureFile and compare its
 * info, its fault or its rendered pixels with what is known of the source.
 */
#include <fstream>

#include "pictures/picture_test.h"
#include "pictures/store/picture_compression.h"
#include "platform/base/files/files.h"
#include "platform/base/process.h"

namespace {

// Builds a TIFF of one pixel by hand. It needs at least three numbers: a shorter list of bit
// depths would fit into the directory entry itself, which would then not be read as an offset.
std::string OnePixelTiff(int color_kind, int bits, const std::vector<int>& numbers) {
    const auto little = [](int value, int length) {
        std::string bytes;
        for (int i = 0; i < length; ++i) bytes += static_cast<char>(value >> 8 * i);
        return bytes;
    };
    const int count = static_cast<int>(numbers.size()), entries = 10;
    // Header of 8 bytes, count of 2, ten entries of 12 and the closing 4 put the bit depths at
    // 134. With three numbers of two bytes each, the pixel is at 140. Another entry has to be
    // counted in `entries`, or both offsets are wrong.
    const int bits_at = 8 + 2 + 12 * entries + 4, pixel_at = bits_at + 2 * count;
    std::string file = "II" + little(42, 2) + little(8, 4) + little(entries, 2);
    const auto entry = [&](int tag, int value, int how_many = 1) {
        // The type is 3, a 16-bit number, though four bytes are written. In little-endian order
        // the value stands in the first two, so it reads the same.
        file += little(tag, 2) + little(3, 2) + little(how_many, 4) + little(value, 4);
    };
    entry(256, 1), entry(257, 1);  // width and height
    entry(258, bits_at, count);
    entry(259, 1);  // not compressed
    entry(262, color_kind);
    entry(273, pixel_at);
    entry(277, count);
    entry(278, 1);  // a row in the only strip
    entry(279, count * bits / 8);
    entry(284, 1);
    // No further directory follows.
    file += little(0, 4);
    for (int i = 0; i < count; ++i) file += little(bits, 2);
    for (const int number : numbers) file += little(number, bits / 8);
    return file;
}

}  // namespace

// Applies the same random steps to a PictureEdit and to the pixels and compares the results. The
// edit is encoded and decoded first, so its stored form has to keep everything too.
TEST(PictureEdit, AnyRunOfEditsShowsWhatDoingThemToThePixelsWould) {
    const PictureFile original = PictureFile::FromPixels(Speckled({31, 23}));
    std::mt19937 random(5);
    for (int run = 0; run < 60; ++run) {
        PictureEdit edit;
        PicImage expected = original.Render();
        for (int step = 0; step < 7; ++step) {
            const Size size = PicImage_GetSize(expected);
            // The part is given in the picture as it looks at this step, not in the original. A
            // crop takes at most 3 from a side, so seven steps take 21 at most, and the shorter
            // side of 23 can't run out.
            const Rect part{1, 2, size.cx - 2, size.cy};
            // 1, 2 and 3 fall to the default and are the number of quarter turns.
            switch (const int what = random() % 6) {
                case 0: edit.Mirror(), expected = Image_Orient(expected, true, 0); break;
                // Turning upside down is the same as mirroring and then making two quarter turns.
                case 4: edit.Flip(), expected = Image_Orient(expected, true, 2); break;
                case 5: edit.Crop(part, original.info().size), expected = Image_Crop(expected, part); break;
                default: edit.Turn(what), expected = Image_Orient(expected, false, what);
            }
        }
        ASSERT_EQ(PixelsOf(original.Render(PicEdit_Decode(PicEdit_Encode(edit)))), PixelsOf(expected)) << run;
    }
}

TEST(PictureFile, ADrawingShowsNoOtherFile) {
    // The file really exists and is red, so a drawing that did read it would look different from
    // the empty one.
    const std::string png = Image_EncodePng(Plain({9, 9}, 0xFF)), own = File_TempDirPath() + "own.png";
    std::ofstream(own, std::ios::binary) << png;
    const auto drawing = [](const std::string& reference) {
        return "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' width='9' "
               "height='9'><image width='9' height='9' xlink:href='" +
               reference + "'/></svg>";
    };
    const auto packed = [](const std::string& file) {
        return "data:image/png;base64," + Process_Run({.arguments = {"base64", "-w0"}, .input = file}).output;
    };
    // A reference that leads to nothing shows what a refused image looks like.
    const PicImage empty = Image_FromDrawing(drawing("#none"), {9, 9});
    // Tries the path directly, and also inside a second drawing that is packed into the first and
    // calls itself a PNG.
    for (const std::string& reference : {own, packed(drawing(own))})
        EXPECT_EQ(PixelsOf(Image_FromDrawing(drawing(reference), {9, 9})), PixelsOf(empty)) << reference;
    // The counterpart: a packed picture does show, so the equal results above don't come from
    // images being left out altogether.
    EXPECT_NE(PixelsOf(Image_FromDrawing(drawing(packed(png)), {9, 9})), PixelsOf(empty));
}

TEST(PictureFile, ASliverKeepsAPixel) {
    // 10000 to 800 is a factor of 12.5, which leaves 0.4 of a pixel for the height of 5. It must
    // become 1, not 0.
    const PictureFile sliver = PictureFile::FromPixels(Plain({10000, 5}, 0));
    EXPECT_EQ(PicImage_GetSize(sliver.Render({}, 800)), (Size{800, 1}));
}

TEST(PictureFile, ThinLinesOfAScannedPageFadeButDontVanish) {
    const PicImage page = Image_Draw({400, 400}, [](Device device) {
        G32_FillRect(device, {0, 0, 400, 400}, Brush(WHITE_BRUSH));
        // One column in four is black. Reduced to a quarter, each new pixel covers one black and
        // three white columns, which gives about 191. Picking single pixels instead would give
        // pure black or white.
        for (int x = 0; x < 400; x += 4) G32_FillRect(device, {x, 0, x + 1, 400}, Brush(BLACK_BRUSH));
    });
    const PicImage small = PictureFile::FromPixels(Image_ToTwoColors(page, 128)).Render({}, 100);
    for (int x = 10; x < 90; ++x)
        EXPECT_NEAR(Color_Red(Image_GetPixel(small, {x, 50})), 255 * 3 / 4, 10) << x;
}

TEST(PictureFile, ACameraTagTurnsSizeAndPixelsAlike) {
    using namespace std::string_literals;
    // The tag goes in after the two bytes that begin a JPEG. Its length, 0x22, counts itself,
    // "Exif" with two zeros, and 26 bytes of TIFF data that set the orientation to 6, a quarter
    // turn. The literal is split before "Exif" because the E would be read as part of \x22.
    std::string jpeg = Image_EncodeJpeg(Speckled({64, 32}), 90);
    jpeg.insert(2,
                "\xFF\xE1\0\x22"
                "Exif\0\0II*\0\x08\0\0\0\1\0\x12\1\3\0\1\0\0\0\6\0\0\0\0\0\0\0"s);
    const PictureFile file(Obj_Share(jpeg));
    EXPECT_EQ(file.info().size, (Size{32, 64}));
    // The limit of 8 holds for the longer side after the turn, so 32 x 64 becomes 4 x 8.
    EXPECT_EQ(PicImage_GetSize(file.Render({}, 8)), (Size{4, 8}));
    EXPECT_EQ(PicImage_GetSize(file.Render()), (Size{32, 64}));
    EXPECT_FALSE(file.IsCutOff());
    EXPECT_TRUE(PictureFile(Obj_Share(jpeg.substr(0, jpeg.size() - 100))).IsCutOff());
}

TEST(PictureFile, OfACutOffPngItsBeginningIsThere) {
    const PicImage photo = Speckled({60, 400});
    const std::string png = Image_EncodePng(photo);
    const PictureFile cut(Obj_Share(png.substr(0, png.size() / 2)));
    const PicImage shown = cut.Render();
    ASSERT_EQ(PicImage_GetSize(shown), (Size{60, 400}));
    EXPECT_EQ(Image_GetPixel(shown, {59, 9}), Image_GetPixel(photo, {59, 9}));
    // Two pixels from the missing end have the same colour, unlike the speckles of the photo: the
    // rest is filled evenly.
    EXPECT_EQ(Image_GetPixel(shown, {0, 399}), Image_GetPixel(shown, {59, 398}));
    EXPECT_TRUE(cut.IsCutOff());
    EXPECT_FALSE(PictureFile(Obj_Share(png)).IsCutOff());
}

TEST(PictureFile, TiffsForPrintersAndInLabHaveTheirColors) {
    struct Sample {
        const char* what;
        int color_kind, bits;
        std::vector<int> numbers;
        ColorRef color;
    };
    const ColorRef orange = Color_FromRGB(230, 120, 40);
    // Kind 8 has signed a and b, so -112 is written as 256 - 112; kind 9 adds 128 instead. In the
    // CMYK sample, half magenta and half black leave a quarter of the green, 64, and full yellow
    // leaves no blue.
    for (const Sample& each :
         {Sample{"Lab", 8, 8, {160, 40, 60}, orange},
          {"Lab, 16 bits", 8, 16, {41075, 40 * 256, 60 * 256}, orange},
          {"blue in Lab", 8, 8, {75, 68, 256 - 112}, Color_FromRGB(0, 0, 255)},
          {"Lab as in colour profiles", 9, 8, {160, 128 + 40, 128 + 60}, orange},
          {"CMYK, 16 bits", 5, 16, {0, 32768, 65535, 32768}, Color_FromRGB(127, 64, 0)}}) {
        const PictureFile file(Obj_Share(OnePixelTiff(each.color_kind, each.bits, each.numbers)));
        const ColorRef shown = Image_GetPixel(file.Render(), {0, 0});
        EXPECT_NEAR(Color_Red(shown), Color_Red(each.color), 4) << each.what;
        EXPECT_NEAR(Color_Green(shown), Color_Green(each.color), 4) << each.what;
        EXPECT_NEAR(Color_Blue(shown), Color_Blue(each.color), 4) << each.what;
    }
}

TEST(PictureFile, WhatIsWrongIsToldApart) {
    EXPECT_EQ(PictureFile(Obj_Share("Dear Anna")).fault(), PictureFault::NoPicture);
    // There is only a header, so the 900 million pixels must be refused by their number, before
    // any are read.
    EXPECT_EQ(PictureFile(Obj_Share("P5 30000 30000 255 ")).fault(), PictureFault::TooLarge);
    // A PNG of 15,000 x 15,000 pixels with 16 bits a colour.
    const std::string_view deep(
        "\211PNG\015\012\032\012\000\000\000\015IHDR\000\000:\230\000\000:"
        "\230\020\006\000\000\000\216\204\025\346\000\000\003\350IDAT",
        41);
    // At eight bytes a pixel this would unpack to 1.8 billion bytes.
    EXPECT_EQ(PictureFile(Obj_Share(std::string(deep))).fault(), PictureFault::TooLarge);
    // This device has no end, so reading it until the end would not return.
    EXPECT_EQ(PictureFile::FromPath("/dev/zero").fault(), PictureFault::Unreadable);
}

TEST(PictureFile, EachKindIsTakenByItsFirstBytes) {
    // The path has no ending, so only the content can tell the kind.
    const std::string png = Image_EncodePng(Speckled({70, 60})), path = File_TempDirPath() + "picture";
    for (const std::string kind : {"JPEG", "TIFF", "WEBP", "GIF", "BMP", "PPM", "PGM", "PBM", "TGA", "PCX"}) {
        std::ofstream(path, std::ios::binary)
            << Process_Run({.arguments = {"gm", "convert", "PNG:-", kind + ":-"}, .input = png}).output;
        EXPECT_EQ(PictureFile::FromPath(path).info().size, (Size{70, 60})) << kind;
    }
}

TEST(PictureFile, FormatsWithoutAClearMarkAreToldByTheirHeaders) {
    using namespace std::string_literals;
    // A file of 70 x 60 pixels: TGA has nothing but numbers that fit together.
    const auto tga = [](int palette, int kind, int bits) {
        std::string header(40, '\0');
        // Palette, kind and depth have to agree: kind 1 needs a palette and is refused without
        // one, and kind 2 is refused with one.
        header[1] = static_cast<char>(palette), header[2] = static_cast<char>(kind);
        header[12] = 70, header[14] = 60, header[16] = static_cast<char>(bits);
        return header;
    };
    const auto heic = [](const std::string& brand) {
        // The s keeps the zeros in the string; a plain literal would end at the first.
        return "\0\0\0\x18"s + "ftyp" + brand + std::string(40, '\0');
    };
    const std::pair<std::string, bool> cases[] = {
        {tga(1, 1, 8), true},   {tga(0, 2, 24), true},  {tga(0, 3, 8), true},
        {tga(1, 9, 8), true},   {tga(0, 10, 32), true}, {tga(0, 1, 8), false},
        {tga(1, 2, 24), false}, {tga(0, 4, 24), false}, {tga(0, 2, 7), false},
        {tga(0, 2, 40), false}, {heic("heic"), true},   {heic("mif1"), true},
        {heic("isom"), false},  {"Dear Anna, ", false}, {std::string(0x800, 'x') + "PCD_IPI", true}};
    for (const auto& [head, picture] : cases)
        EXPECT_EQ(Pic_BeginsLikePicture(head), picture) << &head - &cases[0].first;
}

TEST(PictureFile, DamagedFilesAreReadOrRefused) {
    std::mt19937 random(3);
    for (const std::string& sound :
         {Image_EncodeJpeg(Speckled({24, 16}), 80), Image_EncodePng(Speckled({24, 16}))}) {
        for (int round = 0; round < 300; ++round) {
            // At least one byte, so the remainder in the next line has something to divide by.
            // Lengths beyond the end leave the file whole, so some rounds change just one byte.
            std::string bytes = sound.substr(0, 1 + random() % (sound.size() + 200));
            bytes[random() % bytes.size()] = static_cast<char>(random());
            // The edit is random as well, so decoding it must cope with any 20 bytes.
            std::string edit(20, '\0');
            for (char& byte : edit) byte = static_cast<char>(random());
            const PictureFile file(Obj_Share(bytes));
            file.IsCutOff();
            // The picture itself may be anything; the call has to return and keep to the limit of
            // 96.
            EXPECT_LE(PicImage_GetSize(file.Render(PicEdit_Decode(edit), 96)).cx, 96);
        }
    }
}

TEST(PictureCompression, OnlyWhatGainsByItIsEncodedAnew) {
    const PicImage photo = Speckled({120, 90});
    // The circle lies around the corner at 0,0 and leaves the rest of the drawing transparent.
    const std::string see_through =
        "<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9'><circle r='7'/></svg>";
    const auto tiff = [png = Image_EncodePng(photo)](int pages, const std::string& appended = {}) {
        const std::string page =
            Process_Run({.arguments = {"gm", "convert", "PNG:-", "PPM:-"}, .input = png}).output;
        // Two PPM images one after the other are read as two pages.
        const std::string all = pages == 1 ? page : page + page;
        return PictureFile(
            Obj_Share(Process_Run({.arguments = {"gm", "convert", "PPM:-", "TIFF:-"}, .input = all}).output +
                      appended));
    };
    const struct {
        const char* what;
        PictureFile file;
        int setting;
        bool kept;
    } cases[] = {
        {"large", PictureFile::FromPixels(photo), 9, false},
        {"the original is wanted", PictureFile::FromPixels(photo), 0, true},
        {"small already", PictureFile(Obj_Share(Image_EncodeJpeg(photo, 5))), 2, true},
        {"two colours", PictureFile::FromPixels(Image_ToTwoColors(photo, 128)), 9, true},
        {"one page", tiff(1), 9, false},
        {"two pages", tiff(2), 9, true},
        {"raw data behind a small picture", tiff(1, std::string(200'000, 'x')), 9, true},
        {"tiny", PictureFile::FromPixels(Speckled({300, 5})), 9, true},
        {"transparent", PictureFile::FromPixels(Image_FromDrawing(see_through, {20, 20})), 9, true},
    };
    for (const auto& c : cases) {
        // Also catches a `gm` that gave nothing, which would otherwise look like a case of its
        // own.
        ASSERT_TRUE(c.file) << c.what;
        EXPECT_EQ(PicCompress_LosesDetail(c.file, c.setting), !c.kept) << c.what;
        // bytes() is a pointer, so a kept picture must hand back the very same bytes, not an equal
        // copy.
        EXPECT_EQ(PicCompress_Apply(c.file, c.setting).bytes() == c.file.bytes(), c.kept) << c.what;
    }
}
