// A large picture in its window: what lies under the mouse after zooming and scrolling.

#include "pictures/edit/picture_view_control.h"
#include "pictures/picture_test.h"
#include "texts/labels.h"
#include "viewkit/box_view.h"

namespace {

// The picture is ten times as wide and high as the window, so it opens at 10 percent, and a window
// pixel stands for ten of its own.
class PictureWindow : public testing::Test {
  protected:
    PictureWindow() {
        ImgView_RegisterClass();
        view = Window_CreateEx(0, Label(Name::PictureViewClass), u"",
                               WS_CHILD | WS_VISIBLE | WS_HSCROLL | WS_VSCROLL | IVS_SELECT, 0, 0, 400, 300,
                               main.owner.main_window, 1);
        Show();
    }
    void Show() {
        // The control gets the full size and a function that draws the picture with the longest
        // side it asks for.
        ImgView_SetPicture(view, {{4000, 3000}, [&](int longest) {
                                      asked = longest;
                                      return Plain(Pic_FitSize({4000, 3000}, longest), 0);
                                  }});
    }
    void Mouse(unsigned message, Point at) { Window_SendMessage(view, message, 0, MakeLong(at.x, at.y)); }
    Rect Drag(Point from, Point to) {
        Mouse(WM_LBUTTONDOWN, from);
        Mouse(WM_MOUSEMOVE, to);
        Mouse(WM_LBUTTONUP, to);
        return ImgView_GetSelection(view);
    }
    // The picture's pixel in the upper left corner.
    Point Corner() {
        // A click without movement selects an empty rectangle, whose corner is the picture's pixel
        // under that of the window. It replaces any earlier selection.
        const Rect at = Drag({0, 0}, {0, 0});
        return {at.left, at.top};
    }

    MainWindow main;
    Window view;
    int asked = 0;
};

TEST_F(PictureWindow, ScrollsByKeysAndBars) {
    ImgView_SetZoom(view, 100);
    // Zooming keeps the middle in place; Home brings back the upper left corner that the steps
    // count from.
    Window_SendMessage(view, WM_KEYDOWN, VK_HOME);
    // Positions build on each other. A line is 48 pixels and a page 200, and the edge holds the
    // second VK_LEFT at 0.
    const struct {
        unsigned message;
        int code;
        Point corner;
    } steps[] = {{WM_KEYDOWN, VK_RIGHT, {48, 0}},      {WM_KEYDOWN, VK_DOWN, {48, 48}},
                 {WM_KEYDOWN, VK_DOWN, {48, 96}},      {WM_KEYDOWN, VK_UP, {48, 48}},
                 {WM_KEYDOWN, VK_LEFT, {0, 48}},       {WM_KEYDOWN, VK_LEFT, {0, 48}},
                 {WM_HSCROLL, SB_PAGEDOWN, {200, 48}}, {WM_VSCROLL, SB_PAGEDOWN, {200, 248}},
                 {WM_VSCROLL, SB_PAGEUP, {200, 48}},   {WM_VSCROLL, SB_LINEUP, {200, 0}},
                 {WM_HSCROLL, SB_LINEDOWN, {248, 0}}};
    for (int step = 0; const auto& [message, code, corner] : steps) {
        Window_SendMessage(view, message, code);
        EXPECT_EQ(Corner(), corner) << "step " << ++step;
    }
    Window_SendMessage(view, WM_VSCROLL, MakeLong(SB_THUMBTRACK, 1000));
    EXPECT_EQ(Corner(), (Point{248, 1000}));
    Window_SendMessage(view, WM_KEYDOWN, VK_END);
    // The bars take room from the 400 x 300, so the far corner depends on the client area.
    const Rect client = Window_ClientRect(view);
    EXPECT_EQ(Corner(), (Point{4000 - client.right, 3000 - client.bottom}));
}

TEST_F(PictureWindow, ZoomsRoundWhatIsInTheMiddle) {
    EXPECT_EQ(ImgView_GetZoom(view), 10);
    ImgView_SetPicture(view, {{1000, 6000}, {}});
    EXPECT_EQ(ImgView_GetZoom(view), 5) << "a high one";
    Show();
    EXPECT_EQ(Drag({100, 75}, {300, 225}), (Rect{1000, 750, 3000, 2250})) << "all of it is in the window";
    // 10 isn't one of the fixed steps, so the first step goes up to 25; after 200 there is none.
    for (const int zoom : {25, 50, 75, 100, 200}) {
        EXPECT_TRUE(ImgView_StepZoom(view, true));
        const Rect client = Window_ClientRect(view);
        EXPECT_TRUE(client.right < 400 && client.bottom < 300) << "a bar at each side";
        EXPECT_EQ(ImgView_GetZoom(view), zoom);
        const Rect seen = Drag({0, 0}, {client.right, client.bottom});
        // Left plus right is twice the middle, so 4000 means column 2000, and 80 allows the middle
        // to be 40 pixels off.
        EXPECT_NEAR(seen.left + seen.right, 4000, 80) << zoom;
        EXPECT_NEAR(seen.top + seen.bottom, 3000, 80) << zoom;
        EXPECT_NEAR(seen.width() * zoom / 100, client.right, 4) << zoom;
    }
    EXPECT_FALSE(ImgView_StepZoom(view, true));
}

TEST_F(PictureWindow, FollowsAMouseThatDragsBeyondItsEdge) {
    ImgView_SetZoom(view, 100);
    Window_SendMessage(view, WM_KEYDOWN, VK_HOME);
    Mouse(WM_LBUTTONDOWN, {100, 100});
    Mouse(WM_MOUSEMOVE, {300, 5000});
    // The selection is held at the window's edge, and each tick scrolls one line of 48, so three
    // add 144.
    for (int i = 0; i < 3; ++i) Window_SendMessage(view, WM_TIMER, 1);
    const Rect client = Window_ClientRect(view);
    EXPECT_EQ(ImgView_GetSelection(view).bottom, client.bottom + 3 * 48);
    // Ending left of the start swaps the sides, 50 and 100; 10 in the window is 154 in the picture
    // after 144 of scrolling.
    Mouse(WM_LBUTTONUP, {50, 10});
    EXPECT_EQ(ImgView_GetSelection(view), (Rect{50, 100, 100, 10 + 3 * 48}));
    Mouse(WM_MOUSEMOVE, {300, 300});
    EXPECT_EQ(ImgView_GetSelection(view).right, 100) << "the button is up";
}

}  // namespace
