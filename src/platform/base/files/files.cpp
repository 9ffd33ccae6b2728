/*
 * Opens, reads, writes, replaces and deletes files, and keeps the reason of a failure through
 * Failed(). File_Open ties each handle to a FileHold in OpenFiles(), and File_Close gives both up,
 * so handles must go through this pair. Deleting and renaming first ask MayReplace(), which
 * respects other holders and read-only files. SafeFile builds on all of these: it writes to a work
 * file beside the target, and Commit() renames it into place.
 */
#include "platform/base/files/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <map>
#include <mutex>

#include "platform/base/errors/error.h"
#include "platform/base/files/file_hold.h"
#include "platform/base/files/permissions.h"

namespace {

std::mutex open_files_lock;
// Made with new and not destroyed, so objects that are torn down at the program's end can still
// close their files.
std::map<int, FileHold>& OpenFiles() {
    static auto* files = new std::map<int, FileHold>;
    return *files;
}

constexpr int kCreate = 0x1000;  // the bit in the modes that make a new file

// The default is read where Failed() is called, so it must come before any other call that could
// change errno. It gives false to fit behind || and return.
bool Failed(int error = errno) {
    DBErrorDosSet(error);
    return false;
}

// The file behind a link: replacing the link itself would leave the real file as it was.
std::string RealPath(const std::string& path) {
    // A target that doesn't exist yet can't be resolved and is used as given.
    char* real = realpath(path.c_str(), nullptr);
    std::string result = real ? real : path;
    free(real);
    return result;
}

// A rename changes the folder, so the folder has to reach the disk as well as the file.
bool FlushFolder(const std::string& path) {
    std::string folder = File_Split(path).folder;
    int handle = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0) return false;
    bool done = fsync(handle) == 0;
    close(handle);
    return done;
}

// Nobody deletes or replaces what another opener holds, what was set read-only, or a device. A link goes
// alone.
bool MayReplace(const std::string& path) {
    struct stat info;
    if (lstat(path.c_str(), &info) == 0 && !S_ISREG(info.st_mode) && !S_ISLNK(info.st_mode))
        return Failed(EACCES);
    if (File_InUse(path)) return Failed(EBUSY);
    // A missing file may be replaced. Only a clear denial stops; FileAccess::Other is left for the
    // real operation to find out.
    return File_Exists(path) && File_WriteAccess(path) == FileAccess::Denied ? Failed(EACCES) : true;
}

// A new file beside the target that will take its place. -1 when the folder doesn't let us.
int OpenBeside(const std::string& target, std::string& work_path) {
    // In the target's own folder, since a rename can't cross file systems.
    work_path = File_GetTempFileNameIn(File_Split(target).folder, ".vkw");
    if (work_path.empty()) return -1;
    int handle = File_Open(work_path, FileCreateWrite);
    struct stat info;
    // The new file takes over the permissions of the one it replaces.
    if (handle >= 0 && stat(target.c_str(), &info) == 0) fchmod(handle, info.st_mode & 07777);
    return handle;
}

bool MoveIntoPlace(int handle, const std::string& work_path, const std::string& target) {
    // The content must be on the disk before the name points to it. The handle is closed whether
    // or not that worked, so callers must not use it again.
    bool flushed = File_Flush(handle);
    File_Close(handle);
    return flushed && File_Rename(work_path, target);
}

}  // namespace

int File_Open(const std::string& path, int mode) {
    int flags = mode == FileRead || mode == FileReadExclusive           ? O_RDONLY
                : mode == FileWriteExclusive || mode == FileCreateWrite ? O_WRONLY
                                                                        : O_RDWR;
    // FileCreateWrite is 4113, or 0x1011, and has this bit; FileWriteExclusive, 0x11, does not.
    // Emptying waits until the hold is taken.
    if (mode & kCreate) flags |= O_CREAT;
    // A pipe is no file: whoever opens or reads one waits until somebody writes to it.
    int handle = open(path.c_str(), flags | O_CLOEXEC | O_NONBLOCK, 0666);
    if (handle < 0) return Failed(), -1;
    struct stat info;
    FileHold hold;
    int error = 0;
    if (fstat(handle, &info) == 0 && (S_ISDIR(info.st_mode) || S_ISFIFO(info.st_mode)))
        error = EISDIR;
    else if (!hold.Take(handle, mode != FileRead))
        error = EBUSY;
    else if ((mode & kCreate) && ftruncate(handle, 0) != 0)  // only now: it may have been someone's
        error = errno;
    if (error) {
        // The hold goes before the descriptor. If Take() failed it is empty and this does nothing.
        // The reason is already in `error`, so close() can't overwrite it.
        hold.Release();
        close(handle);
        return Failed(error), -1;
    }
    std::lock_guard guard(open_files_lock);
    OpenFiles()[handle] = std::move(hold);
    return handle;
}

