// The file that the program begins with, and its editions.

#include <filesystem>
#include <fstream>

#include "driver/drive.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "shell/shell_test.h"
#include "shell/start/edition.h"
#include "shell/start/splash.h"
#include "shell/window/main_frame.h"
#include "storage/styles/view_type.h"
#include "support/kept_text.h"
#include "texts/labels.h"

namespace {

// Points HOME to a temporary folder, so that the documents folder lies there too. The base
// constructor has already made the window by then, so only what is looked up later follows the new
// HOME.
class Startup : public ShellTest {
  protected:
    Startup() {
        std::filesystem::create_directories(home);
        setenv("HOME", home.c_str(), 1);
    }
    // Runs before the base destructor ends the window, so tests that open files in this folder
    // close them themselves.
    ~Startup() override { std::filesystem::remove_all(home); }

    // Begins anew as the program does at its start, with the given file name or none. The boxes
    // are emptied after closing, so that only messages of this start are counted. The steps must
    // be laid out before the command is sent, because its dialogs wait for them.
    void Start(const std::string& named, const std::string& steps = {}) {
        Main_CloseAll(main);
        boxes.clear();
        main.first_file = named;
        Drive_Play(steps);
        Main_SendCommand(main, CommandOpenFirstFile);
        Drive_Finish();
    }
    std::string Shown() const { return main.app.file ? main.app.file->path : "nothing"; }

