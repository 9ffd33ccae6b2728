// Order of messages: creating, focus, destroying; errors on their way to the loop.

#include <gtest/gtest.h>

#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/drawing/device.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/internal/surface.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "platform/ui/windows/size_limits.h"

namespace {

using Lines = std::vector<std::string>;

// Windows of this class write down what they get, and do first what the test asks.
Lines lines;
// Called from within the window procedure, after the line is noted and before the default
// handling, so a test can throw, move the focus or look at other windows in the middle of a
// message.
std::function<void(const std::string& line)> react;

// An empty name keeps a message out of the record.
std::string NameOf(unsigned message) {
    switch (message) {
        case WM_NCCREATE: return "nccreate";
        case WM_CREATE: return "create";
        case WM_SIZE: return "size";
        case WM_DESTROY: return "destroy";
        case WM_NCDESTROY: return "ncdestroy";
        case WM_SETFOCUS: return "focus";
        case WM_KILLFOCUS: return "blur";
        case WM_USER: return "user";
    }
    return {};
}

LResult RecordingProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (const std::string name = NameOf(message); !name.empty()) {
        const std::string line = ToUtf8(Window_GetText(window)) + " " + name;
        // Noted before react runs, so that lines caused by react come after it and the line
        // remains even when react throws.
        lines.push_back(line);
        if (react) react(line);
    }
    return Window_DefProc(window, message, wParam, lParam);
}

class Windows : public testing::Test {
  protected:
    void SetUp() override {
        RegisterClass({.name = "Recorder", .background = BACKGROUND_WINDOW, .procedure = RecordingProc});
        // Cleared before main is made, so the messages of its creation are there for a test to
        // take.
        lines.clear();
        main = Window_CreateEx(0, "Recorder", u"main", WS_OVERLAPPEDWINDOW, 10, 20, 400, 300, nullptr, 0);
    }
    void TearDown() override {
        // Must come before destroying main: that sends more messages, and react may refer to
        // variables of a test that has returned.
        react = nullptr;
        Window_Destroy(main);
    }
    Window Child(std::u16string_view name) {
        return Window_CreateEx(0, "Recorder", name, WS_CHILD | WS_VISIBLE, 5, 5, 50, 20, main, 7);
    }
    // Empties the record as it returns it, so each check sees what came since the last one.
    static Lines Taken() { return std::exchange(lines, {}); }
    static void Serve() {
        Message message;
        while (Message_Peek(message)) Message_Process(message);
    }

    Window main = nullptr;
};

TEST_F(Windows, AreCreatedSizedAndDestroyedInOrder) {
    EXPECT_EQ(Taken(), (Lines{"main nccreate", "main create", "main size"}));
    const Window child = Child(u"child");
    Taken();
    // Closing windows read their fields in WM_DESTROY.
    std::u16string read;
    // While the parent handles WM_DESTROY, its child still exists and has its text. Destroying
    // then goes from the parent inwards, and WM_NCDESTROY from the child outwards.
    react = [&](const std::string& line) {
        if (line == "main destroy") read = Window_GetText(child);
    };
    Window_Destroy(main);
    EXPECT_EQ(read, u"child");
    EXPECT_EQ(Taken(), (Lines{"main destroy", "child destroy", "child ncdestroy", "main ncdestroy"}));
    EXPECT_FALSE(Window_Is(main));
    EXPECT_FALSE(Window_Is(child));
    // A message to a window that is gone is answered with zero.
    EXPECT_EQ(Window_SendMessage(child, WM_USER), 0);
}

// The least size is meant for the client area: asked for 100 by 100 on the outside, the window
// still keeps 320 by 240 within its frame.
TEST_F(Windows, CannotBeMadeSmallerThanTheirLeastSize) {
    Window_SetMinimumSize(main, {320, 240});
    Window_Show(main);
    Window_Move(main, 0, 0, 100, 100, true);
    Serve();
    const Rect client = Window_ClientRect(main);
    EXPECT_GE(client.width(), 320);
    EXPECT_GE(client.height(), 240);
}

// The error passes through Window_CreateEx to the caller, who gets no handle to clean up with;
// therefore the half-made child must already be gone from main.
TEST_F(Windows, ErrorInCreateLeavesNoWindow) {
    react = [](const std::string& line) {
        if (line == "bad create") throw ProgramError(201);
    };
    EXPECT_THROW(Child(u"bad"), ProgramError);
    EXPECT_TRUE(Window_Children(main).empty());
}

