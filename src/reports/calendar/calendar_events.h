#pragma once
// What a calendar shows on each day of its year: birthdays, anniversaries and holidays, in words.

#include <array>
#include <span>
#include <string>
#include <vector>

#include "model/names/record_names.h"
#include "platform/base/dates/holidays.h"

inline constexpr unsigned SlotCalendarEvents = 2043;  // their font, and how names are written
inline constexpr int CalendarFirstYear = 100, CalendarLastYear = 4095;

struct CalendarOptions {
    int year = 0;
    int month = 0;  // 0: all twelve
    bool birthdays = false;
    bool anniversaries = false;
    bool ages = false;
    bool living_only = false;
    NameOptions names;
};
CalendarOptions CalView_ReadOptions(const FamilyFile& file, RecordNo style);

struct CalEvent {
    std::u16string text;
    RecordNo individual = 0;  // whose birthday, or the husband; none for a holiday
    RecordNo wife = 0;        // of an anniversary
};

struct CalendarYear {
    std::array<std::array<std::vector<CalEvent>, 31>, 12> days;

    const std::vector<CalEvent>& On(int month, int day) const { return days[month - 1][day - 1]; }
};

// Of the people that the style includes. A day's holidays come first. What has no day stands on the first of
// its month, and 29 February of a common year on the 28th, both marked. The user may stop it
// (ErrorCancelled).
CalendarYear Calendar_CollectEvents(FamilyFile& file, RecordNo style, const CalendarOptions& options,
                                    std::span<const Holiday> holidays);

// From the file that the settings name, if any.
std::vector<Holiday> Calendar_ReadHolidays(const FamilyFile& file, int year);
