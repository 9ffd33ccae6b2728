#pragma once
// An open container, shared by the objects that callers hold.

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

    // A damaged table leads a stream into another one, or nowhere. Its chain isn't as long as the stream
    // then, but for a rare chance: before it is read, written or freed, it must be mended.
    bool HasRightLength(std::uint32_t id);
    // Such a stream gets the rest of its own chain back when that can be found, else a copy of what can be
    // read, so that it touches no other.
    void MendStream(std::uint32_t id);
    // All of them. What still breaks off ends there, and what nobody uses is free again.
    void MendAll();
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
    std::vector<StreamChain> ChainsIn(ChainTable& table);
    TableWalk Walk(ChainTable& table);

  private:
    std::unordered_set<std::uint32_t> hopeless_;  // streams that go on being too short
    OwnedChain ChainOf(const DirectoryEntry& entry);
    void CutShort(std::uint32_t id);
    void MendUnits();
    std::uint32_t Mend(ChainTable& table, const OwnedChain& chain);

    StgResult broken_ = S_OK;  // answered to all further calls
};
