// What all controls with a Qt widget have in common: nobody took the input, so the widget gets it.

#include <QApplication>
#include <QContextMenuEvent>
#include <QMouseEvent>

#include "platform/ui/internal/painting.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/input.h"

namespace {

QPointer<QWidget> pressed;  // the inner widget that was pressed gets the moves and the release too

// A point over no child belongs to the control itself.
QWidget* InnerAt(QWidget& widget, QPoint at) {
    QWidget* inner = widget.childAt(at);
    return inner ? inner : &widget;
}

// Turns a mouse message into a Qt event. The button messages are numbered in threes from
// WM_LBUTTONDOWN: WM_RBUTTONUP lies 4 after it, so 4 % 3 = 1 means up and 4 / 3 = 1 the right
// button. A move has kind -1, hence the + 1 when the event type is looked up.
void GiveMouse(WindowRecord& record, unsigned message, LParam lParam) {
    const Point point = PointOf(lParam);
    const QPoint at(point.x, point.y);
    const int kind =
        message == WM_MOUSEMOVE ? -1 : static_cast<int>(message - WM_LBUTTONDOWN) % 3;  // down, up, double
    constexpr Qt::MouseButton buttons[] = {Qt::LeftButton, Qt::RightButton, Qt::MiddleButton};
    const Qt::MouseButton button = kind < 0 ? Qt::NoButton : buttons[(message - WM_LBUTTONDOWN) / 3];
    Qt::MouseButtons held = Keys_Buttons();
    held.setFlag(button, kind != 1);  // also when a program sent the message

    QWidget* target =
        pressed && record.widget->isAncestorOf(pressed) ? pressed.data() : InnerAt(*record.widget, at);
    // The target is already chosen, so a release still reaches the widget that was pressed, even
    // when the mouse has left it; only later moves go by position again.
    if (kind == 0 || kind == 2) pressed = target;
    if (kind == 1) pressed = nullptr;
    constexpr QEvent::Type types[] = {QEvent::MouseMove, QEvent::MouseButtonPress, QEvent::MouseButtonRelease,
                                      QEvent::MouseButtonDblClick};
    const QPoint global = record.widget->mapToGlobal(at);
    QMouseEvent event(types[kind + 1], target->mapFrom(record.widget, at), global, button, held,
                      Keys_Modifiers());
    event.setTimestamp(Keys_Time());  // or Qt would take this for the last press and never see a double click
    // The event may delete its target, so the context menu below is sent only if that still
    // exists.
    const QPointer<QWidget> alive = target;
    CallQt([&] { QCoreApplication::sendEvent(target, &event); });
    if (message == WM_RBUTTONUP && alive) {
        QContextMenuEvent menu(QContextMenuEvent::Mouse, alive->mapFromGlobal(global), global,
                               Keys_Modifiers());
        CallQt([&] { QCoreApplication::sendEvent(alive, &menu); });
    }
}

void GiveKeyEvent(WindowRecord& record, bool press, int key, Qt::KeyboardModifiers modifiers,
                  const QString& text) {
    // Inside a control the part that has Qt's focus writes: the edit of a combo box.
    QWidget* inner = record.widget->focusWidget();
    QWidget* target = inner && (inner == record.widget || record.widget->isAncestorOf(inner))
                          ? inner
                          : record.widget.data();
    if (target->focusProxy()) target = target->focusProxy();
    QKeyEvent event(press ? QEvent::KeyPress : QEvent::KeyRelease, key, modifiers, text);
    CallQt([&] { QCoreApplication::sendEvent(target, &event); });
}

// Sends one character as a press and a release. A character in two halves, such as D83D and DE00,
// waits for the second and goes out as one text of two units. A first half that anything else
// follows is dropped.
void GiveCharacter(Window window, char16_t unit) {
    static char16_t high = 0;  // first half of a character beyond the first 65,536
    WindowRecord* record = Window_Record(window);
    if (unit >= 0xD800 && unit < 0xDC00) {
        high = unit;
        return;
    }
    QString text(1, QChar(unit));
    if (high && unit >= 0xDC00 && unit < 0xE000) text.prepend(QChar(high));
    high = 0;

    int key = Qt::Key_unknown;
    Qt::KeyboardModifiers modifiers = Keys_Modifiers();
    switch (unit) {
        case u'\b': key = Qt::Key_Backspace; break;
        case 0x7F:
            key = Qt::Key_Backspace;
            modifiers |= Qt::ControlModifier;
            break;
        case u'\t': key = Qt::Key_Tab; break;
        case u'\r': key = Qt::Key_Return; break;
        case u'\n':
            key = Qt::Key_Return;
            modifiers |= Qt::ControlModifier;
            break;
        case 0x1B: key = Qt::Key_Escape; break;
        default:
            if (unit < u' ') {
                // Control codes count from Ctrl+A: 3 becomes Qt::Key_A + 2, which is Ctrl+C. Those
                // with keys of their own, such as Tab and Escape, were taken out above.
                key = Qt::Key_A + unit - 1;
                modifiers |= Qt::ControlModifier;
            } else {
                // Qt numbers these keys by their capital letters, so "a" gives Qt::Key_A; beyond
                // ASCII only the text tells what was written.
                if (unit < 0x7F) key = QChar(unit).toUpper().unicode();
                modifiers &= Qt::ShiftModifier;  // AltGr wrote it
            }
    }
    GiveKeyEvent(*record, true, key, modifiers, text);
    // The press may have destroyed the window, so its record is looked up again before the
    // release.
    record = Window_Record(window);
    if (record && record->widget) GiveKeyEvent(*record, false, key, modifiers, text);
}

}  // namespace

