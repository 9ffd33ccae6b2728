#pragma once
// What names a font everywhere: family files keep it, dialogs change it, drawing selects it.

#include <cstdint>
#include <string>

struct LogFont {
    // In styles: points; for drawing: > 0 the cell, < 0 the characters, 0 the default size.
    std::int32_t height = 0;
    std::int32_t width = 0;        // not 0: stretched to this average character width
    std::int32_t escapement = 0;   // of the line, in tenths of a degree
    std::int32_t orientation = 0;  // of the characters
    std::int32_t weight = 0;       // 400 regular, 700 bold
    std::uint8_t italic = 0;
    std::uint8_t underline = 0;
    std::uint8_t strike_out = 0;
    std::uint8_t char_set = 0;  // 1 default
    std::uint8_t out_precision = 0;
    std::uint8_t clip_precision = 0;
    std::uint8_t quality = 0;
    std::uint8_t pitch_and_family = 0;
    std::u16string face;  // at most 31 characters are stored
    bool operator==(const LogFont&) const = default;
};
