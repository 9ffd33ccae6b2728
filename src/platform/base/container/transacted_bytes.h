#pragma once
// Bytes that change all-or-nothing: a cache of 4,096-byte blocks over a byte source, and a journal.

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "platform/base/container/journal.h"
#include "platform/base/container/source.h"

class TransactedBytes {
  public:
    // Brings in what a crash left in the journal: into the file, or read-only into memory.
    TransactedBytes(std::unique_ptr<ByteSource> bytes, bool read_only);
    // Drops what wasn't committed, leaves a file without journal and lets go of it.
    void Close();

    void Read(std::uint64_t offset, void* to, std::size_t count);
    void Write(std::uint64_t offset, const void* from, std::size_t count);
    template <class T>
    T Get(std::uint64_t offset) {
        T value;
        Read(offset, &value, sizeof value);
        return value;
    }
    template <class T>
    void Put(std::uint64_t offset, const T& value) {
        Write(offset, &value, sizeof value);
    }

    // Where the content of the file ends: told once after opening, before anything is written.
    void SetEnd(std::uint64_t end);
    // For a new file that is nothing to anybody until it is finished and closed: commits go straight to their
    // places, and after a crash anything may be there. Whoever then uses the file flushes it.
    void SkipJournal() { skips_journal_ = true; }
    std::uint64_t SourceSize() const { return source_.Size(); }
    Source& File() { return source_; }
    // Takes room on the disk for content up to there; changes nothing when the disk is full.
    void Reserve(std::uint64_t end);
    // All that was written since the last commit is on the disk when it returns. When it throws, the file
    // stays as it was and the same may be tried again.
    void Commit(std::uint64_t end);

  private:
    struct Block {
        std::unique_ptr<std::uint8_t[]> bytes;  // none while it is parked
        std::uint8_t changed = 0;               // a bit for each sector
        bool used = true;                       // since the last sweep
        std::uint64_t parked_at = 0;            // offset in the scratch file
    };

    Block& Fetch(std::uint64_t number, bool overwrite = false);
    void Sweep();
    void WriteNewBlocksHome();
    void ParkBlocks();
    std::vector<std::uint64_t> ChangedBlocks(std::uint64_t from) const;
    void PutChanged(const std::vector<std::uint64_t>& numbers, const CommitJournal::Put& put);
    void WriteHome(const std::vector<std::uint64_t>& numbers);
    void Drop(std::uint64_t number);
    void RestoreCommits();
    void KeepCommits();
    void ClearJournal();

    Source source_;
    CommitJournal journal_;
    bool read_only_;
    bool skips_journal_ = false;
    bool broken_ = false;  // neither the disk nor the memory has what was committed: opening again helps
    // The disk refuses to take commits to their places: memory has them, as if changed.
    bool waiting_ = false;
    std::uint64_t committed_end_ = 0;
    std::uint64_t reserved_end_ = 0;   // of the running transaction
    std::uint64_t closed_size_ = 0;    // of the source when no commit comes
    bool leftovers_ = false;           // behind the content lies what a new journal must not be taken for
    bool new_blocks_written_ = false;  // parts of the running transaction lie behind the committed content

    std::unordered_map<std::uint64_t, Block> blocks_;
    std::uint64_t last_number_ = ~std::uint64_t{0};  // the block asked for last
    Block* last_ = nullptr;
    std::size_t in_memory_ = 0, sweep_at_;
    std::unique_ptr<Source> scratch_;
};