void Control_GiveKey(Window control, bool press, int virtual_key, const QString& text) {
    WindowRecord* record = Window_Record(control);
    if (record && record->widget) GiveKeyEvent(*record, press, Key_ToQt(virtual_key), Keys_Modifiers(), text);
}

LResult Control_DefProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    WindowRecord* record = Window_Record(window);
    if (!record) return 0;
    // A window without a widget gets the general treatment; the cases below are for those that Qt
    // draws and serves.
    QWidget* widget = record->widget;
    if (!widget) return Window_DefProc(window, message, wParam, lParam);
    switch (message) {
        case WM_ENABLE: CallQt([&] { widget->setEnabled(wParam); }); return 0;
        case WM_SETREDRAW: widget->setUpdatesEnabled(wParam); return 0;
        case WM_PAINT: return 0;
        case WM_ERASEBKGND: return 1;
        case WM_SETFONT:
            record->font = wParam;
            CallQt([&] { widget->setFont(wParam ? Font_ToQt(reinterpret_cast<Font>(wParam)) : QFont()); });
            return 0;
        case WM_KILLFOCUS:
            // wParam names the window that gets the focus. Only when there is none must Qt's focus
            // be cleared here.
            if (!wParam) CallQt([&] { widget->clearFocus(); });
            return 0;
        case WM_KEYDOWN:
            if (wParam == VK_F10) break;  // opens the menu
            // A key that writes is left to WM_CHAR, which gives Qt both press and release; passing
            // it on here too would enter it twice. Arrows and the like go straight to Qt.
            if (!Key_Writes(static_cast<int>(wParam)))
                Control_GiveKey(window, true, static_cast<int>(wParam));
            return 0;
        case WM_KEYUP:
            if (wParam == VK_APPS) {
                QContextMenuEvent menu(QContextMenuEvent::Keyboard, widget->rect().center(),
                                       widget->mapToGlobal(widget->rect().center()));
                CallQt([&] { QCoreApplication::sendEvent(widget, &menu); });
            } else if (!Key_Writes(static_cast<int>(wParam))) {
                Control_GiveKey(window, false, static_cast<int>(wParam));
            }
            return 0;
        case WM_CHAR: GiveCharacter(window, static_cast<char16_t>(wParam)); return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
        case WM_RBUTTONDOWN:
            if (widget->focusPolicy() != Qt::NoFocus) Focus_Set(window);
            // Moving the focus runs other windows' handlers, and these may have destroyed this
            // window or its widget.
            if (!Window_Is(window) || !record->widget) return 0;
            [[fallthrough]];
        case WM_MOUSEMOVE:
        case WM_LBUTTONUP:
        case WM_RBUTTONUP:
        case WM_RBUTTONDBLCLK:
        case WM_MBUTTONDOWN:
        case WM_MBUTTONUP:
        case WM_MBUTTONDBLCLK: GiveMouse(*record, message, lParam); return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

// The control hears of it first through WM_TELLING. It may be gone after that, and then its parent
// gets no command.
void Control_SendNotice(Window control, int notification) {
    Window_SendMessage(control, WM_TELLING, notification);
    if (Window_Is(control))
        Window_SendCommand(Window_Parent(control), Window_Id(control), notification, control);
}

void Control_Notify(Window control, int notification) noexcept {
    CalledByQt([&] { Control_SendNotice(control, notification); });
}

// Gives a widget that already exists inside a control a window record and handle of its own. Null
// means that the parent or the class is unknown. The procedure is copied from the class, so it can
// be replaced for this window alone, as the combo box does.
Window Control_Adopt(Window parent, QWidget* inner, std::string_view class_name, int id) {
    WindowRecord* around = Window_Record(parent);
    const ClassRecord* type = Class_Find(class_name);
    if (!around || !type) return nullptr;
    auto* record = new WindowRecord;
    record->type = type;
    record->procedure = type->description.procedure;
    record->parent = around;
    record->style = WS_CHILD | WS_VISIBLE;
    record->id = id;
    record->widget = record->frame = inner;
    record->place = FromQt(inner->geometry());
    Record_Add(record);
    Record_BindWidget(inner, record);
    return record->handle;
}

void Window_Enable(Window window, bool on) {
    WindowRecord* record = Window_Record(window);
    // Nothing is sent when the state would not change.
    if (!record || on == !(record->style & WS_DISABLED)) return;
    if (!on) {
        const Window held = Focus_Get();
        // A disabled child must not keep the focus, whether it holds it itself or a window inside
        // it does; the parent takes it while the style is still the old one.
        if (held && record->isChild() && (held == window || Window_IsChild(window, held)))
            Focus_Set(Window_Parent(window));
    }
    if (record->destroying) return;
    // The style changes before WM_ENABLE goes out, so Window_IsEnabled already gives the new
    // answer in its handler.
    record->style = on ? record->style & ~WS_DISABLED : record->style | WS_DISABLED;
    Window_SendMessage(window, WM_ENABLE, on);
}

bool Window_IsEnabled(Window window) {
    const WindowRecord* record = Window_Record(window);
    return record && !(record->style & WS_DISABLED);
}
