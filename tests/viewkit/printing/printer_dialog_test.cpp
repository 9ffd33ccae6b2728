// The dialogs that choose a printer and pages, with controls of the caller's in them.

#include "viewkit/printing/printer_dialog.h"

#include <gtest/gtest.h>

#include "driver/drive.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/internal/dialog.h"

namespace {

// Runs the Print and Print Setup dialogs from small templates, without a view or a document. The
// fixture puts the templates, a printer, A4 paper and a range of 8 pages into a PrintDialog; Run
// plays the steps, and the tests read the choices back from the same structure. Control 100
// belongs to the caller, and its state gets out through the hook and a global.
constexpr char PrintPages[] = R"(
dialog 260 x 130 "Print"
text     -    8  10  50  9  "Printer:"
text  1088   60  10 120  9  ""
button 1024 198   7  54 14  "&Set up..."
radio 1056    8  28  60 10  "&All"  group
radio 1058    8  42  60 10  "&Pages"
edit  1152   72  41  24 12
edit  1153  110  41  24 12
text     -    8  60  50  9  "&Copies:"
edit  1154   60  58  24 12
check 1041   92  59  90 10  "C&ollate"  group
check  100    8  80 120 10  "Print empt&y"
button   1  144 108  50 14  "OK" default
button   2  200 108  50 14  "Cancel"
)";
constexpr char PageSetup[] = R"(
dialog 240 x 110 "Print Setup"
radio 1058    8   8 120 10  "&Default printer"
radio 1059    8  22  80 10  "&This printer:"
choice 1136  92  21 140 80
text     -    8  42  50  9  "Pa&per:"
choice 1137  92  40 140 80
radio 1056    8  60  70 10  "P&ortrait"  group
radio 1057   92  60  70 10  "&Landscape"
button   1  124  88  50 14  "OK" default
button   2  180  88  50 14  "Cancel"
)";

int empty = -1;

// Takes the caller's data from the structure when the dialog opens, and the state of the tick box
// when OK is clicked.
LResult Hook(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) empty = static_cast<int>(FromParam<PrintDialog>(lParam)->data);
    if (message == WM_COMMAND && LoWord(wParam) == IDOK && HiWord(wParam) == BN_CLICKED)
        empty = Dialog_IsChecked(dialog, 100);
    return 0;
}

class PrintDialogs : public testing::Test {
  protected:
    void SetUp() override {
        RegisterClass({.name = "PrintOwner", .background = BACKGROUND_WINDOW});
        dialog.owner = Window_CreateEx(0, "PrintOwner", u"Owner", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 600,
                                       500, nullptr, 0);
        Dialog_ReadTemplate("Print", PrintPages);
        Dialog_ReadTemplate("PageSetup", PageSetup);
        dialog.print_template = "Print";
        dialog.setup_template = "PageSetup";
        dialog.names = Printer_Default();
        // Marks orientation and paper size as the values of the mode that count.
        dialog.mode.fields = DM_ORIENTATION | DM_PAPERSIZE;
        dialog.mode.paper_size = 9;
        dialog.min_page = dialog.from_page = 1;
        dialog.max_page = dialog.to_page = 8;
    }
    void TearDown() override { Window_Destroy(dialog.owner); }
    int Run(std::string_view steps) {
        // Played before the call, because PrintDlg returns only when the dialog is closed.
        Drive_Play(steps);
        const int answer = PrintDlg(dialog);
        Drive_Finish();
        return answer;
    }
    PrintDialog dialog;
};

TEST_F(PrintDialogs, PagesAndCopies) {
    dialog.print_hook = Hook;
    dialog.data = 5;
    // Neither a page that isn't there nor one before the first is taken.
    EXPECT_EQ(Run("click #1152\nkey Ctrl+A\ntype 3\nclick #1153\nkey Ctrl+A\ntype 9\nclick OK\nanswer OK\n"
                  "type 2\nclick OK\nanswer OK\ntype 4\nclick #1154\nkey Ctrl+A\ntype 2\nclick Collate\n"
                  "click \"Print empty\"\nkey Enter"),
              1);
    // Nobody clicked the Pages button: typing a range is enough to choose it.
    EXPECT_EQ(dialog.flags, PD_PAGENUMS | PD_COLLATE);
    EXPECT_EQ(dialog.from_page, 3);
    EXPECT_EQ(dialog.to_page, 4);
    EXPECT_EQ(dialog.copies, 2);
    // The hook first put 5 here from the data, so 1 shows that it saw the OK.
    EXPECT_EQ(empty, 1);
}

TEST_F(PrintDialogs, SetUpOnTheWayStays) {
    // Enter accepts the setup and Esc cancels Print, which gives 0. The mode still keeps A5,
    // number 11, and landscape, number 2.
    EXPECT_EQ(Run("click \"Set up\"\nchoose #1137 A5\nclick Landscape\nkey Enter\nkey Esc"), 0);
    EXPECT_EQ(dialog.mode.paper_size, 11);
    EXPECT_EQ(dialog.mode.orientation, 2);
    EXPECT_TRUE(dialog.names.follow_default);

    // With this flag the setup dialog opens directly. Here Cancel belongs to the setup itself, so
    // Portrait isn't taken over.
    dialog.flags = PD_PRINTSETUP;
    EXPECT_EQ(Run("expect #1137 = A5\nclick \"This printer\"\nclick Portrait\nclick Cancel"), 0);
    EXPECT_EQ(dialog.mode.orientation, 2);
}

}  // namespace
