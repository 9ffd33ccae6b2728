/*
 * Gets true colours out of TIFF files in Lab or 16-bit CMYK by having them read as if they were
 * RGB. Tiff_Relabel changes the colour label in a copy of the file, so that an ordinary reader
 * hands out the stored numbers as they are. Tiff_ToRgb then works out the colours from those
 * numbers, and needs the result of the first step to know what they mean. The picture must not be
 * converted in between.
 */
#include "platform/ui/internal/tiff_colors.h"

#include <QColorSpace>
#include <QRgba64>
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <span>

namespace {

enum Tag : unsigned { BitsPerSample = 258, ColorKind = 262 };
enum Kind : unsigned { KindRgb = 2, KindCmyk = 5, KindLab = 8, KindIccLab = 9 };
constexpr std::size_t kEntrySize = 12, kCountAt = 4, kValueAt = 8;

struct Fields {
    std::string_view file;
    // The first letter of the file sets the byte order: 01 02 is 0x0102 after "MM" and 0x0201
    // after "II". A number that reaches past the end of the file reads as 0.
    std::uint64_t Number(std::uint64_t at, int length) const {
        std::uint64_t value = 0;
        for (int i = 0; i < length && at + length <= file.size(); ++i)
            value = value << 8 | static_cast<unsigned char>(file[at + (file[0] == 'M' ? i : length - 1 - i)]);
        return value;
    }
    // Where the entry of that tag begins in the first page's directory, else 0.
    std::uint64_t Find(unsigned tag) const {
        const std::uint64_t directory = Number(4, 4), count = Number(directory, 2);
        for (std::uint64_t i = 0, at = directory + 2; i < count; ++i, at += kEntrySize)
            if (Number(at, 2) == tag && at + kEntrySize <= file.size()) return at;
        return 0;
    }
};

// All take and give 0 to 1, but Lab's own two colours, which go from -128 to 128.
struct Rgb {
    float red, green, blue;
};

Rgb FromCmyk(float cyan, float magenta, float yellow, float black) {
    return {(1 - cyan) * (1 - black), (1 - magenta) * (1 - black), (1 - yellow) * (1 - black)};
}

// Linear, for the daylight that paper is looked at in (D50).
Rgb FromLab(float lightness, float a, float b) {
    // Undoes the curve of Lab: a cube, with a straight piece for dark tones that meets it at 6/29.
    // Lightness 1 without colour gives 1 here, and in the end about 1 for red, green and blue.
    const auto opened = [](float t) {
        constexpr float dark = 6.0f / 29;
        return t > dark ? t * t * t : 3 * dark * dark * (t - 4.0f / 29);
    };
    const float middle = (100 * lightness + 16) / 116;
    const float x = 0.9642f * opened(middle + a / 500), y = opened(middle),
                z = 0.8252f * opened(middle - b / 200);
    return {3.1339f * x - 1.6169f * y - 0.4906f * z, -0.9788f * x + 1.9161f * y + 0.0335f * z,
            0.0719f * x - 0.2290f * y + 1.4052f * z};
}

}  // namespace

std::optional<RelabelledTiff> Tiff_Relabel(std::string_view file) {
    using namespace std::string_view_literals;
    // The sv suffix keeps the NUL within the text; a plain literal would end at it.
    if (!file.starts_with("II*\0"sv) && !file.starts_with("MM\0*"sv)) return std::nullopt;
    const Fields fields{file};
    const std::uint64_t color_kind = fields.Find(ColorKind), bits = fields.Find(BitsPerSample);
    if (!color_kind || !bits) return std::nullopt;
    // Up to two short numbers stand in the entry itself, more of them elsewhere.
    const bool inside = fields.Number(bits + kCountAt, 4) <= 2;
    const bool has_16_bits =
        fields.Number(inside ? bits + kValueAt : fields.Number(bits + kValueAt, 4), 2) == 16;
    const std::uint64_t kind = fields.Number(color_kind + kValueAt, 2);
    if (kind != KindLab && kind != KindIccLab && !(kind == KindCmyk && has_16_bits)) return std::nullopt;
    RelabelledTiff tiff{std::string(file),
                        kind == KindCmyk  ? TiffColors::Cmyk
                        : kind == KindLab ? TiffColors::Lab
                                          : TiffColors::IccLab,
                        has_16_bits};
    // The label is a two-byte number whose low byte comes first after "II" and second after "MM",
    // so 00 05 becomes 00 02. The old kinds fit in that byte, too, so the other one is already 0.
    tiff.file[color_kind + kValueAt + (file[0] == 'M')] = KindRgb;
    return tiff;
}

QImage Tiff_ToRgb(QImage numbers, const RelabelledTiff& tiff) {
    const bool cmyk = tiff.colors == TiffColors::Cmyk;
    // Black, the fourth number of CMYK, arrives as alpha. The format must not be a premultiplied
    // one, which would change the other three.
    numbers.convertTo(cmyk ? QImage::Format_RGBA64 : QImage::Format_RGBX64);
    constexpr float most = 65535;
    const auto stored = [](float value) {
        return static_cast<quint16>(std::lround(std::clamp(value, 0.0f, 1.0f) * most));
    };
    // ICC Lab counts from 0x8000 as zero, and flipping the top bit makes that a signed number.
    // 8-bit values arrive doubled: 0xF6F6 must lose its lower byte to give -10 and not -9.04.
    const auto signed_part = [&](quint16 value) {
        if (tiff.colors == TiffColors::IccLab) value ^= 0x8000;
        return static_cast<std::int16_t>(tiff.has_16_bits ? value : value & 0xFF00) / 256.0f;
    };
    for (int y = 0; y < numbers.height(); ++y) {
        auto* const line = reinterpret_cast<QRgba64*>(numbers.scanLine(y));
        if (!line) return {};
        for (QRgba64& pixel : std::span(line, static_cast<std::size_t>(numbers.width()))) {
            const Rgb color =
                cmyk ? FromCmyk(pixel.red() / most, pixel.green() / most, pixel.blue() / most,
                                pixel.alpha() / most)
                     : FromLab(pixel.red() / most, signed_part(pixel.green()), signed_part(pixel.blue()));
            pixel = qRgba64(stored(color.red), stored(color.green), stored(color.blue), 65535);
        }
    }
    // This only names what the numbers are. The next line then applies the sRGB curve to the
    // linear ones from Lab, still at 16 bits, so that dark tones keep their steps.
    numbers.setColorSpace(cmyk ? QColorSpace::SRgb : QColorSpace::SRgbLinear);
    numbers.convertToColorSpace(QColorSpace::SRgb);
    return numbers.convertToFormat(QImage::Format_RGB32);
}
