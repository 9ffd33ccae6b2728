// The program's entry in the desktop's menu, and the kinds of files that it opens.
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <sstream>
#include <thread>

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "texts/labels.h"

namespace {

constexpr char kEntry[] = "applications/vinekeep.desktop", kTypes[] = "mime/packages/vinekeep.xml";

// A path in a command line of a desktop entry: quoted, and escaped once for the quotes and once for the file.
std::string Quoted(std::string_view path) {
    std::string word = "\"";
    for (char c : path) {
        if (c == '"' || c == '`' || c == '$') word += "\\\\";
        if (c == '\\') word += "\\\\\\";
        if (c == '%') word += '%';
        word += c;
    }
    return word + '"';
}

std::string IconPath() {
    std::error_code failed;
    return std::filesystem::absolute(Resource_Folder(), failed).lexically_normal().string() + "bitmaps/" +
           Label(Vkw_Edition() == EditionSleuth ? Name::SleuthIcon : Name::ProgramIcon) + ".svg";
}

void SetLine(std::string& entry, std::string_view key, const std::string& value) {
    const std::size_t line = entry.find("\n" + std::string(key) + "="), start = line + key.size() + 2;
    if (line != entry.npos) entry.replace(start, entry.find('\n', start) - start, value);
}

// Desktops find the entry that was installed with this program, and it isn't the user's own.
bool IsInstalled(const std::string& own) {
    const std::string installed = Resource_Folder() + "../" + kEntry;
    const char* given = std::getenv("XDG_DATA_DIRS");
    std::istringstream folders(given && *given ? given : "/usr/local/share:/usr/share");
    for (std::string folder; std::getline(folders, folder, ':');)
        if (File_Same(folder + '/' + kEntry, installed)) return !File_Same(own, installed);
    return false;
}

// True when the file was changed. Without a text it goes.
bool Update(const std::string& path, const std::string& text) {
    if (File_ReadAll(path).value_or("") == text) return false;
    if (text.empty()) return File_Delete(path);
    std::error_code failed;
    std::filesystem::create_directories(File_Split(path).folder, failed);
    return Error_Try([&] {
        SafeFile file(path);
        file.Write(text);
        file.Commit();
    });
}

void Run(const char* program, std::string argument) {
    char* const arguments[] = {const_cast<char*>(program), argument.data(), nullptr};
    pid_t child = 0;
    if (posix_spawnp(&child, program, nullptr, nullptr, arguments, environ) == 0) waitpid(child, nullptr, 0);
}

}  // namespace

void AppReg_Setup() {
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    if (!(data && *data == '/') && !(home && *home)) return;
    const std::string folder = (data && *data == '/' ? data : std::string(home) + "/.local/share") + "/";
    std::error_code failed;
    const std::string program = std::filesystem::read_symlink("/proc/self/exe", failed);
    if (failed) return;

    std::string entry, types;
    // An entry of the user's own would take the place of the one that was installed.
    if (const bool sleuth = Vkw_Edition() == EditionSleuth; sleuth || !IsInstalled(folder + kEntry)) {
        const std::string name = sleuth ? "desktop/vinesleuth" : "desktop/vinekeep";
        entry = Resource_ReadFile(name + ".desktop").value_or("");
        SetLine(entry, "Exec", Quoted(program) + " %f");
        SetLine(entry, "Icon", IconPath());
        types = Resource_ReadFile(name + ".xml").value_or("");
    }
    const bool new_types = Update(folder + kTypes, types), new_entry = Update(folder + kEntry, entry);
    if (new_types || new_entry) {
        std::thread([folder] {  // takes a second on a desktop with many programs
            Run("update-mime-database", folder + "mime");
            Run("update-desktop-database", folder + "applications");
        })
            .detach();
    }
}
