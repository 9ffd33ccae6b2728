// Where the rows of a list box lie, how they scroll, and how they look.

#include <algorithm>
#include <utility>

#include "platform/ui/internal/list_box.h"
#include "platform/ui/internal/scroll_bar.h"
#include "platform/ui/windows/input.h"

namespace {

// In pixels. Tab stops are measured from the row's edge, not from behind this margin.
constexpr int TextMargin = 3;  // before a row's text
// Fixed, as the number of items behind the keys need not be known.
constexpr int KeyedThumbSize = VListThumbRange / 20;

}  // namespace

// ---- places ----

int ListBox::RowsPerColumn() const { return std::max(Client().height() / item_height_, 1); }

// In client coordinates, also for rows out of view: those above top_ get a negative y. With 5 rows
// per column and top_ at 10, row 12 lies in the first visible column, two rows down.
Rect ListBox::RectOf(int row) const {
    const Rect client = Client();
    if (style_ & LBS_MULTICOLUMN) {
        const int rows = RowsPerColumn();
        const int x = (row / rows - top_ / rows) * column_width_, y = row % rows * item_height_;
        return {x, y, x + column_width_, y + item_height_};
    }
    int y = 0;
    if (hasHeights()) {
        // Only one of the two loops runs, depending on the side of top_ on which the row lies. The
        // cost grows with the distance, so callers with many rows should stay near the view.
        for (int above = top_; above < row; ++above) y += HeightOf(above);
        for (int above = row; above < top_; ++above) y -= HeightOf(above);
    } else {
        y = (row - top_) * item_height_;
    }
    // Reaches to the right edge of the widest text or of the window, whichever is further, so that
    // a selected row is filled across its whole width.
    return {-shift_, y, std::max(client.width(), extent_ - shift_), y + HeightOf(row)};
}

// Above the list this gives the top row, and below the last row -1. With columns, y is clamped
// into the column instead, so a point under a full column still hits its last row.
int ListBox::RowAt(Point point) const {
    if (style_ & LBS_MULTICOLUMN) {
        const int rows = RowsPerColumn();
        const int column = top_ / rows + std::max(point.x, 0) / std::max(column_width_, 1);
        const int row = column * rows + std::clamp(point.y / item_height_, 0, rows - 1);
        return rows_.has(row) ? row : -1;
    }
    if (point.y < 0) return rows_.has(top_) ? top_ : -1;
    if (!hasHeights()) return rows_.has(top_ + point.y / item_height_) ? top_ + point.y / item_height_ : -1;
    int bottom = 0;
    for (int row = top_; row < rows_.count(); ++row)
        if (point.y < (bottom += HeightOf(row))) return row;
    return -1;
}

// Counts rows that fit whole, from top_ on, but at least 1, since callers divide by it and scroll
// by it. In a window 50 high, three rows of 20 give 2.
int ListBox::FittingRows() const {
    const Rect client = Client();
    if (style_ & LBS_MULTICOLUMN)
        return RowsPerColumn() * std::max(client.width() / std::max(column_width_, 1), 1);
    if (!hasHeights()) return std::max(client.height() / item_height_, 1);
    int rows = 0;
    for (int height = 0; top_ + rows < rows_.count(); ++rows)
        if ((height += HeightOf(top_ + rows)) > client.height()) break;
    return std::max(rows, 1);
}

// The furthest that top_ may go, so that the last row ends up at the bottom without empty room
// below. 23 rows in columns of 5 make 5 columns; if 3 fit, the last top is row 10.
int ListBox::LastTop() const {
    if (style_ & LBS_MULTICOLUMN) {
        const int rows = RowsPerColumn();
        const int columns = (rows_.count() + rows - 1) / rows;
        return std::max(columns - FittingRows() / rows, 0) * rows;
    }
    if (!hasHeights()) return std::max(rows_.count() - FittingRows(), 0);
    // Walks up from the end for as long as whole rows fit. In a window 50 high, 10 rows of 20 give
    // 8.
    int top = rows_.count();
    for (int height = Client().height(); top > 0 && (height -= HeightOf(top - 1)) >= 0;) --top;
    // A last row taller than the window would leave top behind the end; the clamp brings it back
    // to that row.
    return std::clamp(top, 0, std::max(rows_.count() - 1, 0));
}

