#pragma once
// Bytes that are put together or taken apart: requests and replies, stored reports, whole files.
//
// Offsets and lengths may come from a file or from the network as they are: none leads outside the buffer.
// What is added may lie in the buffer itself.

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

class ByteBuf {
  public:
    using Span = std::span<const std::uint8_t>;

    std::size_t Length() const { return bytes_.size(); }
    // From the offset to the end; empty behind it. Valid until the buffer grows.
    std::span<std::uint8_t> At(std::size_t offset);
    Span At(std::size_t offset) const;
    // As many as are there from the offset on. Answers how many.
    std::size_t Read(std::span<std::uint8_t> out, std::size_t offset) const;

    // Room for so many. With `set_length` that is the length from now on; new bytes are 0.
    void Reserve(std::size_t length, bool set_length = false);
    void Clear() { bytes_.clear(); }  // keeps the memory
    void Free() { std::vector<std::uint8_t>().swap(bytes_); }
    void Swap(ByteBuf& other) { bytes_.swap(other.bytes_); }

    void Append(Span bytes) { Insert(Length(), bytes); }
    void AppendBuf(const ByteBuf& other) { Append(other.bytes_); }
    // False, and nothing is added, when the other hasn't all of them.
    bool AppendRange(const ByteBuf& other, std::size_t offset, std::size_t length);
    void AppendSz(std::string_view text);    // and a 0 behind it
    void AppendText(std::string_view text);  // the same, in place of a 0 at the end: texts become one

    void Insert(std::size_t offset, Span bytes);                 // an offset behind the end is the end
    void InsertText(std::size_t offset, std::string_view text);  // without a 0
    void Erase(std::size_t offset, std::size_t length);          // those of them that are there

    // Both append, in the format of packer.h. An empty source adds nothing. Explode raises
    // ErrorDamagedBuffer, and adds nothing, when the source is damaged or unpacks to more than `limit`.
    void Implode(const ByteBuf& source, bool binary);
    void Explode(const ByteBuf& source, std::size_t limit = SIZE_MAX);

  private:
    std::vector<std::uint8_t> bytes_;
};
