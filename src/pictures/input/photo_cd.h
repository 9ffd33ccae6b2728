#pragma once
// A Photo CD, or a folder that one was copied into: PHOTO_CD/INFO.PCD tells which disc it is, and
// PHOTO_CD/IMAGES/IMG0001.PCD and so on are its pictures. Capitals don't count in these names.

#include <map>
#include <optional>
#include <string>

#include "pictures/store/picture_file.h"

struct PhotoCd {
    std::string info_path;
    std::u16string identity;
    std::map<int, std::string> pictures;  // paths, by number
};

// None when that is no such file, or has no pictures beside it.
std::optional<PhotoCd> PhotoCd_Open(const std::string& info_path);
std::optional<PhotoCd> PhotoCd_FindMounted();
std::optional<PhotoCd> PhotoCd_OpenAround(const std::string& picture_path);
std::u16string PhotoCd_ReadIdentity(const std::string& info_path);  // empty when it can't be read

PictureFile PhotoCd_Load(const std::string& picture_path, int resolution);  // or the highest that it has
int PhotoCd_HighestResolutionOf(const std::string& picture_path);