TEST_F(Windows, FocusLeavesBeforeItArrivesAndMayMoveOn) {
    Window_Show(main);
    const Window first = Child(u"first"), second = Child(u"second"), third = Child(u"third");
    Focus_Set(first);
    Taken();
    Focus_Set(second);
    EXPECT_EQ(Taken(), (Lines{"first blur", "second focus"}));
    // A field that stores what was typed may put the focus elsewhere: then it stays there.
    react = [&](const std::string& line) {
        // Runs while the focus is on its way from second to first. The inner Focus_Set wins: third
        // gets the focus, and first is not told of any.
        if (line == "second blur") Focus_Set(third);
    };
    Focus_Set(first);
    EXPECT_EQ(Taken(), (Lines{"second blur", "third focus"}));
    EXPECT_EQ(Focus_Get(), third);
}

TEST_F(Windows, PostedMessagesComeInOrderAndErrorsReachTheLoop) {
    const Window child = Child(u"child");
    Taken();
    Window_PostMessage(main, WM_USER);
    Window_PostMessage(child, WM_USER);
    Message message;
    // Main's message was posted first, but the filter takes the child's and leaves main's waiting.
    // That one then makes react throw when it is served below.
    ASSERT_TRUE(Message_Peek(message, child));
    EXPECT_EQ(message.window, child);
    EXPECT_TRUE(Message_IsWaiting(main, WM_USER));
    react = [](const std::string& line) {
        if (line == "main user") throw ProgramError(303);
    };
    EXPECT_THROW(Serve(), ProgramError);
}

TEST_F(Windows, FillTheScreenAndComeBack) {
    Window_Show(main);
    const Rect before = Window_Rect(main);
    // Maximizes a second time to show that restoring leaves the window able to do it again. After
    // the restore the old rectangle must be back exactly.
    const std::pair<int, bool> steps[] = {{SW_MAXIMIZE, true}, {SW_RESTORE, false}, {SW_MAXIMIZE, true}};
    for (const auto& [how, maximized] : steps) {
        Window_Show(main, how);
        Serve();
        EXPECT_EQ(Window_IsMaximized(main), maximized) << how;
        if (!maximized) {
            EXPECT_EQ(Window_Rect(main), before);
        }
    }
    // WS_MAXIMIZE in the style has to count from creation, without a call to Window_Show for it.
    const Window large =
        Window_CreateEx(0, "Recorder", u"large", WS_OVERLAPPEDWINDOW | WS_VISIBLE | WS_MAXIMIZE, 10, 20, 400,
                        300, nullptr, 0);
    EXPECT_TRUE(Window_IsMaximized(large));
    Window_Destroy(large);
}

// One that paints nothing itself shows its class's colour, also where something was drawn on it.
TEST_F(Windows, HaveTheirBackground) {
    RegisterClass({.name = "Plain", .background = BACKGROUND_FACE});
    Window_Show(main);
    const Window plain = Window_CreateEx(0, "Plain", u"", WS_CHILD | WS_VISIBLE, 0, 0, 50, 20, main, 1);
    // Drawn straight onto the window, outside any WM_PAINT. The repaint asked for next has to
    // cover it, and the pixel at 9,9 lies inside the black area.
    G32_FillRect(ScreenDevice(plain), {0, 0, 50, 20}, Brush(BLACK_BRUSH));
    Window_Invalidate(plain);
    Window_Update(plain);
    EXPECT_EQ(FromQt(Window_Surface(plain)->image().pixelColor(9, 9)), Color(ColorFace));
}

// What a transparent window drew before must not shine through what it draws now.
TEST_F(Windows, TransparentOnesStartAfreshOverTheirParent) {
    // Static, so that the lambda of the class can read it without a capture, while the test moves
    // it between two paintings.
    static int x;
    RegisterClass({.name = "Glass",
                   .procedure = [](Window window, unsigned message, WParam wParam, LParam lParam) -> LResult {
                       if (message != WM_PAINT) return Window_DefProc(window, message, wParam, lParam);
                       PaintDevice paint(window);
                       G32_FillRect(paint, {x, 0, x + 5, 5}, Brush(BLACK_BRUSH));
                       return 0;
                   }});
    Window_Show(main);
    const Window glass = Window_CreateEx(0, "Glass", u"", WS_CHILD | WS_VISIBLE, 0, 0, 50, 20, main, 1);
    // Looks at how opaque the window's own surface is in row 2, within the five rows painted; zero
    // means that nothing is drawn there.
    const auto drawnAt = [&](int at) { return qAlpha(Window_Surface(glass)->image().pixel(at, 2)) != 0; };
    x = 0;
    Window_Update(glass);
    EXPECT_TRUE(drawnAt(2));
    // The bar moves from 0 to 5 over to 20 to 25. Column 22 must now be drawn, and column 2 must
    // be transparent again instead of keeping the first bar.
    x = 20;
    Window_Invalidate(glass);
    Window_Update(glass);
    EXPECT_TRUE(drawnAt(22));
    EXPECT_FALSE(drawnAt(2));
}

}  // namespace
