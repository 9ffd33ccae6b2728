#pragma once
// What a timeline shows: who gets a bar, from when to when, which events join them, and in what order.

#include <span>
#include <vector>

#include "storage/family_file.h"
#include "treeviews/timeline/history_events.h"

struct TimelineEntry {
    RecordNo individual = 0;
    const HistEvent* event = nullptr;  // in place of an individual
    int start = 0;                     // years
    int end = 0;
    DateValue first = DateEmpty;  // of the life or the event, as it is known
    bool start_uncertain = false;
    bool end_uncertain = false;
    bool living = false;
};

enum class TimelineOrder { AsGiven, ByName, ByBirth };
struct TimelineOptions {
    TimelineOrder order = TimelineOrder::ByBirth;
    bool ascending = true;
    bool married_names = false;     // a wife is sorted under her husband's surname
    std::uint32_t categories = 0;   // of the events to show
    bool events_at_bottom = false;  // else they are sorted in among the people
    int this_year = 0;
};

struct TimelineEntries {
    std::vector<TimelineEntry> entries;
    std::vector<RecordNo> undated;  // no birth year is known or can be estimated: they get no bar
};
// Moves the progress box, and may be stopped.
TimelineEntries Timeline_BuildEntries(const FamilyFile& file, std::span<const RecordNo> people,
                                      std::span<const HistEvent> events, const TimelineOptions& options);
