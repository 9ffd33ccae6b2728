/*
 * Opens, reads, copies, moves and lists files for the stages, with tool errors for most failures.
 * Reading from a source goes through Rpx_OpenRegular and then block by block through ReadAt, which
 * both copying and comparing use. Moving renames where it can and falls back on copying and
 * deleting. The listings are all built on Entries, which sorts the names, so the same folder gives
 * the same order on each run. Errors of the system travel in errno from the failed call to
 * Rpx_RaiseSystemError, so nothing in between may change it.
 */
#include "rpx/base/work_files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>

#include "platform/base/files/files.h"

namespace fs = std::filesystem;

namespace {

// 1 MiB. The copy loop takes a block shorter than this for the end of the file.
constexpr std::size_t BlockSize = 1 << 20;
constexpr int LockPause = 1000;

// Names of a folder's entries of one type, in order. The type is the entry's own: a link is a link.
std::vector<std::string> Entries(const std::string& folder, fs::file_type type) {
    std::vector<std::string> names;
    std::error_code failed, unknown;
    // A folder that can't be opened gives an empty list and no error, and a failure on the way
    // ends the list early. An entry whose type can't be found out matches none and is left out.
    for (fs::directory_iterator at(folder, failed), end; !failed && at != end; at.increment(failed))
        if (at->symlink_status(unknown).type() == type) names.push_back(at->path().filename().string());
    std::ranges::sort(names);
    return names;
}

bool IsSystemEntry(const std::string& name) {
    return name.starts_with('.') || name == "lost+found" || name == "System Volume Information" ||
           name == "$RECYCLE.BIN";
}

RpxDescriptor OpenSource(const std::string& path) {
    RpxDescriptor file = Rpx_OpenRegular(path);
    // For something that is no regular file errno is 0, as Rpx_OpenRegular cleared it, and the
    // fallback is raised.
    if (!file) Rpx_RaiseSystemError(RPX_FILE_READ, path);
    return file;
}

std::string ReadBlock(const RpxDescriptor& file, std::int64_t offset, const std::string& path) {
    std::optional<std::string> block = file.ReadAt(offset, BlockSize);
    if (!block) Rpx_RaiseSystemError(RPX_FILE_READ, path);
    return std::move(*block);
}

}  // namespace

RpxDescriptor::~RpxDescriptor() {
    // close may set errno, and a caller may still need the value of the call that failed before. A
    // descriptor that was moved from holds -1 and closes nothing.
    const int system_error = errno;
    if (descriptor_ >= 0) close(descriptor_);
    errno = system_error;
}

bool RpxDescriptor::Write(std::string_view bytes) const {
    while (!bytes.empty()) {
        // write may take only a part, so the rest is offered again. A call that a signal
        // interrupted is repeated.
        const ssize_t done = write(descriptor_, bytes.data(), bytes.size());
        if (done < 0 && errno != EINTR) return false;
        if (done > 0) bytes.remove_prefix(static_cast<std::size_t>(done));
    }
    return true;
}

std::optional<std::string> RpxDescriptor::ReadAt(std::int64_t offset, std::size_t count) const {
    // The buffer is never larger than what is left of the file, and an offset beyond the end gives
    // an empty string. A file of 2,500,000 bytes read in blocks of 1 MiB gives 1,048,576 bytes
    // twice, then 402,848.
    std::string bytes(std::min<std::uint64_t>(count, std::max<std::int64_t>(Size() - offset, 0)), '\0');
    std::size_t have = 0;
    while (have < bytes.size()) {
        const ssize_t done =
            pread(descriptor_, bytes.data() + have, bytes.size() - have, offset + static_cast<off_t>(have));
        // The file has become shorter since its size was taken; what was read so far is the
        // answer.
        if (done == 0) break;
        if (done < 0 && errno != EINTR) return {};
        if (done > 0) have += static_cast<std::size_t>(done);
    }
    bytes.resize(have);
    return bytes;
}

std::int64_t RpxDescriptor::Size() const {
    struct stat info;
    return fstat(descriptor_, &info) == 0 ? info.st_size : 0;
}

