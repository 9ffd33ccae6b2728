/*
 * Changes single pieces of the shared buffer and keeps the caller's Segment in step. Rewrite and
 * Insert first have Reserve make room, which may move the piece and reallocate the buffer, so
 * spans got from At before are void and `bytes` must lie elsewhere.
 */
#include "namesearch/report/seg_buf.h"

#include <algorithm>

void SegBuf::Reserve(Segment& segment, std::size_t length) {
    if (length <= segment.length) return;
    const bool is_last = segment.offset + segment.length == data_.size();
    const std::size_t offset = is_last ? segment.offset : data_.size();
    data_.resize(offset + length);
    if (!is_last) std::ranges::copy(At(segment), &data_[offset]);
    segment = {static_cast<std::uint32_t>(offset), static_cast<std::uint32_t>(length)};
}

void SegBuf::Rewrite(Segment& segment, ByteSpan bytes) {
    Reserve(segment, bytes.size());
    segment.length = static_cast<std::uint32_t>(bytes.size());
    std::ranges::copy(bytes, At(segment).begin());
}

void SegBuf::Insert(Segment& segment, std::size_t at, ByteSpan bytes) {
    Reserve(segment, segment.length + bytes.size());
    // Taken after Reserve, it includes the new room, so the shift pushes out none of the old
    // bytes.
    const std::span<std::uint8_t> tail = At(segment).subspan(at);
    std::shift_right(tail.begin(), tail.end(), std::ssize(bytes));
    std::ranges::copy(bytes, tail.begin());
}

void SegBuf::Erase(Segment& segment, std::size_t at, std::size_t count) {
    const std::span<std::uint8_t> tail = At(segment).subspan(at);
    std::shift_left(tail.begin(), tail.end(), static_cast<std::ptrdiff_t>(count));
    segment.length -= static_cast<std::uint32_t>(count);
}
