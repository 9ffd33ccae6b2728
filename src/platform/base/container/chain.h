#pragma once
// Streams lie in chains: for each place of the file a table says which place follows. Places are sectors of
// 512 bytes, or units of 64 for small streams.

#include <cstdint>
#include <vector>

#include "platform/base/container/free_runs.h"
#include "platform/base/container/source.h"

// What a table says instead of a following place.
inline constexpr std::uint32_t kLastPlace = 0xFFFFFFFA, kDifatPlace = 0xFFFFFFFC, kFatPlace = 0xFFFFFFFD,
                               kChainEnd = 0xFFFFFFFE, kFreePlace = 0xFFFFFFFF;

class ChainTable {
  public:
    virtual ~ChainTable() = default;

    const std::uint32_t place_size;

    virtual std::uint32_t Capacity() const = 0;  // places that the table knows
    virtual std::uint32_t Next(std::uint32_t place) = 0;
    virtual std::vector<std::uint32_t> ReadAll() = 0;  // what follows each place
    virtual void SetNext(std::uint32_t place, std::uint32_t next) = 0;
    // The places' bytes, as if all lay in a row from place 0 on.
    virtual void Read(std::uint64_t position, void* to, std::size_t count) = 0;
    virtual void Write(std::uint64_t position, const void* from, std::size_t count) = 0;

    // Makes sure that so many places can be taken; else fails with STG_E_MEDIUMFULL and nothing has changed.
    virtual void Reserve(std::uint64_t places) = 0;
    // Some free places in a row, best right behind `last` (kChainEnd for a new chain). Link them before the
    // next call: unlinked they still count as free.
    PlaceRun Take(std::uint32_t last, std::uint32_t wanted);
    void Free(PlaceRun places);

  protected:
    // Places are given out in whole grains, and the rest of a grain stays free for the chain that has its
    // start: so a page of 4,096 bytes lies in one block of the file.
    ChainTable(std::uint32_t size, std::uint32_t grain, std::uint32_t lead)
        : place_size(size), grain_(grain), lead_(lead) {}

    std::uint32_t GrainOf(std::uint32_t place) const { return (place + lead_) / grain_; }
    std::uint32_t FirstOf(std::uint32_t grain) const { return grain * grain_ - lead_; }
    void SetUsed(std::uint32_t places);  // told once, before anything is taken: all behind them are free
    std::uint32_t CutFreeEnd();          // -> the number of places up to the last one in use
    bool Scan();                         // looks for more free grains; false when it has seen all
    // New grains behind all others.
    virtual PlaceRun Extend(std::uint32_t grains) = 0;

    FreeRuns free_;          // grains; those not scanned yet are missing
    std::uint32_t end_ = 0;  // the grain behind all that were ever given out

  private:
    bool IsFree(std::uint32_t grain);

    const std::uint32_t grain_, lead_;  // the first grain lacks `lead` places
    std::uint32_t scanned_ = 1, scan_end_ = 0;
};

class Chain {
  public:
    Chain(ChainTable& table, std::uint32_t first) : table_(&table), first_(first) {}

    std::uint32_t First() const { return first_; }
    std::uint32_t Length();              // in places
    std::uint32_t Reach();               // as far as it can be followed
    void Require(std::uint32_t length);  // fails when the chain is shorter
    // False when it breaks off, or is led into the midst of another one.
    bool IsWhole();
    // Which of its places begin or end a piece that lies in a row.
    std::vector<std::uint32_t> EndsOfRuns() const;
    // Longer chains hold what lay in their new places before.
    void Resize(std::uint32_t length);
    void Read(std::uint64_t offset, void* to, std::size_t count);
    void Write(std::uint64_t offset, const void* from, std::size_t count);

  private:
    struct Run {
        std::uint32_t index, first, count;  // which place of the chain, which of the table
    };

    std::uint32_t Known() const { return runs_.empty() ? 0 : runs_.back().index + runs_.back().count; }
    std::uint32_t Last() const {
        return runs_.empty() ? kChainEnd : runs_.back().first + runs_.back().count - 1;
    }
    bool Follow();
    void Add(PlaceRun places);
    const Run& Find(std::uint32_t index);
    template <class Each>
    void ForPieces(std::uint64_t offset, std::size_t count, Each each);

    ChainTable* table_;
    std::uint32_t first_;
    std::vector<Run> runs_;  // as far as the chain was followed
    bool complete_ = false;
    std::size_t last_found_ = 0;
};
