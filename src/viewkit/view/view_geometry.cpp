/*
 * Works out how large a chart or report is, on which pages it falls, and where its parts appear in
 * the window. A new extent sets content, pages, totals and centring in the ViewState;
 * View_Relayout then derives the zoom, the scroll ranges and the window's size from them, so it
 * has to follow a change of extent. OriginPixel joins margins, centring and scroll position into
 * one pixel, on which the mapping, hit testing and scrolling rest. Lengths are whole units,
 * ViewInch to the inch, and pages are counted from 1, with 0 for the top page or a drawing without
 * pages.
 */
#include "viewkit/view/view_geometry.h"

#include <algorithm>
#include <utility>

#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "texts/undo.h"
#include "viewkit/view/view_commands.h"
#include "viewkit/view/view_input.h"
#include "viewkit/view/view_services.h"

namespace {

// In hundredths of a level as stored in the style, so levels from 10 to 200 are allowed.
constexpr int kSmallestZoom = 1000, kLargestZoom = 20000;

// Division cuts towards zero, which already rounds a negative value up: 7 by 3 gives 3, -7 by 3
// gives -2. Floor turns the sign twice, so -7 by 3 gives -3. The divisor must be positive.
std::int64_t Ceiling(std::int64_t value, std::int64_t divisor) {
    return value > 0 ? (value + divisor - 1) / divisor : value / divisor;
}
std::int64_t Floor(std::int64_t value, std::int64_t divisor) { return -Ceiling(-value, divisor); }

// Pixels of one inch at the view's zoom. Everything is computed from these whole numbers, so the true zoom
// may differ a little from the one that was asked for.
struct Scale {
    int x;
    int y;

    // At least one pixel to the inch, because UnitsAcross and UnitsDown divide by it.
    Scale(Device device, int zoom)
        : x(std::max(1, CutToInt(std::int64_t{DC_Capabilities(device, LOGPIXELSX)} * zoom / ViewFullZoom))),
          y(std::max(1, CutToInt(std::int64_t{DC_Capabilities(device, LOGPIXELSY)} * zoom / ViewFullZoom))) {}

