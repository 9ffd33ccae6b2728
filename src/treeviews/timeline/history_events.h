#pragma once
// The events of history that a timeline can show beside the people: resources/data/history.txt.

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/dates/date.h"

struct HistEvent {
    std::u16string name;
    DateValue start = DateEmpty;
    DateValue end = DateEmpty;
    std::uint32_t categories = 0;       // the bits of Opt::EventCategories
    std::uint32_t user_categories = 0;  // they keep an event in the table, and never choose it
};

// Lines of KEY=value; all others are passed over, and so are events without a name or a category.
std::vector<HistEvent> HistEvent_Parse(const FamilyFile* file, std::string_view text);
// Read once, with the date settings of the file that asks first. None when it is missing.
const std::vector<HistEvent>& HistEvent_All(const FamilyFile* file);
