#include "platform/base/container/transacted_bytes.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "platform/base/container/file_source.h"

namespace {

// In memory, before unused and changed ones have to leave.
constexpr std::size_t kMostBlocks = 1536;
// Larger reads pass the cache: their callers have caches of their own.
constexpr std::size_t kWorthKeeping = 1024;
constexpr int kSectorsInBlock = kBlockSize / kSectorSize;

// Calls each(first sector, count) for the runs of set bits.
template <class Each>
void ForSectors(std::uint8_t bits, Each each) {
    for (int first = 0; first < kSectorsInBlock; ++first) {
        int next = first;
        while (next < kSectorsInBlock && (bits >> next & 1)) ++next;
        if (next > first) each(first, next - first);
        first = next;
    }
}

}  // namespace

TransactedBytes::TransactedBytes(std::unique_ptr<ByteSource> bytes, bool read_only)
    : source_(std::move(bytes)), journal_(source_), read_only_(read_only), sweep_at_(kMostBlocks) {
    if (!journal_.Holds()) return;
    if (read_only_)
        journal_.Replay([this](std::uint64_t offset, const void* from, std::size_t count) {
            Write(offset, from, count);
        });
    else
        journal_.Restore();
}

void TransactedBytes::Close() {
    try {
        if (waiting_) journal_.Restore();
        if (read_only_ || broken_) {
            // A journal that is still needed stays.
        } else if (journal_.Holds()) {
            journal_.Clear(committed_end_);
        } else if (source_.Size() > closed_size_) {
            source_.SetSize(closed_size_);
        }
    } catch (const StgFailure&) {
        // The next opening finds the journal and does it.
    }
    source_.Close();
}

void TransactedBytes::SetEnd(std::uint64_t end) {
    committed_end_ = end;
    closed_size_ = source_.Size();
    leftovers_ = !journal_.Holds() && (journal_.Exists() || source_.Size() > end);
}

void TransactedBytes::Reserve(std::uint64_t end) {
    source_.GrowTo(end);
    reserved_end_ = std::max(reserved_end_, end);
}

void TransactedBytes::Read(std::uint64_t offset, void* to, std::size_t count) {
    // Only the last sector may lack its end.
    if (broken_ || offset + count > std::max(RoundUp(source_.Size(), kSectorSize), reserved_end_))
        throw StgFailure{STG_E_READFAULT};
    auto* out = static_cast<std::uint8_t*>(to);
    bool keep = count < kWorthKeeping;
    while (count) {
        std::uint64_t number = offset / kBlockSize, within = offset % kBlockSize;
        std::size_t piece = std::min<std::uint64_t>(count, kBlockSize - within);
        if (keep || blocks_.contains(number)) {
            std::memcpy(out, Fetch(number).bytes.get() + within, piece);
        } else {
            while (piece < count && !blocks_.contains((offset + piece) / kBlockSize))
                piece = std::min<std::uint64_t>(count, piece + kBlockSize);
            source_.Read(offset, out, piece);
        }
        offset += piece;
        out += piece;
        count -= piece;
    }
}

void TransactedBytes::Write(std::uint64_t offset, const void* from, std::size_t count) {
    if (broken_) throw StgFailure{STG_E_WRITEFAULT};
    // It can be read again, also where the file is longer only after the commit.
    reserved_end_ = std::max(reserved_end_, RoundUp(offset + count, kSectorSize));
    auto* in = static_cast<const std::uint8_t*>(from);
    while (count) {
        std::uint64_t within = offset % kBlockSize;
        std::size_t piece = std::min<std::uint64_t>(count, kBlockSize - within);
        Block& block = Fetch(offset / kBlockSize, piece == kBlockSize);
        std::memcpy(block.bytes.get() + within, in, piece);
        int first = static_cast<int>(within / kSectorSize),
            last = static_cast<int>((within + piece - 1) / kSectorSize);
        block.changed |= static_cast<std::uint8_t>((2 << last) - (1 << first));
        offset += piece;
        in += piece;
        count -= piece;
    }
}

