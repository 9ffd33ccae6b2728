#pragma once

#include "platform/base/dates/clock.h"
// A moment of the clock (Clock_Now) as the user reads it, in his time zone.

#include <ctime>
#include <string>

struct FamilyFile;

std::u16string TimeText_FormatDate(std::time_t time, const FamilyFile* file);  // as the file writes its dates
std::u16string TimeText_FormatTime(std::time_t time);
