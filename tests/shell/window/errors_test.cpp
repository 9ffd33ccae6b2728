// Errors that nobody caught: what the message loop makes of them.

#include "driver/drive.h"
#include "shell/files/archive_file.h"
#include "shell/shell_test.h"
#include "storage/file/streams.h"

namespace {

constexpr int kChart = 9;

// One error raised by a view, and what must be left of the program afterwards. open_after is about
// the file, ended about the main window; name also becomes the name of the test.
struct ErrorCase {
    const char* name;
    int code;
    int view;  // on the screen when it comes
    int view_after;
    bool open_after;
    bool ended;
    friend void PrintTo(const ErrorCase& error, std::ostream* out) { *out << error.name; }
};

class Errors : public ShellTest, public testing::WithParamInterface<ErrorCase> {};

TEST_P(Errors, LeaveSafeView) {
    const ErrorCase& test = GetParam();
    if (test.view != EmptyView) {
        Open(MakeFile());
        Main_ShowView(main, test.view);
        TestPage::error_on_command = test.code;
    }
    Command(799);  // any that only the view knows
    EXPECT_EQ(main.app.view_kind, test.view_after);
    EXPECT_EQ(main.app.file != nullptr, test.open_after);
    EXPECT_EQ(main.app.main_window == nullptr, test.ended);
    // The code stays in main.error only when the program ends; an error that was survived is
    // cleared.
    EXPECT_EQ(main.error, test.ended ? test.code : 0);
}

// Whoever raised it: a step that is finished is the user's, and half a step is nobody's. What the view still
// reads while it goes doesn't change that, though it may be damaged.
TEST_P(Errors, KeepWhatIsFinishedAndNothingElse) {
    Open(MakeFile());
    if (GetParam().view != EmptyView) Main_ShowView(main, GetParam().view);
    FamilyFile& file = *main.app.file;
    {
        // The block closes this action before the error comes, which makes it a finished step.
        const UndoAction finished(file, 15);
        Rec_NewInd(file, SexMale);
    }
    TestPage::on_message = [&](unsigned message) {
        // Comes while the view is being taken down after the first error: a second one, raised
        // within Db_ReadDamaged, must not cost the finished step.
        if (message == WM_DESTROY) Db_ReadDamaged([]() -> int { Error(ErrorBadRecord); });
        if (message != WM_COMMAND) return;
        // Error doesn't return, so the action is left by unwinding with both persons in it, and
        // they have to go again.
        const UndoAction half(file, 14);
        Rec_NewInd(file, SexFemale);
        Rec_NewInd(file, SexFemale);
        Error(GetParam().code);
    };
    Command(799);
    // The hook holds file by reference, and the page may get more messages while the window
    // closes.
    TestPage::on_message = nullptr;
    if (main.app.main_window) Window_SendMessage(main.app.main_window, WM_CLOSE);
    // One from MakeFile and one from the finished step. Losing that step would give 1, keeping the
    // half one 4.
    EXPECT_EQ(Ind_GetCount(*Db_Open(paths[0])), 2u);
}

// An error costs nothing, the chart, the file or the whole program: 530 and 161 keep the view, 101
// falls back to the family page, 523 closes the file, 609 ends the run.
INSTANTIATE_TEST_SUITE_P(
    Levels, Errors,
    testing::Values(ErrorCase{"3 in a chart", 101, kChart, FamilyPage, true, false},
                    ErrorCase{"4 on the family page", 530, FamilyPage, FamilyPage, true, false},
                    ErrorCase{"disc changed", 161, kChart, kChart, true, false},
                    ErrorCase{"5 in a chart", 523, kChart, EmptyView, false, false},
                    ErrorCase{"5 on the family page", 523, FamilyPage, EmptyView, false, false},
                    ErrorCase{"6 in a chart", 609, kChart, EmptyView, false, true}),
    [](const auto& info) {
        // Test names may hold only letters, digits and underscores: "3 in a chart" becomes
        // 3_in_a_chart.
        std::string name = info.param.name;
        std::ranges::replace(name, ' ', '_');
        return name;
    });

// What can't be read may be mended, or the backup copy is opened under a name of its own.
TEST_F(ShellTest, ADamagedFileComesBackIfTheUserLikes) {
    const struct {
        int error, says;
        const char *steps, *shown;
    } cases[] = {{ErrorBadRecord, IDNO, "", "nothing"},
                 {ErrorBadRecord, IDYES, "click Start\nclick OK", "the same"},
                 {ErrorReadFault, IDCANCEL, "", "nothing"},
                 {ErrorReadFault, IDOK, "click Save", "another"}};
    for (const auto& test : cases) {
        const std::string path = MakeFile();
        std::filesystem::copy_file(path, BackupCopy_Path(path),
                                   std::filesystem::copy_options::overwrite_existing);
        Open(path);
        main.error = test.error;
        answer = test.says;
        // Given before the call, since the dialogs that the steps are for come up while it runs.
        Drive_Play(test.steps);
        EXPECT_FALSE(Main_OnUncaughtError(main));
        Drive_Finish();
        const std::string shown = main.app.file ? main.app.file->path : "";
        EXPECT_EQ(shown.empty()   ? "nothing"
                  : shown == path ? "the same"
                                  : "another",
                  std::string(test.shown))
            << test.error << " " << shown;
        if (!shown.empty()) {
            EXPECT_EQ(Ind_GetCount(*main.app.file), 1u);
            paths.push_back(shown);
        }
    }
}

TEST_F(ShellTest, GraveErrorInAnArchiveClosesBothFiles) {
    Open(MakeFile());
    Main_OpenArchiveFile(main, {.path = MakeFile(), .individual = 1});
    TestPage::error_on_command = ErrorReadFault;
    Command(799);
    // The user's own file waits in own.file while the archive is shown, so it has to go as well.
    EXPECT_FALSE(main.app.archive_mode || main.app.file || main.own.file || main.app.view);
    EXPECT_EQ(main.error, 0);
    EXPECT_EQ(Ind_GetCount(*Db_Open(paths[0])), 1u);
}

// An error that comes back by itself, as from painting, must not go on for ever.
TEST_F(ShellTest, SecondErrorInARowEndsTheProgram) {
    Open(MakeFile());
    TestPage::error_on_command = 530;
    Window_PostMessage(main.app.main_window, WM_COMMAND, 799);
    // Both are in the queue before the loop runs, so no other command comes between the two
    // errors. One 530 alone would keep the program going.
    Window_PostMessage(main.app.main_window, WM_COMMAND, 799);
    Run();
    EXPECT_EQ(main.app.main_window, nullptr);
    EXPECT_TRUE(Db_Open(paths[0]));
}

TEST_F(ShellTest, ViewThatFailsGivesWayToTheFamilyPage) {
    Open(MakeFile());
    ViewKind_SetMaker({kChart}, {.page = [](int, AppState&) -> ViewPage { Error(530); }});
    EXPECT_TRUE(Main_ShowView(main, kChart));
    EXPECT_EQ(main.app.view_kind, FamilyPage);
    EXPECT_EQ(main.app.previous_kind, FamilyPage);
    // Now the pages themselves fail on creation, the family page that would stand in too, and only
    // EmptyView is left.
    TestPage::error_on_create = 530;
    EXPECT_TRUE(Main_ShowView(main, 3));
    EXPECT_EQ(main.app.view_kind, EmptyView);
    EXPECT_FALSE(main.app.view);
}

// The archive's file can't be opened: the user has his own back, as it was.
TEST_F(ShellTest, DamagedArchiveFile) {
    Open(MakeFile());
    const std::string damaged = File_TempFile("damaged.vkw");
    // Takes place 1 in paths, so the good archive below is paths[2].
    paths.push_back(damaged);
    const int handle = File_Open(damaged, FileCreateWrite);
    File_WriteBytes(handle, "no family", 9);
    File_Close(handle);
    Main_OpenArchiveFile(main, {.path = damaged, .number = 7});
    EXPECT_FALSE(main.app.archive_mode);
    EXPECT_EQ(main.app.file->path, paths[0]);
    EXPECT_EQ(main.app.individual, 1u);
    EXPECT_EQ(main.app.view_kind, FamilyPage);
    EXPECT_EQ(boxes.size(), 1u);

    Main_OpenArchiveFile(main, {.path = MakeFile(), .number = 7, .individual = 1});
    EXPECT_TRUE(main.app.archive_mode);
    EXPECT_EQ(main.app.file->path, paths[2]);
    Main_LeaveArchiveFile(main);
    EXPECT_EQ(main.app.file->path, paths[0]);
}

}  // namespace
