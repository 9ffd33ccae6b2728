#include "platform/ui/controls/tooltip.h"

#include "platform/ui/control_fixture.h"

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
    const int guard = Timer_Set(nullptr, 0, 10'000, [&](Window, int) { over = true; });
    const auto rest_on = [&](Window window) {
        Window_PostMessage(window, WM_MOUSEMOVE, 0, MakeLong(5, 5));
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
    Serve();
    EXPECT_EQ(asked.size(), 2u);
    Timer_Kill(nullptr, guard);
}

TEST_F(TooltipTest, AlsoOfATextThatLeavesTheMouseToItsParent) {
    const Window mark = Make("STATIC", 0, u"§");
    bool asked = false, over = false;
    Tooltip_Set(mark, [&](Window) { return asked = true, std::u16string(); });
    const int guard = Timer_Set(nullptr, 0, 10'000, [&](Window, int) { over = true; });
    const Point inside = Window_MapPoint(mark, owner, {5, 5});
    Window_PostMessage(owner, WM_MOUSEMOVE, 0, MakeLong(inside.x, inside.y));
    for (Message message; !asked && !over && Message_Get(message);) Message_Process(message);
    EXPECT_TRUE(asked);
    Timer_Kill(nullptr, guard);
}

}  // namespace
