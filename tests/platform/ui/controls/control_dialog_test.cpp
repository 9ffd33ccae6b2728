// Controls in a dialog, used with keys and mouse.

#include <gtest/gtest.h>

#include "driver/drive.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/internal/dialog.h"
#include "platform/ui/windows/input.h"

namespace {

// Each line gives the kind, the id or a dash, the place, the size and the text. Text can be typed
// into 102, while 103 only lets the user choose. The note keeps Enter for itself because of
// wantreturn, and elsewhere Enter presses the default button. 106 allows several rows at once.
constexpr char Form[] = R"(
dialog 260 x 170 "Details"
text     -    8  10  50  9  "&Name:"
edit   101   60   8 190 12
text     -    8  26  50  9  "&Kind:"
combo  102   60  24  90 80
choice 103  156  24  94 80
text     -    8  42  50  9  "N&otes:"
edit   104   60  40 190 40  "" multiline wantreturn vscroll
list   105   60  84  90 50
list   106  156  84  94 50  "" extended
button   1  148 148  50 14  "OK" default
button   2  202 148  50 14  "Cancel"
)";

// What the dialog leaves behind for the test. Its controls are gone when VkwDlg_Box returns, so
// Procedure copies their contents here first.
std::vector<std::string> seen;
std::map<int, std::string> texts;
std::vector<int> rows;

