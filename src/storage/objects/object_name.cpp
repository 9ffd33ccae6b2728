// How the elements of stored objects are named: "F", 12 hexadecimal digits, ".FIN".
//
// The digits are the id's bits moved up: those below the leading one come first, then a one, then zeros. So
// ids given out one after another are spread over the container's directory, a tree sorted by name. Older
// files used the id itself.
#include <bit>
#include <cstdio>

#include "platform/base/resources/texts.h"
#include "storage/objects/object_store.h"

namespace {

constexpr int top_bit = 47;

FILEID MoveUp(FILEID id) {
    if (id == 0) return 0;
    FILEID digits = FILEID{1} << top_bit;
    for (; id != 1; id >>= 1) digits = digits >> 1 | (id & 1) << top_bit;
    return digits;
}

FILEID MoveDown(FILEID digits) {
    if (digits == 0) return 0;
    const int last = std::countr_zero(digits);  // the one behind the bits
    FILEID id = 1;
    for (int bit = top_bit; bit > last; --bit) id = id << 1 | (digits >> bit & 1);
    return id;
}

std::u16string NameOf(FILEID digits) {
    char name[24];
    std::snprintf(name, sizeof name, "F%012llX.FIN", static_cast<unsigned long long>(digits));
    return ToUtf16(name);
}

std::optional<FILEID> DigitsOf(std::u16string_view name) {
    if (name.size() != 17 || name[0] != u'F' || name.substr(13) != u".FIN") return std::nullopt;
    FILEID digits = 0;
    for (const char16_t c : name.substr(1, 12)) {
        const std::size_t digit = std::u16string_view(u"0123456789ABCDEF").find(c);
        if (digit == std::u16string_view::npos) return std::nullopt;
        digits = digits << 4 | digit;
    }
    return digits;
}

}  // namespace

std::u16string ObjStore_StreamName(FILEID id) { return NameOf(MoveUp(id)); }
std::u16string ObjStore_PlainName(FILEID id) { return NameOf(id); }
std::optional<FILEID> ObjStore_ParsePlainName(std::u16string_view name) { return DigitsOf(name); }

std::optional<FILEID> ObjStore_ParseStreamName(std::u16string_view name) {
    const std::optional<FILEID> digits = DigitsOf(name);
    if (!digits) return std::nullopt;
    return MoveDown(*digits);
}
