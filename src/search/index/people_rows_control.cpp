/*
 * Shows a PeopleList as a header over an owner-drawn list box, which is a child of the control.
 * RowsProc creates the box, passes font and focus on to it, draws the rows it asks for and turns
 * its notifications into PEOPLE_SELECTED and PEOPLE_CHOSEN for the parent. The window's Rows
 * record ties this together: it exists from WM_CREATE to WM_NCDESTROY and has no list until
 * PeopleRows_SetList. That call also starts the timer that reads names ahead.
 */
#include "search/index/people_rows_control.h"

#include <algorithm>

#include "model/fields/fields.h"
#include "model/people/individual.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/drawing/device.h"
#include "platform/ui/lists/virtual_list.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"
#include "viewkit/controls/field_cell.h"

namespace {

// The control draws the header; the list box inside it asks for the rows.
struct Rows {
    const FamilyFile* file = nullptr;
    const PeopleList* list = nullptr;
    Window box = nullptr;
};

// Widths in percent.
struct Column {
    FIELDCODE field;
    int left, right;
};
constexpr Column kColumns[] = {{IND_NAME, 0, 50}, {IND_DATE_0, 50, 75}, {IND_DATE_1, 75, 100}};
constexpr int Gap = 6;  // pixels between columns, and at the edges

Rows* RowsOf(Window window) { return FromParam<Rows>(Window_GetLong(window, SLOT_RECORD)); }

int LineHeight(Font font) {
    const ScreenDevice device;
    if (font) DC32_SelectFont(device, font);
    // Four pixels more than the text: DrawCell starts it 2 below the top, which leaves 2 at the
    // bottom.
    return DC_GetTextMetrics(device).height + 4;
}
Font FontOf(const Rows& rows) { return reinterpret_cast<Font>(Window_SendMessage(rows.box, WM_GETFONT)); }

void Arrange(Window window, const Rows& rows) {
    const Rect client = Window_ClientRect(window);
    const int header = LineHeight(FontOf(rows)) + 2;
    // The box leaves one pixel at the sides and the bottom for the frame. In a client area of 300
    // by 200 with a header of 22, it is 298 by 177 and ends at 199.
    Window_Move(rows.box, 1, header, std::max(client.right - 2, 0), std::max(client.bottom - header - 1, 0));
}

Rect CellOf(const Rect& row, const Column& column) {
    const int width = row.width();
    // The gap is taken at the left only, which parts neighbouring columns too. In a row 400 wide
    // that starts at 0, the second column runs from 206 to 300.
    return {row.left + width * column.left / 100 + Gap, row.top, row.left + width * column.right / 100,
            row.bottom};
}

void DrawCell(Device device, const Rect& row, const Column& column, std::u16string_view text) {
    const Rect cell = CellOf(row, column);
    DC_ExtTextOutClipWithEllipsis(device, cell.left, cell.top + 2, ETO_CLIPPED, cell, text);
}

void DrawRow(const Rows& rows, const DrawItem& item) {
    const bool selected = item.state & ODS_SELECTED;
    if (selected) G32_FillRect(item.device, item.rect, Brush_FromSysColor(COLOR_HIGHLIGHT));
    const RecordNo person = rows.list->At(item.row).individual;
    DrawCell(item.device, item.rect, kColumns[0], rows.list->NameAt(item.row));
    for (const int i : {1, 2})
        FieldCell_Draw(*rows.file, person, kColumns[i].field, item.device,
                       CellOf(item.rect, kColumns[i]).moved(0, 2));
    if (item.state & ODS_FOCUS) G32_DrawFocusRect(item.device, item.rect);
}

void PaintHeader(Window window, const Rows& rows) {
    const PaintDevice device(window);
    const Rect client = Window_ClientRect(window);
    if (const Font font = FontOf(rows)) DC32_SelectFont(device, font);
    DC_SetBkMode(device, TRANSPARENT);
    DC_SetTextColor(device, Color(ColorButtonText));
    G32_FillRect(device, client, Brush(ColorFace));
    // As wide as the rows, above them: a scroll bar leaves them less room.
    const Point corner = Window_MapPoint(rows.box, window, {0, 0});
    Rect row = Window_ClientRect(rows.box);
    Window_SendMessage(rows.box, LB_GETITEMRECT, 0, AsParam(&row));
    const Rect header{corner.x + row.left, 0, corner.x + row.right, corner.y};
    if (rows.file)
        for (const Column& column : kColumns)
            DrawCell(device, header, column, Field_GetCaption(rows.file, column.field, Caption::Name));
    G32_FillRect(device, {0, header.bottom - 1, client.right, header.bottom}, Brush(ColorShadow));
    G32_FrameRect(device, client, Brush(ColorShadow));
}

// The letters typed in the list itself; the same letter again goes on to the next name.
int FindTyped(const PeopleList& list, std::u16string_view typed, int after) {
    const int next = after + 1;
    const int length = static_cast<int>(typed.size());
    // The row after the current one is tried first, then the whole list. In the order of names,
    // with those in S at rows 40 to 42, S typed again goes from 40 to 41 and 42, and from there
    // back to 40.
    if (next < list.Count() && Locale_StringCompareN(list.NameAt(next), typed, length, IgnoreCase) == 0)
        return next;
    return list.FindTyped(typed);
}

void Tell(Window window, int what) {
    Window_SendCommand(Window_Parent(window), Window_Id(window), what, window);
}

LResult RowsProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // The box asks for this while it is being created, before made->box is set, so no font can be
    // fetched from it. WM_SETFONT sets the height anew.
    if (message == WM_MEASUREITEM) return FromParam<MeasureItem>(lParam)->height = LineHeight(nullptr);
    if (message == WM_CREATE) {
        auto* made = new Rows;
        // Stored before the box is made, as the box sends messages to this window during its
        // creation.
        Window_SetLong(window, SLOT_RECORD, AsParam(made));
        made->box = Window_CreateEx(0, Label(Name::ListBoxClass), {},
                                    WS_CHILD | WS_VISIBLE | WS_VSCROLL | LBS_NOTIFY | LBS_OWNERDRAWFIXED |
                                        LBS_HASSTRINGS | LBS_NOINTEGRALHEIGHT,
                                    0, 0, 0, 0, window, 0);
        // -1 makes Windows destroy the window, and WM_NCDESTROY then frees the record.
        return made->box ? 0 : -1;
    }
    Rows* rows = RowsOf(window);
    if (!rows) return Window_DefProc(window, message, wParam, lParam);
    switch (message) {
        case WM_NCDESTROY:
            // Cleared first, so that RowsOf gives null from here on instead of a deleted record.
            Window_SetLong(window, SLOT_RECORD, 0);
            delete rows;
            break;
        case WM_SETFONT:
            Window_SendMessage(rows->box, message, wParam, lParam);
            Window_SendMessage(rows->box, LB_SETITEMHEIGHT, 0, LineHeight(reinterpret_cast<Font>(wParam)));
            Arrange(window, *rows);
            return 0;
        case WM_GETFONT: return Window_SendMessage(rows->box, message);
        // PaintHeader fills the whole client area itself; erasing it before would flicker.
        case WM_ERASEBKGND: return 1;
        case WM_PAINT: PaintHeader(window, *rows); return 0;
        case WM_SIZE: Arrange(window, *rows); return 0;
        case WM_SETFOCUS: Focus_Set(rows->box); return 0;
        case WM_DRAWITEM: DrawRow(*rows, *FromParam<const DrawItem>(lParam)); return 1;
        case WM_COMMAND:
            if (HiWord(wParam) == LBN_SELCHANGE) Tell(window, PEOPLE_SELECTED);
            if (HiWord(wParam) == LBN_DBLCLK) Tell(window, PEOPLE_CHOSEN);
            return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

}  // namespace

void IndIndex_RegisterClass() {
    RegisterClass({.name = Label(Name::PeopleRowsClass), .cursor = CURSOR_ARROW, .procedure = RowsProc});
}

void PeopleRows_SetList(Window window, const FamilyFile& file, const PeopleList& list, int selected) {
    Rows* rows = RowsOf(window);
    if (!rows) return;
    rows->file = &file;
    rows->list = &list;
    VList_SetRows(rows->box, {.count = [&list] { return list.Count(); },
                              .text = [&list](int row) { return list.NameAt(row); },
                              .find = [&list](std::u16string_view typed,
                                              int after) { return FindTyped(list, typed, after); }});
    Window_Invalidate(window);
    PeopleRows_SetSel(window, selected);
    People_ReadAhead(window, list);
}

int PeopleRows_GetSel(Window window) { return RowsOf(window) ? ListBox_GetSel(RowsOf(window)->box) : -1; }

void PeopleRows_SetSel(Window window, int row) {
    const Rows* rows = RowsOf(window);
    // Ends here for the row already selected, so a parent that sets the same row while handling
    // PEOPLE_SELECTED doesn't start another round.
    if (!rows || !rows->list || row == ListBox_GetSel(rows->box)) return;
    // Far jumps land in the middle, so that the neighbours are seen.
    const int visible = Window_ClientRect(rows->box).height() /
                        std::max(1, int(Window_SendMessage(rows->box, LB_GETITEMHEIGHT)));
    const auto top = static_cast<int>(Window_SendMessage(rows->box, LB_GETTOPINDEX));
    // One row beyond the visible ones is left to the list box, which scrolls by itself, so
    // stepping moves smoothly. With 20 rows visible from row 100, rows 99 to 120 don't jump, while
    // row 500 puts row 490 at the top.
    if (row >= 0 && (row < top - 1 || row > top + visible))
        Window_SendMessage(rows->box, LB_SETTOPINDEX, std::max(0, row - visible / 2));
    ListBox_SetSel(rows->box, row);
    // A list box sends no LBN_SELCHANGE when the program sets its selection, so the parent is told
    // here.
    Tell(window, PEOPLE_SELECTED);
}

void People_ReadAhead(Window window, const PeopleList& list) {
    constexpr int timer = 1, pause = 10;  // longer than a step takes: keys come first
    // Each tick reads one portion of names, and the timer ends itself when ReadAhead has none
    // left: 100000 names take at most 67 ticks.
    Timer_Set(window, timer, pause, [&list](Window owner, int id) {
        if (!list.ReadAhead()) Timer_Kill(owner, id);
    });
}

bool PeopleRows_OnKey(Window window, int key) {
    const bool moves = key == VK_UP || key == VK_DOWN || key == VK_PRIOR || key == VK_NEXT;
    // With Shift, Home and End are left to the text field, where they mark text.
    const bool to_end = (key == VK_HOME || key == VK_END) && !Key_IsDown(VK_SHIFT);
    if (!RowsOf(window) || !(moves || to_end)) return false;
    Window_SendMessage(RowsOf(window)->box, WM_KEYDOWN, key, 1);
    return true;
}
