#include "platform/base/container/source.h"

#include <algorithm>
#include <cstring>

namespace {

void Check(StgResult result) {
    if (result) throw StgFailure{result};
}

}  // namespace

Source::Source(std::unique_ptr<ByteSource> bytes) : bytes_(std::move(bytes)) { Check(bytes_->Size(size_)); }

void Source::Read(std::uint64_t offset, void* to, std::size_t count) {
    if (offset >= size_) throw StgFailure{STG_E_READFAULT};
    std::size_t there = std::min<std::uint64_t>(count, size_ - offset), done = 0;
    Check(bytes_->ReadAt(offset, to, there, done));
    if (done != there) throw StgFailure{STG_E_READFAULT};
    std::memset(static_cast<char*>(to) + there, 0, count - there);
}

void Source::Write(std::uint64_t offset, const void* from, std::size_t count) {
    std::size_t done = 0;
    Check(bytes_->WriteAt(offset, from, count, done));
    if (done != count) throw StgFailure{STG_E_WRITEFAULT};
    size_ = std::max(size_, offset + count);
}

void Source::Flush() { Check(bytes_->Flush()); }

void Source::Flush(std::uint64_t offset, std::uint64_t count) { Check(bytes_->FlushRange(offset, count)); }

void Source::SetSize(std::uint64_t size) {
    if (size == size_) return;
    Check(bytes_->SetSize(size));
    size_ = size;
}

void Source::GrowTo(std::uint64_t size) {
    constexpr std::uint64_t kLeastRoom = 65536, kMostRoom = 4 << 20;
    if (size <= size_) return;
    std::uint64_t roomy = size + std::clamp(size / 64, kLeastRoom, kMostRoom);
    if (bytes_->SetSize(roomy) == S_OK)
        size_ = roomy;
    else
        SetSize(size);
}

void JoinedWrites::Write(std::uint64_t offset, const void* from, std::size_t count) {
    constexpr std::size_t kMost = 256 * 1024;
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
