// File kinds for the desktop: a description of each kind, and an entry that names this program for them.
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <thread>

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "texts/labels.h"

namespace {

std::string Escaped(std::string_view text) {
    std::string xml;
    for (char c : text) {
        if (c == '&')
            xml += "&amp;";
        else if (c == '<')
            xml += "&lt;";
        else
            xml += c;
    }
    return xml;
}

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

// True when the file was written: it was missing or said something else.
bool Update(const std::string& path, const std::string& text) {
    if (File_ReadAll(path) == text) return false;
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

bool Desktop_SetFileKinds(const std::vector<DesktopFileKind>& kinds) {
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    if (!(data && *data == '/') && !(home && *home)) return false;
    const std::string folder = data && *data == '/' ? data : std::string(home) + "/.local/share";
    std::error_code failed;
    const std::string program = std::filesystem::read_symlink("/proc/self/exe", failed);
    if (failed) return false;

    std::string types =
        "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
        "<mime-info xmlns=\"http://www.freedesktop.org/standards/shared-mime-info\">\n";
    std::string entry = "[Desktop Entry]\nType=Application\nName=" + ToUtf8(Vkw_GetAppName()) +
                        "\nIcon=" + IconPath() + "\nCategories=Office;\nKeywords=genealogy;family;tree;\n" +
                        "StartupWMClass=vinekeep\nExec=" + Quoted(program) + " %f\nMimeType=";
    for (const DesktopFileKind& kind : kinds) {
        const std::string type = kind.type.empty() ? "application/x-vinekeep-" + kind.extension : kind.type;
        entry += type + ';';
        if (!kind.type.empty()) continue;
        types += "  <mime-type type=\"" + type + "\"><comment>" + Escaped(kind.name) +
                 "</comment><glob pattern=\"*." + kind.extension + "\"/></mime-type>\n";
    }
    const bool new_types = Update(folder + "/mime/packages/vinekeep.xml", types + "</mime-info>\n");
    const bool new_entry = Update(folder + "/applications/vinekeep.desktop", entry + '\n');
    if (new_types || new_entry) {
        std::thread([folder] {  // takes a second on a desktop with many programs
            Run("update-mime-database", folder + "/mime");
            Run("update-desktop-database", folder + "/applications");
        })
            .detach();
    }
    return true;
}
