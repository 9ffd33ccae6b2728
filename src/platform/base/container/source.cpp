/*
 * Turns the results of a byte source into thrown failures, and keeps `size_` and the copy in step
 * with what is written. Before the source is written or resized, Look compares its length and mark
 * with what was left there. On a difference it goes on in the copy if that is whole, and throws
 * otherwise. JoinedWrites gathers neighbouring pieces and hands them to Source::Write as one.
 */
#include "platform/base/container/source.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <utility>

#include "platform/base/container/overwriting.h"

namespace {

void Check(StgResult result) {
    if (result) throw StgFailure{result};
}

}  // namespace

Source::Source(std::unique_ptr<ByteSource> bytes) : bytes_(std::move(bytes)) { Check(bytes_->Size(size_)); }

void Source::Read(std::uint64_t offset, void* to, std::size_t count) {
    if (offset >= size_) throw StgFailure{STG_E_READFAULT};
    std::size_t there = std::min<std::uint64_t>(count, size_ - offset), done = 0;
    // A whole copy has the same bytes and nobody else reaches it, so this way needs no Look.
    if (copy_.IsWhole(size_)) {
        Check(copy_.ReadAt(offset, to, there, done));
    } else {
        Look();
        Check(bytes_->ReadAt(offset, to, there, done));
    }
    if (done != there) throw StgFailure{STG_E_READFAULT};
    // With a size of 1000, 512 bytes at 900 are 100 from the file and 412 zeros.
    std::memset(static_cast<char*>(to) + there, 0, count - there);
}

void Source::Write(std::uint64_t offset, const void* from, std::size_t count) {
    Look();
    std::size_t done = 0;
    StgResult result = bytes_->WriteAt(offset, from, count, done);
    if (!result && done != count) result = STG_E_WRITEFAULT;
    // Without the real length, IsAsLeft would take our own half-done write for another program's.
    if (result) bytes_->Size(size_);  // a part of it may be there
    Check(result);
    size_ = std::max(size_, offset + count);
    copy_.Write(offset, from, count);
}

void Source::Flush() { Check(bytes_->Flush()); }

void Source::Flush(std::uint64_t offset, std::uint64_t count) { Check(bytes_->FlushRange(offset, count)); }

void Source::Resize(std::uint64_t size) {
    Look();
    Check(bytes_->SetSize(size));
    // The copy needs the length before the change, to tell whether it was whole.
    copy_.SetSize(std::exchange(size_, size), size);
}

void Source::SetSize(std::uint64_t size) {
    if (size != size_) Resize(size);
}

void Source::GrowTo(std::uint64_t size) {
    constexpr std::uint64_t kLeastRoom = 65536, kMostRoom = 4 << 20;
    if (size <= size_) return;
    try {
        // A file of 1 MiB gets 64 KiB more, one of 128 MiB gets 2 MiB, and from 256 MiB on it
        // stays at 4 MiB. When that much can't be had, the bare size is tried.
        Resize(size + std::clamp(size / 64, kLeastRoom, kMostRoom));
    } catch (const StgFailure&) {
        Resize(size);
    }
}

void Source::SetMark(std::uint64_t offset, const void* bytes, std::size_t count) {
    mark_at_ = offset;
    auto* first = static_cast<const std::uint8_t*>(bytes);
    mark_.assign(first, first + count);
}

// A file that can't be looked at just now tells so when it is used.
bool Source::IsAsLeft() const {
    // Until SetMark has given some bytes, no overwriting is noticed.
    if (mark_.empty()) return true;
    std::uint64_t size = 0;
    std::vector<std::uint8_t> found(mark_.size());
    std::size_t done = 0;
    if (bytes_->Size(size)) return true;
    return size == size_ && (bytes_->ReadAt(mark_at_, found.data(), found.size(), done) || found == mark_);
}

void Source::Look() {
    if (IsAsLeft()) return;
    // Set before the throw, so that IsOverwritten answers true without a copy, too. It stays set
    // until MoveTo succeeds, and ContinueCopy does nothing meanwhile.
    overwritten_ = true;
    if (!copy_.IsWhole(size_)) throw StgFailure{STG_E_OVERWRITTEN};
    bytes_ = copy_.Take();
}

bool Source::IsOverwritten() {
    try {
        Look();
    } catch (const StgFailure&) {
    }
    return overwritten_;
}

bool Source::ContinueCopy(const std::string& folder) {
    // However busy the machine is, the first call copies most families whole: before anybody types.
    constexpr std::uint64_t kPiece = 256 * 1024, kAtFirst = 8 << 20;
    constexpr auto kMostTime = std::chrono::milliseconds(5);
    const auto end = std::chrono::steady_clock::now() + kMostTime;
    std::vector<std::uint8_t> piece(kPiece);
    while (!overwritten_ && !copy_.IsWhole(size_)) {
        // Returns at once while a copy is under way. After a failed write has dropped it, the next
        // place is tried.
        if (!copy_.Begin(size_, folder)) return false;
        const std::uint64_t at = copy_.Copied();
        // The clock counts only from 8 MiB on: of a file of 20 MiB the first call copies at least
        // 8, and later calls go on for about 5 ms each.
        if (at >= kAtFirst && std::chrono::steady_clock::now() > end) return true;
        const std::size_t count = std::min(kPiece, size_ - at);
        Read(at, piece.data(), count);
        Look();  // else it may have been read from what another program wrote
        copy_.Append(piece.data(), count);
    }
    return false;
}

bool Source::MoveTo(std::unique_ptr<ByteSource> other) {
    constexpr std::size_t kPiece = 1 << 20;
    std::uint64_t there = 0;
    Check(other->Size(there));
    if (there && there != size_) return false;
    std::vector<std::uint8_t> piece(kPiece), found(there ? kPiece : 0);
    for (std::uint64_t at = 0; at < size_; at += kPiece) {
        const std::size_t count = std::min<std::uint64_t>(kPiece, size_ - at);
        std::size_t done = 0;
        Read(at, piece.data(), count);
        Check(there ? other->ReadAt(at, found.data(), count, done)
                    : other->WriteAt(at, piece.data(), count, done));
        if (there && !std::equal(piece.begin(), piece.begin() + count, found.begin())) return false;
        if (done != count) throw StgFailure{there ? STG_E_READFAULT : STG_E_WRITEFAULT};
    }
    // Up to here a failure leaves `bytes_` as it was; the new file takes over only when its bytes
    // are flushed.
    if (!there) Check(other->Flush());
    std::swap(bytes_, other);
    // After an overwriting the old `bytes_` was the copy itself. It holds all that the new file
    // holds, so it goes back to following. Otherwise `other` is the former file and is let go on
    // return.
    if (std::exchange(overwritten_, false)) copy_.PutBack(std::move(other), size_);
    return true;
}

void JoinedWrites::Write(std::uint64_t offset, const void* from, std::size_t count) {
    constexpr std::size_t kMost = 256 * 1024;
    // 4096 bytes at 0 and 512 at 4096 become one write of 4608. A gap, a step back or more than
    // 256 KiB in all sends off what is there first; a single larger piece is still taken whole.
    if (offset != start_ + buffer_.size() || buffer_.size() + count > kMost) {
        Finish();
        start_ = offset;
    }
    auto* bytes = static_cast<const std::uint8_t*>(from);
    buffer_.insert(buffer_.end(), bytes, bytes + count);
}

void JoinedWrites::Finish() {
    if (!buffer_.empty()) source_.Write(start_, buffer_.data(), buffer_.size());
    buffer_.clear();
}
