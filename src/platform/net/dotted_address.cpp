/*
 * Turns the text of an IPv4 address into four bytes in network order, and back.
 */
#include "platform/net/dotted_address.h"

#include <algorithm>

std::optional<DottedAddress> Net_ParseAddress(std::string_view text) {
    if (std::ranges::count(text, '.') != 3) return {};
    DottedAddress address{};
    std::size_t part = 0;
    for (const char c : text) {
        if (c == '.') {
            ++part;
            continue;
        }
        // Checked before it is stored, as a byte can't hold more: "256" gives 25 * 10 + 6 = 256
        // and fails.
        const int number = address[part] * 10 + (c - '0');
        if (c < '0' || c > '9' || number > 255) return {};
        address[part] = static_cast<std::uint8_t>(number);
    }
    return address;
}

std::string Net_AddressText(const DottedAddress& address) {
    std::string text;
    for (const int number : address) text += (text.empty() ? "" : ".") + std::to_string(number);
    return text;
}
