/*
 * Reaches through a root storage to the byte source of its container and makes one call there
 * inside Container::Run. Both yes-or-no functions drop the result and begin with false, so a call
 * that fails before it has an answer reads as false.
 */
#include "platform/base/container/overwriting.h"

#include "platform/base/container/file_source.h"
#include "platform/base/container/storage.h"
#include "platform/base/files/files.h"

namespace {

template <class Call>
StgResult OnFile(const CompoundStorage& root, Call call) {
    // The cast is unchecked, so the root has to be a Storage.
    Container& container = static_cast<const Storage&>(root).GetContainer();
    return container.Run([&] { call(container.bytes.File()); });
}

}  // namespace

bool Stg_ContinueCopy(CompoundStorage& root, const std::string& folder) {
    bool goes_on = false;
    if (!root.ReadOnly()) OnFile(root, [&](Source& file) { goes_on = file.ContinueCopy(folder); });
    return goes_on;
}

bool Stg_IsOverwritten(const CompoundStorage& root) {
    bool overwritten = false;
    OnFile(root, [&](Source& file) { overwritten = file.IsOverwritten(); });
    return overwritten;
}

StgResult Stg_MoveTo(CompoundStorage& root, const std::string& path) {
    std::unique_ptr<ByteSource> other;
    const bool is_new = !File_Exists(path);
    StgResult result =
        is_new ? FileSource_Create(path, false, other) : FileSource_Open(path, StgReadWrite, other);
    if (result) return result;
    std::uint64_t there = 0;  // an empty one is being written by another program just now
    // A failing Size gives the same answer as an empty file.
    if (!is_new && (other->Size(there) || !there)) return STG_E_FILEALREADYEXISTS;
    result = OnFile(root, [&](Source& file) {
        if (!file.MoveTo(std::move(other))) throw StgFailure{STG_E_FILEALREADYEXISTS};
    });
    // Deletes just a file that was made here; one that was there before stays.
    if (result && is_new) File_Delete(path);
    return result;
}
