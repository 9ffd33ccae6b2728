// Keys as they arrive from the desktop: which one it is, what it writes, and the way back to a control of
// Qt's.

#include "platform/ui/internal/keys.h"

#include <gtest/gtest.h>

#include "platform/base/resources/texts.h"
#include "platform/ui/windows/input.h"

namespace {

// Each row of the table is made into a Qt key press and sent through three conversions: Key_FromQt
// finds the key code, Key_Text the characters it writes, and Key_ToQt the Qt key for that code.
// The later two build on the code found first.
TEST(Keys, AreKnownWithOrWithoutTheKeypad) {
    const struct {
        int qt;
        Qt::KeyboardModifiers held;
        const char* text;
        // Zero where there is no code: the @ typed with AltGr has none and still writes its
        // character.
        int key;
        // Not always the event's own text: Ctrl+Return brings \r and writes \n, Ctrl+C brings
        // nothing and writes 3, Delete brings 0x7F and writes nothing.
        const char16_t* writes;
        // The way back starts from the code alone, so the keypad is lost: its 7 becomes VK_NUMPAD0
        // + 7 and returns as plain Key_7.
        int back;  // what a control of Qt's gets
    } cases[] = {
        {Qt::Key_A, Qt::NoModifier, "a", 'A', u"a", Qt::Key_A},
        {Qt::Key_7, Qt::NoModifier, "7", '7', u"7", Qt::Key_7},
        {Qt::Key_7, Qt::KeypadModifier, "7", VK_NUMPAD0 + 7, u"7", Qt::Key_7},
        {Qt::Key_0, Qt::KeypadModifier, "0", VK_NUMPAD0, u"0", Qt::Key_0},
        {Qt::Key_Plus, Qt::KeypadModifier, "+", VK_ADD, u"+", Qt::Key_unknown},
        {Qt::Key_Minus, Qt::KeypadModifier, "-", VK_SUBTRACT, u"-", Qt::Key_unknown},
        {Qt::Key_Comma, Qt::KeypadModifier, ",", VK_DECIMAL, u",", Qt::Key_unknown},
        {Qt::Key_Left, Qt::KeypadModifier, "", VK_LEFT, u"", Qt::Key_Left},
        {Qt::Key_Enter, Qt::KeypadModifier, "\r", VK_RETURN, u"\r", Qt::Key_Return},
        {Qt::Key_Return, Qt::ControlModifier, "\r", VK_RETURN, u"\n", Qt::Key_Return},
        {Qt::Key_Backtab, Qt::ShiftModifier, "\t", VK_TAB, u"\t", Qt::Key_Tab},
        {Qt::Key_Backspace, Qt::NoModifier, "\b", VK_BACK, u"\b", Qt::Key_Backspace},
        {Qt::Key_Delete, Qt::NoModifier, "\x7F", VK_DELETE, u"", Qt::Key_Delete},
        {Qt::Key_C, Qt::ControlModifier, "", 'C', u"\x03", Qt::Key_C},
        {Qt::Key_F5, Qt::NoModifier, "", VK_F1 + 4, u"", Qt::Key_F5},
        {Qt::Key_At, Qt::ControlModifier | Qt::AltModifier, "@", 0, u"@", Qt::Key_unknown},  // AltGr
    };
    for (const auto& c : cases) {
        const QKeyEvent event(QEvent::KeyPress, c.qt, c.held, c.text);
        const int key = Key_FromQt(event);
        EXPECT_EQ(key, c.key) << c.qt;
        EXPECT_EQ(ToUtf8(Key_Text(event, key)), ToUtf8(c.writes)) << c.qt;
        EXPECT_EQ(Key_ToQt(key), c.back) << c.qt;
    }
}

}  // namespace
