#pragma once
// Block-compressed family files: a file and, beside it, an index with the extension IDX. They are read as
// they are, block by block, and never changed. docs/family-file.md tells the form.

#include <memory>
#include <string>

#include "platform/base/container/compound_file.h"

// The family file's own bytes. None when a file is missing or the index can't be right. Reading a damaged
// block fails.
std::unique_ptr<ByteSource> CreateMyILockBytes(const std::string& path);

// Makes such a pair from a file that isn't open: for whoever prepares one, since no command does. False,
// without a message, when a file can't be read or written.
bool Blk_CompressFile(const std::string& source, const std::string& data, const std::string& index);