// Fills the lists at the start, notes changes of selection and double clicks, and on OK or Cancel
// saves all contents before it ends the dialog.
LResult Procedure(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    switch (message) {
        case WM_INITDIALOG:
            for (const int id : {102, 103})
                for (const auto entry : {u"Born", u"Baptised", u"Buried"})
                    Combo_Add(Dialog_Item(dialog, id), entry);
            for (const int id : {105, 106})
                for (const auto entry : {u"Anna", u"Bert", u"Carl", u"Dora"})
                    ListBox_Add(Dialog_Item(dialog, id), entry);
            return 1;
        case WM_COMMAND: {
            const int id = LoWord(wParam), notification = HiWord(wParam);
            // The code for a changed selection is the same for list boxes as for combo boxes, so
            // this notes 105 and 106 too.
            if (notification == CBN_SELCHANGE) seen.push_back(std::to_string(id));
            if (notification == LBN_DBLCLK) seen.push_back(std::to_string(id) + " double");
            if (id != IDOK && id != IDCANCEL) return 0;
            for (const int each : {101, 102, 103, 104})
                texts[each] = ToUtf8(Dialog_GetItemText(dialog, each));
            rows = ListBox_SelectedRows(Dialog_Item(dialog, 106));
            Dialog_End(dialog, id);
            return 0;
        }
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

class ControlDialog : public testing::Test {
  protected:
    void SetUp() override {
        RegisterClass({.name = "DetailsOwner", .background = BACKGROUND_WINDOW});
        owner = Window_CreateEx(0, "DetailsOwner", u"Owner", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 600, 500,
                                nullptr, 0);
        Dialog_ReadTemplate("Details", Form);
        seen.clear();
        texts.clear();
    }
    void TearDown() override { Window_Destroy(owner); }
    // The steps are handed over first because VkwDlg_Box returns only when the dialog has ended,
    // so they must be played while it runs.
    int Run(std::string_view steps) {
        Drive_Play(steps);
        const int result = VkwDlg_Box("Details", owner, Procedure);
        Drive_Finish();
        return result;
    }
    Window owner = nullptr;
};

TEST_F(ControlDialog, AllByKeys) {
    // "Bap" and Down complete to Baptised with one change, while two Downs in 103 make two. In the
    // last list Down picks row 1 and Shift+Down twice extends it to 2 and 3, hence 106 three
    // times.
    EXPECT_EQ(Run("type Anna\nkey Tab\ntype Bap\nkey Down\nkey Tab\nkey Down 2\nkey Tab\ntype first\nkey "
                  "Enter\ntype second\n"
                  "key Tab\nkey Down\nkey Tab\nkey Down\nkey Shift+Down 2\nkey Enter"),
              IDOK);
    EXPECT_EQ(texts[101], "Anna");
    EXPECT_EQ(texts[102], "Baptised");
    EXPECT_EQ(texts[103], "Baptised");
    EXPECT_EQ(texts[104], "first\r\nsecond");
    EXPECT_EQ(rows, (std::vector<int>{1, 2, 3}));
    EXPECT_EQ(seen, (std::vector<std::string>{"102", "103", "103", "105", "106", "106", "106"}));
}

TEST_F(ControlDialog, ByMouse) {
    // The x is marked and cut and then pasted twice, which gives "xx".
    EXPECT_EQ(Run("choose #102 Buried\nchoose #103 Born\nchoose #105 Carl\nclick #101\ntype x\nkey "
                  "Ctrl+A\nkey Ctrl+X\nkey Ctrl+V 2\nclick OK"),
              IDOK);
    EXPECT_EQ(texts[102], "Buried");
    EXPECT_EQ(texts[103], "Born");
    EXPECT_EQ(texts[101], "xx");
    EXPECT_EQ(seen, (std::vector<std::string>{"102", "103", "105"}));
}

TEST_F(ControlDialog, DoubleClickPicksAWordAndARow) {
    // The double click marks "two" without the space behind it, so typing "one" leaves "one
    // words". In the list the first click selects the row before the double click is told.
    EXPECT_EQ(Run("type two words\ndouble #101 at 8,10\ntype one\ndouble #105 at 8,20\nclick OK"), IDOK);
    EXPECT_EQ(texts[101], "one words");
    EXPECT_EQ(seen, (std::vector<std::string>{"105", "105 double"}));
}

TEST_F(ControlDialog, CtrlAndSpacePickSingleRows) {
    // Ctrl+Down moves without picking: from row 0 to row 2, where Space picks, and on to row 3,
    // where two Spaces pick and drop again.
    EXPECT_EQ(Run("choose #106 Anna\nkey Ctrl+Down 2\nkey Space\nkey Ctrl+Down\nkey Space 2\nkey Enter"),
              IDOK);
    EXPECT_EQ(rows, (std::vector<int>{0, 2}));
}

// What the name, the kind in a field with a list, and the kind in a list alone hold in the end.
TEST_F(ControlDialog, FieldsAndListsDoWhatUsersAreUsedTo) {
    // In 102 the first Down goes to the first entry that begins with the typed text: "B" finds
    // Born. If the text is a whole entry it goes on to the next, and if nothing fits, as with
    // "Wed", it takes the first. The wheel leaves a closed list as it was, and Esc drops a choice
    // made in an open one. In the last row "na" is cut from the end of "Anna" and put in front,
    // which gives "naAn".
    const std::pair<const char*, const char*> cases[] = {
        {"key Tab\nkey Alt+Down\nkey Down\nkey Enter\nkey Enter", "|Baptised|"},
        {"key Tab 2\nkey F4\nkey Down 2\nkey Enter\nkey Enter", "||Buried"},
        {"key Tab\ntype B\nkey Down 2\nkey Enter", "|Baptised|"},
        {"key Tab\ntype Born\nkey Down\nkey Enter", "|Baptised|"},
        {"key Tab\ntype Wed\nkey Down\nkey Enter", "|Born|"},
        {"key Tab 2\ntype bu\nkey Enter", "||Buried"},
        {"choose #103 Baptised\nwheel #103 -3\nclick OK", "||Baptised"},
        {"choose #102 Baptised\nclick #102\nkey Backspace\nclick OK", "|Baptise|"},
        {"key Tab 2\nkey Alt+Down\nkey Down 2\nkey Esc\nclick OK", "||"},
        {"type Anna\nright #101\nclick \"Select All\"\ntype Berta\nkey Enter", "Berta||"},
        {"type Anna Lee\nkey Ctrl+Left\nkey Ctrl+Backspace\nkey Ctrl+Z\nkey Home\nkey Del\nkey Enter",
         "nna Lee||"},
        {"type Anna\nkey Shift+Home\nkey Ctrl+C\nkey Tab\nkey Ctrl+V\nkey Enter", "Anna|Anna|"},
        {"type Anna\nkey Shift+Left 2\nkey Shift+Del\nkey Home\nkey Shift+Ins\nkey Enter", "naAn||"},
    };
    for (const auto& [steps, expected] : cases) {
        EXPECT_EQ(Run(steps), IDOK) << steps;
        // Every run overwrites all the texts when it ends, so nothing of the round before is left
        // in them.
        EXPECT_EQ(texts[101] + "|" + texts[102] + "|" + texts[103], expected) << steps;
    }
}

}  // namespace
