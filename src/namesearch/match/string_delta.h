#pragma once
// The online service sends each name as the changes to the one before it. A code is a row of operations, each
// a byte with a length of up to 63: copy from the old text, skip some of it, insert the bytes that follow,
// copy and end.

#include <optional>
#include <string>
#include <string_view>

std::string StrDelta_Encode(std::string_view old_text, std::string_view new_text);
// None when the code has no end, or reaches beyond itself or the old text.
std::optional<std::string> StrDelta_Decode(std::string_view old_text, std::string_view code);
// Of the code that the bytes begin with; none while its end hasn't come.
std::optional<std::size_t> StrDelta_CodeLength(std::string_view bytes);

std::string Ns_CapitalizeName(std::string_view name);  // "mACdonald" becomes "Macdonald"
