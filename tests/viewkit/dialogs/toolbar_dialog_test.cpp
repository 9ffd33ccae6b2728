/*
 * Runs the toolbar dialog by script on one record and spells the chosen commands as digits, in
 * brackets when the dialog was cancelled. The record is kept from run to run, so a run starts with
 * the order that the last one left, until chosen is set anew.
 */
#include "viewkit/dialogs/toolbar_dialog.h"

#include <gtest/gtest.h>

#include "driver/drive.h"

namespace {

TEST(ToolbarDialog, ButtonsComeGoAndChangePlaces) {
    ToolbarCustomize record;
    const char16_t* names[] = {u"Index", u"Family Page", u"Print", u"Find"};
    for (int command = 1; command <= 4; ++command)
        record.available.push_back({command, names[command - 1], Bitmap_Load("VKWBmpFind")});
    record.chosen = {2, 3};
    const auto run = [&](const std::string& steps) {
        Drive_Play(steps);
        const bool confirmed = CustomTlbrDialog(nullptr, record);
        Drive_Finish();
        std::string all;
        for (const int command : record.chosen) all += std::to_string(command);
        return confirmed ? all : "(" + all + ")";
    };
    // Of the rest "Index" is selected at first, and the first button of the toolbar.
    EXPECT_EQ(run("click #1021\nclick Cancel"), "(23)");
    EXPECT_EQ(run("grey #1026\nclick #1021\nclick OK"), "213");
    // The first button, 2, moves down twice: 213, 123, 132.
    EXPECT_EQ(run("click #1027\nclick #1027\ngrey #1027\nclick OK"), "132");
    EXPECT_EQ(run("click #1027\nclick #1026\nclick #1023\nclick OK"), "32");
    EXPECT_EQ(run("click #1024\ngrey #1023\nclick #1021\nclick OK"), "1");
    record.chosen = {1, 2, 3, 4};
    EXPECT_EQ(run("grey #1026\nclick #1022 at 60,70\nclick #1026\nclick OK"), "1324") << "the third row";
    EXPECT_EQ(run("double #1022 at 60,10\nclick OK"), "324");
    // The new button goes in after the selected first one: 324 becomes 3124.
    EXPECT_EQ(run("double #1020 at 60,10\nclick OK"), "3124");
    record.chosen = {1};
    EXPECT_FALSE(record.reset);
    // This button closes the dialog by itself, confirmed, with chosen untouched and reset set.
    EXPECT_EQ(run("click #1025"), "1");
    EXPECT_TRUE(record.reset);
}

}  // namespace
