/*
 * Sends packages of a small family to the test server and examines what has arrived. The fixture
 * plants telltale texts with the living, the dead, the to-do list and a deleted fact. Receive
 * restores an upload, keeps its raw bytes and opens it as a family file; Holds then searches those
 * bytes, so it also finds what no record shows any more. A contribution may contain the living but
 * not the research, while a home page may tell nothing private of the living. Receive has to come
 * before Holds.
 */
#include "online/contribution/package.h"

#include <chrono>
#include <thread>

#include "model/journal/journal.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "online/home_page/home_page.h"
#include "online/online_test.h"
#include "online/upload/upload_kinds.h"
#include "platform/base/files/scoped_files.h"
#include "platform/base/progress.h"
#include "platform/ui/services/online.h"
#include "storage/backup/backup.h"
#include "storage/pages/undo.h"

namespace {

struct PackageTest : OnlineTest {
    PackageTest() {
        Family(dead, 0, {living});
        Note_Set(*file, IndRef(dead), u"Sailed in spring");
        Note_Set(*file, IndRef(living), u"Afraid of spiders");
        Ind_SetFactLine(*file, living, IND_STREET_1, u"Quince Lane");
        Ind_SetFactLine(*file, stranger, IND_MEDICAL, u"Regrettable remark");
        Journal journal(*file);
        journal.SetText(journal.Add(TodoOwn), TODO_NOTE1, u"Ask the lawyer");
        // The remark is deleted in an action of its own, so the file may still carry its text for
        // undoing. A package must not.
        Undo_BeginAction(*file, 0);
        Ind_SetFactLine(*file, stranger, IND_MEDICAL, {});
        Undo_BeginAction(*file, 0);
    }
    ~PackageTest() override { Db_Close(received); }

    // Uploads are numbered from 1 in the order in which the server gets them. A failed ASSERT
    // leaves only this function, not the test that called it.
    void Receive(int upload = 1) {
        ASSERT_TRUE(Backup_Restore(restored.path(), server.Path(std::to_string(upload) + "/uploaded_file")));
        // Read before the file is opened, so these are the bytes as they were sent.
        bytes = *File_ReadAll(restored.path());
        received = Db_Open(restored.path());
        EXPECT_EQ(Check_Run(*received).count, 0u);
    }
    // Anywhere in the file, in either form of its letters.
    bool Holds(std::string_view text) const {
        std::string wide;
        // A zero after each letter gives UTF-16 with the low byte first, which is right for plain
        // ASCII texts only.
        for (const char c : text) wide += {c, '\0'};
        return bytes.find(text) != bytes.npos || bytes.find(wide) != bytes.npos;
    }

