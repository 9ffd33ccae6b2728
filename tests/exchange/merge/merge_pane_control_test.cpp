// The pane in which the user chooses between two records, by keys, clicks and its scroll bar.

#include "exchange/merge/dialogs/merge_pane_control.h"

#include "platform/ui/control_fixture.h"
#include "support/kept_text.h"

namespace {

// Holds a pane with fourteen rows and describes its state as one line of text. The tests send
// keys, clicks and scroll messages, append State after each, and compare the whole with a kept
// text.
struct MergePaneTest : ControlTest {
    void SetUp() override {
        ControlTest::SetUp();
        // The window class has to be registered before Make can create a pane of it.
        MergePane_Register();
        // Choices stand in rows 2, 5 and 12 of 14.
        for (int i = 0; i < 14; ++i) {
            const std::u16string n = ToUtf16(std::to_string(i));
            rows.push_back(
                {i == 7 ? MergeRow::Rule : MergeRow::Values, u"What " + n, u"left " + n, u"right " + n});
        }
        // Set after the loop, which gives each row either the kind Values or, for row 7, Rule. The
        // rule stands between the second choice and the third.
        for (const int choice : {2, 5, 12}) rows[choice].kind = MergeRow::Choice;
        rows[5].keep_left = true;
        pane = Make("VKWClassMergePane", WS_VSCROLL);
        // Only 100 high, so that the fourteen rows need scrolling and the choices can go out of
        // view.
        Window_Move(pane, 0, 0, 390, 100);
        // State reads the choices back from rows, so a change by the user shows only if the pane
        // writes it into this vector.
        MergePane_Show(pane, rows, 100, 200);
        Focus_Set(pane);
    }
    // "<><" for the sides that are kept, the option that has the focus, which choices are in view, and where
    // the pane has scrolled to.
    std::string State() {
        // A focus of "-" means that none of the options has it, as when it is on the pane itself
        // or elsewhere.
        std::string state, in_view, focus = "-";
        for (const int choice : {2, 5, 12}) state += rows[choice].keep_left ? '<' : '>';
        const Rect room = Window_ClientRect(pane);
        for (const Window option : Window_Children(pane)) {
            // The option's corner is mapped into the pane, where a negative y lies above the
            // visible part. An option counts as in view only if its upper and lower edges both
            // fit.
            const Point top = Window_MapPoint(option, pane, {});
            const std::string name = ToUtf8(Window_GetText(option));
            if (option == Focus_Get()) focus = name;
            // A choice has an option on each side, and only the left one is counted. Cutting off
            // "left" leaves " 2" or " 5", blank included, which makes "in view 2 5".
            if (top.y >= 0 && top.y + Window_ClientRect(option).height() <= room.height() &&
                name.starts_with("left"))
                in_view += name.substr(4);
        }
        // Each call also stores the position for the next one, so "up" and "down" tell what
        // happened since the last call of State, not since the start.
        const int now = ScrollBar_GetPosition(pane, SB_VERT), before = std::exchange(position, now);
        return state + " " + focus + ", in view" + in_view +
               (now < before   ? ", up"
                : now > before ? ", down"
                               : "") +
               (now == 0 ? ", at the top" : "") + (MergePane_WasSeen(pane) ? ", seen" : "");
    }
    int position = 0;

    std::vector<MergeRow> rows;
    Window pane = nullptr;
};

TEST_F(MergePaneTest, IsUsedByKeys) {
    std::string all = State() + "\n";
    const std::pair<const char*, int> keys[] = {
        {"Left", VK_LEFT},     {"Right", VK_RIGHT},   {"Left", VK_LEFT},    {"Down", VK_DOWN},
        {"Right", VK_RIGHT},   {"Tab", VK_TAB},       {"Down", VK_DOWN},    {"Up", VK_UP},
        {"Up", VK_UP},         {"Up", VK_UP},         {"End", VK_END},      {"Home", VK_HOME},
        {"PageDown", VK_NEXT}, {"PageDown", VK_NEXT}, {"PageUp", VK_PRIOR}, {"Left", VK_LEFT}};
    for (const auto& [name, key] : keys) {
        // The focus moves with the keys, so the receiver is asked for anew each time.
        Press(Focus_Get(), key);
        all += std::string(name) + ": " + State() + "\n";
    }
    ExpectAsKept("merge_pane_keys", all);
}

TEST_F(MergePaneTest, IsUsedByTheMouse) {
    std::string all;
    for (const auto& [name, how] : {std::pair("line down", SB_LINEDOWN),
                                    {"line down", SB_LINEDOWN},
                                    {"line up", SB_LINEUP},
                                    {"page down", SB_PAGEDOWN},
                                    {"page up", SB_PAGEUP},
                                    {"bottom", SB_BOTTOM},
                                    {"top", SB_TOP}}) {
        Window_SendMessage(pane, WM_VSCROLL, MakeLong(how, 0));
        all += std::string(name) + ": " + State() + "\n";
    }
    // 9999 lies far beyond the end, so it also shows where the pane stops.
    for (const int thumb : {50, 9999, 0}) {
        // This call brings the stored position up to date, so it reports no movement. The call
        // after the tracking message can then equal it only if the pane hasn't scrolled meanwhile.
        const std::string before = State();
        Window_SendMessage(pane, WM_VSCROLL, MakeLong(SB_THUMBTRACK, thumb));
        EXPECT_EQ(State(), before) << "it waits until the thumb is let go";
        Window_SendMessage(pane, WM_VSCROLL, MakeLong(SB_THUMBPOSITION, thumb));
        all += "thumb: " + State() + "\n";
    }
    for (const Window option : Window_Children(pane)) {
        Click(option, 5, 5);
        all += "click " + ToUtf8(Window_GetText(option)) + ": " + State() + "\n";
    }
    // The focus is taken away first, so that the text shows where a click beside the options puts
    // it.
    Focus_Set(owner);
    Click(pane, 300, 5);
    ExpectAsKept("merge_pane_mouse", all + "click beside them: " + State() + "\n");
}

TEST_F(MergePaneTest, TabLeavesItBehindTheLastChoice) {
    std::string takes;
    for (int i = 0; i < 3; ++i) {
        // A dialog asks a control by WM_GETDLGCODE whether it wants the key. At the first two
        // choices the pane takes Tab to go on to the next, and at the last it leaves Tab to the
        // dialog.
        takes += Window_SendMessage(Focus_Get(), WM_GETDLGCODE, VK_TAB) & DLGC_WANTTAB ? "takes " : "leaves ";
        Press(Focus_Get(), VK_DOWN);
    }
    EXPECT_EQ(takes, "takes takes leaves ");
    // Rows 0 and 1 remain, and the first choice stood in row 2, so the pane now has no options.
    rows.resize(2);
    MergePane_Show(pane, rows, 100, 200);
    EXPECT_TRUE(MergePane_WasSeen(pane)) << "all of it is in view";
    Press(pane, VK_LEFT);  // there is nothing to choose
}

}  // namespace