    const std::string home = File_TempFile("home");
};

// Each case gives the file named, whether the last file may be reopened, the steps for dialogs,
// the file shown at the end and the number of messages. A file that can't be opened costs one
// message; then either the last file opens or the user is asked, and Cancel leaves nothing open.
TEST_F(Startup, WhichFile) {
    const std::string last = MakeFile(), blanks = home + "/The \"Smith\" family.vkw",
                      damaged = home + "/old.fbk";
    std::filesystem::copy_file(MakeFile(), blanks);
    std::ofstream(damaged) << "damaged";
    // Fills up with b to the exact length. With a home of 20 characters the folder part has 122,
    // so a length of 259 takes 133 letters b and 4 for the ending. The length must exceed the
    // folder part by at least 4, as the subtraction is unsigned. Files are overwritten because one
    // length is asked for twice.
    const auto of_length = [&](std::size_t length) {
        std::string path = home + "/" + std::string(100, 'a') + "/";
        std::filesystem::create_directories(path);
        path += std::string(length - path.size() - 4, 'b') + ".vkw";
        std::filesystem::copy_file(last, path, std::filesystem::copy_options::overwrite_existing);
        return path;
    };
    const char* const chooses = "expect \"Open Family File\"\nclick Cancel";
    const struct {
        std::string named;
        bool reopens;
        std::string steps;
        std::string shown;
        std::size_t messages;
    } cases[] = {{"", true, "", last, 0},
                 {blanks, true, "", blanks, 0},
                 {of_length(259), true, "", of_length(259), 0},
                 {of_length(260), true, "", last, 1},
                 {home + "/gone.vkw", true, chooses, "nothing", 1},
                 {damaged, true, "click Save\nclick Cancel", "nothing", 1},
                 {"", false, chooses, "nothing", 0}};
    for (const auto& test : cases) {
        // Written anew for each case, so that none depends on the file or folder which an earlier
        // one left in the settings.
        Ini_PutString(Label(Name::LastFileSection), Label(Name::LastFileKey), ToUtf16(last));
        Ini_PutString(Label(Name::LastFolderSection), Label(Name::LastFolderKey), ToUtf16(home + "/"));
        Ini_PutBool(Label(Name::ProgramSection), Label(Name::LastFileKey), test.reopens);
        Start(test.named, test.steps);
        EXPECT_EQ(Shown(), test.shown) << test.named;
        EXPECT_EQ(main.app.view_kind, main.app.file ? FamilyPage : EmptyView) << test.named;
        EXPECT_EQ(boxes.size(), test.messages) << test.named;
    }
    // The file is closed before its folder is deleted, and the setting goes back to true for later
    // tests.
    Main_CloseAll(main);
    Ini_PutBool(Label(Name::ProgramSection), Label(Name::LastFileKey), true);
}

TEST_F(Startup, TheSplashTakesNoKey) {
    Splash_Show(main);
    Start(MakeFile());
    // The splash was shown first, yet the keyboard belongs to the view.
    EXPECT_EQ(Focus_Get(), main.app.view);
    const Rect area = Main_GetViewArea(main), card = Window_Rect(main.splash);
    // The view area is relative to the main window but the card's rectangle is on the screen, so
    // the corner is converted before they are compared.
    const Point end = Window_ToScreen(main.app.main_window, {area.right, area.bottom});
    EXPECT_EQ(end.x - card.right, end.y - card.bottom) << "it lies in the corner";
    EXPECT_GT(end.x, card.right);
    Drive_Play("key Ctrl+Shift+F5");  // tells the file's version
    // Looks every 5 milliseconds whether the key has brought up its message, and only then ends
    // the loop. Without it the loop would have nothing to stop it.
    Timer_Set(main.app.main_window, 1, 5, [&](Window, int) {
        if (!boxes.empty()) Message_PostQuit(0);
    });
    App_RunLoop(main);
    EXPECT_FALSE(Window_Is(main.splash));

    Ini_PutBool(Label(Name::ProgramSection), "Splash", false);
    Splash_Show(main);
    EXPECT_FALSE(Window_Is(main.splash));
    Ini_PutBool(Label(Name::ProgramSection), "Splash", true);
}

TEST_F(Startup, TheSplashStaysInItsCorner) {
    Open(MakeFile());
    Splash_Show(main);
    for (const Size size : {Size{1000, 700}, {800, 560}}) {
        Window_Move(main.app.main_window, 0, 0, size.cx, size.cy);
        // Each size comes with another kind of view, so the card must follow both the window and
        // the view area.
        Main_ShowView(main, size.cx == 1000 ? AncestorTree : NotesPage);
        const Point corner = Window_ToScreen(main.app.main_window, {0, 0});
        const Rect view = Main_GetViewArea(main).moved(corner.x, corner.y), card = Window_Rect(main.splash);
        EXPECT_EQ(view.right - card.right, 12);
        EXPECT_EQ(view.bottom - card.bottom, 12);
    }
    Window_Destroy(main.splash);
}

// The archive edition forgets its file at every end. What the user entered in it is never thrown away.
TEST_F(Startup, ViewersMakeTheirOwnFile) {
    Vkw_RegisterVersion(EditionArchive);
    const std::string first = Desktop_DocumentsFolder() + "My Family.vkw";
    // Stops here if the documents folder lies elsewhere, before any file is made in the user's
    // real one.
    ASSERT_TRUE(first.starts_with(home));
    // Clears the last file from the settings, so that the start can't simply reopen it.
    const auto restart = [&] {
        Ini_PutString(Label(Name::LastFileSection), Label(Name::LastFileKey), {});
        Start({});
        EXPECT_EQ(main.app.view_kind, ArchiveView);
        return Shown();
    };
    EXPECT_EQ(restart(), first);
    EXPECT_EQ(restart(), first);
    // The first file stays in use while it is empty. Once it holds a person the next start must
    // make another, and that person must still be found in the old file.
    Rec_NewInd(*main.app.file, SexMale);
    EXPECT_EQ(restart(), Desktop_DocumentsFolder() + "My Family 2.vkw");
    EXPECT_EQ(Ind_GetCount(*Db_Open(first)), 1u);
    Main_CloseAll(main);
}

// What each edition is called on, shows while it starts, and doesn't offer.
TEST_F(Startup, EditionsAreAsBefore) {
    std::string all;
    // Adding 0 gives each element the type int, since the list needs a single type.
    for (const int edition : {0, EditionDisc + 0, EditionViewer + 0, EditionSmallViewer + 0,
                              EditionArchive + 0, EditionSleuth + 0}) {
        // The traits and the left-out commands are read for the edition registered last, so this
        // comes first in each round.
        Vkw_RegisterVersion(edition);
        const EditionTraits traits = Edition_Traits();
        all += std::to_string(edition) + " " + ToUtf8(Vkw_GetAppName()) + ", *." + traits.extension + ", " +
               traits.menu + ", " + traits.picture + (traits.is_viewer ? ", a viewer" : "") +
               (traits.few_preferences ? ", few preferences" : "") +
               (traits.custom_toolbar ? ", a toolbar of the user's own" : "") + "\n";
        for (const int text : traits.splash) all += "  " + ToUtf8(String_Trim(String_Load(text))) + "\n";
        // A command's words are the text numbered 3320 plus the command, so command 5 would have
        // text 3325.
        for (const int command : Edition_LeftOutCommands())
            all += "  without: " + ToUtf8(String_Load(3320 + command)) + "\n";
    }
    Vkw_RegisterVersion(0);
    ExpectAsKept("editions", all);
}

}  // namespace
