// A holiday file from anywhere: whatever is found in it is a day of the calendar's year.
#include "platform/base/dates/holidays.h"

#include <cstdint>
#include <cstdlib>

#include "platform/base/dates/date.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    constexpr int year = 1999;
    for (const char* start : {"", "DATE:", "DAY:"})
        for (const Holiday& holiday :
             Holidays_Read(start + std::string(reinterpret_cast<const char*>(data), size), year))
            if (holiday.day < 1 || holiday.day > DateLastDayOfMonth(holiday.month, year)) abort();
    return 0;
}
