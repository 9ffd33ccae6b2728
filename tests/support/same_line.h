#pragma once
// Whether a line of a kept text says the same as one that was found. Numbers behind an "@" tell places, which
// may differ by `tolerance`: letters are measured a little differently from one release of Qt to the next.

#include <cctype>
#include <cmath>
#include <cstdlib>
#include <string>

inline bool IsNumber(const char* text) {
    return std::isdigit(static_cast<unsigned char>(text[*text == '-']));
}

inline bool IsSameLine(const std::string& kept, const std::string& found, double tolerance) {
    const std::size_t at = kept.find("  @");
    if (at == kept.npos || found.find("  @") != at || kept.compare(0, at, found, 0, at) != 0)
        return kept == found;
    const char *was = kept.c_str() + at, *is = found.c_str() + at;
    while (*was && *is) {
        if (IsNumber(was) && IsNumber(is)) {
            char *after_was, *after_is;
            if (std::abs(std::strtod(was, &after_was) - std::strtod(is, &after_is)) > tolerance) return false;
            was = after_was, is = after_is;
        } else if (*was++ != *is++) {
            return false;
        }
    }
    return *was == *is;
}
