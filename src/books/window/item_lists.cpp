// The two lists of the Books window: their rows, keys and right-click menus.

#include <algorithm>
#include <utility>

#include "books/window/books_view.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/controls/spoken_names.h"
#include "platform/ui/windows/input.h"
#include "storage/styles/view_type.h"
#include "texts/books.h"
#include "texts/labels.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/view/view_services.h"

namespace {

constexpr int kIconSize = 16, kIconLeft = 10, kTextLeft = 32, kDepthStep = 20, kSeparatorHeight = 8,
              kPadding = 6;

// The defaults describe a separator, which is what LookOf gives for a row that doesn't exist.
struct RowLook {
    BookItemKind kind = BookSeparator;
    int depth = 0;
};

// A negative row turns into a huge number in the cast and so counts as outside too. Depths above 1
// are drawn like 1.
RowLook LookOf(const BooksViewState& view, BookRow at) {
    const auto row = static_cast<std::size_t>(at.row);
    if (at.list == AvailableList)
        return row < view.available.size() ? RowLook{view.available[row].kind} : RowLook{};
    return row < view.outline.size() ? RowLook{view.outline[row].kind, std::min(view.outline[row].depth, 1)}
                                     : RowLook{};
}

bool IsSeparator(const BooksViewState& view, BookRow row) {
    return row.list == AvailableList && LookOf(view, row).kind == BookSeparator;
}

// A new device has the system's default font, and measuring with that would give the wrong sizes.
void SelectFontOf(Device device, Window list) {
    DC32_SelectFont(device, reinterpret_cast<Font>(Window_SendMessage(list, WM_GETFONT)));
}

// view.available and view.outline must already hold the new rows, because widths and heights are
// worked out from them while the strings are added. The scroll position is kept across the refill.
void Fill(const BooksViewState& view, int id, const std::vector<std::u16string>& titles) {
    const Window list = view.Control(id);
    const LResult top = Window_SendMessage(list, LB_GETTOPINDEX);
    ListBox_Clear(list);
    int widest = 0;
    for (const std::u16string& title : titles)
        widest = std::max(widest, BooksView_RowWidth(view, {id, ListBox_Add(list, title)}));
    // A list box doesn't measure its strings itself; without this extent it couldn't scroll
    // sideways to the end of long titles.
    Window_SendMessage(list, LB_SETHORIZONTALEXTENT, widest);
    Window_SendMessage(list, LB_SETTOPINDEX, top);
}

// Where an item that is moved within the outline would come to stand.
void DrawDropMark(const BooksViewState& view, const DrawItem& item) {
    // The mark appears only in the list where the drag began, so additions and new saved views
    // have none.
    if (!view.dragged || !view.dragged->target || view.dragged->from.list != item.id) return;
    const BookRow from = view.dragged->from, to = *view.dragged->target;
    if (to != BookRow{item.id, item.row} || from == to) return;
    // An item moved down lands below the target row, one moved up lands above it. From row 2 to
    // row 5 the line runs under row 5, from 5 to 2 over row 2.
    const int top = from.row < to.row ? item.rect.bottom - 2 : item.rect.top;
    G32_FillRect(item.device, {item.rect.left, top, item.rect.right, top + 2},
                 Brush_FromSysColor(COLOR_WINDOWTEXT));
}

void ShowPopup(BooksViewState& view, Window list, Point point) {
    Telemetry("Feature", "Rt Mouse Click");
    const BookRow row{Window_Id(list), BooksView_RowAt(list, point)};
    if (view.dragged || row.row >= ListBox_Count(list)) return;
    Focus_Set(list);
    // The row under the mouse is selected before the menu is built, since BooksView_CanRun judges
    // by the selection.
    BooksView_Select(view, row);
    const Menu popup = CreatePopupMenu();
    const auto add = [&](int command, int text, bool on = true) {
        Menu_AppendText(popup, command, String_Load(text));
        Menu_Enable(popup, command, on && view.CanChange() && BooksView_CanRun(view, command));
    };
    if (row.list == OutlineList) {
        add(CommandEditBookItem, Text::MenuEditItem);
        add(CommandItemProperties, Text::MenuItemProperties);
        // The title in row 0 can't be removed, so its entry is grey.
        add(CommandRemoveItem, Text::MenuRemoveItem, row.row > 0);
    } else {
        add(CommandAddBookItem, Text::MenuAddToBook);
        add(CommandDeleteSavedView, Text::MenuDeleteSavedView);
    }
    // Not the window: it would judge the items as those of the menu bar.
    TrackPopupMenu(popup, Window_ToScreen(list, point), list);
    // The choice reaches the list as a WM_COMMAND that carries only the number, so the menu is no
    // longer needed.
    DestroyMenu(popup);
}

// True means that the key is used up and the list mustn't act on it.
bool OnKey(BooksViewState& view, int list, int key) {
    const int count = ListBox_Count(view.Control(list)), row = ListBox_GetSel(view.Control(list));
    const int step = key == VK_UP ? -1 : 1;
    switch (key) {
        case VK_RETURN:
            BooksView_OnCommand(view, list == AvailableList ? CommandAddBookItem : CommandEditBookItem);
            return true;
        case VK_DELETE:
            if (list == OutlineList) BooksView_OnCommand(view, CommandRemoveItem);
            // In the available list the key is swallowed with no effect; saved views are deleted
            // through the menu command.
            return true;
        case VK_UP:
        case VK_DOWN:
            // Arrows are left to the list unless the next row is a separator, which is jumped
            // over. The ends of the available list count as separators too: Up on row 0 looks at
            // row -1, finds row -2 out of range, and is used up without moving.
            if (row < 0 || !IsSeparator(view, {list, row + step})) return false;
            if (row + 2 * step >= 0 && row + 2 * step < count) BooksView_Select(view, {list, row + 2 * step});
            return true;
    }
    return false;
}

// Stands in front of the list box's own procedure for both lists. Returning 0 keeps a message from
// it; the rest is handed on at the end.
LResult BooksView_ListProc(Window list, unsigned message, WParam wParam, LParam lParam) {
    BooksViewState& view = BooksView_Of(Window_Parent(list));
    if (BooksView_MoveFocus(view, list, message, wParam)) return 0;
    switch (message) {
        case WM_KEYDOWN:
            // Keys are ignored during a drag, since a deletion or addition would shift the rows
            // that the drag has noted.
            if (view.dragged && view.dragged->moving) return 0;
            if (OnKey(view, Window_Id(list), static_cast<int>(wParam))) return 0;
            break;
        case WM_CHAR:
            // WM_KEYDOWN has dealt with Return already, and its character would only start the
            // list's search by typed letters.
            if (wParam == u'\r') return 0;
            break;
        // Comes from the popup menu, which names the list as its owner.
        case WM_COMMAND: BooksView_OnCommand(view, LoWord(wParam)); return 0;
        case WM_RBUTTONDOWN: return 0;
        case WM_RBUTTONUP: ShowPopup(view, list, PointOf(lParam)); return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONUP:
        case WM_MOUSEMOVE:
            if (BooksView_OnListMouse(view, list, message, PointOf(lParam))) return 0;
            break;
    }
    const auto own = reinterpret_cast<WindowProc>(Window_GetLong(list, SLOT_USER));
    return Window_CallProcedure(own, list, message, wParam, lParam);
}

}  // namespace

