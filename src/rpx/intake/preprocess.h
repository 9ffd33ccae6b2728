#pragma once
// Makes our standard form of whatever was submitted: a checked family file of version 31 beside the input,
// with the family file's extension. The input must be a copy of ours, since it is changed or deleted.

#include <string>

#include "rpx/base/tool_error.h"
#include "rpx/submission/submit_data.h"

struct RpxPreResult {
    RpxError error;  // with one there is no family file to go on with
    // It was written before version 30, so its facts may fit the fixed places of the older formats.
    bool is_old = false;
};

// The record gets the file's user, format, creator and number of individuals, and flags and warnings for what
// went wrong. `check_log` may be empty.
RpxPreResult RpxPre_Run(const std::string& input, const std::string& check_log, RpxSubmitData& record);

// Where a repair that lost people leaves the list of them.
std::string RpxPre_RemovedList(const std::string& input);
