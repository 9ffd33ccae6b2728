/*
 * Places the prepared table in the program's read-only data and lays spans over it without
 * copying.
 */
#include "search/location/place_block.h"

asm(".pushsection .rodata\n"
    ".balign 8\n"
    "vinekeep_place_block: .incbin \"" VINEKEEP_PLACE_BLOCK
    "\"\n"
    ".popsection");
extern "C" [[gnu::visibility("hidden")]] const char vinekeep_place_block[];

namespace {

template <class Item>
std::span<const Item> Take(const char*& at, std::size_t count) {
    const std::span items(reinterpret_cast<const Item*>(at), count);
    at += items.size_bytes();
    return items;
}

std::string_view TakeText(const char*& at, std::size_t size) { return {Take<char>(at, size).data(), size}; }

}  // namespace

const PlaceBlock& PlaceBlock_Get() {
    static const PlaceBlock block = [] {
        const char* at = vinekeep_place_block;
        const PlaceBlock::Header& header = Take<PlaceBlock::Header>(at, 1)[0];
        // The braces evaluate from left to right, so the order of these calls must be that of the
        // data. Header, keys and nodes take 40, 12 and 12 bytes each, which keeps the nodes
        // aligned to four.
        return PlaceBlock{Take<PlaceBlock::Key>(at, header.keys), Take<PlaceBlock::Node>(at, header.nodes),
                          TakeText(at, header.names), TakeText(at, header.regions),
                          TakeText(at, header.region_words)};
    }();
    return block;
}
