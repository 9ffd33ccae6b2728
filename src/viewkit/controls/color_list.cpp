#include "viewkit/controls/color_list.h"

#include <algorithm>

#include "platform/base/resources/texts.h"
#include "texts/viewkit.h"

namespace {

struct NamedColor {
    ColorRef color;
    std::uint32_t name;  // user text
};
constexpr NamedColor kColors[] = {
    {NO_COLOR, Text::NoColor},
    {Color_FromRGB(0, 0, 0), Text::BlackColor},
    {Color_FromRGB(255, 255, 255), Text::WhiteColor},
    {Color_FromRGB(128, 128, 128), Text::GrayColor},
    {Color_FromRGB(144, 151, 144), Text::StoneColor},
    {Color_FromRGB(160, 160, 160), Text::SilverGrayColor},
    {Color_FromRGB(192, 192, 192), Text::LightGrayColor},
    {Color_FromRGB(144, 48, 0), Text::RustColor},
    {Color_FromRGB(255, 200, 159), Text::PeachColor},
    {Color_FromRGB(96, 103, 144), Text::SlateColor},
    {Color_FromRGB(0, 0, 128), Text::NavyColor},
    {Color_FromRGB(48, 48, 144), Text::IndigoColor},
    {Color_FromRGB(0, 0, 255), Text::BlueColor},
    {Color_FromRGB(47, 96, 255), Text::RoyalBlueColor},
    {Color_FromRGB(0, 200, 255), Text::SkyBlueColor},
    {Color_FromRGB(144, 200, 255), Text::LightBlueColor},
    {Color_FromRGB(0, 48, 96), Text::MidnightBlueColor},
    {Color_FromRGB(47, 200, 192), Text::TurquoiseColor},
    {Color_FromRGB(0, 128, 128), Text::TealColor},
    {Color_FromRGB(0, 255, 255), Text::AquaColor},
    {Color_FromRGB(207, 255, 255), Text::IceBlueColor},
    {Color_FromRGB(0, 128, 0), Text::GreenColor},
    {Color_FromRGB(47, 48, 0), Text::DarkOliveColor},
    {Color_FromRGB(0, 48, 0), Text::DarkGreenColor},
    {Color_FromRGB(47, 151, 96), Text::SeaGreenColor},
    {Color_FromRGB(144, 200, 0), Text::AppleGreenColor},
    {Color_FromRGB(0, 255, 0), Text::BrightGreenColor},
    {Color_FromRGB(192, 255, 192), Text::MintColor},
    {Color_FromRGB(128, 128, 0), Text::OliveColor},
    {Color_FromRGB(255, 255, 0), Text::YellowColor},
    {Color_FromRGB(255, 255, 144), Text::PaleYellowColor},
    {Color_FromRGB(255, 200, 0), Text::GoldColor},
    {Color_FromRGB(255, 151, 0), Text::OrangeColor},
    {Color_FromRGB(255, 96, 0), Text::DarkOrangeColor},
    {Color_FromRGB(128, 0, 0), Text::MaroonColor},
    {Color_FromRGB(255, 0, 0), Text::RedColor},
    {Color_FromRGB(255, 151, 192), Text::PinkColor},
    {Color_FromRGB(144, 48, 96), Text::PlumColor},
    {Color_FromRGB(192, 151, 255), Text::LavenderColor},
    {Color_FromRGB(128, 0, 128), Text::PurpleColor},
    {Color_FromRGB(255, 0, 255), Text::MagentaColor},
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
