/*
 * Works the preference dialogs as a user would and checks what they leave in the family file, the
 * cache and the undo list. Steps are queued before a dialog opens, since opening it returns only
 * when it has closed, and Drive_Finish ends each round. The user's address is mostly edited by a
 * direct call, because its result tells whether something was stored. Messages shown on the way
 * gather in boxes, so their number tells how often an entry was refused. Within a test the rounds
 * share one file, and later ones often build on what earlier ones stored.
 */
#include "shell/preferences/preferences.h"

#include <set>

#include "driver/drive.h"
#include "model/fields/field_text.h"
#include "model/user_info.h"
#include "platform/base/dates/date.h"
#include "shell/preferences/user_info_dialog.h"
#include "shell/shell_test.h"
#include "storage/file/preferences.h"
#include "storage/pages/page_cache.h"
#include "viewkit/controls/small_controls.h"
#include "viewkit/frame/key_state.h"

namespace {

class PreferencesTest : public ShellTest {
  protected:
    PreferencesTest() {
        ViewControls_Register();
        Open(MakeFile());
    }
    FamilyFile& file() { return *main.app.file; }
    void Play(int command, const std::string& steps) {
        Drive_Play(steps);
        Main_SendCommand(main, command);
        Drive_Finish();
    }
    // Selects the old text before typing, so that it's replaced. Each line ends with a break, so
    // that further steps can be put right behind it.
    static std::string Enter(int control, const std::string& text) {
        return "click #" + std::to_string(control) + "\nkey Ctrl+A\ntype " + text + "\n";
    }
};

TEST_F(PreferencesTest, StartupLeavesTheCacheAloneUnlessItIsChanged) {
    // 4096 pages show up as 16384 KB in the dialog, so a page has 4 KB.
    Cache_SetPageLimit(4096);
    Play(CommandStartupPrefs, "expect #6902 = 16384\nclick Overtype\nclick #6904\nclick OK");
    EXPECT_EQ(Cache_GetSizeKB(), 16384u);
    EXPECT_FALSE(Key_IsInsertMode());
    EXPECT_TRUE(main.may_replace_files);
    std::string steps = "click Insert\nclick #6904\n";
    // The first four sizes are refused and the dialog stays open for the next. 255 and 16385 lie
    // just outside the limits; 256 is the smallest allowed and closes it. That makes four
    // messages.
    for (const char* size : {"255", "16385", "163840", "x", "256"}) steps += Enter(6902, size) + "click OK\n";
    Play(CommandStartupPrefs, steps);
    EXPECT_EQ(boxes, std::vector<std::string>(4, "Please type a cache size from 256 to 16384 KB."));
    EXPECT_EQ(Cache_GetSizeKB(), 256u);
    // The cache doesn't belong to the file, so its size is put back for later tests.
    Play(CommandStartupPrefs, Enter(6902, "16384") + "click OK");
}

TEST_F(PreferencesTest, StandardWordsLeaveNoTextInTheFile) {
    // Joins the slots from 14 on into one string. Words that are the standard ones must leave
    // their slots empty, so the string shows just what the user has typed himself.
    const auto slots = [&] {
        std::u16string all;
        for (int slot = 14; slot < PrefLabelCount; ++slot) all += DBPrefsGetLabelSlot(file(), slot);
        return ToUtf8(all);
    };
    Play(CommandLabelPrefs, Enter(6714, "Partner") + "click OK");
    Play(CommandDatePrefs, Enter(6719, "ca.") + "click OK");
    EXPECT_EQ(slots(), "Partnerca.");
    // This layout has its own words: the field is grey and Partner is gone from the dialog. Going
    // back with #6722 brings the standard word, not Partner.
    Play(CommandLabelPrefs, "click #6721\ngrey #6714\nexpect not Partner\nclick OK");
    EXPECT_TRUE(DBPrefsIsLdsLayout(&file()));
    Play(CommandLabelPrefs, "click #6722\nexpect #6714 = Husband\nclick OK");
    Play(CommandDatePrefs, "click Use defaults\nclick OK");
    EXPECT_FALSE(DBPrefsIsLdsLayout(&file()));
    EXPECT_EQ(slots(), "");
}

TEST_F(PreferencesTest, EachChoiceOfDatesHasItsBits) {
    // Starts with two bits that none of the choices below sets. They must be gone afterwards.
    DBPrefsSetDateFormat(file(), 0x06);
    Play(CommandDatePrefs,
         "click DMY\nchoose #6802 03\nchoose #6804 05\nchoose #6803 .\nchoose #6809 Bet.\nchoose #6810 to\n"
         "expect #6806 = 05.03.2000\nclick OK");
    // Together 0xA1F9, in which both bits of 0x06 are clear: the choices replace the old format
    // and aren't added to it.
    EXPECT_EQ(DBPrefsGetDateFormat(&file()), 0x8000 | 0x2000 | 0x100 | 0x80 | 0x48 | 0x30 | 1);
    const bool metric = DBPrefsIsMetric(&file());
    // Clicks whichever measure isn't set. The entry 4096 is refused with a message, the dialog
    // stays open, and Cancel must then drop the new measure too.
    Play(CommandDatePrefs, "expect #6806 = 05.03.2000\nclick " + std::string(metric ? "#6807\n" : "#6808\n") +
                               Enter(6805, "4096") + "click OK\nclick Cancel");
    EXPECT_EQ(boxes.size(), 1u);
    EXPECT_EQ(DBPrefsIsMetric(&file()), metric);
}

TEST_F(PreferencesTest, TheViewIsBuiltAnewWhenSomethingChanged) {
    // Each step has to differ from what the file holds, or OK would have nothing to change.
    const std::pair<int, std::string> changes[] = {
        {CommandFactsPagePrefs, "click #7311\n"}, {CommandLabelPrefs, Enter(6714, "Partner")},
        {CommandDatePrefs, "click DMY\n"},        {CommandTitlePrefs, Enter(7000, "Herr")},
        {CommandRefNumberPrefs, "click #1200\n"}, {CommandErrorCheckPrefs, "click #7100\n"},
        {CommandNameSearchPrefs, "click #7200\n"}};
    for (const auto& [command, change] : changes) {
        std::string built;
        for (const std::string& steps : {change + "click Cancel", change + "click OK"}) {
            TestPage::log.clear();
            Play(command, steps);
            Run();
            // Counts by the first half of each pair in the log, the message. "01" means no
            // rebuilding after Cancel and exactly one after OK.
            built += std::to_string(
                std::ranges::count(TestPage::log, VIEW_REBUILD, &std::pair<unsigned, WParam>::first));
        }
        EXPECT_EQ(built, "01") << command;
    }
}

TEST_F(PreferencesTest, ReferenceNumbersHaveAPrefixOrASuffixOrNone) {
    // The rows build on each other. The second gives people the prefix P and marriages the suffix
    // x: P7 and 7x. The third finds the suffix field grey, as the prefix was chosen, and switches
    // to it: 7q. The last only looks and presses OK, which must change nothing.
    const struct {
        std::string steps, people, marriages;
    } cases[] = {{"click #1200\nclick #1210\n", "7", "7"},
                 {"click #1202\n" + Enter(1204, "P") + "click #1213\n" + Enter(1215, "x"), "P7", "7x"},
                 {"grey #1205\nclick #1203\n" + Enter(1205, "q") + "click #1211\n", "7q", "7"},
                 {"grey #1204\n", "7q", "7"}};
    for (const auto& each : cases) {
        Play(CommandRefNumberPrefs, each.steps + "click OK");
        EXPECT_EQ(ToUtf8(Pref_FormatIndRefNum(file(), {}, 7)), each.people) << each.steps;
        EXPECT_EQ(ToUtf8(Pref_FormatMrgRefNum(file(), {}, 7)), each.marriages) << each.steps;
    }
}

TEST_F(PreferencesTest, EachPartOfTheUsersAddressHasItsOwnField) {
    const std::tuple<int, std::string, std::u16string UserInfo::*> fields[] = {
        {1012, "Ann", &UserInfo::first},
        {1022, "May", &UserInfo::middle},
        {1024, "Lee", &UserInfo::last},
        {1014, "Mill House", &UserInfo::address1},
        {1015, "1 Mill Lane", &UserInfo::address2},
        {1026, "Leeds", &UserInfo::city},
        {1028, "Yorkshire", &UserInfo::state},
        {1030, "LS1", &UserInfo::zip},
        {1032, "England", &UserInfo::country},
        {1018, "0113 1", &UserInfo::phone},
        {1034, "ann@lee.example", &UserInfo::email}};
    std::string typing, shown = "expect #1012 = Ann May Lee\n";
    for (const auto& [control, text, part] : fields) {
        // The quotes keep the blank at the end, which must be gone from what is stored.
        typing += Enter(control, "\"" + text + " \"");  // a blank too many
        // The three parts of the name aren't expected one by one: the form shown by the command
        // has them together in #1012.
        if (control != 1012 && control != 1022 && control != 1024)
            shown += "expect #" + std::to_string(control) + " = " + text + "\n";
    }
    Drive_Play(typing + "click OK");
    EXPECT_TRUE(UserInfo_Edit(main.app.main_window, main.app));
    Drive_Finish();
    for (const auto& [control, text, part] : fields) EXPECT_EQ(ToUtf8(UserInfo_Load(file()).*part), text);
    Play(CommandUserInfo, shown + "click OK");
    EXPECT_TRUE(boxes.empty());
}

// What is wrong in an address at home is told, and the focus is on it. Abroad there are other rules.
TEST_F(PreferencesTest, AnAddressIsLookedThrough) {
    const struct {
        int control;  // where the mistake is
        std::string wrong, right;
    } mistakes[] = {{1028, "Atlantis", "Ohio"},
                    {1030, "4410x", "44101"},
                    {1034, "ann at home", "ann@lee.example"},
                    {1018, "none", "216-555-0100"}};
    // The default country counts as home, so the rules for state, zip and phone apply.
    std::string steps = Enter(1012, "Ann") + Enter(1032, ToUtf8(UserInfo_DefaultCountry()));
    for (const auto& each : mistakes) steps += Enter(each.control, each.wrong);
    // No field is clicked here. Each OK must stop at the next mistake in the order of the table
    // and put the focus there, or the correction would land in the wrong field.
    for (const auto& each : mistakes)  // typed where the focus is
        steps += "click OK\nkey Ctrl+A\ntype " + each.right + "\n";
    Drive_Play(steps + "click OK");
    EXPECT_TRUE(UserInfo_Edit(main.app.main_window, main.app));
    Drive_Finish();
    EXPECT_EQ(boxes.size(), std::size(mistakes));
    EXPECT_EQ(std::set(boxes.begin(), boxes.end()).size(), boxes.size()) << "each has a message of its own";
    const UserInfo user = UserInfo_Load(file());
    // The state was typed as Ohio and is stored as OH.
    EXPECT_EQ(ToUtf8(user.state + u"|" + user.zip + u"|" + user.email + u"|" + user.phone),
              "OH|44101|ann@lee.example|216-555-0100");
    boxes.clear();
    Drive_Play(Enter(1032, "England") + Enter(1028, "Kent") + Enter(1030, "CT1") + Enter(1018, "x") +
               "click OK");
    EXPECT_TRUE(UserInfo_Edit(main.app.main_window, main.app));
    Drive_Finish();
    EXPECT_TRUE(boxes.empty());
}

// What a wrong date was corrected to is shown before it counts. Without a date it is today's.
TEST_F(PreferencesTest, TheFormOfTheUserIsDated) {
    // Gives the date as stored, or "not stored" if the form was cancelled. Ctrl+A selects the old
    // date, so the steps passed in replace or delete it.
    const auto edit = [&](const std::string& date, const std::string& steps) {
        Drive_Play("click #1020\nkey Ctrl+A\n" + date + "\nclick OK" + steps);
        const bool changed = UserInfo_Edit(main.app.main_window, main.app);
        Drive_Finish();
        return changed ? ToUtf8(UserInfo_Load(file()).date) : "not stored";
    };
    EXPECT_EQ(edit("type 5 May 2020", ""), "5 May 2020");
    // One Cancel is for the question about the date, the other for the form itself.
    EXPECT_EQ(edit("type 35 May 2020", "\nexpect \"Check the Date\"\nclick Cancel\nclick Cancel"),
              "not stored");
    // The corrected date returns to the form written as May 6, 2020, and a further OK is needed to
    // store it. A date that was right at once stays as typed, as the case above shows.
    EXPECT_EQ(edit("type 35 May 2020",
                   "\nkey Ctrl+A\ntype 6 May 2020\nclick OK\nexpect #1020 = May 6, 2020\nclick OK"),
              "May 6, 2020");
    const DateParse today = DateFromString(&file(), ToUtf16(edit("key Del", "")));
    EXPECT_EQ(DateGetYear(today.date), DateGetYear(DateSystem()));
}

TEST_F(PreferencesTest, TitlesComeBackAndAChildsAgeHasLimits) {
    const std::u16string standard = DBPrefsGetTitleText(&file(), 0);
    const int age = DBPrefsGetChildAge(&file());
    // 100 and 0 are refused with a message each, and 99 is taken. The title typed before them
    // survives the refusals.
    Play(CommandTitlePrefs, Enter(7000, "Herr") + Enter(7006, "100") + "click OK\n" + Enter(7006, "0") +
                                "click OK\n" + Enter(7006, "99") + "click OK");
    EXPECT_EQ(boxes.size(), 2u);
    EXPECT_EQ(DBPrefsGetTitleText(&file(), 0), u"Herr");
    EXPECT_EQ(DBPrefsGetTitleText(nullptr, 0), standard);
    EXPECT_EQ(DBPrefsGetChildAge(&file()), 99);
    // The standard titles fetched with #7007 count only after OK, so Cancel leaves Herr in the
    // file.
    Play(CommandTitlePrefs, "expect #7000 = Herr\nclick #7007\nclick Cancel");
    EXPECT_EQ(DBPrefsGetTitleText(&file(), 0), u"Herr");
    Play(CommandTitlePrefs, "click #7007\nexpect #7000 = " + ToUtf8(standard) + "\nclick OK");
    EXPECT_EQ(DBPrefsGetTitleText(&file(), 0), standard);
    EXPECT_EQ(DBPrefsGetChildAge(&file()), age);
    EXPECT_TRUE(Undo_GetMenuItem(&file()).enabled);
}

TEST_F(PreferencesTest, ASwitchIsNotUndoneWithTheLastStepAndLookingEndsNoUndo) {
    Undo_BeginAction(file(), 29);
    Rec_NewInd(file(), SexMale);
    // Two people, the one the file began with and the new one. Neither looking at the status nor
    // an OK without a change may cost the user his undo.
    Play(CommandFileStatus, "expect #1006 = 2\nclick OK");
    Play(CommandErrorCheckPrefs, "click OK");
    EXPECT_TRUE(Undo_GetMenuItem(&file()).enabled);
    const bool checked = DBPrefsChecksNames(&file());
    // Now a switch really changes, and the new person can no longer be taken back. A changed
    // title, in the test above, does leave something to undo.
    Play(CommandErrorCheckPrefs, "click #7100\nclick OK");
    EXPECT_NE(DBPrefsChecksNames(&file()), checked);
    EXPECT_FALSE(Undo_GetMenuItem(&file()).enabled);
}

TEST_F(PreferencesTest, TheUserOfAFileThatCannotBeChangedIsOnlyShown) {
    // The name is only in the record of person 1, who is named as the source. No address of the
    // user is stored, yet the form shows this name.
    std::u16string name = u"Ann May Lee";
    Rec_SetFieldText(file(), IndRef(1), IND_NAME, 0, name, nullptr);
    UserInfo_SetSource(file(), 1);
    // The path is noted before another file takes its place, and the file is made read-only while
    // that other one is open.
    const std::string path = main.path;
    Open(MakeFile());
    File_SetReadOnly(path, true);
    Open(path);
    boxes.clear();
    // Eve is typed and OK pressed, but nothing may be stored and no message may appear.
    Play(CommandUserInfo, "expect Ann May Lee\nclick Update\nclick #1012\ntype Eve\nclick OK");
    EXPECT_TRUE(UserInfo_IsEmpty(file()));
    EXPECT_EQ(UserInfo_GetSource(file()), 1u);
    EXPECT_TRUE(boxes.empty());
}

}  // namespace
