#include "platform/ui/controls/tooltip.h"

#include <QToolTip>
#include <algorithm>
#include <map>

#include "platform/ui/internal/controls.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"

namespace {

constexpr int ShownFor = 10'000;  // ms

std::map<Window, TooltipText> texts;
Window resting = nullptr;  // the mouse is over it
int timer = 0;

struct {
    Window top = nullptr;
    std::function<TooltipSpot(Point)> ask;
    int delay = 0;
    Point mouse;  // on the screen
    Rect shown;
} spots;

void ShowText(const std::u16string& text, Window window, Point at, const Rect& screen) {
    auto* widget = Widget_As<QWidget>(window);
    if (text.empty() || !widget) return;
    // Qt would take a text for HTML when it looks like it.
    const QString shown =
        QStringLiteral("<qt>%1</qt>")
            .arg(QString::fromStdU16String(text).toHtmlEscaped().replace(u'\n', QStringLiteral("<br>")));
    const QRect place(widget->mapFromGlobal(QPoint(screen.left, screen.top)),
                      QSize(screen.width(), screen.height()));
    QToolTip::showText({at.x, at.y}, shown, widget, place, ShownFor);
}

void ShowSpot(Window, int) {
    Timer_Kill(nullptr, std::exchange(timer, 0));
    if (!Window_Is(spots.top)) return;
    const TooltipSpot spot = spots.ask(spots.mouse);
    spots.shown = spot.screen;
    if (spot.screen.contains(spots.mouse)) ShowText(spot.text, resting, spots.mouse, spot.screen);
}

// Each move begins the wait anew. After a click it takes a real one: the desktop repeats the last.
void FollowSpots(const Message& move, bool goes_on) {
    const Point at = Window_ToScreen(move.window, PointOf(move.lParam));
    if (std::exchange(spots.mouse, at) == at || (QToolTip::isVisible() && spots.shown.contains(at))) return;
    if (goes_on) QToolTip::hideText();
    Timer_Kill(nullptr, std::exchange(timer, 0));
    if (!(move.wParam & MK_LBUTTON)) timer = Timer_Set(nullptr, 0, goes_on ? 0 : spots.delay, ShowSpot);
}

void Show(Window window) {
    Timer_Kill(nullptr, std::exchange(timer, 0));
    const auto found = texts.find(window);
    if (found != texts.end() && window == resting)
        ShowText(found->second(window), window, Cursor_Position(), Window_Rect(window));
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
    if (!texts.contains(window) && spots.top && Window_TopLevel(window) == spots.top) {
        FollowSpots(message, goes_on);
        return false;
    }
    spots.shown = {};
    if (moved_on || timer)
        Timer_Kill(nullptr, std::exchange(timer, 0));
    else
        return false;  // shown already, or nothing to show
    if (!texts.contains(window)) return false;
    timer = Timer_Set(nullptr, 0, goes_on ? 0 : TooltipDelay, [window](Window, int) { Show(window); });
    return false;
}

void BeginToFollow() {
    static const int hooks[] = {Hook_Set(Hook::Mouse, Follow), Hook_Set(Hook::Keyboard, Follow)};
    static_cast<void>(hooks);
}

}  // namespace

void Tooltip_SetSpots(Window top, std::function<TooltipSpot(Point screen)> spot_at, int delay) {
    BeginToFollow();
    spots = {top, std::move(spot_at), std::max(delay, 0)};
}

void Tooltip_Set(Window window, TooltipText text) {
    BeginToFollow();
    std::erase_if(texts, [](const auto& entry) { return !Window_Is(entry.first); });
    texts[window] = std::move(text);
    Control_TakeName(window);
}

std::u16string Tooltip_GetText(Window window) {
    const auto found = texts.find(window);
    return found == texts.end() ? std::u16string() : found->second(window);
}
