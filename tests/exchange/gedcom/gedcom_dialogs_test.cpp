// The dialogs of import and export: what the user sets there is what is written and read, and comes again.

#include <thread>

#include "driver/drive.h"
#include "exchange/gedcom/export/export_dialog.h"
#include "exchange/gedcom/gedcom_test.h"
#include "exchange/gedcom/import/import_dialog.h"
#include "platform/base/progress.h"
#include "viewkit/viewkit_startup.h"

namespace {

// Viewkit is started in the constructor, so it is ready before the body of a test plays its first
// dialog.
struct GedcomDialogsTest : GedcomTest {
    GedcomDialogsTest() { Viewkit_Startup(); }

    // Plays the steps into the export dialog and returns the text of the written file. The target
    // is deleted first, so that a file found afterwards comes from this run, and the returned flag
    // must agree with its presence.
    std::string Exported(GedReaders readers, const std::string& steps) {
        const std::string out = File_TempFile("out.ged");
        File_Delete(out);
        const bool written =
            Drive_Played(steps, [&] { return Ged_ExportWithUser(nullptr, *file, out, readers, {}, {}); });
        EXPECT_EQ(written, File_Exists(out));
        return File_ReadAll(out).value_or("");
    }
};

// The cases share one family file and build on each other, so their order matters. A click on
// #1003 turns the indentation on and the click in the next case turns it off again; #1004 goes
// from short tags to long ones and back in the same way. Version 4.0, chosen in one case, is
// expected by the next. The character set isn't kept: after ANSEL the dialog proposes UTF-8 again.
TEST_F(GedcomDialogsTest, EachChoiceOfTheExportIsWrittenAndProposedAgain) {
    // The é tells the character sets apart: it is the single byte E9, 82 or 8E in three of the
    // cases, while UTF-8 needs two bytes for it.
    Ind_SetName(*file, Rec_NewInd(*file, SexMale), IND_NAME, Name_SetText(u"René Lee"));
    // With AnyProgram the dialog starts at Any program, whatever the case before has chosen;
    // AsLastTime starts at that choice.
    const struct {
        GedReaders readers;
        const char *steps, *has, *lacks;
    } cases[] = {
        {GedReaders::AnyProgram, "expect #1001 = Any program\nexpect #1006 = Version 5.5\nanswer OK",
         "1 DEST GENERAL", "_SCHEMA"},
        {GedReaders::AnyProgram, "choose #1001 Archive\ngrey #1003\ngrey #1004\nanswer OK", "1 DEST ARCHIVE",
         "_SCHEMA"},
        {GedReaders::AnyProgram, "choose #1002 ANSEL\nanswer OK", "1 CHAR ANSEL", "René"},
        {GedReaders::AnyProgram,
         "expect #1002 = Unicode (UTF-8)\nchoose #1002 \"Western Windows\"\nanswer OK", "Ren\xE9", "René"},
        {GedReaders::AnyProgram, "choose #1002 \"IBM PC\"\nanswer OK", "Ren\x82", "René"},
        {GedReaders::AnyProgram, "choose #1002 Macintosh\nanswer OK", "Ren\x8E", "René"},
        {GedReaders::AnyProgram, "click #1003\nanswer OK", "\n  1 NAME", "\n1 NAME"},
        {GedReaders::AnyProgram, "click #1003\nclick #1004\nanswer OK", "1 SOURCE", "1 SOUR "},
        {GedReaders::AnyProgram, "click #1004\nchoose #1006 \"Version 4.0 (very old programs)\"\nanswer OK",
         "1 SOUR ", "1 GEDC"},
        {GedReaders::AnyProgram,
         "expect #1006 = Version 4.0 (very old programs)\nchoose #1001 Vinekeep\nexpect #1006 = Version "
         "5.5\nanswer OK",
         "_SCHEMA", "GENERAL"},
        {GedReaders::AsLastTime, "expect #1001 = Vinekeep\nexpect #1006 = Version 5.5\nanswer OK", "_SCHEMA",
         "GENERAL"},
        {GedReaders::AnyProgram, "expect #1001 = Any program\nanswer Cancel", "", "HEAD"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.steps);
        const std::string text = Exported(each.readers, each.steps);
        EXPECT_NE(text.find(each.has), text.npos) << text;
        EXPECT_EQ(text.find(each.lacks), text.npos) << text;
    }
}

TEST_F(GedcomDialogsTest, AnExportThatIsStoppedLeavesNoFile) {
    for (int n = 0; n < 1100; ++n) Rec_NewInd(*file, SexMale);
    // The folder holds nothing else, so is_empty also notices a partial file left under another
    // name than out.ged.
    const std::string folder = File_TempFile("export") + "/";
    std::filesystem::create_directories(folder);
    // The box gets a turn when some time has passed since the last one: so it gets every turn.
    WaitBox_SetTimes(0);
    const WaitBoxScope box(0);
    // One pause is enough, as the first turn already asks to stop. It has to lie between the
    // opening of the box and the export.
    std::this_thread::sleep_for(std::chrono::milliseconds(60));
    WaitBox_SetWindow({[](int, int) { return true; }, [] {}, [] {}});
    // The dialog is answered with OK, so the false comes from the stop and not from a refusal.
    EXPECT_FALSE(Drive_Played("answer OK", [&] {
        return Ged_ExportWithUser(nullptr, *file, folder + "out.ged", GedReaders::AnyProgram, {}, {});
    }));
    // Window and times were set through free functions and would outlast this test if they weren't
    // put back.
    WaitBox_SetWindow({});
    WaitBox_ResetTimes();
    EXPECT_TRUE(std::filesystem::is_empty(folder));
    std::filesystem::remove_all(folder);
}

TEST_F(GedcomDialogsTest, EachChoiceOfTheImportIsTaken) {
    // The options come by value and the dialog changes this copy, so each call starts from what it
    // was passed. The result names what is set afterwards: with drop_underscores and
    // keep_place_start it is "yes underscores start".
    const auto asked = [&](const std::string& lines, const std::string& steps, GedImportOptions options) {
        const GedContent content = Ged_OpenContent("0 HEAD\n" + lines + "0 TRLR\n");
        GedImporter import(*file, content);
        import.Scan();
        const bool agreed =
            Drive_Played(steps, [&] { return Ged_AskOptions(nullptr, "some.ged")(*file, import, options); });
        return std::string(agreed ? "yes" : "no") + (options.drop_underscores ? " underscores" : "") +
               (options.space_places ? " places" : "") + (options.keep_place_start ? " start" : "") +
               (options.facts ? " items" : "");
    };
    const std::string ann = "0 @I1@ INDI\n1 NAME Ann\n1 OCCU Baker\n";
    EXPECT_EQ(asked(ann, "answer OK", {}), "yes");
    EXPECT_EQ(
        asked(ann, "answer OK", {.drop_underscores = true, .space_places = true, .keep_place_start = true}),
        "yes underscores places start");
    EXPECT_EQ(asked(ann, "click #1001\nanswer OK", {}), "yes underscores");
    EXPECT_EQ(asked(ann, "click #1002\nanswer OK", {}), "yes places");
    EXPECT_EQ(asked(ann, "click #1003\nanswer OK", {}), "yes start");
    // #1004 takes back what #1003 sets: the option goes in as true and comes out as false.
    EXPECT_EQ(asked(ann, "click #1004\nanswer OK", {.keep_place_start = true}), "yes");
    // #1005 opens a second dialog over the first, so two answers are needed: the first closes the
    // items, the second the options.
    EXPECT_EQ(asked(ann, "click #1005\nanswer OK\nanswer OK", {}), "yes items");
    // Cancel in the inner dialog only leaves the facts unset; the outer one can still be agreed
    // to.
    EXPECT_EQ(asked(ann, "click #1005\nanswer Cancel\nanswer OK", {}), "yes");
    EXPECT_EQ(asked(ann, "click #1001\nanswer Cancel", {}), "no");
}

TEST_F(GedcomDialogsTest, OfAnArchivesRecordOnlyTheItemsAreAsked) {
    const GedContent content = Ged_OpenContent("0 HEAD\n0 @I1@ INDI\n1 OCCU Baker\n1 RELI None\n0 TRLR\n");
    GedImporter import(*file, content);
    import.Scan();
    GedImportOptions options;
    // Both plays work on the same options, so the first must leave them untouched for the second
    // to start clean.
    const auto ask = [&] { return Ged_AskItems(nullptr)(*file, import, options); };
    EXPECT_FALSE(Drive_Played("answer Cancel", ask));
    EXPECT_FALSE(options.facts);
    // Religion loses its field while the occupation, which nobody touched, keeps the one proposed
    // for it.
    EXPECT_TRUE(
        Drive_Played("choose #1000 \"Religion\t→\tReligion\"\nclick \"Don't Include\"\nanswer OK", ask));
    EXPECT_TRUE(options.facts->FieldOf(GedOCCU) && !options.facts->FieldOf(Ged_TagByAnyText("RELI")));
}

TEST_F(GedcomDialogsTest, TheLogIsShownToWhoWantsIt) {
    const std::string log = WriteFile("some.log", "Line 7: a finding");
    // Ged_ShowResult is followed by true because Drive_Played wants a function that returns an
    // answer.
    const auto shown = [&](const std::string& steps, const GedImported& result) {
        return Drive_Played(steps,
                            [&] { return Ged_ShowResult(nullptr, "some.ged", "smith.vkw", result), true; });
    };
    shown("expect some.ged\nexpect smith.vkw\nanswer OK", {.log = log});
    // With warnings the message becomes a question, whose Yes leads to the log.
    shown("expect 3\nanswer No", {.warnings = 3, .log = log});
    shown("answer Yes\nexpect Line 7: a finding\nkey Esc", {.warnings = 3, .log = log});
    // A log that can't be found gives a message with its name in place of its text.
    shown("answer Yes\nexpect some.log-gone\nanswer OK", {.warnings = 3, .log = log + "-gone"});
}

}  // namespace
