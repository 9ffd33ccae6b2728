#pragma once
// An open container, shared by the objects that callers hold.

#include <array>
#include <memory>
#include <unordered_set>

#include "platform/base/container/directory.h"
#include "platform/base/container/tables.h"
#include "platform/base/container/transacted_bytes.h"

// Runs a call, and answers what it threw.
template <class Call>
StgResult ResultOf(Call call) {
    try {
        call();
        return S_OK;
    } catch (const StgFailure& failure) {
        return failure.result;
    } catch (const std::bad_alloc&) {
        return STG_E_INSUFFICIENTMEMORY;
    }
}

class Container {
  public:
    Container(std::unique_ptr<ByteSource> source, bool read_only);

    // A new, empty container in the source.
    static void Format(ByteSource& source);

    const bool read_only;
    TransactedBytes bytes;
    SectorTable sectors;
    Directory directory;
    UnitTable units;
    const bool cut_short;                    // when it was opened
    std::unordered_set<std::uint32_t> open;  // entries that someone holds

    std::uint64_t SizeOf(const DirectoryEntry& entry) const;
    ChainTable& TableFor(std::uint64_t size);  // that a stream of this size lies in

    // One wrong bit in a table leads a stream into another one or nowhere, or makes a place look free that
    // isn't. So before any place is taken or freed, all chains are looked at together, once, and put right
    // (table_mender.h). Opening a file does neither; there each stream that is opened is looked at alone.
    void MakeSure();
    void MakeSureOf(const DirectoryEntry& entry);
    OwnedChain ChainOf(const DirectoryEntry& entry) const;
    std::uint32_t mended = 0;  // how often: whoever holds a chain reads it anew
    bool has_losses = false;   // something couldn't be found again

    void Commit();
    void Close();  // whoever still holds a part of it
    // Destroys the element and all below it; fails when someone holds one of them.
    void Destroy(std::uint32_t storage, std::uint32_t id);

    // The same for a call that works on this container.
    template <class Call>
    StgResult Run(Call call) {
        return broken_ ? broken_ : ResultOf(call);
    }
    // A step that leaves the content in disorder when it fails half-way: then nothing can be committed any
    // more, and the last commit stands. Check and reserve before it.
    template <class Step>
    void Change(Step step) {
        try {
            step();
        } catch (const StgFailure& failure) {
            broken_ = failure.result;
            throw;
        } catch (...) {
            broken_ = STG_E_INSUFFICIENTMEMORY;
            throw;
        }
    }

    // Of the streams that lie in one of the tables, with those that the container needs itself.
    struct StreamChain {
        std::uint32_t id;  // kNoEntry for its own
        OwnedChain chain;
    };
    std::array<ChainTable*, 2> Tables() { return {&sectors, &units}; }
    std::vector<StreamChain> ChainsIn(ChainTable& table);
    TableWalk Walk(ChainTable& table);

  private:
    bool IsWhole(ChainTable& table, const OwnedChain& chain);

    bool is_sure_ = false;
    StgResult broken_ = S_OK;  // answered to all further calls
};
