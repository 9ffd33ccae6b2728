// Keys of the family page, and scrolling through the children. The row behind the last one is open for
// another.

#include <algorithm>

#include "editors/family/family_page_state.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "viewkit/controls/form_keys.h"
#include "viewkit/fastfields/completion_edit.h"
#include "viewkit/frame/key_state.h"

namespace {

int Step(const FamPage& page, int key, int position) {
    switch (key) {
        // Key 0 stands for a jump to a given child: from first row 3 to position 7 the step is 4.
        // Page keys move one row less than the page, so one child stays in sight. End and Home
        // overshoot on purpose; the caller limits the target.
        case 0: return position - page.now.first_row;
        case VK_RETURN:
        case VK_DOWN: return 1;
        case VK_UP: return -1;
        case VK_NEXT: return page.rows - 1;
        case VK_PRIOR: return 1 - page.rows;
        case VK_END: return MostChildren;
        case VK_HOME: return -MostChildren;
        default: return 0;
    }
}

void FocusTo(const FamPage& page, int control) {
    // The last argument says that the control is given by its handle, not as next or previous.
    // Unlike plain focus setting, this message also keeps the dialog's default button right.
    Window_SendMessage(page.window, WM_NEXTDLGCTL, reinterpret_cast<WParam>(ControlOf(page, control)), 1);
}

// The last field of a child row: not every edition asks for the birth place here.
int LastInRow(const FamPage& page, int row) {
    const int place = InRow(ChildPlace, row);
    return ControlOf(page, place) ? place : InRow(ChildDate, row);
}

// The status takes only the keys that choose one. All others are the page's, and who types a name right
// behind the marriage's place means a first child. When there is one, letters choose: none may type over a
// name.
LResult Status_WndProc(Window combo, unsigned message, WParam key, LParam data) {
    const auto own = reinterpret_cast<WindowProc>(Window_GetLong(combo, SLOT_USER));
    // Key down, key up and characters lie in this range. Everything else goes straight to the
    // combo box's own procedure.
    if (message < WM_KEYDOWN || message > WM_CHAR)
        return Window_CallProcedure(own, combo, message, key, data);
    const bool is_open = Window_CallProcedure(own, combo, CB_GETDROPPEDSTATE, 0, 0) != 0;
    const bool chooses = is_open || (Key_NoModifiers() && (key == VK_UP || key == VK_DOWN));
    if ((message == WM_KEYDOWN || message == WM_KEYUP) && !chooses &&
        EditKeys_AskForm(combo, message, key, data))
        return 0;
    const auto has_child = [&] { return FamPage_ChildCount(*FamPage_Of(Window_Parent(combo))) > 0; };
    // Characters up to the space, among them Enter, Tab and Escape, don't start a name. For others
    // the focus moves on first, and the same character is sent to the new field, so the first
    // letter isn't lost.
    if (message == WM_CHAR && key > u' ' && !is_open && !has_child()) {
        FormNav_MoveFocus(Window_Parent(combo), combo, FormMove::After, true);
        return Window_SendMessage(Focus_Get(), message, key, data);
    }
    return Window_CallProcedure(own, combo, message, key, data);
}

bool ScrollTo(FamPage& page, int first_row) {
    if (first_row == page.now.first_row) return false;
    // The modified flag must fall before the reload: LoadControl keeps modified text, and the old
    // child's text would stay in the row of another. The caller has stored the text by then.
    if (IsChildControl(page.now.current)) {
        FastField_Learn(ControlOf(page, page.now.current));
        Edit_SetModified(ControlOf(page, page.now.current), false);
        FamPage_EnterField(page, page.now.current);
    }
    page.now.first_row = first_row;
    FamPage_LoadFields(page, ShowChildren);
    return true;
}

}  // namespace

void FamPage_SetUpStatus(Window combo) {
    // Call this once for each combo box. A second call would store Status_WndProc as its own
    // predecessor, and the first message would recurse without end. The user slot must stay
    // reserved for this.
    Window_SetLong(combo, SLOT_USER, reinterpret_cast<LParam>(Window_SetProcedure(combo, Status_WndProc)));
}

int FamPage_LastFirstRow(const FamPage& page) {
    // The open row counts, too: with four children there is a fifth place.
    return std::max(1, std::min(FamPage_ChildCount(page) + 1, MostChildren) - page.rows + 1);
}

