// The dialogs of texts: their styles, and the viewer of logs.

#include <gtest/gtest.h>

#include <fstream>

#include "driver/drive.h"
#include "model/model_startup.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/undo.h"
#include "storage/records/field_code.h"
#include "viewkit/box_view.h"
#include "viewkit/dialogs/text_format_dialog.h"
#include "viewkit/dialogs/text_viewer.h"

namespace {

class TextStyles : public testing::Test {
  protected:
    TextStyles() {
        Db_Startup();
        Model_Startup();
        file = Db_Create(path);
        style = Style_GetPermanent(*file, PermReport);
        Undo_BeginAction(*file, 0);
        Style_SetFont(*file, style, Opt::Font | SlotTitle,
                      {.height = 14, .weight = 700, .italic = 1, .face = u"Arial"});
        Style_SetFont(*file, style, Opt::Font | SlotFootnote,
                      {.height = 8, .weight = 400, .face = u"Courier New"});
        Style_SetValue(*file, style, Opt::Alignment | SlotTitle, 2);
        Undo_BeginAction(*file, 0);
    }
    ~TextStyles() override {
        Db_Close(file);
        File_Delete(path);
    }
    bool Run(const char* steps, int kind = PermReport) {
        Drive_Play(steps);
        const bool changed = TextFmt_RunDialog(nullptr, *file, {style, kind});
        Drive_Finish();
        return changed;
    }
    LogFont FontOf(StyleKey slot) { return Style_GetFont(*file, style, Opt::Font | slot); }

    static constexpr int PermReport = PermFanAncestor;  // title and footnote, colours and sizes free
    const std::string path = File_TempFile("styles.vkw");
    std::unique_ptr<FamilyFile> file;
    RecordNo style = 0;
};

// What the chosen texts don't share stays as it is in each of them.
TEST_F(TextStyles, OnlyWhatWasChangedIsWritten) {
    const LogFont title = FontOf(SlotTitle), footnote = FontOf(SlotFootnote);
    EXPECT_TRUE(
        Run("click \"Page title\"\nkey Shift+Down\nexpect #1002 = \"\"\n"
            "click #1002\ntype 11\nchoose #1004 Navy\nclick Underline\nclick OK"));
    for (auto [slot, font] : {std::pair{SlotTitle, title}, std::pair{SlotFootnote, footnote}}) {
        font.height = 11;
        font.underline = 1;
        EXPECT_EQ(FontOf(slot), font);
        EXPECT_EQ(Style_GetValue(*file, style, Opt::Color | slot), 0x800000u);
    }
    EXPECT_EQ(Style_GetValue(*file, style, Opt::Alignment | SlotTitle), 2u);

    Undo_Toggle(*file);
    EXPECT_EQ(FontOf(SlotTitle), title);
    EXPECT_TRUE(Run("click \"Page title\"\nclick Underline\nclick Underline\nclick OK"));
    EXPECT_EQ(FontOf(SlotTitle), title);
    EXPECT_FALSE(Run("click \"Footnote\"\nclick OK"));
}

TEST_F(TextStyles, CancelTakesAllSelectionsBack) {
    const LogFont title = FontOf(SlotTitle), footnote = FontOf(SlotFootnote);
    EXPECT_FALSE(
        Run("click \"Page title\"\nchoose #1001 \"Times New Roman\"\nclick \"Footnote\"\nclick Underline\n"
            "click \"Page title\"\nexpect #1001 = \"Times New Roman\"\nclick Cancel"));
    EXPECT_EQ(FontOf(SlotTitle), title);
    EXPECT_EQ(FontOf(SlotFootnote), footnote);
}

// A dialog that lists the view's lines has an action under way: Cancel must not take that back, nor OK end
// it.
TEST_F(TextStyles, ChosenLinesChangeWithinTheCallersAction) {
    const LogFont before = FontOf(2);
    constexpr int callers_action = 21;
    Undo_BeginAction(*file, callers_action);
    for (const StyleKey line : {1, 2, 3}) Style_SetValue(*file, style, Opt::Field | line, IND_NAME);
    for (const std::string button : {"Cancel", "OK"}) {
        Drive_Play("expect not \"Page title\"\nclick #1002\nkey Ctrl+A\ntype 31\nclick " + button);
        EXPECT_EQ(TextFmt_RunDialog(nullptr, *file, {.style = style, .kind = PermReport, .lines = {0, 2}}),
                  button == "OK");
        Drive_Finish();
        EXPECT_EQ(Style_GetValue(*file, style, Opt::Field | 3), IND_NAME);
        EXPECT_EQ(FontOf(1).height == 31 && FontOf(3).height == 31, button == "OK");
    }
    EXPECT_EQ(FontOf(2), before);
    EXPECT_EQ(Undo_GetAction(*file), callers_action);
}

TEST_F(TextStyles, ASizeMustBeANumber) {
    EXPECT_TRUE(
        Run("click \"Page title\"\nclick #1002\nkey Ctrl+A\ntype 1x\nclick \"Footnote\"\n"
            "expect \"from 1 to 999\"\nanswer OK\nexpect #1002 = 1x\nkey Ctrl+A\ntype 0\nclick OK"));
    EXPECT_EQ(FontOf(SlotTitle).height, 1);
    EXPECT_EQ(FontOf(SlotFootnote).height, 8);
}

TEST(TextViewer, ShowsLogsWhole) {
    const MainWindow main;
    const std::string path = File_TempFile("import.log");
    std::ofstream log(path);
    for (int i = 0; i < 2000; ++i) log << "Line " << i << ": date not understood: \"vers 1850\", Müller\n";
    log.close();
    Drive_Play("expect \"Line 1999\"\nexpect \"Müller\"\nkey Esc");
    EXPECT_EQ(TextView_ShowFile(main.owner.main_window, u"Log", path, 80), IDOK);
    Drive_Finish();
    EXPECT_EQ(TextView_ShowFile(nullptr, u"Log", path + "x", 80), 0);
    for (const auto& [button, answer] : {std::pair("No", IDNO), std::pair("Yes", IDYES)}) {
        Drive_Play("key Esc\nexpect not OK\nclick " + std::string(button));
        EXPECT_EQ(TextView_Show(nullptr, u"Terms", u"All is yours.", 0, ViewerButtons::YesNo), answer);
        Drive_Finish();
    }
    File_Delete(path);
}

}  // namespace
