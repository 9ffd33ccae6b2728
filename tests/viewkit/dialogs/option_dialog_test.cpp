// Dialogs made of a table: each kind of control shows its setting, and stores what the user made of it.

#include "viewkit/dialogs/option_dialog.h"

#include <gtest/gtest.h>

#include "driver/drive.h"
#include "model/model_startup.h"
#include "platform/base/files/files.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/internal/dialog.h"
#include "storage/file/lifecycle.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "viewkit/controls/small_controls.h"

namespace {

// The numbers are what the option table in Run refers to. A control that has no entry there, like
// the buttons, is left to the dialog itself.
constexpr char Form[] = R"(
dialog 260 x 200 "Options"
check   101   8   8 100 10 "Dates"
check   102   8  20 100 10 "No pictures"
check   103   8  32 100 10 "Places"
radio   111   8  46  60 10 "First"
radio   112  70  46  60 10 "Second"
radio   113 132  46  60 10 "Third"
choice  120   8  60 100 80
list    121 120  60 100 40
choice  130   8  78 100 80 ownerdraw strings
edit    140   8  96  60 12
text  10140  80  96  60 10 "years"
control VKWClassEditNum 141 8 112 60 12 border tab
edit    150   8 128  60 12
edit    160   8 144 100 12
button    1 144 180  50 14 "OK" default
button    2 198 180  50 14 "Cancel"
)";

struct Settings {
    // 0x13 is 19, or 10011 in binary: bit 4 is clear, and the others must come through untouched
    // when Places is ticked.
    int dates = 1, pictures = 1, flags = 0x13, order = 1, place = 20, row = 20;
    ColorRef color = 0;
    int years = 40, copies = 2;
    double inches = 1.5;
    std::u16string title = u"Smith";

    // Puts all settings in one line, so that a single comparison also catches a value that changed
    // though nobody touched it. The length is rounded to two decimals.
    std::string All() const {
        std::string all;
        for (const int value :
             {dates, pictures, flags, order, place, row, static_cast<int>(color), years, copies})
            all += std::to_string(value) + " ";
        char length[20];
        std::snprintf(length, sizeof length, "%.2f ", inches);
        return all + length + ToUtf8(title);
    }
};

class OptionDialogTest : public testing::Test {
  protected:
    // The control classes are registered before a dialog is made from the form, which contains a
    // VKWClassEditNum.
    OptionDialogTest() {
        Db_Startup();
        Model_Startup();
        ViewControls_Register();
        Dialog_ReadTemplate("TestOptions", Form);
        file = Db_Create(path);
        Undo_BeginAction(*file, 0);
    }
    ~OptionDialogTest() override {
        Db_Close(file);
        File_Delete(path);
    }
    // Plays the steps in the dialog and returns whether OK changed anything; Cancel, and OK
    // without a change, both give false.
    bool Run(const std::string& steps) {
        const std::vector<OptionEntry> rows = {{.value = 10, .text = u"Ten"},
                                               {.value = 20, .text = u"Twenty"},
                                               {.value = 30, .text = u"Thirty"}};
        Drive_Play(steps);
        // The table ties controls to the fields of now. Inverted stores 0 for a tick, Bit(4)
        // touches that bit alone, and the three radio buttons from 111 on count from 1. The years
        // and their label can be used only while Dates is ticked, and the title holds 8 letters.
        const bool changed = OptionDlg_Run(
            nullptr, file.get(), 0,
            {.dialog = "TestOptions",
             .options = {Option_Check(101, &now.dates), Option_Check(102, &now.pictures).Inverted(),
                         Option_Check(103, &now.flags).Bit(4), Option_Choice(111, 3, &now.order, 1),
                         Option_List(120, &now.place, rows), Option_List(121, &now.row, rows),
                         Option_Color(130, &now.color),
                         Option_Number(140, &now.years, 5, 90).When(Option_IsOn(101)).With(10140),
                         Option_Number(141, &now.copies, 1, 20).NeededFor(102, 1),
                         Option_Length(150, &now.inches, 0.5, 10), Option_Text(160, &now.title, 8)},
             .stored = [this](OptionDialog&) { ++stored; }});
        Drive_Finish();
        return changed;
    }
    // The click puts the focus in the field and Ctrl+A selects the old text, so the new text
    // replaces it.
    static std::string Field(int control, const std::string& text) {
        return "click #" + std::to_string(control) + " at 5,5\nkey Ctrl+A\ntype " + text + "\n";
    }

    const std::string path = File_TempFile("options.vkw");
    std::unique_ptr<FamilyFile> file;
    Settings now;
    int stored = 0;
};

TEST_F(OptionDialogTest, EachControlStoresItsSetting) {
    EXPECT_FALSE(Run("click OK"));
    EXPECT_EQ(now.All(), Settings().All()) << "what nobody touched stays";
    const std::string all =
        "click \"No pictures\"\nclick Places\nclick Third\nchoose #120 Thirty\n"
        "choose #121 Ten\nchoose #130 Navy\n" +
        Field(140, "90") + Field(141, "20") + Field(150, "0.5") + Field(160, "Miller-Smith");
    // The same steps end in Cancel first: neither the settings nor the count of stored calls may
    // move.
    EXPECT_FALSE(Run(all + "click Cancel"));
    EXPECT_EQ(now.All(), Settings().All());
    EXPECT_EQ(stored, 0);
    EXPECT_TRUE(Run(all + "click OK"));
    // No pictures ticked gives 0, 19 with bit 4 is 23, Navy is 0x800000 or 8388608, and the title
    // is cut after 8 letters. 90, 20 and 0.5 lie right on their limits and are taken.
    EXPECT_EQ(now.All(), "1 0 23 3 30 10 8388608 90 20 0.50 Miller-S");
    EXPECT_EQ(stored, 1);
    EXPECT_TRUE(Run("expect #140 = 90\nexpect #120 = Thirty\nclick Dates\nclick Places\nclick OK"));
    // Without bit 4, 23 is 19 again. Years becomes grey with Dates but keeps its 90.
    EXPECT_EQ(now.All(), "0 0 19 3 30 10 8388608 90 20 0.50 Miller-S");
}

