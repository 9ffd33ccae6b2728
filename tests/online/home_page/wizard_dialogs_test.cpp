// The wizard that makes or renews the user's home page: whom it sends, and what it remembers for the next
// time.

#include "online/home_page/wizard_dialogs.h"

#include "driver/drive.h"
#include "model/facts/own_labels.h"
#include "online/home_page/home_page.h"
#include "online/home_page/publishing_center_view.h"
#include "online/online_test.h"
#include "online/upload/view_upload.h"
#include "platform/base/files/scoped_files.h"
#include "platform/base/settings/settings.h"
#include "storage/backup/backup.h"
#include "storage/file/preferences.h"
#include "storage/styles/view_type.h"
#include "support/kept_text.h"
#include "viewkit/box_view.h"
#include "viewkit/command_ids.h"
#include "viewkit/viewkit_startup.h"

namespace {

// Three people in a fixed order: Al and Cy are dead, Bo is living. The file moves into the main
// window, where the wizard looks for it, and back at the end.
struct HomePageWizards : OnlineTest {
    HomePageWizards() {
        Viewkit_Startup();
        Person(u"Al Day", SexMale, u"1930", u"1999");
        Person(u"Bo Day", SexMale, u"3 May 1985");
        Person(u"Cy Day", SexMale, u"1850", u"1900");
        // No browser opens it: he is told so instead.
        Ini_PutString(OnlineSection, "Page_OwnHomePage", u"file:///home-page");
        main.owner.individual = 1;
        main.owner.file = std::move(file);
    }
    ~HomePageWizards() override {
        Ini_PutString(OnlineSection, "Page_OwnHomePage", {});
        file = std::move(main.owner.file);
    }

    bool Run(HomePageWizard wizard, const std::string& steps) {
        // `told` then holds the messages of this run alone, so the tests can count them.
        told.clear();
        Drive_Play(steps);
        const bool sent = HomePage_RunWizard(main.owner, wizard);
        Drive_Finish();
        return sent;
    }
    // "Al Day 1930, Bo Day Private", of an upload.
    std::string Received(int upload) const {
        const ScopedTempFile restored(File_TempFile("restored.vkw"));
        if (!Backup_Restore(restored.path(), server.Path(std::to_string(upload) + "/uploaded_file")))
            return "nothing";
        std::string people;
        std::unique_ptr<FamilyFile> page = Db_Open(restored.path());
        for (RecordNo n = 1; n <= Ind_GetCount(*page); ++n)
            people += (people.empty() ? "" : ", ") + ToUtf8(Rec_GetFieldText(*page, IndRef(n), IND_NAME)) +
                      " " + ToUtf8(Rec_GetFieldText(*page, IndRef(n), IND_DATE_0));
        Db_Close(page);
        return people;
    }

