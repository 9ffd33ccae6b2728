/*
 * Builds and parses volume labels: six base-36 digits for the first number, two for the count, a
 * letter for the kind, a check digit and a closing '$'. RpxVolId_Build and RpxVolId_Parse share
 * the digit helpers and the positions. Both give none instead of a partial result.
 */
#include "rpx/submission/volume_id.h"

#include <limits>

namespace {

constexpr std::string_view Digits = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";
constexpr long long Base = 36, MostFiles = 250;
constexpr std::size_t NumberDigits = 6, CountDigits = 2, KindAt = 8, CheckAt = 9;

// Fills from the right: 37 in two digits is "11". A rest means that the value doesn't fit, as with
// 1296 in two digits; a negative value skips the loop and fails too.
std::optional<std::string> Encode(long long value, std::size_t digits) {
    std::string text(digits, '0');
    for (; value > 0 && digits > 0; value /= Base)
        text[--digits] = Digits[static_cast<std::size_t>(value % Base)];
    return value == 0 ? std::optional(text) : std::nullopt;
}

// The caller must have checked the characters, for find gives npos on others.
long long Decode(std::string_view text) {
    long long value = 0;
    for (const char c : text) value = value * Base + static_cast<long long>(Digits.find(c));
    return value;
}

// The digit values are summed modulo 36: "00000103" gives 4.
char CheckDigit(std::string_view digits) {
    std::size_t sum = 0;
    for (const char c : digits) sum += Digits.find(c);
    return Digits[sum % Digits.size()];
}

}  // namespace

std::optional<std::string> RpxVolId_Build(const RpxVolumeId& id) {
    const auto first = Encode(id.first, NumberDigits),
               count = Encode(id.single ? 0 : id.last - id.first + 1LL, CountDigits);
    if (!first || !count) return {};
    return *first + *count + Label(id.kind).front() + CheckDigit(*first + *count) + '$';
}

std::optional<RpxVolumeId> RpxVolId_Parse(std::string_view label) {
    const std::string_view digits = label.substr(0, KindAt);
    // The length comes first, as the later tests index the label, and the digits are checked
    // before CheckDigit looks them up.
    if (label.size() != RpxLabelLength || digits.find_first_not_of(Digits) != digits.npos ||
        label[CheckAt] != CheckDigit(digits) || label.back() != '$')
        return {};
    const long long first = Decode(digits.substr(0, NumberDigits)),
                    count = Decode(digits.substr(NumberDigits));
    if (count > MostFiles || first + count >= std::numeric_limits<RpxNumber>::max()) return {};
    for (const RpxTitle kind : {RpxTitleLoad, RpxTitleIn, RpxTitleMulti})
        if (label[KindAt] == Label(kind).front())
            return RpxVolumeId{static_cast<RpxNumber>(first),
                               static_cast<RpxNumber>(first + std::max(count, 1LL) - 1), count == 0, kind};
    return {};
}
