/*
 * Finds the mounted volumes, gives letters to the removable and optical ones, and reads or sets
 * their labels. Mounts() reads the system's list anew at each call; LetteredMounts() drops the
 * fixed volumes and appends new folders to Letters(), where position 0 is A. Functions that take a
 * letter get there through Drive_Folder() or MountOf(), so a volume that has just come is known.
 * All paths into the system start at SystemFolder().
 */
#include <fcntl.h>
#include <linux/fs.h>
#include <sys/ioctl.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <optional>
#include <sstream>

#include "platform/base/files/files.h"

namespace {

constexpr std::size_t kLongestLabel = 11;

std::string& SystemFolder() {
    static std::string folder = "/";
    return folder;
}

// Folders of the volumes that have letters, in the order of the letters.
std::vector<std::string>& Letters() {
    // Grows at the end only, since a folder's position is its letter. Taking one out would shift
    // the letters behind it.
    static std::vector<std::string> folders;
    return folders;
}

struct Mount {
    std::string folder;  // with a slash
    DriveType type = DriveFixed;
    std::string source = {};  // such as /dev/sdb1
};

// The system writes blanks and other awkward characters as numbers: \040 in folders, \x20 in labels.
std::string Unescaped(const std::string& text) {
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        int code = text[i];
        // Three characters after the backslash belong to the number: "\040" is octal 40, a blank,
        // and "\x20" is the same in hex, where the x is skipped. A backslash too near the end is
        // copied as it is.
        if (text[i] == '\\' && i + 3 < text.size()) {
            const bool hex = text[i + 1] == 'x';
            std::from_chars(text.data() + i + 1 + hex, text.data() + i + 4, code, hex ? 16 : 8);
            i += 3;
        }
        result += static_cast<char>(code);
    }
    return result;
}

DriveType TypeOf(const std::string& device, const std::string& file_system) {
    if (file_system == "iso9660" || file_system == "udf") return DriveCdRom;
    // The device is a pair of numbers such as 8:17, and the entry of that name is a link. The
    // system follows it before it goes up by "..", so that leads to the disk's folder.
    std::string folder = SystemFolder() + "sys/dev/block/" + device;
    // A partition has no such file; its disk, one folder up, has.
    auto removable = File_ReadAll(folder + "/removable", 8);
    if (!removable) removable = File_ReadAll(folder + "/../removable", 8);
    return removable && removable->starts_with('1') ? DriveRemovable : DriveFixed;
}

std::vector<Mount> Mounts() {
    std::vector<Mount> mounts;
    std::istringstream lines(File_ReadAll(SystemFolder() + "proc/self/mountinfo").value_or(""));
    for (std::string line; std::getline(lines, line);) {
        std::istringstream fields(line);
        std::string id, parent, device, root, folder, field, file_system, source;
        fields >> id >> parent >> device >> root >> folder;
        // The number of optional fields differs from line to line; a lone "-" ends them, and the
        // file system and source come next.
        while (fields >> field && field != "-") {
        }
        if (!(fields >> file_system >> source)) continue;
        folder = Unescaped(folder);
        // With the slash a prefix compares whole folder names: /media/a/ is not the start of
        // /media/ab/.
        if (!folder.ends_with('/')) folder += '/';
        mounts.push_back({folder, TypeOf(device, file_system), source});
    }
    return mounts;
}

// Gives letters to volumes that came since the last question.
std::vector<Mount> LetteredMounts() {
    std::vector<Mount> mounts = Mounts();
    std::erase_if(mounts, [](const Mount& mount) { return mount.type == DriveFixed; });
    // A folder that is in the list already keeps its letter, also when its volume was away
    // meanwhile. With 26 letters given, further volumes get none.
    for (const Mount& mount : mounts)
        if (std::ranges::find(Letters(), mount.folder) == Letters().end() && Letters().size() < 26)
            Letters().push_back(mount.folder);
    return mounts;
}

