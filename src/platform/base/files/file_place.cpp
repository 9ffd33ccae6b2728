/*
 * Holds an open descriptor on the file itself, so that it can be recognized after its name
 * changes. Is() compares a path with that file, and Path() asks the system for the present name
 * through Link(). Without a descriptor Is() says true, and the others give empty or false.
 */
#include "platform/base/files/file_place.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>

#include "platform/base/files/files.h"

FilePlace::FilePlace(const std::string& path) {
    const int file = open(path.c_str(), O_PATH | O_CLOEXEC);
    if (file < 0) return;
    // Copies share one descriptor; the last of them closes it.
    file_ = std::shared_ptr<const int>(new int(file), [](const int* descriptor) {
        close(*descriptor);
        delete descriptor;
    });
}

bool FilePlace::Is(const std::string& path) const {
    struct stat own, there;
    if (!file_ || fstat(*file_, &own) != 0) return true;
    // Only a path that surely leads nowhere is a no. Other failures leave the question open and
    // count as yes.
    if (stat(path.c_str(), &there) != 0) return errno != ENOENT && errno != ENOTDIR;
    if (own.st_dev == there.st_dev && own.st_ino == there.st_ino) return true;
    // Some network folders number their files anew from time to time. A copy has another name than the file.
    return own.st_size == there.st_size && own.st_mtim.tv_sec == there.st_mtim.tv_sec &&
           own.st_mtim.tv_nsec == there.st_mtim.tv_nsec && Path().empty();
}

std::string FilePlace::Path() const {
    std::error_code error;
    const std::string path = std::filesystem::read_symlink(Link(), error).string();
    // For a deleted file the link's text is no usable path, so it must lead back to the same file.
    return !error && File_Same(Link(), path) ? path : std::string();
}

bool FilePlace::IsDeleted() const {
    struct stat own;
    return file_ && fstat(*file_, &own) == 0 && own.st_nlink == 0;
}

std::string FilePlace::Link() const { return file_ ? "/proc/self/fd/" + std::to_string(*file_) : ""; }
