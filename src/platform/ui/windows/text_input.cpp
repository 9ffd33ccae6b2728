/*
 * Connects windows to the input method. The first TextInput_SetCaret hangs a TextInput on the
 * widget; from then on its event filter reports the caret and stores the text still being
 * composed, which TextInput_GetUnfinished returns. Before that call a window has no unfinished
 * text.
 */
#include "platform/ui/windows/text_input.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>

#include "platform/ui/internal/windows.h"

namespace {

// Find casts whatever direct child bears this name, so no other child of such a widget may use it.
constexpr char kName[] = "text input";

// A child of the widget for which it answers.
class TextInput : public QObject {
  public:
    TextInput(Window window, QWidget* widget) : QObject(widget), window_(window) {
        setObjectName(kName);
        widget->setAttribute(Qt::WA_InputMethodEnabled);
        widget->installEventFilter(this);
    }

    QRect caret;
    QString unfinished;

  protected:
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() == QEvent::InputMethod) {
            unfinished = static_cast<QInputMethodEvent*>(event)->preeditString();
            // The window has to paint the changed text, and the loop must wake to send WM_PAINT.
            Window_Invalidate(window_, false);
            Queue_Wake();
        } else if (event->type() == QEvent::InputMethodQuery) {
            auto* query = static_cast<QInputMethodQueryEvent*>(event);
            query->setValue(Qt::ImEnabled, true);
            query->setValue(Qt::ImCursorRectangle, caret);
            query->setValue(Qt::ImHints, int{Qt::ImhMultiLine});
        } else {
            // Other events go on to the widget; the two kinds above stop here.
            return false;
        }
        event->accept();
        return true;
    }

  private:
    Window window_;
};

TextInput* Find(const QWidget* widget) {
    return widget ? static_cast<TextInput*>(widget->findChild<QObject*>(kName, Qt::FindDirectChildrenOnly))
                  : nullptr;
}

}  // namespace

void TextInput_SetCaret(Window window, const Rect& caret) {
    auto* widget = Widget_As<QWidget>(window);
    if (!widget) return;
    TextInput* input = Find(widget);
    if (!input) input = new TextInput(window, widget);
    input->caret = {caret.left, caret.top, caret.width(), caret.height()};
    // The input method follows the focused widget only; others are asked when they gain the focus.
    if (widget->hasFocus()) CallQt([] { QGuiApplication::inputMethod()->update(Qt::ImCursorRectangle); });
}

std::u16string TextInput_GetUnfinished(Window window) {
    const TextInput* input = Find(Widget_As<QWidget>(window));
    return input ? input->unfinished.toStdU16String() : std::u16string();
}
