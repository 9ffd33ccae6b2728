/*
 * Reads the system clocks and writes times in the local time zone, through strftime for the clock
 * texts and through DateSet and DateToString for a date.
 */
#include "platform/base/dates/clock.h"

#include <chrono>
#include <ctime>

#include "platform/base/dates/date.h"
#include "platform/base/dates/time_text.h"
#include "platform/base/resources/texts.h"
#include "texts/platform.h"

namespace {

std::string LocalText(std::time_t time, const char* pattern) {
    std::tm local{};
    localtime_r(&time, &local);
    char text[51];
    // strftime returns 0 when the text and its terminator don't fit into 51 bytes; the string is
    // then empty.
    return {text, std::strftime(text, sizeof text, pattern, &local)};
}

}  // namespace

std::uint32_t Clock_Now() { return static_cast<std::uint32_t>(std::time(nullptr)); }

std::string Clock_LocalTime() { return LocalText(std::time(nullptr), "%a %b %e %H:%M:%S %Y"); }

std::u16string TimeText_FormatDate(std::time_t time, const FamilyFile* file) {
    std::tm local{};
    localtime_r(&time, &local);
    return DateToString(file, DateSet(local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, DatePlain));
}

std::u16string TimeText_FormatTime(std::time_t time) {
    return ToUtf16(LocalText(time, ToUtf8(String_Load(Text::TimePattern)).c_str()));
}

// The steady clock ignores changes to the system time. The count wraps after about 49.7 days, so
// subtract two readings as unsigned values.
std::uint32_t GetTickCount() {
    using namespace std::chrono;
    return static_cast<std::uint32_t>(
        duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}
