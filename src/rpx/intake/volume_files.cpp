/*
 * Sorts the files of a volume into submissions, their duplicates and others. A first pass refuses
 * or notes what doesn't belong there, before any contents are compared; a second groups the
 * submissions by size, so that only files of equal length are compared.
 */
#include "rpx/intake/volume_files.h"

#include <algorithm>
#include <unordered_map>

#include "rpx/base/work_files.h"
#include "rpx/base/work_folders.h"

namespace {

constexpr std::size_t MostSubmissions = 250;

}  // namespace

RpxFileTable RpxLoad_ClassifyFiles(const std::vector<std::string>& paths, bool tolerate_others) {
    RpxFileTable table;
    for (const std::string& path : paths) {
        if (Rpx_IsInfoFile(path) || Rpx_IsSubmissionFile(path)) continue;
        if (Rpx_IsZipFile(path)) Rpx_RaiseError(RPX_FILE_ZIPPED, path);
        if (!tolerate_others) Rpx_RaiseError(RPX_FILE_NON_SUBMISSION, path);
        table.has_other_files = true;
    }
    std::unordered_map<std::int64_t, std::vector<std::size_t>> by_size;
    for (const std::string& path : paths) {
        if (!Rpx_IsSubmissionFile(path)) continue;
        // Holds indexes and not pointers, because the table's vector moves its elements when it
        // grows.
        std::vector<std::size_t>& alike = by_size[Rpx_FileSize(path)];
        const auto same = std::ranges::find_if(
            alike, [&](std::size_t i) { return Rpx_CompareFiles(table.submissions[i].path, path); });
        if (same != alike.end()) {
            table.submissions[*same].duplicates.push_back(path);
            continue;
        }
        // Duplicates have left the loop by now, so only different submissions count: the 251st
        // raises.
        if (table.submissions.size() == MostSubmissions) Rpx_RaiseError(RPX_DISK_TOO_MANY);
        alike.push_back(table.submissions.size());
        table.submissions.push_back({path, {}});
    }
    if (table.submissions.empty()) Rpx_RaiseError(RPX_DISK_EMPTY);
    return table;
}
