/*
 * Turns what the user does with a Qt scroll bar into WM_VSCROLL and WM_HSCROLL messages and leaves
 * the moving to the window that gets them. That window answers through VKW_SetScrollInfo, and the
 * position stored there, not Qt's slider, is the one that counts. A bar is either a control, which
 * reports to its parent, or sits at the edge of a ScrollFrame and reports to the frame's own
 * window. The frame makes its bars on demand and shares its area between them and the client.
 */
#include "platform/ui/internal/scroll_bar.h"

#include <QKeyEvent>
#include <QWheelEvent>
#include <algorithm>
#include <cstdlib>

#include "platform/base/resources/texts.h"
#include "platform/ui/internal/controls.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"

ScrollBar::ScrollBar(Window window, Place place, Qt::Orientation orientation, QWidget* parent)
    : QScrollBar(orientation, parent), window_(window), place_(place) {
    // While the thumb is dragged, the value stays behind and only the slider position moves.
    setTracking(false);
    // Else Qt takes the right arrow key for a step to the left.
    if (place_ == Place::Control && this->orientation() == Qt::Horizontal) setInvertedControls(false);
    setRange(minimum_, maximum_);
    connect(this, &QScrollBar::actionTriggered, this, &ScrollBar::Act);
    connect(this, &QScrollBar::sliderMoved, this, [this](int to) { Send(SB_THUMBTRACK, to); });
    connect(this, &QScrollBar::sliderReleased, this, [this] {
        // Read before setValue, which moves the slider as well. If the position was 10 and the
        // thumb is let go at 25, the bar goes back to 10 and SB_THUMBPOSITION carries 25. If the
        // window already followed the tracking to 25, only SB_ENDSCROLL is sent.
        const int to = sliderPosition();
        setValue(position_);
        if (to != position_) Send(SB_THUMBPOSITION, to);
        Send(SB_ENDSCROLL);
    });
}

// Only the parts named in what are taken over; the others keep their values. The position is
// limited anew each time, as range or page may have changed.
void ScrollBar::SetInfo(int position, int minimum, int maximum, int page, int what) {
    if (what & SCROLL_RANGE) minimum_ = minimum, maximum_ = std::max(minimum, maximum);
    if (what & SCROLL_PAGE) page_ = std::clamp(page, 0, maximum_ - minimum_ + 1);
    // The last position is the one at which the final page shows. A range of 0 to 99 with a page
    // of 10 ends at 90, with a page of 0 or 1 at 99.
    const int last = maximum_ - std::max(page_ - 1, 0);
    position_ = std::clamp(what & SCROLL_POSITION ? position : position_, minimum_, last);
    if (isSliderDown()) return;  // the thumb stays in the user's hand
    setRange(minimum_, last);
    setPageStep(std::max(page_, 1));
    setValue(position_);
}

void ScrollBar::Act(int action) {
    // Indexed by Qt's SliderAction, so the order must stay. SliderMove lies past the end and is
    // dropped: sliderMoved reports dragging.
    constexpr int codes[] = {-1, SB_LINEDOWN, SB_LINEUP, SB_PAGEDOWN, SB_PAGEUP, SB_TOP, SB_BOTTOM};
    if (action < 1 || action >= static_cast<int>(std::size(codes))) return;
    // Qt has already moved the slider by its own step when it emits the signal and takes that over
    // as the value afterwards. Putting it back leaves the step to the window.
    setSliderPosition(position_);
    acted_ = true;
    Send(codes[action]);
}

void ScrollBar::Send(int code, int position) {
    CalledByQt([&] {
        const unsigned message = orientation() == Qt::Vertical ? WM_VSCROLL : WM_HSCROLL;
        const bool control = place_ == Place::Control;
        // A control names itself in the last parameter, by which the parent tells its bars apart;
        // a zero there marks an edge bar.
        Window_SendMessage(control ? Window_Parent(window_) : window_, message, MakeLong(code, position),
                           control ? reinterpret_cast<LParam>(window_) : 0);
    });
}

void ScrollBar::EndScroll() {
    // Sent only after an action from Act, and once however many there were. So letting go of the
    // thumb, which has sent its own end, doesn't send a second.
    if (std::exchange(acted_, false)) Send(SB_ENDSCROLL);
}

void ScrollBar::mouseReleaseEvent(QMouseEvent* event) {
    QScrollBar::mouseReleaseEvent(event);
    EndScroll();
}

// Qt turns all keys of a scroll bar round, so that Down goes down. Right would then go left.
void ScrollBar::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_Left && event->key() != Qt::Key_Right)
        return QScrollBar::keyPressEvent(event);
    // This ends in Act like a click on an arrow: Left sends SB_LINEUP, Right SB_LINEDOWN.
    triggerAction(event->key() == Qt::Key_Left ? SliderSingleStepSub : SliderSingleStepAdd);
}

void ScrollBar::keyReleaseEvent(QKeyEvent* event) {
    QScrollBar::keyReleaseEvent(event);
    EndScroll();
}

