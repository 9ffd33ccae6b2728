#pragma once
// Who may read a file that takes another's place, or holds a copy of it.

#include <filesystem>
#include <string>

// For a file that is about to take the old one's place. Nothing happens when there is no old file.
inline void File_KeepPermissions(const std::string& old_file, const std::string& new_file) {
    std::error_code none;
    const std::filesystem::file_status old = std::filesystem::status(old_file, none);
    if (!none) std::filesystem::permissions(new_file, old.permissions(), none);
}

// Whoever can't reach the original can't reach its copy either.
inline void File_ProtectCopy(const std::string& original, const std::string& copy) {
    using std::filesystem::perms;
    std::error_code none;
    const perms allowed = std::filesystem::status(original, none).permissions();
    if (none) return;
    std::filesystem::permissions(copy, (perms::group_all | perms::others_all) & ~allowed,
                                 std::filesystem::perm_options::remove, none);
}
