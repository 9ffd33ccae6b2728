#pragma once
// Dates in the columns of lists.

#include <string>

#include "platform/base/dates/date.h"
#include "platform/ui/drawing/device.h"

// The date as the file writes it, in the font that the device has selected. Where the column is too narrow
// for that, the words become short, then the month's name: "Abt 12 Sep 1850".
std::u16string DateCell_Text(Device device, const FamilyFile& file, DateValue date, int width);
