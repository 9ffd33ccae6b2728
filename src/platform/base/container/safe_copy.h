#pragma once
// A copy of an open file that nobody else can reach. It is made piece by piece while the file is in use, and
// then follows all that is written there. It lies among the temporary files or, without room for it there, in
// a folder that the owner names; without room there either, there is none.

#include <memory>
#include <string>

#include "platform/base/container/compound_file.h"

class SafeCopy {
  public:
    // Has it all of a file of that size?
    bool IsWhole(std::uint64_t size) const { return file_ && copied_ == size; }
    // False when there is no room for a file of that size.
    bool Begin(std::uint64_t size, const std::string& folder);
    // Takes the next piece of the file, from where `Copied` tells.
    void Append(const void* bytes, std::size_t count) { Write(copied_, bytes, count); }
    std::uint64_t Copied() const { return copied_; }

    // What was done to the file.
    void Write(std::uint64_t offset, const void* bytes, std::size_t count);
    void SetSize(std::uint64_t before, std::uint64_t size);

    StgResult ReadAt(std::uint64_t offset, void* buffer, std::size_t count, std::size_t& done) {
        return file_->ReadAt(offset, buffer, count, done);
    }
    // To go on in the copy itself, and to have it follow again.
    std::unique_ptr<ByteSource> Take();
    void PutBack(std::unique_ptr<ByteSource> file, std::uint64_t size);

  private:
    void Check(StgResult result);

    std::unique_ptr<ByteSource> file_;
    std::uint64_t copied_ = 0;  // bytes from the start of the file
    int places_tried_ = 0;
};
