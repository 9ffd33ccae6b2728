#pragma once
// The label that a volume gets when it has been through a stage: "00000103L4$" holds the submissions 1 to 3
// and was loaded (docs/batch.md).

#include <optional>
#include <string>

#include "rpx/base/work_folders.h"

inline constexpr std::size_t RpxLabelLength = 11;

struct RpxVolumeId {
    RpxNumber first = 0, last = 0;
    bool single = false;  // it stands for its first number alone, which tells of a failure
    // RpxTitleMulti: a later disk of a backup, whose number is the count of the range.
    RpxTitle kind = RpxTitleLoad;
    bool operator==(const RpxVolumeId&) const = default;
};

std::optional<std::string> RpxVolId_Build(const RpxVolumeId& id);  // none: the numbers don't fit
std::optional<RpxVolumeId> RpxVolId_Parse(std::string_view label);