// ---- scrolling ----

void ListBox::SetTop(int row) {
    row = std::clamp(row, 0, LastTop());
    // With columns top_ has to be the first row of a column, as RectOf and RowAt count from there.
    if (style_ & LBS_MULTICOLUMN) row -= row % RowsPerColumn();
    if (row == top_) return;
    // Has to be measured while top_ is still the old one. From top 5 to 7 with rows of 16 the new
    // top row lies at 32, so the contents move by -32.
    const int moved = style_ & LBS_MULTICOLUMN ? 0 : -RectOf(row).top;
    top_ = row;
    bars_stale_ = true;
    if (!redraw_) return;
    // What is still in sight is moved and only the rest painted anew. After a jump of a window's
    // height or more nothing can be kept.
    if (moved && std::abs(moved) < Client().height() && Window_IsVisible(window_))
        ScrollWindow(window_, 0, moved);
    else
        Window_Invalidate(window_);
    Settle();
}

// Scrolls no further than the row needs, and not at all if it shows whole already.
void ListBox::Show(int row) {
    if (row < top_) {
        SetTop(row);
    } else if (hasHeights()) {
        int top = row;  // as few rows away as the row needs to show whole
        for (int height = Client().height() - HeightOf(row);
             top > top_ && (height -= HeightOf(top - 1)) >= 0;)
            --top;
        SetTop(top);
    } else if (row >= top_ + FittingRows()) {
        // With room for 10 rows, row 12 makes row 3 the top. With 3 columns of 5, row 17 gives 7,
        // which SetTop rounds down to 5, so the row lands in the last column.
        SetTop(style_ & LBS_MULTICOLUMN ? row - FittingRows() + RowsPerColumn() : row - FittingRows() + 1);
    }
}

// Of a list that may be of any length the bar takes the selection along, so that what is chosen stays in
// sight. The wheel only looks.
bool ListBox::ChooseByBar(int code) {
    if (!walksByPages() || by_wheel_) return false;
    // Each code replaces the flag, so SB_ENDSCROLL learns whether the code just before it came
    // from the thumb.
    const bool dragged = std::exchange(thumb_dragged_, code == SB_THUMBTRACK || code == SB_THUMBPOSITION);
    switch (code) {
        case SB_LINEUP: return StepSelection(-1);
        case SB_LINEDOWN: return StepSelection(1);
        case SB_PAGEUP: return StepSelection(-PageStep());
        case SB_PAGEDOWN: return StepSelection(PageStep());
        case SB_TOP: return StepSelection(-rows_.count());
        case SB_BOTTOM: return StepSelection(rows_.count());
        case SB_ENDSCROLL:
            // While the thumb is dragged only the view moves, as its codes return false below. The
            // selection follows once, when the thumb is let go.
            if (dragged && rows_.count()) GoTo(top_);
            return dragged;
    }
    return false;
}

// Keyed rows come first because top_ doesn't describe them. What ChooseByBar takes must not scroll
// a second time here.
void ListBox::Scroll(int code, int position) {
    if (keyed_) return ScrollKeyed(code, position);
    if (ChooseByBar(code)) return;
    const int page = PageStep();
    switch (code) {
        case SB_LINEUP: SetTop(top_ - 1); break;
        case SB_LINEDOWN: SetTop(top_ + 1); break;
        case SB_PAGEUP: SetTop(top_ - page); break;
        case SB_PAGEDOWN: SetTop(top_ + page); break;
        case SB_TOP: SetTop(0); break;
        case SB_BOTTOM: SetTop(LastTop()); break;
        case SB_THUMBPOSITION:
        case SB_THUMBTRACK: {
            // The message has 16 bits for it; the bar knows the rest.
            const auto* frame = dynamic_cast<ScrollFrame*>(Window_Record(window_)->frame.data());
            const ScrollBar* bar =
                frame && frame->IsBarShown(SB_VERT) ? const_cast<ScrollFrame*>(frame)->Bar(SB_VERT) : nullptr;
            SetTop(bar && bar->isSliderDown() ? bar->sliderPosition() : position);
            break;
        }
    }
}

