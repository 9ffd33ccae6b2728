// Dragging in the Books window: something into the book, an item to another place, or to the saved views.

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "books/window/books_view.h"
#include "platform/ui/windows/input.h"

namespace {

constexpr int kStartDistance = 3, kFrameHeight = 16, kFrameLine = 2;

// The list itself selects whatever the mouse is dragged over, until it hears that the button is up.
void EndOwnTracking(Window list, Point point) {
    // SLOT_USER holds the list's own procedure, put there by BooksView_CreateList. It is called
    // directly because a button-up sent through BooksView_ListProc would reach OnRelease and end
    // the drag that is just starting.
    Window_CallProcedure(reinterpret_cast<WindowProc>(Window_GetLong(list, SLOT_USER)), list, WM_LBUTTONUP, 0,
                         MakeLong(point.x, point.y));
}

// Anything may be dropped on the outline. The other list takes only outline items, and of those
// only the kinds that can be saved views.
bool CanGoTo(const BooksViewState& view, BookRow from, int list) {
    if (list == OutlineList) return true;
    return from.list == OutlineList && BookList_CanBeSavedView(view.outline.at(from.row).kind);
}

// Beyond its top and bottom a list scrolls.
std::optional<BookRow> FindTarget(const BooksViewState& view, Window source, Point point) {
    for (const int id : {OutlineList, AvailableList}) {
        const Window list = view.Control(id);
        const Point at = Window_MapPoint(source, list, point);
        const Rect client = Window_ClientRect(list);
        // Only the horizontal position chooses the list, so the mouse may run above or below it.
        // Where neither list fits, the result is empty and nothing can be dropped.
        if (at.x < 0 || at.x >= client.right || !CanGoTo(view, view.dragged->from, id)) continue;
        if (!client.contains(at)) Window_SendMessage(list, WM_VSCROLL, at.y < 0 ? SB_LINEUP : SB_LINEDOWN);
        // With y held inside the list, a mouse above it means the first visible row and one below
        // it the last.
        const int row = BooksView_RowAt(list, {at.x, std::clamp(at.y, 0, client.bottom - 1)});
        // Below the last row BooksView_RowAt gives the count. Adding to an outline of 6 may use
        // that 6 to append, but an item moved within those 6 can go no further than row 5.
        return BookRow{id, list == source ? std::min(row, ListBox_Count(list) - 1) : row};
    }
    return std::nullopt;
}

// An item that is moved within the outline has a mark there instead.
void ShowFrame(BooksViewState& view, Window source, Point point) {
    BooksDrag& drag = *view.dragged;
    const bool in_outline = point.x >= 0 && point.x < Window_ClientRect(source).right;
    if (drag.from.list == OutlineList && (in_outline || !CanGoTo(view, drag.from, AvailableList)))
        return drag.frame.reset();
    // The frame hangs from the point where the row was pressed. If that was right of the text, the
    // grip is held 5 pixels inside the frame: with a width of 120 and a press at 300 it is 115.
    const int width = BooksView_RowWidth(view, drag.from), grip = std::min(drag.start.x, width - 5);
    if (!drag.frame) drag.frame = std::make_unique<RowFrame>(view.window, Size{width, kFrameHeight});
    drag.frame->MoveTo(Window_MapPoint(source, view.window, {point.x - grip, point.y - kFrameHeight / 2}));
}

void ShowTarget(BooksViewState& view, std::optional<BookRow> target) {
    // Set on each move, because Windows sends no WM_SETCURSOR while the mouse is captured.
    Cursor_Show(!target                                   ? Cursor_Load("VKWCurNoDrop")
                : target->list == view.dragged->from.list ? CURSOR_SIZENS
                                                          : CURSOR_HAND);
    // Stores the new target and compares the old one in a single step. The lists are repainted
    // only on a change, which lets DrawDropMark remove the old mark and draw the new one.
    if (std::exchange(view.dragged->target, target) == target) return;
    for (const int id : {OutlineList, AvailableList}) Window_Invalidate(view.Control(id));
}

// A press only notes the row and the point; the list still gets the message and selects as usual.
// Separators and the space below the last row start no drag.
void OnPress(BooksViewState& view, Window list, Point point) {
    const BookRow row{Window_Id(list), BooksView_RowAt(list, point)};
    view.dragged.reset();
    if (!view.CanChange() || row.row >= ListBox_Count(list)) return;
    if (row.list == OutlineList || view.available.at(row.row).kind != BookSeparator)
        view.dragged.emplace(row, point);
}

bool OnMove(BooksViewState& view, Window list, Point point) {
    BooksDrag& drag = *view.dragged;
    if (!drag.moving) {
        // A shift of 3 pixels either way still counts as a click, and the fourth starts the drag.
        // Until then the moves are swallowed, so that the list doesn't select along the way.
        if (std::abs(point.x - drag.start.x) <= kStartDistance &&
            std::abs(point.y - drag.start.y) <= kStartDistance)
            return true;
        drag.moving = true;
        // The starting point is used so that the pressed row stays selected. The capture has to be
        // set after this, since a list box gives up the capture when it hears of the button-up.
        EndOwnTracking(list, drag.start);
        Capture_Set(list);
    }
    ShowTarget(view, FindTarget(view, list, point));
    ShowFrame(view, list, point);
    return true;
}

bool OnRelease(BooksViewState& view, Window list, Point point) {
    // It was a plain click: false lets the list have its button-up.
    if (!view.dragged->moving) return view.dragged.reset(), false;
    const BookRow from = view.dragged->from;
    const std::optional<BookRow> to = FindTarget(view, list, point);
    // Must come before the reset, as ShowTarget works on view.dragged.
    ShowTarget(view, std::nullopt);
    view.dragged.reset();
    Capture_Release();
    Cursor_Show(CURSOR_ARROW);
    // Last of all, because the drop may open dialogs and refill the lists; by then the drag, its
    // frame and the capture are gone.
    if (to) BooksView_Drop(view, from, *to);
    return true;
}

}  // namespace

