/*
 * Picks the page colour from the state of the open file, the edition and the brightness of the
 * desktop, and lets the settings overrule it.
 */
#include "shell/window/page_color.h"

#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "storage/file/preferences.h"
#include "texts/labels.h"

namespace {

// Texts on it have the desktop's colour: a dark desktop needs a dark page.
struct PageColor {
    // The settings entry that overrules both colours: a colour given there holds on light and dark
    // desktops alike.
    const char* key;
    ColorRef light;
    ColorRef dark;
};
constexpr PageColor kUsual{"FamPagColor", 0xC0FFFF, 0x24343A}, kSleuth{"FamPagColor", 0x99CC33, 0x40500C};
constexpr PageColor kReadOnly{"FamPagColorRO", 0xFFE8CF, 0x4A3420};
constexpr PageColor kPrivate{"FamPagColorPRV", 0x90C890, 0x284428};

// Weighs the parts 3, 6 and 1, roughly as bright as the eye sees them. The sum goes up to 2550, so
// 1280 is the middle: a grey of 127 gives 1270 and is dark, one of 128 gives 1280 and isn't.
bool IsDark(ColorRef color) {
    return Color_Red(color) * 3 + Color_Green(color) * 6 + Color_Blue(color) < 1280;
}

}  // namespace

ColorRef Main_GetPageColor(const MainState& main) {
    const FamilyFile* file = main.app.file.get();
    // The first that fits wins, so a privatized file that is also read-only gets kPrivate.
    const PageColor& page = file && DBPrefsIsPrivatized(file) ? kPrivate
                            : file && file->IsReadOnly()      ? kReadOnly
                            : Vkw_Edition() == EditionSleuth  ? kSleuth
                                                              : kUsual;
    return static_cast<ColorRef>(Ini_GetLong(Label(Name::ProgramSection), page.key,
                                             IsDark(GetSysColor(COLOR_BTNFACE)) ? page.dark : page.light));
}
