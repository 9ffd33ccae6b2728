#pragma once
// How long a search would take.

#include <cstdint>
#include <string>

// For so many units, going by the seconds and the count of the last search of that kind, if there was one.
std::uint64_t Ns_EstimateSeconds(std::uint32_t units, std::uint32_t last_seconds, std::uint32_t last_count,
                                 bool online);
std::u16string Ns_FormatDuration(std::uint64_t seconds);  // "2 hours and 1 minute"