TransactedBytes::Block& TransactedBytes::Fetch(std::uint64_t number, bool overwrite) {
    if (number == last_number_) return *last_;
    auto found = blocks_.find(number);
    if (found == blocks_.end() || !found->second.bytes) {
        if (in_memory_ >= sweep_at_) {
            Sweep();
            return Fetch(number, overwrite);
        }
        auto bytes = std::make_unique_for_overwrite<std::uint8_t[]>(kBlockSize);
        if (found != blocks_.end())
            scratch_->Read(found->second.parked_at, bytes.get(), kBlockSize);
        else if (number * kBlockSize >= source_.Size() && number * kBlockSize < reserved_end_)
            std::memset(bytes.get(), 0, kBlockSize);  // new, and the file was cut when the journal left
        else if (!overwrite)
            source_.Read(number * kBlockSize, bytes.get(), kBlockSize);
        found = blocks_.try_emplace(number).first;
        found->second.bytes = std::move(bytes);
        ++in_memory_;
    }
    found->second.used = true;
    last_number_ = number;
    last_ = &found->second;
    return *last_;
}

// Makes room in memory: first by what can be read again, then by what the file can take already, then by a
// scratch file. What fails here just stays in memory.
void TransactedBytes::Sweep() {
    last_number_ = ~std::uint64_t{0};
    auto drop_unchanged = [this] {
        for (auto block = blocks_.begin(); block != blocks_.end();) {
            if (block->second.changed || std::exchange(block->second.used, false)) {
                ++block;
            } else {
                block = blocks_.erase(block);
                --in_memory_;
            }
        }
    };
    drop_unchanged();
    if (in_memory_ > kMostBlocks / 2) {
        try {
            if (!read_only_) WriteNewBlocksHome();
            ParkBlocks();
        } catch (const StgFailure&) {
        }
        drop_unchanged();
    }
    sweep_at_ = std::max(kMostBlocks, in_memory_ + kMostBlocks / 4);
}

void TransactedBytes::WriteNewBlocksHome() {
    const std::uint64_t first_new = skips_journal_ ? 0 : RoundUp(committed_end_, kBlockSize) / kBlockSize;
    const std::vector<std::uint64_t> numbers = ChangedBlocks(first_new);
    if (numbers.empty()) return;
    if (journal_.Holds() || leftovers_) ClearJournal();  // it lies where these blocks belong
    new_blocks_written_ = true;
    WriteHome(numbers);
}

void TransactedBytes::ParkBlocks() {
    if (!scratch_) {
        std::unique_ptr<ByteSource> file;
        if (StgResult result = FileSource_Scratch(file)) throw StgFailure{result};
        scratch_ = std::make_unique<Source>(std::move(file));
    }
    for (auto& [number, block] : blocks_) {
        if (!block.changed || !block.bytes) continue;
        std::uint64_t place = block.parked_at ? block.parked_at : std::max(scratch_->Size(), kBlockSize);
        scratch_->Write(place, block.bytes.get(), kBlockSize);
        block.parked_at = place;
        block.bytes.reset();
        --in_memory_;
    }
}

std::vector<std::uint64_t> TransactedBytes::ChangedBlocks(std::uint64_t from) const {
    std::vector<std::uint64_t> numbers;
    for (const auto& [number, block] : blocks_)
        if (block.changed && number >= from) numbers.push_back(number);
    std::sort(numbers.begin(), numbers.end());
    return numbers;
}

void TransactedBytes::PutChanged(const std::vector<std::uint64_t>& numbers, const CommitJournal::Put& put) {
    std::uint8_t parked[kBlockSize];
    for (std::uint64_t number : numbers) {
        const Block& block = blocks_.at(number);
        const std::uint8_t* bytes = block.bytes.get();
        if (!bytes) {
            scratch_->Read(block.parked_at, parked, kBlockSize);
            bytes = parked;
        }
        ForSectors(block.changed, [&](int first, int count) {
            put(number * kBlockSize + first * kSectorSize, bytes + first * kSectorSize, count * kSectorSize);
        });
    }
}

