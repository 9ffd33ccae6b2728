#include <fstream>

#include "pictures/picture_test.h"
#include "pictures/store/picture_compression.h"
#include "platform/base/process.h"

TEST(PictureEdit, AnyRunOfEditsShowsWhatDoingThemToThePixelsWould) {
    const PictureFile original = PictureFile::FromPixels(Speckled({31, 23}));
    std::mt19937 random(5);
    for (int run = 0; run < 60; ++run) {
        PictureEdit edit;
        PicImage expected = original.Render();
        for (int step = 0; step < 7; ++step) {
            const Size size = PicImage_GetSize(expected);
            const Rect part{1, 2, size.cx - 2, size.cy};
            switch (const int what = random() % 6) {
                case 0: edit.Mirror(), expected = Image_Orient(expected, true, 0); break;
                case 4: edit.Flip(), expected = Image_Orient(expected, true, 2); break;
                case 5: edit.Crop(part, original.info().size), expected = Image_Crop(expected, part); break;
                default: edit.Turn(what), expected = Image_Orient(expected, false, what);
            }
        }
        ASSERT_EQ(PixelsOf(original.Render(PicEdit_Decode(PicEdit_Encode(edit)))), PixelsOf(expected)) << run;
    }
}

TEST(PictureFile, ADrawingShowsNoOtherFile) {
    const std::string png = Image_EncodePng(Plain({9, 9}, 0xFF)), own = testing::TempDir() + "own.png";
    std::ofstream(own, std::ios::binary) << png;
    const auto drawing = [](const std::string& reference) {
        return "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' width='9' "
               "height='9'><image width='9' height='9' xlink:href='" +
               reference + "'/></svg>";
    };
    const auto packed = [](const std::string& file) {
        return "data:image/png;base64," + Process_Run({.arguments = {"base64", "-w0"}, .input = file}).output;
    };
    const PicImage empty = Image_FromDrawing(drawing("#none"), {9, 9});
    for (const std::string& reference : {own, packed(drawing(own))})
        EXPECT_EQ(PixelsOf(Image_FromDrawing(drawing(reference), {9, 9})), PixelsOf(empty)) << reference;
    EXPECT_NE(PixelsOf(Image_FromDrawing(drawing(packed(png)), {9, 9})), PixelsOf(empty));
}

TEST(PictureFile, ASliverKeepsAPixel) {
    const PictureFile sliver = PictureFile::FromPixels(Plain({10000, 5}, 0));
    EXPECT_EQ(PicImage_GetSize(sliver.Render({}, 800)), (Size{800, 1}));
}

TEST(PictureFile, ThinLinesOfAScannedPageFadeButDontVanish) {
    const PicImage page = Image_Draw({400, 400}, [](Device device) {
        G32_FillRect(device, {0, 0, 400, 400}, Brush(WHITE_BRUSH));
        for (int x = 0; x < 400; x += 4) G32_FillRect(device, {x, 0, x + 1, 400}, Brush(BLACK_BRUSH));
    });
    const PicImage small = PictureFile::FromPixels(Image_ToTwoColors(page, 128)).Render({}, 100);
    for (int x = 10; x < 90; ++x)
        EXPECT_NEAR(Color_Red(Image_GetPixel(small, {x, 50})), 255 * 3 / 4, 10) << x;
}

TEST(PictureFile, ACameraTagTurnsSizeAndPixelsAlike) {
    using namespace std::string_literals;
    std::string jpeg = Image_EncodeJpeg(Speckled({64, 32}), 90);
    jpeg.insert(2,
                "\xFF\xE1\0\x22"
                "Exif\0\0II*\0\x08\0\0\0\1\0\x12\1\3\0\1\0\0\0\6\0\0\0\0\0\0\0"s);
    const PictureFile file(Obj_Share(jpeg));
    EXPECT_EQ(file.info().size, (Size{32, 64}));
    EXPECT_EQ(PicImage_GetSize(file.Render({}, 8)), (Size{4, 8}));
    EXPECT_EQ(PicImage_GetSize(file.Render()), (Size{32, 64}));
    EXPECT_FALSE(file.IsCutOff());
    EXPECT_TRUE(PictureFile(Obj_Share(jpeg.substr(0, jpeg.size() - 100))).IsCutOff());
}

TEST(PictureFile, WhatIsWrongIsToldApart) {
    EXPECT_EQ(PictureFile(Obj_Share("Dear Anna")).fault(), PictureFault::NoPicture);
    EXPECT_EQ(PictureFile(Obj_Share("P5 30000 30000 255 ")).fault(), PictureFault::TooLarge);
    EXPECT_EQ(PictureFile::FromPath("/dev/zero").fault(), PictureFault::Unreadable);
}

TEST(PictureFile, EachKindIsTakenByItsFirstBytes) {
    const std::string png = Image_EncodePng(Speckled({70, 60})), path = testing::TempDir() + "picture";
    for (const std::string kind : {"JPEG", "TIFF", "WEBP", "GIF", "BMP", "PPM", "PGM", "PBM", "TGA", "PCX"}) {
        std::ofstream(path, std::ios::binary)
            << Process_Run({.arguments = {"gm", "convert", "PNG:-", kind + ":-"}, .input = png}).output;
        EXPECT_EQ(PictureFile::FromPath(path).info().size, (Size{70, 60})) << kind;
    }
}

TEST(PictureFile, DamagedFilesAreReadOrRefused) {
    std::mt19937 random(3);
    for (const std::string& sound :
         {Image_EncodeJpeg(Speckled({24, 16}), 80), Image_EncodePng(Speckled({24, 16}))}) {
        for (int round = 0; round < 300; ++round) {
            std::string bytes = sound.substr(0, 1 + random() % (sound.size() + 200));
            bytes[random() % bytes.size()] = static_cast<char>(random());
            std::string edit(20, '\0');
            for (char& byte : edit) byte = static_cast<char>(random());
            const PictureFile file(Obj_Share(bytes));
            file.IsCutOff();
            EXPECT_LE(PicImage_GetSize(file.Render(PicEdit_Decode(edit), 96)).cx, 96);
        }
    }
}

TEST(PictureCompression, OnlyWhatGainsByItIsEncodedAnew) {
    const PicImage photo = Speckled({120, 90});
    const std::string see_through =
        "<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9'><circle r='7'/></svg>";
    const auto tiff = [png = Image_EncodePng(photo)](int pages, const std::string& appended = {}) {
        const std::string page =
            Process_Run({.arguments = {"gm", "convert", "PNG:-", "PPM:-"}, .input = png}).output;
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
        ASSERT_TRUE(c.file) << c.what;
        EXPECT_EQ(PicCompress_LosesDetail(c.file, c.setting), !c.kept) << c.what;
        EXPECT_EQ(PicCompress_Apply(c.file, c.setting).bytes() == c.file.bytes(), c.kept) << c.what;
    }
}
