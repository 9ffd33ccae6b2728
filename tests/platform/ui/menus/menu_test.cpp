// Menus and accelerators, used by the scripted user.

#include "platform/ui/menus/menu.h"

#include <gtest/gtest.h>

#include <QAction>
#include <QActionGroup>
#include <QApplication>
#include <QMenuBar>

#include "driver/drive.h"
#include "platform/ui/drawing/device.h"
#include "platform/ui/windows/input.h"

namespace {

// SourceCommand has to be the number that the loaded accelerator table gives to Ctrl+S, or the
// last test would wait for a command that never comes.
constexpr int Open = 101, Save = 102, Recent = 103, Undo = 104, SourceCommand = 216;

// Shared between MainProc, which fills it, and the tests, which read it. SetUp puts it back to its
// defaults, so no test sees the commands of another.
struct Log {
    std::vector<int> commands;
    std::string asked;  // B the menu bar, P a popup
    // Takes effect only when a popup is asked about, because MainProc applies it in
    // WM_INITMENUPOPUP.
    bool grey_save = false;
} got;

LResult MainProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    switch (message) {
        case WM_COMMAND: got.commands.push_back(LoWord(wParam)); return 0;
        case WM_INITMENU: got.asked += 'B'; return 0;
        case WM_INITMENUPOPUP: {
            const Menu popup = reinterpret_cast<Menu>(wParam);
            got.asked += 'P';
            // Done for whichever popup is about to open, whether it has these items or not. The
            // popup with the recent files is then recognised by the command of its first item.
            for (const int item : {Save, SourceCommand})
                EnableMenuItem(popup, item, got.grey_save ? MF_GRAYED : MF_ENABLED);
            // Refilled each time it opens.
            if (GetMenuItemId(popup, 0) == Recent)
                ModifyMenu(popup, 0, MF_BYPOSITION, Recent, u"Smith family");
            return 0;
        }
        // Gives the script a text in the window to wait for before it touches the menu.
        case WM_PAINT: {
            PaintDevice paint(window);
            DC_ExtTextOut(paint, 20, 20, 0, nullptr, u"Family of Anna Smith");
            return 0;
        }
    }
    return Window_DefProc(window, message, wParam, lParam);
}

class Menus : public testing::Test {
  protected:
    void SetUp() override {
        got = {};
        RegisterClass({.name = "MenuTest", .background = BACKGROUND_WINDOW, .procedure = MainProc});
        bar = CreatePopupMenu();
        const Menu file = CreatePopupMenu(), recent = CreatePopupMenu();
        AppendMenu(bar, MF_POPUP, file, u"&File");
        AppendMenu(file, 0, Open, u"&Open...\tCtrl+O");
        AppendMenu(file, 0, Save, u"&Save\tCtrl+S");
        AppendMenu(file, MF_POPUP, recent, u"&Recent");
        // The question mark is never meant to be seen: MainProc rewords the item as the popup
        // opens, and a script that picks "Smith family" depends on that.
        AppendMenu(recent, 0, Recent, u"?");
        const Menu edit = CreatePopupMenu();
        AppendMenu(bar, MF_POPUP, edit, u"&Edit");
        AppendMenu(edit, 0, Undo, u"&Undo");
        main = Window_CreateEx(0, "MenuTest", u"Menus", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 500, 300,
                               nullptr, bar);
    }
    void TearDown() override { Window_Destroy(main); }
    // Emptying the queue after the script lets posted commands reach MainProc before the test
    // looks at them.
    void Play(std::string_view steps) {
        Drive_Play(steps);
        Drive_Finish();
        Message message;
        while (Message_Peek(message)) Message_Process(message);
    }

    Menu bar = nullptr;
    Window main = nullptr;
};

TEST_F(Menus, CommandsArriveAfterPopupsWereAsked) {
    Play(
        "expect Anna Smith\n"
        "menu File > Open\n"
        "menu File > Recent > Smith family\n");
    EXPECT_EQ(got.commands, (std::vector<int>{Open, Recent}));
    // The first choice asks for the bar and File (BP), the second for the bar, File and Recent
    // (BPP).
    EXPECT_EQ(got.asked, "BPBPP");
}

TEST_F(Menus, TheBarIsAsWideAsTheWindow) {
    Window_Move(main, 0, 0, 700, 300, true);
    Play("");
    // Stays 0 if no menu bar is found, which then fails the comparison.
    int width = 0;
    for (const QWidget* widget : QApplication::allWidgets())
        if (qobject_cast<const QMenuBar*>(widget)) width = widget->width();
    EXPECT_EQ(width, Window_ClientRect(main).width());
}

