#pragma once
// Where things are in a view: logical units, zoom, pages, scrolling.
//
// A view draws in logical units of 1/2400 inch at every zoom. A chart is one drawing, cut into pages when it
// is printed; a report is a column of pages, and y begins anew on each, below its header. Everything, the
// drawing and the mouse, goes through the one mapping of View_PrepareDevice.

#include <algorithm>
#include <climits>
#include <cstdint>

#include "viewkit/view/view_state.h"

// Sizes are worked out in 64 bits; one that a device can't take ends at its limit and doesn't wrap.
inline int CutToInt(std::int64_t value) {
    return static_cast<int>(std::clamp<std::int64_t>(value, INT_MIN, INT_MAX));
}

// ---- the content's size: a kind tells it when it answers VIEW_REBUILD or VIEW_LAYOUT_AGAIN ----

// False when it is larger than can be drawn.
bool View_SetExtent(ViewState& view, int width, int height);           // a chart
bool View_SetExtentPages(ViewState& view, int width, int pages_down);  // a report
// A chart that doesn't begin at (0, 0). Makes room for the chart's title; answers what it takes at the left.
int View_SetContentRect(ViewState& view, const Rect& content);
int View_PagesFor(const ViewState& view, int width);  // pages across

// ---- the mapping ----

// 2400 units to the inch at a zoom in 1/100 percent; (0, 0) is pixel (0, 0).
void View_SetZoomMapping(Device device, int zoom);
// For a window's device: the zoom and where the view is scrolled to. In a paged view the given page, 0 the
// topmost.
void View_PrepareDevice(const ViewState& view, Device device, int page = 0);

ViewPoint View_DeviceToLogical(const ViewState& view, Point pixel);
Point View_LogicalToDevice(const ViewState& view, ViewPoint point);  // page 0: the topmost
Rect View_RectToDevice(const ViewState& view, const ViewPlace& place);
ViewPoint View_WindowCentre(const ViewState& view);

int View_TopPage(const ViewState& view);
int View_LastVisiblePage(const ViewState& view);

// ---- the window ----

// Fits the window into the view area and sets the scroll bars. `previous_level` is the zoom level before.
void View_Relayout(ViewState& view, bool keep_centre, int previous_level);
inline constexpr int ZoomLevels[] = {0, 25, 50, 75, 100, 200};  // percent; 0 fits the window
int View_StoredZoom(const ViewState& view);  // the level in the view's style; 100 where a file is damaged
// Undoable, kept in the view's style.
void View_SetZoom(ViewState& view, int level);

// ---- scrolling ----

struct ScrollPosition {
    std::int64_t x = 0;
    std::int64_t y = 0;
};
ScrollPosition View_GetScrollPos(const ViewState& view);
void View_SetScrollPos(ViewState& view, ScrollPosition position);
// By an SB_ code, as the scroll bars do. False when nothing moved.
bool View_Scroll(ViewState& view, bool vertical, int code, std::int64_t thumb = 0);
void View_ScrollIntoView(ViewState& view, const ViewPlace& place);
// The view's first or last item.
void View_ShowEnd(ViewState& view, ViewEnd which);
