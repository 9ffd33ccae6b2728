/*
 * Estimates the length of a search from the pace of the last one, and words a duration in hours
 * and minutes.
 */
#include "namesearch/match/search_time.h"

#include <algorithm>

#include "platform/base/resources/texts.h"
#include "texts/namesearch.h"

std::uint64_t Ns_EstimateSeconds(std::uint32_t units, std::uint32_t last_seconds, std::uint32_t last_count,
                                 bool online) {
    // Without both numbers of a last search, a unit counts as 1 second online and 5 otherwise.
    const double for_each = last_seconds && last_count ? static_cast<double>(last_seconds) / last_count
                            : online                   ? 1
                                                       : 5;
    constexpr double longest = 1e15;
    // Adds 5 percent, rounds up and adds a minute: 10 units at 3 seconds make 32 + 60 = 92. The
    // limit comes before the cast, as a double too large for the integer would be undefined.
    return static_cast<std::uint64_t>(std::min(for_each * units * 1.05 + 0.9999, longest)) + 60;
}

std::u16string Ns_FormatDuration(std::uint64_t seconds) {
    constexpr std::uint64_t first_text = Text::FirstSearchTime, several = 2;
    const std::uint64_t hours = seconds / 3600, minutes = seconds / 60 % 60;
    const auto text = [](std::uint64_t n) { return n ? ToUtf16(std::to_string(n)) : std::u16string(); };
    // Nine texts in a row, three for the minutes (none, one, several) within three for the hours.
    // 7,260 seconds are 2 hours and 1 minute: 3 * 2 + 1, the text 7 after the first. Their order
    // in the resources must stay so.
    const auto wording =
        static_cast<std::uint32_t>(first_text + 3 * std::min(hours, several) + std::min(minutes, several));
    return Text_Format(String_Load(wording), {text(hours), text(minutes)});
}