// The frame is made of thin child windows: the first two are the upright edges, the others the
// level ones. They start hidden, and MoveTo shows them.
RowFrame::RowFrame(Window parent, Size size) : size_(size) {
    for (std::size_t i = 0; i < edges_.size(); ++i)
        edges_[i] = Window_CreateEx(0, "STATIC", {}, WS_CHILD | WS_DISABLED | SS_BLACKFRAME, 0, 0,
                                    i < 2 ? kFrameLine : size.cx, i < 2 ? size.cy : kFrameLine, parent, 0);
}
RowFrame::~RowFrame() { std::ranges::for_each(edges_, Window_Destroy); }

void RowFrame::MoveTo(Point corner) {
    // In the order of edges_: left, right, top, bottom. For a frame of 120 by 16 the right edge
    // stands at x 118 and the bottom one at y 14.
    const Point corners[] = {{0, 0}, {size_.cx - kFrameLine, 0}, {0, 0}, {0, size_.cy - kFrameLine}};
    for (std::size_t i = 0; i < edges_.size(); ++i) {
        Window_MoveTo(edges_[i], corner.x + corners[i].x, corner.y + corners[i].y);
        Window_Show(edges_[i]);
        Window_BringToTop(edges_[i]);
    }
}

// Rows differ in height, so each rectangle is asked for, from the first visible row down. A point
// below the last row, or in an empty list, gives the count, which callers must expect. A point
// above gives the first visible row.
int BooksView_RowAt(Window list, Point point) {
    int row = static_cast<int>(Window_SendMessage(list, LB_GETTOPINDEX));
    for (Rect rect; row < ListBox_Count(list); ++row) {
        Window_SendMessage(list, LB_GETITEMRECT, row, AsParam(&rect));
        if (point.y < rect.bottom) break;
    }
    return row;
}

// True means that the list mustn't see the message. Moves and releases count only in the list
// where the press was; whatever is neither press nor move is taken as the release, so callers may
// pass only these three messages.
bool BooksView_OnListMouse(BooksViewState& view, Window list, unsigned message, Point point) {
    if (message == WM_LBUTTONDOWN) return OnPress(view, list, point), false;
    if (!view.dragged || view.dragged->from.list != Window_Id(list)) return false;
    return message == WM_MOUSEMOVE ? OnMove(view, list, point) : OnRelease(view, list, point);
}
