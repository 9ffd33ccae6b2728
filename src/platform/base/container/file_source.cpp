/*
 * Serves a container's reads, writes and flushes from a file descriptor. Opening and creating
 * share one routine, which checks that the file is a regular one, takes the hold and only then
 * empties it if asked to. The finished source owns the descriptor and the hold until it is
 * destroyed. Reads and writes name their offset, so they share no file position. The folder of a
 * created file is remembered until a flush has dealt with it.
 */
#include "platform/base/container/file_source.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>

#include "platform/base/errors/error.h"
#include "platform/base/files/file_hold.h"
#include "platform/base/files/files.h"

namespace {

// Codes that aren't listed come back as `otherwise`, so the caller's choice tells a read from a
// write. A refused hold uses this: EBUSY isn't listed and gives STG_E_LOCKVIOLATION.
StgResult ResultOf(int error, StgResult otherwise) {
    DBErrorDosSet(error);
    switch (error) {
        case ENOENT: return STG_E_FILENOTFOUND;
        case ENOTDIR: return STG_E_PATHNOTFOUND;
        case EEXIST: return STG_E_FILEALREADYEXISTS;
        case EMFILE:
        case ENFILE: return STG_E_TOOMANYOPENFILES;
        case EACCES:
        case EPERM: return STG_E_ACCESSDENIED;
        case EISDIR: return MK_E_INVALIDEXTENSION;  // a folder of that name
        case EROFS: return STG_E_DISKISWRITEPROTECTED;
        case ENOSPC:
        case EDQUOT:
        case EFBIG: return STG_E_MEDIUMFULL;
        case ENOMEM: return STG_E_INSUFFICIENTMEMORY;
        default: return otherwise;
    }
}

const std::uint64_t kPage = sysconf(_SC_PAGESIZE);

class FileSource : public ByteSource {
  public:
    FileSource(int file, FileHold hold, std::string new_in)
        : file_(file), hold_(std::move(hold)), new_in_(std::move(new_in)) {}
    ~FileSource() override {
        // The hold was taken through this descriptor, so it goes while that is still open.
        hold_.Release();
        close(file_);
    }

    // The end of the file is no error: 512 bytes asked for at offset 512 of a 700-byte file give
    // S_OK with `done` at 188. Callers must compare `done` with `count`.
    StgResult ReadAt(std::uint64_t offset, void* buffer, std::size_t count, std::size_t& done) override {
        for (done = 0; done < count;) {
            ssize_t piece = pread(file_, static_cast<char*>(buffer) + done, count - done, offset + done);
            if (piece < 0 && errno == EINTR) continue;
            if (piece < 0) return ResultOf(errno, STG_E_READFAULT);
            if (piece == 0) break;
            done += piece;
        }
        return S_OK;
    }

    StgResult WriteAt(std::uint64_t offset, const void* bytes, std::size_t count,
                      std::size_t& done) override {
        for (done = 0; done < count;) {
            ssize_t piece =
                pwrite(file_, static_cast<const char*>(bytes) + done, count - done, offset + done);
            if (piece < 0 && errno == EINTR) continue;
            if (piece < 0) return ResultOf(errno, STG_E_WRITEFAULT);
            done += piece;
        }
        return S_OK;
    }

