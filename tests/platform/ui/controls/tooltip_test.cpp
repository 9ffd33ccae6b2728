/*
 * Posts mouse messages to windows and runs the message loop until a tip asks for its text or a
 * timer ends the wait. Tips are tried on buttons, on a text whose parent gets the mouse, and on
 * spots that a function finds from a position. The delay and look of help are set without naming a
 * window, so they last beyond the call and into whatever follows. Tests that really show a tip
 * also hide it and carry out its delayed deletion at the end.
 */
#include "platform/ui/controls/tooltip.h"

#include <QApplication>
#include <QMouseEvent>
#include <QToolTip>

#include "platform/ui/control_fixture.h"
#include "platform/ui/internal/widget.h"

namespace {

using TooltipTest = ControlTest;

TEST_F(TooltipTest, AsksForItsTextWhenTheMouseRests) {
    const Window first = Make("BUTTON", 0, u"First", 1), second = Make("BUTTON", 0, u"Second", 3);
    std::vector<Window> asked;
    for (const Window button : {first, second})
        Tooltip_Set(button, [&](Window window) {
            asked.push_back(window);
            return std::u16string(u"What it does");
        });
    bool over = false;
    // Ends the waiting after ten seconds. Without it, a tip that never comes would leave
    // Message_Get waiting for good.
    const int guard = Timer_Set(nullptr, 0, 10'000, [&](Window, int) { over = true; });
    const auto rest_on = [&](Window window) {
        Window_PostMessage(window, WM_MOUSEMOVE, 0, MakeLong(5, 5));
        // Posting only puts the message in the queue, so nothing can have been asked yet and the
        // count is still the old one.
        const std::size_t before = asked.size();
        for (Message message; asked.size() == before && !over && Message_Get(message);)
            Message_Process(message);
    };
    rest_on(first);
    rest_on(second);
    EXPECT_EQ(asked, (std::vector<Window>{first, second}));
    // A press means that the user knows what he wants.
    Window_PostMessage(first, WM_MOUSEMOVE, 0, MakeLong(5, 5));
    Window_PostMessage(first, WM_LBUTTONDOWN, MK_LBUTTON, MakeLong(5, 5));
    Window_PostMessage(first, WM_LBUTTONUP, 0, MakeLong(5, 5));
    // The press has to call off the tip that the move before it prepared, so the count stays at
    // the two from above.
    Serve();
    EXPECT_EQ(asked.size(), 2u);
    Timer_Kill(nullptr, guard);
}

TEST_F(TooltipTest, AlsoOfATextThatLeavesTheMouseToItsParent) {
    const Window mark = Make("STATIC", 0, u"§");
    bool asked = false, over = false;
    // Notes that it was asked and gives no text, so there is nothing to show and nothing to clean
    // up.
    Tooltip_Set(mark, [&](Window) { return asked = true, std::u16string(); });
    const int guard = Timer_Set(nullptr, 0, 10'000, [&](Window, int) { over = true; });
    // The mouse message goes to the parent, so the point inside the text is given in the parent's
    // coordinates. The tip must still be found by what lies under it.
    const Point inside = Window_MapPoint(mark, owner, {5, 5});
    Window_PostMessage(owner, WM_MOUSEMOVE, 0, MakeLong(inside.x, inside.y));
    for (Message message; !asked && !over && Message_Get(message);) Message_Process(message);
    EXPECT_TRUE(asked);
    Timer_Kill(nullptr, guard);
}

TEST_F(TooltipTest, SaysWhatIsOnASpotWithoutAWindowOfItsOwn) {
    const Window button = Make("BUTTON", 0, u"First", 1);
    Tooltip_Set(button, [](Window) { return std::u16string(u"A button"); });
    std::string asked;
    // Gets a place on the screen and returns the text together with the rectangle, also on the
    // screen, for which it holds. Rows are 50 high: y = 160 and 190 are row 3, 210 is row 4, and
    // 260 is row 5, which has no text.
    const auto spot_at = [&](Point screen) -> TooltipSpot {
        const Point at = Window_MapPoint(nullptr, owner, screen), corner = Window_ToScreen(owner, {0, 0});
        const int row = at.y / 50;  // 150, 200 and 250
        // Keeps a record of the rows asked about, one digit for each question.
        asked += std::to_string(row);
        return {row == 5   ? u""
                : row == 4 ? u"Anna <1852>\nBonn"
                           : u"Carl",
                {corner.x, corner.y + row * 50, corner.x + 400, corner.y + row * 50 + 50}};
    };
    Tooltip_SetHelpLook({.delay = 20});
    Tooltip_SetSpots(owner, spot_at);
    // Unlike the waiting in the other tests, this lets the whole time pass and then tells what can
    // be seen. The timer belongs to no window and stops itself when it fires.
    const auto shown_at = [&](Window window, Point at, int ms) {
        bool over = false;
        Window_PostMessage(window, WM_MOUSEMOVE, 0, MakeLong(at.x, at.y));
        Timer_Set(nullptr, 0, ms, [&](Window, int timer) { Timer_Kill(nullptr, timer), over = true; });
        for (Message message; !over && Message_Get(message);) Message_Process(message);
        return QToolTip::isVisible() ? QToolTip::text().toStdString() : "";
    };
    EXPECT_EQ(shown_at(owner, {200, 160}, 200), "<qt>Carl</qt>");
    // This point lies in the rectangle returned for the first one, so the tip stays without
    // another question.
    EXPECT_EQ(shown_at(owner, {250, 190}, 200), "<qt>Carl</qt>");
    EXPECT_EQ(asked, "3") << "the mouse is on the same spot";
    // Tips are shown as rich text: signs such as "<" have to be escaped and line ends become <br>,
    // or a name in angle brackets would vanish as a tag.
    EXPECT_EQ(shown_at(owner, {200, 210}, 200), "<qt>Anna &lt;1852&gt;<br>Bonn</qt>");
    // A spot with an empty text must also take away the tip of the spot before; the longer wait
    // gives it time to go.
    EXPECT_EQ(shown_at(owner, {200, 260}, 600), "");
    EXPECT_EQ(shown_at(button, {5, 5}, 900), "<qt>A button</qt>");
    EXPECT_EQ(asked, "345");
    auto* widget = Widget_As<QWidget>(button);
    QMouseEvent move(QEvent::MouseMove, {9, 7}, widget->mapToGlobal(QPointF(9, 7)), Qt::NoButton, {}, {});
    QCoreApplication::sendEvent(widget, &move);
    EXPECT_EQ(shown_at(button, {9, 7}, 400), "<qt>A button</qt>") << "the mouse is still on it";
    // The function refers to variables of this test, so it must be removed before they go out of
    // scope.
    Tooltip_SetSpots(nullptr, {});
    // Its window must be gone before the test program ends.
    QToolTip::hideText();
    EXPECT_EQ(shown_at(owner, {200, 260}, 600), "");
    // The deletion was only put in the queue; this carries it out now.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

TEST_F(TooltipTest, WhoReadsOneAfterTheOtherDoesntWaitLongForTheNext) {
    // In milliseconds. "soon" is only the longest that the test waits, and it must stay below
    // "longer_than_soon" for the test to prove anything.
    constexpr int soon = 30'000, on_the_way = 400, longer_than_soon = 60'000;
    Tooltip_SetHelpLook({.delay = 0});
    bool asked = false, over = false;
    const auto tip = [&](Window) { return asked = true, std::u16string(u"Help"); };
    const Window first = Make("BUTTON", 0, u"First", 1), second = Make("BUTTON", 0, u"Second", 3);
    for (const Window button : {first, second}) Tooltip_Set(button, tip, TooltipKind::Help);
    const auto rest_on = [&](Window window, int ms) {
        asked = over = false;
        Window_PostMessage(window, WM_MOUSEMOVE, 0, MakeLong(5, 5));
        const int guard = Timer_Set(nullptr, 0, ms, [&](Window, int) { over = true; });
        for (Message message; !asked && !over && Message_Get(message);) Message_Process(message);
        Timer_Kill(nullptr, guard);
        return asked;
    };
    EXPECT_TRUE(rest_on(first, soon));
    // From now on the ordinary delay is a minute. If the second button is asked within the 30
    // seconds allowed, it can't have waited for that delay.
    Tooltip_SetHelpLook({.delay = longer_than_soon});
    rest_on(owner, on_the_way);
    EXPECT_TRUE(rest_on(second, soon));
    Window_PostMessage(second, WM_LBUTTONDOWN, MK_LBUTTON, MakeLong(5, 5));
    Window_PostMessage(second, WM_LBUTTONUP, 0, MakeLong(5, 5));
    Serve();
    // After the press the short cut is gone and the full minute counts again, so nothing may be
    // asked in these 800 milliseconds.
    EXPECT_FALSE(rest_on(first, 2 * on_the_way)) << "he has pressed something";
    // Back to the ordinary look, so that the delay of a minute doesn't reach other tests.
    Tooltip_SetHelpLook({});
    QToolTip::hideText();
    rest_on(owner, on_the_way);
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

}  // namespace
