#pragma once
// Between Qt's keys and ours, and what is held down.

#include <QKeyEvent>
#include <string>

#include "platform/ui/windows/message.h"

int Key_FromQt(const QKeyEvent& event);  // a VK_ number, 0 for keys without one
int Key_ToQt(int virtual_key);           // a Qt::Key
// What WM_CHAR reports: the key's text, or a control character for Ctrl and a letter.
std::u16string Key_Text(const QKeyEvent& event, int virtual_key);
bool Key_Writes(int virtual_key);  // does WM_CHAR follow

// What was held when an input event came. It counts from the moment its message is taken from the queue.
struct KeysHeld {
    Qt::KeyboardModifiers modifiers;
    Qt::MouseButtons buttons;
    int lock = -1;  // Caps Lock 1, Num Lock 2; -1 unknown
    quint64 time = 0;
};
KeysHeld Keys_Of(const QInputEvent& event, Qt::MouseButtons buttons);
void Keys_Apply(const KeysHeld& held, const Message& message);
void Keys_ReleaseAll();
Qt::KeyboardModifiers Keys_Modifiers();
Qt::MouseButtons Keys_Buttons();
quint64 Keys_Time();  // of the event whose message was taken last, on the window system's clock