void TransactedBytes::WriteHome(const std::vector<std::uint64_t>& numbers) {
    JoinedWrites writes(source_);
    PutChanged(numbers, [&](std::uint64_t offset, const void* from, std::size_t count) {
        journal_.WriteHome(writes, offset, from, count);
    });
    writes.Finish();
    for (std::uint64_t number : numbers) {
        Block& block = blocks_.at(number);
        block.changed = 0;
        block.parked_at = 0;  // the scratch file ends with the transaction
        if (!block.bytes) Drop(number);
    }
}

void TransactedBytes::Drop(std::uint64_t number) {
    auto block = blocks_.find(number);
    if (block->second.bytes) --in_memory_;
    blocks_.erase(block);
    last_number_ = ~std::uint64_t{0};
}

void TransactedBytes::Commit(std::uint64_t end) {
    if (broken_) throw StgFailure{STG_E_WRITEFAULT};
    std::vector<std::uint64_t> numbers = ChangedBlocks(0);
    // What was written and given up again lies where the journal goes.
    for (; !numbers.empty() && numbers.back() * kBlockSize >= end; numbers.pop_back()) Drop(numbers.back());
    if (numbers.empty() && end == committed_end_) return;
    if (leftovers_) ClearJournal();
    if (skips_journal_) {
        WriteHome(numbers);
        committed_end_ = closed_size_ = end;
        reserved_end_ = 0;
        return scratch_.reset();
    }
    if (new_blocks_written_) source_.Flush();

    std::vector<SectorRun> runs;
    for (std::uint64_t number : numbers)
        ForSectors(blocks_.at(number).changed, [&](int first, int count) {
            auto sector = static_cast<std::uint32_t>(number * kSectorsInBlock + first);
            if (!runs.empty() && runs.back().first + runs.back().count == sector)
                runs.back().count += count;
            else
                runs.push_back({sector, static_cast<std::uint32_t>(count)});
        });
    try {
        journal_.Append(
            runs, [&](const CommitJournal::Put& put) { PutChanged(numbers, put); },
            std::max(end, committed_end_));
    } catch (const StgFailure&) {
        RestoreCommits();
        throw;
    }
    committed_end_ = end;
    reserved_end_ = 0;
    new_blocks_written_ = false;
    try {
        WriteHome(numbers);
        waiting_ = false;
    } catch (const StgFailure&) {
        RestoreCommits();  // committed it is: the journal has it
    }
    if (!waiting_) scratch_.reset();
}

// A flush that failed may have lost what the commits before had left to write.
void TransactedBytes::RestoreCommits() {
    try {
        journal_.Restore();
    } catch (const StgFailure&) {
        KeepCommits();
    }
}

// The disk takes nothing at present: it was made read-only, or is gone. All can still be read and changed,
// and goes to the disk with the next commit that succeeds.
void TransactedBytes::KeepCommits() {
    if (std::exchange(waiting_, true)) return;
    std::unordered_map<std::uint64_t, std::uint8_t> newer;
    for (const auto& [number, block] : blocks_)
        if (block.changed) newer[number] = block.changed;
    try {
        journal_.Replay([&](std::uint64_t offset, const void* from, std::size_t count) {
            for (std::size_t at = 0; at < count; at += kSectorSize) {
                const std::uint64_t sector = (offset + at) / kSectorSize;
                const auto found = newer.find(sector / kSectorsInBlock);
                if (found != newer.end() && (found->second >> sector % kSectorsInBlock & 1)) continue;
                Write(offset + at, static_cast<const std::uint8_t*>(from) + at, kSectorSize);
            }
        });
    } catch (const StgFailure&) {
        broken_ = true;
    }
}

void TransactedBytes::ClearJournal() {
    leftovers_ = true;
    try {
        if (waiting_) journal_.Restore();
        journal_.Clear(committed_end_);
    } catch (const StgFailure&) {
        RestoreCommits();
        throw;
    }
    closed_size_ = committed_end_;
    leftovers_ = false;
    source_.GrowTo(reserved_end_);
}