void ScrollBar::wheelEvent(QWheelEvent* event) {
    const QPoint turned = event->angleDelta();
    // The rest that makes no full line is kept for the next event. Two turns of 30 give no line at
    // first, then 60 / 40 = 1 with 20 left over.
    wheel_ += turned.y() ? turned.y() : turned.x();
    const int lines = wheel_ / 40;  // a notch is three
    wheel_ -= lines * 40;
    for (int line = 0; line < std::abs(lines); ++line) Send(lines > 0 ? SB_LINEUP : SB_LINEDOWN);
    if (lines) Send(SB_ENDSCROLL);
    event->accept();
}

// ---- the frame ----

ScrollFrame::ScrollFrame(WindowRecord& record, QWidget* parent) : QWidget(parent), record_(record) {
    setAttribute(Qt::WA_NoMousePropagation);
}

ScrollBar* ScrollFrame::Bar(int which) {
    if (!bars_[which]) {
        bars_[which] = new ScrollBar(record_.handle, ScrollBar::Place::Edge,
                                     which == SB_VERT ? Qt::Vertical : Qt::Horizontal, this);
        // Hidden explicitly, or showing the frame would show the bar too. It can take range and
        // position before it is ever shown.
        bars_[which]->hide();
    }
    return bars_[which];
}

void ScrollFrame::ShowBar(int which, bool on) {
    if (on == shown_[which]) return;
    Bar(which)->setVisible(on);
    // Kept apart from Qt's visibility, which is also false while the frame itself is hidden.
    // Arrange reads it, so it is set before the placement is told.
    shown_[which] = on;
    Placement_ClientChanged(record_);
}

// In a frame of 200 by 100 with a border of 1 and both bars 15 thick, the client is 183 by 83 at
// (1, 1). The vertical bar starts at x = 184, the horizontal one at y = 84, and the corner between
// them stays free.
QRect ScrollFrame::Arrange() {
    const int border = record_.style & WS_BORDER ? 1 : 0;
    QRect client = rect().adjusted(border, border, -border, -border);
    const QRect all = client;
    if (shown_[SB_VERT]) client.setWidth(std::max(0, client.width() - bars_[SB_VERT]->sizeHint().width()));
    if (shown_[SB_HORZ]) client.setHeight(std::max(0, client.height() - bars_[SB_HORZ]->sizeHint().height()));
    if (shown_[SB_VERT])
        bars_[SB_VERT]->setGeometry(client.right() + 1, all.top(), all.right() - client.right(),
                                    client.height());
    if (shown_[SB_HORZ])
        bars_[SB_HORZ]->setGeometry(all.left(), client.bottom() + 1, client.width(),
                                    all.bottom() - client.bottom());
    return client;
}

void ScrollFrame::paintEvent(QPaintEvent*) {
    if (!(record_.style & WS_BORDER)) return;
    QPainter painter(this);
    Border_Paint(painter, rect(), Border_Color(palette()));  // views show the focus in their own way
}

// ---- the class SCROLLBAR, and the bars of other windows ----

namespace {

ScrollFrame* FrameOf(Window window) {
    const WindowRecord* record = Window_Record(window);
    return record ? dynamic_cast<ScrollFrame*>(record->frame.data()) : nullptr;
}

// Asking for an edge bar creates it, even when only its position is read. The result is null where
// the window has no ScrollFrame.
ScrollBar* BarOf(Window window, int which) {
    if (which == SB_CTL) return dynamic_cast<ScrollBar*>(Widget_As<QWidget>(window));
    ScrollFrame* frame = FrameOf(window);
    return frame ? frame->Bar(which) : nullptr;
}

LResult ScrollBar_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // Tells the dialog to leave the arrow keys to the bar.
    if (message == WM_GETDLGCODE) return DLGC_WANTARROWS;
    return Control_DefProc(window, message, wParam, lParam);
}

}  // namespace

void VKW_SetScrollInfo(Window window, int which, int position, int minimum, int maximum, int page, int what) {
    if (ScrollBar* bar = BarOf(window, which)) bar->SetInfo(position, minimum, maximum, page, what);
}

int ScrollBar_GetPosition(Window window, int which) {
    const ScrollBar* bar = BarOf(window, which);
    return bar ? bar->Position() : 0;
}

void ScrollBar_Show(Window window, int which, bool on) {
    if (which == SB_CTL)
        Window_Show(window, on ? SW_SHOW : SW_HIDE);
    else if (ScrollFrame* frame = FrameOf(window))
        frame->ShowBar(which, on);
}

void ScrollBar_RegisterClass() {
    Control_RegisterClass({.name = Label(Name::ScrollBarClass), .procedure = ScrollBar_WndProc},
                          [](WindowRecord& record, QWidget* parent) -> QWidget* {
                              return new ScrollBar(record.handle, ScrollBar::Place::Control,
                                                   record.style & SBS_VERT ? Qt::Vertical : Qt::Horizontal,
                                                   parent);
                          });
}
