#pragma once
// What time it is.

#include <cstdint>
#include <string>

std::uint32_t Clock_Now();      // seconds since 1970-01-01 UTC
std::string Clock_LocalTime();  // "Www Mmm dd hh:mm:ss yyyy"
std::uint32_t GetTickCount();   // milliseconds, wraps