void File_Close(int handle) {
    {
        std::lock_guard guard(open_files_lock);
        // The entry goes before the descriptor is closed: afterwards the system may give the same
        // number to another File_Open, whose entry would then be erased. Handles not in the table,
        // such as -1, are left alone.
        if (OpenFiles().erase(handle) == 0) return;
    }
    close(handle);
}

bool File_Exists(const std::string& path) {
    struct stat info;
    return stat(path.c_str(), &info) == 0;
}

bool File_InUse(const std::string& path) {
    int handle = open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    if (handle < 0) return false;
    FileHold hold;
    // A shared hold fails just when someone has an exclusive one, so files open for FileRead don't
    // count as in use. Nor does a file that can't be opened.
    bool free = hold.Take(handle, false);
    hold.Release();
    close(handle);
    return !free;
}

bool File_Delete(const std::string& path) {
    return MayReplace(path) && (unlink(path.c_str()) == 0 || Failed());
}

bool File_Rename(const std::string& from, const std::string& to) {
    std::string target = RealPath(to);
    // When both names lead to one file, no other file is lost and the checks aren't needed.
    if (!File_Same(from, target) && !MayReplace(target)) return false;
    if (rename(from.c_str(), target.c_str()) != 0) return Failed();
    FlushFolder(target);  // some file systems can't; the rename stands all the same
    return true;
}

long File_ReadBytes(int handle, void* buffer, std::size_t count) {
    std::size_t done = 0;
    // One read may bring less than asked, so it goes on until the count is reached or the file
    // ends. After an error the bytes already read are still reported, and the reason is kept.
    while (done < count) {
        ssize_t piece = read(handle, static_cast<char*>(buffer) + done, count - done);
        if (piece < 0 && errno == EINTR) continue;
        if (piece < 0) return Failed(), done ? static_cast<long>(done) : -1;
        if (piece == 0) break;
        done += piece;
    }
    return static_cast<long>(done);
}

long File_WriteBytes(int handle, const void* bytes, std::size_t count) {
    std::size_t done = 0;
    while (done < count) {
        ssize_t piece = write(handle, static_cast<const char*>(bytes) + done, count - done);
        if (piece < 0 && errno == EINTR) continue;
        if (piece < 0) return Failed(), done ? static_cast<long>(done) : -1;
        done += piece;
    }
    return static_cast<long>(done);
}

std::int64_t File_Seek(int handle, std::int64_t offset, int from) {
    std::int64_t place = lseek(handle, offset, from == 0 ? SEEK_SET : from == 1 ? SEEK_CUR : SEEK_END);
    if (place < 0) Failed();
    return place;
}

std::int64_t File_Length(int handle) {
    struct stat info;
    return fstat(handle, &info) == 0 ? info.st_size : (Failed(), -1);
}

bool File_SetLength(int handle, std::int64_t length) { return ftruncate(handle, length) == 0 || Failed(); }

bool File_Flush(int handle) { return fsync(handle) == 0 || Failed(); }

SafeFile::SafeFile(const std::string& target, const std::string& original) : target_(RealPath(target)) {
    // Asked before MayReplace(), which would refuse a held file too, but then the error would be
    // ErrorCantCreate.
    if (File_InUse(target_)) Error(ErrorFileHeld);
    if (MayReplace(target_)) handle_ = OpenBeside(target_, work_path_);
    if (handle_ < 0) Error(ErrorCantCreate);
    // The work file is still empty here, so no content is in it before its protection is set.
    if (!original.empty()) File_ProtectCopy(original, work_path_);
}

SafeFile::~SafeFile() {
    // Commit() sets the handle to -1, so after it there is nothing to clean up.
    if (handle_ < 0) return;
    File_Close(handle_);
    File_Delete(work_path_);
}

void SafeFile::Write(std::string_view bytes) {
    constexpr std::size_t kWorthWriting = 65536;
    buffer_ += bytes;
    if (buffer_.size() >= kWorthWriting) WriteBuffer();
}

