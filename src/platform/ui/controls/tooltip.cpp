#include "platform/ui/controls/tooltip.h"

#include <QToolTip>
#include <map>

#include "platform/ui/internal/widget.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"

namespace {

constexpr int FirstDelay = 500, ShownFor = 10'000;  // ms

std::map<Window, TooltipText> texts;
Window resting = nullptr;  // the mouse is over it
int timer = 0;

void Show(Window window) {
    Timer_Kill(nullptr, std::exchange(timer, 0));
    const auto found = texts.find(window);
    const std::u16string text =
        found != texts.end() && window == resting ? found->second(window) : std::u16string();
    auto* widget = Widget_As<QWidget>(window);
    if (text.empty() || !widget) return;
    // Qt would take a text for HTML when it looks like it.
    const QString shown =
        QStringLiteral("<qt>%1</qt>")
            .arg(QString::fromStdU16String(text).toHtmlEscaped().replace(u'\n', QStringLiteral("<br>")));
    const Point at = Cursor_Position();
    QToolTip::showText({at.x, at.y}, shown, widget, widget->rect(), ShownFor);
}

// Texts and disabled controls leave the mouse to their parent, and have their tips all the same.
Window WindowUnder(const Message& message) {
    for (const auto& [window, text] : texts) {
        if (Window_Parent(window) != message.window || !Window_IsVisible(window)) continue;
        if (Window_Rect(window).contains(Window_ToScreen(message.window, PointOf(message.lParam))))
            return window;
    }
    return message.window;
}

// Qt hides the tip by itself: when the mouse leaves, on any key and on any button.
bool Follow(const Message& message) {
    if (message.message != WM_MOUSEMOVE) {
        Timer_Kill(nullptr, std::exchange(timer, 0));
        return false;
    }
    const bool goes_on = QToolTip::isVisible();
    const Window window = WindowUnder(message);
    const bool moved_on = std::exchange(resting, window) != window;
    if (moved_on && goes_on) QToolTip::hideText();
    if (moved_on || timer)
        Timer_Kill(nullptr, std::exchange(timer, 0));
    else
        return false;  // shown already, or nothing to show
    if (!texts.contains(window)) return false;
    timer = Timer_Set(nullptr, 0, goes_on ? 0 : FirstDelay, [window](Window, int) { Show(window); });
    return false;
}

}  // namespace

void Tooltip_Set(Window window, TooltipText text) {
    static const int hook = Hook_Set(Hook::Mouse, Follow);
    static_cast<void>(hook);
    std::erase_if(texts, [](const auto& entry) { return !Window_Is(entry.first); });
    texts[window] = std::move(text);
}
