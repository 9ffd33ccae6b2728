#pragma once
// Where the bars of a timeline lie, and how they are shared out among pages. Only arithmetic.

#include <optional>
#include <span>
#include <vector>

#include "platform/ui/drawing/geometry.h"
#include "treeviews/timeline/timeline_entries.h"

inline constexpr int TimelineTick = 240;  // the length of the scale's marks

struct TimelineBar {
    TimelineEntry entry;
    int least_width = 0;  // of its frame
    Size text = {};       // as measured; the bar is as high

    // By Timeline_PlaceEntries. A text that fits has the bar's place, any other stands to its right.
    Rect bar = {};
    Rect text_place = {};
};

struct TimelineScale {
    int units_per_year = 48;
    bool right_to_left = false;
    int gap = 240;        // between bars
    Size year_text = {};  // the most that a year's number takes
};

// A run of bars, between a scale above and one below.
struct TimelinePage {
    std::size_t first = 0;
    std::size_t count = 0;
    int earliest = 0;  // whole decades
    int latest = 0;
    Size size = {};
    Point corner = {};

    int XOf(int year, const TimelineScale& scale) const;
};

int Timeline_UnitsPerYear(std::uint32_t years_per_inch);  // as Opt::YearsPerInch keeps them

// As many bars from `first` on as fit the room; perhaps none.
TimelinePage Timeline_FillPage(std::span<const TimelineBar> bars, std::size_t first,
                               const TimelineScale& scale, Size room);
// Nothing when some bar is too large for a page of its own.
std::optional<std::vector<TimelinePage>> Timeline_Paginate(std::span<const TimelineBar> bars,
                                                           const TimelineScale& scale, Size first_room,
                                                           Size room);
void Timeline_PlaceEntries(std::span<TimelineBar> bars, const TimelinePage& page, const TimelineScale& scale);
// Those of the page that reach into the stretch from `top` to `bottom`.
std::span<const TimelineBar> Timeline_BarsBetween(std::span<const TimelineBar> bars, const TimelinePage& page,
                                                  int top, int bottom);
