// The program is killed while somebody types: what he entered, and what he took back, is found as he left it.

#include <filesystem>

#include "driver/drive.h"
#include "editors/family/family_page.h"
#include "platform/ui/windows/input.h"
#include "shell/shell_test.h"
#include "viewkit/controls/small_controls.h"
#include "viewkit/viewkit_startup.h"

namespace {

struct KillTest : ShellTest {
    KillTest() {
        ViewControls_Register();
        Viewkit_Startup();
        FamPage_Startup();
        answer = IDOK;  // the file wasn't closed
        Open(MakeFile(With::Nobody));
    }

    // Types, then waits for nothing but the program's own pause.
    void Play(const char* steps, unsigned people) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
        const int timer = Timer_Set(nullptr, 0, 20, [&](Window, int) {
            const bool done = Ind_GetCount(*main.app.file) == people && Undo_IsSaved(*main.app.file);
            if (done || std::chrono::steady_clock::now() > end) Message_PostQuit(0);
        });
        Drive_Play(steps);
        App_RunLoop(main);
        Timer_Kill(nullptr, timer);
    }
    unsigned PeopleAfterAKill() {
        const std::string copy = File_TempFile("killed.vkw");
        std::filesystem::copy_file(paths[0], copy, std::filesystem::copy_options::overwrite_existing);
        std::unique_ptr<FamilyFile> found = Db_Open(copy);
        const unsigned people = Ind_GetCount(*found);
        Db_Close(found);
        File_Delete(copy);
        return people;
    }
};

TEST_F(KillTest, TheLastStepIsThere) {
    constexpr const char* undo = "key Ctrl+Z";
    Play("click #170\ntype Tim Wood\nkey Tab", 1);
    EXPECT_EQ(PeopleAfterAKill(), 1u);
    Play(undo, 0);
    EXPECT_EQ(PeopleAfterAKill(), 0u);
    Play(undo, 1);
    EXPECT_EQ(PeopleAfterAKill(), 1u);
}

// The main loop doesn't run while a dialog is open, however long that is.
TEST_F(KillTest, TheLastStepIsThereWhileADialogIsOpen) {
    Undo_BeginAction(*main.app.file, 1);
    Rec_NewInd(*main.app.file, SexMale);
    unsigned found = 0;
    Timer_Set(main.app.main_window, 1, 5, [&](Window window, int) {
        const Window dialog = Window_LastActivePopup(window);
        if (dialog == window) return;
        Timer_Kill(window, 1);
        found = PeopleAfterAKill();
        Window_PostMessage(dialog, WM_COMMAND, IDCANCEL);
    });
    Main_SendCommand(main, CommandCheckFile);
    EXPECT_EQ(found, 1u);
}

}  // namespace
