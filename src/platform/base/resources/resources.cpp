/*
 * Finds the folder of the program's resources and loads numbered data from it as bytes.
 */
#include <cstdlib>

#include "platform/base/files/files.h"
#include "platform/base/resources/data_table.h"
#include "platform/base/resources/texts.h"

const std::string& Resource_Folder() {
    // Chosen at the first call and kept: a later change of the environment has no effect.
    static const std::string& folder = *new std::string([]() -> std::string {
        if (const char* given = std::getenv("VINEKEEP_RESOURCES"); given && *given)
            return std::string(given) + "/";
        const std::string beside = File_ModulePath() + "resources/";
        return File_Exists(beside + "texts") ? beside : VINEKEEP_SOURCE_DIR "/resources/";
    }());
    return folder;
}

// A table wins over a text of the same number; with neither, the result is empty.
std::vector<std::uint8_t> Resource_Load(int number) {
    const std::string path = Resource_Folder() + "data/" + std::to_string(number);
    if (const auto table = File_ReadAll(path + ".table")) return DataTable_Compile(*table);
    const std::string text = File_ReadAll(path + ".txt").value_or("");
    return {text.begin(), text.end()};
}