    // Rounds halves away from zero, so that lengths on either side of 0 come out alike: 5 by 2
    // gives 3, -5 by 2 gives -3.
    static std::int64_t Rounded(std::int64_t value, std::int64_t times, std::int64_t by) {
        const std::int64_t product = value * times;
        return (product < 0 ? product - by / 2 : product + by / 2) / by;
    }
    int PixelsAcross(std::int64_t units) const { return CutToInt(Rounded(units, x, ViewInch)); }
    int PixelsDown(std::int64_t units) const { return CutToInt(Rounded(units, y, ViewInch)); }
    std::int64_t UnitsAcross(std::int64_t pixels) const { return Rounded(pixels, ViewInch, x); }
    std::int64_t UnitsDown(std::int64_t pixels) const { return Rounded(pixels, ViewInch, y); }
};

bool ShownAsPages(const ViewState& view) { return view.paged && !view.one_drawing; }
bool ShowsWholePage(const ViewState& view) { return view.paged && view.zoom_level == 0; }

// The pixel where (0, 0) of the drawing or page lies. What is scrolled moves all pages by the same number of
// pixels, so what is already painted can be moved along.
Point OriginPixel(const ViewState& view, const Scale& scale, int page) {
    const ScrollPosition scrolled = View_GetScrollPos(view);
    const PageMetrics& metrics = view.page_metrics;
    const std::int64_t above =
        ShownAsPages(view) ? std::int64_t{(page ? page : View_TopPage(view)) - 1} * metrics.paper.cy : 0;
    // The scroll position is turned into pixels by itself. Rounded together with the margins, it
    // could shift one page by a pixel more or less than another.
    return {scale.PixelsAcross(metrics.margins.left + view.centring.x) - scale.PixelsAcross(scrolled.x),
            scale.PixelsDown(above + metrics.margins.top + view.centring.y) - scale.PixelsDown(scrolled.y)};
}

// ---- pages ----

int PagesFor(std::int64_t size, std::int64_t margins, int paper, int printable, int overlap, bool join) {
    // Each page after the first adds only step, as its overlap repeats the page before. With 1000
    // printable and 100 overlap, a size of 1000 needs 1 page and 1001 needs 2. Joined pages share
    // one set of margins and use the whole paper: 1900 with margins of 200 on paper of 1000 takes
    // 3.
    const std::int64_t step = std::max(1, printable - overlap);
    const std::int64_t pages =
        join ? Ceiling(size + margins, std::max(1, paper)) : (size + step - overlap - 1) / step;
    return CutToInt(std::max<std::int64_t>(1, pages));
}

std::int64_t Total(std::int64_t size, std::int64_t margins, std::int64_t pages, int printable, int overlap,
                   bool join) {
    return join ? size + margins : pages * printable + margins - (pages - 1) * overlap;
}

// Does the drawing library take it?
bool TooLarge(std::int64_t total, int most_100th_inches) {
    return most_100th_inches < total / ViewInch * 100;
}

// first may be negative, when the chart reaches beyond the left or top edge of page 0. pages is at
// least 1, and step is the distance from one page's start to the next.
struct PageSpan {
    std::int64_t first = 0;
    std::int64_t pages = 1;
    std::int64_t step = 1;
};
// The pages that a chart touches from `start` on. Page 0 begins at 0.
PageSpan SpanOf(std::int64_t start, std::int64_t size, int paper, int printable, int overlap, bool join) {
    const std::int64_t end = start + size;
    std::int64_t first, last, step;
    if (join) {
        step = std::max(1, paper);
        // last is the page after the final one. On paper of 1000, a chart from -500 to 1200 gives
        // first -1 and last 2, hence three pages.
        first = Floor(start, step);
        last = Ceiling(end, step);
    } else {
        step = std::max(1, printable - overlap);
        // A start inside the overlap belongs to the earlier page: with step 900 and overlap 100,
        // 950 gives page 0 and 1000 gives page 1, while -50 gives page -1.
        first = start < 1 ? Floor(start, step) : (start - overlap) / step;
        last = (end < 1 ? end + overlap : end - overlap - 1 + step) / step;
        if (start < first * (step + overlap)) --first;
        if (last * (step + overlap) < end) ++last;
    }
    return {first, std::max<std::int64_t>(1, last - first), step};
}

// One direction of a chart that doesn't begin at 0.
struct Direction {
    int paper, margins, printable, overlap;
    bool join, centred;
};
// Finds the pages, and moves the chart to the first of them. What fits on one page stays on one, though a
// part of it was moved over the edge.
std::int64_t Settle(int& centring, int origin, int size, const Direction& along) {
    // Evaluated again after a change of centring, which it reads by reference. That value is left
    // from the last call, so a chart already settled keeps its place.
    const auto span = [&] {
        return SpanOf(std::int64_t{origin} + centring, size, along.paper, along.printable, along.overlap,
                      along.join);
    };
    const bool fits =
        PagesFor(size, along.margins, along.paper, along.printable, along.overlap, along.join) == 1;
    if (fits && span().pages > 1) {
        const int room = along.join ? along.paper - along.margins : along.printable;
        // Puts the chart's edge at the middle position or at 0: with origin -300, size 600 and
        // room 1000, centring becomes 500 and the edge lies at 200.
        centring = (along.centred ? (room - size) / 2 : 0) - origin;
    }
    const PageSpan pages = span();
    // Makes the first page touched page 0: first -1 with a step of 900 moves the chart 900 on.
    centring -= CutToInt(pages.first * pages.step);
    return pages.pages;
}

void SetWidth(ViewState& view, int width) {
    const PageMetrics& page = view.page_metrics;
    const int margins = page.margins.left + page.margins.right;
    view.content.cx = width;
    view.pages_across = View_PagesFor(view, width);
    view.total_width =
        Total(width, margins, view.pages_across, page.printable.cx, page.overlap.cx, page.join_across);
    view.centring.x = view.center_across ? CutToInt((view.total_width - margins - width) / 2) : 0;
    view.too_wide = TooLarge(view.total_width, G32_GetMax100thInches(view.measuring.get()).cx);
}

void SetHeight(ViewState& view, int height, int pages) {
    const PageMetrics& page = view.page_metrics;
    const int margins = page.margins.top + page.margins.bottom;
    view.origin = {};
    // A paged view takes its height from the number of pages alone: height is not looked at, and
    // each page counts as a full sheet with its margins.
    if (view.paged) {
        view.pages_down = std::max(1, pages);
        view.content.cy = CutToInt(std::int64_t{view.pages_down} * page.printable.cy);
        view.total_height = std::int64_t{view.pages_down} * page.paper.cy;
        view.too_tall = false;
    } else {
        view.content.cy = height;
        view.pages_down =
            PagesFor(height, margins, page.paper.cy, page.printable.cy, page.overlap.cy, page.join_down);
        view.total_height =
            Total(height, margins, view.pages_down, page.printable.cy, page.overlap.cy, page.join_down);
        view.too_tall = TooLarge(view.total_height, G32_GetMax100thInches(view.measuring.get()).cy);
    }
    view.centring.y = view.center_down ? CutToInt((view.total_height - margins - view.content.cy) / 2) : 0;
}

// ---- the window ----

int FitZoom(const ViewState& view, const Scale& full, const Rect& area) {
    constexpr int air = 960;
    const std::int64_t width =
        full.UnitsAcross(area.width() - (view.paged ? ScrollPanel_BarWidth() : 0)) - air;
    const std::int64_t height = full.UnitsDown(area.height()) - air;
    const std::int64_t content_height =
        std::max<std::int64_t>(1, view.paged ? view.page_metrics.paper.cy : view.total_height);
    // Fit only makes smaller: a drawing with room to spare stays at full zoom.
    if (view.total_width <= width && content_height <= height) return ViewFullZoom;
    // The tighter direction decides: 5000 free for a width of 10000 gives half the full zoom.
    // View_Relayout has raised total_width above 0 before it comes here.
    return CutToInt(std::clamp<std::int64_t>(
        std::min(width * ViewFullZoom / view.total_width, height * ViewFullZoom / content_height),
        kSmallestZoom, kLargestZoom));
}

Rect AreaFor(const ViewState& view) {
    if (view.embedded) return Window_ClientRect(Window_Parent(view.window));
    Rect area;
    Window_SendMessage(view.owner->main_window, MAIN_GET_VIEW_AREA, 0, AsParam(&area));
    return area;
}

void CoverScreen(ViewState& view) {
    ScreenDevice screen;
    const Scale scale(screen, view.zoom);
    const Size pixels{DC_Capabilities(screen, HORZRES), DC_Capabilities(screen, VERTRES)};
    view.window_size = {CutToInt(scale.UnitsAcross(pixels.cx)), CutToInt(scale.UnitsDown(pixels.cy))};
    Window_Move(view.window, 0, 0, pixels.cx, pixels.cy);
    Ui_CoverScreen(view.window);
}

// Other windows have a view built by VIEW_REBUILD alone, as after a change of preferences.
void ShowSoon(const ViewState& view) {
    // Posted instead of sent, and not while one is waiting, so several new extents in a row end in
    // a single relayout.
    if (view.created && !view.print_only && !view.relayout_follows &&
        !Message_IsWaiting(view.window, VIEW_RELAYOUT))
        Window_PostMessage(view.window, VIEW_RELAYOUT);
}

// Moves what is painted by as much as the drawing moved.
void MovePainted(ViewState& view, Point from, Point to) {
    if (from == to) return;
    // Hidden first, or the outlines would be moved along with what is painted. The uncovered strip
    // is painted before they return.
    View_HideOutlines(view);
    ScrollWindow(view.window, to.x - from.x, to.y - from.y);
    Window_Update(view.window);
    View_ShowOutlines(view);
}

// What the window shows with that place in its middle, moved as far as needed to waste no room on empty
// paper: a chart that fits is seen whole.
Rect WindowAround(const ViewState& view, const Rect& place) {
    constexpr int border = 480;
    const auto first = [](int from, int to, int window, int begin, int length) {
        begin -= border, length += 2 * border;
        if (length <= window) return begin + (length - window) / 2;
        // A place longer than the window is shown from its start, a shorter one in the middle, and
        // neither past the border. For content of 9040 from 0, a window of 4000 and a place from
        // 8000 to 9000, the middle would begin at 6500 and is held at 5520.
        return std::clamp(to - from > window ? from : (from + to - window) / 2, begin,
                          begin + length - window);
    };
    const Size window = view.window_size;
    const int left = first(place.left, place.right, window.cx, view.origin.x, view.content.cx);
    const int top = first(place.top, place.bottom, window.cy, view.origin.y, view.content.cy);
    return {left, top, left + window.cx, top + window.cy};
}

}  // namespace

