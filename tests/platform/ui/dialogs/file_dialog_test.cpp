// Opening and saving files as their user does it, with a page of the caller's in the dialog.

#include <gtest/gtest.h>

#include <QFileDialog>
#include <QUrl>
#include <filesystem>
#include <fstream>
#include <set>

#include "driver/drive.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/common_dialogs.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/internal/dialog.h"
#include "platform/ui/internal/widget.h"

namespace {

// What the page was told, in order; Hook writes it and the tests compare it.
std::vector<std::string> events;
// Makes Hook turn down the next accepted name; doing so sets it back to false.
bool refuse_once = false;
Window name_field = nullptr;  // of the latest dialog with a page

// The procedure of the caller's page. The page is a child of the file dialog, so the name field,
// the button and the types are reached through its parent.
LResult Hook(Window page, unsigned message, WParam wParam, LParam lParam) {
    const Window dialog = Window_Parent(page);
    switch (message) {
        case WM_INITDIALOG:
            name_field = Dialog_Item(dialog, FILEDLG_NAME);
            // Changes the dialog's own button, so the steps that look for Append or click it show
            // that the page can do this.
            Window_SetText(Dialog_Item(dialog, FILEDLG_OK), u"&Append");
            Window_Hide(Dialog_Item(dialog, FILEDLG_TYPES_LABEL));
            return 1;
        case WM_COMMAND:
            if (LoWord(wParam) == FILEDLG_TYPES)
                events.push_back("type " +
                                 std::to_string(Dialog_SendItem(dialog, FILEDLG_TYPES, CB_GETCURSEL)));
            if (LoWord(wParam) == 999 && HiWord(wParam) == BN_SETFOCUS) events.push_back("focus");
            if (LoWord(wParam) == 999 && HiWord(wParam) == BN_CLICKED) {
                Window_SetText(Dialog_Item(dialog, FILEDLG_NAME), u"found.vkw");
                // Posted and not sent, so the click on the page's button is over before the dialog
                // acts on OK. The upper half of wParam is 0, which is BN_CLICKED.
                Window_PostMessage(dialog, WM_COMMAND, FILEDLG_OK);
            }
            return 0;
        // Comes before the dialog closes, with the chosen path already in the FileDialog. A result
        // other than 0 refuses it and the dialog stays open.
        case FILEDLG_ACCEPT:
            events.push_back("accept " +
                             std::filesystem::path(FromParam<FileDialog>(lParam)->path).filename().string());
            return std::exchange(refuse_once, false);
    }
    return VkwDlg_DefWndProc(page, message, wParam, lParam);
}

class FileDialogs : public testing::Test {
  protected:
    void SetUp() override {
        // The process id keeps test programs that run at the same time out of each other's files.
        folder = std::filesystem::temp_directory_path() / ("vinekeep-files-" + std::to_string(getpid()));
        std::filesystem::create_directories(folder);
        for (const char* name : {"smith.vkw", "found.vkw", "old.ged"}) std::ofstream(folder / name) << "x";
        RegisterClass({.name = "FileOwner", .background = BACKGROUND_WINDOW});
        owner = Window_CreateEx(0, "FileOwner", u"Owner", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 600, 500,
                                nullptr, 0);
        Dialog_ReadTemplate("FilePage", R"(
dialog 300 x 220 "" child
text      -    7   7 280  9  "Which family do you want to append?"
text   1119    0  20 300 170 ""
button  999    7 200  60 14  "&Find file..."
)");
        dialog.owner = owner;
        dialog.folder = folder;
        // Pairs of label and pattern. filter_index counts the pairs from 1, so 2 means the GEDCOM
        // files.
        dialog.filter = u"Family files|*.vkw|GEDCOM files|*.ged|";
        dialog.default_extension = "vkw";
        events.clear();
    }
    void TearDown() override {
        Window_Destroy(owner);
        std::filesystem::remove_all(folder);
    }
    std::string Name() const { return std::filesystem::path(dialog.path).filename(); }

