#pragma once
// For a file that is about to take another's place: one that others couldn't read stays so.

#include <filesystem>
#include <string>

// Nothing happens when there is no old file.
inline void File_KeepPermissions(const std::string& old_file, const std::string& new_file) {
    std::error_code none;
    const std::filesystem::file_status old = std::filesystem::status(old_file, none);
    if (!none) std::filesystem::permissions(new_file, old.permissions(), none);
}
