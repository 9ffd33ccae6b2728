#include "platform/base/container/safe_copy.h"

#include <algorithm>
#include <utility>

#include "platform/base/container/file_source.h"
#include "platform/base/files/files.h"

bool SafeCopy::Append(const void* bytes, std::size_t count, std::uint64_t file_size) {
    if (!file_ && !has_no_room_) {
        // Others need the folder, too.
        has_no_room_ = File_FreeSpace(File_TempDirPath()) / 2 < file_size || FileSource_Scratch(file_);
        copied_ = 0;
    }
    Write(copied_, bytes, count);
    return file_ != nullptr;
}

void SafeCopy::Write(std::uint64_t offset, const void* bytes, std::size_t count) {
    if (!file_ || offset > copied_) return;
    std::size_t done = 0;
    Check(file_->WriteAt(offset, bytes, count, done));
    copied_ = std::max(copied_, offset + count);
}

void SafeCopy::SetSize(std::uint64_t before, std::uint64_t size) {
    if (!file_ || (size > copied_ && copied_ < before)) return;
    copied_ = size;
    Check(file_->SetSize(size));
}

std::unique_ptr<ByteSource> SafeCopy::Take() {
    copied_ = 0;
    return std::move(file_);
}

void SafeCopy::Check(StgResult result) {
    if (result == S_OK) return;
    file_.reset();
    has_no_room_ = true;
}