// A letter outlives its volume, so its folder must also be among the present mounts. The empty
// folder of an unknown letter equals none of them, as theirs end with a slash.
std::optional<Mount> MountOf(char letter) {
    const std::string folder = Drive_Folder(letter);
    for (const Mount& mount : LetteredMounts())
        if (mount.folder == folder) return mount;
    return std::nullopt;
}

}  // namespace

std::uint64_t File_FreeSpace(const std::string& path) {
    std::string folder = File_Split(path).folder;
    struct statvfs info;
    if (statvfs(folder.empty() ? "." : folder.c_str(), &info) != 0) return 0;
    // Counts the blocks that ordinary users may still fill, not those kept back for the
    // administrator. 1000 blocks of 4096 bytes give 4096000.
    return std::uint64_t{info.f_bavail} * info.f_frsize;
}

bool File_IsInRemovableMedia(const std::string& path) {
    std::string folder = File_Split(path).folder;
    char* real = realpath(folder.empty() ? "." : folder.c_str(), nullptr);
    if (!real) return false;
    folder = std::string(real) + "/";
    free(real);
    // Starts as a fixed drive with an empty folder, so any mount that fits replaces it. For
    // /media/usb/a.txt both / and /media/usb/ fit, and the longer one wins.
    Mount nearest;
    for (const Mount& mount : Mounts())  // of two in one place the later one is seen
        if (folder.starts_with(mount.folder) && mount.folder.size() >= nearest.folder.size()) nearest = mount;
    return nearest.type != DriveFixed;
}

DriveType Drive_GetType(char letter) {
    const std::optional<Mount> mount = MountOf(letter);
    return mount ? mount->type : DriveNone;
}

int Drive_NumInSystem() {
    LetteredMounts();
    return static_cast<int>(Letters().size());
}

bool Drive_SystemHasCDROM() {
    auto drives = File_ReadAll(SystemFolder() + "proc/sys/dev/cdrom/info");
    return drives && drives->find("sr") != std::string::npos;
}

std::string Drive_Folder(char letter) {
    LetteredMounts();
    // The bit 0x20 makes a capital small: 'B' becomes 'b' and gives 1. A character before 'a'
    // wraps to a huge number and fails the range check below.
    std::size_t number = static_cast<std::size_t>((letter | 0x20) - 'a');
    return number < Letters().size() ? Letters()[number] : "";
}

// The system keeps a link to each device under its label; asking the device itself needs rights.
std::string Drive_GetLabel(char letter) {
    namespace fs = std::filesystem;
    const std::optional<Mount> mount = MountOf(letter);
    if (!mount) return {};
    std::error_code failed, no_link;
    // Without such a folder `failed` is set at once, the loop doesn't run and the label is empty.
    for (fs::directory_iterator at(SystemFolder() + "dev/disk/by-label", failed), end; !failed && at != end;
         at.increment(failed)) {
        // The link's target, such as ../../sdb1, and the mount's source /dev/sdb1 are compared by
        // their last part.
        if (fs::read_symlink(*at, no_link).filename() == fs::path(mount->source).filename())
            return Unescaped(at->path().filename());
    }
    return {};
}

void Drive_SetLabel(char letter, std::string_view label) {
    if (SystemFolder() != "/") return;  // the folder of a test's drive lies on a real one
    // The call below works on any open folder of the file system. A letter without a volume has an
    // empty path, which can't be opened.
    int folder = open(Drive_Folder(letter).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder < 0) return;
    // Filled with zeros because copy() writes no end mark. At most 11 characters are copied, so
    // one remains behind them.
    char text[FSLABEL_MAX] = {};
    label.copy(text, kLongestLabel);
    ioctl(folder, FS_IOC_SETFSLABEL, text);
    close(folder);
}

void Drive_SetSystemFolder(const std::string& folder) {
    SystemFolder() = folder;
    // The letters belong to folders found under the former system folder.
    Letters().clear();
}
