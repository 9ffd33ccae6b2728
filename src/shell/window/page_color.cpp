#include "shell/window/page_color.h"

#include "platform/base/resources/label_numbers.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "storage/file/preferences.h"

namespace {

// Texts on it have the desktop's colour: a dark desktop needs a dark page.
struct PageColor {
    const char* key;
    ColorRef light;
    ColorRef dark;
};
constexpr PageColor kReadOnly{"FamPagColorRO", 0xFFE8CF, 0x4A3420};
constexpr PageColor kPrivate{"FamPagColorPRV", 0x90C890, 0x284428};

bool IsDark(ColorRef color) {
    return Color_Red(color) * 3 + Color_Green(color) * 6 + Color_Blue(color) < 1280;
}

ColorRef Choose(const char* key, ColorRef fallback) {
    return static_cast<ColorRef>(Ini_GetLong(Label(ProgramSection), key, fallback));
}

}  // namespace

ColorRef Main_GetPageColor(const MainState& main) {
    const FamilyFile* file = main.app.file.get();
    const ColorRef usual = GetSysColor(COLOR_BTNFACE);
    const auto tinted = [&](const PageColor& page) {
        return Choose(page.key, IsDark(usual) ? page.dark : page.light);
    };
    if (file && DBPrefsIsPrivatized(file)) return tinted(kPrivate);
    if (file && file->IsReadOnly()) return tinted(kReadOnly);
    return Choose("FamPagColor", usual);
}