// The position counts columns in a list with columns, and pixels otherwise. With 5 rows per
// column, position 3 makes row 15 the top.
void ListBox::ScrollSideways(int code, int position) {
    const int width = Client().width();
    if (style_ & LBS_MULTICOLUMN) {
        const int rows = RowsPerColumn();
        switch (code) {
            case SB_LINEUP: SetTop(top_ - rows); break;
            case SB_LINEDOWN: SetTop(top_ + rows); break;
            case SB_PAGEUP: SetTop(top_ - FittingRows()); break;
            case SB_PAGEDOWN: SetTop(top_ + FittingRows()); break;
            case SB_THUMBPOSITION:
            case SB_THUMBTRACK: SetTop(position * rows); break;
        }
        return;
    }
    int to = shift_;
    switch (code) {
        case SB_LINEUP: to -= item_height_; break;
        case SB_LINEDOWN: to += item_height_; break;
        case SB_PAGEUP: to -= width; break;
        case SB_PAGEDOWN: to += width; break;
        case SB_TOP: to = 0; break;
        case SB_BOTTOM: to = extent_; break;
        case SB_THUMBPOSITION:
        case SB_THUMBTRACK: to = position; break;
    }
    // Stops where the right end of the widest text meets the window's edge. A list narrower than
    // its window can't shift at all.
    to = std::clamp(to, 0, std::max(extent_ - width, 0));
    if (to == shift_) return;
    shift_ = to;
    bars_stale_ = true;
    Window_Invalidate(window_);
    Settle();
}

