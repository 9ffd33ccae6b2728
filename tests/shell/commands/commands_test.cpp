// Where commands go, and what may run when.

#include "model/people/deletion.h"
#include "platform/base/progress.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/menus/menu.h"
#include "platform/ui/windows/input.h"
#include "shell/files/archive_file.h"
#include "shell/help/help_mode.h"
#include "shell/shell_test.h"
#include "storage/styles/view_type.h"
#include "support/kept_text.h"
#include "viewkit/view/view_base.h"

namespace {

using Told = std::vector<std::pair<unsigned, WParam>>;

constexpr int kOfView = 799;  // only views know it

// The view is asked before its pending edit is stored, and after it; only then does the command run.
TEST_F(ShellTest, OrderOfACommand) {
    Open(MakeFile());
    TestPage::log.clear();
    Main_SendCommand(main, kOfView);
    EXPECT_EQ(TestPage::log, (Told{{VIEW_TAKES_COMMAND, kOfView},
                                   {VIEW_COMMIT, 0},
                                   {VIEW_TAKES_COMMAND, kOfView},
                                   {WM_COMMAND, kOfView}}));

    TestPage::answers[VIEW_TAKES_COMMAND] = 1;
    TestPage::log.clear();
    Main_SendCommand(main, 202);  // the main window's, but the view claims it
    // A claim at the first question skips both the commit and the second question, so two messages
    // remain of the four above.
    EXPECT_EQ(TestPage::log, (Told{{VIEW_TAKES_COMMAND, 202}, {WM_COMMAND, 202}}));
}

// What is being typed is wrong: the command doesn't run, and the user is led to the mistake.
TEST_F(ShellTest, FailedCommitStopsTheCommand) {
    Open(MakeFile());
    TestPage::answers[VIEW_COMMIT] = 0;
    TestPage::log.clear();
    Main_SendCommand(main, 202);
    Run();
    // The first commit is refused, so neither a second question nor WM_COMMAND follows. The
    // commits with 3, 2 and 1 come after it, in that order, by the time Run returns.
    EXPECT_EQ(TestPage::log, (Told{{VIEW_TAKES_COMMAND, 202},
                                   {VIEW_COMMIT, 0},
                                   {VIEW_COMMIT, 3},
                                   {VIEW_COMMIT, 2},
                                   {VIEW_COMMIT, 1}}));
    EXPECT_EQ(main.app.view_kind, FamilyPage);
    Window_SendMessage(main.app.main_window, WM_CLOSE);
    EXPECT_TRUE(main.app.file);
    TestPage::answers.clear();
}

TEST_F(ShellTest, CommandsWaitForLongJobs) {
    Open(MakeFile());
    // Lives until the test ends, so both messages below arrive while the job is on. Neither gets
    // as far as asking the view, and SC_CLOSE leaves the window there.
    const WaitBoxScope busy(262);
    TestPage::log.clear();
    Main_SendCommand(main, kOfView);
    Window_SendMessage(main.app.main_window, WM_SYSCOMMAND, SC_CLOSE);
    EXPECT_TRUE(TestPage::log.empty());
    EXPECT_TRUE(main.app.main_window);
}

// A chart in which the first two people are selected.
LResult SelectsTwo(Window window, unsigned message, WParam wParam, LParam lParam) {
    // The asker passes the flag in wParam, and the view sets it on records 1 and 2 itself instead
    // of returning a list.
    if (message == VIEW_MARK_SELECTED) {
        FamilyFile& file = *View_GetState(window)->owner->file;
        for (const RecordNo person : {1, 2}) Ind_SetFlag(file, person, static_cast<FIELDCODE>(wParam), true);
        return 0;
    }
    return View_DefWndProc(window, message, wParam, lParam);
}

TEST_F(ShellTest, DeletesWhoeverIsSelected) {
    constexpr int list = 9;
    ViewKind_SetMaker({list},
                      {.record =
                           [](int type, AppState& workspace) {
                               auto view = std::make_unique<ViewState>();
                               View_InitState(*view, type, &workspace);
                               return view;
                           },
                       .create = [](ViewState& view) { return View_CreateWindow(view, SelectsTwo); }});
    // Lets deletions reach the main window's state, which holds the number of the current person
    // and must not go on naming one who is gone.
    Rec_AddDeletionListener(Main_ForgetRecord);
    SetGlobalWnd(main.app.main_window);
    Open(MakeFile());
    Rec_NewInd(*main.app.file, SexMale);
    Main_ShowView(main, list);
    answer = IDYES;
    Main_SendCommand(main, 254);
    EXPECT_EQ(Ind_GetCount(*main.app.file), 2u) << "somebody must be left";
    const RecordNo third = Rec_NewInd(*main.app.file, SexMale);
    Main_SendCommand(main, 254);
    // With a third person the same selection may go: 3 - 2 = 1 is left, and the current person is
    // now that one.
    EXPECT_EQ(Ind_GetCount(*main.app.file), 1u);
    EXPECT_EQ(main.app.individual, third);
    Main_SendCommand(main, 120);
    EXPECT_EQ(Ind_GetCount(*main.app.file), 3u);
    EXPECT_EQ(main.app.individual, 1u);
    SetGlobalWnd(nullptr);
}

TEST_F(ShellTest, AFileThatIsSearchedForOrCannotBeChangedIsNotWrittenAnew) {
    const std::string searched = MakeFile(), read_only = MakeFile();
    File_SetReadOnly(read_only, true);
    // Two reasons for one outcome: the first file can be changed but is shown in a report that
    // searches it, the second is read-only and shown in a tree.
    for (const auto& [path, kind] : {std::pair(searched, KinseekerReport), {read_only, AncestorTree}}) {
        Open(path);
        Main_ShowView(main, kind);
        const FamilyFile* before = main.app.file.get();
        boxes.clear();
        Command(CommandCompact);
        EXPECT_EQ(boxes.size(), 1u) << kind;
        EXPECT_EQ(main.app.file.get(), before) << kind;
        EXPECT_EQ(main.app.view_kind, kind);
    }
}

// In help mode a command tells about itself.
TEST_F(ShellTest, HelpMode) {
    Open(MakeFile());
    std::vector<LParam> topics;
    main.show_help = [&](LParam topic) { topics.push_back(topic); };
    Help_Begin(main);
    // Help mode lasts for one command: this 202 only adds topic 202 and the page stays, while the
    // next 202 runs and shows view 3.
    Main_SendCommand(main, 202);
    EXPECT_EQ(main.app.view_kind, FamilyPage);
    Main_SendCommand(main, 202);
    EXPECT_EQ(main.app.view_kind, 3);
    Help_Begin(main);
    Window_SendMessage(main.app.main_window, WM_LBUTTONDOWN);
    EXPECT_EQ(topics, (std::vector<LParam>{202, HelpOnProgram}));
}

// The same rules hold for menus, keys and toolbars. What changes data must never run on a file that can't be
// changed.
TEST_F(ShellTest, WhatMayRun) {
    constexpr int commands[] = {100, 101, 109, 201, 202, 206, 251, 420, 707};
    const auto enabled = [&] {
        std::string all;
        for (const int command : commands)
            if (Main_IsCommandEnabled(main, command)) all += std::to_string(command) + " ";
        return all;
    };
    EXPECT_EQ(enabled(), "100 101 109 ");
    Open(MakeFile(With::Nobody));
    EXPECT_EQ(enabled(), "100 101 109 201 420 707 ");
    Open(MakeFile());
    EXPECT_EQ(enabled(), "100 101 109 201 202 206 251 420 707 ");
    Main_ShowView(main, 56);  // the map changes nobody
    EXPECT_EQ(enabled(), "100 101 109 201 202 206 420 707 ");

    const std::string read_only = MakeFile();
    File_SetReadOnly(read_only, true);
    Open(read_only);
    EXPECT_EQ(enabled(), "100 101 109 201 202 206 ");
    TestPage::log.clear();
    TestPage::answers[VIEW_TAKES_COMMAND] = 1;
    // The view would claim 251, yet it isn't even asked: whether a command may run is settled
    // before the view has a say.
    Main_SendCommand(main, 251);
    EXPECT_TRUE(TestPage::log.empty());

    TestPage::answers.clear();
    Main_OpenArchiveFile(main, {.path = MakeFile(), .individual = 1});
    EXPECT_EQ(enabled(), "109 201 202 206 ");
}

// In this order: without a file, in a file of nobody, of one person, on a page about him, on the map, in a
// file that can't be changed, and in an archive's.
TEST_F(ShellTest, EachCommandRunsWhereItCouldBefore) {
    std::map<int, std::string> where;
    const auto note = [&](char letter) {
        // Each call adds one character to every number's string, so a position stands for a state.
        // After the seven calls, "-f....." means that a command runs without a file and in a file
        // of nobody, and nowhere else.
        for (int command = 0; command < 900; ++command)
            where[command] += Main_IsCommandEnabled(main, command) ? letter : '.';
    };
    note('-');
    Open(MakeFile(With::Nobody));
    note('f');
    Open(MakeFile());
    note('p');
    Main_ShowView(main, AddressPage);
    note('a');
    Main_ShowView(main, MapView);
    note('m');
    const std::string read_only = MakeFile();
    File_SetReadOnly(read_only, true);
    Open(read_only);
    note('r');
    Open(MakeFile());
    Main_OpenArchiveFile(main, {.path = MakeFile(), .individual = 1});
    note('x');
    std::string all;
    for (const auto& [command, letters] : where) {
        // Number 0 serves as the pattern of a number that means nothing, so whatever behaves like
        // it is left out. Its own line stays and shows that pattern in the kept text.
        if (command && letters == where[0]) continue;  // no command
        // Help texts are numbered by command from 3320 on, so 202 has text 3522.
        const std::u16string help = String_Load(3320 + static_cast<std::uint32_t>(command));
        all += letters + " " + std::to_string(command) + " " + ToUtf8(help) + "\n";
    }
    ExpectAsKept("commands", all);
}

// Menus follow the table, keys follow the menus.
TEST_F(ShellTest, MenuShowsTheState) {
    Open(MakeFile());
    Main_ShowView(main, 47);
    const Menu bar = GetMenu(main.app.main_window);
    const Menu view = GetSubMenu(bar, 2);
    Window_SendMessage(main.app.main_window, WM_INITMENUPOPUP, reinterpret_cast<WParam>(view), 2);
    Menu trees = nullptr;
    // The submenu is found by what it holds, as GetMenuState is negative where 412 is absent. The
    // item that leads to it must be checked too, not just 412 inside.
    for (int i = 0; i < GetMenuItemCount(view); ++i)
        if (GetMenuState(GetSubMenu(view, i), 412, MF_BYCOMMAND) >= 0) {
            trees = GetSubMenu(view, i);
            EXPECT_EQ(GetMenuState(view, i, MF_BYPOSITION), MF_POPUP | MF_CHECKED);
        }
    Window_SendMessage(main.app.main_window, WM_INITMENUPOPUP, reinterpret_cast<WParam>(trees), 0);
    EXPECT_EQ(GetMenuState(trees, 412, MF_BYCOMMAND), MF_CHECKED);
    EXPECT_EQ(GetMenuState(trees, 202, MF_BYCOMMAND), 0);

    // A marriage has two pages, a person five.
    EXPECT_EQ(GetMenuState(view, 390, MF_BYCOMMAND), 0);
    TestPage::answers[VIEW_SHOWS_FAMILY] = 1;
    Window_SendMessage(main.app.main_window, WM_INITMENUPOPUP, reinterpret_cast<WParam>(view), 2);
    // -1 means the item is gone, not just grey, while 0 means it is there, enabled and unchecked.
    EXPECT_EQ(GetMenuState(view, 390, MF_BYCOMMAND), -1);
    EXPECT_EQ(GetMenuState(view, 395, MF_BYCOMMAND), 0);
    TestPage::answers.clear();
    Window_SendMessage(main.app.main_window, WM_INITMENUPOPUP, reinterpret_cast<WParam>(view), 2);
    EXPECT_EQ(GetMenuState(view, 394, MF_BYCOMMAND), 0);
}

TEST_F(ShellTest, MoreAboutAndScrapbookFollowTheUser) {
    Open(MakeFile());
    const std::array<int, 3> pages[] = {{CommandMedicalPage, CommandMoreIndividual, MedicalPage},
                                        {CommandLineagePage, CommandMoreIndividual, LineagePage},
                                        {CommandFactsPage, CommandMoreIndividual, FactsPage},
                                        {CommandMarriageNotesPage, CommandMoreMarriage, MarriageNotesPage},
                                        {CommandMarriageFactsPage, CommandMoreMarriage, MarriageFactsPage}};
    for (const auto& [shows, shows_last, kind] : pages) {
        // Each row shows a page, leaves it for the family page and must get back to it by the More
        // command, which has to remember the last one. The + 0 turns the enumerator into an int,
        // since the elements of the braced list must have one type.
        for (const int command : {shows, CommandFamilyPage + 0, shows_last}) Command(command);
        EXPECT_EQ(main.app.view_kind, kind);
    }
    Command(CommandMarriageScrapbook);
    EXPECT_EQ(main.app.view_kind, ScrapbookView);
    EXPECT_TRUE(main.app.scrapbook_of_marriage);
    TestPage::log.clear();
    Command(CommandScrapbook);  // the scrapbook itself changes over
    EXPECT_EQ(TestPage::log.back(), (std::pair<unsigned, WParam>{WM_COMMAND, CommandScrapbook}));
}

// Any number may arrive, from old settings, other parts, or other programs.
TEST_F(ShellTest, NoCommandCrashes) {
    // Dialogs that open are cancelled, or declined where they want an answer.
    Timer_Set(main.app.main_window, 1, 5, [](Window window, int) {
        // A modal dialog keeps Main_SendCommand from returning, so a timer has to close it from
        // within the dialog's own loop. Without a dialog, the window is its own last popup. The
        // answer is posted, so the dialog handles it after this callback is done.
        const Window popup = Window_LastActivePopup(window);
        if (popup == window) return;
        const Window no = Dialog_Item(popup, IDNO);
        Window_PostMessage(popup, WM_COMMAND, no && Window_IsVisible(no) ? IDNO : IDCANCEL);
    });
    for (const int edition : {0, 1, 2, 3, 4, 11}) {
        Vkw_RegisterVersion(edition);
        // State 0 opens nothing, 1 a file of nobody, 2 one with people, 3 one that is read-only.
        // Later editions therefore begin with whatever the one before left open. In all, 6 * 4 *
        // 899 = 21576 commands are sent.
        for (int state = 0; state < 4; ++state) {
            if (state == 1) Open(MakeFile(With::Nobody));
            if (state >= 2) {
                const std::string path = MakeFile();
                File_SetReadOnly(path, state == 3);
                Open(path);
            }
            for (int command = 0; command < 900; ++command) {
                if (command == 109) continue;  // Exit
                // The answer doesn't matter here: the command is sent even where it is disabled,
                // as a stray message would be.
                Main_IsCommandEnabled(main, command);
                Main_SendCommand(main, command);
            }
            // Handles what the commands have posted before the window is checked. ASSERT ends the
            // test there, as the remaining rounds need a window.
            Run();
            ASSERT_TRUE(main.app.main_window);
        }
    }
}

}  // namespace
