// Takes keys and mouse events away from Qt and queues them as messages.

#include "platform/ui/windows/input.h"

#include <QApplication>
#include <QInputMethodEvent>
#include <QMenu>
#include <QMouseEvent>
#include <QScrollBar>
#include <QTimer>
#include <QWheelEvent>
#include <cstdlib>

#include "platform/ui/internal/hasty_keys.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/application.h"

namespace {

bool swallowing = false;  // the rest of a click that only activated the program

// The window that gets mouse events there: a disabled one leaves them to its parent.
WindowRecord* MouseTarget(WindowRecord* record) {
    if (WindowRecord* holder = Window_Record(Capture_Get())) return holder;
    while (record && record->parent && record->style & WS_DISABLED) record = record->parent;
    return record && !(record->style & WS_DISABLED) ? record : nullptr;
}

bool IsBlocked(const WindowRecord* record) {
    while (record->parent) record = record->parent;
    return record->style & WS_DISABLED;
}

unsigned NumberOf(const QMouseEvent& event) {
    unsigned down;
    switch (event.button()) {
        case Qt::LeftButton: down = WM_LBUTTONDOWN; break;
        case Qt::RightButton: down = WM_RBUTTONDOWN; break;
        case Qt::MiddleButton: down = WM_MBUTTONDOWN; break;
        default: return event.type() == QEvent::MouseMove ? unsigned{WM_MOUSEMOVE} : 0;
    }
    switch (event.type()) {
        case QEvent::MouseButtonPress: return down;
        case QEvent::MouseButtonRelease: return down + 1;
        case QEvent::MouseButtonDblClick: return down + 2;
        default: return WM_MOUSEMOVE;
    }
}

WParam ButtonsHeld(Qt::MouseButtons buttons, Qt::KeyboardModifiers modifiers) {
    int held = 0;
    if (buttons & Qt::LeftButton) held |= MK_LBUTTON;
    if (buttons & Qt::RightButton) held |= MK_RBUTTON;
    if (buttons & Qt::MiddleButton) held |= MK_MBUTTON;
    if (modifiers & Qt::ShiftModifier) held |= MK_SHIFT;
    if (modifiers & Qt::ControlModifier) held |= MK_CONTROL;
    return held;
}

// A click into a window that wasn't active asks whether it counts as a click there.
bool IsOnlyActivating(WindowRecord& record, unsigned number) {
    WindowRecord* top = &record;
    while (top->parent) top = top->parent;
    if (Window_Active() == top->handle && !Focus_WasJustActivated(*top)) return false;
    LResult answer = 1;
    CalledByQt([&] {
        answer = Window_SendMessage(record.handle, WM_MOUSEACTIVATE, reinterpret_cast<WParam>(top->handle),
                                    MakeLong(1, number));
        Focus_Activate(top);
    });
    return answer == 2 || answer == 4;
}

void QueueMouse(WindowRecord& found, const QMouseEvent& event) {
    const bool press =
        event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick;
    unsigned number = NumberOf(event);
    WindowRecord* record = MouseTarget(&found);
    if (!number || !record || !record->widget) return;
    if (press && IsOnlyActivating(*record, number)) swallowing = true;
    if (swallowing) {
        swallowing = event.type() != QEvent::MouseButtonRelease;
        return;
    }
    const bool double_click = event.type() == QEvent::MouseButtonDblClick;
    if (double_click && !(record->type->description.style & CS_DBLCLKS) && !record->isControl()) number -= 2;
    const QPoint screen = event.globalPosition().toPoint();
    const QPoint at = record->widget->mapFromGlobal(screen);
    Queue_AddInput({.message = {.window = record->handle,
                                .message = number,
                                .wParam = ButtonsHeld(event.buttons(), event.modifiers()),
                                .lParam = MakeLong(at.x(), at.y()),
                                .point = {screen.x(), screen.y()}},
                    .held = Keys_Of(event, event.buttons())});
}

void QueueWheel(WindowRecord& found, const QWheelEvent& event) {
    static QPoint rest;  // fine steps of touch pads add up
    WindowRecord* record = MouseTarget(&found);
    if (!record || !record->widget) return;
    rest += event.angleDelta();
    const QPoint screen = event.globalPosition().toPoint();
    const QPoint at = record->widget->mapFromGlobal(screen);
    const auto queue = [&](unsigned number, int& sum) {
        const int steps = sum / 40 * 40;  // a third of a notch is a line
        if (!steps) return;
        sum -= steps;
        Queue_AddInput(
            {.message = {.window = record->handle,
                         .message = number,
                         .wParam = MakeLong(static_cast<int>(ButtonsHeld(event.buttons(), event.modifiers())),
                                            number == WM_MOUSEHWHEEL ? -steps : steps),
                         .lParam = MakeLong(at.x(), at.y()),
                         .point = {screen.x(), screen.y()}},
             .held = Keys_Of(event, event.buttons())});
    };
    queue(WM_MOUSEWHEEL, rest.ry());
    queue(WM_MOUSEHWHEEL, rest.rx());
}

// Keys go to the window with the focus, wherever Qt believes it to be.
Window KeyTarget(WindowRecord& found) {
    const Window focus = Focus_Get();
    return focus && Window_TopLevel(focus) == Window_TopLevel(found.handle) ? focus : found.handle;
}

void QueueKey(WindowRecord& found, const QKeyEvent& event) {
    const int key = Key_FromQt(event);
    const bool press = event.type() == QEvent::KeyPress;
    const bool alt = event.modifiers() & Qt::AltModifier && !(event.modifiers() & Qt::ControlModifier);
    unsigned number = press ? WM_KEYDOWN : WM_KEYUP;
    if (alt || key == VK_MENU) number += WM_SYSKEYDOWN - WM_KEYDOWN;
    LParam details = event.count() & 0xFFFF;
    if (alt) details |= 1 << 29;
    if (!press || event.isAutoRepeat()) details |= 1 << 30;
    if (!press) details |= LParam{1} << 31;
    Queue_AddInput({.message = {.window = KeyTarget(found),
                                .message = number,
                                .wParam = key,
                                .lParam = details,
                                .point = Cursor_Position()},
                    .text = press ? Key_Text(event, key) : std::u16string(),
                    .held = Keys_Of(event, QGuiApplication::mouseButtons())});
}

// An input method shows its unfinished text in the widget itself; what it finished arrives like typed
// characters.
bool TakeFinishedText(QWidget* widget, WindowRecord& found, const QInputMethodEvent& event) {
    if (event.commitString().isEmpty() || event.replacementLength() != 0) return false;
    QInputMethodEvent unfinished(event.preeditString(), event.attributes());
    QCoreApplication::sendEvent(widget, &unfinished);
    for (const char16_t unit : event.commitString().toStdU16String())
        Queue_AddInput({.message = {.window = KeyTarget(found),
                                    .message = WM_CHAR,
                                    .wParam = unit,
                                    .lParam = 1,
                                    .point = Cursor_Position()},
                        .held = {.modifiers = {}, .buttons = {}}});
    return true;
}

// Qt serves menus and its own dialogs, but has no help on them.
bool TakeHelpKey(QWidget* widget, const QEvent& event) {
    if (event.type() != QEvent::KeyPress) return false;
    const auto& key = static_cast<const QKeyEvent&>(event);
    if (key.key() != Qt::Key_F1 || key.modifiers() != Qt::NoModifier) return false;
    if (qobject_cast<QMenu*>(QApplication::activePopupWidget())) {
        constexpr WParam on_menu_item = 2;
        CalledByQt(
            [] { Window_SendMessage(GlobalWnd(), HelpMessage(), on_menu_item); });  // while it is known
        while (QWidget* popup = QApplication::activePopupWidget()) popup->close();
        return true;
    }
    const WindowRecord* record = Widget_Record(widget);
    if (!record || !record->native_input) return false;
    Window_PostMessage(record->handle, WM_KEYDOWN, VK_F1);
    return true;
}

class InputFilter : public QObject {
  protected:
    bool eventFilter(QObject* target, QEvent* event) override {
        if (target->isWidgetType() && IsUnseen(*static_cast<QWidget*>(target), *event)) {
            event->accept();
            return true;
        }
        switch (event->type()) {
            case QEvent::MouseButtonPress:
            case QEvent::MouseButtonRelease:
            case QEvent::MouseButtonDblClick:
            case QEvent::MouseMove:
            case QEvent::KeyPress:
            case QEvent::KeyRelease:
            case QEvent::ShortcutOverride:
            case QEvent::ContextMenu:
                // What we give back to a widget ourselves isn't spontaneous.
                return target->isWidgetType() && event->spontaneous() &&
                       Take(static_cast<QWidget*>(target), event);
            case QEvent::Wheel:
            case QEvent::InputMethod:
            case QEvent::WindowActivate:
                return target->isWidgetType() && Take(static_cast<QWidget*>(target), event);
            case QEvent::ApplicationStateChange:
                // Between two windows of the program none is active for a moment.
                QTimer::singleShot(0, this, [] {
                    if (QGuiApplication::applicationState() != Qt::ApplicationInactive) return;
                    Keys_ReleaseAll();
                    CalledByQt([] { Focus_Activate(nullptr); });
                });
                return false;
            default: return false;
        }
    }

