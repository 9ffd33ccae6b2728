/*
 * Folds characters by a fixed table and compares texts by the result. Char_Fold builds on
 * Char_WithoutAccent and adds the capitals.
 */
#include "platform/base/text/folding.h"

#include <algorithm>

#include "platform/base/text/locale.h"

char16_t Char_WithoutAccent(char16_t c) {
    constexpr std::u16string_view plain =
        u"AAAAAA-CEEEEIIIIDNOOOOOOOUUUUY\u00DE\u00DFaaaaaa-ceeeeiiiidnooooooouuuuy\u00FE\u00FF";
    static_assert(plain.size() == 64);
    if (c < 192 || c > 255) return c;
    return plain[c - 192] == u'-' ? 0 : plain[c - 192];
}

char16_t Char_Fold(char16_t c) {
    if (c >= 128 && c < 192) return c;  // signs, though some have a capital
    const char16_t plain = Char_WithoutAccent(c);
    // The 0 for "Æ" becomes A, while a real 0 character stays 0.
    return plain || !c ? Char_To(plain, CharUpper) : u'A';
}

int Text_CompareFolded(std::u16string_view a, std::u16string_view b) {
    const std::size_t common = std::min(a.size(), b.size());
    // "Æ" and "A" are equal here, so 0 doesn't mean the same text.
    for (std::size_t i = 0; i < common; ++i)
        if (const int order = Char_Fold(a[i]) - Char_Fold(b[i])) return order < 0 ? -1 : 1;
    return a.size() == b.size() ? 0 : a.size() < b.size() ? -1 : 1;
}
