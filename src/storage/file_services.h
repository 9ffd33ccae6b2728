#pragma once
// Copies of an open family file, and services for plain files.

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "storage/family_file.h"

// Bytes that the file takes, with everything committed.
std::uint64_t Db_GetFileSize(const FamilyFile& file);

// Writes the open file to another path and takes hold of it again. `write` makes `to`, a new file beside the target;
// false ends without one. The target is replaced only by a complete copy; when it isn't a family file, the user is
// asked. Without a target `write` gets an empty path. `file` may be none: then nothing has to be let go of. It
// becomes none when the file can't be opened again.
using FileWriter = std::function<bool(const std::string& from, const std::string& to)>;
bool Db_TransferFile(std::unique_ptr<FamilyFile>& file, const std::string& path, const std::string& target,
                     const FileWriter& write);
bool Db_CopyTo(std::unique_ptr<FamilyFile>& file, const std::string& path, const std::string& target);

enum class FileKind { Unknown, Missing, Other, FamilyFile };
FileKind Db_ClassifyFile(const std::string& path);

// The user may retry; what remains of an ordinary failure is dropped.
void Db_DeleteFile(const std::string& path);
bool Db_CopyFile(const std::string& target, const std::string& source);
