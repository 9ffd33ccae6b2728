#pragma once
// The container's way to its byte source: failures are thrown, neighbouring writes are joined.

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/base/container/compound_file.h"

inline constexpr std::uint64_t kSectorSize = 512, kBlockSize = 4096;

constexpr std::uint64_t RoundUp(std::uint64_t value, std::uint64_t unit) {
    return (value + unit - 1) / unit * unit;
}

// Thrown inside the container code; the public calls answer its result.
struct StgFailure {
    StgResult result;
};

class Source {
  public:
    explicit Source(std::unique_ptr<ByteSource> bytes);

    void Close() { bytes_.reset(); }
    std::uint64_t Size() const { return size_; }
    // What lies behind the end reads as zeros when the piece begins before it.
    void Read(std::uint64_t offset, void* to, std::size_t count);
    void Write(std::uint64_t offset, const void* from, std::size_t count);
    void Flush();
    void Flush(std::uint64_t offset, std::uint64_t count);  // at least these bytes
    void SetSize(std::uint64_t size);
    void GrowTo(std::uint64_t size);  // some more when the disk has it, for the next time

  private:
    std::unique_ptr<ByteSource> bytes_;
    std::uint64_t size_ = 0;
};

// Call Finish at the end: what is left in the buffer isn't written otherwise.
class JoinedWrites {
  public:
    explicit JoinedWrites(Source& source) : source_(source) {}
    void Write(std::uint64_t offset, const void* from, std::size_t count);
    void Finish();

  private:
    Source& source_;
    std::uint64_t start_ = 0;
    std::vector<std::uint8_t> buffer_;
};
