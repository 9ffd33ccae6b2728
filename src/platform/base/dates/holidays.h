#pragma once
// Holidays by rule, as the calendar's holiday file has them (docs/holiday-file.md).
//
//     DATE:25-Dec:Christmas Day
//     DAY:4-Thursday-Nov:Thanksgiving
//     DAY:last-Mon-May:Memorial Day

#include <string>
#include <string_view>
#include <vector>

struct FamilyFile;

struct Holiday {
    int month = 0;
    int day = 0;
    std::u16string text;
    bool operator==(const Holiday&) const = default;
};

// In the order of their lines. The bytes are UTF-8, or else of the Western Windows page. Lines that aren't
// understood, or name a day that the year doesn't have, are passed over. The file tells whether 3/4 is in
// March.
std::vector<Holiday> Holidays_Read(std::string_view bytes, int year, const FamilyFile* file = nullptr);
