// What the desktop says about the user: decimal sign, date form, measure, printer.
#include "platform/base/settings.h"

std::u16string Profile_GetString(std::string_view, std::string_view, std::u16string_view fallback) {
    return std::u16string(fallback);
}

int Profile_GetInt(std::string_view, std::string_view, int fallback) { return fallback; }
