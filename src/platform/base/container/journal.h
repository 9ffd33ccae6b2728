#pragma once
// What the last commits changed, kept behind the content until it surely lies in its place. How the journal
// is laid out, and why one flush makes a commit last, stands in docs/container-file.md.

#include <functional>

#include "platform/base/container/source.h"

// Neighbouring sectors of the file, counted from its first byte.
struct SectorRun {
    std::uint32_t first, count;
};

class CommitJournal {
  public:
    using Put = std::function<void(std::uint64_t offset, const void* bytes, std::size_t count)>;

    // Looks for what a crash left behind.
    explicit CommitJournal(Source& source);

    // There are commits that may not lie in their places yet.
    bool Holds() const { return current_.used != 0; }
    // The file points to journals, sound or not.
    bool Exists() const { return current_.start || other_.start; }
    // Gives the sectors that the commits changed, in the order of the commits.
    void Replay(const Put& put);
    // Writes them to their places again, after a crash or a failed flush.
    void Restore();
    // The way to write committed content to its place: the container's header holds fields of the journal.
    void WriteHome(JoinedWrites& writes, std::uint64_t offset, const void* bytes, std::size_t count) const;

    // Makes a commit last. `content` puts the runs' bytes, in order. Nothing below `end` is touched.
    void Append(const std::vector<SectorRun>& runs, const std::function<void(const Put&)>& content,
                std::uint64_t end);
    // Call when all commits are written to their places: flushes them and leaves a file that ends at `end`.
    void Clear(std::uint64_t end);

  private:
    // The entries of some commits one behind the other, the header of the file points to the first.
    struct Area {
        int pointer = 0;                    // which of the two
        std::uint64_t start = 0;            // 0 for none
        std::uint64_t used = 0;             // bytes
        std::uint64_t first = 0, last = 0;  // numbers of the commits, when it is opened
    };
    std::uint64_t Check(const Area& area, std::uint64_t& number);
    Area FindArea(int pointer);
    void Replay(const Area& area, const Put& put);
    Area NewArea(std::uint64_t length, std::uint64_t end);
    void SetPointer(const Area& area, std::uint64_t start);

    Source& source_;
    Area current_, other_;  // the other one's commits are all in their places, but after a crash
    std::uint64_t last_ = 0;
    bool failed_ = false;  // the last entry may be on the disk, whole, though its commit failed
};
