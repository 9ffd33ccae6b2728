#include "support/paths.h"

#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

namespace {

// Before anything else, the program starts anew in the world of the tests, unless it is there already.
[[gnu::constructor(101)]] void EnterWorld(int, char** arguments, char**) {
    if (std::getenv("VINEKEEP_WORLD")) return;
    std::string world = VINEKEEP_SOURCE_DIR "/tools/world";
    std::vector<char*> command = {world.data()};
    for (; *arguments; ++arguments) command.push_back(*arguments);
    command.push_back(nullptr);
    execv(world.c_str(), command.data());
    std::perror(world.c_str());
    _exit(127);
}

// Tests run side by side, and some change settings: each program has a home of its own.
struct OwnHome {
    std::string folder = (std::filesystem::temp_directory_path() / "vinekeep-test-XXXXXX").string();
    OwnHome() {
        if (mkdtemp(folder.data())) setenv("HOME", folder.c_str(), 1);
    }
    ~OwnHome() {
        std::error_code ignored;
        std::filesystem::remove_all(folder, ignored);
    }
} own_home;

// The scripted user compares what he sees with the texts there (tools/README.md, "Looks").
const int looks_are_found = setenv("TESTS", VINEKEEP_SOURCE_DIR "/tests", 1);

}  // namespace

const std::string& SourceFolder() {
    static const std::string folder = VINEKEEP_SOURCE_DIR;
    return folder;
}
