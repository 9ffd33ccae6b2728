// All that a window and its child are told of what the program and the user do to them, in order.

#include <gtest/gtest.h>

#include "driver/drive.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "support/kept_text.h"

namespace {

std::string all;

std::string Number(std::intptr_t value) { return " " + std::to_string(value); }
std::string Halves(std::intptr_t value) {
    const Point both = PointOf(value);
    return Number(both.x) + "," + std::to_string(both.y);
}

// Without what is asked or painted at any time.
std::string InWords(unsigned message, WParam w, LParam l) {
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
            return (message >= WM_SYSKEYDOWN ? "with Alt, key " : "key ") + std::to_string(w) +
                   (l < 0 || l >> 31 & 1 ? " up" : "");
        case WM_CHAR: return "character" + Number(w);
        case WM_SYSCHAR: return "character with Alt" + Number(w);
        case WM_SYSCOMMAND: return "system command" + Number(w);
        case WM_COMMAND: return "command" + Halves(w);
        case WM_MOUSEWHEEL:
        case WM_MOUSEHWHEEL: return "wheel" + Halves(w) + " at" + Halves(l);
        default: break;
    }
    if (message >= WM_MOUSEMOVE && message <= WM_MBUTTONDBLCLK)
        return "mouse" + Number(message - WM_MOUSEMOVE) + " held" + Number(w) + " at" + Halves(l);
    return {};
}

LResult LoggingProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (const std::string words = InWords(message, wParam, lParam); !words.empty())
        all += (Window_Parent(window) ? "    child: " : "  ") + words + "\n";
    return Window_DefProc(window, message, wParam, lParam);
}

void Serve() {
    Message message;
    while (Message_Peek(message)) Message_Process(message);
}

TEST(MessageLog, TellsWhatHappensToWindows) {
    RegisterClass(
        {.name = "Logger", .style = CS_DBLCLKS, .background = BACKGROUND_WINDOW, .procedure = LoggingProc});
    Window main = nullptr, child = nullptr;
    const auto step = [](const char* what, const std::function<void()>& work) {
        all += std::string(what) + "\n";
        work();
        Serve();
    };
    const auto play = [&](const char* steps) {
        step(steps, [&] {
            Drive_Play(steps);
            Drive_Finish();
        });
    };
    all.clear();
    step("made", [&] {
        main = Window_CreateEx(0, "Logger", u"main", WS_OVERLAPPEDWINDOW, 10, 20, 400, 300, nullptr, 0);
        child = Window_CreateEx(0, "Logger", u"child", WS_CHILD | WS_VISIBLE, 100, 50, 200, 100, main, 7);
    });
    step("shown", [&] { Window_Show(main); });
    step("focus set", [&] { Focus_Set(child); });
    step("text set", [&] { Window_SetText(child, u"new"); });
    step("moved", [&] { Window_MoveTo(main, 30, 40); });
    step("resized", [&] { Window_Resize(main, 500, 350); });
    step("child resized", [&] { Window_Move(child, 100, 50, 150, 90); });
    play("click \"main\" at 110,60");
    play("double \"main\" at 110,60");
    play("right \"main\" at 20,30");
    play("drag \"main\" at 20,30 to \"main\" at 40,50");
    play("wheel \"main\" -1");
    play("key A");
    play("key Ctrl+Shift+F5");
    play("key Alt+X");
    play("type é😀");
    play("key Enter");
    step("child off", [&] { Window_Enable(child, false); });
    play("click \"main\" at 110,60");
    step("child on", [&] { Window_Enable(child, true); });
    step("child hidden", [&] { Window_Hide(child); });
    step("maximized", [&] { Window_Show(main, SW_MAXIMIZE); });
    step("restored", [&] { Window_Show(main, SW_RESTORE); });
    step("hidden", [&] { Window_Hide(main); });
    step("gone", [&] { Window_Destroy(main); });
    ExpectAsKept("window_messages", all);
}

}  // namespace
