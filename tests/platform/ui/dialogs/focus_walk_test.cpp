// Where keys lead in a dialog: by Tab, by arrows, by marked letters; past what is grey, hidden or only a
// text.

#include "driver/drive.h"
#include "platform/ui/control_fixture.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/internal/dialog.h"

namespace {

// Fields 12 and 13 and choice 23 are there to be skipped. The choices run from 21 to 24, and the
// group flag on 15 ends them. Three controls share the letter L, and a plain text stands between
// "&Place:" and its field.
constexpr char Form[] = R"(
dialog 240 x 150 "Walk"
text     -    8   8  40  9  "&Name:"
edit    11   50   8  90 12
edit    12   50  22  90 12  "" disabled
edit    13   50  36  90 12  "" hidden
check   14   50  50  90 10  "&Living"
radio   21    8  64  60 10  "&Any"  group
radio   22   70  64  60 10  "&Both"
radio   23  132  64  60 10  "N&one" disabled
radio   24    8  78  60 10  "E&very"
list    15   50  92  90 20  "" group
text     -    8 114  40  9  "&Place:"
text     -    8 114  40  9  "Only a text"
edit    16   50 114  90 12
button  17    8 130  50 14  "&Look"
button  18   60 130  50 14  "&Less"
button   1  116 130  50 14  "OK" default
button   2  170 130  50 14  "Cancel"
)";

// Ids of the buttons clicked, each followed by a blank, in the order of the clicks.
std::string clicked;

// Commands end here and don't reach VkwDlg_DefWndProc, so pressing a button is recorded and has no
// other effect on the dialog.
LResult Procedure(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_COMMAND && HiWord(wParam) == BN_CLICKED)
        clicked += std::to_string(LoWord(wParam)) + " ";
    return message == WM_COMMAND ? 0 : VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

class FocusWalk : public ControlTest {
  protected:
    void SetUp() override {
        ControlTest::SetUp();
        Dialog_ReadTemplate("Walk", Form);
        dialog = VkwDlg_Create("Walk", owner, Procedure);
        Window_Show(dialog);
        Serve();
        // What was clicked while the dialog opened doesn't count.
        clicked.clear();
    }
    void TearDown() override {
        Window_Destroy(dialog);
        ControlTest::TearDown();
    }
    // After each key.
    std::string Walk(int from, const char* key, int times) {
        Focus_Set(Dialog_Item(dialog, from));
        std::string way;
        for (int i = 0; i < times; ++i) {
            Drive_Play(std::string("key ") + key);
            // The dialog has no modal loop of its own here, so the hook hands the keys to
            // Message_IsDialog. It must be set before Drive_Finish, which waits for the key.
            const int hook = Hook_Set(
                Hook::Keyboard, [&](const Message& message) { return Message_IsDialog(dialog, message); });
            Drive_Finish();
            Serve();
            Hook_Remove(hook);
            way += std::to_string(Window_Id(Focus_Get())) + " ";
        }
        return way;
    }
    Window dialog = nullptr;
};

TEST_F(FocusWalk, TabGoesRoundAndSkipsWhatCannotBeUsed) {
    // From 11 past the disabled 12 and the hidden 13 to 14. The four choices are a single stop, at
    // the first one as long as none is on, and the ninth Tab is back at 11.
    EXPECT_EQ(Walk(11, "Tab", 9), "14 21 15 16 17 18 1 2 11 ");
    EXPECT_EQ(Walk(11, "Shift+Tab", 9), "2 1 18 17 16 15 21 14 11 ");
    Dialog_Check(dialog, 24, 1);
    EXPECT_EQ(Walk(14, "Tab", 2), "24 15 ") << "the choice that is on";
    EXPECT_EQ(clicked, "");
}

// Else the first arrow key would go on from another choice.
TEST_F(FocusWalk, ADialogOpensAtTheChoiceThatIsOn) {
    Dialog_ReadTemplate("Choices", R"(
dialog 100 x 50 "Choices"
radio   21    8   8  60 10  "&Any"  group
radio   22    8  20  60 10  "&Both"
button   1    8  32  50 14  "OK" default group
)");
    const Window choices = VkwDlg_Create(
        "Choices", owner, +[](Window window, unsigned message, WParam wParam, LParam lParam) {
            // Checked before the focus is set for the first time, so the dialog has to look for
            // the choice that is on instead of taking the first one, 21.
            if (message == WM_INITDIALOG) Dialog_Check(window, 22, 1);
            return VkwDlg_DefWndProc(window, message, wParam, lParam);
        });
    Window_Show(choices);
    Serve();
    EXPECT_EQ(Window_Id(Focus_Get()), 22);
    Window_Destroy(choices);
}

TEST_F(FocusWalk, ArrowsChooseWithinAGroup) {
    // 23 is disabled, so Down goes from 22 to 24, and from there round to 21. Each step also
    // clicks the choice it reaches.
    EXPECT_EQ(Walk(21, "Down", 4), "22 24 21 22 ");
    EXPECT_EQ(clicked, "22 24 21 22 ");
    EXPECT_EQ(Dialog_IsChecked(dialog, 22), 1);
    EXPECT_EQ(Dialog_IsChecked(dialog, 21), 0);
    // Left goes back like Up, and from the first choice round to the last.
    EXPECT_EQ(Walk(22, "Left", 2), "21 24 ");
    EXPECT_EQ(Walk(24, "Right", 1), "21 ");
    EXPECT_EQ(Walk(22, "Up", 1), "21 ");
}

TEST_F(FocusWalk, LettersLeadToTheControlOrPressIt) {
    const struct {
        int from;
        const char *key, *way, *clicked;
    } cases[] = {
        {16, "Alt+N", "11 ", ""},     // the field behind its text
        {11, "Alt+P", "16 ", ""},     // past the next text
        {11, "Alt+B", "22 ", "22 "},  // a choice
        {11, "Alt+O", "11 ", ""},     // one that is off
        {11, "Alt+L", "14 ", ""},     // one of three with that letter: nothing is pressed
        {14, "Alt+L", "17 ", ""},    {17, "Alt+L", "18 ", ""}, {18, "Alt+L", "14 ", ""},
    };
    // One dialog serves all cases, so the clicks of the case before have to be wiped first.
    for (const auto& c : cases) {
        clicked.clear();
        EXPECT_EQ(Walk(c.from, c.key, 1), c.way) << c.from << c.key;
        EXPECT_EQ(clicked, c.clicked) << c.from << c.key;
    }
}

}  // namespace
