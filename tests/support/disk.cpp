// Stands in for the system's calls in every test program. Weak, so that a test which counts or stops them can
// have its own.

#include <sys/mman.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>

#include "support/failing_reads.h"

extern "C" {
// No test pulls the plug: what it writes may stay in the system's memory, which spares hundreds of waits for
// the disk.
__attribute__((weak)) int fsync(int) { return 0; }
__attribute__((weak)) int fdatasync(int) { return 0; }
__attribute__((weak)) int msync(void*, std::size_t, int) { return 0; }

__attribute__((weak)) ssize_t pread(int file, void* bytes, std::size_t count, off_t offset) {
    if (FailingReads::left > 1)
        --FailingReads::left;
    else if (FailingReads::left == 1)
        return errno = EIO, -1;
    return syscall(SYS_pread64, file, bytes, count, offset);
}
}
