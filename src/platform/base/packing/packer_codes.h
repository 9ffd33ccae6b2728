/*
 * Turns lists of code lengths into finished bit patterns while compiling. Just the lengths are
 * written down; StreamCodes derives the patterns from them and from the order of the symbols, so
 * one changed length can shift the codes of other symbols too. The base and extra-bit tables then
 * turn a length symbol into the number of bytes to repeat.
 */
#pragma once
// The fixed code tables of the packing format, shared by packing and unpacking.

#include <array>
#include <cstdint>

// The largest length the tables can express: base 264 with all eight extra bits set, 264 + 255.
inline constexpr int kEndLength = 519;  // a repeat of this length ends the data
inline constexpr int kLongestRepeat = kEndLength - 1;
// So many low bits complete the distance symbol, which is one of 64: with 4 a repeat reaches back
// 64 * 16 = 1,024 bytes, with 6 it reaches 64 * 64 = 4,096.
inline constexpr int kShortestDictionaryBits = 4, kLongestDictionaryBits = 6;

// Indexed by symbol; the extra bits are added to the base. Symbol 9 with its 2 extra bits covers
// 12 to 15, and symbol 10 goes on at 16. The first two are out of order, as the shortest code
// belongs to length 3.
inline constexpr std::array<std::uint16_t, 16> kLengthBase = {3,  2,  4,  5,  6,  7,  8,   9,
                                                              10, 12, 16, 24, 40, 72, 136, 264};
inline constexpr std::array<std::uint8_t, 16> kLengthExtraBits = {0, 0, 0, 0, 0, 0, 0, 0,
                                                                  1, 2, 3, 4, 5, 6, 7, 8};

inline constexpr std::array<std::uint8_t, 16> kLengthCodeBits = {2, 3, 3, 3, 4, 4, 4, 5,
                                                                 5, 5, 5, 6, 6, 6, 7, 7};

inline constexpr std::array<std::uint8_t, 64> kDistanceCodeBits = [] {
    struct Run {
        int count;
        std::uint8_t bits;
    };
    std::array<std::uint8_t, 64> lengths{};
    int symbol = 0;
    // The counts must add up to 64: a symbol left at 0 bits would get no code.
    for (Run run : {Run{1, 2}, Run{2, 4}, Run{4, 5}, Run{15, 6}, Run{26, 7}, Run{16, 8}})
        for (int i = 0; i < run.count; ++i) lengths[symbol++] = run.bits;
    return lengths;
}();

// Indexed by byte. A space (20) takes 4 bits, an "e" (65) 5, and bytes from 80 to AF take 13.
inline constexpr std::array<std::uint8_t, 256> kTextCodeBits = {
    11, 12, 12, 12, 12, 12, 12, 12, 12, 8,  7,  12, 12, 7,  12, 12,  // 00
    12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 13, 12, 12, 12, 12, 12,  // 10
    4,  10, 8,  12, 10, 12, 10, 8,  7,  7,  8,  9,  7,  6,  7,  8,   // 20
    7,  6,  7,  7,  7,  7,  8,  7,  7,  8,  8,  12, 11, 7,  9,  11,  // 30
    12, 6,  7,  6,  6,  5,  7,  8,  8,  6,  11, 9,  6,  7,  6,  6,   // 40
    7,  11, 6,  6,  6,  7,  9,  8,  9,  9,  11, 8,  11, 9,  12, 8,   // 50
    12, 5,  6,  6,  6,  5,  6,  6,  6,  5,  11, 7,  5,  6,  5,  5,   // 60
    6,  10, 5,  5,  5,  5,  8,  7,  8,  8,  10, 11, 11, 12, 12, 12,  // 70
    13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13,  // 80
    13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13,  // 90
    13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13,  // A0
    12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12,  // B0
    12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12,  // C0
    12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12, 12,  // D0
    13, 12, 13, 13, 13, 12, 13, 13, 13, 12, 13, 13, 13, 13, 12, 13,  // E0
    13, 13, 12, 12, 12, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13, 13,  // F0
};

// The codes as they enter the bit stream, which is filled from the lowest bit: first code bit lowest. Codes
// count up from the shortest, within a length by symbol; every bit is inverted.
template <std::size_t count>
constexpr std::array<std::uint16_t, count> StreamCodes(const std::array<std::uint8_t, count>& bits) {
    // With the length codes, symbol 0 gets 00, inverted 11, stored as 3. The codes of three bits
    // go on at 010, 011 and 100; symbol 2 has 011, inverted 100, reversed 001, stored as 1.
    std::array<std::uint16_t, count> codes{};
    unsigned next = 0;
    for (int length = 1; length <= 13; ++length, next <<= 1)
        for (std::size_t symbol = 0; symbol < count; ++symbol) {
            if (bits[symbol] != length) continue;
            unsigned code = ~next++, reversed = 0;
            for (int i = 0; i < length; ++i) reversed |= ((code >> i) & 1) << (length - 1 - i);
            codes[symbol] = static_cast<std::uint16_t>(reversed);
        }
    return codes;
}

inline constexpr auto kLengthCodes = StreamCodes(kLengthCodeBits);
inline constexpr auto kDistanceCodes = StreamCodes(kDistanceCodeBits);
inline constexpr auto kTextCodes = StreamCodes(kTextCodeBits);
