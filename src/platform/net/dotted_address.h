#pragma once
// IPv4 addresses as people write them.

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

using DottedAddress = std::array<std::uint8_t, 4>;  // in the order of the network

// Four decimal numbers up to 255 between three dots; a number that is missing is 0.
std::optional<DottedAddress> Net_ParseAddress(std::string_view text);
std::string Net_AddressText(const DottedAddress& address);
