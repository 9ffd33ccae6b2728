#include "platform/ui/controls/tooltip.h"

#include <QToolTip>
#include <algorithm>
#include <chrono>
#include <map>

#include "platform/ui/internal/controls.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"

namespace {

constexpr int NameDelay = 500, NameShownFor = 10'000, HelpShownFor = 3'600'000;  // ms

struct Tip {
    TooltipText text;
    TooltipKind kind;
};
std::map<Window, Tip> texts;
HelpTipLook help_look;
Window resting = nullptr;  // the mouse is over it
int timer = 0;

struct {
    Window top = nullptr;
    std::function<TooltipSpot(Point)> ask;
    Point mouse;  // on the screen
    Rect shown;
} spots;

// When the mouse last left a tip. Whoever reads one after the other doesn't wait long for the next, unless he
// has pressed something since.
std::chrono::steady_clock::time_point last_read;

int DelayOf(TooltipKind kind) {
    if (kind != TooltipKind::Help) return NameDelay;
    const bool goes_on =
        std::chrono::steady_clock::now() - last_read < std::chrono::milliseconds(help_look.delay);
    return goes_on ? std::min(NameDelay, help_look.delay) : help_look.delay;
}

// Qt has one tip for all.
TooltipKind dressed = TooltipKind::Name;
void Dress(TooltipKind kind) {
    dressed = kind;
    static const QPalette usual = QToolTip::palette();
    static const QFont usual_font = QToolTip::font();
    QPalette palette = usual;
    QFont font = usual_font;
    if (kind == TooltipKind::Help) {
        palette.setColor(QPalette::ToolTipText, ToQt(help_look.text));
        palette.setColor(QPalette::ToolTipBase, ToQt(help_look.background));
        palette.setColor(QPalette::Shadow, ToQt(help_look.shadow));
        font = QFont(QString::fromStdU16String(help_look.face), help_look.points);
    }
    QToolTip::setPalette(palette);
    QToolTip::setFont(font);
}

void ShowText(const std::u16string& text, Window window, Point at, const Rect& screen, TooltipKind kind) {
    auto* widget = Widget_As<QWidget>(window);
    if (text.empty() || !widget) return;
    Dress(kind);
    // Qt would take a text for HTML when it looks like it.
    const QString shown =
        QStringLiteral("<qt>%1</qt>")
            .arg(QString::fromStdU16String(text).toHtmlEscaped().replace(u'\n', QStringLiteral("<br>")));
    const QRect place(widget->mapFromGlobal(QPoint(screen.left, screen.top)),
                      QSize(screen.width(), screen.height()));
    QToolTip::showText({at.x, at.y}, shown, widget, place,
                       kind == TooltipKind::Help ? HelpShownFor : NameShownFor);
}

void ShowSpot(Window, int) {
    Timer_Kill(nullptr, std::exchange(timer, 0));
    if (!Window_Is(spots.top)) return;
    const TooltipSpot spot = spots.ask(spots.mouse);
    spots.shown = spot.screen;
    if (spot.screen.contains(spots.mouse))
        ShowText(spot.text, resting, spots.mouse, spot.screen, TooltipKind::Help);
}

// Each move begins the wait anew. After a click it takes a real one: the desktop repeats the last.
void FollowSpots(const Message& move, bool goes_on) {
    const Point at = Window_ToScreen(move.window, PointOf(move.lParam));
    if (std::exchange(spots.mouse, at) == at || (QToolTip::isVisible() && spots.shown.contains(at))) return;
    if (goes_on) QToolTip::hideText();
    Timer_Kill(nullptr, std::exchange(timer, 0));
    if (!(move.wParam & MK_LBUTTON))
        timer = Timer_Set(nullptr, 0, goes_on ? 0 : DelayOf(TooltipKind::Help), ShowSpot);
}

void Show(Window window) {
    Timer_Kill(nullptr, std::exchange(timer, 0));
    const auto found = texts.find(window);
    if (found != texts.end() && window == resting)
        ShowText(found->second.text(window), window, Cursor_Position(), Window_Rect(window),
                 found->second.kind);
}

// Texts and disabled controls leave the mouse to their parent, and have their tips all the same.
Window WindowUnder(const Message& message) {
    for (const auto& [window, tip] : texts) {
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
        last_read = {};
        return false;
    }
    const bool goes_on = QToolTip::isVisible();
    if (goes_on) last_read = std::chrono::steady_clock::now();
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
    const auto tip = texts.find(window);
    if (tip == texts.end()) return false;
    timer = Timer_Set(nullptr, 0, goes_on ? 0 : DelayOf(tip->second.kind),
                      [window](Window, int) { Show(window); });
    return false;
}

void BeginToFollow() {
    static const int hooks[] = {Hook_Set(Hook::Mouse, Follow), Hook_Set(Hook::Keyboard, Follow)};
    static_cast<void>(hooks);
}

}  // namespace

void Tooltip_SetSpots(Window top, std::function<TooltipSpot(Point screen)> spot_at) {
    BeginToFollow();
    spots = {top, std::move(spot_at)};
}

bool Tooltip_IsHelp() { return dressed == TooltipKind::Help; }

void Tooltip_SetHelpLook(const HelpTipLook& look) {
    help_look = look;
    help_look.delay = std::max(look.delay, 0);
    help_look.points = std::clamp(look.points, 4, 72);  // a damaged setting must not fill the screen
}

void Tooltip_Set(Window window, TooltipText text, TooltipKind kind) {
    BeginToFollow();
    std::erase_if(texts, [](const auto& entry) { return !Window_Is(entry.first); });
    texts[window] = {std::move(text), kind};
    Control_TakeName(window);
}

std::u16string Tooltip_GetText(Window window) {
    const auto found = texts.find(window);
    return found == texts.end() ? std::u16string() : found->second.text(window);
}
