// Whoever contributes: his form, where the package goes, and which file is sent.

#include "driver/drive.h"
#include "online/contribution/contribution.h"
#include "online/online_test.h"
#include "platform/base/files/scoped_files.h"
#include "platform/base/settings/settings.h"
#include "search/tools/privatize.h"
#include "storage/backup/backup.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "texts/labels.h"
#include "viewkit/box_view.h"

namespace {

struct Contributing : OnlineTest {
    // `good` is a member and thus ready before this body runs. Each test starts with a complete
    // form in the file and changes just what it is about.
    Contributing() { UserInfo_Store(*file, good); }

    // The steps are set before the form opens, because ContribDlg_Run comes back only with its
    // result. That is empty after Cancel. With `online` false the form asks for a folder instead.
    std::optional<Contributor> Answer(const std::string& steps, bool online = true) {
        Drive_Play(steps);
        const std::optional<Contributor> answer = ContribDlg_Run(nullptr, *file, path, online);
        Drive_Finish();
        return answer;
    }

    const UserInfo good{.first = u"Ann",
                        .last = u"Lee",
                        .address1 = u"1 Elm Street",
                        .city = u"Salem",
                        .state = u"OR",
                        .zip = u"97301",
                        .country = UserInfo_DefaultCountry(),
                        .phone = u"503-555-0100",
                        .email = u"ann@example.info"};
};

TEST_F(Contributing, WhatIsWrongIsToldAndLeadsToItsField) {
    const struct {
        // A pointer to the member lets one loop spoil and mend a different field in each case.
        std::u16string UserInfo::*field;
        std::u16string typed;
        const char* told;
        std::u16string mended;
    } cases[] = {{&UserInfo::first, u"", "your first name and your surname", u"Bea"},
                 {&UserInfo::last, u" ", "your first name and your surname", u"Day"},
                 {&UserInfo::address1, u"", "complete your address", u"2 Elm Street"},
                 {&UserInfo::city, u"", "complete your address", u"Bend"},
                 {&UserInfo::state, u"", "complete your address", u"WA"},
                 {&UserInfo::state, u"Orogon", "state", u"WA"},
                 {&UserInfo::zip, u"", "complete your address", u"97302-1234"},
                 {&UserInfo::zip, u"9730", "ZIP code", u"97302"},
                 {&UserInfo::zip, u"97302+1234", "ZIP code", u"97302"},
                 {&UserInfo::zip, u"9730a", "ZIP code", u"97302"},
                 {&UserInfo::phone, u"503-555", "phone", u"503-555-0199"},
                 {&UserInfo::email, u"ann", "e-mail", u"ann@example.org"}};
    for (const auto& each : cases) {
        SCOPED_TRACE(ToUtf8(each.typed) + " " + each.told);
        UserInfo user = good;
        user.*each.field = each.typed;
        UserInfo_Store(*file, user);
        told.clear();
        // The first OK is refused, and the mended text goes to whatever field has the focus then,
        // replacing what is there. If the form led to another field, or "9730" were not replaced
        // by "97302", the comparison of the whole user below would fail.
        const auto answer = Answer("click OK\ntype " + ToUtf8(each.mended) + "\nclick OK");
        ASSERT_EQ(told.size(), 1u);
        EXPECT_NE(told[0].find(each.told), std::string::npos) << told[0];
        user.*each.field = each.mended;
        // The form sets the date itself, so it is taken over from the answer; all else has to
        // match what was stored and mended.
        user.date = answer.value().user.date;
        EXPECT_EQ(answer->user, user);
        EXPECT_EQ(UserInfo_Load(*file), user) << "the form is remembered";
    }
}

TEST_F(Contributing, AnAddressAbroadNeedsNeitherStateNorZip) {
    UserInfo user = good;
    user.country = u"Norway";
    user.state = user.zip = u"";
    // So short a number passes here, while "503-555" is refused for the default country.
    user.phone = u"12";
    UserInfo_Store(*file, user);
    EXPECT_TRUE(Answer("click OK"));
    EXPECT_TRUE(told.empty());
    // What was typed before Cancel is not stored.
    EXPECT_FALSE(Answer("click #1012\nkey Ctrl+A\ntype Bea\nclick Cancel"));
    EXPECT_EQ(UserInfo_Load(*file).first, u"Ann");
}

// The form finds removable drives through the system's own files. The test writes such files into
// a temporary folder and lets the program read them there, first without a stick, then with one,
// then with two.
TEST_F(Contributing, ThePackageGoesToTheChosenPlace) {
    const std::string system = File_TempFile("system") + "/", sticks[] = {system + "one/", system + "two/"};
    const auto put = [](const std::string& name, const std::string& text) {
        std::filesystem::create_directories(std::filesystem::path(name).parent_path());
        // The stream is a temporary, so the file is closed and complete when the statement ends.
        std::ofstream(name) << text;
    };
    const std::string own_folder = File_Split(path).folder;
    // In the format of Linux's mountinfo: the root on device 8:1, for which no "removable" file is
    // written, so it isn't offered.
    std::string mounts = "21 1 8:1 / / rw - ext4 /dev/sda1 rw\n";
    const auto expect = [&](const char* steps, const std::string& folder) {
        told.clear();
        const auto answer = Answer(steps, false);
        EXPECT_EQ(answer.value().folder, folder) << steps;
        EXPECT_EQ(answer->on_removable, folder != own_folder);
        // The bool is compared as a number: one message if the package stays in the folder of the
        // family file, none if it goes to a stick.
        EXPECT_EQ(told.size(), folder == own_folder) << "that nothing is sent";
    };
    put(system + "proc/self/mountinfo", mounts);
    Drive_SetSystemFolder(system);
    expect("grey #201\ngrey #202\nexpect \"/files/)\"\nclick OK", own_folder);
    for (int n = 0; n < 2; ++n) {
        // Gives 8:17 and 8:33, the Linux numbers of sdb1 and sdc1, which fit the device names in
        // the mount lines below.
        const std::string device = "8:" + std::to_string(17 + 16 * n);
        put(system + "sys/dev/block/" + device + "/removable", "1\n");
        put(sticks[n] + "a", "");
        // The lines add up, so in the second round both sticks are mounted, and the first is still
        // the one that is preset.
        mounts += "4" + std::to_string(n) + " 21 " + device + " / " + system + (n ? "two" : "one") +
                  " rw - vfat /dev/sd" + "bc"[n] + "1 rw\n";
        put(system + "proc/self/mountinfo", mounts);
        Drive_SetSystemFolder(system);
        expect("click OK", sticks[0]);
        // With one stick the second choice is still grey, and the user's own folder can be chosen
        // in spite of the stick.
        if (n == 0) expect("grey #202\nclick #203\nclick OK", own_folder);
    }
    expect("click #202\nclick OK", sticks[1]);
    // The program has to read the real system again before the temporary folder is removed.
    Drive_SetSystemFolder("/");
    std::filesystem::remove_all(system);
}

// Else the archive would get a tree without the living, and the user's file would get a second contributor.
TEST_F(Contributing, FromAPrivateCopyTheOriginalIsSent) {
    Person(u"Al Day", SexMale, u"1930", u"1999");
    // Without a date of death Bo counts as living, so his birth date tells the original from the
    // private copy.
    Person(u"Bo Day", SexMale, u"3 May 1985");
    const ScopedTempFile copy(File_TempFile("copy.vkw")), sent(File_TempFile("sent.vkw"));
    MainWindow main;
    main.owner.file = Db_Create(copy.path());
    Privatize_Copy(*file, *main.owner.file);
    DBPrefsSetPrivatized(*main.owner.file, true);
    // Contrib_Submit gets the original by its path, so the test doesn't keep it open meanwhile.
    Db_Close(file);

    const auto submit = [&](const std::string& original, const char* steps) {
        Drive_Play(steps);
        const bool is_sent = Contrib_Submit(main.owner, original, ContribWay::Online);
        Drive_Finish();
        return is_sent;
    };
    EXPECT_FALSE(submit(path + "-gone", ""));
    ASSERT_EQ(told.size(), 2u);
    EXPECT_NE(told[0].find("not the private copy"), std::string::npos);
    EXPECT_NE(told[1].find("can't be found"), std::string::npos);
    EXPECT_FALSE(submit(path, "answer No")) << "the terms";
    EXPECT_TRUE(submit(path, "answer Yes\nexpect \"Living people are not hidden\"\nclick OK"));

    // The server has received a backup, which must be restored before it can be opened as a family
    // file.
    ASSERT_TRUE(Backup_Restore(sent.path(), server.Path("1/uploaded_file")));
    std::unique_ptr<FamilyFile> received = Db_Open(sent.path());
    EXPECT_EQ(Rec_GetFieldText(*received, IndRef(2), IND_DATE_0), u"May 3, 1985");
    Db_Close(received);
    Db_Close(main.owner.file);
    // The fixture expects an open file again, as it was before the test.
    file = Db_Open(path);
}

TEST_F(Contributing, IsOfferedAfterPublishingAndDoneOnlyWithAYes) {
    MainWindow main;
    main.owner.file = std::move(file);
    int answer = IDNO;
    // The answer is held by reference: the same box says No to the first offer and Yes to the
    // second.
    MsgBox_SetAnswer(
        [&](const std::u16string& text, unsigned) { return told.push_back(ToUtf8(text)), answer; });
    Contrib_Offer(main.owner, path);
    ASSERT_EQ(told.size(), 1u);
    EXPECT_NE(told[0].find("also like to contribute"), std::string::npos);
    answer = IDYES;
    Drive_Play("answer Yes\nclick OK");
    Contrib_Offer(main.owner, path);
    Drive_Finish();
    // It is upload number 1, so the offer that was declined has sent nothing.
    EXPECT_EQ(server.Kept("1/FILE_TYPE"), "CMV");
    file = std::move(main.owner.file);
}

// The reminder of a grown file, until he wants no more of it.
TEST_F(Contributing, TheReminderComesUntilItIsSwitchedOff) {
    const auto reminded = [](const char* steps) {
        Drive_Play(steps);
        const bool wants = ContribHintDlg_Run(nullptr, 100);
        Drive_Finish();
        return wants;
    };
    EXPECT_TRUE(reminded("expect \"now holds 100 people\"\nclick Yes"));
    EXPECT_FALSE(reminded("expect \"now holds 100 people\"\nclick No"));
    // The second click takes the first one back, so the reminder still comes the next time.
    EXPECT_FALSE(reminded("click #2118\nclick #2118\nclick No"));
    EXPECT_TRUE(reminded("click #2118\nclick Yes"));
    // No steps are given because no dialog may open: the switch from the run before is remembered,
    // although that one was answered with Yes.
    EXPECT_FALSE(reminded(""));
    Ini_PutString(Label(Name::ProgramSection), "CMVSubmitHint", {});
}

}  // namespace
