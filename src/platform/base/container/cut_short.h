#pragma once
// Files whose end is missing, as after a copy or a transfer that broke off.

#include "platform/base/container/compound_file.h"

// The container's tables told of more than the file had when it was opened. What lay there can't be read, or
// reads as zeros.
bool StgIsCutShort(const CompoundStorage& root);
