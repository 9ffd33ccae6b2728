// What the operator sees, and what each of his answers means to the stages.

#include "rpx/windows/operator_dialogs.h"

#include "../batch_test.h"
#include "driver/drive.h"
#include "texts/batch.h"

namespace {

// The real windows stand behind the same interface that the stages use, and a script of steps
// plays the operator. Most tests pass the steps together with the call that opens a dialog, and
// compare what the call gives back.
struct Windows : BatchTest {
    // For windows that are open already: the steps are played and finished without a call that
    // waits for an answer.
    static void Played(std::string_view steps) {
        Drive_Play(steps);
        Drive_Finish();
    }

    const std::unique_ptr<RpxOperator> windows = RpxOperator_WithWindows();
};

TEST_F(Windows, ADiskIsInsertedOrMarkedAsBad) {
    // The first pair sets the type for the braced ones after it. Enter alone means that a disk is
    // in, and Esc means the same as Exit.
    for (const auto& [steps, answer] :
         {std::pair("looks batch_dialog_disk\nkey Enter", RpxDiskAnswer::Inserted),
          {"click #102", RpxDiskAnswer::MarkedBad},
          {"click Exit", RpxDiskAnswer::Exit},
          {"key Esc", RpxDiskAnswer::Exit}})
        EXPECT_EQ(Drive_Played(steps, [&] { return windows->AskForDisk(); }), answer) << steps;
}

// Overwrite brings a second question. Cancel there ends in Exit and doesn't lead back to the first
// choice. Where overwriting isn't allowed, the button is grey.
TEST_F(Windows, TheDaysRowsAreOverwrittenOnlyWhenHeSaysItTwice) {
    const auto ask = [&](std::string_view steps, bool may_overwrite) {
        return Drive_Played(steps, [&] { return windows->AskDailyFile("rows.txt", may_overwrite); });
    };
    EXPECT_EQ(ask("looks batch_dialog_rows\nkey Enter", true), RpxDailyAnswer::Append);
    EXPECT_EQ(ask("click Overwrite\nanswer OK", true), RpxDailyAnswer::Overwrite);
    EXPECT_EQ(ask("click Overwrite\nanswer Cancel", true), RpxDailyAnswer::Exit);
    EXPECT_EQ(ask("grey Overwrite\nclick Exit", false), RpxDailyAnswer::Exit);
}

TEST_F(Windows, TheNumberOfACd) {
    const auto ask = [&](std::string_view steps) {
        return Drive_Played(steps, [&] { return windows->AskCdNumber(9776); });
    };
    // 0 lies just below the range and is refused with a message, after which the dialog is still
    // open and takes 9999, the highest number.
    EXPECT_EQ(ask("looks batch_dialog_number\ntype 0\nkey Enter\nexpect from 1 to 9999\nanswer OK\n"
                  "type 9999\nkey Enter"),
              9999);
    // Esc drops what was typed: the 7 is not given back.
    EXPECT_EQ(ask("type 7\nkey Esc"), std::nullopt);
}

TEST_F(Windows, TheMailingOfAStack) {
    // The pair is spelled out, because a number, RpxUnsolicited and nullopt would not lead to one
    // type by themselves. Unsolicited empties the number's field, a number typed there afterwards
    // wins over it, and 1.5 is refused because the number must be whole.
    for (const auto& [steps, mailing] :
         {std::pair<const char*, std::optional<std::int32_t>>("type 12\nkey Enter", 12),
          {"type 12\nclick Unsolicited\nexpect #205 = \"\"\nkey Enter", RpxUnsolicited},
          {"click Unsolicited\nclick #205\ntype 13\nkey Enter", 13},
          {"type 1.5\nkey Enter\nexpect number of the mailing\nanswer OK\nkey Esc", std::nullopt}})
        EXPECT_EQ(Drive_Played(steps, [&] { return windows->AskMailing(0); }), mailing) << steps;
}

TEST_F(Windows, TheStepsOfARun) {
    // The choices are compared through their summary, which names steps, reports and rejections
    // together. In the fourth row two steps are switched off and the reports that belong to them
    // go too, so only Trigger word and Location are left of the four.
    for (const auto& [steps, summary] :
         {std::pair("key Enter", "All processing; All reports"),
          {"click Preliminary Run Defaults\nkey Enter", "No processing; All reports"},
          {"click Production Run Defaults\nclick Bogon Rejection\nkey Enter",
           "All processing; No reports; Bogon rejection"},
          // A report needs its step.
          {"click Data Standardization\ngrey Data Standards Changes\nclick Bogon Detection\nkey Enter",
           "Processing without standardization; Trigger word, Location reports"},
          {"click #204\ngrey Approximate Locations\nclick Bogon Trigger Words\nclick Sanity "
           "Rejection\nkey Enter",
           "Processing without collection; Bogon, Standards reports; Sanity rejection"}}) {
        // Fresh options for each row, so that no choice is carried into the next.
        RpxCdOptions options;
        EXPECT_TRUE(Drive_Played(steps, [&] { return windows->AskOptions(options); }));
        EXPECT_EQ(RpxCdOptions_Summary(options), summary);
    }
    RpxCdOptions options;
    EXPECT_FALSE(Drive_Played("key Esc", [&] { return windows->AskOptions(options); }));
}

TEST_F(Windows, ABadDiskOfAKnownCustomer) {
    const RpxCustomerMap customers(root + "customer.map");
    // The number 1000000 is already that of BER62701 in the customer map, which brings up the
    // question below.
    RpxEntry entry{{.mailing = RpxUnsolicited,
                    .sequence = 7,
                    .last = "Berg",
                    .country = "Norway",
                    .status = RpxBadDisk | RpxContributorForbids,
                    .customer_number = 1000000},
                   "",
                   std::nullopt,
                   customers};
    EXPECT_TRUE(
        Drive_Played("looks batch_dialog_bad_disk\nclick #103\nclick Skip Verification\nkey Enter\n"
                     "expect belongs to \"BER62701\"\nanswer Yes",
                     [&] { return windows->EditSubmission(entry); }));
    // The bad disk stays, and the contributor's refusal is gone from the letters.
    EXPECT_EQ(RpxStatus_ToLetters(entry.record.status), "B");
    // With No he is still in the dialog and sees the same name. Only Esc and Yes leave it, and the
    // call then gives false, which tells IN to stop.
    EXPECT_FALSE(Drive_Played("click Exit Program\nanswer No\nexpect Berg\nkey Esc\nanswer Yes",
                              [&] { return windows->EditSubmission(entry); }));
    EXPECT_EQ(entry.record.mailing, RpxUnsolicited);
    EXPECT_EQ(entry.record.customer_number, 0) << "the number is another's";
}

TEST_F(Windows, AnAddressThatIsRefusedIsCorrectedInItsField) {
    const RpxCustomerMap customers(root + "customer.map");
    // The file says more than the text in the entry, so Reload has something to show.
    Put(home + "a.inf", "Dear sirs");
    RpxEntry entry{{.mailing = 12,
                    .sequence = 7,
                    .last = "Berg",
                    .first = "Anna",
                    .address1 = "1 Elm St",
                    .city = "Town",
                    .state = "il",
                    .zip = "6270"},
                   home + "a.inf",
                   "Dear",
                   customers};
    // The state is put in capitals, but four digits are no whole zip. The steps click no field
    // before they type 62701, so this works only if the refused field has the focus and its old
    // digits are selected.
    EXPECT_TRUE(
        Drive_Played("click Reload\nexpect Dear sirs\nclick Done - Go To Next Submission\nanswer Yes\n"
                     "expect #133 = IL\ntype 62701\nkey Enter",
                     [&] { return windows->EditSubmission(entry); }));
    // State, zip and info in one text: the corrected address and the reloaded letter must all have
    // reached the entry.
    EXPECT_EQ(entry.record.state + entry.record.zip + entry.info.value_or(""), "IL62701Dear sirs");
    EXPECT_TRUE(entry.record.entered);

    // No field takes more than its place in the rows has room for.
    const std::string digits(20, '1'), comment(70, 'c');
    // Of 20 digits 16 are kept, and of 70 letters 60. The substr calls cut off just the surplus, 4
    // and 10.
    EXPECT_TRUE(Drive_Played("click #101\ntype " + digits + "\nexpect #101 = " + digits.substr(4) +
                                 "\nclick #145\ntype " + comment +
                                 "\nclick #148\ntype last\nclick #149\nkey Enter",
                             [&] { return windows->EditSubmission(entry); }));
    // Comments stay in their own places: the fourth doesn't move up, although the two before it
    // are empty.
    EXPECT_EQ(entry.record.comments, (std::array<std::string, 4>{comment.substr(10), "", "", "last"}));
}

TEST_F(Windows, EachRejectedVolumeSaysWhatToDo) {
    std::vector<RpxReject> rejects;
    for (const int code : {RPX_DISK_BAD, RPX_FILE_ZIPPED, RPX_PROCESSED_ALREADY})
        rejects.push_back({"volume" + std::to_string(code), code});
    // ShowRejects gives nothing back, so the steps are set up before it and finished after it. Its
    // dialog is closed by the Enter among them, which must be waiting when it opens.
    Drive_Play("looks batch_dialog_reject_places\nkey Enter");
    windows->ShowRejects(rejects, false);
    Drive_Finish();
}

TEST_F(Windows, FilesAreChosenAndRead) {
    Put(home + "trees.lst", "first line\nsecond line\n");
    const auto choose = [&](const std::string& steps) {
        return Drive_Played(steps, [&] { return windows->ChooseFile(9778, 9782); });
    };
    EXPECT_EQ(choose("expect \"The list of trees to process\"\nfile " + home + "trees.lst"),
              home + "trees.lst");
    EXPECT_EQ(choose("key Esc"), std::nullopt);
    // True means that the file could be shown. For one that is gone the answer is false at once,
    // so no steps are needed for it.
    EXPECT_TRUE(Drive_Played("expect \"second line\"\nkey Esc",
                             [&] { return windows->ShowFile(home + "trees.lst"); }));
    EXPECT_FALSE(windows->ShowFile(home + "gone"));
    EXPECT_EQ(
        Drive_Played("expect Attention\nanswer No",
                     [&] { return windows->Ask("Really?", MessageYesNo | MessageQuestion, "Attention"); }),
        AnswerNo);
}

TEST_F(Windows, LoadAtWork) {
    windows->OpenStatus(RpxStatusWindow::Load);
    // A volume at work has no end time yet. Its line is sent again with the time and the result
    // when it is done, now with false; the second volume is left at work for the picture.
    windows->ShowVolumeLine(
        Rpx_Text(RpxName::LoadLogLine, 1, "00000001", "00000002", "14:03:07", "", "Reading"), true);
    windows->ShowVolumeLine(
        Rpx_Text(RpxName::LoadLogLine, 1, "00000001", "00000002", "14:03:07", "14:03:09", "OK"), false);
    windows->ShowVolumeLine(
        Rpx_Text(RpxName::LoadLogLine, 2, "00000003", "00000004", "14:04:07", "", "Reading"), true);
    windows->ShowStatus(103, {"smith.ged"});
    // Stopping needs a Yes. After No the window goes on and WantsStop stays false; the button is
    // then pressed again under its number.
    Played("looks batch_window_load\nclick \"Kill Processing\"\nanswer No");
    EXPECT_FALSE(windows->WantsStop());
    Played("click #2\nanswer Yes");
    EXPECT_TRUE(windows->WantsStop());
    windows->CloseStatus();
}

TEST_F(Windows, MungeAtWork) {
    windows->OpenStatus(RpxStatusWindow::Munge);
    // Each field shows its own number, so the picture tells which field stands where.
    for (int field = 100; field <= 118; ++field)
        windows->ShowStatus(field, {std::to_string(field), "more of " + std::to_string(field)});
    // These two come after the loop, which would otherwise write over the emptied field 111.
    windows->DisableStatus(109);
    windows->ShowStatus(111, {});
    Played("looks batch_window_munge");
    Played("click Cancel\nanswer Yes");
    EXPECT_TRUE(windows->WantsStop());
    // The Enter must be waiting before AwaitStatusRead is called, as that returns only when the
    // operator has read the window.
    Drive_Play("looks batch_window_munge_done\nkey Enter");
    windows->AwaitStatusRead();
    Drive_Finish();
    windows->CloseStatus();
}

}  // namespace
