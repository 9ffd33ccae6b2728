#pragma once
// The bytes of a report, of its list of sources and of the server's answers: little-endian numbers, texts
// that end in a zero, packed blocks. Whatever doesn't fit raises ErrorDamagedBuffer.

#include <span>
#include <string>
#include <string_view>

#include "storage/types.h"

using ByteSpan = std::span<const std::uint8_t>;

inline constexpr std::size_t NsLargestBlock = 64 << 20;  // packed or not

[[noreturn]] void Ns_RaiseDamaged();
inline void Ns_Require(bool holds) {
    if (!holds) Ns_RaiseDamaged();
}

class ByteReader {
  public:
    explicit ByteReader(ByteSpan bytes) : rest_(bytes) {}

    bool AtEnd() const { return rest_.empty(); }
    ByteSpan Rest() const { return rest_; }
    ByteSpan Take(std::uint64_t count);
    std::uint8_t Get8() { return Take(1)[0]; }
    std::uint16_t Get16() { return Load16(Take(2).data()); }
    std::uint32_t Get32() { return Load32(Take(4).data()); }
    ByteSpan GetBlock() { return Take(Get32()); }  // its length comes first
    std::string GetText();

  private:
    ByteSpan rest_;
};

// The text at an offset, up to its zero or the end of the bytes; empty beyond them.
std::string Bytes_TextAt(ByteSpan bytes, std::size_t offset);

void Bytes_Put16(Bytes& out, std::uint32_t value);
void Bytes_Put32(Bytes& out, std::uint64_t value);
void Bytes_Put(Bytes& out, ByteSpan bytes);
void Bytes_PutBlock(Bytes& out, ByteSpan bytes);
void Bytes_PutText(Bytes& out, std::string_view text);

// Nothing stays nothing. Bytes behind the end of a packed block don't count.
Bytes Ns_Pack(ByteSpan bytes);
Bytes Ns_Unpack(ByteSpan packed, std::size_t limit = NsLargestBlock);
