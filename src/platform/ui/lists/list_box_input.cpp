// How mouse and keys pick rows in a list box.

#include <algorithm>

#include "platform/ui/internal/list_box.h"
#include "platform/ui/windows/input.h"

namespace {

constexpr int ScrollTimer = 1;
constexpr int ScrollInterval = 60;                     // ms for a row
constexpr auto TypingPause = std::chrono::seconds(1);  // then the next letter begins a new word

}  // namespace

// ---- mouse ----

void ListBox::Press(Point point, bool twice) {
    Settle();
    const int row = RowAt(point);
    if (row < 0) return;
    const bool shift = Key_IsDown(VK_SHIFT), control = Key_IsDown(VK_CONTROL);
    dragging_ = true;
    last_drag_ = point;
    Capture_Set(window_);
    if (style_ & LBS_EXTENDEDSEL && shift) {
        MoveCaret(row);
        if (MarkOnly(anchor_, row)) Notify(LBN_SELCHANGE);
    } else if (selectsMany()) {
        const bool toggles = !(style_ & LBS_EXTENDEDSEL) || control;
        anchor_ = row;
        MoveCaret(row);
        if (toggles ? Mark(row, !rows_.isSelected(row)) : MarkOnly(row, row)) Notify(LBN_SELCHANGE);
        if (toggles) Release();  // nothing to drag
    } else {
        GoTo(row);
    }
    Show(row);
    if (twice) {
        Release();
        Notify(LBN_DBLCLK);
    }
}

void ListBox::Drag(Point point) {
    last_drag_ = point;
    const Rect client = Client();
    if (style_ & LBS_MULTICOLUMN ? point.x < 0 || point.x >= client.right
                                 : point.y < 0 || point.y >= client.bottom) {
        Timer_Set(window_, ScrollTimer, ScrollInterval,
                  [](Window window, int) { Window_SendMessage(window, WM_LISTSCROLL); });
        return;
    }
    Timer_Kill(window_, ScrollTimer);
    const int row = RowAt(point);
    if (row < 0 || row == caret_) return;
    if (style_ & LBS_EXTENDEDSEL) {
        MoveCaret(row);
        if (MarkOnly(anchor_, row)) Notify(LBN_SELCHANGE);
    } else if (!selectsMany()) {
        GoTo(row);
    }
}

void ListBox::AutoScroll() {
    if (!dragging_) return;
    const bool back = style_ & LBS_MULTICOLUMN ? last_drag_.x < 0 : last_drag_.y < 0;
    if (keyed_) {
        MoveKeyedSelection(back ? VK_UP : VK_DOWN);
        return;
    }
    const int row = std::clamp(caret_ + (back ? -1 : 1), 0, std::max(rows_.count() - 1, 0));
    if (row == caret_ || !rows_.has(row)) return;
    if (style_ & LBS_EXTENDEDSEL) {
        MoveCaret(row);
        if (MarkOnly(anchor_, row)) Notify(LBN_SELCHANGE);
    } else if (!selectsMany()) {
        GoTo(row);
    }
    Show(row);
}

void ListBox::Release() {
    if (!dragging_) return;
    dragging_ = false;
    Timer_Kill(window_, ScrollTimer);
    if (Capture_Get() == window_) Capture_Release();
}

// ---- keys ----

// To a row where one is selected.
void ListBox::GoTo(int row) {
    MoveCaret(row);
    Show(row);
    if (row == selected_) return;
    Choose(row);
    Notify(LBN_SELCHANGE);
}

// False when there is none yet.
bool ListBox::StepSelection(int rows) {
    if (selected_ < 0) return false;
    GoTo(std::clamp(selected_ + rows, 0, rows_.count() - 1));
    return true;
}

LResult ListBox::Key(int key) {
    int to = -1;
    if (style_ & LBS_WANTKEYBOARDINPUT) {
        const LResult answer = Window_SendMessage(Window_Parent(window_), WM_VKEYTOITEM,
                                                  MakeLong(key, caret_), reinterpret_cast<LParam>(window_));
        if (answer == -2) return 0;
        if (answer >= 0) to = static_cast<int>(answer);
    }
    if (!rows_.count() || (keyed_ && to < 0 && MoveKeyedSelection(key))) return 0;
    const int page = PageStep();
    if (to < 0 && (key == VK_PRIOR || key == VK_NEXT) && walksByPages() &&
        StepSelection(key == VK_PRIOR ? -page : page))
        return 0;
    const int column = style_ & LBS_MULTICOLUMN ? RowsPerColumn() : 1;
    if (to < 0) {
        // Without a selection the first arrow key picks the row that has the focus.
        const int step = selected_ < 0 && !selectsMany() ? 0 : 1;
        switch (key) {
            case VK_UP: to = caret_ - step; break;
            case VK_DOWN: to = caret_ + step; break;
            case VK_LEFT:
            case VK_RIGHT:
                if (!(style_ & LBS_MULTICOLUMN)) {
                    ScrollSideways(key == VK_LEFT ? SB_LINEUP : SB_LINEDOWN, 0);
                    return 0;
                }
                to = caret_ + (key == VK_LEFT ? -column : column);
                if (!rows_.has(to)) return 0;
                break;
            case VK_PRIOR: to = caret_ > top_ ? top_ : caret_ - page; break;
            case VK_NEXT: to = caret_ < top_ + page ? top_ + page : caret_ + page; break;
            case VK_HOME: to = 0; break;
            case VK_END: to = rows_.count() - 1; break;
            default: return 0;
        }
    }
    to = std::clamp(to, 0, rows_.count() - 1);
    if (!selectsMany()) {
        GoTo(to);
        return 0;
    }
    MoveCaret(to);
    Show(to);
    if (!(style_ & LBS_EXTENDEDSEL) || Key_IsDown(VK_CONTROL)) return 0;
    if (!Key_IsDown(VK_SHIFT)) anchor_ = to;
    if (MarkOnly(anchor_, to)) Notify(LBN_SELCHANGE);
    return 0;
}

void ListBox::Type(char16_t c) {
    if (style_ & LBS_WANTKEYBOARDINPUT) {
        const LResult answer = Window_SendMessage(Window_Parent(window_), WM_CHARTOITEM, MakeLong(c, caret_),
                                                  reinterpret_cast<LParam>(window_));
        if (answer == -2) return;
        if (answer >= 0 && rows_.has(static_cast<int>(answer))) return GoTo(static_cast<int>(answer));
    }
    const auto now = std::chrono::steady_clock::now();
    const bool goes_on = now - typed_at_ < TypingPause && !typed_.empty();
    if (c == u' ' && !goes_on && selectsMany()) {
        if (rows_.has(caret_) && Mark(caret_, !rows_.isSelected(caret_))) Notify(LBN_SELCHANGE);
        return;
    }
    if (c < u' ' || !hasText() || keyed_) return;
    typed_at_ = now;
    // The same letter again goes on to the next row with it.
    const bool repeated = goes_on && typed_.find_first_not_of(c) == std::u16string::npos;
    typed_ = goes_on ? typed_ + c : std::u16string(1, c);
    int found = goes_on ? rows_.find(caret_ - 1, typed_, false) : -1;
    if (found < 0 && (repeated || !goes_on))
        found = rows_.find(selected_ < 0 && !selectsMany() ? -1 : caret_, std::u16string(1, c), false);
    if (found < 0) return;
    if (!selectsMany()) return GoTo(found);
    MoveCaret(found);
    Show(found);
    if (!(style_ & LBS_EXTENDEDSEL)) return;
    anchor_ = found;
    if (MarkOnly(found, found)) Notify(LBN_SELCHANGE);
}
