#pragma once
// The two tables of a container: the one of its sectors (the FAT), and the one of the small units that the
// streams below 4,096 bytes lie in.

#include <array>
#include <utility>
#include <vector>

#include "platform/base/container/table_walk.h"
#include "platform/base/container/transacted_bytes.h"

class SectorTable : public ChainTable {
  public:
    // Reads the header; fails with STG_E_INVALIDHEADER when it isn't one.
    explicit SectorTable(TransactedBytes& bytes);

    static constexpr std::uint64_t OffsetOf(std::uint32_t sector) {
        return (std::uint64_t{sector} + 1) * kSectorSize;
    }

    std::uint32_t CountUsed();  // sectors up to the last one in use
    // Content that the table names lies behind the end of the file: a copy of it broke off.
    bool IsCutShort() { return OffsetOf(CountUsed()) > RoundUp(bytes_.SourceSize(), kSectorSize); }
    // The sectors of the table itself, with what stands there for each.
    std::vector<std::pair<std::uint32_t, std::uint32_t>> Marks() const;
    void PrepareWriting();  // finds the end of what is in use
    // Where the file may end now.
    std::uint64_t End() { return OffsetOf(CutFreeEnd()); }

    std::uint32_t Capacity() const override { return static_cast<std::uint32_t>(fat_.size()) * kEntries; }
    std::uint32_t Next(std::uint32_t sector) override { return bytes_.Get<std::uint32_t>(EntryOf(sector)); }
    std::vector<std::uint32_t> ReadAll() override;
    void SetNext(std::uint32_t sector, std::uint32_t next) override { bytes_.Put(EntryOf(sector), next); }
    void Read(std::uint64_t position, void* to, std::size_t count) override {
        bytes_.Read(position + kSectorSize, to, count);
    }
    void Write(std::uint64_t position, const void* from, std::size_t count) override {
        bytes_.Write(position + kSectorSize, from, count);
    }
    void Reserve(std::uint64_t sectors) override;

  protected:
    PlaceRun Extend(std::uint32_t grains) override;

  private:
    static constexpr std::uint32_t kEntries = kSectorSize / sizeof(std::uint32_t);

    std::uint64_t EntryOf(std::uint32_t sector) const {
        if (sector >= Capacity()) throw StgFailure{STG_E_READFAULT};
        return OffsetOf(fat_[sector / kEntries]) + sector % kEntries * sizeof(std::uint32_t);
    }
    std::uint32_t TakeForTable(const std::vector<std::uint32_t>& sectors);
    void MendList(std::uint32_t sectors);
    std::uint64_t PlaceInList(std::uint32_t index) const;
    void AddFatSector();
    void AddDifatSector();

    TransactedBytes& bytes_;
    std::vector<std::uint32_t> fat_, difat_;  // sectors of the table, and of the list of those
};

class UnitTable : public ChainTable {
  public:
    static constexpr std::uint32_t kUnitSize = 64;

    // Start and size of the stream that the units lie in stand in the root's entry, which begins at
    // `root_entry`.
    UnitTable(TransactedBytes& bytes, SectorTable& sectors, std::uint64_t root_entry);

    void Trim();  // gives free units at the end back
    // The two chains that the units and their table lie in, as the header and the root's entry tell of them.
    std::array<OwnedChain, 2> Chains();
    void Reload();                                         // they were mended
    void MoveChain(std::uint32_t from, std::uint32_t to);  // one of them begins elsewhere now
    void FitToChains();                                    // they may have lost their ends

    std::uint32_t Capacity() const override { return capacity_; }
    std::uint32_t Next(std::uint32_t unit) override;
    std::vector<std::uint32_t> ReadAll() override;
    void SetNext(std::uint32_t unit, std::uint32_t next) override {
        table_.Write(unit * sizeof next, &next, sizeof next);
    }
    void Read(std::uint64_t position, void* to, std::size_t count) override {
        units_.Read(position, to, count);
    }
    void Write(std::uint64_t position, const void* from, std::size_t count) override {
        units_.Write(position, from, count);
    }
    void Reserve(std::uint64_t units) override { sectors_.Reserve(units / 8 + units / 128 + 4); }

  protected:
    PlaceRun Extend(std::uint32_t grains) override;

  private:
    void SetCapacity(std::uint32_t units);

    TransactedBytes& bytes_;
    SectorTable& sectors_;
    std::uint64_t root_entry_;
    Chain table_, units_;
    std::uint32_t capacity_;
};
