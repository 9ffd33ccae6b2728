/*
 * Converts names between memory and the bytes of the family file, and reads their parts. Writing
 * and reading both limit the places to the text's length, so that a cut or damaged name still has
 * parts within its text. A part that starts at the end of the text is empty, and the functions
 * that ask for parts rely on this.
 */
#include "model/names/name_value.h"

#include <algorithm>

#include "platform/base/text/locale.h"
#include "storage/types.h"

namespace {
constexpr int place_mask = 63;
}  // namespace

StoredName Name_ToStored(const NameValue& name) {
    StoredName bytes{};
    const std::size_t length = std::min(name.text.size(), NameMaxLength);
    for (int part = 0; part < NamePartCount; ++part) {
        const auto [first, last] = name.parts[part];
        // Places 5 and 9 give 5 | 9 << 6 = 581. The length is at most 48, so each place fits its
        // six bits.
        Store16(&bytes[2 * part], static_cast<std::uint16_t>(std::min<std::size_t>(first, length) |
                                                             std::min<std::size_t>(last, length) << 6));
    }
    for (std::size_t i = 0; i < length; ++i) Store16(&bytes[NameTextAt + 2 * i], ToStoredUnit(name.text[i]));
    return bytes;
}

NameValue Name_FromStored(std::span<const std::uint8_t> bytes) {
    NameValue name;
    for (std::size_t i = NameTextAt; i + 1 < bytes.size() && name.text.size() < NameMaxLength; i += 2) {
        const char16_t unit = Load16(&bytes[i]);
        if (!unit) break;
        name.text += FromStoredUnit(unit);
    }
    const auto length = static_cast<std::uint8_t>(name.text.size());
    for (int part = 0; part < NamePartCount; ++part) {
        // A missing word reads as the length, which makes the part empty.
        const int word = 2 * part + 1 < static_cast<int>(bytes.size()) ? Load16(&bytes[2 * part]) : length;
        const auto first = std::min<std::uint8_t>(word & place_mask, length);
        const auto last = std::min<std::uint8_t>(word >> 6 & place_mask, length);
        // A last place before the first would give Name_GetPart a wrong length.
        name.parts[part] = {first, std::max(first, last)};
    }
    return name;
}

std::size_t Name_StoredSize(const NameValue& name) {
    if (Name_IsEmpty(name) && name.text.find_first_not_of(u' ') == name.text.npos) return 0;
    // The 1 is the closing NUL: 48 characters need 8 + 2 * 49 = 106 bytes, which is NameStoredMax.
    return NameTextAt + 2 * (std::min(name.text.size(), NameMaxLength) + 1);
}

bool Name_IsEmpty(const NameValue& name) {
    return std::all_of(name.parts.begin(), name.parts.end(),
                       [&](NameValue::Place place) { return place.first >= name.text.size(); });
}

std::u16string_view Name_GetPart(const NameValue& name, NamePart part) {
    const auto [first, last] = name.parts[part];
    if (first >= name.text.size()) return {};
    return std::u16string_view(name.text).substr(first, last - first + 1);
}
