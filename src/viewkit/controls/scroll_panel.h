#pragma once
// The scroll bars of a view. They lie along the edges of the view area, outside the view's window, with
// buttons for a whole page at their ends. Positions are the view's own units and may be of any size.

#include <cstdint>
#include <memory>

#include "platform/ui/windows/window.h"

// Scrolls by a page; beside the SB_ codes of message.h.
enum : int { SB_NEXTPAGE = 32534, SB_PREVIOUSPAGE = 32535 };

struct ScrollPanel {
    Window window = nullptr;
    Window bar = nullptr;
    Window back = nullptr;
    Window forward = nullptr;
    Window owner = nullptr;  // the view
    bool vertical = false;
    std::int64_t position = 0;
    std::int64_t minimum = 0;
    std::int64_t maximum = 0;
    std::int64_t page = 0;  // the thumb's size in the same units

    bool shown() const { return minimum < maximum; }
};

struct ScrollPanels {
    ScrollPanel vertical;
    ScrollPanel horizontal;

    ScrollPanels() = default;
    ~ScrollPanels();  // with their windows
    ScrollPanels(const ScrollPanels&) = delete;
    ScrollPanels& operator=(const ScrollPanels&) = delete;
    ScrollPanel& Get(bool is_vertical) { return is_vertical ? vertical : horizontal; }
};

// Hidden until they have a range. The view gets WM_VSCROLL and WM_HSCROLL with lParam 0, wParam an SB_ code
// and the thumb's place << 16 (ScrollPanel_FromProportional).
std::unique_ptr<ScrollPanels> ScrollPanel_CreatePair(Window parent, Window view);

void ScrollPanel_SetPos(ScrollPanel& panel, std::int64_t position);  // within the range
void ScrollPanel_SetRange(ScrollPanel& panel, std::int64_t minimum, std::int64_t maximum);
void ScrollPanel_SetPage(ScrollPanel& panel, std::int64_t page);
// The position that a place of the thumb stands for.
std::int64_t ScrollPanel_FromProportional(const ScrollPanel& panel, int thumb);

// Shows those that have a range, repainted, and hides the others.
void ScrollPanel_Refresh(ScrollPanels& panels);
// Along the right and bottom edge of the area, in the parent's client coordinates.
void ScrollPanel_Place(ScrollPanels& panels, const Rect& area);

int ScrollPanel_BarWidth();   // of the vertical one
int ScrollPanel_BarHeight();  // of the horizontal one
