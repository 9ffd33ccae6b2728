#pragma once
// Submission numbers. All runs of the tool take them from one counter file, and whoever holds that file open
// makes the others wait.

#include <string>

#include "rpx/base/run.h"

// The first of so many numbers in a row. Raises SEQ_BAD.
RpxNumber RpxSeq_Allocate(RpxRun& run, std::size_t count);
// The number that a work file's name begins with; 0 for a name of zeros, else RpxNoNumber.
RpxNumber RpxSeq_FromFileName(const std::string& path);
