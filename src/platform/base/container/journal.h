#pragma once
// What the last commits changed, kept behind the content until it surely lies in its place. The layout, and why
// one flush makes a commit last, stand in docs/container-file.md.

#include <functional>

#include "platform/base/container/source.h"

// Neighbouring sectors of the file, counted from its first byte.
struct SectorRun {
    std::uint32_t first, count;
};

class Journal {
  public:
    using Put = std::function<void(std::uint64_t offset, const void* bytes, std::size_t count)>;

    // Looks for what a crash left behind.
    explicit Journal(Source& source);

    // There are commits that may not lie in their places yet.
    bool Holds() const { return sequence_ != 0; }
    // The file points to journals, sound or not.
    bool Exists() const { return places_[0].start || places_[1].start; }
    // Gives the sectors that the last commits changed, in the order of the commits.
    void Replay(const Put& put);
    // Writes them to their places: after a crash those of the last two commits, else of the last one.
    void Restore(bool after_crash);
    // The way to write committed content to its place: the container's header holds fields of the journal.
    void WriteHome(JoinedWrites& writes, std::uint64_t offset, const void* bytes, std::size_t count) const;

    // Makes a commit last. `content` puts the runs' bytes, in order. Nothing below `end` is touched.
    void Append(const std::vector<SectorRun>& runs, const std::function<void(const Put&)>& content, std::uint64_t end);
    // Call when all commits are written to their places: flushes them and leaves a file that ends at `end`.
    void Clear(std::uint64_t end);

  private:
    struct Place {
        std::uint64_t start = 0, room = 0;  // 0 for none
    };
    std::uint64_t Check(Place& place);
    void Replay(const Place& place, const Put& put);
    Place FindPlace(std::uint64_t length, std::uint64_t end) const;
    void WipeOldJournal(std::uint64_t start);
    void SetPointer(int which, std::uint64_t start);

    Source& source_;
    Place places_[2];             // by the lowest bit of the commit's number
    std::uint64_t sequence_ = 0;  // number of the last commit
};
