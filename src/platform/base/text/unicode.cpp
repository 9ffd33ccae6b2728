/*
 * Converts between UTF-8 and UTF-16 and accepts any input: what is malformed becomes U+FFFD
 * instead of an error. ToUtf16 copies runs of ASCII at once and leaves the rest to TakeUtf8.
 */
#include <algorithm>

#include "platform/base/resources/texts.h"

namespace {

constexpr char32_t Replacement = 0xFFFD;

// Takes one character off the front; what can't be read costs one byte.
char32_t TakeUtf8(std::string_view& text) {
    auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned first = byte(0);
    // 0 for bytes that can't begin a character: those that continue one, and 0xC0 and 0xC1, which
    // would only write ASCII in two bytes.
    const std::size_t length = first < 0x80   ? 1
                               : first < 0xC2 ? 0
                               : first < 0xE0 ? 2
                               : first < 0xF0 ? 3
                               : first < 0xF5 ? 4
                                              : 0;
    // Keeps the bits behind the length: 0xC3 0xA9 gives 3, then 3 << 6 | 0x29 = 0xE9, "é".
    char32_t c = length < 2 ? first : first & (0x7F >> length);
    bool good = length > 0 && length <= text.size();
    for (std::size_t i = 1; good && i < length; ++i) {
        good = (byte(i) & 0xC0) == 0x80;
        c = c << 6 | (byte(i) & 0x3F);
    }
    // Refuses characters written longer than needed, halves of surrogate pairs and what lies
    // beyond Unicode.
    good = good && !(length == 3 && (c < 0x800 || (c >= 0xD800 && c < 0xE000))) &&
           !(length == 4 && (c < 0x10000 || c > 0x10FFFF));
    text.remove_prefix(good ? length : 1);
    return good ? c : Replacement;
}

}  // namespace

std::u16string ToUtf16(std::string_view utf8) {
    std::u16string text;
    // Enough for any input, as no character takes more units than it had bytes.
    text.reserve(utf8.size());
    while (true) {
        const auto plain = std::find_if(utf8.begin(), utf8.end(), [](char c) { return c & 0x80; });
        text.append(utf8.begin(), plain);
        utf8.remove_prefix(plain - utf8.begin());
        if (utf8.empty()) return text;
        const char32_t c = TakeUtf8(utf8);
        if (c < 0x10000) {
            text += static_cast<char16_t>(c);
        } else {
            // 0xD7C0 is 0xD800 less 0x10000 >> 10, which saves a subtraction: U+1F600 gives 0xD83D
            // and 0xDE00.
            text += static_cast<char16_t>(0xD7C0 + (c >> 10));
            text += static_cast<char16_t>(0xDC00 | (c & 0x3FF));
        }
    }
}

std::string ToUtf8(std::u16string_view text) {
    std::string utf8;
    utf8.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        char32_t c = text[i];
        if (c >= 0xD800 && c < 0xE000) {
            // A half without its partner is replaced; a second half that fits is used up by ++i.
            const bool pair = c < 0xDC00 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00;
            c = pair ? 0x10000 + ((c & 0x3FF) << 10 | (text[++i] & 0x3FF)) : Replacement;
        }
        if (c < 0x80) {
            utf8 += static_cast<char>(c);
            continue;
        }
        const int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
        // The shift makes the first byte's mark: 0xC0, 0xE0 or 0xF0 for 1, 2 or 3 more bytes.
        // U+20AC becomes E2 82 AC.
        utf8 += static_cast<char>((0xF00 >> (more + 1) & 0xFF) | c >> (6 * more));
        for (int left = more - 1; left >= 0; --left) {
            utf8 += static_cast<char>(0x80 | (c >> (6 * left) & 0x3F));
        }
    }
    return utf8;
}
