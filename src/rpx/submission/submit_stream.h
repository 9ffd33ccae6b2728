#pragma once
// The submitter record inside a family file, as the stream SUBMITTER.RPX (docs/batch.md). The family file
// mustn't be open: it is reached as a bare container, so that its format stays what it is. Copies of people
// never take the stream along.

#include <optional>
#include <span>
#include <string>

#include "rpx/submission/submit_data.h"
#include "storage/types.h"

Bytes RpxSubmit_ToBytes(const RpxSubmitData& record);
std::optional<RpxSubmitData> RpxSubmit_FromBytes(std::span<const std::uint8_t> bytes);

bool RpxSubmit_ExistsFile(const std::string& path);
// Raises SUBMIT_CREATE or SUBMIT_WRITE; the file is as before then.
void RpxSubmit_WriteFile(const std::string& path, const RpxSubmitData& record, bool must_be_new);
// Raises SUBMIT_MISSING, SUBMIT_READ or SUBMIT_BAD.
RpxSubmitData RpxSubmit_ReadFile(const std::string& path);
