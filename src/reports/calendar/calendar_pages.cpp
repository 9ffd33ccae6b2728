/*
 * Divides a page into equal cells and decides which events each day shows on which page.
 * CalendarGrid::In fixes the sizes, and the other grid methods derive places from a cell's index.
 * Calendar_Paginate stores only index ranges into the CalendarYear, so its pages hold good just
 * for the events and grid they were made with.
 */
#include "reports/calendar/calendar_pages.h"

#include "platform/base/dates/date.h"
#include "platform/base/progress.h"

namespace {

constexpr int kDays = 7, kWeeks = 6;
constexpr int kInset = 72;  // between a cell's lines and its texts

// The end of the events from `first` on that fit into the room.
std::size_t FillCell(const std::vector<CalEvent>& events, std::size_t first, const Rect& room,
                     CellText& text) {
    int height = 0;
    for (std::size_t i = first; i < events.size(); ++i) {
        height +=
            text.Wrap(events[i].text, room.width(), CellText::Unlimited, CalendarHangingIndent).height();
        // A first event that is too tall is let through alone; an empty range here would keep
        // Calendar_Paginate adding pages for ever. With a room of 100 and events of 40, the third
        // reaches 120, so the end is first + 2.
        if (height > room.height()) return std::max(i, first + 1);
    }
    return events.size();
}

}  // namespace

CalendarGrid CalendarGrid::In(const Rect& room, int line, int number_height) {
    // Seven cells need eight lines. A width of 7100 with lines of 10 gives 7090 / 7 - 10 = 1002;
    // the grid takes 7094, and half of the 6 left over goes before it.
    const Size cell{(room.width() - line) / kDays - line, (room.height() - line) / kWeeks - line};
    return {{room.left + (room.width() - kDays * (cell.cx + line) - line) / 2,
             room.top + (room.height() - kWeeks * (cell.cy + line) - line) / 2},
            cell,
            line,
            number_height};
}

Rect CalendarGrid::Cell(int index) const {
    return Rect{0, 0, cell.cx, cell.cy}.moved(origin.x + line + index % kDays * (cell.cx + line),
                                              origin.y + line + index / kDays * (cell.cy + line));
}

Rect CalendarGrid::NumberPlace(int index) const {
    Rect place = Cell(index).grown(-kInset, 0);
    place.bottom = place.top + number_height;
    return place;
}

Rect CalendarGrid::EventsPlace(int index) const {
    Rect place = Cell(index).grown(-kInset, 0);
    place.top += number_height;
    return place;
}

int Calendar_FirstCell(int year, int month) {
    // The remainder puts a Sunday numbered 7 into column 0.
    return DateDayOfWeek(DateSet(year, month, 1, DatePlain)) % kDays;
}

std::vector<CalendarPage> Calendar_Paginate(const CalendarYear& events, const CalendarOptions& options,
                                            const CalendarGrid& grid, CellText& text) {
    const Rect room = grid.EventsPlace(0);
    const bool has_room = room.height() >= text.line_height() && room.width() > 0;
    std::vector<CalendarPage> pages;
    for (int month = 1; month <= 12; ++month) {
        if (options.month && month != options.month) continue;
        WaitBox(month - 1, 12);
        const std::size_t first_page = pages.size();
        CalendarPage page{.month = month};
        for (bool more = true; more; ++page.number) {
            more = false;
            for (int day = 1; has_room && day <= std::ssize(page.days); ++day) {
                CalendarPage::Events& shown = page.days[day - 1];
                // The page still holds the ranges of the one before, so each day goes on where it
                // stopped. Five events, two to a cell, give 0 to 2, 2 to 4 and 4 to 5.
                shown = {shown.end, FillCell(events.On(month, day), shown.end, room, text)};
                more |= shown.end < events.On(month, day).size();
            }
            pages.push_back(page);
        }
        // The number has already moved one past the last page.
        for (CalendarPage& each : std::span(pages).subspan(first_page)) each.of = page.number - 1;
    }
    return pages;
}
