#pragma once
// The numbers of ancestors: 1 for the person, 2n for the father of n, 2n + 1 for the mother. After 63
// generations they no longer fit into a machine's number.

#include <cstdint>
#include <string>

struct BigNum {
    std::string digits = "1";  // decimal
    bool operator==(const BigNum&) const = default;
};
BigNum BigNum_FromUInt(std::uint32_t value);  // 0 counts as 1
BigNum BigNum_Double(BigNum number);
BigNum BigNum_Increment(BigNum number);
std::u16string BigNum_ToText(const BigNum& number);
