#pragma once
// A plain file as a container's byte source.

#include <memory>
#include <string>

#include "platform/base/container/compound_file.h"

// Both hold the file against other openers until the source is destroyed.
StgResult FileSource_Open(const std::string& path, int mode,
                          std::unique_ptr<ByteSource>& out);  // modes: StgMode
StgResult FileSource_Create(const std::string& path, bool replace, std::unique_ptr<ByteSource>& out);
// A new file that only its source knows: gone with it. Without a folder, among the temporary files.
StgResult FileSource_Scratch(std::unique_ptr<ByteSource>& out, const std::string& folder = {});
