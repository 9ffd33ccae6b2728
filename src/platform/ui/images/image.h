#pragma once
// Photos and scans in memory: read from the bytes of a picture file, changed, painted, written again.
//
// An image never changes; copies share its pixels. Each function answers none (an image that is false) for
// none, and when memory runs out.

#include <cstddef>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "platform/ui/drawing/device.h"

struct PicImage {
    std::shared_ptr<const struct ImagePixels> pixels;  // see internal/image_pixels.h
    explicit operator bool() const { return pixels != nullptr; }
};

Size PicImage_GetSize(const PicImage& image);
std::size_t Image_MemorySize(const PicImage& image);
bool Image_IsTransparent(const PicImage& image);  // anywhere
bool Image_IsWhite(const PicImage& image);        // all over
ColorRef Image_GetPixel(const PicImage& image, Point at);
// Draws `size` pixels on white paper.
PicImage Image_Draw(Size size, const std::function<void(Device device)>& draw);

// ---- files: JPEG, PNG, TIFF, WebP, GIF, BMP, TGA, PNM ----

inline constexpr std::int64_t ImageMostPixels = std::int64_t{1}
                                                << 28;  // they take 1 GiB; half with 16 bits a colour

struct ImageInfo {
    std::string media_type;  // "image/jpeg"
    Size size;
    bool two_colors = false;
    bool too_large = false;
    // What makes it upright, as the camera was held: mirrored first, then turned clockwise. Only PNG and WebP
    // files need it; others are decoded upright.
    bool mirrored = false;
    int quarter_turns = 0;
};
bool Image_HasAllReaders();  // those for TIFF, WebP and TGA come in a package of their own
// Decodes nothing. None for what is no picture file.
std::optional<ImageInfo> Image_Probe(std::string_view file);
bool Image_BeginsLikeFile(std::string_view first_bytes);  // 64 are enough; a TGA file isn't known by them
// In the colours of the screen. With a `reduction` of 2, 4 or 8 it may come that many times smaller,
// where that is quicker. Of a file that was cut off or damaged it has what comes before that.
PicImage Image_Decode(std::string_view file, int reduction = 1);
bool Image_IsCutOff(const PicImage& decoded);  // the rest is grey; not told for JPEG files
// An SVG drawing: its own size in pixels at 96 to the inch (0 x 0: it is none), and its look in any size.
Size Image_DrawingSize(std::string_view svg);
PicImage Image_FromDrawing(std::string_view svg, Size size);

// Empty when that fails.
std::string Image_EncodePng(const PicImage& image);
std::string Image_EncodeJpeg(const PicImage& image, int quality);  // 1 to 100; white shows through

// ---- changing ----

PicImage Image_Scale(const PicImage& image, Size size);
PicImage Image_Crop(const PicImage& image, const Rect& part);
// Mirrored from left to right first, then turned clockwise.
PicImage Image_Orient(const PicImage& image, bool mirrored, int quarter_turns);
PicImage Image_ToTwoColors(const PicImage& image, int threshold);  // white from this grey on, 0 to 255

struct ImageTone {
    int contrast = 0;    // -200 leaves a plain grey
    int brightness = 0;  // 200 makes that grey white
    bool grey = false;
    auto operator<=>(const ImageTone&) const = default;
};
PicImage Image_Tone(const PicImage& image, const ImageTone& tone);

// ---- painting ----

// More pixels than these don't show in the rectangle: the screen's own, on paper 300 to the inch.
Size Image_PixelsFor(Device device, const Rect& rect);
// Stretched into the rectangle. Paper keeps every pixel that it is given: scale first.
void Image_Paint(Device device, const Rect& rect, const PicImage& image);
