/*
 * Appends lines with the local time to a log file, or to stderr if VINEKEEP_LOG is set.
 */
#include <cstdio>
#include <cstdlib>
#include <ctime>

#include "platform/base/settings/settings.h"
#include "platform/base/system.h"

namespace {

constexpr long MostBytes = 1 << 20;

std::FILE* OpenLog() {
    if (std::getenv("VINEKEEP_LOG")) return stderr;
    const std::string path = Config_Folder() + "vinekeep.log";
    std::FILE* file = std::fopen(path.c_str(), "ae");
    // The size is checked only on opening: a log above 1 MiB starts again empty.
    if (file && std::fseek(file, 0, SEEK_END) == 0 && std::ftell(file) > MostBytes) {
        file = std::freopen(path.c_str(), "we", file);
    }
    return file;
}

}  // namespace

void Log(std::string_view line) {
    // Opened once, with the first line; if that fails, all lines are dropped silently.
    static std::FILE* const file = OpenLog();
    if (!file) return;
    char time[32];
    const std::time_t now = std::time(nullptr);
    std::strftime(time, sizeof time, "%F %T", std::localtime(&now));
    std::fprintf(file, "%s %.*s\n", time, static_cast<int>(line.size()), line.data());
    std::fflush(file);
}
