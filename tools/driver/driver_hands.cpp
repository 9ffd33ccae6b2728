// Mouse and keyboard of the scripted user. The events enter Qt where the window system's own do.

#include <QApplication>
#include <QCursor>
#include <QInputMethodEvent>
#include <QWheelEvent>
#include <QWidget>
#include <QWindow>
#include <stdexcept>

#include "driver/driver.h"
#include "platform/ui/internal/keys.h"
#include "platform/ui/internal/menu_data.h"

// What Qt's own test library uses to imitate the window system.
Q_GUI_EXPORT extern void qt_handleMouseEvent(QWindow* window, const QPointF& local, const QPointF& global,
                                             Qt::MouseButtons state, Qt::MouseButton button,
                                             QEvent::Type type, Qt::KeyboardModifiers modifiers,
                                             int timestamp);
Q_GUI_EXPORT extern void qt_handleKeyEvent(QWindow* window, QEvent::Type type, int key,
                                           Qt::KeyboardModifiers modifiers, const QString& text,
                                           bool auto_repeat, ushort count);

namespace {

int now = 1000;  // the mouse's own time, so that two quick clicks aren't a double click

// While a popup is open it gets the event even when the point lies outside it, since
// Driver_ActiveTop puts popups first as well.
QWindow* WindowAt(QPoint screen) {
    QWidget* top = QApplication::activePopupWidget();
    if (!top || !top->geometry().contains(screen)) top = Driver_ActiveTop();
    if (!top || !top->windowHandle()) throw NotYet{"a window to click on"};
    return top->windowHandle();
}

// "held" is what is down after the event: a press passes its own button there, a release none. A
// move names no button as its cause, but in a drag still has the left one held.
void Mouse(QPoint screen, QEvent::Type type, Qt::MouseButton button, Qt::MouseButtons held) {
    QWindow* window = WindowAt(screen);
    if (type == QEvent::MouseMove) QCursor::setPos(screen);  // where the program may ask for it
    qt_handleMouseEvent(window, window->mapFromGlobal(screen), screen, held, button, type, {}, now);
}

void Key(QEvent::Type type, int key, Qt::KeyboardModifiers modifiers, const QString& text = {}) {
    QWidget* top = Driver_ActiveTop();
    // Has to come before the check below, which would make a step fail that has done its work,
    // such as a key that closes the program's last window.
    if (!top && type == QEvent::KeyRelease) return;  // its press has closed the last window
    if (!top || !top->windowHandle()) throw NotYet{"a window that takes keys"};
    // A desktop gives the keys back to the window after a menu has closed; without one nobody does.
    if (!QGuiApplication::focusWindow()) top->activateWindow();
    qt_handleKeyEvent(top->windowHandle(), type, key, modifiers, text, false, 1);
}

}  // namespace

// Nothing is clicked here; the actions do it when they are run, and must be run in this order.
std::vector<DriverAction> Driver_Click(Click kind, std::function<QPoint()> where) {
    const Qt::MouseButton button = kind == Click::Right ? Qt::RightButton : Qt::LeftButton;
    // Shared by all the actions. The first one asks for the place, as late as possible, and the
    // others keep to it even if the press changes what lies there.
    const auto at = std::make_shared<QPoint>();
    std::vector<DriverAction> actions;
    actions.push_back([=] {
        *at = where();
        now += 1000;
        Mouse(*at, QEvent::MouseMove, Qt::NoButton, Qt::NoButton);
    });
    for (int times = kind == Click::Double ? 2 : 1; times > 0; --times) {
        actions.push_back([=] { Mouse(*at, QEvent::MouseButtonPress, button, button); });
        actions.push_back([=] {
            Mouse(*at, QEvent::MouseButtonRelease, button, Qt::NoButton);
            // Brings the second click of a double click close enough to the first. Starting from
            // 1000, the presses come at 2000 and 2050, and the next click starts at 3100.
            now += 50;
        });
    }
    return actions;
}

std::vector<DriverAction> Driver_Drag(std::function<QPoint()> from, std::function<QPoint()> to) {
    const auto start = std::make_shared<QPoint>(), end = std::make_shared<QPoint>();
    std::vector<DriverAction> actions;
    // Both ends are looked up before the button goes down, since the drag itself may change what
    // is found.
    actions.push_back([=] {
        *start = from();
        *end = to();
        now += 1000;
        Mouse(*start, QEvent::MouseMove, Qt::NoButton, Qt::NoButton);
    });
    actions.push_back([=] { Mouse(*start, QEvent::MouseButtonPress, Qt::LeftButton, Qt::LeftButton); });
    constexpr int parts = 5;
    for (int part = 1; part <= parts; ++part)
        actions.push_back([=] {
            // Multiplies before it divides, so the last step lands exactly on the end: over 100
            // pixels the mouse stops at 20, 40, 60, 80 and 100.
            Mouse(*start + (*end - *start) * part / parts, QEvent::MouseMove, Qt::NoButton, Qt::LeftButton);
        });
    actions.push_back([=] { Mouse(*end, QEvent::MouseButtonRelease, Qt::LeftButton, Qt::NoButton); });
    return actions;
}

