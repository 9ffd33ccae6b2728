#pragma once
// The submitter data file: the record as 26 lines of key and value (docs/batch.md).

#include <optional>
#include <string>

#include "rpx/submission/submit_data.h"

std::string RpxSubmitData_ToText(const RpxSubmitData& record);
std::optional<RpxSubmitData> RpxSubmitData_FromText(std::string_view text);

// Raises DAT_WRITE, or what the system said.
void RpxSubmitData_Save(const std::string& path, const RpxSubmitData& record, bool must_be_new = false);
// Raises DAT_READ, DAT_BAD, or what the system said.
RpxSubmitData RpxSubmitData_Load(const std::string& path);
// Our copy of a contributor's information file, for reading; none when it is missing, empty or too long.
std::optional<std::string> RpxSubmitData_LoadInfoText(const std::string& path);