TEST_F(OptionDialogTest, RefusesWhatIsOutOfRange) {
    // The limits themselves are allowed, and the next value beyond them isn't.
    const struct {
        int control;
        const char* typed;
        bool taken;
    } cases[] = {{140, "4", false},    {140, "5", true},  {140, "91", false},   {140, "x", false},
                 {150, "0.49", false}, {150, "10", true}, {150, "10.01", false}};
    for (const auto& c : cases) {
        // Back to 40 years and 1.5 inches, which differ from every accepted value; otherwise Run
        // would return false for want of a change.
        now = {};
        const std::string range = c.control == 140 ? "from 5 to 90" : "from 0.50 to 10.00";
        // A refusal names the range and leaves the dialog open, so it still has to be cancelled.
        const std::string refused = "expect \"" + range + "\"\nanswer OK\nclick Cancel";
        EXPECT_EQ(Run(Field(c.control, c.typed) + "click OK" + (c.taken ? "" : "\n" + refused)), c.taken)
            << c.control << ": " << c.typed;
    }
}

// What is grey isn't asked about; a number that is needed for something else falls back without that.
TEST_F(OptionDialogTest, WhatDoesntCountIsGreyAndNeverRefused) {
    // 3 is below the limit of 5, but once Dates is off the field is grey; OK goes through, and the
    // old 40 stays.
    EXPECT_TRUE(Run(Field(140, "3") + "click Dates\ngrey #140\ngrey #10140\nclick OK"));
    EXPECT_EQ(now.years, 40);
    // 500 is beyond the limit of 20. With No pictures unticked again the number isn't needed, so
    // it is neither refused nor kept, and copies becomes 1.
    EXPECT_TRUE(
        Run("click Dates\nclick \"No pictures\"\n" + Field(141, "500") + "click \"No pictures\"\nclick OK"));
    EXPECT_EQ(now.copies, 1);
}

TEST_F(OptionDialogTest, LengthsAreShownInTheFilesUnit) {
    // Only the display changes: 1.5 inches show as 3.81 cm, and 5.08 cm are stored as 2 inches.
    DBPrefsSetMetric(*file, true);
    EXPECT_TRUE(Run("expect #150 = 3.81\n" + Field(150, "5.08") + "click OK"));
    EXPECT_NEAR(now.inches, 2, 0.001);
}

TEST_F(OptionDialogTest, TheRestMovesUpWhenRowsAreTakenOut) {
    std::map<int, Rect> places[3];
    int height[3] = {};
    // Three runs: the whole form, one without the rows from 111 up to but not including 120, and
    // one without the row of 160.
    for (const int taken_out : {0, 1, 2}) {
        const auto prepare = [&](OptionDialog& dialog) {
            if (taken_out == 1) dialog.Collapse(111, 120);
            if (taken_out == 2) dialog.CollapseRow(160);
        };
        const auto look = [&](OptionDialog& dialog, int) {
            // While the dialog itself isn't shown yet, Window_IsVisible is false for everything in
            // it, so the control's own WS_VISIBLE style decides. A control that was taken out gets
            // no entry in places.
            for (const int id : {103, 111, 113, 120, 160, 1})
                if (Window_IsVisible(dialog.Item(id)) || !Window_IsVisible(dialog.window()))
                    if (Window_Style(dialog.Item(id)) & WS_VISIBLE)
                        places[taken_out][id] =
                            Window_MapRect(nullptr, dialog.window(), Window_Rect(dialog.Item(id)));
            height[taken_out] = Window_ClientRect(dialog.window()).height();
        };
        Drive_Play("click Cancel");
        OptionDlg_Run(nullptr, nullptr, 0, {.dialog = "TestOptions", .prepare = prepare, .changed = look});
        Drive_Finish();
    }
    // The distance between the two rows is the space that taking out the radio buttons frees;
    // everything below, and the lower edge of the dialog, must move up by just that.
    const int up = places[0][120].top - places[0][111].top;
    EXPECT_GT(up, 0);
    EXPECT_EQ(height[1], height[0] - up);
    EXPECT_EQ(places[1][103], places[0][103]);
    EXPECT_FALSE(places[1].contains(111) || places[1].contains(113));
    for (const int id : {120, 160, 1}) EXPECT_EQ(places[1][id], places[0][id].moved(0, -up)) << id;
    EXPECT_FALSE(places[2].contains(160));
    // Here the buttons move up by the height of the removed field, while what stands above it
    // keeps its place.
    EXPECT_EQ(places[2][1], places[0][1].moved(0, -places[0][160].height()));
    EXPECT_EQ(places[2][120], places[0][120]);
}

}  // namespace
