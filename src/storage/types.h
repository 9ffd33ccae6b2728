#pragma once
// Small types that everything in the family file shares.

#include <cstdint>
#include <cstring>
#include <vector>

// Number of a record: an individual, or a record of AUX.DB (a marriage, the head of a chain, an attachment, a
// style, ...). 0 is none.
using RecordNo = std::uint32_t;

// Id of a stored picture, note text or object: a 48-bit number, 0 for none.
using FILEID = std::uint64_t;

using Bytes = std::vector<std::uint8_t>;

// Numbers in the family file are little-endian and stand at any byte.
inline std::uint16_t Load16(const std::uint8_t* at) { return static_cast<std::uint16_t>(at[0] | at[1] << 8); }
inline std::uint32_t Load32(const std::uint8_t* at) {
    return Load16(at) | std::uint32_t{Load16(at + 2)} << 16;
}
inline void Store16(std::uint8_t* at, std::uint16_t value) {
    at[0] = static_cast<std::uint8_t>(value);
    at[1] = static_cast<std::uint8_t>(value >> 8);
}
inline void Store32(std::uint8_t* at, std::uint32_t value) {
    Store16(at, static_cast<std::uint16_t>(value));
    Store16(at + 2, static_cast<std::uint16_t>(value >> 16));
}
inline float LoadFloat(const std::uint8_t* at) {
    const std::uint32_t bits = Load32(at);
    float value;
    std::memcpy(&value, &bits, sizeof value);
    return value;
}
inline void StoreFloat(std::uint8_t* at, float value) {
    std::uint32_t bits;
    std::memcpy(&bits, &value, sizeof bits);
    Store32(at, bits);
}

// A FILEID takes 6 bytes: the high 16 bits first, then the low 32 bits.
inline FILEID LoadFileId(const std::uint8_t* at) { return FILEID{Load16(at)} << 32 | Load32(at + 2); }
inline void StoreFileId(std::uint8_t* at, FILEID id) {
    Store16(at, static_cast<std::uint16_t>(id >> 32));
    Store32(at + 2, static_cast<std::uint32_t>(id));
}