void BooksView_CreateList(BooksViewState& view, int id, Font font) {
    // Variable owner drawing lets separators be lower than other rows. LBS_HASSTRINGS makes the
    // list keep the titles, which measuring and drawing read back from it.
    constexpr unsigned style = WS_CHILD | WS_VISIBLE | WS_BORDER | WS_VSCROLL | WS_HSCROLL | WS_TABSTOP |
                               LBS_NOTIFY | LBS_OWNERDRAWVARIABLE | LBS_HASSTRINGS | LBS_NOINTEGRALHEIGHT;
    const Window list =
        Window_CreateEx(0, Label(Name::ListBoxClass), {}, style, 0, 0, 100, 100, view.window, id);
    Window_SendMessage(list, WM_SETFONT, AsParam(font));
    // Setting the procedure gives back the former one, which is kept in SLOT_USER for
    // BooksView_ListProc and EndOwnTracking.
    Window_SetLong(list, SLOT_USER, reinterpret_cast<LParam>(Window_SetProcedure(list, BooksView_ListProc)));
}

void BooksView_ReloadLists(BooksViewState& view) {
    const FamilyFile& file = view.file();
    // Read before the lists are cleared, and set again at the end.
    const BookRow selected = BooksView_GetSelection(view);
    // A first filling, or a change from or to no book, adds nothing to the history below.
    const RecordNo before = std::exchange(view.shown_book, BookList_GetCurrent(file));
    // Another one took the place of a deleted book, or Undo brought that back.
    if (before && view.shown_book && before != view.shown_book)
        View_Services().add_to_history(*view.owner, BooksView, view.owner->individual, view.owner->marriage);
    // Both vectors are replaced before either list is filled, because Fill needs them for depths
    // and heights.
    view.available = BookList_GetAvailable(file, view.shown_book, view.owner->individual);
    view.outline = Book_GetEntries(file, view.shown_book);

    std::vector<std::u16string> titles;
    for (const AvailableItem& item : view.available) titles.push_back(item.title);
    Fill(view, AvailableList, titles);
    titles.clear();
    for (const BookEntry& entry : view.outline) titles.push_back(Book_GetItemTitle(file, entry.item));
    Fill(view, OutlineList, titles);
    // Screen readers thus hear which book the outline belongs to.
    Control_SetSpokenName(view.Control(OutlineList), Text_Format(String_Load(Text::OutlineTitle),
                                                                 {Book_GetTitle(file, view.shown_book)}));
    // If the lists have become shorter, the old row is clamped: row 7 of a list that now has 6
    // rows becomes row 5.
    BooksView_Select(view, selected);
    Window_Invalidate(view.window);
}

