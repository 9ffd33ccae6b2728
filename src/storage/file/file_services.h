#pragma once
// Copies of an open family file, and services for plain files.

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "platform/base/files/files.h"
#include "storage/family_file.h"
#include "texts/storage.h"

// Bytes that the file takes on disk, as it was committed last. 0 when that can't be told.
std::uint64_t Db_GetFileSize(const FamilyFile& file);

// Lets go of the open file so that `write` can read it, and takes hold of it again, whatever happens.
// Meanwhile its records can't be reached: hold painting back. `file` may be none; it becomes none when it
// can't be opened again.
//
// `write` fills `to`, which replaces the target only when it is complete and the answer is true; without a
// target it gets none. Whoever can't read the original can't read the target. A target that is no family file
// is replaced only if the user agrees; the open file itself raises ErrorFileExists.
using FileWriter = std::function<bool(SafeFile* to)>;
bool Db_TransferFile(std::unique_ptr<FamilyFile>& file, const std::string& target,
                     const std::string& original, const FileWriter& write);
// A plain copy.
bool Db_CopyTo(std::unique_ptr<FamilyFile>& file, const std::string& target);

enum class FileKind { Unknown, Missing, Other, FamilyFile };
FileKind Db_ClassifyFile(const std::string& path);
// The header as it stands in a file that isn't open. None when it can't be read.
std::optional<DbHeader> Db_PeekHeader(const std::string& path);

// Of a plain file. The user may retry; an ordinary failure ends there, with the answer false.
bool Db_CopyFile(const std::string& target, const std::string& source,
                 int progress_text = Text::CopyingFamilyFile);
