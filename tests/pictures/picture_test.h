/*
 * Gives the picture tests a family file with one woman, `anna`, and short ways to fill and inspect
 * it. Speckled and Plain make images, ContentOf turns one into content, and Add stores it and
 * passes it to Own, which puts it into her scrapbook. Shown and Findings then tell how the file
 * draws and what its check reports.
 */
#pragma once
// A family file with one person, and pictures to put into it.

#include <random>

#include "model/model_test.h"
#include "model/people/attachment_list.h"
#include "pictures/pictures_startup.h"
#include "pictures/store/object_draw.h"
#include "pictures/store/stored_picture.h"

// No two neighbouring pixels are alike: every turn, and every loss, shows.
inline PicImage Speckled(Size size) {
    // The fixed seed gives the same picture in each run. The mask keeps the top three bits of a
    // channel, so two different colours are at least 32 apart in one of them.
    std::mt19937 random(1);
    return Image_Draw(size, [&](Device device) {
        for (int y = 0; y < size.cy; ++y)
            for (int x = 0; x < size.cx; ++x)
                G32_FillRect(device, {x, y, x + 1, y + 1}, Brush_Create(random() & 0xE0E0E0));
    });
}

inline PicImage Plain(Size size, ColorRef color) {
    return Image_Draw(size, [&](Device device) {
        G32_FillRect(device, {0, 0, size.cx, size.cy}, Brush_Create(color));
    });
}

inline std::vector<ColorRef> PixelsOf(const PicImage& image) {
    const Size size = PicImage_GetSize(image);
    // The width comes first, so that 2 x 3 and 3 x 2 images with the same run of pixels differ.
    std::vector<ColorRef> pixels{static_cast<ColorRef>(size.cx)};
    for (int y = 0; y < size.cy; ++y)
        for (int x = 0; x < size.cx; ++x) pixels.push_back(Image_GetPixel(image, {x, y}));
    return pixels;
}

// A base of its own, listed before ModelTest, so that Obj_Startup has run before that base is
// built.
struct WithPictures {
    WithPictures() { Obj_Startup(); }
};

struct PictureTest : WithPictures, ModelTest {
    // Red is the lowest byte of a ColorRef, blue the third.
    static constexpr ColorRef kRed = 0x0000FF, kBlue = 0xFF0000, kGrey = 0x404040;

    static NewContent ContentOf(const PicImage& image) {
        return *Pic_MakeContent(Pic_New(PictureFile::FromPixels(image), "/photos/mill.png"));
    }
    RecordNo Own(RecordNo attachment) {
        Attch_SetIndOwner(*file, attachment, anna);
        // Appends to the scrapbook: with two pictures in it, the next goes to AttchFixedPositions
        // + 3.
        Rec_SetAttch(*file, IndRef(anna),
                     AttchFixedPositions + 1 + Rec_GetScrapbookCount(*file, IndRef(anna)), attachment);
        return attachment;
    }
    RecordNo Add(const NewContent& content) { return Own(Obj_StoreContent(*file, 0, content)); }
    RecordNo Add(ColorRef color) { return Add(ContentOf(Plain({600, 400}, color))); }

    // In the middle of a window of that size.
    ColorRef Shown(RecordNo attachment, int pixels = 60, int flags = 0, int brightness = 0) {
        const auto draw = [&](Device device) {
            Obj_Draw(Gfx_BeginRender(device, device, true, brightness), *file, attachment,
                     {0, 0, pixels, pixels}, flags);
        };
        // Looks at the middle pixel alone, which is enough for plain colours.
        return Image_GetPixel(Image_Draw({pixels, pixels}, draw), {pixels / 2, pixels / 2});
    }
    std::set<int> Findings() {
        // A set, so it tells which tests found something, not how often.
        std::set<int> tests;
        for (const CheckFinding& finding : Check_Run(*file).findings) tests.insert(finding.test);
        return tests;
    }

    const RecordNo anna = Rec_NewInd(*file, SexFemale);
};
