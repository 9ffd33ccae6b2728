/*
 * Paints the view area while no file is open: a picture on white with a centred text below it. The
 * text is measured before anything is placed, because both heights together decide where the
 * picture goes.
 */
#include "shell/views/empty_view.h"

#include <algorithm>

#include "platform/base/resources/texts.h"
#include "platform/ui/drawing/bitmap.h"
#include "platform/ui/drawing/color.h"
#include "platform/ui/drawing/device.h"
#include "shell/start/edition.h"
#include "shell/window/main_frame.h"
#include "texts/shell.h"

void EmptyView_Paint(const MainState& main) {
    PaintDevice device(main.app.main_window);
    if (main.app.file) return;
    const Rect area = Main_GetViewArea(main);
    G32_FillRect(device, area, Brush(ColorWhite));

    const BitmapRef picture = Bitmap_Load(Edition_Traits().picture);
    const Size size = Bitmap_Size(*picture);
    const int inch = DC_Capabilities(device, LOGPIXELSY), gap = inch / 4;
    DC32_SelectFont(device, Font32_Create({.height = Font32_HeightFromPoints(11, inch),
                                           .face = Font32_GetLogFont(Font32_Stock(SYSTEM_FONT)).face}));
    DC_SetBkMode(device, TRANSPARENT);
    DC_SetTextColor(device, Color(ColorBlack));
    const std::u16string text = Text_ReplaceTokens(String_Load(Text::HowToBegin));
    const int middle = (area.left + area.right) / 2;
    // Only the width counts here. DT_CALCRECT draws nothing but changes the rectangle, so it is
    // set anew before the text is drawn.
    Rect place{middle - size.cx / 2, 0, middle + size.cx / 2, 0};
    const int height = size.cy + gap + DrawText(device, text, place, DT_CENTER | DT_WORDBREAK | DT_CALCRECT);
    // Two fifths of the spare height go above: with 700 for the area and 200 for the contents,
    // 200. In a low area the gap is the least.
    const int top = area.top + std::max(gap, (area.height() - height) * 2 / 5);
    const Rect shown{middle - size.cx / 2, top, middle + size.cx / 2, top + size.cy};
    Bitmap_Paint(device, shown, *picture);
    place = {shown.left, shown.bottom + gap, shown.right, area.bottom};
    DrawText(device, text, place, DT_CENTER | DT_WORDBREAK);
}