void FamPage_KeepInRows(FamPage& page) {
    FamPageData& now = page.now;
    // Taken before first_row changes, since it is the child's number in the family, not its row.
    // The limit lets it reach the open row, but nothing behind it.
    const int position =
        std::min({now.first_row + RowOf(now.current), FamPage_ChildCount(page) + 1, MostChildren});
    now.first_row = std::clamp(now.first_row, 1, FamPage_LastFirstRow(page));
    const PageOwner owner = FamPage_Control(now.current).owner;
    if (owner == PageOwner::Child) {
        // Scrolls no further than needed. With nine children, first row 5 and the field in row 3,
        // the position is 8; if only three rows remain, first_row becomes 8 - 3 + 1 = 6 and the
        // field goes to row 2.
        now.first_row = std::clamp(now.first_row, std::max(1, position - page.rows + 1), position);
        now.current = InRow(InFirstRow(now.current), position - now.first_row);
    }
    // Asked after the move, because the record behind a child control depends on first_row. Where
    // there is none, only a name can be typed, so the focus goes there.
    if (FamPage_RecordOf(page, FamPage_Control(now.current)).number) return;
    now.current = owner == PageOwner::Child  ? InRow(ChildName, RowOf(now.current))
                  : owner == PageOwner::Wife ? WifeName
                                             : HusbandName;
}

bool FamPage_MoveInChildren(FamPage& page, int key, int position, bool commit) {
    const int step = Step(page, key, position);
    // An answer of false leaves the key to the ordinary navigation of the form. A jump to the row
    // already on top counts as done.
    if (step == 0) return key == 0;
    const bool in_rows = IsChildControl(page.now.current);
    // Scrolling moves another child under the field. One that is refused keeps the page where it is.
    if (in_rows && !FamPage_CommitCurrent(page, commit)) return true;

    // Counted after the commit, which may just have added a child and so allows one more row.
    const int count = FamPage_ChildCount(page);
    const int target = std::clamp(page.now.first_row + step, 1, FamPage_LastFirstRow(page));
    const bool moved = ScrollTo(page, target);
    int focus = 0;
    // End goes to the open row: with eight children and six rows the first row is 4, and 8 + 1 - 4
    // = 5 is the last row. The limit matters when the family is full.
    if (key == VK_END)
        focus = InRow(ChildName, std::min(count + 1 - page.now.first_row, page.rows - 1));
    else if (key == VK_HOME && in_rows)
        focus = ChildName;
    else if (!moved)
        return key == 0;
    else if (in_rows)
        focus = FamPage_PersonOf(page, page.now.current) ? page.now.current
                                                         : InRow(ChildName, RowOf(page.now.current));
    if (focus) FocusTo(page, focus);
    FamPage_UpdateStatus(page, true, true);
    return true;
}

bool FamPage_OnKey(FamPage& page, int key, bool down) {
    FamPage_EndHelpMode(page);
    const int current = page.now.current;
    const int last_row = page.rows - 1;
    const bool in_rows = IsChildControl(current);
    // The release of a key is claimed without moving, so the form doesn't see half of a key press.
    const auto move = [&] { return !down || FamPage_MoveInChildren(page, key); };
    // Remembers the first row as it is now. An answer of true from the move isn't enough, because
    // a refused name also answers true, and then the focus has to stay.
    const auto scrolled = [&page, before = page.now.first_row] { return page.now.first_row != before; };
    if (Key_NoModifiers()) {
        if (key == VK_PRIOR || key == VK_NEXT) return move(), true;
        const bool leaves_below =
            in_rows && RowOf(current) == last_row &&
            (key == VK_DOWN || (key == VK_RETURN && current == LastInRow(page, last_row)));
        const bool leaves_above = in_rows && RowOf(current) == 0 && key == VK_UP;
        if ((leaves_below || leaves_above) && move()) {
            // Down keeps its column, while Enter goes on to the start of the next child, which has
            // just come up into the last row.
            if (scrolled() && key == VK_RETURN) FocusTo(page, InRow(ChildName, last_row));
            return true;
        }
        if (key == VK_TAB && in_rows && current == LastInRow(page, last_row)) {
            if (down) FamPage_MoveInChildren(page, VK_DOWN);
            if (scrolled()) FocusTo(page, InRow(ChildName, last_row));
            return true;
        }
    } else if (Key_CtrlOnly()) {
        // From the name in the top row Ctrl+Home is left to the form.
        const bool to_first_child = key == VK_HOME && in_rows && current != ChildName;
        if (to_first_child || key == VK_END || key == VK_UP || key == VK_DOWN) return move(), true;
    } else if (Key_ShiftOnly() && key == VK_TAB && current == ChildName) {
        if (!down) return true;
        if (page.now.first_row > 1) FamPage_MoveInChildren(page, VK_UP);
        // Going backwards continues at the end of the previous child, now in the top row. With the
        // first child already there it leaves the rows for the marriage's place, or for the wife's
        // name while that place is disabled.
        if (scrolled())
            FocusTo(page, LastInRow(page, 0));
        else if (page.now.first_row == 1)
            FocusTo(page, Window_IsEnabled(ControlOf(page, MarriagePlace)) ? MarriagePlace : WifeName);
        return true;
    }
    if (!down) return false;
    return FormNav_HandleKey(page.window, ControlOf(page, current), key);
}
