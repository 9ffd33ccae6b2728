// Windows among each other: what goes with its owner, who gets the focus back, whom the wheel scrolls.

#include <gtest/gtest.h>

#include "driver/drive.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"

namespace {

// Three windows lie in one another, main around outer around inner, and the tests add popups,
// siblings or a second main window to them. They check what is destroyed with an owner, where the
// focus goes, which window a point belongs to and where a window without a place is put. For the
// wheel, the window procedure writes scroll messages as short marks into a shared string, for the
// windows a test has named as takers.
std::string scrolled;
std::u16string scrolls;  // the names of the windows that take scroll messages

LResult FamilyProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // Other messages leave the name empty and go to the default procedure. So do scroll messages
    // to a window that is no taker, which lets the search go on.
    const std::u16string name = message == WM_VSCROLL || message == WM_HSCROLL ? Window_GetText(window) : u"";
    if (name.empty() || scrolls.find(name) == scrolls.npos)
        return Window_DefProc(window, message, wParam, lParam);
    const int code = LoWord(wParam);
    // The window's name and a mark: ^ and v for lines up and down, < and > for left and right, a
    // dot for the end. SB_LINEUP has the same value as the code for a line to the left, so it
    // serves both directions.
    scrolled += ToUtf8(name) + (code == SB_ENDSCROLL    ? "."
                                : message == WM_HSCROLL ? (code == SB_LINEUP ? "<" : ">")
                                                        : (code == SB_LINEUP ? "^" : "v"));
    return 0;
}

class WindowRelations : public testing::Test {
  protected:
    void SetUp() override {
        RegisterClass({.name = "Family", .background = BACKGROUND_WINDOW, .procedure = FamilyProc});
        main = Make(u"m", WS_OVERLAPPEDWINDOW | WS_VISIBLE, nullptr);
        outer = Make(u"o", WS_CHILD | WS_VISIBLE, main);
        inner = Make(u"i", WS_CHILD | WS_VISIBLE, outer);
        scrolled.clear();
    }
    void TearDown() override { Window_Destroy(main); }
    // The place is relative to the window around: outer is at 10,20 in main, and inner at 10,20 in
    // outer, thus at 20,40 in main.
    static Window Make(std::u16string_view name, unsigned style, Window around) {
        return Window_CreateEx(0, "Family", name, style, 10, 20, 300, 200, around, 0);
    }
    static void Serve() {
        for (Message message; Message_Peek(message);) Message_Process(message);
    }
    Window main = nullptr, outer = nullptr, inner = nullptr;
};

TEST_F(WindowRelations, GoWithTheirOwner) {
    const Window tool = Make(u"tool", WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_VISIBLE, inner);
    const Window of_tool = Make(u"of tool", WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_VISIBLE, tool);
    const Window other = Make(u"other", WS_OVERLAPPEDWINDOW | WS_VISIBLE, nullptr);
    EXPECT_EQ(Window_Parent(tool), main) << "the window around the one that was named";
    // Found through the chain of owners: main owns tool, and tool owns the second popup. With that
    // one hidden, the answer steps back to tool.
    EXPECT_EQ(Window_LastActivePopup(main), of_tool);
    Window_Hide(of_tool);
    EXPECT_EQ(Window_LastActivePopup(main), tool);
    // Takes the popups along as well as the children. TearDown hands the same handle to
    // Window_Destroy once more.
    Window_Destroy(main);
    for (const Window gone : {tool, of_tool, inner}) EXPECT_FALSE(Window_Is(gone));
    EXPECT_TRUE(Window_Is(other));

    Window of_message = nullptr;
    // Set before the box opens, because MsgBox_String does not return until it is answered. The
    // timer fires while the box is up, so the active window that becomes the owner of the popup is
    // the box. It kills itself first so as to make one popup, not several.
    Timer_Set(nullptr, 0, 0, [&](Window, int timer) {
        Timer_Kill(nullptr, timer);
        of_message = Make(u"help on it", WS_POPUP, Window_Active());
    });
    Drive_Play("answer OK");
    MsgBox_String(other, u"Anna is there already.", MB_OK);
    Drive_Finish();
    // The first half proves that the timer ran, the second that the popup went with the box.
    EXPECT_TRUE(of_message && !Window_Is(of_message));
    Window_Destroy(other);
}

TEST_F(WindowRelations, TheFocusComesBackToWhereItWas) {
    const Window tool = Make(u"tool", WS_POPUP | WS_CAPTION | WS_SYSMENU, main);
    Focus_Set(inner);
    // Shown without being activated, so neither the focus nor the active window changes.
    Window_Show(tool, SW_SHOWNOACTIVATE);
    EXPECT_EQ(Focus_Get(), inner);
    EXPECT_EQ(Window_Active(), main);
    Window_BringToTop(tool);
    EXPECT_EQ(Focus_Get(), tool);
    EXPECT_EQ(Window_Active(), tool);
    // Main gives the focus back to inner, the child that had it when main was left. Hiding tool
    // further down has the same effect without naming main.
    Window_BringToTop(main);
    EXPECT_EQ(Focus_Get(), inner);
    Window_BringToTop(tool);
    Window_Hide(tool);
    EXPECT_EQ(Window_Active(), main);
    EXPECT_EQ(Focus_Get(), inner);
    // The focus climbs to the next window around that can take it: from the hidden inner to outer,
    // and from the disabled outer to main.
    Window_Hide(inner);
    EXPECT_EQ(Focus_Get(), outer) << "who had it is gone";
    Window_Enable(outer, false);
    EXPECT_EQ(Focus_Get(), main);
    EXPECT_EQ(Focus_Set(outer), main);
    EXPECT_EQ(Focus_Get(), main) << "one that is off takes none";
}

