// What the user types before something is sent, and programs that do the sending themselves.

#include "driver/drive.h"
#include "online/online_test.h"
#include "online/service/browser_setup_dialog.h"
#include "online/upload/consent.h"
#include "online/upload/picture_title_dialog.h"
#include "online/upload/upload.h"
#include "platform/base/files/scoped_files.h"
#include "viewkit/box_view.h"
#include "viewkit/viewkit_startup.h"

namespace {

struct UploadDialogs : OnlineTest {
    UploadDialogs() { Viewkit_Startup(); }
};

TEST_F(UploadDialogs, APictureGetsATitleAndADescription) {
    // Both texts are longer than the dialog lets through: 50 characters for the title and 256 for
    // the description.
    PictureUpload upload{std::u16string(60, u't'), std::u16string(300, u'd')};
    const auto ask = [&](std::string_view steps) {
        return Drive_Played(steps, [&] { return UpPicDlg_Run(nullptr, upload); });
    };
    EXPECT_FALSE(ask("key Ctrl+A\ntype Other\nclick Cancel"));
    EXPECT_EQ(upload.title.size(), 60u) << "nothing has changed";
    // OK alone cuts both texts, though nothing was typed; Cancel above left even the overlong ones
    // as they were.
    EXPECT_TRUE(ask("expect \"any living people that it shows\"\nclick OK"));
    EXPECT_EQ(upload.title, std::u16string(50, u't'));
    EXPECT_EQ(upload.description, std::u16string(256, u'd'));
    EXPECT_TRUE(ask("key Ctrl+A\ntype Åsa\nkey Tab\nkey Ctrl+A\ntype In Bergen\nclick OK"));
    EXPECT_EQ(upload.title + u"|" + upload.description, u"Åsa|In Bergen");
}

TEST_F(UploadDialogs, TheWebServiceMustHaveAnAddressOfTheWeb) {
    const std::string before = Online_HostName();
    // A refused address keeps the dialog open, so the script needs a Cancel to get out. The
    // message box isn't in the script because the fixture answers it.
    EXPECT_FALSE(Drive_Played("key Ctrl+A\ntype ftp://example.org\nclick Continue\nclick Cancel",
                              [] { return BrowserSetup_Run(nullptr); }));
    ASSERT_EQ(told.size(), 1u);
    EXPECT_NE(told[0].find("the address of a web service"), std::string::npos);
    EXPECT_EQ(Online_HostName(), before);
}

TEST_F(UploadDialogs, AProgramGetsTheFileWhichIsGoneAfterwards) {
    const ScopedTempFile file(File_TempFile("people.ged")), copy(File_TempFile("copy.ged")),
        program(File_TempFile("program"));
    // These streams are temporaries and close at the semicolon. The program must not be open for
    // writing when it is started, or Linux refuses to run it.
    std::ofstream(file.path()) << "0 HEAD\n";
    std::ofstream(program.path()) << "#!/bin/sh\ncp \"$1\" '" + copy.path() + "'\n";
    std::filesystem::permissions(program.path(), std::filesystem::perms(0700));
    EXPECT_TRUE(Upload_RunSubmitter(nullptr, program.path(), file.path(), file.path()));
    // The program may still be at work when the call returns. Waiting ends when the file is gone,
    // or after 3000 turns of 10 ms, about 30 seconds.
    for (int turn = 0; turn < 3000 && File_Exists(file.path()); ++turn) {
        ServeMessages();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_EQ(File_ReadAll(copy.path()), "0 HEAD\n");
    EXPECT_FALSE(File_Exists(file.path()));

    // The program is still there but its file has been removed, which gives the first message; the
    // second call names a program that doesn't exist.
    EXPECT_FALSE(Upload_RunSubmitter(nullptr, program.path(), file.path(), file.path()));
    EXPECT_FALSE(Upload_RunSubmitter(nullptr, "/no/such/program"));
    ASSERT_EQ(told.size(), 2u);
    EXPECT_NE(told[0].find("is missing"), std::string::npos);
    EXPECT_NE(told[1].find("could not be started"), std::string::npos);
}

}  // namespace
