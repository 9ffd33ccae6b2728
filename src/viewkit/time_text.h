#pragma once
// Moments as people write them, in their own time zone.

#include <ctime>
#include <string>

#include "storage/family_file.h"

std::u16string TimeText_FormatDate(std::time_t time, const FamilyFile* file);  // in the file's date form
std::u16string TimeText_FormatTime(std::time_t time);