void BooksView_Select(BooksViewState& view, BookRow row) {
    if (row.list == OutlineList && view.outline.empty()) row = {};
    row.row = std::clamp(row.row, 0, ListBox_Count(view.Control(row.list)) - 1);
    // A separator can't stay selected, so the entry above it is taken.
    if (row.row > 0 && IsSeparator(view, row)) --row.row;
    // Clearing the other list keeps a single selection for both, on which BooksView_GetSelection
    // and the commands rely.
    ListBox_SetSel(view.Control(row.list == OutlineList ? AvailableList : OutlineList), -1);
    ListBox_SetSel(view.Control(row.list), row.row);
    // A list box sends no notification when its selection is set by a message, so the buttons have
    // to be brought up to date here.
    BooksView_UpdateButtons(view);
}

// The outline goes first. With nothing selected anywhere the answer is row 0 of the available
// list, whereas BooksView_SelectedIn would report nothing.
BookRow BooksView_GetSelection(const BooksViewState& view) {
    if (const int row = ListBox_GetSel(view.Control(OutlineList)); row >= 0) return {OutlineList, row};
    return {AvailableList, std::max(ListBox_GetSel(view.Control(AvailableList)), 0)};
}

std::optional<std::size_t> BooksView_SelectedIn(const BooksViewState& view, int list) {
    const int row = ListBox_GetSel(view.Control(list));
    return row >= 0 ? std::optional<std::size_t>(row) : std::nullopt;
}

// Must agree with the offsets in BooksView_DrawItem. At depth 1 a text of 80 pixels gives 32 + 20
// + 80 = 132. The text is read from the list, so the row must have been added already.
int BooksView_RowWidth(const BooksViewState& view, BookRow row) {
    const Window list = view.Control(row.list);
    const ScreenDevice device;
    SelectFontOf(device, list);
    return kTextLeft + kDepthStep * LookOf(view, row).depth +
           G32_GetTextExtentPoint(device, ListBox_GetText(list, row.row)).cx;
}

void BooksView_MeasureItem(const BooksViewState& view, MeasureItem& item) {
    const ScreenDevice device;
    SelectFontOf(device, view.Control(item.id));
    // Row 0 has full height whatever it is. The others make room for the taller of text and icon:
    // a font 13 high gives 16 + 6 = 22, one 20 high gives 26.
    item.height = item.row > 0 && IsSeparator(view, {item.id, item.row})
                      ? kSeparatorHeight
                      : std::max(DC_GetTextMetrics(device).height, kIconSize) + kPadding;
}

void BooksView_DrawItem(const BooksViewState& view, const DrawItem& item) {
    // Windows asks for row -1 when an empty list has the focus.
    if (item.row < 0) return;
    const Rect& rect = item.rect;
    const int middle = (rect.top + rect.bottom) / 2;
    if (IsSeparator(view, {item.id, item.row})) {
        G32_FillRect(item.device, {rect.left, middle, rect.right, middle + 1},
                     Brush_FromSysColor(COLOR_BTNSHADOW));
        return DrawDropMark(view, item);
    }
    const RowLook look = LookOf(view, {item.id, item.row});
    const int left = rect.left + kDepthStep * look.depth;
    const bool selected = item.state & ODS_SELECTED;
    // The pictures are drawn for the list's own background.
    const Rect words{left + kTextLeft - 3, rect.top, rect.right, rect.bottom};
    // The whole row is painted first, which wipes out an earlier highlight.
    G32_FillRect(item.device, rect, Brush_FromSysColor(COLOR_WINDOW));
    if (selected) G32_FillRect(item.device, words, Brush_FromSysColor(COLOR_HIGHLIGHT));
    // The icons lie side by side in one bitmap, so number 3 begins at x 48.
    const Rect cell{0, 0, kIconSize, kIconSize};
    Bitmap_PaintPart(item.device, cell.moved(left + kIconLeft, middle - kIconSize / 2), *view.icons,
                     cell.moved(kIconSize * BookKind_GetIcon(look.kind), 0));
    DC_SetBkMode(item.device, TRANSPARENT);
    DC_SetTextColor(item.device, GetSysColor(selected ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
    DC_ExtTextOut(item.device, left + kTextLeft, middle - DC_GetTextMetrics(item.device).height / 2, 0,
                  nullptr, ListBox_GetText(item.window, item.row));
    if (item.state & ODS_FOCUS) G32_DrawFocusRect(item.device, words);
    // Drawn last, so that neither background nor text covers the mark.
    DrawDropMark(view, item);
}
