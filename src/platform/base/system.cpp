/*
 * Holds the number of the running edition and measures memory in kilobytes, afresh at each call.
 * Vkw_VersionMap only looks a name up; the edition changes when Vkw_RegisterVersion is called, and
 * until then it is 0, the main one.
 */
#include "platform/base/system.h"

#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <string>

namespace {

int edition = 0;

// Names that an edition has in the settings. Any other is the main edition.
constexpr struct {
    std::string_view name;
    int edition;
} editions[] = {{"CD", EditionDisc},         {"VIEWER", EditionViewer},     {"VIEWER2", EditionSmallViewer},
                {"ARCHIVE", EditionArchive}, {"VINESLEUTH", EditionSleuth}, {"BATCH", EditionBatch}};

}  // namespace

int Vkw_Edition() { return edition; }
void Vkw_RegisterVersion(int number) { edition = number; }

int Vkw_VersionMap(std::string_view name) {
    // The comparison is exact, so names must come in capitals.
    const auto* found = std::find_if(std::begin(editions), std::end(editions),
                                     [&](const auto& row) { return row.name == name; });
    return found == std::end(editions) ? 0 : found->edition;
}

long SysInfo_MemoryKb() { return sysconf(_SC_PHYS_PAGES) * (sysconf(_SC_PAGESIZE) / 1024); }

long SysInfo_FreeMemoryKb() {
    std::ifstream memory("/proc/meminfo");
    // Goes word by word; the number is read only right after its label.
    for (std::string word; memory >> word;)
        if (long kb = 0; word == "MemAvailable:" && memory >> kb) return kb;
    return 0;
}

long SysInfo_FreeAddressSpaceKb() {
    rlimit limit{};
    getrlimit(RLIMIT_AS, &limit);
    constexpr rlim_t all = rlim_t{1} << 47;  // what the processor gives a program
    long used_pages = 0;
    std::ifstream("/proc/self/statm") >> used_pages;
    // No limit is the largest rlim_t, so the minimum brings it down to 137438953472 KB.
    const long room = static_cast<long>(std::min(limit.rlim_cur, all) / 1024);
    // A limit lowered below what is already in use would give a negative number.
    return std::max(0L, room - used_pages * (sysconf(_SC_PAGESIZE) / 1024));
}
