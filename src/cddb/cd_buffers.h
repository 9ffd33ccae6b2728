#pragma once
// Work buffers for a reader of discs, which keeps there what it has read. They may be gone when it asks
// again: those that were used longest ago make room for new ones. Each owner has keys of its own, of which 24
// bits count.

#include <cstdint>
#include <span>

inline constexpr std::size_t CdBuffersRoom = 16 << 20;  // bytes, for all

// In place of the one with that key. Empty when it is larger than all the room. Good until the next one is
// made.
std::span<std::uint8_t> Cache_HostBufAlloc(const void* owner, std::uint32_t key, std::size_t size);
std::span<std::uint8_t> Cache_HostBufFind(const void* owner, std::uint32_t key);  // empty when it is gone
void Cache_HostBufFreeAll(const void* owner);
