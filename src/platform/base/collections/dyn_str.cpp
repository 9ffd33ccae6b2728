/*
 * Formats into a string of its own and lends out its buffer for others to fill.
 */
#include "platform/base/collections/dyn_str.h"

#include <algorithm>
#include <cstdio>

void DynStr::Format(const char* format, ...) {
    std::va_list arguments;
    va_start(arguments, format);
    FormatList(format, arguments);
    va_end(arguments);
}

void DynStr::FormatList(const char* format, std::va_list arguments) {
    // The first vsnprintf, which only measures, uses up `arguments`; the second needs its own
    // copy.
    std::va_list again;
    va_copy(again, arguments);
    std::string text(std::max(std::vsnprintf(nullptr, 0, format, arguments), 0), '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, again);
    va_end(again);
    // Replaced only now, since the arguments may point into the old text.
    text_ = std::move(text);
}

std::span<char> DynStr::LockBuffer(std::size_t length) {
    text_.resize(std::max(length, text_.size()) + 1);
    return text_;
}

void DynStr::UnlockBuffer(std::size_t length) {
    if (length == std::string::npos) length = text_.find('\0');
    text_.resize(std::min(length, text_.size()));
}
