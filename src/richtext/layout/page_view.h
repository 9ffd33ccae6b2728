#pragma once
// Formatted text on a device whose logical unit is 1/2400 inch.

#include <functional>
#include <vector>

#include "platform/ui/drawing/device.h"
#include "richtext/layout/pages.h"

// Fonts are as wide on one device as on any other, so there is one layout for screen and paper.
class DeviceMeasurer : public TextMeasurer {
  public:
    int FontNumber(const LogFont& font) override;
    FontExtent Extent(int font) override;
    int Width(int font, std::u16string_view text) override;
    int LineHeight(int font, std::u16string_view text) override;

  private:
    ScreenDevice device_;
    std::vector<Font> fonts_;
};

struct RichDrawing {
    Point origin;           // of the page
    bool use_color = true;  // off: all text is black
    std::function<void(int number, const Rect& place)> draw_object;
};
void Rich_DrawPage(Device device, const RichLayout& layout, std::size_t page, const RichDrawing& how = {});
