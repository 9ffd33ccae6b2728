#pragma once
// The day's file for the database of submissions: a row of 51 quoted columns for each that IN has entered.

#include <string>
#include <vector>

#include "rpx/base/run.h"
#include "rpx/submission/submit_data.h"

// Today's path. The operator says what becomes of a file that is there; when he leaves, STACK_EMPTY is
// raised.
std::string QaDb_PrepareFile(RpxRun& run);
// All of them or none. Raises DB_WRITE.
void QaDb_WriteRows(const RpxFolders& folders, const std::string& path,
                    const std::vector<RpxSubmitData>& records);
bool QaDb_HasRow(const RpxFolders& folders, RpxNumber number);  // of whatever day