std::vector<DriverAction> Driver_Key(std::string_view name) {
    const KeyCombination keys = Key_FromName(name);
    // Thrown while the step is being put together, not when it runs: waiting doesn't make a wrong
    // name right.
    if (!keys.key) throw std::runtime_error("no key is called " + std::string(name));
    Qt::KeyboardModifiers held;
    std::vector<DriverAction> actions, releases;
    // Each action copies "held" as it is at that moment, and releases go in at the front, so keys
    // come up in reverse. For Ctrl+Shift, Ctrl goes down with Control held and Shift with both;
    // then Shift comes up with both and Ctrl with Control alone.
    const auto hold = [&](bool on, int key, Qt::KeyboardModifier modifier) {
        if (!on) return;
        held |= modifier;
        actions.push_back([=] { Key(QEvent::KeyPress, key, held); });
        releases.insert(releases.begin(), [=] { Key(QEvent::KeyRelease, key, held); });
    };
    hold(keys.control, Qt::Key_Control, Qt::ControlModifier);
    hold(keys.alt, Qt::Key_Alt, Qt::AltModifier);
    hold(keys.shift, Qt::Key_Shift, Qt::ShiftModifier);

    const int key = Key_ToQt(keys.key);
    // The text that the key would type. Ctrl makes a control character of a letter, so Ctrl+C
    // sends 3 (0x43 & 0x1F), and it counts before Shift. Keys from 0x100 on, such as arrows, leave
    // the text empty.
    QString text;
    if (key == Qt::Key_Return)
        text = "\r";
    else if (key == Qt::Key_Tab)
        text = "\t";
    else if (key == Qt::Key_Escape)
        text = "\x1B";
    else if (key == Qt::Key_Backspace)
        text = "\b";
    else if (key < 0x100)
        text = keys.control ? QChar(key & 0x1F) : keys.shift ? QChar(key) : QChar(key).toLower();
    // Qt has a key of its own for Shift+Tab, and going back through the fields depends on it.
    const int sent = key == Qt::Key_Tab && keys.shift ? int{Qt::Key_Backtab} : key;
    actions.push_back([=] { Key(QEvent::KeyPress, sent, held, text); });
    actions.push_back([=] { Key(QEvent::KeyRelease, sent, held, text); });
    actions.insert(actions.end(), releases.begin(), releases.end());
    return actions;
}

// One action for each character, with press and release together. An upper-case letter carries
// Shift as a modifier, but no Shift key is pressed for it.
std::vector<DriverAction> Driver_Type(const QString& text) {
    std::vector<DriverAction> actions;
    for (qsizetype i = 0; i < text.size(); ++i) {
        // A character outside the basic plane is two units in a QString and has to arrive in one
        // event. If it starts at 3, it takes 3 and 4, and the loop goes on at 5.
        QString one = text.mid(i, text[i].isHighSurrogate() ? 2 : 1);
        i += one.size() - 1;
        // Beyond ASCII no key code is given; the letter arrives through the event's text alone.
        const int key = one[0].unicode() < 0x80 ? one[0].toUpper().unicode() : int{Qt::Key_unknown};
        const Qt::KeyboardModifiers held = one[0].isUpper() ? Qt::ShiftModifier : Qt::NoModifier;
        actions.push_back([=] {
            Key(QEvent::KeyPress, key, held, one);
            Key(QEvent::KeyRelease, key, held, one);
        });
    }
    return actions;
}

// One event carries both: Qt puts the finished text into the field and then shows the unfinished
// one at the cursor. It goes straight to the widget with the focus and has been handled on return.
void Driver_Compose(const QString& unfinished, const QString& finished) {
    QWidget* focus = QApplication::focusWidget();
    if (!focus || !focus->testAttribute(Qt::WA_InputMethodEnabled)) throw NotYet{"a field to compose in"};
    QInputMethodEvent event(unfinished, {});
    event.setCommitString(finished);
    QCoreApplication::sendEvent(focus, &event);
}

void Driver_Wheel(QPoint screen, int notches) {
    QWidget* top = Driver_ActiveTop();
    QWidget* under = top ? top->childAt(top->mapFromGlobal(screen)) : nullptr;
    // childAt finds nothing on bare ground or outside the window; then the window itself gets the
    // wheel.
    if (!under) under = top;
    if (!under) throw NotYet{"a window to scroll"};
    // As Qt does with the window system's: whoever leaves the wheel alone leaves it to the parent.
    for (bool taken = false; under && !taken; under = under->isWindow() ? nullptr : under->parentWidget()) {
        // The place is reckoned anew for each parent, as each has its own coordinates. Qt counts
        // 120 for a notch, so 2 notches send 240, and a negative number scrolls down.
        QWheelEvent event(under->mapFromGlobal(screen), screen, {}, {0, notches * 120}, Qt::NoButton,
                          Qt::NoModifier, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(under, &event);
        taken = event.isAccepted();
    }
}
