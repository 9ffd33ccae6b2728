#include "viewkit/controls/color_list.h"

#include <algorithm>

#include "platform/base/resources/texts.h"

namespace {

struct NamedColor {
    ColorRef color;
    std::uint32_t name;  // user text
};
constexpr NamedColor kColors[] = {
    {NO_COLOR, 2492},
    {Color_FromRGB(0, 0, 0), 2493},
    {Color_FromRGB(255, 255, 255), 2500},
    {Color_FromRGB(128, 128, 128), 2507},
    {Color_FromRGB(144, 151, 144), 2908},
    {Color_FromRGB(160, 160, 160), 3070},
    {Color_FromRGB(192, 192, 192), 2508},
    {Color_FromRGB(144, 48, 0), 2906},
    {Color_FromRGB(255, 200, 159), 2915},
    {Color_FromRGB(96, 103, 144), 2916},
    {Color_FromRGB(0, 0, 128), 2501},
    {Color_FromRGB(48, 48, 144), 2909},
    {Color_FromRGB(0, 0, 255), 2494},
    {Color_FromRGB(47, 96, 255), 3065},
    {Color_FromRGB(0, 200, 255), 2852},
    {Color_FromRGB(144, 200, 255), 2850},
    {Color_FromRGB(0, 48, 96), 3064},
    {Color_FromRGB(47, 200, 192), 2848},
    {Color_FromRGB(0, 128, 128), 2502},
    {Color_FromRGB(0, 255, 255), 2495},
    {Color_FromRGB(207, 255, 255), 3066},
    {Color_FromRGB(0, 128, 0), 2503},
    {Color_FromRGB(47, 48, 0), 2849},
    {Color_FromRGB(0, 48, 0), 3071},
    {Color_FromRGB(47, 151, 96), 2851},
    {Color_FromRGB(144, 200, 0), 2911},
    {Color_FromRGB(0, 255, 0), 2496},
    {Color_FromRGB(192, 255, 192), 3067},
    {Color_FromRGB(128, 128, 0), 2506},
    {Color_FromRGB(255, 255, 0), 2499},
    {Color_FromRGB(255, 255, 144), 3069},
    {Color_FromRGB(255, 200, 0), 2907},
    {Color_FromRGB(255, 151, 0), 3068},
    {Color_FromRGB(255, 96, 0), 2912},
    {Color_FromRGB(128, 0, 0), 2505},
    {Color_FromRGB(255, 0, 0), 2498},
    {Color_FromRGB(255, 151, 192), 2914},
    {Color_FromRGB(144, 48, 96), 2913},
    {Color_FromRGB(192, 151, 255), 2910},
    {Color_FromRGB(128, 0, 128), 2504},
    {Color_FromRGB(255, 0, 255), 2497},
};

const NamedColor* Find(ColorRef color) {
    const auto found = std::ranges::find(kColors, color, &NamedColor::color);
    return found == std::end(kColors) ? nullptr : found;
}

}  // namespace

void ColorList_Fill(Window combo, bool with_none) {
    for (const NamedColor& each : kColors)
        if (with_none || each.color != NO_COLOR)
            Combo_Add(combo, String_Load(each.name), static_cast<LParam>(each.color));
}

void ColorList_Select(Window combo, ColorRef color) {
    int row = Combo_Count(combo) - 1;
    while (row >= 0 && static_cast<ColorRef>(Combo_GetData(combo, row)) != color) --row;
    Combo_SetSel(combo, row);
}

void ColorList_DrawItem(const DrawItem& item) {
    DC_ExtTextOut(item.device, 0, 0, ETO_OPAQUE, &item.rect, {});  // the row's colour
    if (item.row < 0) return;
    const auto color = static_cast<ColorRef>(item.data);
    Rect swatch = item.rect.grown(-3, -3);
    swatch.right = swatch.left + 2 * swatch.height();
    DC_SelectPen(item.device, Pen32_Create(PS_SOLID, 0, GetSysColor(COLOR_GRAYTEXT)));
    DC_SelectBrush(item.device, Brush_Create(color));
    G32_Rectangle(item.device, swatch);
    Rect name = item.rect;
    name.left = swatch.right + 5;
    DC_SetBkMode(item.device, TRANSPARENT);
    if (item.state & ODS_DISABLED) DC_SetTextColor(item.device, GetSysColor(COLOR_GRAYTEXT));
    DrawText(item.device, ColorList_NameOf(color), name,
             DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

std::u16string ColorList_NameOf(ColorRef color) {
    const NamedColor* found = Find(color);
    return found ? String_Load(found->name) : u"Unknown Color";
}
