// Changing views, and the ways out of the program.

#include <filesystem>

#include "driver/drive.h"
#include "platform/base/progress.h"
#include "platform/ui/menus/menu.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/desktop_place.h"
#include "shell/files/archive_file.h"
#include "shell/shell_test.h"
#include "shell/window/main_frame.h"
#include "storage/books/books.h"
#include "storage/file/preferences.h"
#include "storage/styles/style.h"
#include "support/full_disk.h"
#include "texts/labels.h"
#include "viewkit/command_ids.h"
#include "viewkit/viewkit_startup.h"

namespace {

// Every kind on every file: what is shown and what the main window believes are the same.
TEST_F(ShellTest, EveryKindOfView) {
    // Kind 21 gets an empty page here, so it counts below as a kind without a view.
    ViewKind_SetMaker({21}, {.page = [](int, AppState&) { return ViewPage(); }});
    // State 0 has no file open, state 1 a file with nobody in it, and state 2 a file with one
    // person.
    for (int state = 0; state < 3; ++state) {
        if (state == 1) Open(MakeFile(With::Nobody));
        if (state == 2) Open(MakeFile());
        for (int kind = 0; kind <= 60; ++kind) {
            Main_ShowView(main, kind, {.check = false});
            const bool blank_form = kind == GroupSheet && state == 1;
            const bool without_person = kind == EmptyView || kind == ArchiveView || blank_form;
            const bool needs_item = kind >= BookIndexView && kind <= TextItemView;
            // Views that need no person come up in each state. The others need one, and some also
            // an item of a book; failing that, the family page takes their place, or the empty
            // view if no file is open. AncestorTree thus gives EmptyView, FamilyPage and
            // AncestorTree in the three states.
            const int expected = without_person || (state == 2 && !needs_item) ? kind
                                 : state                                       ? FamilyPage
                                                                               : EmptyView;
            // The loop runs from 0 to 60 to go past both ends of the kinds that have a view; the
            // numbers outside must leave the empty view and no window.
            const bool has_view = expected > 1 && expected < 60 && expected != 21;
            EXPECT_EQ(main.app.view_kind, has_view ? expected : EmptyView) << kind;
            EXPECT_EQ(main.app.view != nullptr, has_view) << kind;
            EXPECT_EQ(main.focus_pane, main.app.view);
        }
    }
    EXPECT_EQ(Window_GetText(main.app.main_window), File_Title(main.path) + u" - Vinekeep");
}

TEST_F(ShellTest, NothingCoversTheStatusBar) {
    Open(MakeFile());
    Main_ShowView(main, 3);
    // A bar that isn't visible could pass the check below without proving anything.
    ASSERT_TRUE(Window_IsVisible(main.app.format_bar));
    const Rect bar = Window_Rect(main.app.status_bar);
    for (const Window window : {main.app.toolbar, main.app.format_bar})
        EXPECT_TRUE(Rect_Intersect(Window_Rect(window), bar).empty());
}

// A setting leaves them out.
struct ToolbarSetting {
    static void Set(bool on) { Ini_PutBool(Label(Name::ProgramSection), Label(Name::ToolbarsKey), on); }
    ToolbarSetting() { Set(false); }
    ~ToolbarSetting() { Set(true); }
};
// Base classes are built in the order given and destroyed in reverse. The setting is therefore off
// before ShellTest begins and on again only after it has ended.
struct WithoutToolbars : ToolbarSetting, ShellTest {};

TEST_F(WithoutToolbars, TheViewHasTheirRoomAndMenusWork) {
    Open(MakeFile());
    for (const int kind : {AncestorTree, FamilyPage}) {
        Command(Main_GetViewCommand(kind));
        EXPECT_EQ(main.app.view_kind, kind);
        // With no toolbars the view gets the client area from its very top down to the status bar.
        Rect room = Window_ClientRect(main.app.main_window);
        room.bottom -= Window_Rect(main.app.status_bar).height();
        EXPECT_EQ(Main_GetViewArea(main), room);
    }
}

TEST_F(ShellTest, SameViewAgainIsOnlyTold) {
    Open(MakeFile());
    Main_ShowView(main, 3);
    const Window before = main.app.view;
    // Even a page that calls itself empty is not made again: its window stays, and the last
    // message it gets is to go to the current person.
    TestPage::answers[VIEW_IS_EMPTY] = 1;
    TestPage::log.clear();
    Main_ShowView(main, 3);
    EXPECT_EQ(main.app.view, before);
    EXPECT_EQ(TestPage::log.back().first, VIEW_GO_TO_CURRENT);
}

TEST_F(ShellTest, SameViewAgainIsOfWhoeverIsSelected) {
    Open(MakeFile());
    const RecordNo other = Rec_NewInd(*main.app.file, SexMale);
    Main_ShowView(main, 3);
    // The page reports the other person as selected in it. Showing the same kind again must make
    // him the current one.
    TestPage::answers[VIEW_GET_INDIVIDUAL] = other;
    Main_ShowView(main, 3);
    EXPECT_EQ(main.app.individual, other);
}

// What was current comes back with the file.
TEST_F(ShellTest, CloseAndOpenAgain) {
    Open(MakeFile());
    Window_SendMessage(main.app.main_window, WM_CLOSE);
    EXPECT_FALSE(main.app.main_window);
    // Read from the disk again, so this is the person that closing the window stored there, not
    // one left in memory.
    const std::unique_ptr<FamilyFile> file = Db_Open(paths[0]);
    EXPECT_EQ(DBPrefsGetCurrentInd(*file), 1u);
    EXPECT_EQ(Ini_GetString(Label(360), Label(361), {}), ToUtf16(paths[0]));
}

// The file can't be saved: whatever the user does, what he entered is still there.
TEST_F(ShellTest, FullDiskKeepsTheWindowOpen) {
    Open(MakeFile());
    const std::string other = MakeFile();
    Undo_BeginAction(*main.app.file, 1);
    for (int i = 0; i < 1000; ++i) Rec_NewInd(*main.app.file, SexMale);
    {
        // The limit is the size that the file has on the disk, so there is no room for the 1000
        // people added above. It ends with the block.
        const FullDisk full(std::filesystem::file_size(paths[0]));
        Window_SendMessage(main.app.main_window, WM_CLOSE);
        ASSERT_TRUE(main.app.main_window);
        EXPECT_EQ(main.app.view_kind, FamilyPage);
        // Changing to another file would have to save this one first. As that fails, the old file
        // and its view must stay.
        EXPECT_FALSE(Main_SwapFile(main, {Db_Open(other), 1}));
        EXPECT_EQ(main.app.file->path, paths[0]);
        EXPECT_EQ(main.app.view_kind, FamilyPage);
    }
    // With room on the disk again the same change succeeds, and the old file has its first person
    // and the 1000 new ones: 1001.
    EXPECT_TRUE(Main_SwapFile(main, {Db_Open(other), 1}));
    EXPECT_EQ(Ind_GetCount(*Db_Open(paths[0])), 1001u);
}

// The desktop's session ends: nobody is asked, everything is saved.
TEST_F(ShellTest, EndOfSession) {
    Open(MakeFile());
    Undo_BeginAction(*main.app.file, 1);
    Rec_NewInd(*main.app.file, SexMale);
    EXPECT_TRUE(Window_SendMessage(main.app.main_window, WM_QUERYENDSESSION));
    // The 1 says that the session really ends; the query before it only asked whether it may.
    Window_SendMessage(main.app.main_window, WM_ENDSESSION, 1);
    EXPECT_FALSE(main.app.main_window);
    EXPECT_EQ(Ind_GetCount(*Db_Open(paths[0])), 2u);
}

// A long job stands in the middle of an action: half of it must not reach the disk.
TEST_F(ShellTest, EndOfSessionWaitsForLongJobs) {
    Open(MakeFile());
    Undo_BeginAction(*main.app.file, 1);
    Rec_NewInd(*main.app.file, SexMale);
    // A long job counts as running for as long as this object lives, so the end of the session is
    // refused and the action can still be undone.
    const WaitBoxScope busy(262);
    EXPECT_FALSE(Window_SendMessage(main.app.main_window, WM_QUERYENDSESSION));
    EXPECT_TRUE(Undo_CanUndo(*main.app.file));
}

// Back belongs to the user's own file, and the archive viewer gives it back.
TEST_F(ShellTest, ArchiveFileLeavesTheHistoryAlone) {
    Open(MakeFile());
    Main_SetCurrent(main.app, Rec_NewInd(*main.app.file, SexMale), 0);
    Main_ShowView(main, AncestorTree);
    Main_ShowView(main, ArchiveView);
    // Person 99 is chosen because the archive has nobody of that number; person 1 becomes current
    // in his place.
    const ArchiveFile archive{.path = MakeFile(), .number = 7, .individual = 99};
    Window_SendMessage(main.app.main_window, MAIN_OPEN_ARCHIVE_FILE, 0, AsParam(&archive));
    EXPECT_EQ(Window_GetText(main.app.main_window), u"Archive 7");
    EXPECT_EQ(main.app.view_kind, CustomReport) << "the archive has no such person: all are listed";
    EXPECT_EQ(main.app.individual, 1u);
    // The user's own places must not be reached from here, so Back does nothing that would leave
    // the archive.
    Command(CommandBack);
    EXPECT_TRUE(main.app.archive_mode);

    // In archive mode this command closes the archive and opens the user's file again. The next
    // Back then finds the tree of person 2, which was shown before the archive.
    Command(CommandArchive);
    EXPECT_FALSE(main.app.archive_mode);
    EXPECT_EQ(main.app.file->path, paths[0]);
    Command(CommandBack);
    EXPECT_EQ(main.app.view_kind, AncestorTree);
    EXPECT_EQ(main.app.individual, 2u);
}

// What a view still stores when it is closed must go into the file that it shows.
TEST_F(ShellTest, AViewIsClosedWhileItsFileIsOpen) {
    Open(MakeFile());
    const std::string own = paths[0], disc = MakeFile();
    std::vector<std::string> closed;
    // Notes which file is open at the moment when a view's window is destroyed. Going into the
    // archive closes a view of the own file, and coming back closes one of the archive.
    TestPage::on_message = [&](unsigned message) {
        if (message == WM_DESTROY) closed.push_back(main.app.file->path);
    };
    Main_OpenArchiveFile(main, {.path = disc, .number = 7, .individual = 1});
    Command(CommandArchive);
    EXPECT_EQ(closed, (std::vector{own, disc}));
    // The lambda refers to variables of this test, so it must be gone before they are.
    TestPage::on_message = nullptr;
}

TEST_F(ShellTest, BackLeadsToTheBookThatWasShown) {
    Open(MakeFile());
    FamilyFile& file = *main.app.file;
    const RecordNo settings = Style_GetPermanent(file, PermBooks);
    const RecordNo books[] = {Book_New(file, u"Smiths"), Book_New(file, u"Bergs")};
    for (const RecordNo book : books) {
        // The books view takes its book from this setting. Kind and person are the same for both
        // visits, so Back can tell them apart only if the place remembers the book.
        Style_SetValue(file, settings, Opt::CurrentBook, book);
        Main_ShowView(main, BooksView);
        Main_ShowView(main, FamilyPage);
    }
    std::vector<RecordNo> shown;
    // Four steps lead over a book, the family page, the other book and the family page again. Only
    // the books are noted, the latest first.
    for (int i = 0; i < 4; ++i) {
        Command(CommandBack);
        if (main.app.view_kind == BooksView)
            shown.push_back(Style_GetValue(file, settings, Opt::CurrentBook));
    }
    EXPECT_EQ(shown, (std::vector{books[1], books[0]}));
}

// Nobody tells the main window when Undo takes a new person away again.
TEST_F(ShellTest, BackNeverShowsWhoGotAFreedNumber) {
    Open(MakeFile());
    FamilyFile& file = *main.app.file;
    Undo_BeginAction(file, 1);
    const RecordNo added = Rec_NewInd(file, SexMale);
    Main_SetCurrent(main.app, added, 0);
    Main_ShowView(main, AncestorTree);
    Main_SetCurrent(main.app, 1, 0);
    Main_ShowView(main, OutlineTree);
    Undo_Toggle(file);
    // The main window doesn't hear of the undo. This command in between is its chance to drop the
    // person from the history before her number is given out again.
    Command(CommandZoom);
    Undo_BeginAction(file, 1);
    // If the number weren't used again, the test would prove nothing.
    ASSERT_EQ(Rec_NewInd(file, SexFemale), added);
    Command(CommandBack);
    EXPECT_EQ(main.app.view_kind, OutlineTree) << "she was on the page before it, too";
    EXPECT_EQ(main.app.individual, 1u);
}

// `used` is false where the stored place has to be given up; the window then comes up maximized.
struct PlaceCase {
    int x, y, width, height;
    bool used;
};

TEST_F(ShellTest, PlaceOfTheWindow) {
    const Rect desktop = Window_DesktopRect();
    // 9 pixels left on the desktop are enough, one pixel beyond its edge is not. A width of 319 is
    // too small. A window 8 pixels larger than the desktop is used at 0, 0 but not at -4, -4.
    const PlaceCase cases[] = {{10, 20, 500, 400, true},
                               {desktop.right - 9, 20, 500, 400, true},  // nearly outside
                               {desktop.right + 1, 20, 500, 400, false},
                               {10, 20, 319, 400, false},
                               {0, 0, desktop.width() + 8, desktop.height() + 8, true},
                               {-4, -4, desktop.width() + 8, desktop.height() + 8, false}};  // maximised
    for (const PlaceCase& test : cases) {
        const std::pair<int, int> values[] = {
            {442, test.x}, {443, test.y}, {444, test.width}, {445, test.height}};
        for (const auto& [key, value] : values) Ini_PutInt(Label(446), Label(key), value);
        const WindowPlace place = Frame_LoadPlace();
        EXPECT_EQ(place.maximized, !test.used) << test.x << " " << test.width;
        const Rect stored{test.x, test.y, test.x + test.width, test.y + test.height};
        // A place that is used may still be moved: what comes back is the stored rectangle after
        // Window_OnDesktop, not always the stored one itself.
        EXPECT_TRUE(!test.used || place.rect == Window_OnDesktop(stored));
        EXPECT_LE(place.rect.right, desktop.right);
    }
    // Restored first, so that the move applies to an ordinary window and the place read back can
    // equal its rectangle.
    Window_Show(main.app.main_window, SW_RESTORE);
    Window_Move(main.app.main_window, 30, 40, 700, 500);
    Frame_StorePlace(main.app.main_window);
    EXPECT_EQ(Frame_LoadPlace().rect, Window_Rect(main.app.main_window));
}

TEST_F(ShellTest, TheDesktopsChangesWaitUntilNoDialogIsOpen) {
    Open(MakeFile());
    const Window view = main.app.view;
    constexpr int window_metrics = 42;
    // Handling this must not touch the view yet, not even when the messages it leaves behind are
    // served by the loop below.
    Window_SendMessage(main.app.main_window, WM_WININICHANGE, window_metrics);
    for (Message message; Message_Peek(message);) Message_Process(message);  // as a dialog's loop does
    EXPECT_EQ(main.app.view, view);
    // Now the message is served by Run and not by a dialog's loop, and the old window of the view
    // has to go.
    Window_PostMessage(main.app.main_window, MAIN_APPLY_SETTINGS);
    Run();
    EXPECT_FALSE(Window_Is(view));
}

TEST_F(ShellTest, TheIndexKnowsTheView) {
    Viewkit_Startup();
    Open(MakeFile());
    Ind_SetName(*main.app.file, 1, IND_NAME, Name_SetText(u"Ann Lee"));
    // Two marriages give the second question in the script something to choose from.
    for (int i = 0; i < 2; ++i) Rec_AddMarriage(*main.app.file, 1, Rec_NewMrg(*main.app.file), false);
    Main_ShowView(main, MarriageFactsPage);
    // Cleared so that the count below covers the index command alone, in which the view must not
    // get VIEW_MAKE_CURRENT.
    TestPage::log.clear();
    Drive_Play("key Enter\nkey Home\nkey Enter");  // the person, then which of her marriages
    Main_SendCommand(main, CommandIndex);
    Drive_Finish();
    EXPECT_EQ(main.app.marriage, Rec_GetMarriage(*main.app.file, 1, 1));
    EXPECT_EQ(std::ranges::count(TestPage::log, VIEW_MAKE_CURRENT, &std::pair<unsigned, WParam>::first), 0);

    // The menu follows the view as well: on the map this command has a text of its own.
    Main_ShowView(main, MapView);
    EXPECT_EQ(GetMenuString(GetMenu(main.app.main_window), CommandMaximumWidths, MF_BYCOMMAND),
              u"Map Size and &Area...");
}

TEST_F(ShellTest, TheIndexBeginsWithTheSelectedPersonAndCancelChangesNothing) {
    Viewkit_Startup();
    Open(MakeFile());
    Rec_NewInd(*main.app.file, SexMale);
    // A view in which somebody else is selected.
    Window_SetProcedure(main.app.view, [](Window window, unsigned message, WParam wParam, LParam lParam) {
        if (message == VIEW_MAKE_CURRENT) Main_GetAppState(Window_Parent(window))->individual = 2;
        return TestPage::WndProc(window, message, wParam, lParam);
    });
    // Asking the view for its selection has already made person 2 current when the list opens, so
    // Esc has to bring back person 1.
    Drive_Play("key Esc");
    Main_SendCommand(main, CommandIndex);
    Drive_Finish();
    EXPECT_EQ(main.app.individual, 1u);
    Drive_Play("key Enter");  // the list begins with whoever is selected
    Main_SendCommand(main, CommandIndex);
    Drive_Finish();
    EXPECT_EQ(main.app.individual, 2u);
}

}  // namespace
