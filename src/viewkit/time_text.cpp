/*
 * Turns a time_t into text by way of local calendar parts: dates take the file's form, times a
 * strftime pattern from the string table.
 */
#include "viewkit/time_text.h"

#include "platform/base/date.h"
#include "platform/base/texts.h"

namespace {

std::tm LocalTime(std::time_t time) {
    std::tm parts{};
    localtime_r(&time, &parts);
    return parts;
}

}  // namespace

std::u16string TimeText_FormatDate(std::time_t time, const FamilyFile* file) {
    const std::tm parts = LocalTime(time);
    constexpr int exact = 2;
    // tm_year counts from 1900 and tm_mon from 0, hence the additions.
    return DateToString(file, DateSet(parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday, exact));
}

std::u16string TimeText_FormatTime(std::time_t time) {
    const std::tm parts = LocalTime(time);
    char text[100];
    // strftime returns the length written, or 0 when 100 bytes don't suffice: then the text is
    // empty.
    return ToUtf16({text, std::strftime(text, sizeof text, ToUtf8(String_Load(5080)).c_str(), &parts)});
}
