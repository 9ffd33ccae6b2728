// The command line, and what the status window says of the operator's choices.

#include "batch_test.h"

namespace {

TEST(BatchEntry, EachStageHasItsOwnSwitches) {
    // Flattens a parsed line into one string so a single comparison covers it all: the mode's
    // number, then source|input|output|log, then the switches that are on, then the words the
    // parser ignored. The first case thus reads "1 /Post||| folders ignored: -inspect", three of
    // the four texts being empty.
    const auto read = [](std::vector<std::string> words) {
        const RpxCommandLine line = Rpx_ParseCommandLine(words);
        const RpxSwitches& s = line.switches;
        std::string text = std::to_string(static_cast<int>(line.mode)) + " " + s.source + "|" + s.input +
                           "|" + s.output_folder + "|" + s.log;
        for (const auto& [is_on, name] : {std::pair(s.folders, " folders"),
                                          {s.inspect, " inspect"},
                                          {s.timing, " timing"},
                                          {s.no_pack, " nopack"},
                                          {s.delete_packed, " delete"}})
            if (is_on) text += name;
        return text + (line.ignored.empty() ? "" : " ignored: " + Rpx_Join(line.ignored, " "));
    };
    // Commands and switches match in either case. A switch known to another stage is still ignored
    // here: -inspect counts for In but not for Load.
    EXPECT_EQ(read({"load", "-SOURCE:/Post", "-folders", "-inspect"}),
              "1 /Post||| folders ignored: -inspect");
    EXPECT_EQ(read({"In", "-source:/p", "-Folders", "-inspect", "-timing"}),
              "2 /p||| folders inspect ignored: -timing");
    EXPECT_EQ(read({"MUNGE", "-timing", "-source:/p"}), "3 ||| timing ignored: -source:/p");
    EXPECT_EQ(read({"INDEX", "-delete", "-nopack", "x"}), "4 ||| nopack delete ignored: x");
    EXPECT_EQ(read({"RPXALL", "-infile:a b", "-OUTDIR:o", "-LOG:l", "-folders"}),
              "8 |a b|o|l ignored: -folders");
    // A switch that needs a value but has none after the colon is ignored and leaves the field
    // empty.
    EXPECT_EQ(read({"RPXALL", "-INFILE:"}), "8 ||| ignored: -INFILE:");
    EXPECT_EQ(read({"cmvconv", "a.CMV", "b.CMV"}), "9 |a.CMV|| ignored: b.CMV");
    EXPECT_EQ(read({"CMVCONV", "-x"}), "9 ||| ignored: -x");
    // No command and an unknown one both give mode 0. The two results are simply joined, and the
    // unknown word "sort" is not itself among the ignored ones.
    EXPECT_EQ(read({}) + read({"sort", "x"}), "0 |||0 ||| ignored: x");
}

struct Choices : BatchTest {};

TEST_F(Choices, TheSummaryOfARun) {
    // Options left out of the braces keep their defaults. The summary names the steps that are off
    // but the reports that are still on, so switching off the trigger report alone lists the other
    // three.
    const std::pair<RpxCdOptions, const char*> cases[] = {
        {{}, "All processing; All reports"},
        {RpxPreliminaryRun, "No processing; All reports"},
        {RpxProductionRun, "All processing; No reports"},
        {{.reject_bogus = true, .estimate = false, .trigger_report = false},
         "Processing without date estimation; Bogon, Standards, Location reports; Bogon rejection"},
        {{.reject_insane = true, .standardize = false, .collect = false, .bogon_report = false},
         "Processing without standardization, collection; Trigger word, Standards, Location reports; Sanity "
         "rejection"},
        {{.reject_bogus = true, .reject_insane = true},
         "All processing; All reports; Bogon and sanity rejection"}};
    for (const auto& [options, text] : cases) EXPECT_EQ(RpxCdOptions_Summary(options), text);
}

TEST_F(Choices, AStageWithoutItsFoldersDoesntStart) {
    std::filesystem::remove(root + "held");
    EXPECT_EQ(Load(), RpxRefused);
    EXPECT_HAS(op.read, "The folder \"held\" is missing: " + root + "held");
    std::filesystem::remove(root + "Version29");
    for (const RpxMode stage : {RpxMode::Munge, RpxMode::Index}) {
        // Without this, the message from the previous stage would satisfy the check for the next
        // one.
        op.read.clear();
        EXPECT_EQ(Stage(stage), RpxRefused);
        EXPECT_HAS(op.read, "The folder \"Version29\" is missing");
    }
}

TEST_F(Choices, WhatKeepsAStageFromItsWorkIsTold) {
    std::string folder = RpxDir_Dated(root + "Books/");
    // The dated folder's name ends in a slash. Without it the path can be given to a plain file,
    // which then stops the stage from making its folder.
    folder.pop_back();
    Put(folder, "in the way");
    EXPECT_EQ(Stage(RpxMode::Munge), RPX_DIR_CREATE);
    EXPECT_HAS(op.read, "The folder can't be made, or is somebody else's (" + folder);
}

// Both keep their settings in the same file.
TEST_F(Choices, NoStageRunsBesideTheMainProgram) {
    Put(post + "a.sub/a.ged", Gedcom("John /Smith/"));
    op.main_program_runs = [] { return true; };
    for (const RpxMode stage : {RpxMode::Load, RpxMode::In, RpxMode::Munge, RpxMode::Index}) {
        op.read.clear();
        EXPECT_EQ(Stage(stage, {.source = post, .folders = true}), RpxRefused);
        EXPECT_HAS(op.read, "Close it before you start this stage");
    }
    // He starts it while volumes are loaded.
    op.main_program_runs = [count = 0]() mutable { return ++count > 1; };
    op.read.clear();
    // The check said no at first and yes from the second call on, so the stage has already begun.
    // It therefore ends as killed, not refused, and must leave no files behind.
    EXPECT_EQ(Load(), RPX_KILLED);
    EXPECT_HAS(op.read, "Close it before you load submissions");
    EXPECT_EQ(Names(root + "loaded/00000000") + Names(root + "originals"), "");
}

// The clock is years ahead, and Enter is pressed.
TEST_F(Choices, NoStageTrustsADateLongAfterTheLastOne) {
    std::filesystem::create_directories(post);
    ASSERT_EQ(Load(), 0);
    // Ageing the files has the same effect as a clock that runs ahead. It must be repeated after
    // each run, because a run writes fresh files.
    const auto age = [&](int days) {
        for (const std::string& path : Rpx_FilesIn(root))
            std::filesystem::last_write_time(
                path, std::filesystem::file_time_type::clock::now() - std::chrono::days(days));
    };
    age(367);
    const std::string log = Get(root + "Load.log");
    for (const RpxMode stage : {RpxMode::Load, RpxMode::In, RpxMode::Munge, RpxMode::Index}) {
        op = {};
        op.answers = {AnswerNo};
        EXPECT_EQ(Stage(stage, {.source = post, .folders = true}), RpxRefused);
        // The number in brackets holds the message's flags. With the second button as the default,
        // Enter means No.
        EXPECT_HAS(op.seen, "set the clock first. [" +
                                std::to_string(MessageYesNo | MessageSecondIsDefault | MessageWarning));
    }
    // Equal only if CdWork is empty and the refused stages added nothing to the log.
    EXPECT_EQ(Names(root + "CdWork") + Get(root + "Load.log"), log);
    op.answers = {AnswerYes};
    EXPECT_EQ(Load(), 0);
    // At 365 days no question comes, while 367 days above did bring one.
    age(365);
    op.read.clear();
    EXPECT_EQ(Load(), 0);
    EXPECT_FALSE(Has(op.read, "today is"));
}

}  // namespace
