/*
 * Converts between UTF-16 and three one-byte code pages, which agree with Unicode below 0x80. The
 * DOS and Macintosh pages use a table for the upper half, by index one way and by search the
 * other. The Windows page goes through FromStoredUnit and ToStoredUnit, since it differs only at
 * 0x80-0x9F; whole strings are converted for this page alone.
 */
#include <algorithm>
#include <array>
#include <string_view>

#include "platform/base/text/locale.h"

namespace {

// What the Western Windows page has at 0x80-0x9F; its five unused places stay as they are.
constexpr std::array<char16_t, 32> kWindows = {
    0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x008D, 0x017D, 0x008F, 0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

// What DOS page 437 has at 0x80-0xFF.
constexpr std::array<char16_t, 128> kDos = {
    0x00C7, 0x00FC, 0x00E9, 0x00E2, 0x00E4, 0x00E0, 0x00E5, 0x00E7, 0x00EA, 0x00EB, 0x00E8, 0x00EF, 0x00EE,
    0x00EC, 0x00C4, 0x00C5, 0x00C9, 0x00E6, 0x00C6, 0x00F4, 0x00F6, 0x00F2, 0x00FB, 0x00F9, 0x00FF, 0x00D6,
    0x00DC, 0x00A2, 0x00A3, 0x00A5, 0x20A7, 0x0192, 0x00E1, 0x00ED, 0x00F3, 0x00FA, 0x00F1, 0x00D1, 0x00AA,
    0x00BA, 0x00BF, 0x2310, 0x00AC, 0x00BD, 0x00BC, 0x00A1, 0x00AB, 0x00BB, 0x2591, 0x2592, 0x2593, 0x2502,
    0x2524, 0x2561, 0x2562, 0x2556, 0x2555, 0x2563, 0x2551, 0x2557, 0x255D, 0x255C, 0x255B, 0x2510, 0x2514,
    0x2534, 0x252C, 0x251C, 0x2500, 0x253C, 0x255E, 0x255F, 0x255A, 0x2554, 0x2569, 0x2566, 0x2560, 0x2550,
    0x256C, 0x2567, 0x2568, 0x2564, 0x2565, 0x2559, 0x2558, 0x2552, 0x2553, 0x256B, 0x256A, 0x2518, 0x250C,
    0x2588, 0x2584, 0x258C, 0x2590, 0x2580, 0x03B1, 0x00DF, 0x0393, 0x03C0, 0x03A3, 0x03C3, 0x00B5, 0x03C4,
    0x03A6, 0x0398, 0x03A9, 0x03B4, 0x221E, 0x03C6, 0x03B5, 0x2229, 0x2261, 0x00B1, 0x2265, 0x2264, 0x2320,
    0x2321, 0x00F7, 0x2248, 0x00B0, 0x2219, 0x00B7, 0x221A, 0x207F, 0x00B2, 0x25A0, 0x00A0};

// What the Macintosh page has at 0x80-0xFF.
constexpr std::u16string_view kMacintosh =
    u"ÄÅÇÉÑÖÜáàâäãåçéèêëíìîïñóòôöõúùûü†°¢£§•¶ß®©™´¨≠ÆØ∞±≤≥¥µ∂∑∏π∫ªºΩæø"
    u"¿¡¬√ƒ≈∆«»…\u00A0ÀÃÕŒœ–—“”‘’÷◊ÿŸ⁄¤‹›ﬁﬂ‡·‚„‰ÂÊÁËÈÍÎÏÌÓÔ\uF8FFÒÚÛÙıˆ˜¯˘˙˚¸˝˛ˇ";
// A character's place is its code less 0x80, so each must be a single UTF-16 unit. One lost or
// added would shift all behind it.
static_assert(kMacintosh.size() == 128);

}  // namespace

// Byte 0x80 is U+20AC in the Windows page, U+00C7 in the DOS page and U+00C4 in the Macintosh
// page.
char16_t CodePage_Decode(CodePage page, std::uint8_t byte) {
    if (byte < 0x80) return byte;
    switch (page) {
        case CodePage::Windows: return FromStoredUnit(byte);
        case CodePage::Dos: return kDos[byte - 0x80];
        case CodePage::Macintosh: return kMacintosh[byte - 0x80];
    }
    return byte;
}

// Gives the byte, or -1 when the page lacks the character. In the DOS page U+00E9 is at index 2,
// so it gives 0x82.
int CodePage_Encode(CodePage page, char16_t c) {
    if (c < 0x80) return c;
    const auto place = [c](std::u16string_view upper) {
        const std::size_t at = upper.find(c);
        return at == upper.npos ? -1 : static_cast<int>(0x80 + at);
    };
    if (page == CodePage::Dos) return place({kDos.data(), kDos.size()});
    if (page == CodePage::Macintosh) return place(kMacintosh);
    const char16_t unit = ToStoredUnit(c);
    // ToStoredUnit hands back unchanged what it can't place, so 0x100 or more means that the page
    // lacks it.
    return unit < 0x100 ? unit : -1;
}

// Takes units, not just bytes: those outside 0x80-0x9F, even above 0xFF, pass unchanged.
char16_t FromStoredUnit(char16_t unit) { return unit >= 0x80 && unit <= 0x9F ? kWindows[unit - 0x80] : unit; }

char16_t ToStoredUnit(char16_t c) {
    if (c < 0x100) return c;
    const auto place = std::find(kWindows.begin(), kWindows.end(), c);
    // U+0178 is at index 31 and gives 0x9F.
    return place == kWindows.end() ? c : static_cast<char16_t>(0x80 + (place - kWindows.begin()));
}

std::u16string FromWindows(std::string_view bytes) {
    std::u16string text(bytes.size(), 0);
    // Without the unsigned cast, a signed char 0xE9 would widen to 0xFFE9.
    std::transform(bytes.begin(), bytes.end(), text.begin(),
                   [](char byte) { return FromStoredUnit(static_cast<unsigned char>(byte)); });
    return text;
}

std::string ToWindows(std::u16string_view text) {
    std::string bytes;
    bytes.reserve(text.size());
    // Goes unit by unit, so a character beyond U+FFFF becomes two question marks.
    for (char16_t c : text) {
        const char16_t unit = ToStoredUnit(c);
        bytes.push_back(unit < 0x100 ? static_cast<char>(unit) : '?');
    }
    return bytes;
}
