#pragma once
// The packed form in which a tree goes on a CD: a header of 68 bytes and the imploded family file
// (docs/batch.md). After a failure the destination is as it was.

#include <cstdint>
#include <optional>
#include <string>

// `value`: any number of the caller's. Raises CMV_CANT_COMPRESS.
void RpxBox_Compress(const std::string& destination, const std::string& source, std::uint32_t value);

// Where a container lies within a larger file.
struct RpxBoxPlace {
    std::int64_t offset = 0, length = 0;
};
// Answers that number. Never writes more than the header announces. Raises CMV_INVALID or
// CMV_CANT_DECOMPRESS.
std::uint32_t RpxBox_Expand(const std::string& destination, const std::string& source,
                            std::optional<RpxBoxPlace> within = {});

// CMVCONV: the family file beside its container. One that is there already raises FILE_CREATE.
void Rpx_ConvertContainer(const std::string& path);
