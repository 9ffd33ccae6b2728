/*
 * Takes numbers, texts and blocks off the front of a span, raising when it runs short, and appends
 * them to a buffer in the same layout.
 */
#include "namesearch/report/report_bytes.h"

#include <algorithm>

#include "platform/base/errors/error.h"
#include "platform/base/packing/packer.h"

void Ns_RaiseDamaged() { Error(ErrorDamagedBuffer); }

ByteSpan ByteReader::Take(std::uint64_t count) {
    // Must come before first() and subspan(), whose behaviour is undefined beyond the end.
    Ns_Require(count <= rest_.size());
    const ByteSpan taken = rest_.first(count);
    rest_ = rest_.subspan(count);
    return taken;
}

std::string ByteReader::GetText() {
    std::string text = Bytes_TextAt(rest_, 0);
    // The 1 is for the closing zero. A text without one runs to the end of the bytes, so this asks
    // for one too many and raises.
    Take(text.size() + 1);
    return text;
}

std::string Bytes_TextAt(ByteSpan bytes, std::size_t offset) {
    const ByteSpan rest = bytes.subspan(std::min(offset, bytes.size()));
    return {rest.begin(), std::ranges::find(rest, 0)};
}

void Bytes_Put16(Bytes& out, std::uint32_t value) {
    out.push_back(static_cast<std::uint8_t>(value));
    out.push_back(static_cast<std::uint8_t>(value >> 8));
}

void Bytes_Put32(Bytes& out, std::uint64_t value) {
    // Put16 drops what lies above its 16 bits, so 0x12345678 becomes 78 56 34 12.
    Bytes_Put16(out, static_cast<std::uint32_t>(value));
    Bytes_Put16(out, static_cast<std::uint32_t>(value >> 16));
}

void Bytes_Put(Bytes& out, ByteSpan bytes) { out.insert(out.end(), bytes.begin(), bytes.end()); }

void Bytes_PutBlock(Bytes& out, ByteSpan bytes) {
    Bytes_Put32(out, bytes.size());
    Bytes_Put(out, bytes);
}

void Bytes_PutText(Bytes& out, std::string_view text) {
    out.insert(out.end(), text.begin(), text.end());
    out.push_back(0);
}

Bytes Ns_Pack(ByteSpan bytes) { return bytes.empty() ? Bytes() : Pack(bytes, PackText); }

Bytes Ns_Unpack(ByteSpan packed, std::size_t limit) {
    Bytes bytes;
    // A caller's limit can lower NsLargestBlock but not raise it.
    Ns_Require(packed.empty() || Unpack(packed, bytes, std::min(limit, NsLargestBlock)));
    return bytes;
}