RpxDescriptor Rpx_OpenRegular(const std::string& path) {
    // Asked before, since opening a device may do something, and after, since it may have been exchanged.
    struct stat info;
    errno = 0;
    if (lstat(path.c_str(), &info) != 0 || !S_ISREG(info.st_mode)) return RpxDescriptor();
    // O_NOFOLLOW makes this fail if a link has taken the file's place since lstat, and O_NONBLOCK
    // keeps it from waiting for a writer if it is a pipe now.
    RpxDescriptor file(open(path.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC));
    return file && fstat(file.get(), &info) == 0 && S_ISREG(info.st_mode) ? std::move(file) : RpxDescriptor();
}

std::optional<std::string> Rpx_ReadStart(const std::string& path, std::size_t most) {
    const RpxDescriptor file = Rpx_OpenRegular(path);
    return file ? file.ReadAt(0, most) : std::nullopt;
}

int Rpx_OpenWaiting(RpxOperator& op, const std::string& path, int mode, int error) {
    // One more try after the holder has gone: he may have left between the two calls.
    for (bool held = true;;) {
        if (const int handle = File_Open(path, mode); handle >= 0) return handle;
        // The exchange comes first, so the second test sees the new state. Since held begins as
        // true, the first failure never raises; it takes two in a row that both find the file
        // free.
        if (!std::exchange(held, File_InUse(path)) && !held) Rpx_RaiseError(error, path);
        if (held) op.Pause(LockPause);
        op.CheckStop();
    }
}

std::string Rpx_ReadWaiting(RpxOperator& op, const std::string& path, int error) {
    const int handle = Rpx_OpenWaiting(op, path, FileReadExclusive, error);
    std::string text(static_cast<std::size_t>(std::max<std::int64_t>(File_Length(handle), 0)), '\0');
    // Fewer bytes than the length count as a failure. The handle is closed before the error is
    // raised, or it would stay open.
    const bool read = text.empty() || File_ReadBytes(handle, text.data(), text.size()) == std::ssize(text);
    File_Close(handle);
    if (!read) Rpx_RaiseError(error, path);
    return text;
}

std::int64_t Rpx_FileSize(const std::string& path) {
    // stat follows links, unlike the lstat in Rpx_OpenRegular: for a link this is the size of its
    // target.
    struct stat info;
    return stat(path.c_str(), &info) == 0 ? info.st_size : -1;
}

std::time_t Rpx_FileTime(const std::string& path) {
    struct stat info;
    return stat(path.c_str(), &info) == 0 ? info.st_mtime : 0;
}

bool Rpx_IsDirectory(const std::string& path) {
    std::error_code missing;
    return fs::is_directory(path, missing);
}

void Rpx_MakeDir(const std::string& path) {
    if (mkdir(path.c_str(), 0777) == 0) return;
    // Taken from errno at once, since the check of the folder may change it. Asking for the folder
    // only after mkdir has failed also covers one that somebody else has just made.
    const bool is_full = errno == ENOSPC || errno == EDQUOT;
    if (!Rpx_IsDirectory(path)) Rpx_RaiseError(is_full ? RPX_OUT_OF_SPACE : RPX_DIR_CREATE, path);
}

void Rpx_DeleteFile(const std::string& path) {
    if (unlink(path.c_str()) != 0 && errno != ENOENT) Rpx_RaiseSystemError(RPX_FILE_DELETE, path);
}

void Rpx_MoveFile(const std::string& target, const std::string& source) {
    struct stat info;
    // rename would silently replace a file that is there. lstat also finds a link that leads
    // nowhere.
    if (lstat(target.c_str(), &info) == 0) Rpx_RaiseError(RPX_FILE_RENAME, target);
    if (lstat(source.c_str(), &info) != 0) Rpx_RaiseError(RPX_FILE_RENAME, source);
    if (rename(source.c_str(), target.c_str()) == 0) return;
    if (errno != EXDEV) Rpx_RaiseSystemError(RPX_FILE_RENAME, source);
    // On another disk the source is deleted only after the copy is complete, since a failed copy
    // throws. A folder can't go this way: OpenSource accepts regular files alone.
    Rpx_CopyFileKeepTime(target, source);
    Rpx_DeleteFile(source);
}