void SafeFile::WriteBuffer() {
    // Cleared first, so that a code 8 afterwards comes from this write and means a full disk.
    DBErrorDosClear();
    if (File_WriteBytes(handle_, buffer_.data(), buffer_.size()) != static_cast<long>(buffer_.size()))
        Error(DBErrorDosCode() == 8 ? ErrorDiskFull : ErrorCantWrite);
    buffer_.clear();
}

void SafeFile::Rewrite(std::int64_t offset, std::string_view bytes) {
    // Earlier bytes must be in the file before the place moves, and the buffer must be free for
    // the new ones. The seek to the end lets the next Write() append again.
    WriteBuffer();
    File_Seek(handle_, offset, 0);
    buffer_ = bytes;
    WriteBuffer();
    File_Seek(handle_, 0, 2);
}

void SafeFile::Commit() {
    WriteBuffer();
    DBErrorDosClear();
    // MoveIntoPlace() closes the handle, so it is given up beforehand and the destructor can't
    // close it again.
    if (MoveIntoPlace(std::exchange(handle_, -1), work_path_, target_)) return;
    // Read before the work file is deleted, as that can set another code.
    int code = DBErrorDosCode() == 8 ? ErrorDiskFull : ErrorCantWrite;
    File_Delete(work_path_);
    Error(code);
}

std::optional<std::string> File_ReadAll(const std::string& path, std::size_t limit) {
    int handle = File_Open(path, FileRead);
    if (handle < 0) return std::nullopt;
    std::string bytes;
    constexpr std::size_t least_piece = 4096;
    // With room for the read that finds the end: else all of a large file would be moved for it.
    bytes.reserve(std::min<std::size_t>(std::max<std::int64_t>(File_Length(handle), 0) + least_piece, limit));
    long count = 1;
    // Not by the length alone: some files (those of /proc) tell 0.
    while (count > 0 && bytes.size() < limit) {
        std::size_t start = bytes.size();
        // For 10000 bytes the first round asks for 10001 and gets 10000; the second asks for 4096,
        // gets 0 and ends the loop. Both fit in the 14096 reserved. Where the length is 0 or
        // unknown, 4096 is asked for each time.
        std::size_t piece =
            std::max<std::int64_t>(File_Length(handle) + 1 - static_cast<std::int64_t>(start), least_piece);
        bytes.resize(start + std::min(piece, limit - start));
        count = File_ReadBytes(handle, bytes.data() + start, bytes.size() - start);
        bytes.resize(start + std::max(count, 0L));
    }
    File_Close(handle);
    // An error gives up what was read before it, so callers don't take a part for the whole.
    if (count < 0) return std::nullopt;
    return bytes;
}

std::string File_ReadStart(const std::string& path, std::size_t most) {
    const int handle = File_Open(path, FileRead);
    if (handle < 0) return {};
    std::string start(most, '\0');
    start.resize(static_cast<std::size_t>(std::max(File_ReadBytes(handle, start.data(), most), 0L)));
    File_Close(handle);
    return start;
}

FileAccess File_WriteAccess(const std::string& path) {
    struct stat info;
    if (stat(path.c_str(), &info) != 0) return Failed(), FileAccess::Other;
    // The administrator may write everywhere, yet a file set read-only is meant to stay as it is.
    if (!(info.st_mode & 0222)) return FileAccess::Denied;
    if (access(path.c_str(), W_OK) == 0) return FileAccess::Ok;
    return errno == EACCES || errno == EPERM || errno == EROFS ? FileAccess::Denied : FileAccess::Other;
}

void File_SetReadOnly(const std::string& path, bool on) {
    struct stat info;
    if (stat(path.c_str(), &info) != 0) return;
    // Setting takes away all three write bits, which is what File_WriteAccess looks for; clearing
    // gives back only the owner's. 0664 becomes 0444 and then 0644.
    mode_t mode = on ? info.st_mode & ~0222 : info.st_mode | 0200;
    chmod(path.c_str(), mode & 07777);
}

bool File_Same(const std::string& a, const std::string& b) {
    struct stat first, second;
    // False when either can't be found, even if both paths are equal.
    return stat(a.c_str(), &first) == 0 && stat(b.c_str(), &second) == 0 && first.st_dev == second.st_dev &&
           first.st_ino == second.st_ino;
}
