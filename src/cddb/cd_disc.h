#pragma once
// Where the archive disc is, and which one it is.

#include <optional>
#include <string>

// The folder that the settings name ([Archive] Drive), else that of the first optical drive; empty without
// either.
std::string CdDisc_FindDrive();
// The label of the disc there, or without one a number made of its files' names and sizes. None when nothing
// can be read there.
std::optional<std::u16string> CdDisc_GetVolumeId(const std::string& folder);
inline std::optional<std::u16string> CdDisc_CurrentId() { return CdDisc_GetVolumeId(CdDisc_FindDrive()); }
