#pragma once
// TIFF files in colours that Qt doesn't convert: Lab, and CMYK with 16 bits.
//
// Their numbers are read as if they were red, green and blue, and made into those here.

#include <QImage>
#include <optional>
#include <string>
#include <string_view>

enum class TiffColors { Cmyk, Lab, IccLab };

struct RelabelledTiff {
    std::string file;  // the same, but it says that its colours are red, green and blue
    TiffColors colors;
    bool has_16_bits;
};

// None for all other files.
std::optional<RelabelledTiff> Tiff_Relabel(std::string_view file);
QImage Tiff_ToRgb(QImage numbers, const RelabelledTiff& tiff);
