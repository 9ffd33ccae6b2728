/*
 * Keeps the contents of object streams one behind the other in a single temporary file, with a map
 * from each id to its offset and size. The first copy opens the file, and the destructor removes
 * it. Saving appends at the end mark; restoring goes through the map and writes each copy back
 * into the container.
 */
#include "storage/objects/object_journal.h"

#include <algorithm>

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "storage/file/streams.h"
#include "storage/objects/object_store.h"

namespace {

constexpr std::uint64_t BlockSize = 32768;

// Hands the `size` bytes on in blocks.
template <class Each>
void ForEachBlock(std::uint64_t size, Each each) {
    Bytes block;
    // The step is the size just handed on: 70000 bytes go as 32768, 32768 and 4464. With size 0
    // nothing is called, so Save never touches the stream it didn't find.
    for (std::uint64_t at = 0; at < size; at += block.size()) {
        block.resize(std::min(BlockSize, size - at));
        each(at, block);
    }
}

// The container call moved the whole block, or the user gives up.
template <class Call>
void Whole(const FamilyFile& file, std::size_t size, StgResult when_short, Call call) {
    Db_Retry(file, [&] {
        std::size_t done = 0;
        const StgResult result = call(done);
        // A call that succeeds but moves too little is turned into a failure here, or Db_Retry
        // would take it as done.
        return result == S_OK && done < size ? when_short : result;
    });
}

}  // namespace

ObjectJournal::~ObjectJournal() {
    if (handle_ == -1) return;
    File_Close(handle_);
    File_RemoveTempFile(path_);
}

void ObjectJournal::Save(const FamilyFile& file, FILEID id) {
    if (copies_.contains(id)) return;
    std::unique_ptr<CompoundStream> stream;  // none: an object without a stream counts as empty
    Db_Retry(file, [&] {
        const StgResult result = file.storage->OpenStream(ObjStore_StreamName(id), stream);
        return result == STG_E_FILENOTFOUND ? S_OK : result;
    });
    if (handle_ == -1) {
        path_ = File_GetTempFileName("VKW");
        while ((handle_ = File_Open(path_, FileCreateReadWrite)) == -1) DBErrorDos(1);
    }
    const Copy copy{end_, stream ? stream->Size() : 0};
    File_Seek(handle_, end_, 0);
    ForEachBlock(copy.size, [&](std::uint64_t at, Bytes& block) {
        Whole(file, block.size(), STG_E_READFAULT,
              [&](std::size_t& done) { return stream->ReadAt(at, block.data(), block.size(), done); });
        if (File_WriteBytes(handle_, block.data(), block.size()) == static_cast<long>(block.size())) return;
        const bool full = DBErrorDosCode() == 8;
        // Cuts off what this object has written so far; earlier copies all end before this mark.
        File_SetLength(handle_, end_);
        if (!full) Error(ErrorWriteFailed);
        try {
            Error(ErrorDiskFull);
        } catch (const ProgramError&) {
            ErrorLongJmp(ErrorCancelled);
        }
    });
    // Entered only once all bytes are written: after an error, map and end mark are unchanged, and
    // the next copy starts at the same place.
    copies_[id] = copy;
    end_ += static_cast<std::int64_t>(copy.size);
}

void ObjectJournal::Restore(FamilyFile& file) const {
    for (const auto& [id, copy] : copies_) {
        std::unique_ptr<CompoundStream> stream;
        Db_Retry(file, [&] {
            const std::u16string name = ObjStore_StreamName(id);
            const StgResult result = file.storage->OpenStream(name, stream);
            // A missing stream is made anew, so an object saved without one comes back with an
            // empty stream.
            return result == STG_E_FILENOTFOUND ? file.storage->CreateStream(name, false, stream) : result;
        });
        File_Seek(handle_, copy.offset, 0);
        ForEachBlock(copy.size, [&](std::uint64_t at, Bytes& block) {
            if (File_ReadBytes(handle_, block.data(), block.size()) != static_cast<long>(block.size()))
                Error(ErrorReadFault);
            Whole(file, block.size(), STG_E_WRITEFAULT,
                  [&](std::size_t& done) { return stream->WriteAt(at, block.data(), block.size(), done); });
        });
        // Cuts what the object has grown by since: saved with 3000 bytes and now 5000, it ends at
        // 3000 again. For an empty copy this is the only step that clears the stream.
        Db_Retry(file, [&] { return stream->SetSize(copy.size); });
    }
}