TEST_F(WindowRelations, TheWheelScrollsTheNextThatCan) {
    // A full notch of 120 scrolls three lines, so 40 is one line.
    const int notch = 120, finer = 40;
    const struct {
        // Each message is sent to inner and climbs from there. With "im" inner takes it and main
        // hears nothing; with "o" it passes inner; with "-" nobody takes it.
        const char16_t* takers;
        unsigned message;
        // Packed as the low and the high half of wParam. Shift turns the wheel sideways, where up
        // becomes left; a sideways wheel turned by a positive amount goes right.
        int held, turned;
        const char* result;
    } cases[] = {
        {u"i", WM_MOUSEWHEEL, 0, notch, "i^i^i^i."},      {u"im", WM_MOUSEWHEEL, 0, -finer, "ivi."},
        {u"o", WM_MOUSEWHEEL, 0, -notch, "ovovovo."},     {u"om", WM_MOUSEWHEEL, 0, finer, "o^o."},
        {u"m", WM_MOUSEHWHEEL, 0, finer, "m>m."},         {u"m", WM_MOUSEHWHEEL, 0, -finer, "m<m."},
        {u"m", WM_MOUSEWHEEL, MK_SHIFT, finer, "m<m."},   {u"m", WM_MOUSEWHEEL, MK_SHIFT, -finer, "m>m."},
        {u"m", WM_MOUSEWHEEL, MK_CONTROL, finer, "m^m."}, {u"-", WM_MOUSEWHEEL, 0, finer, ""},
    };
    for (const auto& c : cases) {
        scrolls = c.takers;
        scrolled.clear();
        Window_SendMessage(inner, c.message, MakeLong(c.held, c.turned));
        EXPECT_EQ(scrolled, c.result) << ToUtf8(c.takers) << c.turned;
    }
}

// Left covers x from 0 to 60 and right from 40 to 100, so they overlap from 40 to 60, where the
// one made later lies on top. The far edges no longer belong to a window: 99,49 is in right,
// 100,50 is not and falls to inner itself. Outside inner there is no answer.
TEST_F(WindowRelations, APointBelongsToTheTopmostThatShows) {
    const Window left = Window_CreateEx(0, "Family", u"left", WS_CHILD | WS_VISIBLE, 0, 0, 60, 50, inner, 1);
    const Window right =
        Window_CreateEx(0, "Family", u"right", WS_CHILD | WS_VISIBLE, 40, 0, 60, 50, inner, 2);
    EXPECT_EQ(Window_ChildAt(inner, {10, 10}), left);
    EXPECT_EQ(Window_ChildAt(inner, {50, 10}), right);
    EXPECT_EQ(Window_ChildAt(inner, {99, 49}), right);
    EXPECT_EQ(Window_ChildAt(inner, {100, 50}), inner);
    EXPECT_EQ(Window_ChildAt(inner, {-1, 10}), nullptr);
    Window_Hide(right);
    EXPECT_EQ(Window_ChildAt(inner, {50, 10}), left);
    // Left is at 0,0 in inner and inner at 20,40 in main, so 5,6 becomes 25,46. The rectangle
    // below goes the other way by the same distance.
    EXPECT_EQ(Window_MapPoint(left, main, {5, 6}), (Point{25, 46}));
    EXPECT_EQ(Window_MapRect(main, left, {25, 46, 30, 50}), (Rect{5, 6, 10, 10}));
}

TEST_F(WindowRelations, WithoutAPlaceAWindowTakesMostOfTheDesktop) {
    const Rect desktop = Window_DesktopRect();
    const Window window = Window_CreateEx(0, "Family", u"w", WS_OVERLAPPEDWINDOW, DEFAULT_POSITION,
                                          DEFAULT_POSITION, DEFAULT_POSITION, DEFAULT_POSITION, nullptr, 0);
    const Rect place = Window_Rect(window);
    // Equal margins on both sides, with one pixel for rounding: on a desktop 1000 wide the window
    // gets 800 and leaves 100 at each side.
    EXPECT_NEAR(place.left - desktop.left, desktop.right - place.right, 1);
    EXPECT_NEAR(place.top - desktop.top, desktop.bottom - place.bottom, 1);
    EXPECT_NEAR(place.width(), desktop.width() * 0.8, 1);
    EXPECT_NEAR(place.height(), desktop.height() * 0.8, 1);
    Window_Destroy(window);
}

}  // namespace
