#pragma once
// The container's way to its byte source: failures are thrown, neighbouring writes are joined, and what
// another program does to the file is noticed.

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/base/container/compound_file.h"
#include "platform/base/container/safe_copy.h"

inline constexpr std::uint64_t kSectorSize = 512, kBlockSize = 4096;

constexpr std::uint64_t RoundUp(std::uint64_t value, std::uint64_t unit) {
    return (value + unit - 1) / unit * unit;
}

// Thrown inside the container code; the public calls answer its result.
struct StgFailure {
    StgResult result;
};

// No lock keeps a copy command from writing over a file that is open here. So each call looks first whether
// the file is as it was left. If it isn't, all goes on in the safe copy; without one every call fails with
// STG_E_OVERWRITTEN.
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

    // Bytes that no other file has there: with the length they tell whether it is still this one.
    void SetMark(std::uint64_t offset, const void* bytes, std::size_t count);
    // Works on the safe copy, for `folder` see safe_copy.h. False when nothing is left to do.
    bool ContinueCopy(const std::string& folder);
    bool IsOverwritten();
    // Goes on in another file: an empty one, which gets all bytes, or one that has the same. False, and
    // nothing done, for any other.
    bool MoveTo(std::unique_ptr<ByteSource> other);

  private:
    bool IsAsLeft() const;
    void Look();
    void Resize(std::uint64_t size);

    std::unique_ptr<ByteSource> bytes_;
    std::uint64_t size_ = 0;
    std::uint64_t mark_at_ = 0;
    std::vector<std::uint8_t> mark_;
    SafeCopy copy_;
    bool overwritten_ = false;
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
