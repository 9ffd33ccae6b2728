// No test pulls the plug: what it writes may stay in the system's memory, which spares hundreds of waits for
// the disk. Weak, so that a test which counts flushes can have its own.

#include <sys/mman.h>
#include <unistd.h>

extern "C" {
__attribute__((weak)) int fsync(int) { return 0; }
__attribute__((weak)) int fdatasync(int) { return 0; }
__attribute__((weak)) int msync(void*, std::size_t, int) { return 0; }
}
