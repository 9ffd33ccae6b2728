// The Qt widgets behind windows: a client area that shows the window's surface and, where there is more than
// that, a frame round it with a menu bar, a border or scroll bars.

#include <QCloseEvent>
#include <QMenuBar>
#include <QPainter>
#include <QScrollArea>
#include <QScrollBar>
#include <algorithm>

#include "platform/ui/internal/painting.h"
#include "platform/ui/internal/scroll_bar.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/application.h"

namespace {

// The client area of a window that paints itself.
class ClientWidget : public QWidget {
  public:
    ClientWidget(WindowRecord& record, QWidget* parent) : QWidget(parent), record_(record) {
        setMouseTracking(true);
        setAttribute(Qt::WA_NoMousePropagation);
        const bool see_through =
            record.ex_style & WS_EX_TRANSPARENT || record.type->description.background == BACKGROUND_NONE;
        setAttribute(Qt::WA_OpaquePaintEvent, !see_through);
    }

  protected:
    void paintEvent(QPaintEvent* event) override {
        QPainter painter(this);
        if (record_.surface && record_.surface->scale() != devicePixelRatioF()) {  // moved to another screen
            Paint_InvalidateAll(record_);
            Queue_Wake();
        }
        if (record_.surface)
            record_.surface->CopyTo(painter, event->region());
        else if (testAttribute(Qt::WA_OpaquePaintEvent))
            painter.fillRect(event->rect(), palette().window());
    }

  private:
    WindowRecord& record_;
};

// A top-level window. What the desktop and the user do to it becomes messages.
class TopWidget : public QWidget {
  public:
    TopWidget(WindowRecord& record, QWidget* owner, Qt::WindowFlags flags)
        : QWidget(owner, flags), record_(record) {
        setAttribute(Qt::WA_NoMousePropagation);
    }

    // Round a client area that is larger than the screen, else null.
    QScrollArea* scroller = nullptr;

  protected:
    void resizeEvent(QResizeEvent*) override { Placed(); }
    void moveEvent(QMoveEvent*) override { Placed(); }

    void closeEvent(QCloseEvent* event) override {
        event->ignore();  // the window itself decides
        if (!(record_.style & WS_DISABLED)) Window_PostMessage(record_.handle, WM_SYSCOMMAND, SC_CLOSE);
    }

    void changeEvent(QEvent* event) override {
        if (event->type() == QEvent::WindowStateChange) Placed();
        QWidget::changeEvent(event);
    }

  private:
    void Placed() {
        if (record_.destroying) return;
        const QRect now = geometry();
        const int kind = isMinimized()                     ? SIZE_MINIMIZED
                         : isMaximized() || isFullScreen() ? SIZE_MAXIMIZED
                                                           : SIZE_RESTORED;
        CalledByQt([&] { Placement_Changed(record_, FromQt(now), kind); });
    }

    WindowRecord& record_;
};

Qt::WindowFlags FlagsOf(const WindowRecord& record) {
    // Without a title bar: a dialog that can have the focus, or something that only shows, as a bubble.
    if ((record.style & WS_CAPTION) != WS_CAPTION)
        return (record.style & WS_SYSMENU ? Qt::Dialog : Qt::ToolTip) | Qt::FramelessWindowHint;
    if (!record.owner) return Qt::Window;
    Qt::WindowFlags flags =
        Qt::Dialog | Qt::WindowTitleHint | Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint;
    if (record.style & WS_MINIMIZEBOX) flags |= Qt::WindowMinimizeButtonHint;
    if (record.style & WS_MAXIMIZEBOX) flags |= Qt::WindowMaximizeButtonHint;
    return flags;
}

}  // namespace

void Frame_Create(WindowRecord& record) {
    QWidget* around = record.parent ? record.parent->widget.data() : nullptr;
    if (!record.isChild()) {
        around = new TopWidget(record, record.owner ? record.owner->frame.data() : nullptr, FlagsOf(record));
        record.frame = around;
        if (const std::string& icon = record.type->description.icon; !icon.empty())
            around->setWindowIcon(Bitmap_ToIcon(Bitmap_Load(icon)));
    } else if (!record.isControl() && record.style & (WS_BORDER | WS_VSCROLL | WS_HSCROLL)) {
        around = new ScrollFrame(record, around);
        record.frame = around;
    }
    record.widget = record.type->make ? record.type->make(record, around) : new ClientWidget(record, around);
    if (!record.frame) record.frame = record.widget;
    // The focus is ours: Qt must not move it by itself. TabFocus only tells screen readers, and
    // Control_DefProc, that the widget can have it.
    if (record.widget->focusPolicy() != Qt::NoFocus || !record.isControl())
        record.widget->setFocusPolicy(Qt::TabFocus);
    if (record.style & WS_DISABLED && record.isChild()) record.widget->setEnabled(false);
    if (record.frame == record.widget)
        record.frame->hide();
    else
        record.widget->show();
    Record_BindWidget(record.widget, &record);
    if (record.frame != record.widget) Record_BindWidget(record.frame, &record);
}

void Frame_PlaceClient(WindowRecord& record) {
    if (record.frame == record.widget) return;
    if (record.isChild()) {
        record.widget->setGeometry(static_cast<ScrollFrame*>(record.frame.data())->Arrange());
        return;
    }
    QRect client = record.frame->rect();
    client.setTop(Menu_BarHeight(record, client.width()));
    QWidget* const scroller = static_cast<TopWidget*>(record.frame.data())->scroller;
    (scroller ? scroller : record.widget.data())->setGeometry(client);
}

Size Frame_LargestWindow() {
    constexpr int title_bar = 32;
    const Rect desktop = Window_DesktopRect();
    return {desktop.width(), desktop.height() - title_bar};
}

Rect Frame_KeepOnScreen(WindowRecord& record, const Rect& place) {
    if (!record.owner || record.native_input || !(record.style & WS_CAPTION)) return place;
    const Size room = Frame_LargestWindow();
    const bool fits = place.width() <= room.cx && place.height() <= room.cy;
    QScrollArea*& scroller = static_cast<TopWidget*>(record.frame.data())->scroller;
    if (fits && !scroller) return place;
    record.widget->resize(place.width(), place.height());
    if (fits) return place;
    if (!scroller) {
        scroller = new QScrollArea(record.frame);
        scroller->setFrameShape(QFrame::NoFrame);
        scroller->setFocusPolicy(Qt::NoFocus);
        scroller->setWidget(record.widget);
        scroller->show();
    }
    const int bar = scroller->verticalScrollBar()->sizeHint().width();
    const int width = std::min(place.width() + bar, room.cx),
              height = std::min(place.height() + bar, room.cy);
    const Rect desktop = Window_DesktopRect();
    const int left = std::clamp(place.left, desktop.left, desktop.right - width);
    return {left, desktop.top, left + width, desktop.top + height};
}

void Frame_BringIntoSight(const WindowRecord& record) {
    const auto* const top = dynamic_cast<TopWidget*>(record.widget->window());
    QScrollArea* const scroller = top && top->isVisible() ? top->scroller : nullptr;
    if (!scroller || record.widget == scroller->widget()) return;
    constexpr int air = 8;
    const QRect place(record.widget->mapTo(scroller->widget(), QPoint(0, 0)), record.widget->size());
    scroller->ensureVisible(place.right(), place.bottom(), air, air);
    scroller->ensureVisible(place.left(), place.top(), air, air);
}
