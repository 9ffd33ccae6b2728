#include "platform/base/system.h"

#include <sys/resource.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <string>

#include "platform/base/settings.h"

namespace {

int edition = 0;
void (*telemetry_sink)(std::string_view, std::string_view, std::string_view) = nullptr;

}  // namespace

int Vkw_Edition() { return edition; }
void Vkw_RegisterVersion(int number) { edition = number; }

long SysInfo_MemoryKb() { return sysconf(_SC_PHYS_PAGES) * (sysconf(_SC_PAGESIZE) / 1024); }

long SysInfo_FreeAddressSpaceKb() {
    rlimit limit{};
    if (getrlimit(RLIMIT_AS, &limit) == 0 && limit.rlim_cur != RLIM_INFINITY) {
        return static_cast<long>(limit.rlim_cur / 1024);
    }
    return 1L << 37;  // 47 bits of addresses
}

void Log(std::string_view line) {
    static const bool to_screen = std::getenv("VINEKEEP_LOG") != nullptr;
    if (to_screen) std::fprintf(stderr, "%.*s\n", static_cast<int>(line.size()), line.data());
}

void Telemetry(std::string_view category, std::string_view name, std::string_view value) {
    if (telemetry_sink) telemetry_sink(category, name, value);
}
void Telemetry_SetSink(void (*sink)(std::string_view, std::string_view, std::string_view)) {
    telemetry_sink = sink;
}

namespace {

// Names that people and scripts write for an edition.
constexpr struct {
    std::string_view name;
    int edition;
} editions[] = {{"CD", 1}, {"VIEWER", 2}, {"ARCHIVE", 4}, {"VINESLEUTH", 11}, {"BATCH", 4097}};

}  // namespace

int Vkw_VersionMap(std::string_view name) {
    for (const auto& row : editions) {
        if (row.name == name) return row.edition;
    }
    return 0;
}
