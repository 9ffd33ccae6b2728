/*
 * Draws and drives a window that lists people in rows with a name and two date columns under a
 * header. Its state is a Rows record, made at WM_CREATE, kept in a slot of the window and deleted
 * at WM_NCDESTROY. Keys, clicks and the public functions change the selection through Select,
 * which scrolls the row into view and tells the parent; scroll bar, wheel and size changes go
 * straight to ScrollTo. Nothing is drawn outside Paint: the others change the state and invalidate
 * the window.
 */
#include "search/people_rows_control.h"

#include <algorithm>
#include <memory>

#include "model/field_text.h"
#include "platform/base/texts.h"
#include "platform/ui/controls.h"
#include "platform/ui/device.h"
#include "platform/ui/input.h"

namespace {

// `file` and `list` are borrowed and must live as long as the window shows them; the font isn't
// deleted here either. `selected` is -1 until a row is chosen.
struct Rows {
    const FamilyFile* file = nullptr;
    const PeopleList* list = nullptr;
    int selected = -1;
    int top = 0;
    // Wheel movement that doesn't make up a full notch of 120 yet.
    int wheel = 0;
    Font font = nullptr;
};

// Widths in percent.
struct Column {
    FIELDCODE field;
    int left, right;
};
constexpr Column kColumns[] = {{IND_NAME, 0, 52}, {IND_DATE_0, 52, 76}, {IND_DATE_1, 76, 100}};
constexpr int Gap = 6;        // pixels between columns, and at the edges
constexpr int ScrollRange = 10000;  // scroll bars tell 16 bits

// Null before WM_CREATE and after WM_NCDESTROY, so callers must check it.
Rows* RowsOf(Window window) { return FromParam<Rows>(Window_GetLong(window, SLOT_RECORD)); }

int LineHeight(Window window, const Rows& rows) {
    const ScreenDevice device(window);
    if (rows.font) DC32_SelectFont(device, rows.font);
    // Four pixels more than the font needs; DrawCell puts two of them above the text.
    return DC_GetTextMetrics(device).height + 4;
}

struct Layout {
    int line = 1;    // height
    int header = 0;  // height
    int visible = 1; // whole rows
};
Layout LayoutOf(Window window, const Rows& rows) {
    const int line = LineHeight(window, rows);
    const int header = line + 2;
    // With a height of 200, a line of 20 and a header of 22, eight rows are whole. At least 1,
    // even in a tiny window, so that the limits Select gives to clamp stay in order.
    return {line, header, std::max(1, (Window_ClientRect(window).height() - header) / line)};
}

int Count(const Rows& rows) { return rows.list ? rows.list->Count() : 0; }

void UpdateBar(Window window, const Rows& rows, int visible) {
    const int count = Count(rows);
    const int range = std::min(count, ScrollRange);
    // Longer lists are scaled down to fit the bar: with 40000 rows the factor is 0.25 and row
    // 20000 stands at 5000. OnScroll reverses this when the thumb is dragged.
    const double scale = count > ScrollRange ? double(ScrollRange) / count : 1;
    VKW_SetScrollInfo(window, SB_VERT, int(rows.top * scale), 0, std::max(0, range - 1), std::max(1, int(visible * scale)),
                      SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
    ScrollBar_Show(window, SB_VERT, count > visible);
}

void ScrollTo(Window window, Rows& rows, int top) {
    const int visible = LayoutOf(window, rows).visible;
    // Callers may pass any row, even a negative one or the count itself. A list that fits the
    // window stays at 0.
    rows.top = std::clamp(top, 0, std::max(0, Count(rows) - visible));
    UpdateBar(window, rows, visible);
    Window_Invalidate(window, false);
}

void Select(Window window, Rows& rows, int row) {
    if (Count(rows) == 0) return;
    // Brings -1 to the first row and the count to the last, which the key handling makes use of.
    row = std::clamp(row, 0, Count(rows) - 1);
    const int visible = LayoutOf(window, rows).visible;
    const bool moved = rows.selected != row;
    rows.selected = row;
    // Far jumps land in the middle, so that the neighbours are seen.
    if (row < rows.top - 1 || row > rows.top + visible)
        ScrollTo(window, rows, row - visible / 2);
    else
        ScrollTo(window, rows, std::clamp(rows.top, row - visible + 1, row));
    // Sent after the new row is stored, so the parent can ask for it with PeopleRows_GetSel.
    // Choosing the same row again sends nothing.
    if (moved) Window_SendCommand(Window_Parent(window), Window_Id(window), PEOPLE_SELECTED, window);
}

void DrawCell(Device device, const Rect& row, const Column& column, std::u16string_view text) {
    const int width = row.width();
    // In a row 500 wide the name runs from 6 to 260 and the next column starts at 266, so the gap
    // lies at the left of each cell.
    const Rect cell{row.left + width * column.left / 100 + Gap, row.top, row.left + width * column.right / 100, row.bottom};
    DC_ExtTextOutClipWithEllipsis(device, cell.left, cell.top + 2, ETO_CLIPPED, cell, text);
}

void Paint(Window window, const Rows& rows) {
    // Without validating, Windows would go on sending WM_PAINT for the same area.
    if (!Paint_Allowed()) return Window_Validate(window);
    const PaintDevice device(window);
    const Rect client = Window_ClientRect(window);
    const Layout layout = LayoutOf(window, rows);
    if (rows.font) DC32_SelectFont(device, rows.font);
    DC_SetBkMode(device, TRANSPARENT);

    const Rect header{0, 0, client.right, layout.header};
    G32_FillRect(device, header, Brush(ColorFace));
    G32_FillRect(device, {0, header.bottom - 1, client.right, header.bottom}, Brush(ColorShadow));
    DC_SetTextColor(device, Color(ColorButtonText));
    if (rows.file)
        for (const Column& column : kColumns) DrawCell(device, header, column, Field_GetCaption(rows.file, column.field, Caption::Name));

    // The whole area is filled here because WM_ERASEBKGND leaves the background alone.
    G32_FillRect(device, {0, header.bottom, client.right, client.bottom}, Brush(ColorField));
    const bool focus = Focus_Get() == window;
    // Goes on to the lower edge, so a last row that is partly visible is drawn too. Without a list
    // the count is 0 and neither pointer is used.
    for (int row = rows.top; row < Count(rows); ++row) {
        const int y = header.bottom + (row - rows.top) * layout.line;
        if (y >= client.bottom) break;
        const Rect line{0, y, client.right, y + layout.line};
        const bool selected = row == rows.selected;
        if (selected) G32_FillRect(device, line, Brush_FromSysColor(COLOR_HIGHLIGHT));
        DC_SetTextColor(device, selected ? GetSysColor(COLOR_HIGHLIGHTTEXT) : Color(ColorFieldText));
        const RecordRef person = IndRef(rows.list->At(row).individual);
        DrawCell(device, line, kColumns[0], rows.list->NameAt(row));
        for (const int date : {1, 2}) DrawCell(device, line, kColumns[date], Rec_GetFieldText(*rows.file, person, kColumns[date].field));
        if (selected && focus) G32_DrawFocusRect(device, line);
    }
    G32_FrameRect(device, client, Brush(ColorShadow));
}

void OnScroll(Window window, Rows& rows, int code, int position) {
    const int visible = LayoutOf(window, rows).visible;
    switch (code) {
        case SB_LINEUP: return ScrollTo(window, rows, rows.top - 1);
        case SB_LINEDOWN: return ScrollTo(window, rows, rows.top + 1);
        // A page moves one row less than is visible, so that one row of the old page stays in
        // sight.
        case SB_PAGEUP: return ScrollTo(window, rows, rows.top - visible + 1);
        case SB_PAGEDOWN: return ScrollTo(window, rows, rows.top + visible - 1);
        case SB_TOP: return ScrollTo(window, rows, 0);
        case SB_BOTTOM: return ScrollTo(window, rows, Count(rows));
        case SB_THUMBPOSITION:
        case SB_THUMBTRACK:
            // The position comes in 16 bits and on the bar's scale: 5000 in a list of 40000 is row
            // 20000.
            return ScrollTo(window, rows, Count(rows) > ScrollRange ? int(double(position) * Count(rows) / ScrollRange) : position);
    }
}

void OnClick(Window window, Rows& rows, Point point, bool twice) {
    const Layout layout = LayoutOf(window, rows);
    // With top 5, a header of 22 and lines of 20, a click at 65 hits row 7. Clicks on the header
    // or below the last row are dropped on the next line.
    const int row = rows.top + (point.y - layout.header) / layout.line;
    if (point.y < layout.header || row >= Count(rows)) return;
    Focus_Set(window);
    Select(window, rows, row);
    // The row is selected by now, so the parent finds the chosen one as the selection.
    if (twice) Window_SendCommand(Window_Parent(window), Window_Id(window), PEOPLE_CHOSEN, window);
}

LResult RowsProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_CREATE) Window_SetLong(window, SLOT_RECORD, AsParam(new Rows));
    Rows* rows = RowsOf(window);
    if (!rows) return Window_DefProc(window, message, wParam, lParam);
    switch (message) {
        case WM_NCDESTROY:
            // Cleared before the record goes, so that a later message finds none and gets the
            // default handling.
            Window_SetLong(window, SLOT_RECORD, 0);
            delete rows;
            break;
        case WM_SETFONT:
            rows->font = reinterpret_cast<Font>(wParam);
            Window_Invalidate(window);
            return 0;
        case WM_GETFONT: return reinterpret_cast<LResult>(rows->font);
        // Without this a dialog would use the arrow keys to move the focus between its controls.
        case WM_GETDLGCODE: return DLGC_WANTARROWS;
        case WM_ERASEBKGND: return 1;
        case WM_PAINT: Paint(window, *rows); return 0;
        case WM_SIZE: ScrollTo(window, *rows, rows->top); return 0;
        case WM_SETFOCUS:
        // The focus frame is drawn only while the window has the focus, so both changes need a
        // repaint.
        case WM_KILLFOCUS: Window_Invalidate(window, false); return 0;
        case WM_VSCROLL: OnScroll(window, *rows, LoWord(wParam), HiWord(wParam)); return 0;
        case WM_MOUSEWHEEL:
            // The cast keeps the sign, as turning down is negative. Two half notches of 60 add up
            // to one step of three rows, and what is left over waits for the next message.
            rows->wheel += static_cast<std::int16_t>(HiWord(wParam));
            ScrollTo(window, *rows, rows->top - 3 * (rows->wheel / 120));
            rows->wheel %= 120;
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: OnClick(window, *rows, PointOf(lParam), message == WM_LBUTTONDBLCLK); return 0;
        case WM_KEYDOWN:
            // Home and End without Ctrl are refused there and handled here, so a caller that
            // passes keys on from elsewhere can keep them for itself.
            if (PeopleRows_OnKey(window, static_cast<int>(wParam))) return 0;
            if (wParam == VK_HOME || wParam == VK_END) return Select(window, *rows, wParam == VK_HOME ? 0 : Count(*rows)), 0;
            break;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

}  // namespace

void PeopleRows_Register() {
    // Without CS_DBLCLKS the window would get no WM_LBUTTONDBLCLK and could not report
    // PEOPLE_CHOSEN.
    RegisterClass({.name = Label(13), .style = CS_DBLCLKS, .cursor = CURSOR_ARROW, .procedure = RowsProc});
}

// Keeps the font and resets the rest. As the selection starts again at -1, the parent is told of
// the new row even when it has the same number as before.
void PeopleRows_SetList(Window window, const FamilyFile& file, const PeopleList& list, int selected) {
    Rows* rows = RowsOf(window);
    if (!rows) return;
    *rows = {.file = &file, .list = &list, .font = rows->font};
    Select(window, *rows, selected);
}

int PeopleRows_GetSel(Window window) { return RowsOf(window) ? RowsOf(window)->selected : -1; }

void PeopleRows_SetSel(Window window, int row) {
    if (Rows* rows = RowsOf(window)) Select(window, *rows, row);
}

bool PeopleRows_OnKey(Window window, int key) {
    Rows* rows = RowsOf(window);
    if (!rows) return false;
    const int page = LayoutOf(window, *rows).visible - 1;
    const bool ctrl = Key_IsDown(VK_CONTROL);
    switch (key) {
        case VK_UP: Select(window, *rows, rows->selected - 1); return true;
        case VK_DOWN: Select(window, *rows, rows->selected + 1); return true;
        case VK_PRIOR: Select(window, *rows, rows->selected - page); return true;
        case VK_NEXT: Select(window, *rows, rows->selected + page); return true;
        case VK_HOME:
            if (ctrl) Select(window, *rows, 0);
            return ctrl;
        case VK_END:
            if (ctrl) Select(window, *rows, Count(*rows));
            return ctrl;
        default: return false;
    }
}