    StgResult Flush() override {
        if (fdatasync(file_) != 0) return ResultOf(errno, STG_E_WRITEFAULT);
        if (new_in_.empty()) return S_OK;
        // The name of a new file lasts only when its folder is on the disk too.
        int folder = open(new_in_.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
        if (folder >= 0) {
            fsync(folder);
            close(folder);
        }
        // Later flushes skip the folder, and FlushRange may flush just a part from now on.
        new_in_.clear();
        return S_OK;
    }

    StgResult FlushRange(std::uint64_t offset, std::uint64_t count) override {
        if (!new_in_.empty()) return Flush();
        // msync is the one call that flushes a part of a file, whether it was written through the mapping or
        // not.
        std::uint64_t start = offset / kPage * kPage, length = offset + count - start;
        // A mapping must begin on a page boundary: with 4,096-byte pages, offset 5,000 and count
        // 100 give start 4,096 and length 1,004.
        void* mapped = mmap(nullptr, length, PROT_READ, MAP_SHARED, file_, static_cast<off_t>(start));
        if (mapped == MAP_FAILED) return Flush();
        // The error is kept before munmap can change errno.
        int error = msync(mapped, length, MS_SYNC) == 0 ? 0 : errno;
        munmap(mapped, length);
        return error ? ResultOf(error, STG_E_WRITEFAULT) : S_OK;
    }

    StgResult SetSize(std::uint64_t size) override {
        std::uint64_t now = 0;
        if (StgResult result = Size(now)) return result;
        if (size <= now) return ftruncate(file_, size) == 0 ? S_OK : ResultOf(errno, STG_E_WRITEFAULT);
        StgResult result = S_OK;
        // Growing takes real disk space at once, so a full disk shows here and not in a later
        // write. ftruncate alone would leave a hole. Where the file system can't do this, zeros
        // are written instead.
        if (fallocate(file_, 0, now, size - now) != 0) {
            result = errno == EOPNOTSUPP || errno == ENOSYS ? WriteZeros(now, size)
                                                            : ResultOf(errno, STG_E_WRITEFAULT);
        }
        // A file that grew only in part goes back to its old size.
        if (result && ftruncate(file_, now) != 0) return STG_E_WRITEFAULT;
        return result;
    }

    StgResult Size(std::uint64_t& size) override {
        struct stat info;
        if (fstat(file_, &info) != 0) return ResultOf(errno, STG_E_READFAULT);
        size = info.st_size;
        return S_OK;
    }

  private:
    StgResult WriteZeros(std::uint64_t from, std::uint64_t to) {
        static constexpr char zeros[65536] = {};
        StgResult result = S_OK;
        while (from < to && !result) {
            std::size_t done = 0;
            result = WriteAt(from, zeros, std::min<std::uint64_t>(sizeof zeros, to - from), done);
            from += done;
        }
        return result;
    }

    int file_;
    FileHold hold_;
    std::string new_in_;  // the folder of a file whose name isn't on the disk yet
};

StgResult Open(const std::string& path, int flags, bool shared, std::unique_ptr<ByteSource>& out) {
    // The "./" keeps the folder from being empty when the path names none: an empty `new_in_`
    // means that there is no folder to flush.
    std::string folder = "./" + File_Split(path).folder;
    if (path.starts_with('/')) folder.erase(0, 2);
    // O_NONBLOCK keeps a named pipe from stalling the open before the check for a regular file.
    // O_TRUNC is left out because the file may still be held by another opener.
    int file = open(path.c_str(), flags | O_CLOEXEC | O_NONBLOCK, 0666);
    if (file < 0) {
        StgResult result = ResultOf(errno, STG_E_READFAULT);
        // ENOENT can mean the file or its folder; a look at the folder tells which.
        return result == STG_E_FILENOTFOUND && !File_Exists(folder) ? STG_E_PATHNOTFOUND : result;
    }
    struct stat info;
    FileHold hold;
    StgResult result = S_OK;
    if (fstat(file, &info) != 0 || !S_ISREG(info.st_mode))
        result = ResultOf(EISDIR, STG_E_READFAULT);
    else if (!hold.Take(file, !shared))
        result = ResultOf(EBUSY, STG_E_LOCKVIOLATION);
    else if ((flags & O_CREAT) && ftruncate(file, 0) != 0)  // only now that nobody else has it
        result = ResultOf(errno, STG_E_WRITEFAULT);
    if (result) {
        hold.Release();
        close(file);
        return result;
    }
    // From here on the source closes the file.
    out = std::make_unique<FileSource>(file, std::move(hold), flags & O_CREAT ? folder : "");
    return S_OK;
}

}  // namespace

StgResult FileSource_Open(const std::string& path, int mode, std::unique_ptr<ByteSource>& out) {
    bool write = mode == StgWrite || mode == StgReadWrite;
    // Writing alone also opens for reading. Only StgReadShared shares the hold; plain reading
    // shuts others out too.
    return Open(path, write ? O_RDWR : O_RDONLY, mode == StgReadShared, out);
}

StgResult FileSource_Create(const std::string& path, bool replace, std::unique_ptr<ByteSource>& out) {
    // Without `replace`, O_EXCL makes an existing file fail with STG_E_FILEALREADYEXISTS. With it,
    // the file is opened as it is and emptied once the hold is taken.
    return Open(path, O_RDWR | O_CREAT | (replace ? 0 : O_EXCL), false, out);
}

StgResult FileSource_Scratch(std::unique_ptr<ByteSource>& out, const std::string& folder) {
    std::error_code error;
    const std::filesystem::path parent =
        folder.empty() ? std::filesystem::temp_directory_path(error) : std::filesystem::path(folder);
    // A run that is killed before it has taken the name away leaves one of those that the next one deletes.
    std::string path = (parent / ".vkw00XXXXXX.TMP").string();
    // The X's are replaced within `path` itself, so the unlink below gets the real name; 4 is the
    // length of ".TMP".
    int file = error ? -1 : mkostemps(path.data(), 4, O_CLOEXEC);
    if (file < 0) return ResultOf(errno, STG_E_WRITEFAULT);
    // The file lives on without a name until its descriptor is closed, so it needs neither a hold
    // nor a folder to flush.
    unlink(path.c_str());
    out = std::make_unique<FileSource>(file, FileHold(), "");
    return S_OK;
}
