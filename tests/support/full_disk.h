#pragma once
// While it lives, no file of this program can grow beyond the size.

#include <sys/resource.h>

#include <csignal>
#include <cstdint>

class FullDisk {
  public:
    explicit FullDisk(std::uint64_t size) {
        getrlimit(RLIMIT_FSIZE, &usual_);
        const rlimit full = {size, usual_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    }
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &usual_);
        std::signal(SIGXFSZ, handler_);
    }
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;

  private:
    void (*handler_)(int) = std::signal(SIGXFSZ, SIG_IGN);
    rlimit usual_;
};
