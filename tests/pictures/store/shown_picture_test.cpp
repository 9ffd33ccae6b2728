/*
 * Checks that Pic_KeepOnlyPixels takes texts hidden in a JPEG or PNG out of the file while the
 * decoded picture stays the same, pixel by pixel. A bare GIF beginning gives an empty string, and
 * a JPEG cut short at many lengths must not make it throw or crash.
 */
#include "pictures/store/shown_picture.h"

#include "pictures/picture_test.h"

namespace {

using namespace std::string_literals;

// How the camera was held, 6 for upright, in either order of bytes, behind a secret.
std::string CameraData(bool big_end_first) {
    const std::string tiff = big_end_first
                                 ? "MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0"s
                                 : "II*\0\x08\0\0\0\x01\0\x12\x01\x03\0\x01\0\0\0\x06\0\0\0\0\0\0\0"s;
    const std::string data = "Exif\0\0"s + tiff + "SECRET";
    // The length counts its own two bytes: 6 + 26 + 6 + 2 = 40. Its high byte is fixed at 0, so
    // the sum must stay below 256.
    return "\xFF\xE1\0"s + static_cast<char>(data.size() + 2) + data;
}

TEST(ShownPicture, OthersSeeTheSameAndLearnNothingElse) {
    const std::string plain = Image_EncodeJpeg(Speckled({40, 30}), 90);
    for (const bool big_end_first : {true, false}) {
        std::string file = plain;
        file.insert(2, CameraData(big_end_first) + "\xFF\xFE\0\x08SECRET"s);
        const std::string shown = Pic_KeepOnlyPixels(file + "SECRET, a film behind the photo");
        EXPECT_EQ(shown.find("SECRET"), shown.npos);
        // The stored 40 by 30 is turned a quarter, and that turn must outlive the text beside it.
        EXPECT_EQ(PicImage_GetSize(Image_Decode(shown)), (Size{30, 40}));
        EXPECT_EQ(PixelsOf(Image_Decode(shown)), PixelsOf(Image_Decode(file)));
    }
    std::string png = Image_EncodePng(Speckled({40, 30}));
    const std::string pixels = png;
    // 33 is the 8 bytes of the PNG signature and the 25 of its head chunk.
    png.insert(33, "\0\0\0\x06tEXtSECRET\x61\x0C\x62\x7F"s);  // behind the head
    EXPECT_EQ(Pic_KeepOnlyPixels(png).find("SECRET"), png.npos);
    EXPECT_EQ(PixelsOf(Image_Decode(Pic_KeepOnlyPixels(png))), PixelsOf(Image_Decode(pixels)));
    EXPECT_EQ(Pic_KeepOnlyPixels("GIF89a"), "");
    for (std::size_t length = 0; length < plain.size(); length += 7)
        Pic_KeepOnlyPixels(plain.substr(0, length));
}

}  // namespace
