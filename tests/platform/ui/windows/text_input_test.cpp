// Input methods in a window that draws its own text: Chinese or Japanese names, dead keys.

#include "platform/ui/windows/text_input.h"

#include <QCoreApplication>
#include <QInputMethodEvent>

#include "platform/ui/control_fixture.h"
#include "platform/ui/internal/widget.h"

namespace {

// Plays the part of an input method by sending Qt's events straight to the widget of a window
// without a text control. Setting a caret is what makes the window ready for such input. Text
// still being composed can be asked for, while finished text arrives as WM_CHAR and is collected
// here.
std::u16string written;

LResult TextProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_CHAR) written += static_cast<char16_t>(wParam);
    return Window_DefProc(window, message, wParam, lParam);
}

using TextInputTest = ControlTest;

TEST_F(TextInputTest, ShowsWhatIsComposedAndWritesWhatIsFinished) {
    RegisterClass({.name = "DrawnText", .procedure = TextProc});
    const Window text = Make("DrawnText", 0);
    Focus_Set(text);
    TextInput_SetCaret(text, {10, 20, 12, 36});
    auto* widget = Widget_As<QWidget>(text);
    EXPECT_TRUE(widget->testAttribute(Qt::WA_InputMethodEnabled));
    QInputMethodQueryEvent query(Qt::ImEnabled | Qt::ImCursorRectangle);
    QCoreApplication::sendEvent(widget, &query);
    EXPECT_TRUE(query.value(Qt::ImEnabled).toBool());
    // The caret was given by its edges, 10,20 to 12,36; QRect takes a width and height, thus 2 by
    // 16.
    EXPECT_EQ(query.value(Qt::ImCursorRectangle).toRect(), QRect(10, 20, 2, 16));

    QInputMethodEvent composing(QStringLiteral("yama"), {});
    QCoreApplication::sendEvent(widget, &composing);
    EXPECT_EQ(TextInput_GetUnfinished(text), u"yama");
    // Carries no text in composition, so it also clears the unfinished text.
    QInputMethodEvent finished;
    finished.setCommitString(QStringLiteral("\u5C71\u7530"));
    QCoreApplication::sendEvent(widget, &finished);
    // The queue is served before the characters are looked at.
    Serve();
    EXPECT_EQ(ToUtf8(written), "\u5C71\u7530");
    EXPECT_EQ(TextInput_GetUnfinished(text), u"");
}

}  // namespace