TEST_F(Menus, OneOfSeveralHasADotAndASwitchATick) {
    const Menu file = GetSubMenu(bar, 0);
    CheckMenuItem(file, Open, MF_CHECKED);
    CheckMenuItem(file, Save, MF_CHECKED);
    // Both items are ticked, but only Save is given a bullet. Qt draws the dot for an action in an
    // exclusive group, so the group is what tells the two apart below.
    SetMenuItemBullet(file, Save, MF_BYCOMMAND);
    Play("key Alt+F\nkey Esc 2\n");
    // The key is the text before the tab, so "&Save\tCtrl+S" is found as "&Save".
    std::map<QString, std::pair<bool, bool>> shown;  // checked, one of a group
    for (const QWidget* widget : QApplication::allWidgets())
        for (const QAction* action : widget->actions())
            shown[action->text().section('\t', 0, 0)] = {action->isChecked(),
                                                         action->actionGroup() != nullptr};
    EXPECT_EQ(shown["&Open..."], std::pair(true, false));
    EXPECT_EQ(shown["&Save"], std::pair(true, true));
    EXPECT_EQ(shown["&Recent"], std::pair(false, false));
}

TEST_F(Menus, OpenByMarkedLetter) {
    // Four ways in: Alt with the letter, F10, Alt followed by Down, and the letter of the second
    // menu. Waiting for an item's text makes sure the popup is open before its letter is pressed.
    Play("key Alt+F\nexpect Save\nkey S\n");
    Play("key F10\nexpect Save\nkey S\n");
    Play("key Alt\nkey Down\nexpect Save\nkey S\n");
    Play("key Alt+E\nexpect Undo\nkey U\n");
    EXPECT_EQ(got.commands, (std::vector<int>{Save, Save, Save, Undo}));
}

TEST_F(Menus, PopupPostsItsCommandAfterItClosed) {
    const Menu popup = CreatePopupMenu();
    AppendMenu(popup, 0, 7, u"Copy\tCtrl+C");
    Play("point File");  // a click counts only where the mouse has come to since the menu opened
    // The click has to be scheduled beforehand, since TrackPopupMenu comes back only after the
    // popup has closed.
    Drive_Play("click Copy");
    TrackPopupMenu(popup, {30, 60}, main);
    // Nothing has arrived yet because the command is posted, not sent; it comes when Play works
    // off the queue.
    EXPECT_TRUE(got.commands.empty());
    Play("");
    EXPECT_EQ(got.commands, std::vector<int>{7});
    // This popup hangs in no window's bar, so the test itself has to destroy it.
    DestroyMenu(popup);
}

// Read-only files are protected by greyed items: their keys must not get past them.
TEST_F(Menus, GreyedItemSwallowsItsKey) {
    const Accelerators keys = LoadAccelerators("VKWACCELERATORS");
    ASSERT_TRUE(keys);
    const Menu file = GetSubMenu(bar, 0);
    ModifyMenu(file, 1, MF_BYPOSITION, SourceCommand, u"&Source\tCtrl+S");
    // Sends the keys through TranslateAccelerator by way of a keyboard hook that stands only while
    // the script runs. One press makes several messages, so a key once taken stays taken; the
    // translation comes first in the expression so that it is tried for each of them.
    const auto press = [&](std::string_view key) {
        Drive_Play(key);
        bool taken = false;
        const int hook = Hook_Set(Hook::Keyboard, [&](const Message& message) {
            return taken = TranslateAccelerator(main, keys, message) || taken, taken;
        });
        Drive_Finish();
        Hook_Remove(hook);
        return taken;
    };
    EXPECT_TRUE(press("key Ctrl+S"));
    EXPECT_EQ(got.commands, std::vector<int>{SourceCommand});
    got.grey_save = true;
    // The key counts as taken though no command follows. No menu is opened here, so the item can
    // only be grey because the translation asks the window about the popup first.
    EXPECT_TRUE(press("key Ctrl+S"));
    EXPECT_EQ(got.commands.size(), 1u);
    got.grey_save = false;
    Window_Enable(main, false);
    // A disabled window gets no command, and the key is left to others.
    EXPECT_FALSE(press("key Ctrl+S"));
    EXPECT_EQ(got.commands.size(), 1u);
    EXPECT_FALSE(press("key Ctrl+Alt+S"));
}

}  // namespace
