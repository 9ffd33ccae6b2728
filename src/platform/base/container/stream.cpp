#include <algorithm>

#include "platform/base/container/storage.h"

Stream::Stream(std::shared_ptr<Container> container, std::uint32_t id)
    : container_(std::move(container)),
      id_(id),
      size_(0),
      chain_(container_->sectors, kChainEnd),
      mended_(container_->mended - 1) {
    DirectoryEntry entry = container_->directory.Get(id);
    size_ = container_->SizeOf(entry);
    if (size_ > std::uint64_t{container_->sectors.Capacity()} * kSectorSize)
        throw StgFailure{STG_E_READFAULT};
    if (!container_->read_only) container_->MakeSureOf(entry);
    Refresh();
    container_->open.insert(id);
}

Stream::~Stream() { container_->open.erase(id_); }

StgResult Stream::ReadAt(std::uint64_t offset, void* buffer, std::size_t count, std::size_t& done) {
    done = 0;
    return container_->Run([&] {
        if (offset >= size_) return;
        Refresh();
        std::size_t there = std::min<std::uint64_t>(count, size_ - offset);
        chain_.Read(offset, buffer, there);
        done = there;
    });
}

StgResult Stream::WriteAt(std::uint64_t offset, const void* bytes, std::size_t count, std::size_t& done) {
    done = 0;
    return container_->Run([&] {
        CheckWritable();
        if (count == 0) return;
        if (offset + count < offset) throw StgFailure{STG_E_MEDIUMFULL};
        Refresh();
        if (offset + count > size_)
            Resize(offset + count, offset);
        else
            CheckChain(offset + count);
        container_->Change([&] { chain_.Write(offset, bytes, count); });
        done = count;
    });
}

StgResult Stream::SetSize(std::uint64_t size) {
    return container_->Run([&] {
        CheckWritable();
        Refresh();
        if (size != size_) Resize(size, size);
    });
}

void Stream::CheckWritable() const {
    if (container_->read_only) throw StgFailure{STG_E_ACCESSDENIED};
}

// The chain as it was mended last.
void Stream::Refresh() {
    if (mended_ == container_->mended) return;
    mended_ = container_->mended;
    const DirectoryEntry entry = container_->directory.Get(id_);
    chain_ = Chain(container_->TableFor(size_), size_ ? entry.first : kChainEnd);
}

// A damaged chain is found before anything changes.
void Stream::CheckChain(std::uint64_t end) {
    std::uint32_t place = container_->TableFor(size_).place_size;
    chain_.Require(static_cast<std::uint32_t>(RoundUp(end, place) / place));
}

// What is new reads as zeros, but for the part that the caller writes now.
void Stream::Resize(std::uint64_t size, std::uint64_t written_from) {
    container_->MakeSure();
    Refresh();
    ChainTable &table = container_->TableFor(size), &old_table = container_->TableFor(size_);
    std::uint64_t places = RoundUp(size, table.place_size) / table.place_size;
    bool moves = &table != &old_table;
    if (moves || size > size_) {
        if (size / kSectorSize > kLastPlace) throw StgFailure{STG_E_MEDIUMFULL};
        CheckChain(size_);
        table.Reserve(moves ? places : places - RoundUp(size_, table.place_size) / table.place_size);
    }
    std::uint64_t kept = std::min(size, size_);
    std::vector<std::uint8_t> content(moves ? kept : 0);
    if (moves) chain_.Read(0, content.data(), content.size());
    container_->Change([&] {
        if (moves) {
            chain_.Resize(0);
            chain_ = Chain(table, kChainEnd);
        }
        chain_.Resize(static_cast<std::uint32_t>(places));
        if (moves) chain_.Write(0, content.data(), content.size());
        if (written_from > size_) Zero(size_, written_from);
        DirectoryEntry entry = container_->directory.Get(id_);
        entry.first = size ? chain_.First() : kChainEnd;
        entry.size = static_cast<std::uint32_t>(size);
        entry.size_high = static_cast<std::uint32_t>(size >> 32);
        container_->directory.Put(id_, entry);
    });
    size_ = size;
}

void Stream::Zero(std::uint64_t from, std::uint64_t to) {
    static constexpr std::uint8_t zeros[65536] = {};
    while (from < to) {
        std::size_t piece = std::min<std::uint64_t>(to - from, sizeof zeros - from % kBlockSize);
        chain_.Write(from, zeros, piece);
        from += piece;
    }
}
