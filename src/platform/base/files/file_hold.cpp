#include "platform/base/files/file_hold.h"

#include <sys/file.h>
#include <sys/stat.h>

#include <cerrno>
#include <map>
#include <mutex>

namespace {

std::mutex table_lock;

// Number of openers that share the file, kExclusive for a single one.
constexpr int kExclusive = -1;
std::map<std::pair<std::uint64_t, std::uint64_t>, int>& Table() {
    // Outlives static owners.
    static auto* table = new std::map<std::pair<std::uint64_t, std::uint64_t>, int>;
    return *table;
}

}  // namespace

bool FileHold::Take(int descriptor, bool exclusive) {
    struct stat info;
    if (fstat(descriptor, &info) != 0) return false;
    std::lock_guard guard(table_lock);
    std::pair<std::uint64_t, std::uint64_t> file(info.st_dev, info.st_ino);
    auto found = Table().find(file);
    if (found != Table().end() && (exclusive || found->second == kExclusive)) return false;
    // Some network folders know no locks, or none on files opened for reading: then the table must do.
    if (flock(descriptor, (exclusive ? LOCK_EX : LOCK_SH) | LOCK_NB) != 0 && errno == EWOULDBLOCK)
        return false;
    if (exclusive)
        Table()[file] = kExclusive;
    else
        ++Table()[file];
    file_ = file;
    return true;
}

void FileHold::Release() {
    if (file_ == std::pair<std::uint64_t, std::uint64_t>()) return;
    std::lock_guard guard(table_lock);
    auto found = Table().find(file_);
    if (found != Table().end() && --found->second <= 0) Table().erase(found);
    file_ = {};
}
