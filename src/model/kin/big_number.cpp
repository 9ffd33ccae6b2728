#include "model/kin/big_number.h"

#include <algorithm>

namespace {

BigNum TimesPlus(BigNum number, int factor, int carry) {
    for (auto digit = number.digits.rbegin(); digit != number.digits.rend(); ++digit) {
        const int value = (*digit - '0') * factor + carry;
        *digit = static_cast<char>('0' + value % 10);
        carry = value / 10;
    }
    if (carry) number.digits.insert(number.digits.begin(), static_cast<char>('0' + carry));
    return number;
}

}  // namespace

BigNum BigNum_FromUInt(std::uint32_t value) { return {std::to_string(std::max(value, std::uint32_t{1}))}; }
BigNum BigNum_Double(BigNum number) { return TimesPlus(std::move(number), 2, 0); }
BigNum BigNum_Increment(BigNum number) { return TimesPlus(std::move(number), 1, 1); }
std::u16string BigNum_ToText(const BigNum& number) { return {number.digits.begin(), number.digits.end()}; }
