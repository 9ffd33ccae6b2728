#include "platform/base/files/quiet_copy.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <chrono>
#include <ctime>
#include <vector>

#include "platform/base/files/files.h"

namespace {

// A disk's clock may count in steps of two seconds: only behind them a change shows for certain.
constexpr std::time_t quiet_seconds = 3;

struct Descriptor {
    explicit Descriptor(int number) : number(number) {}
    ~Descriptor() {
        if (number >= 0) close(number);
    }
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;
    const int number;
};

// What every write to a file changes.
struct Stamp {
    explicit Stamp(int file) {
        struct stat info {};
        fstat(file, &info);
        size = info.st_size;
        seconds = info.st_mtim.tv_sec;
        nanoseconds = info.st_mtim.tv_nsec;
    }
    bool operator==(const Stamp&) const = default;

    off_t size;
    std::time_t seconds;
    long nanoseconds;
};

enum class Outcome { Done, Changed, Failed };

Outcome CopyOnce(int from, int to, const std::stop_token& stop) {
    const Stamp before(from);
    if (ftruncate(to, 0) != 0 || lseek(to, 0, SEEK_SET) != 0) return Outcome::Failed;
    std::vector<char> piece(1 << 20);
    for (off_t at = 0; at < before.size;) {
        if (stop.stop_requested() || Stamp(from) != before) return Outcome::Changed;
        const ssize_t count = pread(from, piece.data(), piece.size(), at);
        if (count <= 0 || write(to, piece.data(), static_cast<std::size_t>(count)) != count)
            return Outcome::Failed;
        at += count;
    }
    if (Stamp(from) != before) return Outcome::Changed;
    return fsync(to) == 0 ? Outcome::Done : Outcome::Failed;
}

Outcome CopyWhenQuiet(const std::string& file, const std::string& copy, const std::stop_token& stop) {
    constexpr std::chrono::milliseconds pause{100};
    // Not File_Open: the file is held, and the copy must not hold up whoever has it.
    const Descriptor from(open(file.c_str(), O_RDONLY | O_CLOEXEC));
    const Descriptor to(open(copy.c_str(), O_WRONLY | O_CLOEXEC));
    if (from.number < 0 || to.number < 0) return Outcome::Failed;
    flock(to.number, LOCK_EX | LOCK_NB);  // else a program that starts now takes it for a leftover
    Outcome outcome = Outcome::Changed;
    while (outcome == Outcome::Changed && !stop.stop_requested()) {
        if (std::time(nullptr) - Stamp(from.number).seconds < quiet_seconds)
            std::this_thread::sleep_for(pause);
        else
            outcome = CopyOnce(from.number, to.number, stop);
    }
    return outcome;
}

}  // namespace

QuietCopy::QuietCopy(FilePlace file, std::string copy, std::function<void(const std::string& copy)> finish)
    : file_(std::move(file)),
      copy_(std::move(copy)),
      finish_(std::move(finish)),
      thread_([this](const std::stop_token& stop) { Run(stop); }) {}

void QuietCopy::Run(const std::stop_token& stop) {
    if (CopyWhenQuiet(file_.Link(), copy_, stop) == Outcome::Done) finish_(copy_);
    unlink(copy_.c_str());  // what was finished has gone to its place
    running_ = false;
}
