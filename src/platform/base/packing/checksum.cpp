/*
 * Computes a CRC-32 with tables built at compile time, eight bytes at a time and the last zero to
 * seven singly. `running` is inverted neither on entry nor at the end, so the result for one piece
 * can be passed in for the next.
 */
#include <array>

#include "platform/base/packing/packer.h"

namespace {

using Table = std::array<std::uint32_t, 256>;

// Row n is the effect of a byte that n more bytes follow: eight bytes are taken in one step.
constexpr std::array<Table, 8> kTables = [] {
    std::array<Table, 8> tables{};
    for (std::uint32_t byte = 0; byte < 256; ++byte) {
        std::uint32_t value = byte;
        for (int i = 0; i < 8; ++i) value = value & 1 ? value >> 1 ^ 0xEDB88320u : value >> 1;
        tables[0][byte] = value;
    }
    for (int row = 1; row < 8; ++row)
        for (std::uint32_t byte = 0; byte < 256; ++byte) {
            std::uint32_t before = tables[row - 1][byte];
            // Adds one zero byte behind the row before: the low byte goes through row 0 and the
            // rest moves down.
            tables[row][byte] = before >> 8 ^ tables[0][before & 0xFF];
        }
    return tables;
}();

}  // namespace

std::uint32_t crc32(const void* bytes, std::size_t length, std::uint32_t running) {
    auto* next = static_cast<const std::uint8_t*>(bytes);
    for (; length >= 8; length -= 8, next += 8) {
        running ^= next[0] | next[1] << 8 | next[2] << 16 | std::uint32_t{next[3]} << 24;
        // The first byte has seven behind it in this step and takes row 7; the eighth has none and
        // takes row 0.
        running = kTables[7][running & 0xFF] ^ kTables[6][running >> 8 & 0xFF] ^
                  kTables[5][running >> 16 & 0xFF] ^ kTables[4][running >> 24] ^ kTables[3][next[4]] ^
                  kTables[2][next[5]] ^ kTables[1][next[6]] ^ kTables[0][next[7]];
    }
    while (length--) running = running >> 8 ^ kTables[0][(running ^ *next++) & 0xFF];
    return running;
}
