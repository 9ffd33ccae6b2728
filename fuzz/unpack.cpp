// Packed data from anywhere: an answer for every input, and what we pack comes back.
#include <cstdint>
#include <cstdlib>
#include <vector>

#include "platform/base/packing/packer.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    std::span<const std::uint8_t> input(data, size);
    std::vector<std::uint8_t> bytes;
    Unpack(input, bytes, 1 << 22);
    for (int type : {PackBinary, PackText})
        if (!Unpack(Pack(input, type), bytes, size) ||
            !std::equal(bytes.begin(), bytes.end(), data, data + size))
            abort();
    return 0;
}