    MainWindow main;
};

TEST_F(HomePageWizards, SendTheChosenPeopleAndRememberThem) {
    // The first Next is refused because nobody is selected yet. Then two people are picked by
    // name, #120 switches off the hiding of the living, and going back twice shows that the choice
    // is kept.
    EXPECT_TRUE(Run(HomePageWizard::Create, R"(
expect "Create Your Home Page"
looks home_page_who
click #111
click Next >
click "Individuals to Include"
type day, bo
click #104
click #112
key Ctrl+A
type day, cy
click #104
answer OK
expect "People on your home page: 2"
click Next >
looks home_page_living
click #120
click Next >
expect "Living people are not hidden."
expect (2)
click < Back
click < Back
expect "People on your home page: 2"
grey < Back
click Next >
click Next >
click Send
)"));
    // Bo appears with his full date because the hiding was switched off.
    EXPECT_EQ(Received(1), "Bo Day May 3, 1985, Cy Day 1850");
    ASSERT_EQ(told.size(), 3u) << testing::PrintToString(told);
    EXPECT_NE(told[0].find("Nobody is selected"), std::string::npos) << told[0];
    EXPECT_NE(told[1].find("accepted"), std::string::npos) << told[1];
    EXPECT_NE(told[2].find("was not opened"), std::string::npos) << told[2];

    // The change to everybody is dropped by Cancel: the next run starts with 2 people again.
    EXPECT_FALSE(Run(HomePageWizard::Update, "expect \"Update Your Home Page\"\nclick #110\nclick Cancel"));
    // The run begins with what was sent last. #110 takes everybody, #120 switches the hiding on
    // again, as it was remembered as off, and #130 keeps the page from being opened afterwards.
    EXPECT_TRUE(Run(HomePageWizard::Update, R"(
expect "People on your home page: 2"
click #110
expect "People on your home page: 3"
click Next >
click #120
click Next >
click #130
click Send
)"));
    EXPECT_EQ(told.size(), 1u) << "the page isn't opened";
    EXPECT_EQ(Received(2), "Al Day 1930, Bo Day Private, Cy Day 1850");
    // Three times Enter goes through all three pages with the remembered choices.
    EXPECT_TRUE(Run(HomePageWizard::Update, "key Enter 3"));
    EXPECT_EQ(told.size(), 1u) << "nor the next time";
}

TEST_F(HomePageWizards, StayAfterAFailure) {
    server.Answer("500");
    // After the failure the wizard is still at its last step, so the user could try again; only
    // Cancel closes it, and nothing counts as sent.
    EXPECT_FALSE(Run(HomePageWizard::Create,
                     "click Next >\nclick Next >\nclick Send\nexpect \"Step 3 of 3\"\nclick Cancel"));
    ASSERT_EQ(told.size(), 1u);
    EXPECT_NE(told[0].find("status 500"), std::string::npos);
}

TEST_F(HomePageWizards, MakeNoPageOfAPrivateCopy) {
    DBPrefsSetPrivatized(*main.owner.file, true);
    // No steps are given, because the refusal comes before any page opens.
    EXPECT_FALSE(Run(HomePageWizard::Create, ""));
    ASSERT_EQ(told.size(), 1u);
    EXPECT_NE(told[0].find("can't be made from the private copy"), std::string::npos);
}

// All that can be added to a home page, and what the user reads before he sends it.
TEST_F(HomePageWizards, OfferEveryReportAndTree) {
    Online_SetHostName("https://example.org");
    std::string offered;
    // The layout can change which views are offered and what they are called, so the list is made
    // with and without the ordinances.
    for (const bool lds : {false, true}) {
        DBPrefsSetLdsLayout(*main.owner.file, lds);
        offered += lds ? "==== with the ordinances\n" : "==== usually\n";
        for (const HomePageView& view : HomePage_ListViews(main.owner))
            offered += ToUtf8(view.name + u": " + ViewUpload_ConsentText(*main.owner.file, view.kind)) + "\n";
    }
    // Each name and consent text is compared with a kept text, which has to be renewed when one of
    // them is changed on purpose.
    ExpectAsKept("home_page_views", offered);
}

TEST_F(HomePageWizards, TellWhatIsSentOfEachReport) {
    // The explanation has to follow the choice: the second entry replaces the text of the first.
    EXPECT_FALSE(Run(HomePageWizard::AddReport, R"(
choose #101 "Medical Information"
expect "This report will be sent"
choose #101 "Ancestor Tree of Al Day"
expect "The people of this tree"
click Cancel
)"));
}

// By Tab from one to the next, and by Enter.
TEST_F(HomePageWizards, EachSpotOfThePublishingCenterLeadsToItsPlace) {
    // An address that no browser opens, so the spot that leads there can be recognized by the
    // message.
    Ini_PutString(OnlineSection, "Page_HomePages", u"file:///home-pages");
    const ViewPage center = PubCenter_Create(PublishingCenter, main.owner);
    // The rows stand in the order of the Tab key. A spot opens a dialog, which the steps close, or
    // sends a command, or leads to a message.
    const struct {
        const char* steps;
        int command = 0;
        const char* told = "";
    } spots[] = {{"expect \"Create Your Home Page\"\nclick Cancel"},
                 {"expect \"Update Your Home Page\"\nclick Cancel"},
                 {"", 0, "was not opened"},
                 {"", CommandNewBook},
                 {"", CommandOpenBook},
                 {"", CommandPublishBook},
                 {"expect \"Add a Report or Tree\"\nclick Cancel"}};
    for (const auto& spot : spots) {
        told.clear();
        main.commands.clear();
        // Tab goes on from the spot of the row before, so a row too many or too few would shift
        // all that follow.
        Drive_Play(std::string("key Tab\nkey Enter\n") + spot.steps);
        Drive_Finish();
        // Messages that still wait are served before the commands are read.
        ServeMessages();
        EXPECT_EQ(main.commands, spot.command ? std::vector{spot.command} : std::vector<int>()) << spot.steps;
        // Without an expected text no message may come; otherwise the first one must contain it.
        EXPECT_TRUE(told.empty() ? !*spot.told : *spot.told && told[0].find(spot.told) != std::string::npos);
    }
    Window_Destroy(center.window);
    Ini_PutString(OnlineSection, "Page_HomePages", {});
}

}  // namespace