int View_PagesFor(const ViewState& view, int width) {
    const PageMetrics& page = view.page_metrics;
    return PagesFor(width, page.margins.left + page.margins.right, page.paper.cx, page.printable.cx,
                    page.overlap.cx, page.join_across);
}

// False means too large for the drawing library; the sizes are stored and the relayout is asked
// for all the same.
bool View_SetExtent(ViewState& view, int width, int height) {
    SetWidth(view, width);
    SetHeight(view, height, 1);
    ShowSoon(view);
    return !view.too_wide && !view.too_tall;
}

bool View_SetExtentPages(ViewState& view, int width, int pages_down) {
    SetWidth(view, width);
    SetHeight(view, 0, pages_down);
    ShowSoon(view);
    return !view.too_wide && !view.too_tall;
}

// The title takes room before the content, so the origin moves back by its size, and its width is
// returned. Unlike View_SetExtent, this posts no VIEW_RELAYOUT.
int View_SetContentRect(ViewState& view, const Rect& content) {
    const PageMetrics& page = view.page_metrics;
    const Size largest = G32_GetMax100thInches(view.measuring.get());
    Size size{content.width(), content.height()};
    const Size title = View_Services().measure_title(view, size);
    view.content = size;
    view.origin = {content.left - title.cx, content.top - title.cy};

    const int beside = page.margins.left + page.margins.right, above = page.margins.top + page.margins.bottom;
    const std::int64_t across = Settle(
        view.centring.x, view.origin.x, size.cx,
        {page.paper.cx, beside, page.printable.cx, page.overlap.cx, page.join_across, view.center_across});
    view.pages_across = CutToInt(across);
    view.total_width = Total(size.cx, beside, across, page.printable.cx, page.overlap.cx, page.join_across);
    view.too_wide = TooLarge(view.total_width, largest.cx);

    const std::int64_t down =
        Settle(view.centring.y, view.origin.y, size.cy,
               {page.paper.cy, above, page.printable.cy, page.overlap.cy, page.join_down, view.center_down});
    view.pages_down = CutToInt(down);
    view.total_height = Total(size.cy, above, down, page.printable.cy, page.overlap.cy, page.join_down);
    view.too_tall = TooLarge(view.total_height, largest.cy);
    return title.cx;
}

