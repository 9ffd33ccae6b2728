/*
 * Keeps byte buffers under an owner and a key in one list, ordered by last use. Making or finding
 * a buffer puts it in front, so those at the end are the first to go when room runs out.
 */
#include "cddb/cd_buffers.h"

#include <algorithm>
#include <list>
#include <vector>

namespace {

constexpr std::uint32_t kKeyMask = 0xFFFFFF;
constexpr std::size_t kPage = 4096;  // room is counted in these, which also keeps the list short

struct Buffer {
    const void* owner;
    std::uint32_t key;
    std::vector<std::uint8_t> bytes;
};
std::list<Buffer> buffers;  // the one used last comes first

// A size of 0 takes 4096 bytes of room, and both 4096 and 5000 take 8192.
std::size_t RoomFor(std::size_t size) { return (size / kPage + 1) * kPage; }

auto Named(const void* owner, std::uint32_t key) {
    return [=](const Buffer& buffer) { return buffer.owner == owner && buffer.key == (key & kKeyMask); };
}

}  // namespace

std::span<std::uint8_t> Cache_HostBufAlloc(const void* owner, std::uint32_t key, std::size_t size) {
    buffers.remove_if(Named(owner, key));
    // The largest size let through rounds up to exactly the whole room. The old buffer of that key
    // is gone even when this refuses.
    if (size >= CdBuffersRoom) return {};
    std::size_t used = RoomFor(size);
    // Runs from the newest to the oldest. `used` also counts those it drops, so after the first
    // that doesn't fit the older ones go too.
    buffers.remove_if(
        [&](const Buffer& buffer) { return (used += RoomFor(buffer.bytes.size())) > CdBuffersRoom; });
    buffers.push_front({owner, key & kKeyMask, std::vector<std::uint8_t>(size)});
    return buffers.front().bytes;
}

std::span<std::uint8_t> Cache_HostBufFind(const void* owner, std::uint32_t key) {
    const auto found = std::ranges::find_if(buffers, Named(owner, key));
    if (found == buffers.end()) return {};
    // Moves the list node and not the bytes, so spans handed out earlier stay good.
    buffers.splice(buffers.begin(), buffers, found);
    return found->bytes;
}

void Cache_HostBufFreeAll(const void* owner) {
    buffers.remove_if([=](const Buffer& buffer) { return buffer.owner == owner; });
}
