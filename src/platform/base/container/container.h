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

  private:
    StgResult broken_ = S_OK;  // answered to all further calls
};
