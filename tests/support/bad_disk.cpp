// Preloaded into the program, it makes the disk fail, or something else happen, in the middle of a write.
// A test writes into the file that BAD_DISK names: "write 3 kill -9 $PPID" runs the command before the third
// write from then on to a family file or its backup; "read 2" lets the next two reads of one fail; "slow 100"
// makes whoever copies one wait 100 ms for each piece; "full 1 /home/anna" gives family files below that
// folder no more room; "name 2.CMV kill -9 $PPID" runs the command before a file or folder gets a name that
// ends so.

#include <dlfcn.h>
#include <sys/types.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

namespace {

int writes = 0, reads = 0, delay = 0;
std::string command, full, name;

enum class Copies { Count, DontCount };  // the nameless ones that the program keeps of open files

std::string PathOf(int file) {
    std::error_code error;
    return std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file), error).string();
}

bool IsFamilyFile(int file, Copies copies) {
    const std::string path = PathOf(file);
    if (copies == Copies::DontCount && path.ends_with(" (deleted)")) return false;
    return path.find(".vk") != path.npos || path.find(".fbk") != path.npos;
}

void TakeOrders() {
    const char* orders = std::getenv("BAD_DISK");
    if (!orders || access(orders, F_OK) != 0) return;
    std::string what;
    int count = 0;
    std::ifstream file(orders);
    file >> what;
    if (what == "name")
        file >> name;
    else if (file >> count; what == "full")
        file >> full;
    else
        (what == "write" ? writes : what == "read" ? reads : delay) = count;
    if (what == "write" || what == "name") std::getline(file, command);
    unlink(orders);
}

template <class Call>
Call Next(const char* name) {
    return reinterpret_cast<Call>(dlsym(RTLD_NEXT, name));
}

}  // namespace

extern "C" ssize_t pwrite(int file, const void* bytes, std::size_t count, off_t offset) {
    static const auto next = Next<ssize_t (*)(int, const void*, std::size_t, off_t)>("pwrite");
    TakeOrders();
    if (writes && IsFamilyFile(file, Copies::DontCount) && --writes == 0 && std::system(command.c_str()) != 0)
        writes = 0;
    if (!full.empty() && IsFamilyFile(file, Copies::DontCount) && PathOf(file).starts_with(full)) {
        errno = ENOSPC;
        return -1;
    }
    return next(file, bytes, count, offset);
}
extern "C" ssize_t pwrite64(int file, const void* bytes, std::size_t count, off_t offset) {
    return pwrite(file, bytes, count, offset);
}

extern "C" int rename(const char* from, const char* to) noexcept {
    static const auto next = Next<int (*)(const char*, const char*)>("rename");
    TakeOrders();
    if (!name.empty() && std::string_view(to).ends_with(name) && std::system(command.c_str()) != 0)
        name.clear();
    return next(from, to);
}

extern "C" ssize_t read(int file, void* bytes, std::size_t count) {
    static const auto next = Next<ssize_t (*)(int, void*, std::size_t)>("read");
    if (delay && IsFamilyFile(file, Copies::DontCount)) usleep(delay * 1000);
    return next(file, bytes, count);
}

extern "C" ssize_t pread(int file, void* bytes, std::size_t count, off_t offset) {
    static const auto next = Next<ssize_t (*)(int, void*, std::size_t, off_t)>("pread");
    constexpr std::size_t sector = 512;  // less is only a look whether the file is still ours
    TakeOrders();
    if (!reads || count < sector || !IsFamilyFile(file, Copies::Count))
        return next(file, bytes, count, offset);
    --reads;
    errno = EIO;
    return -1;
}
extern "C" ssize_t pread64(int file, void* bytes, std::size_t count, off_t offset) {
    return pread(file, bytes, count, offset);
}
