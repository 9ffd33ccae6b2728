// Changing views, and the ways out of the program.

#include <filesystem>

#include "platform/ui/application.h"
#include "shell/main_frame.h"
#include "shell/shell_test.h"
#include "storage/preferences.h"
#include "support/full_disk.h"

namespace {

// Every kind on every file: what is shown and what the main window believes are the same.
TEST_F(ShellTest, EveryKindOfView) {
    // Kind 21 gets a maker that hands back an empty ViewPage, so asking for it must leave the main
    // window without a view.
    ViewKind_SetMaker({21}, {.page = [](int, AppState&) { return ViewPage(); }});
    // No file, then a file with nobody in it, then one with a person, all in the same window.
    for (int state = 0; state < 3; ++state) {
        if (state == 1) Open(MakeFile(With::Nobody));
        if (state == 2) Open(MakeFile());
        for (int kind = 0; kind <= 60; ++kind) {
            Main_ShowView(main, kind, {.check = false});
            const bool without_person = kind == EmptyView || kind == 22;
            // Only EmptyView and kind 22 do without a person. Kind 9 gives 9 in state 2,
            // FamilyPage in state 1 and EmptyView in state 0.
            const int expected = without_person || state == 2 ? kind : state == 1 ? FamilyPage : EmptyView;
            // Kinds outside 2 to 59 have no view either: 60 must end as EmptyView even with a
            // person in the file.
            const bool has_view = expected > 1 && expected < 60 && expected != 21;
            EXPECT_EQ(main.view_kind, has_view ? expected : EmptyView) << kind;
            EXPECT_EQ(main.app.view != nullptr, has_view) << kind;
            EXPECT_EQ(main.focus_pane, main.app.view);
        }
    }
    EXPECT_EQ(Window_GetText(main.app.main_window), File_Title(main.path) + u" - Vinekeep");
}

TEST_F(ShellTest, NothingCoversTheStatusBar) {
    Open(MakeFile());
    Main_ShowView(main, 3);
    ASSERT_TRUE(Window_IsVisible(main.app.format_bar));
    const Rect bar = Window_Rect(main.app.status_bar);
    for (const Window window : {main.app.toolbar, main.app.format_bar}) EXPECT_TRUE(Rect_Intersect(Window_Rect(window), bar).empty());
}

TEST_F(ShellTest, SameViewAgainIsOnlyTold) {
    Open(MakeFile());
    Main_ShowView(main, 3);
    const Window before = main.app.view;
    TestPage::answers[VIEW_IS_EMPTY] = 1;
    // Emptied here, so that the last entry below comes from the second call.
    TestPage::log.clear();
    Main_ShowView(main, 3);
    EXPECT_EQ(main.app.view, before);
    EXPECT_EQ(TestPage::log.back().first, VIEW_GO_TO_CURRENT);
}

// What was current comes back with the file.
TEST_F(ShellTest, CloseAndOpenAgain) {
    Open(MakeFile());
    Window_SendMessage(main.app.main_window, WM_CLOSE);
    EXPECT_FALSE(main.app.main_window);
    const std::unique_ptr<FamilyFile> file = Db_Open(paths[0]);
    // Opened anew, so this is what closing wrote to the disc, not what was in memory.
    EXPECT_EQ(DBPrefsGetCurrentInd(*file), 1u);
    EXPECT_EQ(Ini_GetString(Label(360), Label(361), {}), ToUtf16(paths[0]));
}

// A privatized copy goes when it is closed; the file that it was made from is opened at the next start.
TEST_F(ShellTest, PrivatizedCopyIsDeleted) {
    const std::string original = MakeFile();
    const std::string copy = File_SetExt(original, "vkp");
    File_Copy(original, copy);
    File_SetReadOnly(copy, true);
    Open(copy);
    DBPrefsSetPrivatized(*main.app.file, true);
    Window_SendMessage(main.app.main_window, WM_CLOSE);
    EXPECT_FALSE(File_Exists(copy));
    EXPECT_TRUE(File_Exists(original));
    EXPECT_EQ(Ini_GetString(Label(360), Label(361), {}), ToUtf16(original));
}

// The file can't be saved: whatever the user does, what he entered is still there.
TEST_F(ShellTest, FullDiskKeepsTheWindowOpen) {
    Open(MakeFile());
    const std::string other = MakeFile();
    // Nothing ends this action here, so closing and swapping meet the file in the middle of a
    // step.
    Undo_BeginAction(*main.app.file, 1);
    for (int i = 0; i < 1000; ++i) Rec_NewInd(*main.app.file, SexMale);
    {
        // The limit is the size the file has now, so a thousand more persons don't fit and the
        // save fails. The block ends the shortage before the swap, which has to save the same
        // file.
        const FullDisk full(std::filesystem::file_size(paths[0]));
        Window_SendMessage(main.app.main_window, WM_CLOSE);
        ASSERT_TRUE(main.app.main_window);
        EXPECT_EQ(main.view_kind, FamilyPage);
        EXPECT_EQ(ErrorGet(), 0);
    }
    EXPECT_TRUE(Main_SwapFile(main, {Db_Open(other), 1}));
    // One from MakeFile and the thousand entered.
    EXPECT_EQ(Ind_GetCount(*Db_Open(paths[0])), 1001u);
}

// The desktop's session ends: nobody is asked, everything is saved.
TEST_F(ShellTest, EndOfSession) {
    Open(MakeFile());
    Undo_BeginAction(*main.app.file, 1);
    Rec_NewInd(*main.app.file, SexMale);
    EXPECT_TRUE(Window_SendMessage(main.app.main_window, WM_QUERYENDSESSION));
    Window_SendMessage(main.app.main_window, WM_ENDSESSION, 1);
    EXPECT_FALSE(main.app.main_window);
    EXPECT_EQ(Ind_GetCount(*Db_Open(paths[0])), 2u);
}

// A stored place that isn't used gives a maximised window.
struct PlaceCase {
    int x, y, width, height;
    bool used;
};

TEST_F(ShellTest, PlaceOfTheWindow) {
    const Rect desktop = Window_DesktopRect();
    // Refused are a place beyond the right edge, a width of 319, and a window that juts out by 4
    // on each side, as a maximised one does. The same size from 0, 0 is taken, so size alone
    // doesn't decide.
    const PlaceCase cases[] = {{10, 20, 500, 400, true},
                               {desktop.right + 1, 20, 500, 400, false},
                               {10, 20, 319, 400, false},
                               {0, 0, desktop.width() + 8, desktop.height() + 8, true},
                               {-4, -4, desktop.width() + 8, desktop.height() + 8, false}};  // maximised
    for (const PlaceCase& test : cases) {
        const std::pair<int, int> values[] = {{442, test.x}, {443, test.y}, {444, test.width}, {445, test.height}};
        for (const auto& [key, value] : values) Ini_PutInt(Label(446), Label(key), value);
        const FramePlace place = Frame_LoadPlace();
        EXPECT_EQ(place.maximized, !test.used) << test.x << " " << test.width;
        // Stored are width and height, compared are right and bottom: 10, 20, 500, 400 becomes 10,
        // 20, 510, 420.
        const Rect expected{test.x, test.y, test.x + test.width, test.y + test.height};
        EXPECT_TRUE(!test.used || place.rect == expected);
    }
    Window_Show(main.app.main_window, SW_RESTORE);
    Window_Move(main.app.main_window, 30, 40, 700, 500);
    Frame_StorePlace(main.app.main_window);
    EXPECT_EQ(Frame_LoadPlace().rect, Window_Rect(main.app.main_window));
}

}  // namespace
