/*
 * Finds the resources folder once, on first use, and loads numbered binary files from it.
 */
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "platform/base/texts.h"

const std::string& Resource_Folder() {
    // Never destroyed, so the reference stays valid even while other static objects are torn down.
    // A variable that is set but empty counts as not given.
    static const std::string& folder = *new std::string([]() -> std::string {
        if (const char* given = std::getenv("VINEKEEP_RESOURCES"); given && *given) return std::string(given) + "/";
        std::error_code none;
        const auto beside = std::filesystem::read_symlink("/proc/self/exe", none).parent_path() / "resources";
        if (std::filesystem::exists(beside / "texts", none)) return beside.string() + "/";
        return VINEKEEP_SOURCE_DIR "/resources/";
    }());
    return folder;
}

std::vector<std::uint8_t> Resource_Load(int number) {
    // A file that can't be opened gives an empty vector.
    std::ifstream file(Resource_Folder() + "data/" + std::to_string(number) + ".bin", std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}
