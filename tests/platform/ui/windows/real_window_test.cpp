// One look at a real desktop: a window on an X server, keys and clicks from outside.

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"

namespace {

// The program starts itself again on a virtual X server and there runs the disabled test, which
// opens a window with an edit field and a button. xdotool types and clicks from another process,
// and the click makes the window procedure keep the text and end the loop. The exit code of the
// inner run is what the outer test checks.
std::u16string typed;
bool pressed = false;

LResult Procedure(Window window, unsigned message, WParam wParam, LParam lParam) {
    // Item 2 is the button, item 1 the edit field. The text is fetched before the loop is told to
    // end.
    if (message == WM_COMMAND && LoWord(wParam) == 2 && HiWord(wParam) == BN_CLICKED) {
        pressed = true;
        typed = Window_GetText(Window_Item(window, 1));
        Message_PostQuit(0);
        return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

TEST(RealWindow, TakesKeysAndClicksFromTheDesktop) {
    if (std::system("command -v xvfb-run xdotool > /dev/null") != 0) GTEST_SKIP() << "needs xvfb and xdotool";
    const std::string self = std::filesystem::read_symlink("/proc/self/exe").string();
    // Without WAYLAND_DISPLAY and with the xcb platform, Qt takes the X server that xvfb-run
    // provides.
    const std::string inside = "env -u WAYLAND_DISPLAY QT_QPA_PLATFORM=xcb \"" + self +
                               "\" --gtest_also_run_disabled_tests --gtest_filter=RealWindow.DISABLED_Inside";
    EXPECT_EQ(std::system(("xvfb-run -a " + inside).c_str()), 0);
}

TEST(RealWindow, DISABLED_Inside) {
    RegisterClass({.name = "Real", .background = BACKGROUND_FACE, .procedure = Procedure});
    const Window main =
        Window_CreateEx(0, "Real", u"A real window", WS_OVERLAPPEDWINDOW, 50, 60, 400, 200, nullptr, 0);
    const Window edit =
        Window_CreateEx(0, "EDIT", u"", WS_CHILD | WS_VISIBLE | WS_BORDER, 20, 20, 200, 24, main, 1);
    Window_CreateEx(0, "BUTTON", u"Done", WS_CHILD | WS_VISIBLE, 20, 60, 100, 28, main, 2);
    Window_Show(main);
    Focus_Set(edit);
    // Ends the loop after 15 seconds without a click; pressed is then still false and the test
    // fails.
    Timer_Set(main, 1, 15000, [](Window, int) { Message_PostQuit(1); });  // nobody came
    // Runs in the background, since the loop below must already serve the window while xdotool
    // waits for it. The button starts at 20,60 and measures 100 by 28, so 70,74 is its middle.
    // BackSpace takes off the last letter typed.
    ASSERT_EQ(std::system("(id=$(xdotool search --sync --onlyvisible --name 'A real window' | tail -1);"
                          " xdotool windowfocus --sync $id type 'Anna Smith';"
                          " xdotool key --clearmodifiers BackSpace mousemove --window $id 70 74 click 1) &"),
              0);
    Message message;
    while (Message_Get(message)) Message_Process(message);
    EXPECT_TRUE(pressed);
    EXPECT_EQ(ToUtf8(typed), "Anna Smit");
    Window_Destroy(main);
}

}  // namespace