// ---- the mapping ----

void View_SetZoomMapping(Device device, int zoom) {
    const Scale scale(device, zoom);
    DC_SetMapping(device, {{}, {ViewInch, ViewInch}, {}, {scale.x, scale.y}});
}

void View_PrepareDevice(const ViewState& view, Device device, int page) {
    const Scale scale(device, view.zoom);
    DC_SetMapping(device, {{}, {ViewInch, ViewInch}, OriginPixel(view, scale, page), {scale.x, scale.y}});
}

ViewPoint View_DeviceToLogical(const ViewState& view, Point pixel) {
    ScreenDevice screen;
    View_PrepareDevice(view, screen);
    if (!ShownAsPages(view)) {
        const Point point = G32_DPtoLP(screen, pixel);
        return {point.x, point.y, 0};
    }
    const int last = std::min(View_LastVisiblePage(view), view.pages_down);
    // Tries the visible pages, each with its own mapping, and takes the first whose sheet holds
    // the point. A point that lies on none goes to the last page, which also ends the loop.
    for (int page = View_TopPage(view);; ++page) {
        View_PrepareDevice(view, screen, page);
        const Point point = G32_DPtoLP(screen, pixel);
        // y counts from below the header, which View_LogicalToDevice adds back.
        const int y = point.y - view.header_height;
        if ((y >= 0 && y <= view.page_metrics.paper.cy) || page >= last) return {point.x, y, page};
    }
}

