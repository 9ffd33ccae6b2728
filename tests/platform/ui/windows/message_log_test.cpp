// All that a window and its child are told of what the program and the user do to them, in order.

#include <gtest/gtest.h>

#include "driver/drive.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/drawing/device.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "support/kept_text.h"

namespace {

// Windows of the class "Logger" write the messages they get as lines of text into one shared
// string. Each step of a test puts its heading there, does its work and serves the queue, so that
// what follows from it stands below the heading. At the end the whole string is compared with a
// kept text, which makes the order and wording of the steps part of the expected result.
std::string all;
// Painting is logged while this is on. The fixture's destructor turns it off, so that a test that
// ends early does not leave it on for the next.
bool tells_paint = false;

std::string Number(std::intptr_t value) { return " " + std::to_string(value); }
// Takes a packed pair apart: 400 and 300 become " 400,300". The space in front comes from Number,
// so callers add their word without one.
std::string Halves(std::intptr_t value) {
    const Point both = PointOf(value);
    return Number(both.x) + "," + std::to_string(both.y);
}

// Without what is asked or painted at any time.
std::string InWords(unsigned message, WParam w, LParam l) {
    // An empty result means that the message is not logged.
    switch (message) {
        case WM_CREATE: return "create";
        case WM_DESTROY: return "destroy";
        case WM_MOVE: return "moved to" + Halves(l);
        case WM_SIZE: return "size" + Halves(l) + " kind" + Number(w);
        case WM_ACTIVATE: return "active" + Number(w);
        case WM_SETFOCUS: return "focus";
        case WM_KILLFOCUS: return "focus gone";
        case WM_ENABLE: return "enabled" + Number(w);
        case WM_SETTEXT: return "text " + ToUtf8(*FromParam<const std::u16string>(l));
        case WM_CLOSE: return "close";
        case WM_SHOWWINDOW: return "shown" + Number(w);
        case WM_ACTIVATEAPP: return "program in front" + Number(w);
        case WM_MOUSEACTIVATE: return "a click may activate";
        case WM_KEYDOWN:
        case WM_KEYUP:
        case WM_SYSKEYDOWN:
        case WM_SYSKEYUP:
            // The codes with Alt are above the plain ones, so one comparison tells them apart.
            // Whether the key went up is read from bit 31 of lParam, not from the message. The
            // test for l < 0 covers a value whose sign was extended, the shift one that was not.
            return (message >= WM_SYSKEYDOWN ? "with Alt, key " : "key ") + std::to_string(w) +
                   (l < 0 || l >> 31 & 1 ? " up" : "");
        case WM_CHAR: return "character" + Number(w);
        case WM_SYSCHAR: return "character with Alt" + Number(w);
        case WM_SYSCOMMAND: return "system command" + Number(w);
        case WM_COMMAND: return "command" + Halves(w);
        case WM_VSCROLL: return "scroll down" + Halves(w);
        case WM_HSCROLL: return "scroll right" + Halves(w);
        case WM_MOUSEWHEEL:
        case WM_MOUSEHWHEEL: return "wheel" + Halves(w) + " at" + Halves(l);
        default: break;
    }
    // The mouse messages follow one another without a gap, so the distance from WM_MOUSEMOVE names
    // them: 0 is a move, 1 left down, 2 left up, 3 left double, then the right and the middle
    // button in the same way.
    if (message >= WM_MOUSEMOVE && message <= WM_MBUTTONDBLCLK)
        return "mouse" + Number(message - WM_MOUSEMOVE) + " held" + Number(w) + " at" + Halves(l);
    return {};
}

// Logs before the message is handled, so that messages sent while the default procedure works
// stand below the one that caused them. Lines of a window with a parent are indented further.
LResult LoggingProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    const char* const who = Window_Parent(window) ? "    child: " : "  ";
    if (const std::string words = InWords(message, wParam, lParam); !words.empty()) all += who + words + "\n";
    if (message == WM_PAINT && tells_paint) {
        const PaintDevice device(window);
        const Rect part = device.rect();
        // The parentheses make a std::string first: who and "paints" are both plain character
        // pointers and cannot be added.
        all += who + ("paints" + Number(part.left)) + Number(part.top) + Number(part.right) +
               Number(part.bottom) + "\n";
        // The painting has been done with the device above, so the default procedure does not get
        // the message.
        return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

// Messages posted while others are processed are served too, as the loop ends when the queue is
// empty.
void Serve() {
    Message message;
    while (Message_Peek(message)) Message_Process(message);
}

struct MessageLog : testing::Test {
    MessageLog() {
        RegisterClass({.name = "Logger",
                       .style = CS_DBLCLKS,
                       .background = BACKGROUND_WINDOW,
                       .procedure = LoggingProc});
        all.clear();
    }
    ~MessageLog() override { tells_paint = false; }
    // The queue is served before the step returns; otherwise posted messages would appear below
    // the heading of the next step.
    static void Step(const char* what, const std::function<void()>& work) {
        all += std::string(what) + "\n";
        work();
        Serve();
    }
    // The script is its own heading. Drive_Finish belongs to the work, so what it sets off is
    // logged in the same step.
    static void Play(const char* steps) {
        Step(steps, [&] {
            Drive_Play(steps);
            Drive_Finish();
        });
    }
    Window main = nullptr, child = nullptr;
};

TEST_F(MessageLog, TellsWhatHappensToWindows) {
    Step("made", [&] {
        main = Window_CreateEx(0, "Logger", u"main", WS_OVERLAPPEDWINDOW, 10, 20, 400, 300, nullptr, 0);
        child = Window_CreateEx(0, "Logger", u"child", WS_CHILD | WS_VISIBLE, 100, 50, 200, 100, main, 7);
    });
    Step("shown", [&] { Window_Show(main); });
    Step("focus set", [&] { Focus_Set(child); });
    Step("text set", [&] { Window_SetText(child, u"new"); });
    Step("moved", [&] { Window_MoveTo(main, 30, 40); });
    Step("resized", [&] { Window_Resize(main, 500, 350); });
    Step("child resized", [&] { Window_Move(child, 100, 50, 150, 90); });
    // The child covers 100,50 to 250,140 of main by now, so 110,60 lies on the child, while 20,30
    // further down lies on main beside it.
    Play("click \"main\" at 110,60");
    Play("double \"main\" at 110,60");
    Play("right \"main\" at 20,30");
    Play("drag \"main\" at 20,30 to \"main\" at 40,50");
    Play("wheel \"main\" -1");
    Play("key A");
    Play("key Ctrl+Shift+F5");
    Play("key Alt+X");
    // The second character lies beyond 16 bits and takes two units in UTF-16.
    Play("type é😀");
    Play("key Enter");
    Step("child off", [&] { Window_Enable(child, false); });
    // The same place as the first click, now that the child is off: the log shows who gets it
    // instead.
    Play("click \"main\" at 110,60");
    Step("child on", [&] { Window_Enable(child, true); });
    Step("child hidden", [&] { Window_Hide(child); });
    Step("maximized", [&] { Window_Show(main, SW_MAXIMIZE); });
    Step("restored", [&] { Window_Show(main, SW_RESTORE); });
    Step("hidden", [&] { Window_Hide(main); });
    Step("gone", [&] { Window_Destroy(main); });
    ExpectAsKept("window_messages", all);
}

TEST_F(MessageLog, TellsWhatHasToBePaintedAndScrolled) {
    main =
        Window_CreateEx(0, "Logger", u"main", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 10, 20, 400, 300, nullptr, 0);
    child =
        Window_CreateEx(0, "Logger", u"child", WS_CHILD | WS_VISIBLE | WS_BORDER | WS_VSCROLL | WS_HSCROLL,
                        100, 50, 200, 100, main, 7);
    Serve();
    // Creating and the first painting are served and dropped, so that the log starts with the
    // first step.
    all.clear();
    tells_paint = true;
    for (const int bar : {SB_VERT, SB_HORZ})
        Step("with a bar", [&] {
            ScrollBar_Show(child, bar, true);
            // Position 50 in a range from 0 to 99, with a page of 10.
            VKW_SetScrollInfo(child, bar, 50, 0, 99, 10, SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
        });
    // The child covers 100,50 to 300,150 of main, so x = 293 is on the bar at its right edge: y =
    // 56 near the upper end, 129 near the lower, 70 further inside. 106,143 is the left end of the
    // bar at the bottom.
    Play("click \"main\" at 293,56");
    Play("click \"main\" at 293,129");
    Play("click \"main\" at 106,143");
    Play("click \"main\" at 293,70");
    Play("wheel #7 2");
    Step("a part is old", [&] { Window_InvalidateRect(child, {10, 20, 30, 40}); });
    Step("two parts, one is known", [&] {
        Window_InvalidateRect(child, {10, 20, 30, 40});
        Window_InvalidateRect(child, {50, 20, 60, 90});
        // Asks for the painting within the step, before Step serves the queue.
        Window_Update(child);
    });
    Step("moved up by ten", [&] { ScrollWindow(child, 0, -10); });
    Step("a part of it moved", [&] { ScrollWindow(child, 5, 0, {0, 0, 50, 50}); });
    Step("larger", [&] { Window_Move(child, 100, 50, 220, 120); });
    Step("smaller", [&] { Window_Move(child, 100, 50, 180, 90); });
    Step("without bars", [&] {
        for (const int bar : {SB_VERT, SB_HORZ}) ScrollBar_Show(child, bar, false);
    });
    Step("hidden and shown", [&] {
        Window_Hide(child);
        Window_Invalidate(child);
        // Serves while the child is still hidden, so that the log shows apart what the invalidated
        // window paints then and what it paints once shown.
        Serve();
        Window_Show(child);
    });
    tells_paint = false;
    // The log is taken before main is destroyed, so that the messages of the end are not in the
    // kept text.
    const std::string seen = std::exchange(all, {});
    Window_Destroy(main);
    ExpectAsKept("window_painting", seen);
}

}  // namespace