  private:
    static bool IsInQtDialog(const QWidget& widget) {
        const WindowRecord* top = Widget_Record(widget.window());
        return top && top->native_input;
    }

    static bool IsUnseen(const QWidget& widget, const QEvent& event) {
        if (event.type() == QEvent::Paint && widget.window()->isModal()) HastyKeys_OnPaint();
        if (event.type() == QEvent::MouseButtonRelease) HastyKeys_OnMouse();
        const bool is_key = event.type() == QEvent::KeyPress || event.type() == QEvent::ShortcutOverride;
        return is_key && event.spontaneous() && HastyKeys_Swallow(static_cast<const QKeyEvent&>(event));
    }

    static bool Take(QWidget* widget, QEvent* event) {
        if (TakeHelpKey(widget, *event)) return true;
        WindowRecord* record = Widget_Record(widget);
        if (!record || record->destroying) return false;
        if (event->type() == QEvent::WindowActivate) {
            if (widget->isWindow()) CalledByQt([&] { Focus_Activate(record); });
            return false;
        }
        if (record->native_input) return false;
        // Alt alone leads to the menu bar, which looks for it here.
        if (event->type() == QEvent::ShortcutOverride && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Alt)
            return false;
        // The scroll bars of a text field are its own.
        if (widget != record->widget && qobject_cast<QScrollBar*>(widget)) return false;
        if (IsBlocked(record)) {
            event->accept();
            return true;
        }
        switch (event->type()) {
            case QEvent::InputMethod:
                return TakeFinishedText(widget, *record, *static_cast<QInputMethodEvent*>(event));
            case QEvent::Wheel:
                if (record->isControl()) return false;
                QueueWheel(*record, *static_cast<QWheelEvent*>(event));
                break;
            case QEvent::KeyPress:
            case QEvent::KeyRelease: QueueKey(*record, *static_cast<QKeyEvent*>(event)); break;
            case QEvent::ShortcutOverride:  // no shortcuts of Qt's, but in its dialogs: keys ask our tables
                if (IsInQtDialog(*widget)) return false;
                break;
            case QEvent::ContextMenu: break;  // follows WM_RBUTTONUP when nobody takes that
            default: QueueMouse(*record, *static_cast<QMouseEvent*>(event)); break;
        }
        event->accept();
        return true;
    }
};

}  // namespace

void Input_Install() { qApp->installEventFilter(new InputFilter); }