Point View_LogicalToDevice(const ViewState& view, ViewPoint point) {
    ScreenDevice screen;
    View_PrepareDevice(view, screen, point.page);
    return G32_LPtoDP(screen, Point{point.x, point.y + (ShownAsPages(view) ? view.header_height : 0)});
}

Rect View_RectToDevice(const ViewState& view, const ViewPlace& place) {
    const Point a = View_LogicalToDevice(view, {place.rect.left, place.rect.top, place.page});
    const Point b = View_LogicalToDevice(view, {place.rect.right, place.rect.bottom, place.page});
    return {a.x, a.y, b.x, b.y};
}

ViewPoint View_WindowCentre(const ViewState& view) {
    const Rect client = Window_ClientRect(view.window);
    return View_DeviceToLogical(view, {client.width() / 2, client.height() / 2});
}

int View_TopPage(const ViewState& view) {
    // Counts from 1: with paper of 1000, scroll positions 0 to 999 are page 1 and 1000 is page 2.
    return CutToInt(View_GetScrollPos(view).y / std::max(1, view.page_metrics.paper.cy) + 1);
}

int View_LastVisiblePage(const ViewState& view) {
    if (view.zoom_level == 0) return View_TopPage(view);
    // One more than fits, since the window may begin in the middle of a page: 1500 on paper of
    // 1000, scrolled to 900, reaches 2400 and so page 3. The result may pass pages_down, which
    // View_DeviceToLogical limits itself.
    return View_TopPage(view) +
           CutToInt(Ceiling(view.window_size.cy, std::max(1, view.page_metrics.paper.cy)));
}

// ---- the window ----

