#pragma once

#include "platform/base/container/compound_file.h"

// A new container that counts for nothing until it is finished and closed. On the way it needs no more room
// than its content. In return a commit doesn't outlast a crash, and whoever puts the file to use flushes it.
StgResult StgCreateUnfinished(const std::string& path, std::unique_ptr<CompoundStorage>& root);
