#pragma once

#include "richtext/layout/measuring.h"

// Every character is half as wide as its font is high: at 12 points 200 wide, on a line of 400.
class EvenMeasurer : public TextMeasurer {
  public:
    int FontNumber(const LogFont& font) override { return -font.height; }
    FontExtent Extent(int font) override { return {font * 3 / 4, font / 4}; }
    int Width(int font, std::u16string_view text) override {
        measured += text.size();
        return font / 2 * static_cast<int>(text.size());
    }
    std::size_t measured = 0;
};
