/*
 * Chooses the background of the family page. A privatized file goes before a read-only one, and
 * the edition counts only for the rest. A color in the settings replaces both the light and the
 * dark default.
 */
#include "shell/page_color.h"

#include "platform/base/settings.h"
#include "platform/base/system.h"
#include "platform/base/texts.h"
#include "storage/preferences.h"

namespace {

struct PageColor {
    const char* key;
    ColorRef light;
    ColorRef dark;  // on a dark desktop, whose texts are light
};
constexpr PageColor kNormal{"FamPagColor", 0xC0FFFF, 0x1C2A2C};
constexpr PageColor kVinesleuth{"FamPagColor", 0x99CC33, 0x26331A};
constexpr PageColor kReadOnly{"FamPagColorRO", 0xFFE8CF, 0x3A2C20};
constexpr PageColor kPrivate{"FamPagColorPRV", 0x90C890, 0x203420};

// The weights add up to 10, so the sum runs from 0 to 2550 and the limit lies halfway: gray 127
// gives 1270 and is dark, gray 128 gives 1280 and isn't.
bool IsDark(ColorRef color) { return Color_Red(color) * 3 + Color_Green(color) * 6 + Color_Blue(color) < 1280; }

const PageColor& Choose(const MainState& main) {
    if (main.app.file && DBPrefsIsPrivatized(main.app.file.get())) return kPrivate;
    if (main.app.file && main.app.file->IsReadOnly()) return kReadOnly;
    return Vkw_Edition() == 11 ? kVinesleuth : kNormal;
}

}  // namespace

ColorRef Main_GetPageColor(const MainState& main) {
    const PageColor& page = Choose(main);
    const ColorRef fallback = IsDark(GetSysColor(COLOR_WINDOW)) ? page.dark : page.light;
    return static_cast<ColorRef>(Ini_GetLong(Label(377), page.key, fallback));
}
