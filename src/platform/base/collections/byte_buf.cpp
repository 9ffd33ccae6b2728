/*
 * Keeps every offset and length inside the buffer: At cuts an offset down to the length, and
 * reading, erasing and inserting apply the same limit. Additions end in Insert, which copes with
 * bytes that lie in this very buffer. Implode and Explode pack and unpack whole buffers and append
 * the result.
 */
#include "platform/base/collections/byte_buf.h"

#include <algorithm>
#include <functional>

#include "platform/base/errors/error.h"
#include "platform/base/packing/packer.h"

namespace {

ByteBuf::Span BytesOf(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

}  // namespace

std::span<std::uint8_t> ByteBuf::At(std::size_t offset) {
    return std::span(bytes_).subspan(std::min(offset, Length()));
}

ByteBuf::Span ByteBuf::At(std::size_t offset) const {
    return Span(bytes_).subspan(std::min(offset, Length()));
}

std::size_t ByteBuf::Read(std::span<std::uint8_t> out, std::size_t offset) const {
    const Span rest = At(offset);
    const std::size_t count = std::min(out.size(), rest.size());
    std::copy_n(rest.begin(), count, out.begin());
    return count;
}

void ByteBuf::Reserve(std::size_t length, bool set_length) {
    if (set_length)
        bytes_.resize(length);
    else
        bytes_.reserve(length);
}

bool ByteBuf::AppendRange(const ByteBuf& other, std::size_t offset, std::size_t length) {
    // Subtracting can't overflow as offset + length could. With 10 bytes, offset 8 and length 3, 3
    // is more than the 2 left, so nothing is added.
    if (offset > other.Length() || length > other.Length() - offset) return false;
    Append(other.At(offset).first(length));
    return true;
}

void ByteBuf::AppendSz(std::string_view text) {
    Append(BytesOf(text));
    bytes_.push_back(0);
}

void ByteBuf::AppendText(std::string_view text) {
    if (bytes_.empty() || bytes_.back() != 0) return AppendSz(text);
    // Goes in before the closing 0, which stays last: "ab", 0 and then "cd" give "abcd", 0.
    InsertText(Length() - 1, text);
}

void ByteBuf::Insert(std::size_t offset, Span bytes) {
    std::vector<std::uint8_t> copy;  // a vector can't insert a part of itself
    // std::less orders pointers even into different arrays, where a plain < promises nothing.
    constexpr std::less<const std::uint8_t*> before;
    if (!before(bytes.data(), bytes_.data()) && before(bytes.data(), bytes_.data() + Length())) {
        copy.assign(bytes.begin(), bytes.end());
        // From here on the span points into `copy`, which must therefore outlive this block.
        bytes = copy;
    }
    bytes_.insert(bytes_.begin() + std::min(offset, Length()), bytes.begin(), bytes.end());
}

void ByteBuf::InsertText(std::size_t offset, std::string_view text) { Insert(offset, BytesOf(text)); }

void ByteBuf::Erase(std::size_t offset, std::size_t length) {
    const auto first = bytes_.begin() + std::min(offset, Length());
    bytes_.erase(first, first + std::min(length, At(offset).size()));
}

void ByteBuf::Implode(const ByteBuf& source, bool binary) {
    if (source.Length() > 0) Append(Pack(source.bytes_, binary ? PackBinary : PackText));
}

void ByteBuf::Explode(const ByteBuf& source, std::size_t limit) {
    if (source.Length() == 0) return;
    std::vector<std::uint8_t> unpacked;
    // Unpacked aside first, so that a failure leaves the buffer as it was.
    if (!Unpack(source.bytes_, unpacked, limit)) Error(ErrorDamagedBuffer);
    Append(unpacked);
}
