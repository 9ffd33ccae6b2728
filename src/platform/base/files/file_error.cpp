// The last failed file operation, and the error that stands for it.
#include <algorithm>
#include <cerrno>

#include "platform/base/errors/error.h"

namespace {

constexpr int Other = 31;

constexpr struct {
    int system, kept;
} from_system[] = {{0, 0},      {ENOENT, 2}, {ENOTDIR, 3}, {EMFILE, 4},   {ENFILE, 4},
                   {EACCES, 5}, {EPERM, 5},  {EROFS, 5},   {ENOSPC, 8},   {EDQUOT, 8},
                   {EFBIG, 8},  {EBUSY, 32}, {EAGAIN, 32}, {ETXTBSY, 32}, {EEXIST, 80}};

constexpr struct {
    int kept, error;
} to_error[] = {{2, ErrorFileMissing}, {3, ErrorFileMissing}, {4, ErrorTooManyFiles}, {5, ErrorNoPermission},
                {8, ErrorDiskFull},    {32, ErrorFileHeld},   {80, ErrorFileExists}};

// With a smaller alignment some layouts of a program that mold 1.10 links don't start: the part that is
// protected against writing then begins on a page that isn't there.
alignas(16) thread_local int last = 0;

}  // namespace

int DBErrorDosCode() { return last; }
void DBErrorDosClear() { last = 0; }

void DBErrorDosSet(int errno_value) {
    const auto* row = std::find_if(std::begin(from_system), std::end(from_system),
                                   [&](const auto& row) { return row.system == errno_value; });
    last = row == std::end(from_system) ? Other : row->kept;
}

void DBErrorDos(int retry) {
    const auto* row = std::find_if(std::begin(to_error), std::end(to_error),
                                   [](const auto& row) { return row.kept == last; });
    Error(row == std::end(to_error) ? ErrorFileFault : row->error, retry);
}
