#pragma once
// The packing format of compressed blocks, backups and stored texts, and the checksum of backup volumes.

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

// read gives up to `wanted` bytes and returns how many, 0 at the end. write takes all it is given; answering
// false ends the run early.
using PackRead = std::function<std::size_t(std::uint8_t* buffer, std::size_t wanted)>;
using PackWrite = std::function<bool(const std::uint8_t* bytes, std::size_t count)>;

enum PackResult { PackDone = 0, PackDamaged = 1, PackStopped = 4 };
inline constexpr int PackBinary = 0, PackText = 1;

int implode(const PackRead& read, const PackWrite& write, int type = PackBinary, int dictionary = 4096);
int explode(const PackRead& read, const PackWrite& write);

std::vector<std::uint8_t> Pack(std::span<const std::uint8_t> bytes, int type = PackBinary);
// False when damaged or larger than `limit`.
bool Unpack(std::span<const std::uint8_t> packed, std::vector<std::uint8_t>& bytes, std::size_t limit);

// Callers start with 0xFFFFFFFF and complement at the end.
std::uint32_t crc32(const void* bytes, std::size_t length, std::uint32_t running);
