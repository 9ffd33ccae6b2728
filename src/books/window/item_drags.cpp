// Dragging in the Books window: something into the book, an item to another place, or to the saved views.

#include <cstdlib>

#include "books/window/books_view.h"
#include "platform/ui/windows/input.h"

namespace {

constexpr int kStartDistance = 3;

// The list itself selects whatever the mouse is dragged over, until it hears that the button is up.
void EndOwnTracking(Window list, Point point) {
    Window_CallProcedure(reinterpret_cast<WindowProc>(Window_GetLong(list, SLOT_USER)), list, WM_LBUTTONUP, 0,
                         MakeLong(point.x, point.y));
}

bool CanGoTo(const BooksViewState& view, ListRow from, int list) {
    if (list == OutlineList) return true;
    return from.list == OutlineList && BookList_CanBeSavedView(view.outline.at(from.row).kind);
}

// Beyond its top and bottom a list scrolls.
std::optional<ListRow> FindTarget(const BooksViewState& view, Window source, Point point) {
    for (const int id : {OutlineList, AvailableList}) {
        const Window list = view.Control(id);
        const Point at = Window_MapPoint(source, list, point);
        const Rect client = Window_ClientRect(list);
        if (at.x < 0 || at.x >= client.right || !CanGoTo(view, view.dragged->from, id)) continue;
        if (!client.contains(at)) Window_SendMessage(list, WM_VSCROLL, at.y < 0 ? SB_LINEUP : SB_LINEDOWN);
        const int row = BooksView_RowAt(list, {at.x, std::clamp(at.y, 0, client.bottom - 1)});
        return ListRow{id, list == source ? std::min(row, ListBox_Count(list) - 1) : row};
    }
    return std::nullopt;
}

void ShowTarget(BooksViewState& view, std::optional<ListRow> target) {
    Cursor_Show(!target                                   ? Cursor_Load("VKWCurNoDrop")
                : target->list == view.dragged->from.list ? CURSOR_SIZENS
                                                          : CURSOR_HAND);
    if (std::exchange(view.dragged->target, target) == target) return;
    for (const int id : {OutlineList, AvailableList}) Window_Invalidate(view.Control(id));
}

void OnPress(BooksViewState& view, Window list, Point point) {
    const ListRow row{Window_Id(list), BooksView_RowAt(list, point)};
    view.dragged.reset();
    if (!view.CanChange() || row.row >= ListBox_Count(list)) return;
    if (row.list == OutlineList || view.available.at(row.row).kind != BookSeparator)
        view.dragged = {row, point};
}

bool OnMove(BooksViewState& view, Window list, Point point) {
    BooksDrag& drag = *view.dragged;
    if (!drag.moving) {
        if (std::abs(point.x - drag.start.x) <= kStartDistance &&
            std::abs(point.y - drag.start.y) <= kStartDistance)
            return true;
        drag.moving = true;
        EndOwnTracking(list, drag.start);
        Capture_Set(list);
    }
    ShowTarget(view, FindTarget(view, list, point));
    return true;
}

bool OnRelease(BooksViewState& view, Window list, Point point) {
    if (!view.dragged->moving) return view.dragged.reset(), false;
    const ListRow from = view.dragged->from;
    const std::optional<ListRow> to = FindTarget(view, list, point);
    ShowTarget(view, std::nullopt);
    view.dragged.reset();
    Capture_Release();
    Cursor_Show(CURSOR_ARROW);
    if (to) BooksView_Drop(view, from, *to);
    return true;
}

}  // namespace

int BooksView_RowAt(Window list, Point point) {
    int row = static_cast<int>(Window_SendMessage(list, LB_GETTOPINDEX));
    for (Rect rect; row < ListBox_Count(list); ++row) {
        Window_SendMessage(list, LB_GETITEMRECT, row, AsParam(&rect));
        if (point.y < rect.bottom) break;
    }
    return row;
}

bool BooksView_OnListMouse(BooksViewState& view, Window list, unsigned message, Point point) {
    if (message == WM_LBUTTONDOWN) return OnPress(view, list, point), false;
    if (!view.dragged || view.dragged->from.list != Window_Id(list)) return false;
    return message == WM_MOUSEMOVE ? OnMove(view, list, point) : OnRelease(view, list, point);
}