void Rpx_CopyFileKeepTime(const std::string& target, const std::string& source) {
    // Opened before the target is touched, so a missing source leaves the target as it was.
    const RpxDescriptor from = OpenSource(source);
    Rpx_Guard(RPX_FILE_WRITE, target, [&] {
        SafeFile to(target);
        for (std::int64_t at = 0;; at += BlockSize) {
            const std::string block = ReadBlock(from, at, source);
            to.Write(block);
            // A size that is an exact multiple of BlockSize leads to one more, empty block, which
            // ends the loop.
            if (block.size() < BlockSize) break;
        }
        to.Commit();
    });
    // The times are set after Commit, when the target has its final content. If that fails, the
    // copy still counts.
    if (struct stat info; fstat(from.get(), &info) == 0) {
        const timespec times[] = {info.st_atim, info.st_mtim};
        utimensat(AT_FDCWD, target.c_str(), times, 0);
    }
}

bool Rpx_CompareFiles(const std::string& a, const std::string& b) {
    const RpxDescriptor first = OpenSource(a), second = OpenSource(b);
    const std::int64_t size = first.Size();
    // Different sizes settle it without reading, and two empty files are equal.
    if (size != second.Size()) return false;
    for (std::int64_t at = 0; at < size; at += BlockSize)
        if (ReadBlock(first, at, a) != ReadBlock(second, at, b)) return false;
    return true;
}

std::vector<std::string> Rpx_ListFolders(const std::string& folder) {
    std::vector<std::string> names = Entries(folder, fs::file_type::directory);
    std::erase_if(names, IsSystemEntry);
    return names;
}

std::vector<std::string> Rpx_ListFiles(const std::string& folder) {
    std::vector<std::string> paths, folders = {Rpx_WithSlash(folder)};
    // Goes level by level: the list of folders grows while it is walked. Therefore it uses an
    // index and a copy of the path, as push_back may move the elements.
    for (std::size_t i = 0; i < folders.size(); ++i) {
        const std::string at = folders[i];
        for (const std::string& name : Entries(at, fs::file_type::regular))
            if (!IsSystemEntry(name)) paths.push_back(at + name);
        for (const std::string& name : Rpx_ListFolders(at)) folders.push_back(at + name + "/");
    }
    return paths;
}

std::vector<std::string> Rpx_FilesIn(const std::string& folder) {
    std::vector<std::string> paths = Entries(folder, fs::file_type::regular);
    // The folder is put in front as it is, so it must end in a slash. Names with a leading dot
    // stay in, unlike in Rpx_ListFiles.
    for (std::string& name : paths) name.insert(0, folder);
    return paths;
}

std::vector<std::string> Rpx_FilesOfNumber(const std::string& folder, RpxNumber number) {
    const std::string start = folder + Rpx_NumberText(number) + ".";
    std::vector<std::string> paths = Rpx_FilesIn(folder);
    // Without the test of the number, 0 or less would give an empty number text, and all names
    // with a leading dot would match.
    std::erase_if(paths, [&](const std::string& path) { return number <= 0 || !path.starts_with(start); });
    return paths;
}

// Without a slash rfind gives npos, and npos + 1 is 0: the whole path is the name.
std::string Rpx_FileName(const std::string& path) { return path.substr(path.rfind('/') + 1); }

std::string Rpx_Extension(const std::string& path) {
    const std::string name = Rpx_FileName(path);
    const std::size_t dot = name.rfind('.');
    return dot == name.npos ? "" : Rpx_Lower(name.substr(dot + 1));
}

std::string Rpx_WithExtension(const std::string& path, const std::string& extension) {
    // Looks for whichever comes last, so a dot in a folder's name is no extension: "a.b/c" becomes
    // "a.b/c.txt", and "a/c.old" becomes "a/c.txt".
    const std::size_t dot = path.find_last_of("./");
    return (dot != path.npos && path[dot] == '.' ? path.substr(0, dot) : path) + "." + extension;
}

std::string Rpx_WithSlash(std::string folder) {
    if (!folder.empty() && !folder.ends_with('/')) folder += '/';
    return folder;
}

RpxScratchFiles::~RpxScratchFiles() {
    // Results are ignored: a file that was never made or has been moved away is no failure here.
    for (const std::string& path : paths_) unlink(path.c_str());
}