    // Members are set up in the order of their declaration, so the stranger gets the first record,
    // then the dead, then the living, all before the constructor links them.
    const RecordNo stranger = Person(u"Carl Moss", SexMale, u"1800", u"1870");
    const RecordNo dead = Person(u"Al Day", SexMale, u"1930", u"1999");
    const RecordNo living = Person(u"Bo Day", SexMale, u"3 May 1985");
    const ScopedTempFile restored{File_TempFile("restored.vkw")};
    std::unique_ptr<FamilyFile> received;
    std::string bytes;
};

TEST_F(PackageTest, AContributionHoldsEverybodyAndNothingOfTheResearch) {
    const auto before = TemporaryFiles();
    ASSERT_TRUE(
        Package_Send(nullptr, *file, {.contributor = UserInfo{u"Ann", {}, u"Lee"}}, UploadContribution));
    EXPECT_EQ(TemporaryFiles(), before);
    EXPECT_TRUE(Online_SubmittedOnline());
    EXPECT_EQ(server.Kept("1/filename"), "CMV.FBC");
    // The package must not give away where the user's temporary files are.
    EXPECT_EQ(server.Kept("1/uploaded_file").find(File_TempDirPath()), std::string::npos);
    Receive();
    EXPECT_EQ(Ind_GetCount(*received), 3u);
    EXPECT_EQ(UserInfo_Load(*received).Name(), u"Ann Lee");
    EXPECT_TRUE(Holds("Afraid of spiders") && Holds("Quince Lane"));
    EXPECT_FALSE(Holds("Ask the lawyer") || Holds("remark"));
}

TEST_F(PackageTest, AHomePageHasOnlyTheChosenAndNoByteOfTheLiving) {
    HomePageOptions options = HomePage_LoadOptions(*file);
    // Hiding the living is preset, so the test needs to change only who is chosen.
    EXPECT_TRUE(options.everybody && options.hide_living);
    options.everybody = false;
    options.chosen = {living, dead};
    HomePage_StoreOptions(*file, options);
    // After this the options can come only from the file, which shows that they were stored there.
    Reopen();
    const auto on_disk = [&] { return (std::stringstream() << std::ifstream(path).rdbuf()).str(); };
    Undo_BeginAction(*file, 0);
    const std::string own = on_disk();

    ASSERT_TRUE(HomePage_Send(nullptr, *file, HomePage_LoadOptions(*file)));
    // Compared inside EXPECT_TRUE, so that a failure doesn't print two whole files. Making the
    // page must not write to the user's own file.
    EXPECT_TRUE(on_disk() == own);
    EXPECT_EQ(Field(IndRef(living), IND_STREET_1), "Quince Lane");
    Receive();
    ASSERT_EQ(Ind_GetCount(*received), 2u);
    // The dead man was entered first, so he is record 1 of the page and the living one is record
    // 2, although they were chosen the other way round.
    EXPECT_EQ(Rec_GetFieldText(*received, IndRef(2), IND_DATE_0), u"Private");
    EXPECT_TRUE(Holds("Sailed in spring"));
    EXPECT_FALSE(Holds("spiders") || Holds("Quince") || Holds("Moss") || Holds("lawyer"));
}

TEST_F(PackageTest, AHomePageTellsNothingOfTheLivingWhoAreNotOnIt) {
    const auto cite = [&](RecordNo individual, const char16_t* title) {
        MasterSource source;
        source.title = title;
        Citation citation;
        citation.source = Cite_NewSourceWithFields(*file, source);
        Cite_Add(*file, IndRef(individual), IND_DATE_0, citation);
    };
    // She has no date of death and is never chosen, so neither her source nor the note on her
    // marriage may be sent.
    const RecordNo widow = Person(u"Di Fox", SexFemale, u"1970");
    const RecordNo son = Person(u"Ed Day", SexMale, u"1995", u"2001");
    const RecordNo daughter = Person(u"Flo Day", SexFemale, u"1997", u"2001");
    Note_Set(*file, MrgRef(Family(dead, widow, {son, daughter})), u"Eloped to Reno");
    cite(widow, u"Clinic papers of Di");
    cite(dead, u"Parish register");
    // Of the user himself just the name may go along, not the street or the phone.
    UserInfo user{u"Bo", {}, u"Day", u"Quince Lane"};
    user.phone = u"555-0199";
    UserInfo_Store(*file, user);

    // Nobody on the page tells when she lived, but her father does.
    const RecordNo old = Person(u"Old Day", SexFemale);
    Family(Person(u"Older Day", SexMale, u"1750"), 0, {old});
    Note_Set(*file, IndRef(old), u"Wove linen");

    // The marriage comes along with a partner, or with two children.
    int upload = 0;
    for (const People& chosen : {People{dead, son, old}, People{son, daughter, old}}) {
        ASSERT_TRUE(HomePage_Send(nullptr, *file, {.everybody = false, .chosen = chosen}));
        // Counts along with the server: the first choice is upload 1, the second upload 2.
        Receive(++upload);
        EXPECT_EQ(UserInfo_Load(*received).Name(), u"Bo Day");
        // The register is cited for the dead man, who is on the first page only.
        EXPECT_EQ(Holds("Parish register"), chosen[0] == dead);
        EXPECT_TRUE(Holds("Wove linen"));
        for (const char* secret : {"Reno", "Clinic", "Quince", "555-0199"})
            EXPECT_FALSE(Holds(secret)) << secret;
        // The next round restores to the same path, so the file has to be closed first.
        Db_Close(received);
    }
}

TEST_F(PackageTest, WhatIsStoppedOrRefusedDoesNotCountAsSubmitted) {
    Online_SetSubmittedOnline(false);
    const auto before = TemporaryFiles();
    server.Answer("500");
    EXPECT_FALSE(Package_Send(nullptr, *file, {}, UploadContribution));

    WaitBox_SetTimes(0);
    // A window whose `show` returns true acts like a user who stops the work at once; with the
    // times at 0 it has its turn early.
    WaitBox_SetWindow({.show = [](int, int) { return true; }});
    const auto send = [&](const PackageContents& contents, int kind) {
        // The box only gets its turn after a while.
        const WaitBoxScope progress(0);
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        told.clear();
        return Package_Send(nullptr, *file, contents, kind);
    };
    EXPECT_FALSE(send({.home_page = HomePagePeople()}, UploadHomePage));
    EXPECT_TRUE(told.empty()) << "he has stopped it himself";
    for (const int kind : {UploadContribution, UploadForPartner}) {
        EXPECT_FALSE(send({}, kind));
        ASSERT_EQ(told.size(), 1u);
        EXPECT_NE(told[0].find("was not made"), std::string::npos) << told[0];
    }
    WaitBox_SetWindow({});
    WaitBox_ResetTimes();
    // The upload that got the 500 was request 1. Without a request 2, none of the stopped packages
    // reached the server.
    EXPECT_FALSE(File_Exists(server.Path("2/request")));
    EXPECT_FALSE(Online_SubmittedOnline());
    for (const auto& left : TemporaryFiles())
        EXPECT_TRUE(before.contains(left) || left.extension() != ".vkw") << left;
}

TEST_F(PackageTest, AHomePageHoldsFromOneTo2000People) {
    for (const std::uint32_t people : {0, 1, 2000, 2001})
        EXPECT_EQ(HomePage_CheckCount(nullptr, people), people == 1 || people == 2000);
    // 0 and 2001 are refused with one message each; the second names the limit.
    ASSERT_EQ(told.size(), 2u);
    EXPECT_NE(told[1].find("2000"), std::string::npos);
}

}  // namespace
