#pragma once
// The pages of a calendar: a grid of weeks for each month, and further ones for days that have more events
// than their cells hold.

#include "reports/calendar/calendar_events.h"
#include "tables/layout/cell_text.h"

// Always seven days across and six weeks down, from Sunday on.
struct CalendarGrid {
    Point origin;
    Size cell;     // without its lines
    int line = 0;  // their width
    int number_height = 0;

    // As large as the room allows, in its middle.
    static CalendarGrid In(const Rect& room, int line, int number_height);

    Rect Cell(int index) const;  // counted along the weeks
    Rect NumberPlace(int index) const;
    Rect EventsPlace(int index) const;
};
int Calendar_FirstCell(int year, int month);

inline constexpr int CalendarHangingIndent = 240;  // of an event's further lines

struct CalendarPage {
    int month = 1;
    int number = 1;  // among those of its month
    int of = 1;
    struct Events {
        std::size_t first = 0, end = 0;
    };
    std::array<Events, 31> days = {};
};

// Each page takes at least one event of each day that has any left, so an event too long for a cell is shown
// cut. Cells without room for a line give one page a month.
std::vector<CalendarPage> Calendar_Paginate(const CalendarYear& events, const CalendarOptions& options,
                                            const CalendarGrid& grid, CellText& text);
