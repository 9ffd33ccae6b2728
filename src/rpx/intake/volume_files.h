#pragma once
// Which files of a volume are submissions.

#include <string>
#include <vector>

struct RpxVolumeFile {
    std::string path;
    std::vector<std::string> duplicates;  // later files with the same bytes
};

struct RpxFileTable {
    std::vector<RpxVolumeFile> submissions;
    bool has_other_files = false;  // beside the information file
};

// Raises FILE_ZIPPED, FILE_NON_SUBMISSION unless other files are tolerated, DISK_EMPTY and DISK_TOO_MANY.
RpxFileTable RpxLoad_ClassifyFiles(const std::vector<std::string>& paths, bool tolerate_others);
