/*
 * Gives the time as seconds, as local text and as a running count of milliseconds.
 */
#include <chrono>
#include <ctime>

#include "platform/base/date.h"
#include "platform/base/texts.h"

namespace {

std::string LocalText(std::time_t time, const char* pattern) {
    std::tm local{};
    localtime_r(&time, &local);
    char text[51];
    // strftime answers 0 when the text and its 0 don't fit in 51 characters, which makes this an
    // empty string.
    return {text, std::strftime(text, sizeof text, pattern, &local)};
}

}  // namespace

std::uint32_t Clock_Now() { return static_cast<std::uint32_t>(std::time(nullptr)); }

std::string Clock_LocalTime() { return LocalText(std::time(nullptr), "%a %b %e %H:%M:%S %Y"); }

std::uint32_t GetTickCount() {
    using namespace std::chrono;
    // Cut to 32 bits, it starts again from 0 after about 49.7 days.
    return static_cast<std::uint32_t>(
        duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}
