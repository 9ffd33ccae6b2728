/*
 * Runs the stage In on submissions that a real Load has just left waiting, and looks at what it
 * writes: the day's rows, the loaded streams, the ids on the folders and the log. The scripted
 * operator `op` stands in for the dialogs and collects what was said. Refused or broken runs are
 * checked for what they leave untouched, since a later run has to find the same submissions
 * waiting. The last tests call the check of a single entry directly, without running a stage.
 */
#include "../kept_run.h"
#include "rpx/submission/submit_stream.h"

namespace {

// Each test starts with submissions 1 and 2 waiting, both from one folder that also holds a
// letter. Load has renamed that folder from a.sub to its id, 00000102.L3$.
struct Entering : KeptRun {
    Entering() {
        Put(post + "a.sub/1.ged", Gedcom("A /One/"));
        Put(post + "a.sub/2.ged", Gedcom("A /Two/"));
        Put(post + "a.sub/submitter.inf", "Dear sirs");
        // A constructor can't use ASSERT, which returns from the function, so a failed Load is
        // reported but the test still goes on.
        EXPECT_EQ(Load(), 0);
    }
    std::string Rows() const { return Get(RpxFolders().DailyRows()); }
};

TEST_F(Entering, EachSubmissionGetsARowAndItsStream) {
    // Called once for each submission in place of the dialog; true accepts the entry. The first
    // call sees the text of submitter.inf, and what it leaves in `info` and in the name is offered
    // again for the second file.
    op.edit = [](RpxEntry& entry) {
        EXPECT_EQ(entry.info, entry.record.sequence == 1 ? "Dear sirs" : "noted");
        entry.info = "noted";
        // Quotes and a comma in a name would shift the columns if they weren't escaped. In the row
        // each quote is doubled, so the name stays one field.
        if (entry.record.sequence == 1) entry.record.last = "O\"Hara\",\"x";
        return true;
    };
    ASSERT_EQ(Enter(), 0) << op.read;
    const std::string rows = Rows();
    EXPECT_TRUE(rows.starts_with("\"00000001\",\"\",\"0000000012\",")) << rows;
    EXPECT_HAS(rows, ",\"O\"\"Hara\"\",\"\"x\",");
    EXPECT_EQ(std::ranges::count(rows, ','), 2 * 51);  // one of them is in the name
    const RpxSubmitData second = RpxSubmit_ReadFile(root + "loaded/00000000/00000002.vkw");
    EXPECT_TRUE(second.entered);
    EXPECT_EQ(second.last, "O\"Hara\",\"x") << "from the volume's first file";
    EXPECT_EQ(Rpx_ListFolders(post), std::vector<std::string>{"00000102.I3$"});
    EXPECT_HAS(op.read, "No submissions are waiting");
    EXPECT_FALSE(File_Exists(root + "in.busy"));
}

TEST_F(Entering, NothingIsGivenUpBeforeTheRowsAreWritten) {
    // Accepts the first submission and refuses the second, which ends the stage. The first must
    // not count as entered either.
    op.edit = [](RpxEntry& entry) { return entry.record.sequence == 1; };
    EXPECT_EQ(Enter(), RPX_KILLED);
    op.edit = {};
    // A folder with the name of the rows file makes writing fail after the entries themselves were
    // accepted.
    std::filesystem::create_directory(RpxFolders().DailyRows());
    EXPECT_EQ(Enter(), RPX_DB_WRITE);
    EXPECT_HAS(Get(root + "In.log"), ": Is a directory (21)\r\n") << "what the system said";
    // After both failures the two submissions still wait and the folder keeps its L, so the entry
    // can be repeated in full.
    EXPECT_EQ(Names(root + "incoming"), "00000001.dat 00000002.dat");
    EXPECT_EQ(Rpx_ListFolders(post), std::vector<std::string>{"00000102.L3$"});
    ExpectSeen("rows_refused", root);
}

TEST_F(Entering, AMissingFileEndsTheStageBeforeAnyDialog) {
    // Fails the test if a dialog opens at all. The files taken away belong to submission 2, so the
    // stage has to check every submission before it shows the first.
    op.edit = [](RpxEntry&) { return ADD_FAILURE(), true; };
    // The files aren't put back between rounds, so the order matters. In the last round all three
    // are missing and the .dat is reported; in the second, the stream is reported before the
    // original.
    for (const auto& [file, code] : {std::pair("originals/00000000/00000002.ged", RPX_ORIG_MISSING),
                                     {"loaded/00000000/00000002.vkw", RPX_OUT_MISSING},
                                     {"incoming/00000002.dat", RPX_DAT_MISSING}}) {
        File_Delete(root + file);
        EXPECT_EQ(Enter(), code);
        Tell(std::string("Without ") + file);
    }
    ExpectSeen("missing_files", root);
}

TEST_F(Entering, NotBesideTheDailyRunNorUnaskedBesideAnother) {
    const std::string map = Get(root + "customer.map");
    // The link takes the name in.busy, so the stage can't create its own mark there and refuses to
    // run.
    std::filesystem::create_symlink(home + "elsewhere", root + "in.busy");
    EXPECT_EQ(Enter(), RpxRefused) << "nothing can be made there";
    File_Delete(root + "in.busy");
    Put(root + "daily.busy", "");
    EXPECT_EQ(Enter(), RpxRefused);
    EXPECT_HAS(op.read, "RPXDaily is processing");
    File_Delete(root + "daily.busy");
    Put(root + "in.busy", "");
    // A mark left by another run is a question, not a refusal as with daily.busy. Cancel leaves
    // the mark alone; OK goes on, and the stage removes it at the end.
    op.answers = {AnswerCancel};
    EXPECT_EQ(Enter(), RpxRefused);
    EXPECT_TRUE(File_Exists(root + "in.busy")) << "it is the other's";
    EXPECT_EQ(Names(root + "incoming"), "00000001.dat 00000002.dat");
    op.answers = {AnswerOk};
    EXPECT_EQ(Enter(), 0);
    EXPECT_FALSE(File_Exists(root + "in.busy"));
    Put(root + "customer.map", "");
    EXPECT_EQ(Enter(), RpxRefused);
    EXPECT_HAS(op.read, "scripts/batch-setup makes one");
    // Each round changes a few bytes in a copy of the good map, so one fault is tested at a time.
    // The length stays the same, so the contents alone must give the damage away.
    for (const auto& [at, bytes] : {std::pair<std::size_t, std::string>(0, "x"),  // the mark
                                    {6, "x"},                                     // the version
                                    {8, std::string(4, '\0')},                    // no mailing
                                    {8, std::string(4, '\xFF')},
                                    {12, std::string(4, '\0')}}) {  // no first number
        Put(root + "customer.map", std::string(map).replace(at, bytes.size(), bytes));
        EXPECT_EQ(Enter(), RPX_FILE_BAD) << at;
    }
    for (const std::string& told : {op.read, Get(root + "In.log")})
        EXPECT_HAS(told, "damaged or of an unknown kind (" + root + "customer.map)");
    ExpectSeen("entry_refused", root);
}

TEST_F(Entering, TheDaysRowsAreContinuedOrBegunAnew) {
    const std::string rows = RpxFolders().DailyRows();
    Put(rows, "before\r\n");
    // Exit counts as a normal end. The rows stay as they were and both submissions remain for the
    // next call.
    op.daily = {RpxDailyAnswer::Exit};
    EXPECT_EQ(Enter(), 0);
    EXPECT_EQ(Rows(), "before\r\n");
    // Takes the name ending in -01.old, so the rows that are overwritten have to be kept as
    // -02.old and no older copy is lost.
    Put(RpxFolders().DailyRows(1), "older");
    Set("AllowOverwrite", 1);
    op.daily = {RpxDailyAnswer::Overwrite};
    EXPECT_EQ(Enter(), 0);
    EXPECT_HAS(op.seen, "append to " + Rpx_FileName(rows) + ", or overwrite it?");
    EXPECT_TRUE(Rows().starts_with("\"00000001\","));
    EXPECT_EQ(Get(rows.substr(0, rows.size() - 4) + "-02.old"), "before\r\n");
    EXPECT_EQ(Get(rows.substr(0, rows.size() - 4) + "-01.old"), "older");
}

TEST_F(Entering, EveryFileCanCountAsItsVolumesFirst) {
    Set("AllPrimary", 1);
    // Without the setting, the second file would be offered the first one's name. Here the name is
    // empty both times, although "Berg" was typed for the first.
    op.edit = [](RpxEntry& entry) {
        EXPECT_EQ(entry.record.last, "");
        return entry.record.last = "Berg", true;
    };
    ASSERT_EQ(Enter(), 0);
    EXPECT_EQ(RpxSubmit_ReadFile(root + "loaded/00000000/00000002.vkw").primary, std::nullopt);
    EXPECT_HAS(Rows(), "\"2.ged\",\"yes\"");
}

TEST_F(Entering, InspectionEndsAfterTheLastFolder) {
    // No disk answers are scripted: with folders the stage finds its own way and ends by itself.
    EXPECT_EQ(Stage(RpxMode::In, {.source = post, .folders = true, .inspect = true}), 0);
    EXPECT_HAS(op.read, "It holds submissions 00000001 to 00000002.");
}

// Checks one record against what was typed, reading the map afresh each time. The check changes
// `record`, so a test that needs a clean one copies `good` again. `good` must stay declared first,
// since `record` is initialized from it.
struct EntryChecks : BatchTest {
    RpxEntryField Check(const RpxEntryNumbers& typed = {"12", ""}) {
        return RpxEntry_Check(op, record, typed, RpxCustomerMap(root + "customer.map"));
    }
    const RpxSubmitData good{.last = "Berg",
                             .first = "Anna",
                             .address1 = "1 Elm St",
                             .city = "Springfield",
                             .state = "il",
                             .zip = "62701-1234",
                             .country = "u.s.",
                             .phone = "(217)555 0100 ext. 3"};
    RpxSubmitData record = good;
};

TEST_F(EntryChecks, TidyAnAddressAndKnowTheCustomer) {
    EXPECT_EQ(Check({"12", "1000000"}), RpxEntryAccepted);
    EXPECT_TRUE(record.entered);
    // The code is made of three letters of the name and the first five digits of the zip: Berg and
    // 62701-1234 give BER62701. The phone's extension is dropped. Nothing was asked, so the last
    // part is empty.
    EXPECT_EQ(Rpx_Join({record.state, record.country, record.phone, record.customer_code, op.read}, "|"),
              "IL|USA|(217) 555-0100|BER62701|");
    // No sends the operator back to the customer number, which the map of mailing 12 doesn't hold.
    // Yes accepts the second entry, but the number isn't kept, as it belongs to another name.
    op.answers = {AnswerNo, AnswerYes};
    EXPECT_EQ(Check({"12", "1000001"}), RpxEntryCustomer);
    record.last = "Lind";
    EXPECT_EQ(Check({"13", "1000000"}), RpxEntryAccepted);
    EXPECT_EQ(record.customer_number, 0);
    for (const char* said : {"not in the map of mailing 12", "older than this mailing",
                             "belongs to \"BER62701\", but name and address give \"LIN62701\""})
        EXPECT_HAS(op.read, said);
}

TEST_F(EntryChecks, AskAboutWhatIsWrong) {
    const struct {
        std::string RpxSubmitData::*field;
        std::string text;
        RpxEntryField refused;
    } cases[] = {{&RpxSubmitData::address1, "", RpxEntryStreet},
                 {&RpxSubmitData::state, "Ill", RpxEntryState},
                 {&RpxSubmitData::zip, "627011", RpxEntryZip},
                 {&RpxSubmitData::zip, "6270", RpxEntryZip},
                 {&RpxSubmitData::phone, "217 555-010", RpxEntryPhone}};
    for (const auto& c : cases) {
        record = good;
        record.*c.field = c.text;
        // Yes goes back to the faulty field and leaves the status at 0. No, at the second check,
        // accepts the same text and marks the address as incomplete.
        op.answers = {AnswerYes, AnswerNo};
        EXPECT_EQ(Check(), c.refused) << c.text;
        EXPECT_EQ(record.status, 0u);
        EXPECT_EQ(Check(), RpxEntryAccepted);
        EXPECT_EQ(record.status, RpxIncompleteAddress);
    }
    record = good;
    // The mailing has to be a whole number above zero; without one the entry isn't accepted.
    for (const char* mailing : {"0", "-3", "1.5", "x", ""}) EXPECT_EQ(Check({mailing, ""}), RpxEntryMailing);
    // With the checks off, an empty address and the mailing "x" both pass, and the record isn't
    // marked as incomplete.
    record = {.checks_off = true};
    EXPECT_EQ(Check({"x", ""}), RpxEntryAccepted);
    EXPECT_EQ(record.status, 0u);
}

}  // namespace
