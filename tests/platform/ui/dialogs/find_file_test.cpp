/*
 * Plays scripted clicks and keys into the dialog behind FindFile_Run and checks the result and the
 * path it hands back. Each call blocks until its dialog closes, so the script is queued first with
 * Drive_Play and Drive_Finish follows afterwards. The last test uses timers and posted commands
 * instead, because its second button press must already be queued when the search starts.
 */
#include <filesystem>
#include <fstream>

#include "driver/drive.h"
#include "platform/base/files/files.h"
#include "platform/ui/control_fixture.h"
#include "platform/ui/dialogs/find_file_dialog.h"
#include "platform/ui/dialogs/msgbox.h"

namespace {

using FindFileTest = ControlTest;

TEST_F(FindFileTest, SearchesTheFolderAsItIsTyped) {
    // The space, the colon and the ampersand must come through the fields and the returned path
    // unchanged.
    const std::string root = File_TempFile("find a:b"), deep = root + "/one/R&D/";
    std::filesystem::create_directories(deep);
    for (const std::string& name : {root + "/top.png", deep + "Deep.JPG", deep + "notes"})
        std::ofstream{name};
    const auto run = [&](const std::string& steps) {
        std::string path = "untouched";
        Drive_Play("click #103\nkey Ctrl+A\ntype " + root + "\n" + steps);
        const bool opened = FindFile_Run(owner, u"Trees|*.vkw|Pictures|*.png;*.jpg|", path);
        Drive_Finish();
        return (opened ? "open " : "") + path;
    };
    // No file here ends in .vkw, the first filter, so nothing is listed; Open still returns true,
    // with an emptied path.
    EXPECT_EQ(run("key Enter\nexpect #204 = 0\nclick Open"), "open ");
    // Deep.JPG matches *.jpg, so letter case doesn't count.
    EXPECT_EQ(run("choose #102 Pictures\nclick #105\nexpect #204 = 2\ngrey #106\nkey Down\nkey Enter"),
              "open " + deep + "Deep.JPG");
    // With the pattern deleted, notes is found too, though it has no extension. Cancel leaves the
    // path as it was.
    EXPECT_EQ(run("click #101\nkey Ctrl+A\nkey Del\nclick #105\nexpect #204 = 3\nclick Cancel"), "untouched");
}

TEST_F(FindFileTest, TellsWhenTheFolderIsntThere) {
    std::string path;
    Drive_Play(
        "click #103\nkey Ctrl+A\ntype /nowhere\nclick #105\nexpect \"/nowhere\"\nanswer OK\n"
        "expect #103 = /nowhere\nclick Cancel");
    EXPECT_FALSE(FindFile_Run(owner, u"All|*|", path));
    Drive_Finish();
}

// The button is waiting when the walk begins, so it is served inside it.
TEST_F(FindFileTest, EndsInsideItsOwnWalk) {
    static constexpr int search = 105, stop = 106;
    for (const int button : {stop, int{IDCANCEL}}) {
        // Fires in the dialog's own message loop; until the dialog is up, the last active popup is
        // still the owner.
        const int timer = Timer_Set(nullptr, 0, 0, [&](Window, int id) {
            const Window dialog = Window_LastActivePopup(owner);
            if (dialog == owner) return;
            Timer_Kill(nullptr, id);
            Window_SetText(Window_Item(dialog, 103), u"All hard drives");
            for (const int pressed : {search, button}) Window_PostMessage(dialog, WM_COMMAND, pressed);
            // After a stop the dialog stays open, so something has to cancel it or FindFile_Run
            // would not return.
            Timer_Set(dialog, 1, 0, [](Window shown, int) {  // only when the walk is over
                if (Window_IsEnabled(Window_Item(shown, search)))
                    Window_PostMessage(shown, WM_COMMAND, IDCANCEL);
            });
        });
        std::string path;
        EXPECT_FALSE(FindFile_Run(owner, u"All|*|", path));
        Timer_Kill(nullptr, timer);
    }
}

}  // namespace
