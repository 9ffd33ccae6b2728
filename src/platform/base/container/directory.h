#pragma once
// The directory: an entry for each storage and stream, in a tree for each storage.

#include <optional>
#include <string_view>
#include <vector>

#include "platform/base/container/layout.h"
#include "platform/base/container/tables.h"

class Directory {
  public:
    static constexpr std::uint32_t kRoot = 0;

    Directory(SectorTable& sectors, std::uint32_t first) : sectors_(sectors), chain_(sectors, first) {}

    std::uint32_t First() const { return chain_.First(); }
    std::uint32_t Sectors() { return chain_.Reach(); }
    std::uint32_t Count() { return Sectors() * kInSector; }  // of entries, whether in use or not
    DirectoryEntry Get(std::uint32_t id);
    void Put(std::uint32_t id, const DirectoryEntry& entry) {
        chain_.Write(Offset(id), &entry, sizeof entry);
    }

    // In the storage's own tree; kNoEntry when missing.
    std::uint32_t Find(std::uint32_t storage, std::u16string_view name);
    std::vector<std::uint32_t> Children(std::uint32_t storage);

    // Nothing tells how long it is. Where it is led astray, what lies there looks otherwise.
    bool IsWhole();
    bool HoldsEntries(std::uint32_t sector);  // one of its own, counted from 0
    bool HasWholeTrees();                     // each entry in use has one place in them
    void Reload();                            // its chain was mended
    bool HasRoom();                           // for another entry, without taking a place
    // A new entry, not yet in a tree. Reserve sectors first.
    std::uint32_t Add(const DirectoryEntry& entry);
    void Erase(std::uint32_t id);
    // Into and out of the storage's tree; its name must not be there yet.
    void Insert(std::uint32_t storage, std::uint32_t id);
    void Remove(std::uint32_t storage, std::uint32_t id);

  private:
    // The way down to a place in a tree: at each entry, which side was taken.
    struct Step {
        std::uint32_t id;
        int side;
    };
    using Path = std::vector<Step>;

    static constexpr std::uint32_t kInSector = kSectorSize / sizeof(DirectoryEntry);

    static std::uint64_t Offset(std::uint32_t id) { return std::uint64_t{id} * sizeof(DirectoryEntry); }
    std::uint32_t MostEntries() const {
        return sectors_.Capacity() * 4;
    }  // none can have more: where rings end
    std::uint32_t Descend(std::uint32_t storage, std::u16string_view name, Path& path);
    void Link(std::uint32_t storage, const Path& path, std::size_t depth, std::uint32_t id);
    std::uint32_t Rotate(std::uint32_t storage, const Path& path, std::size_t depth, std::uint32_t top,
                         int side);
    bool IsRed(std::uint32_t id) { return id != kNoEntry && !Get(id).black; }
    void Paint(std::uint32_t id, bool black);
    void RepairAfterInsert(std::uint32_t storage, Path path);
    void RepairAfterRemove(std::uint32_t storage, Path path);

    SectorTable& sectors_;
    Chain chain_;
    std::vector<std::uint32_t> free_;
    std::optional<std::uint32_t> scanned_;  // entries below were looked at for free ones
};
