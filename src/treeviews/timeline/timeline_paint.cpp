// Draws a page of the timeline: the scale with its grid, then the bars.

#include <algorithm>

#include "boxes/box_text.h"
#include "boxes/label_boxes.h"
#include "storage/styles/style_keys.h"
#include "treeviews/timeline/timeline_view.h"

namespace {

constexpr int kLineWidth = 33, kUsualDecades = 2;
constexpr ColorRef kGridColor = Color_FromRGB(128, 128, 128);

// The marks' distance in years comes from TickDecades when that lies between 1 and 10, otherwise
// from two decades. The first mark is the page's `earliest`.
void Timeline_PaintScale(const TimelineChart& view, const RenderContext& context, const TimelinePage& page) {
    const std::uint32_t decades = view.Setting(Opt::TickDecades);
    const int step = 10 * (decades >= 1 && decades <= 10 ? static_cast<int>(decades) : kUsualDecades);
    const Size number = view.scale.year_text;
    // `skip` rounds up how many marks a year's number spans. At 48 units a year and a step of 20
    // years, marks are 960 apart; a number 1000 wide gives 1959 / 960 = 2, so every second mark is
    // numbered.
    const int distance = step * view.scale.units_per_year, skip = (number.cx + distance - 1) / distance;
    // Texts may reach into the future; the scale doesn't follow them.
    const int last = std::min(page.latest, (view.this_year + page.earliest % step + step - 1) / step * step);
    const int top = page.corner.y + number.cy, bottom = page.corner.y + page.size.cy - number.cy;
    const Rect& wanted = view.drawing_rect;
    for (int year = page.earliest, mark = 0; year <= last; year += step, ++mark) {
        const int x = page.XOf(year, view.scale);
        // The mark still counts, as `mark` advances in the loop's head. Otherwise a partial
        // repaint would number other marks than a full one.
        if (x + number.cx < wanted.left || x - number.cx > wanted.right) continue;
        const auto line = [&](int from, int to, int width, ColorRef color) {
            from = std::max(from, wanted.top), to = std::min(to, wanted.bottom);
            if (from >= to) return;
            DC_SelectPen(context.drawing, Pen32_Create(PS_SOLID, width, color));
            G32_MoveToEx(context.drawing, x, from);
            G32_LineTo(context.drawing, x, to);
        };
        if (view.grid) line(top + TimelineTick, bottom - TimelineTick, kLineWidth, kGridColor);
        line(top, top + TimelineTick, kLineWidth, 0);
        line(bottom - TimelineTick, bottom, kLineWidth, 0);
        // A number without width makes `skip` 0, which can't be a divisor.
        if (mark % std::max(skip, 1) != 0) continue;
        for (const int y : {page.corner.y, bottom})
            if (y <= wanted.bottom && y + number.cy >= wanted.top)
                Box_DrawNumberBox(view, context, {x - Box_MeasureNumberBox(view, context, year).cx / 2, y},
                                  year);
    }
}

// An uncertain end is a comb; the bar of someone who lives stays open.
int EndMarks(const TimelineEntry& entry, bool right_to_left) {
    // Read from right to left, a life starts at the bar's right side, so start and end swap their
    // flags. For the living the open end wins over an uncertain one.
    const int start = !entry.start_uncertain ? 0 : right_to_left ? SideRightComb : SideLeftComb;
    if (entry.living) return start | (right_to_left ? SideLeftOpen : SideRightOpen);
    return start | (!entry.end_uncertain ? 0 : right_to_left ? SideLeftComb : SideRightComb);
}

// Both shapes come from the same person's shape: one is stretched over the years, the other keeps
// the measured size of the text.
void PaintBar(const TimelineChart& view, const RenderContext& context, const TimelineBar& each,
              bool end_marks) {
    const TimelineEntry& entry = each.entry;
    const Point corner{each.bar.left, each.bar.top}, text_corner{each.text_place.left, each.text_place.top};
    const BoxShape plain = Box_InitPersonShape(view, entry.individual);
    BoxShape bar = BoxShape_Sized(plain, {each.bar.width(), each.bar.height()});
    bar.opaque = true;
    if (end_marks) bar.side_flags = EndMarks(entry, view.scale.right_to_left);
    const BoxShape text = BoxShape_Sized(plain, each.text);
    if (entry.event) return Box_DrawTextBox(view, context, entry.event->name, bar, corner, text, text_corner);
    BoxBorder_Draw(context, bar, corner);
    // The selection is known by address, so `each` must be the element in the view's own `bars`
    // and not a copy.
    const bool selected = &each == view.selected && context.kind == DeviceKind::Display;
    Box_DrawIndividualText(view, context, text, text_corner, view.ContentOf(each),
                           {.fit = true, .highlight_line = selected ? view.selected_line : -1});
    // The inversion reaches to the text's right edge, since a text that doesn't fit stands beside
    // its bar. With a picture selected the bar keeps its colours.
    if (selected && !view.picture)
        G32_InvertRect(context.drawing,
                       {each.bar.left, each.bar.top, each.text_place.right, each.bar.bottom});
}

}  // namespace

void TimelineChart::Draw(const RenderContext& context) {
    const TimelinePage& shown = PageAt(paged ? page : 1);
    Timeline_PaintScale(*this, context, shown);
    const bool end_marks = Setting(Opt::EstimatedDates);
    // The layout picks bars by height; the test across must use the text's right edge, or a bar
    // left of the area would lose its visible text.
    for (const TimelineBar& bar : Timeline_BarsBetween(bars, shown, drawing_rect.top, drawing_rect.bottom))
        if (bar.bar.left <= drawing_rect.right && bar.text_place.right >= drawing_rect.left)
            PaintBar(*this, context, bar, end_marks);
}
