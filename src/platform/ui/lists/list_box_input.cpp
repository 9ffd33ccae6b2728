// What the user does in a list box, as far as Qt's list view doesn't do it by itself.

#include <QScrollBar>
#include <algorithm>

#include "platform/ui/internal/keys.h"
#include "platform/ui/internal/list_box.h"
#include "platform/ui/windows/input.h"

namespace {

constexpr int ScrollTimer = 1000;                      // owners set timers on their lists, too
constexpr int ScrollInterval = 60;                     // ms
constexpr auto TypingPause = std::chrono::seconds(1);  // then the next letter begins a new word

}  // namespace

// ---- mouse ----

void ListBox::Press(LParam point, bool twice) {
    Focus_Set(record_.handle);
    const Point at = PointOf(point);
    const bool on_row = view_->indexAt(view_->viewport()->mapFromParent(QPoint(at.x, at.y))).isValid();
    // A field that holds something wrong keeps the focus.
    if (!on_row || Focus_Get() != record_.handle) return;
    Control_DefProc(record_.handle, WM_LBUTTONDOWN, MK_LBUTTON, point);
    if (twice) Notify(LBN_DBLCLK);
}

// Outside the list the mouse scrolls it, also while it rests there.
void ListBox::Drag(LParam point) {
    last_drag_ = point;
    const int y = PointOf(point).y;
    const bool scrolls = Keys_Buttons() & Qt::LeftButton && (y < 0 || y >= view_->height());
    if (scrolls)
        Timer_Set(record_.handle, ScrollTimer, ScrollInterval,
                  [](Window window, int) { Window_SendMessage(window, WM_LISTSCROLL); });
    else
        Timer_Kill(record_.handle, ScrollTimer);
    if (scrolls && keyed_)
        MoveKeyedSelection(y < 0 ? VK_UP : VK_DOWN);
    else
        Control_DefProc(record_.handle, WM_MOUSEMOVE, MK_LBUTTON, point);
}

void ListBox::Release(LParam point) {
    Timer_Kill(record_.handle, ScrollTimer);
    Control_DefProc(record_.handle, WM_LBUTTONUP, 0, point);
}

// ---- keys ----

void ListBox::GoTo(int row) {
    if (row >= 0) CallQt([&] { view_->setCurrentIndex(At(row)); });
}

LResult ListBox::Key(int key) {
    if (record_.style & LBS_WANTKEYBOARDINPUT) {
        const LResult answer =
            Window_SendMessage(Window_Parent(record_.handle), WM_VKEYTOITEM, MakeLong(key, Focused()),
                               reinterpret_cast<LParam>(record_.handle));
        if (answer >= 0) GoTo(std::min(static_cast<int>(answer), model_.rows.count() - 1));
        if (answer != -1) return 0;
    }
    if (keyed_ && MoveKeyedSelection(key)) return 0;
    // The first arrow key picks the row that has the focus.
    if ((key == VK_UP || key == VK_DOWN) && !view_->selectsMany() && Selected() < 0 && model_.rows.count())
        return GoTo(std::max(Focused(), 0)), 0;
    if (key == VK_LEFT || key == VK_RIGHT)
        view_->horizontalScrollBar()->triggerAction(key == VK_LEFT ? QScrollBar::SliderSingleStepSub
                                                                   : QScrollBar::SliderSingleStepAdd);
    return Control_DefProc(record_.handle, WM_KEYDOWN, key, 1);
}

void ListBox::Type(char16_t c) {
    if (record_.style & LBS_WANTKEYBOARDINPUT) {
        const LResult answer =
            Window_SendMessage(Window_Parent(record_.handle), WM_CHARTOITEM, MakeLong(c, Focused()),
                               reinterpret_cast<LParam>(record_.handle));
        if (answer >= 0) GoTo(std::min(static_cast<int>(answer), model_.rows.count() - 1));
        if (answer != -1) return;
    }
    const auto now = std::chrono::steady_clock::now();
    const bool goes_on = now - typed_at_ < TypingPause && !typed_.empty();
    if (c == u' ' && !goes_on && view_->selectsMany()) {
        CallQt([&] { view_->selectionModel()->select(view_->currentIndex(), QItemSelectionModel::Toggle); });
        return;
    }
    if (!hasText() || keyed_) return;
    typed_at_ = now;
    // The same letter again goes on to the next row with it.
    const bool repeated = goes_on && typed_.find_first_not_of(c) == std::u16string::npos;
    typed_ = goes_on ? typed_ + c : std::u16string(1, c);
    int found = goes_on ? model_.rows.find(Focused() - 1, typed_, false) : -1;
    if (found < 0 && (repeated || !goes_on))
        found = model_.rows.find(!view_->selectsMany() && Selected() < 0 ? -1 : Focused(),
                                 std::u16string(1, c), false);
    GoTo(found);
}

// ---- scroll bar ----

// The list scrolls by itself. Others send this when it should follow something that they do.
void ListBox::Scroll(int code) {
    constexpr QScrollBar::SliderAction actions[] = {
        QScrollBar::SliderSingleStepSub, QScrollBar::SliderSingleStepAdd, QScrollBar::SliderPageStepSub,
        QScrollBar::SliderPageStepAdd};  // SB_LINEUP, ...
    if (code > SB_PAGEDOWN) return;
    view_->executeDelayedItemsLayout();
    CallQt([&] { view_->verticalScrollBar()->triggerAction(actions[code]); });
}

// Of a list that may be of any length the bar takes the selection along, so that what is chosen stays in
// sight. The wheel only looks.
void ListBox::OnBar(int action) {
    if (keyed_) return ScrollKeyed(action);
    const int selected = Selected(), page = view_->PageStep(), last = model_.rows.count() - 1;
    if (!model_.rows.hasSource() || view_->selectsMany() || selected < 0) return;
    int to = selected;
    switch (action) {
        case QScrollBar::SliderSingleStepSub: to -= 1; break;
        case QScrollBar::SliderSingleStepAdd: to += 1; break;
        case QScrollBar::SliderPageStepSub: to -= page; break;
        case QScrollBar::SliderPageStepAdd: to += page; break;
        case QScrollBar::SliderToMinimum: to = 0; break;
        case QScrollBar::SliderToMaximum: to = last; break;
        default: return;
    }
    QScrollBar& bar = *view_->verticalScrollBar();
    bar.setSliderPosition(bar.value());  // only as far as the row needs
    GoTo(std::clamp(to, 0, last));
}

void ListBox::OnThumbReleased() {
    const bool walks = model_.rows.hasSource() && !keyed_ && !view_->selectsMany();
    if (walks && !Shows(Selected())) GoTo(Top());
}
