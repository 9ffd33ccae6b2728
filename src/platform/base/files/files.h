#pragma once
// Files and drives. Paths are UTF-8. Failures answer false or -1 and are kept for DBErrorDos (error.h).

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

enum FileMode {
    FileRead = 0,
    FileReadExclusive = 0x10,
    FileWriteExclusive = 0x11,
    FileReadWriteExclusive = 0x12,
    FileCreateWrite = 4113,  // both empty an existing file
    FileCreateReadWrite = 4114,
};

// An exclusive open keeps out every other opener, also one in this same process. What is held so can't be
// deleted or replaced either, nor what was set read-only.
int File_Open(const std::string& path, int mode);  // -> handle, -1 on failure
bool File_Exists(const std::string& path);
bool File_Delete(const std::string& path);
bool File_Rename(const std::string& from, const std::string& to);  // atomic and lasting, replaces the target
bool File_InUse(const std::string& path);                          // held by an exclusive opener
// -> bytes done, -1 when none were. Fewer than asked: reading met the end of the file, writing failed.
long File_ReadBytes(int handle, void* buffer, std::size_t count);
long File_WriteBytes(int handle, const void* bytes, std::size_t count);
std::int64_t File_Seek(int handle, std::int64_t offset, int from);  // 0 start, 1 here, 2 end
std::int64_t File_Length(int handle);
bool File_SetLength(int handle, std::int64_t length);
bool File_Flush(int handle);  // to the disk
void File_Close(int handle);

// Writes beside the target, flushes, renames over it: the old content stands until the new is complete.
class SafeFile {
  public:
    // Raises ErrorCantCreate when the folder or the target can't be written, ErrorFileHeld when someone holds
    // the target. Of what is told to be an `original`, nobody gets a copy who can't read it.
    explicit SafeFile(const std::string& target, const std::string& original = {});
    ~SafeFile();  // without Commit the target is untouched
    SafeFile(const SafeFile&) = delete;
    SafeFile& operator=(const SafeFile&) = delete;
    void Write(std::string_view bytes);  // raises ErrorCantWrite, or ErrorDiskFull on a full disk
    void Rewrite(std::int64_t offset,
                 std::string_view bytes);  // in the place of bytes that were written before
    void Commit();                         // the same

  private:
    void WriteBuffer();

    std::string target_, work_path_, buffer_;
    int handle_ = -1;
};

std::optional<std::string> File_ReadAll(const std::string& path, std::size_t limit = SIZE_MAX);
std::string File_ReadStart(const std::string& path, std::size_t most);  // empty when it can't be read

enum class FileAccess { Ok, Denied, Other };
// A file that was set read-only is denied to the administrator too.
FileAccess File_WriteAccess(const std::string& path);
void File_SetReadOnly(const std::string& path, bool on);
bool File_Same(const std::string& a, const std::string& b);  // device and inode

struct FileName {
    std::string folder;     // with its slash
    std::string name;       // without extension
    std::string extension;  // without dot
};
FileName File_Split(const std::string& path);
std::string File_Build(const FileName& parts);
// The path, or with a number behind the name when there is such a file.
std::string File_FreeName(const std::string& path);
// Extensions come with or without their dot and compare without case. Without a file name 102 is raised.
std::string File_SetExt(const std::string& path, std::string_view extension);
bool File_CheckExt(const std::string& path, std::string_view extension);
std::string File_ModulePath();  // the program's folder with a slash
// The name as the desktop shows it, 256 characters at most.
std::u16string File_Title(const std::string& path);

// Private to this user and run (mode 0700), with a slash; removed at the end.
const std::string& File_TempDirPath();
std::string File_TempFile(std::string_view name);
std::string File_GetTempFileName(std::string_view prefix);                               // new, empty
std::string File_GetTempFileNameIn(const std::string& folder, std::string_view prefix);  // empty on failure
void File_RemoveTempFile(const std::string& path);
// Patterns know * and ? and no case; "*.*" is every name.
int File_RemoveFiles(const std::string& folder, std::string_view pattern);  // -> number; "" deletes nothing

enum class FindResult { Found, NotFound, Failed };
// The path of the first file or folder by name that matches; in the folder itself, not below.
FindResult File_FindFirst(const std::string& folder, std::string_view pattern, std::string& found);
// Calls `each` for the files in the folder that match, then does the same in its folders, without following
// links. `in_folder` gets the first folder, and each that the walk comes back to. False from either stops.
using WalkStep = std::function<bool(const std::string& path)>;
void File_Walk(const std::string& folder, std::string_view pattern, const WalkStep& each,
               const WalkStep& in_folder = {});

std::uint64_t File_FreeSpace(const std::string& path);  // for the file's folder; 0 on failure
bool File_IsInRemovableMedia(const std::string& path);

// Mounted removable and optical volumes have letters from A on. A volume keeps its letter for the run; taken
// out, its letter has DriveNone.
enum DriveType { DriveNone = 0, DriveRemovable = 2, DriveFixed = 3, DriveCdRom = 5 };
DriveType Drive_GetType(char letter);
int Drive_NumInSystem();  // letters given so far
bool Drive_SystemHasCDROM();
std::string Drive_Folder(char letter);    // with a slash; empty for none
std::string Drive_GetLabel(char letter);  // empty when it has none, or none that can be read
// At most 11 characters. Does nothing where the system or the rights don't allow it.
void Drive_SetLabel(char letter, std::string_view label);
// For tests: looks for dev/, proc/ and sys/ below this folder and forgets all letters.
void Drive_SetSystemFolder(const std::string& folder);
