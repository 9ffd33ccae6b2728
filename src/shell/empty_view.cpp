/*
 * Paints a heading and a text on white in the view area while no file is open. Both are measured
 * first, so that the block can be placed as a whole, and all distances derive from the device's
 * dots per inch.
 */
#include "shell/empty_view.h"

#include "platform/base/texts.h"
#include "platform/ui/color.h"
#include "platform/ui/device.h"
#include "shell/main_frame.h"

void EmptyView_Paint(const MainState& main) {
    PaintDevice device(main.app.main_window);
    if (main.app.file) return;
    const Rect area = Main_GetViewArea(main);
    G32_FillRect(device, area, Brush(ColorWhite));

    const int inch = DC_Capabilities(device, LOGPIXELSY);
    const Font heading = Font32_Create({.height = Font32_HeightFromPoints(20, inch)});
    const Font body = Font32_Create({.height = Font32_HeightFromPoints(11, inch)});
    DC_SetBkMode(device, TRANSPARENT);
    DC_SetTextColor(device, Color(ColorBlack));
    // At 96 dots per inch the text is at most 480 wide. An area of 400 leaves 352, with 24 on
    // either side.
    const int width = std::min(area.width() - inch / 2, 5 * inch);
    const int left = area.left + (area.width() - width) / 2;
    const auto write = [&](Font font, std::uint32_t text, int top, int options) {
        DC32_SelectFont(device, font);
        Rect place{left, top, left + width, area.bottom};
        return DrawText(device, Text_ReplaceTokens(String_Load(text)), place, DT_CENTER | DT_WORDBREAK | options);
    };
    const int gap = inch / 4;
    // With DT_CALCRECT, DrawText draws nothing and returns the height the wrapped text needs.
    const int height = write(heading, 94000, 0, DT_CALCRECT) + gap + write(body, 94001, 0, DT_CALCRECT);
    // Two fifths of the free height go above the text: 600 with a text of 200 gives 160. In a low
    // window the gap is the least.
    const int top = area.top + std::max(gap, (area.height() - height) * 2 / 5);
    write(body, 94001, top + write(heading, 94000, top, 0) + gap, 0);
}
