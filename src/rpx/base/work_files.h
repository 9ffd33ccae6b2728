#pragma once
// Copying, moving and listing files. A source may lie on a stranger's disk: only regular files are ever
// listed or opened, never a link, a pipe or a device. Failures raise tool errors.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "rpx/base/operator.h"
#include "rpx/base/tool_error.h"
#include "rpx/base/tool_texts.h"

// An open file of the system.
class RpxDescriptor {
  public:
    explicit RpxDescriptor(int descriptor = -1) : descriptor_(descriptor) {}
    RpxDescriptor(RpxDescriptor&& other) noexcept : descriptor_(std::exchange(other.descriptor_, -1)) {}
    RpxDescriptor& operator=(RpxDescriptor&& other) noexcept {
        std::swap(descriptor_, other.descriptor_);
        return *this;
    }
    ~RpxDescriptor();

    explicit operator bool() const { return descriptor_ >= 0; }
    int get() const { return descriptor_; }
    bool Write(std::string_view bytes) const;  // all of them
    // Fewer only at the end of the file; none when reading fails.
    std::optional<std::string> ReadAt(std::int64_t offset, std::size_t count) const;
    std::int64_t Size() const;

  private:
    int descriptor_;
};

RpxDescriptor Rpx_OpenRegular(const std::string& path);  // for reading; not open when it is anything else
// The beginning of a regular file.
std::optional<std::string> Rpx_ReadStart(const std::string& path, std::size_t most);
// Opens with File_Open, and waits as long as somebody else holds the file. The operator can stop that.
int Rpx_OpenWaiting(RpxOperator& op, const std::string& path, int mode, int error);
std::string Rpx_ReadWaiting(RpxOperator& op, const std::string& path, int error);  // all of it

std::int64_t Rpx_FileSize(const std::string& path);  // -1 when there is none
std::time_t Rpx_FileTime(const std::string& path);   // when it was last written; 0 when there is none
bool Rpx_IsDirectory(const std::string& path);
void Rpx_MakeDir(const std::string& path);     // the last folder of the path, unless it is there
void Rpx_DeleteFile(const std::string& path);  // a missing one is no failure
// Files and folders, also to another disk if it is a file. The target mustn't exist.
void Rpx_MoveFile(const std::string& target, const std::string& source);
// Replaces the target. The copy has the source's times, but never its permissions.
void Rpx_CopyFileKeepTime(const std::string& target, const std::string& source);
bool Rpx_CompareFiles(const std::string& a, const std::string& b);  // the same bytes?

// All files in the folder and below, by name. Hidden ones and what systems put on every disk are left out.
std::vector<std::string> Rpx_ListFiles(const std::string& folder);
std::vector<std::string> Rpx_FilesIn(const std::string& folder);  // and none below
// The files of one submission in a folder: its number with any extension.
std::vector<std::string> Rpx_FilesOfNumber(const std::string& folder, RpxNumber number);
// The names of the folders in a folder, in order; no links.
std::vector<std::string> Rpx_ListFolders(const std::string& folder);

std::string Rpx_FileName(const std::string& path);   // without its folder
std::string Rpx_Extension(const std::string& path);  // in lower case, without dot
std::string Rpx_WithExtension(const std::string& path, const std::string& extension);
std::string Rpx_WithSlash(std::string folder);  // an empty one stays so

// Files that must not outlast some work, however it ends.
class RpxScratchFiles {
  public:
    RpxScratchFiles() = default;
    ~RpxScratchFiles();
    RpxScratchFiles(const RpxScratchFiles&) = delete;
    RpxScratchFiles& operator=(const RpxScratchFiles&) = delete;

    std::string Add(const std::string& path) { return paths_.emplace_back(path); }
    void Keep() { paths_.clear(); }

  private:
    std::vector<std::string> paths_;
};
