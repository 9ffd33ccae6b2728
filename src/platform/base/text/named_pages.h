#pragma once
// Text of 8-bit files in any character set that has a name: "windows-1250", "ISO-8859-2", "KOI8-R".

#include <optional>
#include <string>
#include <string_view>

// None for a name that nobody knows. Bytes without a meaning become U+FFFD.
std::optional<std::u16string> Text_FromPage(std::string_view name, std::string_view bytes);
