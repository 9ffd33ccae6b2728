/*
 * Keeps a second file equal to the first `copied_` bytes of the open one. Write serves both for
 * the next piece and for later changes, and a failed operation drops the file. Begin then starts
 * again from 0 at the next place.
 */
#include "platform/base/container/safe_copy.h"

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <utility>

#include "platform/base/container/file_source.h"
#include "platform/base/files/files.h"

bool SafeCopy::Begin(std::uint64_t size, const std::string& folder) {
    std::error_code unknown;
    const std::string places[] = {std::filesystem::temp_directory_path(unknown).string(), folder};
    while (!file_ && places_tried_ < std::ssize(places)) {
        const std::string& place = places[places_tried_++];
        // Others need room there, too, and so does the file when it has to be written anew.
        if (!place.empty() && File_FreeSpace(place + "/") / 2 >= size) FileSource_Scratch(file_, place);
        copied_ = 0;
    }
    return file_ != nullptr;
}

void SafeCopy::Write(std::uint64_t offset, const void* bytes, std::size_t count) {
    // Writing behind `copied_` would leave a gap. With 100 bytes copied, 50 bytes at 80 are taken
    // and make it 130; at 120 they are skipped.
    if (!file_ || offset > copied_) return;
    std::size_t done = 0;
    Check(file_->WriteAt(offset, bytes, count, done));
    copied_ = std::max(copied_, offset + count);
}

void SafeCopy::SetSize(std::uint64_t before, std::uint64_t size) {
    // With 400 of 1000 bytes copied, a new size of 600 changes nothing, while 300 cuts the copy to
    // 300.
    if (!file_ || (size > copied_ && copied_ < before)) return;
    copied_ = size;
    Check(file_->SetSize(size));
}

std::unique_ptr<ByteSource> SafeCopy::Take() {
    copied_ = 0;
    return std::move(file_);
}

void SafeCopy::PutBack(std::unique_ptr<ByteSource> file, std::uint64_t size) {
    file_ = std::move(file);
    copied_ = size;
}

void SafeCopy::Check(StgResult result) {
    if (result != S_OK) file_.reset();
}