    std::filesystem::path folder;
    Window owner = nullptr;
    FileDialog dialog;
};

TEST_F(FileDialogs, OpensWhatIsThere) {
    dialog.flags = OFN_FILEMUSTEXIST | OFN_PATHMUSTEXIST;
    // There is no file called nobody, so a message comes up and the dialog stays after it. "smith"
    // is then completed to smith.vkw by the default extension.
    Drive_Play("file nobody\nanswer OK\nfile smith");
    EXPECT_EQ(GetOpenFileName(dialog), 1);
    Drive_Finish();
    EXPECT_EQ(dialog.path, (folder / "smith.vkw").string());
    EXPECT_TRUE(Window_IsEnabled(owner));

    // A cancelled dialog must leave the path of the caller alone, even though something was typed.
    const std::string before = dialog.path;
    Drive_Play("type x\nkey Esc 2");
    EXPECT_EQ(GetOpenFileName(dialog), 0);
    Drive_Finish();
    EXPECT_EQ(dialog.path, before);
    // A result of 0 can mean an error or a cancel; 0 here says that it was a cancel.
    EXPECT_EQ(CommDlgExtendedError(), 0);
}

TEST_F(FileDialogs, AFolderThatIsTypedIsEntered) {
    dialog.flags = OFN_PATHMUSTEXIST;
    std::filesystem::create_directories(folder / "1850");
    // "1850" is a folder, so Enter goes into it and does not close the dialog. "nowhere" does not
    // exist and brings a message. Ctrl+A lets jones replace the rejected text, and the file ends
    // up in the folder entered before.
    Drive_Play(
        "type 1850\nkey Enter\ntype nowhere/jones\nkey Enter\nanswer OK\nkey Ctrl+A\ntype jones\nkey Enter");
    EXPECT_EQ(GetSaveFileName(dialog), 1);
    Drive_Finish();
    EXPECT_EQ(dialog.path, (folder / "1850" / "jones.vkw").string());
}

// Qt selects the folders of a typed path in its list, sooner or later.
TEST_F(FileDialogs, ATypedPathCountsWhateverTheListShows) {
    const std::filesystem::path below = folder / "family" / "old";
    std::filesystem::create_directories(below);
    // Ten rounds, since the list may select a folder early or late, and a single round could miss
    // the unlucky moment.
    for (int i = 0; i < 10; ++i) {
        const std::string path = below / ("smith" + std::to_string(i) + ".vkw");
        std::ofstream(path) << "x";
        // Set back so that the typed path leads down through two folders again.
        dialog.folder = folder;
        Drive_Play("file " + path);
        ASSERT_EQ(GetOpenFileName(dialog), 1);
        ASSERT_EQ(dialog.path, path);
    }
    Drive_Finish();
}

TEST_F(FileDialogs, ATypedEndingChoosesTheType) {
    // ".ged" belongs to the second type and chooses it. In "J. Helen" the part after the dot is no
    // known ending, so type 1 stays.
    const std::pair<const char*, int> names[] = {{"Helen.ged", 2}, {"J. Helen", 1}};
    for (const auto& [name, type] : names) {
        dialog.filter_index = 1;
        // Otherwise the result of the round before would be the name that the dialog starts with.
        dialog.path.clear();
        Drive_Play("file " + std::string(name));
        EXPECT_EQ(GetSaveFileName(dialog), 1);
        EXPECT_EQ(dialog.filter_index, type) << name;
        // Compares the beginning alone, because a name without a known ending may get one added.
        EXPECT_EQ(Name().find(name), 0u);
    }
    Drive_Finish();
}

TEST_F(FileDialogs, AsksBeforeItReplaces) {
    dialog.flags = OFN_OVERWRITEPROMPT;
    // smith.vkw exists, and No leads back to the dialog instead of closing it. In "Jones 2.5" the
    // ".5" is not taken for an ending, so .vkw is added.
    Drive_Play("file smith\nanswer No\nfile Jones 2.5");
    EXPECT_EQ(GetSaveFileName(dialog), 1);
    Drive_Finish();
    EXPECT_EQ(Name(), "Jones 2.5.vkw");
}

TEST_F(FileDialogs, ThePageHasItsSay) {
    dialog.template_name = "FilePage";
    dialog.hook = Hook;
    refuse_once = true;
    // The page refuses smith.vkw and the dialog stays open. The click on its button then puts in
    // found.vkw and posts OK, and that one is accepted.
    Drive_Play(
        "expect \"Which family do you want to append?\"\nexpect Append\nfile smith\nclick \"Find file\"");
    EXPECT_EQ(GetOpenFileName(dialog), 1);
    Drive_Finish();
    EXPECT_EQ(Name(), "found.vkw");
    EXPECT_EQ(events, (std::vector<std::string>{"accept smith.vkw", "focus", "accept found.vkw"}));
    EXPECT_FALSE(Window_Is(name_field)) << "else a later widget at its address would take no input";
}

// After a refusal the name is ready to be typed over.
TEST_F(FileDialogs, ThePageLeadsToTheName) {
    dialog.template_name = "FilePage";
    dialog.hook = [](Window page, unsigned message, WParam wParam, LParam lParam) -> LResult {
        // Hook must run first: it decides about the refusal and uses up refuse_once.
        const LResult refused = Hook(page, message, wParam, lParam);
        if (message == FILEDLG_ACCEPT && refused) {
            const Window files = Window_Parent(page);
            // With 1 as the last argument, wParam is the control to go to and not a direction.
            // Going there this way also selects the text, so "found" replaces smith.vkw and is not
            // added to it.
            Window_SendMessage(files, WM_NEXTDLGCTL,
                               reinterpret_cast<WParam>(Dialog_Item(files, FILEDLG_NAME)), 1);
        }
        return refused;
    };
    refuse_once = true;
    dialog.path = (folder / "smith.vkw").string();
    Drive_Play("click Append\ntype found\nkey Enter");
    EXPECT_EQ(GetOpenFileName(dialog), 1);
    Drive_Finish();
    EXPECT_EQ(Name(), "found.vkw");
}

TEST_F(FileDialogs, OffersTheUsersFolders) {
    // Copied, because setenv may make the pointer from getenv invalid.
    const std::string home = std::getenv("HOME") ? std::getenv("HOME") : "";
    // Makes the test folder the home folder, so the expected places are known whoever runs the
    // test. The old value is put back below, since later tests share the environment.
    setenv("HOME", folder.c_str(), 1);
    for (const char* name : {"Documents", "Pictures", "Downloads"})
        std::filesystem::create_directory(folder / name);
    static std::set<std::string> offered;
    // No template is named, yet the hook still gets a page whose parent is the dialog.
    dialog.hook = [](Window page, unsigned message, WParam wParam, LParam lParam) -> LResult {
        if (message == WM_INITDIALOG)
            for (const QUrl& place : Widget_As<QFileDialog>(Window_Parent(page))->sidebarUrls())
                offered.insert(place.fileName().toStdString());
        return Hook(page, message, wParam, lParam);
    };
    Drive_Play("key Esc");
    EXPECT_EQ(GetOpenFileName(dialog), 0);
    Drive_Finish();
    setenv("HOME", home.c_str(), 1);
    for (const std::string& name : {folder.filename().string(), std::string("Documents"),
                                    std::string("Pictures"), std::string("Downloads")})
        EXPECT_TRUE(offered.contains(name)) << name;
}

// Title: folder, name, types with the chosen one marked, and what the button says.
TEST_F(FileDialogs, BeginAsTheirCallerWants) {
    // Static for the sake of the lambda, which captures nothing and writes its description here.
    static std::string shown;
    dialog.hook = [](Window page, unsigned message, WParam wParam, LParam lParam) -> LResult {
        if (message != WM_INITDIALOG) return VkwDlg_DefWndProc(page, message, wParam, lParam);
        const auto& files = *Widget_As<QFileDialog>(Window_Parent(page));
        shown = files.windowTitle().toStdString() + ": " + files.directory().dirName().toStdString() + ", " +
                ToUtf8(Dialog_GetItemText(Window_Parent(page), FILEDLG_NAME)) + ",";
        for (const QString& type : files.nameFilters())
            shown += " " + type.toStdString() + (type.startsWith(files.selectedNameFilter()) ? "*" : "");
        shown += files.acceptMode() == QFileDialog::AcceptSave ? ", saves" : ", opens";
        return 1;
    };
    std::filesystem::create_directories(folder / "below");
    const std::string here = folder.filename();
    // The star follows the GEDCOM files because filter_index is 2.
    const std::string types = "Family files (*.vkw) GEDCOM files (*.ged)*, ";
    dialog.filter_index = 2;
    dialog.title = u"Append a Family";
    // Without a folder, the one in the path is used, and the dialog begins in "below". If both are
    // given, the folder wins and the path lends just its file name.
    const struct {
        std::filesystem::path folder, path;
        bool saves;
        std::string shown;
    } cases[] = {
        {folder, "", false, "Append a Family: " + here + ", , " + types + "opens"},
        {folder, "smith.ged", true, "Append a Family: " + here + ", smith.ged, " + types + "saves"},
        {"", folder / "below" / "new.ged", true, "Append a Family: below, new.ged, " + types + "saves"},
        {folder, folder / "below" / "new.ged", true,
         "Append a Family: " + here + ", new.ged, " + types + "saves"},
    };
    for (const auto& c : cases) {
        dialog.folder = c.folder;
        dialog.path = c.path;
        Drive_Play("key Esc");
        EXPECT_EQ(c.saves ? GetSaveFileName(dialog) : GetOpenFileName(dialog), 0);
        Drive_Finish();
        EXPECT_EQ(shown, c.shown);
        EXPECT_EQ(dialog.path, c.path) << "it was cancelled";
    }
}

TEST_F(FileDialogs, AHookWithoutControlsMayRefuse) {
    dialog.hook = Hook;
    refuse_once = true;
    // The first name is refused though there is no page to see, and the second goes through.
    Drive_Play("file smith.vkw\nfile found.vkw");
    EXPECT_EQ(GetOpenFileName(dialog), 1);
    Drive_Finish();
    EXPECT_EQ(Name(), "found.vkw");
}

TEST_F(FileDialogs, KeysReachThePageAndComeBack) {
    dialog.template_name = "FilePage";
    dialog.hook = Hook;
    // The marked letter belongs to the page's button, not to the dialog around it. Its click puts
    // in found.vkw and posts OK, so this one key ends the dialog.
    Drive_Play("key Alt+F");
    EXPECT_EQ(GetOpenFileName(dialog), 1);
    EXPECT_EQ(Name(), "found.vkw");
    // Tab goes round the whole dialog: by the button once, and on.
    events.clear();
    // Thirteen Tabs must pass button 999 once. If the focus were caught in the page, "focus" would
    // be missing or come again.
    Drive_Play("key Tab 13\nfile smith");
    EXPECT_EQ(GetOpenFileName(dialog), 1);
    Drive_Finish();
    EXPECT_EQ(events, (std::vector<std::string>{"focus", "accept smith.vkw"}));
}

TEST_F(FileDialogs, TellsTheFileType) {
    dialog.template_name = "FilePage";
    dialog.hook = Hook;
    dialog.filter_index = 1;
    Drive_Play("choose #1136 \"GEDCOM files\"\nfile old.ged");
    EXPECT_EQ(GetOpenFileName(dialog), 1);
    Drive_Finish();
    EXPECT_EQ(dialog.filter_index, 2);
    // The list counts its rows from 0 and filter_index from 1, so the same choice is 1 here and 2
    // above.
    EXPECT_EQ(events, (std::vector<std::string>{"type 1", "accept old.ged"}));
}

}  // namespace
