#include "platform/base/resources/resource_file.h"

#include <cstdlib>

#include "platform/base/files/files.h"

const std::string& Resource_Folder() {
    static const std::string& folder = *new std::string([]() -> std::string {
        if (const char* given = std::getenv("VINEKEEP_RESOURCES"); given && *given)
            return std::string(given) + "/";
        const std::string beside = File_ModulePath() + "resources/";
        return File_Exists(beside + "texts") ? beside : VINEKEEP_SOURCE_DIR "/resources/";
    }());
    return folder;
}

std::optional<std::string> Resource_ReadFile(std::string_view path) {
    return File_ReadAll(Resource_Folder() + std::string(path));
}