void View_Relayout(ViewState& view, bool keep_centre, int previous_level) {
    // FitZoom divides by the total width, which may still be 0 before an extent is set.
    if (view.total_width <= 0) view.total_width = 100;
    if (view.total_height <= 0) view.total_height = 100;
    if (view.full_screen) return CoverScreen(view);

    ScreenDevice screen;
    const ScrollPosition before = View_GetScrollPos(view);
    const ScrollPosition centre{before.x + view.window_size.cx / 2, before.y + view.window_size.cy / 2};
    const Rect area = AreaFor(view);
    view.zoom = view.zoom_level ? view.zoom_level * 100 : FitZoom(view, Scale(screen, ViewFullZoom), area);
    const Scale scale(screen, view.zoom);
    const bool whole_page = ShowsWholePage(view);

    // Either bar takes room from the other direction, which may then need one, too.
    int width = area.width(), height = area.height();
    const bool across = scale.UnitsAcross(width) < view.total_width;
    if (across) height -= ScrollPanel_BarHeight();
    // The upright bar is shown in any case for whole pages, as it leads from page to page.
    if (whole_page || scale.UnitsDown(height) < view.total_height) {
        width -= ScrollPanel_BarWidth();
        if (!across && scale.UnitsAcross(width) < view.total_width) height -= ScrollPanel_BarHeight();
    }
    const std::int64_t page_height = std::max(1, view.page_metrics.paper.cy);
    const std::int64_t range_across = view.total_width - scale.UnitsAcross(width);
    // Showing whole pages, the range ends at the start of the last one: three sheets of 1000
    // scroll from 0 to 2000.
    const std::int64_t range_down = view.total_height - (whole_page ? page_height : scale.UnitsDown(height));
    const Rect inside{area.left, area.top, area.left + width, area.top + height};  // without the bars
    width = std::clamp(scale.PixelsAcross(view.total_width), 0, std::max(0, width));
    height =
        std::clamp(scale.PixelsDown(whole_page ? page_height : view.total_height), 0, std::max(0, height));

    ScrollPanels& panels = *view.panels;
    ScrollPanel_SetRange(panels.horizontal, 0, std::max<std::int64_t>(0, range_across));
    ScrollPanel_SetRange(panels.vertical, 0, std::max<std::int64_t>(0, range_down));
    ScrollPanel_Place(panels, area);

    Window_Invalidate(view.window);
    Window_Move(view.window, (inside.left + inside.right - width) / 2,
                (inside.top + inside.bottom - height) / 2, width, height);
    // Set from the pixels finally used, and before the scrolling below, which reads it.
    view.window_size = {CutToInt(scale.UnitsAcross(width)), CutToInt(scale.UnitsDown(height))};
    ScrollPanel_SetPage(panels.horizontal, view.window_size.cx);
    ScrollPanel_SetPage(panels.vertical, view.window_size.cy);

    if (whole_page) {
        // Back to the start of the page: 2500 on sheets of 1000 becomes 2000.
        View_SetScrollPos(view, {before.x, before.y / page_height * page_height});
    } else if (keep_centre) {
        // The old middle stays in the middle: from position 0, a window that shrinks from 4000 to
        // 2000 units begins at 1000.
        View_SetScrollPos(view, {centre.x - view.window_size.cx / 2, centre.y - view.window_size.cy / 2});
        // At Fit the old middle tells nothing about the place that matters, so the chart's home is
        // shown instead.
        if (previous_level == 0) View_ShowEnd(view, ViewHome);
        // A report stays on the page that filled the window.
        if (previous_level == 0 && view.paged && !view.one_drawing && before.y > 0)
            View_SetScrollPos(view, {View_GetScrollPos(view).x, before.y});
    }
    View_Services().update_toolbar(*view.owner);
    Window_Update(view.window);
    if (!view.print_only) ScrollPanel_Refresh(panels);
}

int View_StoredZoom(const ViewState& view) {
    constexpr int full = 100;
    const FamilyFile* file = view.owner->file.get();
    if (!file || view.full_screen) return full;
    const std::int64_t level = Style_GetValue(*file, view.style, Opt::Zoom);
    const bool sound = level == 0 || (level * 100 >= kSmallestZoom && level * 100 <= kLargestZoom);
    return sound ? static_cast<int>(level) : full;
}

void View_SetZoom(ViewState& view, int level) {
    if (level == view.zoom_level) return;
    const int before = std::exchange(view.zoom_level, level);
    if (FamilyFile* file = view.owner->file.get()) {
        Undo_BeginAction(*file, Undo::Zoom);
        Style_SetValue(*file, view.style, Opt::Zoom, level);
    }
    View_Relayout(view, true, before);
}

// ---- scrolling ----

ScrollPosition View_GetScrollPos(const ViewState& view) {
    return view.panels ? ScrollPosition{view.panels->horizontal.position, view.panels->vertical.position}
                       : ScrollPosition();
}

void View_SetScrollPos(ViewState& view, ScrollPosition position) {
    ScrollPanel_SetPos(view.panels->vertical, position.y);
    ScrollPanel_SetPos(view.panels->horizontal, position.x);
}

