#pragma once
// A disk in memory whose power can be cut and that can be full. What was flushed stays; of what was written
// since, any sectors may have reached the disk, one of them in part.

#include <algorithm>
#include <cstring>
#include <memory>
#include <random>
#include <vector>

#include "platform/base/container/compound_file.h"

struct FakeDisk {
    static constexpr std::size_t kSector = 512;

    std::vector<std::uint8_t> bytes;  // what the program sees
    int writes = 0, flushes = 0;      // calls so far; sizing counts as a write
    std::uint64_t bytes_read = 0, bytes_written = 0;
    int power_for = -1;                      // writes until the power fails; -1 for ever
    bool dead = false;                       // it has failed
    int failing_flushes = 0;                 // the next ones fail
    bool read_only = false;                  // takes nothing, for a while
    std::uint64_t room = ~std::uint64_t{0};  // largest size

    // Disks take writes in any order: here only the later half of them is there.
    void RestartWithTheLatest() {
        const auto is_content = [](const Write& write) { return !write.resize; };
        auto lost = std::count_if(pending_.begin(), pending_.end(), is_content) / 2;
        std::erase_if(pending_, [&](const Write& write) { return is_content(write) && lost-- > 0; });
        pending_.push_back({});  // the power fails in this one
        Restart(nullptr);
    }

    // What is found after the power cut. Without `random` all but the last write is there, and half of that.
    void Restart(std::mt19937* random) {
        std::vector<std::uint8_t> found = safe_;
        for (std::size_t i = 0; i < pending_.size(); ++i) {
            const Write& write = pending_[i];
            bool last = i + 1 == pending_.size();
            if (write.resize) {
                bool grows = write.offset > found.size(), there = random ? (*random)() % 2 : !last;
                if (there && (grows || write.cuts)) found.resize(write.offset);
                continue;
            }
            for (std::size_t at = 0; at < write.bytes.size();) {
                std::size_t piece =
                                std::min(write.bytes.size() - at, kSector - (write.offset + at) % kSector),
                            there = piece;
                if (random) {
                    unsigned fate = (*random)() % 8;
                    there = fate < 3 ? 0 : fate == 3 ? (*random)() % piece : piece;
                } else if (last) {
                    std::size_t half = write.bytes.size() / 2;
                    there = at < half ? std::min(piece, half - at) : 0;
                }
                if (there) {
                    found.resize(std::max<std::size_t>(found.size(), write.offset + at + there));
                    std::memcpy(&found[write.offset + at], &write.bytes[at], there);
                }
                at += piece;
            }
        }
        bytes = safe_ = found;
        pending_.clear();
        power_for = -1;
        dead = false;
    }

    // False when there is no power; the write at which it fails may reach the disk in part.
    bool Note(std::uint64_t offset, const std::uint8_t* from, std::size_t count, bool resize) {
        ++writes;
        if (dead) return false;
        pending_.push_back(
            {offset, std::vector<std::uint8_t>(from, from + count), resize, offset < bytes.size()});
        dead = power_for == 0;
        if (power_for > 0) --power_for;
        return !dead;
    }
    // The system gives up what it couldn't write, and reads what the disk has.
    void Forget() {
        const std::size_t size = bytes.size();
        bytes = safe_;
        bytes.resize(size);
        std::erase_if(pending_, [](const Write& write) { return !write.resize; });
    }
    void Save() {
        safe_ = bytes;
        pending_.clear();
    }
    void SaveRange(std::uint64_t offset, std::uint64_t count) {
        safe_.resize(std::max<std::size_t>(safe_.size(), offset + count));
        std::copy_n(bytes.begin() + offset, count, safe_.begin() + offset);
        std::erase_if(pending_, [&](const Write& write) {
            return !write.resize && write.offset >= offset &&
                   write.offset + write.bytes.size() <= offset + count;
        });
    }

  private:
    struct Write {
        std::uint64_t offset;
        std::vector<std::uint8_t> bytes;
        bool resize, cuts;  // to `offset`; to less than before
    };
    std::vector<std::uint8_t> safe_;
    std::vector<Write> pending_;
};

class FakeDiskSource : public ByteSource {
  public:
    explicit FakeDiskSource(FakeDisk& disk) : disk_(disk) {}

    StgResult ReadAt(std::uint64_t offset, void* buffer, std::size_t count, std::size_t& done) override {
        done = offset < disk_.bytes.size() ? std::min<std::size_t>(count, disk_.bytes.size() - offset) : 0;
        if (done) std::memcpy(buffer, &disk_.bytes[offset], done);
        disk_.bytes_read += done;
        return S_OK;
    }
    StgResult WriteAt(std::uint64_t offset, const void* from, std::size_t count, std::size_t& done) override {
        done = 0;
        if (disk_.read_only) return STG_E_DISKISWRITEPROTECTED;
        if (offset + count > disk_.room) return STG_E_MEDIUMFULL;
        if (!disk_.Note(offset, static_cast<const std::uint8_t*>(from), count, false))
            return STG_E_WRITEFAULT;
        if (offset + count > disk_.bytes.size()) disk_.bytes.resize(offset + count);
        std::memcpy(disk_.bytes.data() + offset, from, count);
        disk_.bytes_written += count;
        done = count;
        return S_OK;
    }
    StgResult Flush() override {
        ++disk_.flushes;
        if (disk_.failing_flushes && disk_.failing_flushes--) return STG_E_WRITEFAULT;
        if (disk_.dead || disk_.read_only) return STG_E_WRITEFAULT;
        disk_.Save();
        return S_OK;
    }
    StgResult FlushRange(std::uint64_t offset, std::uint64_t count) override {
        ++disk_.flushes;
        if (disk_.failing_flushes && disk_.failing_flushes--) return STG_E_WRITEFAULT;
        if (disk_.dead || disk_.read_only) return STG_E_WRITEFAULT;
        disk_.SaveRange(offset, count);
        return S_OK;
    }
    StgResult SetSize(std::uint64_t size) override {
        if (disk_.read_only) return STG_E_DISKISWRITEPROTECTED;
        if (size > disk_.room && size > disk_.bytes.size()) return STG_E_MEDIUMFULL;
        if (!disk_.Note(size, nullptr, 0, true)) return STG_E_WRITEFAULT;
        disk_.bytes.resize(size);
        return S_OK;
    }
    StgResult Size(std::uint64_t& size) override {
        size = disk_.bytes.size();
        return S_OK;
    }

  private:
    FakeDisk& disk_;
};
