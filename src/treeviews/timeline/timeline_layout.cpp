/*
 * Divides timeline bars among pages and gives them their places. Pagination tries bars in order,
 * widening the page's decades and height until the next one no longer fits. Placing then turns
 * years into coordinates, using the same widths and gaps as the size calculation, so the two must
 * change together. A page's corner isn't set here and must be right before placing; the search for
 * bars between two heights needs the placed rectangles.
 */
#include "treeviews/timeline/timeline_layout.h"

#include <algorithm>
#include <climits>

namespace {

// Short lives keep a visible bar: 3 years at 24 units are 72, but a least_width of 100 wins.
int BarWidth(const TimelineBar& bar, const TimelineScale& scale) {
    return std::max((bar.entry.end - bar.entry.start) * scale.units_per_year, bar.least_width);
}

// Adding 10 before the second remainder makes years below zero round down too: 1987 gives 1980,
// and -3 gives -10.
int DecadeBelow(int year) { return year - (year % 10 + 10) % 10; }
int DecadeAbove(int year) { return DecadeBelow(year + 9); }

// The decades that the bar needs, with a text that stands beside it.
std::pair<int, int> YearsOf(const TimelineBar& bar, const TimelineScale& scale) {
    // A text wider than its bar stands wholly outside it, so its full width is added. For a start
    // in 1987, a bar of 3 years and a text of 15, the decades run from 1980 to 2010; from right to
    // left the text lies on the side of the earlier years, and they run from 1970 to 1990.
    const int width = BarWidth(bar, scale), beside = bar.text.cx > width ? bar.text.cx : 0;
    const auto years = [&](int length) { return (length + scale.units_per_year - 1) / scale.units_per_year; };
    const int start = bar.entry.start;
    return scale.right_to_left
               ? std::pair(DecadeBelow(start - years(beside)), DecadeAbove(start + years(width)))
               : std::pair(DecadeBelow(start), DecadeAbove(start + years(width + beside)));
}

int ScaleHeight(const TimelineScale& scale) { return scale.year_text.cy + TimelineTick; }

}  // namespace

// Half a year label is left free at the edge, so that the outermost label can be centred on its
// tick.
int TimelinePage::XOf(int year, const TimelineScale& scale) const {
    return corner.x + scale.year_text.cx / 2 +
           (scale.right_to_left ? latest - year : year - earliest) * scale.units_per_year;
}

int Timeline_UnitsPerYear(std::uint32_t years_per_inch) {
    // Other values, 0 included, give 120, so the result can serve as a divisor.
    return years_per_inch == 1 ? 48 : years_per_inch == 2 ? 24 : 120;
}

TimelinePage Timeline_FillPage(std::span<const TimelineBar> bars, std::size_t first,
                               const TimelineScale& scale, Size room) {
    // One gap is taken off in advance because each bar adds one, though gaps stand only between
    // bars. The height counts a scale above and one below.
    TimelinePage page{.first = first,
                      .earliest = INT_MAX,
                      .latest = INT_MIN,
                      .size = {0, 2 * ScaleHeight(scale) - scale.gap}};
    for (const TimelineBar& bar : bars.subspan(first)) {
        const auto [from, to] = YearsOf(bar, scale);
        const int earliest = std::min(page.earliest, from), latest = std::max(page.latest, to);
        const Size size{(latest - earliest) * scale.units_per_year + scale.year_text.cx,
                        page.size.cy + scale.gap + bar.text.cy};
        // The page still describes the bars before this one. If the very first doesn't fit, count
        // stays 0 and the years are unusable.
        if (size.cx > room.cx || size.cy > room.cy) break;
        page = {first, page.count + 1, earliest, latest, size};
    }
    return page;
}

std::optional<std::vector<TimelinePage>> Timeline_Paginate(std::span<const TimelineBar> bars,
                                                           const TimelineScale& scale, Size first_room,
                                                           Size room) {
    std::vector<TimelinePage> pages;
    for (std::size_t first = 0; first < bars.size(); first += pages.back().count) {
        pages.push_back(Timeline_FillPage(bars, first, scale, first == 0 ? first_room : room));
        // A bar too large for an empty page ends the attempt; going on would repeat the same bar
        // forever. No bars at all give an empty list instead.
        if (pages.back().count == 0) return {};
    }
    return pages;
}

void Timeline_PlaceEntries(std::span<TimelineBar> bars, const TimelinePage& page,
                           const TimelineScale& scale) {
    int top = page.corner.y + ScaleHeight(scale);
    for (TimelineBar& each : bars.subspan(page.first, page.count)) {
        // From right to left the start year is the bar's right edge, so the left one lies a width
        // further on.
        const int width = BarWidth(each, scale),
                  left = page.XOf(each.entry.start, scale) - (scale.right_to_left ? width : 0);
        each.bar = {left, top, left + width, top + each.text.cy};
        each.text_place = each.text.cx <= width
                              ? each.bar
                              : Rect{0, 0, each.text.cx, each.text.cy}.moved(each.bar.right, top);
        top = each.bar.bottom + scale.gap;
    }
}

std::span<const TimelineBar> Timeline_BarsBetween(std::span<const TimelineBar> bars, const TimelinePage& page,
                                                  int top, int bottom) {
    bars = bars.subspan(page.first, page.count);
    // Both searches halve the range, which works because placing lets the bars run downwards in
    // order. Bars that just touch top or bottom are included.
    const auto from =
        std::ranges::partition_point(bars, [&](const TimelineBar& each) { return each.bar.bottom < top; });
    return {from, std::partition_point(from, bars.end(),
                                       [&](const TimelineBar& each) { return each.bar.top <= bottom; })};
}