// Brings the bars in line with the list. Changes only mark them as stale, so many changes cost one
// update. settling_ stops a nested call, since showing a bar can resize the window in the middle
// of this.
void ListBox::Settle() {
    auto* frame = dynamic_cast<ScrollFrame*>(Window_Record(window_)->frame.data());
    if (!bars_stale_ || settling_ || !frame) return;
    settling_ = true;
    const auto set = [&](int which, bool wanted, int position, int last, int page) {
        if (frame->driven[which] && which == SB_VERT) return;
        // The end of the range includes the page, as usual for Windows scroll bars: last 90 and
        // page 10 give 0 to 99, and the thumb stops at 90.
        if (wanted || frame->IsBarShown(which))
            frame->Bar(which)->SetInfo(position, 0, last + page - 1, page,
                                       SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
        // Without its style bit a bar is neither shown nor hidden here; it only gets new values if
        // it shows already.
        if (!wanted || frame->driven[which]) return;
        // Under LBS_DISABLENOSCROLL a bar with nothing to scroll stays and turns gray, instead of
        // going away and changing the width of the rows.
        if (style_ & LBS_DISABLENOSCROLL) frame->Bar(which)->setEnabled(last > 0);
        frame->ShowBar(which, last > 0 || style_ & LBS_DISABLENOSCROLL);
    };
    for (int round = 0; bars_stale_ && round < 3;
         ++round) {  // a bar that comes leaves less room, and may need the other
        // Cleared before the work, so that a change made by ShowBar can set it again and ask for
        // another round. The limit ends a bar that would come and go forever.
        bars_stale_ = false;
        const int last = LastTop();
        // Rows may have been removed or the window may have grown since top_ was set.
        if (top_ > last) top_ = last, Window_Invalidate(window_);
        if (style_ & LBS_MULTICOLUMN) {
            const int rows = RowsPerColumn();
            set(SB_HORZ, style_ & WS_HSCROLL, top_ / rows, last / rows, FittingRows() / rows);
            continue;
        }
        const int width = Client().width();
        shift_ = std::clamp(shift_, 0, std::max(extent_ - width, 0));
        set(SB_HORZ, style_ & WS_HSCROLL, shift_, std::max(extent_ - width, 0), std::max(width, 1));
        if (keyed_)
            set(SB_VERT, style_ & WS_VSCROLL, keyed_->thumb(), keyed_->showsAll() ? 0 : VListThumbRange,
                KeyedThumbSize);
        else
            set(SB_VERT, style_ & WS_VSCROLL, top_, last, FittingRows());
    }
    settling_ = false;
}

// Cuts the height to whole rows. It starts from the given height, not from the present one, so
// that repeated fits don't shrink the list. A given height of 110 with a frame of 4 and rows of 16
// becomes 100.
void ListBox::FitHeight() {
    if (style_ & (LBS_NOINTEGRALHEIGHT | LBS_OWNERDRAWVARIABLE | LBS_MULTICOLUMN) || fitting_) return;
    const WindowRecord* record = Window_Record(window_);
    const int frame = record->place.height() - Client().height();
    const int height = std::max((given_height_ - frame) / item_height_, 1) * item_height_ + frame;
    // A list that was given room for one row or less keeps its height.
    if (height == record->place.height() || given_height_ <= frame + item_height_) return;
    // Resizing can lead back here.
    fitting_ = true;
    Window_Resize(window_, record->place.width(), height);
    fitting_ = false;
}

Font ListBox::TextFont() const {
    const auto font = reinterpret_cast<Font>(Window_Record(window_)->font);
    return font ? font : Font32_Stock(SYSTEM_FONT);
}

void ListBox::SetFont(WParam font, bool repaint) {
    Window_Record(window_)->font = font;
    // The rows of an owner-drawn list keep the height they have; the font itself is stored all the
    // same.
    if (item_height_ && isOwnerDrawn()) return;
    ScreenDevice device;
    DC32_SelectFont(device, TextFont());
    const TextMetrics metrics = DC_GetTextMetrics(device);
    item_height_ = std::max(metrics.height, 1);
    // Only a default, so a width that was set before survives a new font.
    if (!column_width_) column_width_ = metrics.average_width * 15;
    if (given_height_) FitHeight();
    bars_stale_ = true;
    if (repaint) Window_Invalidate(window_);
}

// ---- painting ----

void ListBox::Changed(int from_row) {
    if (!redraw_) return;
    // Remembers whether the bars were up to date until now; if they weren't, a painting that will
    // set them has been asked for already.
    const bool first_time = !std::exchange(bars_stale_, true);
    const Rect client = Client();
    if (style_ & LBS_MULTICOLUMN || from_row <= top_) {
        Window_Invalidate(window_);
        return;
    }
    // After a removal at the end from_row may lie behind the last row. Then the last row's top is
    // taken, so that the strip below it is cleared, too.
    const int top =
        from_row >= rows_.count() && !rows_.count() ? 0 : RectOf(std::min(from_row, rows_.count() - 1)).top;
    if (top < client.bottom)
        Window_InvalidateRect(window_, {0, std::max(top, 0), client.right, client.bottom});
    else if (first_time)
        Window_InvalidateRect(window_, {0, 0, 1, 1});  // the next painting sets the scroll bars
}

void ListBox::RowChanged(int row) {
    // Of 100,000 rows that are selected at once, only those in view are worth the call.
    const bool below = !hasHeights() && !(style_ & LBS_MULTICOLUMN) && row > top_ + FittingRows();
    if (redraw_ && row >= top_ && !below) Window_InvalidateRect(window_, RectOf(row));
}

void ListBox::Paint() {
    // Comes before the paint device, because it may show a bar, move top_ or invalidate more of
    // the window.
    Settle();
    PaintDevice paint(window_);
    DC32_SelectFont(paint, TextFont());
    DC_SetBkMode(paint, TRANSPARENT);
    DC_SetTextColor(paint, GetSysColor(Window_IsEnabled(window_) ? COLOR_WINDOWTEXT : COLOR_GRAYTEXT));
    // The parent may change the text color on this device and choose the background brush. The
    // colors therefore have to be set before it is asked.
    auto back = reinterpret_cast<BrushRef>(Window_SendMessage(Window_Parent(window_), WM_CTLCOLORLISTBOX,
                                                              AsParam(static_cast<Device>(paint)),
                                                              reinterpret_cast<LParam>(window_)));
    if (!back) back = Brush_FromSysColor(COLOR_WINDOW);
    // Setting a color returns the one before it, which is how the parent's choice is read back.
    const ColorRef text = DC_SetTextColor(paint, 0);
    G32_FillRect(paint, paint.rect(), back);
    if (!redraw_) return;
    const Rect client = Client();
    for (int row = top_; row < rows_.count(); ++row) {
        const Rect rect = RectOf(row);
        // Rows come in order, so the first one beyond the edge ends the loop. With columns that
        // edge is the right one, as the rows of a column begin at the top again.
        if (style_ & LBS_MULTICOLUMN ? rect.left >= client.right : rect.top >= paint.rect().bottom) break;
        if (!Rect_Intersect(rect, paint.rect()).empty()) DrawRow(paint, row, back, text);
    }
}

void ListBox::DrawRow(Device device, int row, BrushRef back, ColorRef text) {
    const SavedDevice saved(device);
    const Rect rect = RectOf(row);
    const bool selected = isSelected(row);
    const bool focus = row == caret_ && Focus_Get() == window_;
    const bool enabled = Window_IsEnabled(window_);
    // Clipping can only narrow, so the device's state must be put back before the next row is
    // drawn.
    DC_IntersectClipRect(device, rect);
    DC_SetTextColor(device, selected && enabled ? GetSysColor(COLOR_HIGHLIGHTTEXT) : text);
    DC_SetBkColor(device, selected && enabled ? GetSysColor(COLOR_HIGHLIGHT) : Brush_GetColor(back));
    if (isOwnerDrawn()) {
        DrawItem item{ODT_LISTBOX,
                      Window_Id(window_),
                      row,
                      ODA_DRAWENTIRE,
                      (selected ? ODS_SELECTED : 0) | (focus ? ODS_FOCUS : 0) | (enabled ? 0 : ODS_DISABLED),
                      window_,
                      device,
                      rect,
                      rows_.data(row)};
        Window_SendMessage(Window_Parent(window_), WM_DRAWITEM, item.id, AsParam(&item));
        return;
    }
    if (selected && enabled) G32_FillRect(device, rect, Brush_FromSysColor(COLOR_HIGHLIGHT));
    DrawTexts(device, rect, rows_.text(row));
    if (focus && !selected) G32_DrawFocusRect(device, rect);
}

// Draws the text piece by piece between tabs. Only the last piece may end in an ellipsis; those
// before it are just clipped.
void ListBox::DrawTexts(Device device, const Rect& rect, const std::u16string& text) {
    int x = rect.left + TextMargin;
    const std::size_t first_tab = text.find(u'\t');
    if (first_tab == std::u16string::npos || !(style_ & LBS_USETABSTOPS)) {
        DC_ExtTextOutClipWithEllipsis(device, x, rect.top, ETO_CLIPPED,
                                      {x, rect.top, rect.right - 1, rect.bottom}, text);
        return;
    }
    const int standard = DC_GetTextMetrics(device).average_width * 8;
    // One stop stands for all its multiples.
    const auto next_stop = [&](int from) {
        const int offset = from - rect.left;
        if (tab_stops_.size() > 1)
            for (const int stop : tab_stops_)
                if (stop > offset) return rect.left + stop;
        // Behind the last of several stops the standard distance takes over. With a single stop of
        // 40, an offset of 95 goes on to 120. The lower bound of 1 keeps a stop of 0 from dividing
        // by zero.
        const int every = std::max(tab_stops_.size() == 1 ? tab_stops_[0] : standard, 1);
        return rect.left + (offset / every + 1) * every;
    };
    // The end itself is included, so that a text ending in a tab still reaches the return with an
    // empty last piece.
    for (std::size_t start = 0; start <= text.size();) {
        const std::size_t end = std::min(text.find(u'\t', start), text.size());
        const std::u16string_view part = std::u16string_view(text).substr(start, end - start);
        if (end == text.size())
            return void(DC_ExtTextOutClipWithEllipsis(device, x, rect.top, ETO_CLIPPED,
                                                      {x, rect.top, rect.right - 1, rect.bottom}, part));
        DC_ExtTextOut(device, x, rect.top, ETO_CLIPPED, &rect, part);
        x = next_stop(x + G32_GetTextExtentPoint(device, part).cx);
        start = end + 1;
    }
}
