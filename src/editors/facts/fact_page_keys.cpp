// Keys of the facts page, and scrolling through its rows.

#include <algorithm>

#include "editors/facts/fact_page.h"
#include "model/fields/fields.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "viewkit/fastfields/completion_edit.h"
#include "viewkit/frame/key_state.h"

// Scrolling moves another fact under the field. One that is refused keeps the page where it is.
bool FactPage::ScrollTo(int top) {
    // Comes before top_ changes, because a control finds its row through top_: typed text would
    // otherwise go to another fact. It may also take a row away, so Count() is read after it.
    if (!CommitField()) return false;
    // With 10 rows and 4 lines top ends at 6 at most; with 3 rows it stays 0. Callers may
    // therefore pass values out of range.
    top = std::clamp(top, 0, std::max(0, Count() - lines_));
    if (std::exchange(top_, top) == top) return true;
    Refresh();
    if (IsTextField(current_)) SetUpText(current_);
    KeepFocus();
    return true;
}

// Scrolls no further than needed. With 4 lines and top_ 2, row 9 gives 6 and row 1 gives 1. The -1
// of Facts_FindRow is ignored.
void FactPage::BringIntoView(int row) {
    if (row >= 0) ScrollTo(std::clamp(top_, row - lines_ + 1, row));
}

void FactPage::GoTo(int row, Column column) {
    if (row < 0 || row >= Count()) return IsReadOnly() ? void() : FocusTo(NewId(NameColumn));
    BringIntoView(row);
    if (!Window_IsEnabled(Item(IdOf(row - top_, column)))) column = TextColumn;
    FocusTo(IdOf(row - top_, column));
}

// The control that had the focus may be hidden or disabled now.
void FactPage::KeepFocus() {
    // Controls of the new row have line -1, so for them being enabled is enough; one in the list
    // must also show a row. If it shows none, the last visible row gets the focus: with top_ 0, 4
    // lines and 2 rows that is row 1. An empty list gives -1, which leads to the new fact.
    const bool in_list = CellOf(current_).line >= 0;
    if (Window_IsEnabled(Item(current_)) && (!in_list || RowOf(current_) >= 0)) return;
    const int row = RowOf(current_);
    if (row >= 0)
        GoTo(row, TextColumn);
    else
        GoTo(in_list ? std::min(top_ + lines_, Count()) - 1 : -1, NameColumn);
}

void FactPage::GoToField(FIELDCODE code, int occurrence) {
    // Rows are kept under the code of the date, so the code of another part of the fact is
    // converted first.
    const FIELDCODE fact = Field_FactPart(code, FactDate);
    const auto found = std::ranges::find_if(rows_, [=](const FactRow& row) {
        // Codes that share a base can each have an occurrence 0, so 0 is looked up by the
        // preferred mark instead.
        return (occurrence ? row.place.occurrence == occurrence : row.preferred) &&
               (row.place.code == fact || Field_BaseField(row.place.code) == fact);
    });
    if (found != rows_.end()) GoTo(static_cast<int>(found - rows_.begin()), NameColumn);
}

bool FactPage::OnKeyInNewRow(int key) {
    const bool box_follows = Window_IsEnabled(Item(NewId(PreferredColumn)));
    // The ids of the new row run in column order, so the difference is the column: from the new
    // date, Down goes to the date of row 0.
    if (key == VK_DOWN && Count() > 0)
        return GoTo(0, static_cast<Column>(current_ - NewId(NameColumn))), true;
    // When the box is enabled, Tab has to reach it first, and the fact is finished from there with
    // Return.
    if (key == VK_TAB && current_ == NewId(TextColumn) && !box_follows && HasNewFact())
        return FinishNewFact(), true;
    if (key != VK_RETURN) return false;
    if (current_ >= NewId(TextColumn))
        FinishNewFact();
    else if (current_ == NewId(DateColumn))
        FocusTo(NewId(TextColumn));
    else if (AcceptNewName())
        FocusTo(NewId(Window_IsEnabled(Item(NewId(DateColumn))) ? DateColumn : TextColumn));
    return true;
}

// Takes only the keys that may need another row or scrolling; returning false leaves the others,
// such as Tab inside a row, to the base class.
bool FactPage::OnKeyInList(int key) {
    const int row = RowOf(current_);
    const Cell cell = CellOf(current_);
    const bool at_end = cell.column >= TextColumn;
    const bool back =
        Key_ShiftOnly() && key == VK_TAB && cell.column == NameColumn && cell.line == 0 && top_ > 0;
    const bool tab_scrolls = key == VK_TAB && at_end && cell.line == lines_ - 1 && row + 1 < Count();
    if (!back && !(Key_NoModifiers() && (key == VK_UP || key == VK_DOWN || key == VK_RETURN || tab_scrolls)))
        return false;
    // A row that goes with its text leaves the focus where the user can go on.
    if (const int before = Count(); !CommitField() || Count() < before) return true;
    // The row number taken before the commit still holds, as no row has gone. Up from row 0 gives
    // -1 and Return at the end of the last row gives Count(); both lead to the new fact, while
    // Down stops at the last row.
    if (back)
        GoTo(row - 1, TextColumn);
    else if (key == VK_UP)
        GoTo(row - 1, cell.column);
    else if (key == VK_DOWN)
        GoTo(std::min(row + 1, Count() - 1), cell.column);
    else if (at_end)
        GoTo(row + 1, NameColumn);
    else
        GoTo(row, static_cast<Column>(cell.column + 1));
    return true;
}

bool FactPage::OnKey(int key) {
    // A page is one row less than the window shows, so that one row stays in sight: with 4 lines,
    // top_ 2 becomes 5.
    if (Key_NoModifiers() && (key == VK_PRIOR || key == VK_NEXT))
        return ScrollTo(top_ + (key == VK_NEXT ? lines_ - 1 : 1 - lines_)), true;
    if (Key_CtrlOnly()) {
        if (key == VK_UP || key == VK_DOWN) return ScrollTo(top_ + (key == VK_DOWN ? 1 : -1)), true;
        if (key == VK_HOME || key == VK_END) {
            if (CommitField()) GoTo(key == VK_HOME ? 0 : Count() - 1, NameColumn);
            return true;
        }
    }
    // The list gets keys with modifiers too, since it has to see Shift+Tab.
    if (IsInNewRow(current_) ? Key_NoModifiers() && OnKeyInNewRow(key)
                             : RowOf(current_) >= 0 && OnKeyInList(key))
        return true;
    return AboutPage::OnKey(key);
}

bool FactPage::OnMessage(unsigned message, WParam wParam, LParam lParam) {
    switch (message) {
        case WM_VSCROLL: {
            const int thumb = HiWord(wParam) - 1;
            // Indexed by the scroll code, from SB_LINEUP (0) to SB_BOTTOM (7), so the order must
            // stay. Position 1 of the thumb means top_ 0. ScrollTo clamps the rest: Count()
            // becomes the last full page.
            const int tops[] = {top_ - 1, top_ + 1, top_ - lines_ + 1, top_ + lines_ - 1, thumb, thumb,
                                0,        Count()};
            if (LoWord(wParam) < SB_ENDSCROLL) ScrollTo(tops[LoWord(wParam)]);
            return true;
        }
        case EDIT_ASKS_FOR_MENU: return true;
        case WM_RBUTTONDOWN: ShowContextMenu(PointOf(lParam)); return true;
        default: return false;
    }
}
