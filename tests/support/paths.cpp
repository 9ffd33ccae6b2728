#include "support/paths.h"

#include <cstdlib>
#include <filesystem>
#include <string>

namespace {

// Tests run side by side, and some change settings: each program has its own.
struct OwnSettings {
    std::string folder = (std::filesystem::temp_directory_path() / "vinekeep-test-XXXXXX").string();
    OwnSettings() {
        if (mkdtemp(folder.data())) setenv("XDG_CONFIG_HOME", folder.c_str(), 1);
    }
    ~OwnSettings() {
        std::error_code ignored;
        std::filesystem::remove_all(folder, ignored);
    }
} own_settings;

// The scripted user compares what he sees with the texts there (tools/README.md, "Looks").
const int looks_are_found = setenv("TESTS", VINEKEEP_SOURCE_DIR "/tests", 1);

}  // namespace

const std::string& SourceFolder() {
    static const std::string folder = VINEKEEP_SOURCE_DIR;
    return folder;
}