bool View_Scroll(ViewState& view, bool vertical, int code, std::int64_t thumb) {
    constexpr int line = 600;
    const PageMetrics& metrics = view.page_metrics;
    ScrollPanel& panel = view.panels->Get(vertical);
    const int window = vertical ? view.window_size.cy : view.window_size.cx;
    const int page = !vertical    ? metrics.printable.cx - metrics.overlap.cx
                     : view.paged ? metrics.paper.cy
                                  : metrics.printable.cy - metrics.overlap.cy;
    std::int64_t delta = 0;
    switch (code) {
        case SB_LINEUP: delta = -line; break;
        case SB_LINEDOWN: delta = line; break;
        case SB_PAGEUP: delta = -window / 2; break;
        case SB_PAGEDOWN: delta = window / 2; break;
        case SB_PREVIOUSPAGE: delta = -page; break;
        case SB_NEXTPAGE: delta = page; break;
        case SB_THUMBTRACK: return false;  // until the thumb is let go
        case SB_THUMBPOSITION: delta = thumb - panel.position; break;
        case SB_ENDSCROLL:
            Window_Update(view.window);
            if (!view.print_only) ScrollPanel_Refresh(*view.panels);
            return false;
    }
    if (vertical && ShowsWholePage(view)) {
        const std::int64_t height = std::max(1, metrics.paper.cy);
        // A smaller step grows to a whole page: on sheets of 1000, 600 down becomes 1000 and 600
        // up becomes -1000. A delta of 0 stays 0.
        delta = (delta < 0 ? Floor(delta, height) : Ceiling(delta, height)) * height;
    }
    const std::int64_t before = panel.position;
    ScreenDevice screen;
    const Scale scale(screen, view.zoom);
    // Page 1 is measured before and after, not the top page, which may change while scrolling and
    // hide the way moved.
    const Point from = OriginPixel(view, scale, 1);
    ScrollPanel_SetPos(panel, before + delta);
    if (panel.position == before) return false;
    MovePainted(view, from, OriginPixel(view, scale, 1));
    return true;
}

void View_ScrollIntoView(ViewState& view, const ViewPlace& place) {
    const PageMetrics& metrics = view.page_metrics;
    const Rect rect = place.rect.moved(
        metrics.margins.left + view.centring.x,
        metrics.margins.top + view.centring.y + (ShownAsPages(view) ? view.header_height : 0));
    const Size window = view.window_size;
    ScrollPosition to{rect.width() > window.cx ? rect.left : (rect.left + rect.right - window.cx) / 2,
                      rect.height() > window.cy ? rect.top : (rect.top + rect.bottom - window.cy) / 2};
    if (view.paged) {
        const std::int64_t height = std::max(1, metrics.paper.cy);
        const std::int64_t page = place.which == ViewLast ? view.total_height / height : place.page;
        // Page 0 counts as 1. The sheets before are added: page 3 on sheets of 1000 gives 2000,
        // plus the place on the page unless whole pages are shown.
        to.y = (std::max<std::int64_t>(page, 1) - 1) * height + (ShowsWholePage(view) ? 0 : to.y);
    }
    ScreenDevice screen;
    const Scale scale(screen, view.zoom);
    const Point from = OriginPixel(view, scale, 1);
    View_SetScrollPos(view, to);
    MovePainted(view, from, OriginPixel(view, scale, 1));
    if (!view.print_only) ScrollPanel_Refresh(*view.panels);
}

void View_ShowEnd(ViewState& view, ViewEnd which) {
    ViewPlace place{.which = which};
    // An empty view isn't asked and goes to the default place. If the window answers 0, nothing
    // scrolls.
    if (!view.empty && !Window_SendMessage(view.window, VIEW_GET_END, 0, AsParam(&place))) return;
    if (!view.empty && !view.paged) place.rect = WindowAround(view, place.rect);
    View_ScrollIntoView(view, place);
}
