/*
 * Looks for the resources folder and reads files from it by relative path. The place is settled at
 * the first call and kept, so a later change of the environment has no effect.
 */
#include "platform/base/resources/resource_file.h"

#include <cstdlib>
#include <filesystem>
#include <iostream>

#include "platform/base/files/files.h"

const std::string& Resource_Folder() {
    static const std::string& folder = *new std::string([]() -> std::string {
        if (const char* given = std::getenv("VINEKEEP_RESOURCES"); given && *given)
            return std::string(given) + "/";
        const std::filesystem::path program = File_ModulePath();
        // Resolves any ".." in the text of the path alone, without looking at the disk.
        const std::string installed = (program / VINEKEEP_SHARE "/vinekeep/").lexically_normal();
        const std::string folders[] = {program / "resources/", installed, VINEKEEP_SOURCE_DIR "/resources/"};
        // The first folder that holds "texts" wins, so the order is the precedence.
        for (const std::string& folder : folders)
            if (File_Exists(folder + "texts")) return folder;
        // With none found, this is the path that Resource_TellMissing names.
        return installed;
    }());
    return folder;
}

std::optional<std::string> Resource_ReadFile(std::string_view path) {
    return File_ReadAll(Resource_Folder() + std::string(path));
}

std::string Resource_TellMissing() {
    const std::string text =
        "Vinekeep can't start, because the folder with its texts and pictures is missing or incomplete: " +
        Resource_Folder() + "\n\nPlease install the program again.";
    std::cerr << text << '\n';
    return text;
}
