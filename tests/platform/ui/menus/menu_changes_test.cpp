// Menus that change while the program runs: what then hangs in them, stands in the window's bar and opens,
// and what their window is told.

#include <gtest/gtest.h>

#include <QApplication>
#include <QMenuBar>

#include "driver/drive.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/internal/widget.h"
#include "platform/ui/menus/menu.h"
#include "platform/ui/windows/input.h"

namespace {

// Counting starts at 1 and runs on, so Find is 4, Zoom 5, Large 6 and Small 7. The strings that
// the last test expects contain these numbers, so a new name in the middle would shift them.
enum : int { Cut = 1, Copy, Paste, Find, Zoom, Large, Small };

// Global because TellingProc is a plain function without access to the fixture. SetUp empties it
// once the window stands, so that nothing from its creation is counted.
std::string told;

LResult TellingProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // The low word is the command of the marked item or, for a popup, its position; the high word
    // holds the flags. The mask keeps those flags within 0 to 65535 whatever type HiWord yields.
    if (message == WM_MENUSELECT)
        told += std::to_string(LoWord(wParam)) + "/" + std::to_string(HiWord(wParam) & 0xFFFF) + " ";
    return Window_DefProc(window, message, wParam, lParam);
}

class MenuChanges : public testing::Test {
  protected:
    void SetUp() override {
        RegisterClass({.name = "Changing", .background = BACKGROUND_WINDOW, .procedure = TellingProc});
        bar = CreatePopupMenu(), edit = CreatePopupMenu(), view = CreatePopupMenu(), size = CreatePopupMenu();
        // Popups are hung in while still empty and filled afterwards through the same handle, so
        // what is appended later shows up below the bar too.
        AppendMenu(bar, MF_POPUP, edit, u"&Edit");
        AppendMenu(edit, MF_STRING, Cut, u"Cut");
        AppendMenu(edit, MF_STRING | MF_GRAYED, Copy, u"Copy");
        AppendMenu(edit, MF_SEPARATOR, 0);
        AppendMenu(edit, MF_STRING, Find, u"Find");
        AppendMenu(bar, MF_POPUP, view, u"&View");
        AppendMenu(view, MF_POPUP, size, u"Size");
        AppendMenu(size, MF_STRING | MF_CHECKED, Large, u"Large");
        AppendMenu(size, MF_STRING, Small, u"Small");
        window = Window_CreateEx(0, "Changing", u"Menus", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 500, 300, 0,
                                 bar);
        Serve();
        told.clear();
    }
    void TearDown() override { Window_Destroy(window); }
    // Plays an empty script to its end and then empties the message queue, so that whatever a
    // change has posted is dealt with before a test compares.
    static void Serve() {
        Drive_Play("");
        Drive_Finish();
        for (Message message; Message_Peek(message);) Message_Process(message);
    }
    // "Edit: Cut, Copy-, |, Find", with - behind grey ones and * behind ticked ones.
    static std::string InWords(Menu menu) {
        // Goes down into popups by calling itself and puts their items in brackets. Items are
        // asked for by position because a separator has no command to find it by.
        std::string words;
        for (int i = 0; i < GetMenuItemCount(menu); ++i) {
            const int state = GetMenuState(menu, i, MF_BYPOSITION);
            const Menu below = GetSubMenu(menu, i);
            words += (i ? ", " : "") + ToUtf8(GetMenuString(menu, i, MF_BYPOSITION)) +
                     (state & MF_SEPARATOR ? "|" : "") + (state & MF_GRAYED ? "-" : "") +
                     (state & MF_CHECKED ? "*" : "") + (below ? " (" + InWords(below) + ")" : "");
        }
        return words;
    }
    // The same of what the user sees in the window's bar.
    std::string Bar() const {
        std::string words;
        // Read from Qt's own menu bar and not through the Menu handles, so it shows whether a
        // change has reached the widget. It needs a window that has a bar.
        const auto* shown = Widget_As<QWidget>(window)->window()->findChild<QMenuBar*>();
        for (const QAction* title : shown->actions())
            words += title->text().toStdString() + (title->isEnabled() ? " " : "- ");
        return words;
    }

    Menu bar = nullptr, edit = nullptr, view = nullptr, size = nullptr;
    Window window = nullptr;
};

TEST_F(MenuChanges, HappenWhereTheyShould) {
    // The original wording of both halves. Steps that leave one popup alone, or bring it back to
    // its first state, are compared with these.
    const std::string edit_before = "&Edit (Cut, Copy-, |, Find)",
                      view_before = "&View (Size (Large*, Small))";
    EXPECT_EQ(InWords(bar), edit_before + ", " + view_before);
    // Each step starts from what the one before has left, so their order matters. After the
    // insertions Edit holds Cut, Copy, separator, Paste, Find, and Size holds Large, Small, Tiny;
    // so positions 3 and 2 take away exactly Paste and Tiny.
    const struct {
        const char* what;
        std::function<bool()> change;
        std::string result;
    } steps[] = {
        {"before a command", [&] { return InsertMenu(bar, Find, MF_BYCOMMAND, Paste, u"Paste"); },
         "&Edit (Cut, Copy-, |, Paste, Find), " + view_before},
        {"before a position", [&] { return InsertMenu(edit, 0, MF_BYPOSITION, Zoom, u"Zoom"); },
         "&Edit (Zoom, Cut, Copy-, |, Paste, Find), " + view_before},
        {"before what isn't there", [&] { return InsertMenu(size, 99, MF_BYCOMMAND, 98, u"Tiny"); },
         "&Edit (Zoom, Cut, Copy-, |, Paste, Find), &View (Size (Large*, Small, Tiny))"},
        {"a command goes", [&] { return DeleteMenu(bar, Zoom, MF_BYCOMMAND); },
         "&Edit (Cut, Copy-, |, Paste, Find), &View (Size (Large*, Small, Tiny))"},
        {"a position goes",
         [&] { return DeleteMenu(size, 2, MF_BYPOSITION) && DeleteMenu(edit, 3, MF_BYPOSITION); },
         edit_before + ", " + view_before},
        {"ticks and greys",
         [&] {
             // Both calls return the state before the change: Small was unticked (0), Large
             // ticked, Copy grey, Cut not. All four are found by command from the bar, though they
             // lie one or two levels below it.
             return CheckMenuItem(bar, Small, MF_CHECKED) == 0 &&
                    CheckMenuItem(bar, Large, 0) == MF_CHECKED &&
                    EnableMenuItem(bar, Copy, MF_ENABLED) == MF_GRAYED &&
                    EnableMenuItem(bar, Cut, MF_GRAYED) == 0;
         },
         "&Edit (Cut-, Copy, |, Find), &View (Size (Large, Small*))"},
        {"another wording", [&] { return ModifyMenu(bar, Cut, MF_BYCOMMAND, Cut, u"Cut Out"); },
         "&Edit (Cut Out, Copy, |, Find), &View (Size (Large, Small*))"},
        {"a popup keeps its items",
         [&] { return ModifyMenu(view, 0, MF_BYPOSITION | MF_POPUP, size, u"Letters"); },
         "&Edit (Cut Out, Copy, |, Find), &View (Letters (Large, Small*))"},
        {"a command in place of a popup", [&] { return ModifyMenu(view, 0, MF_BYPOSITION, Zoom, u"Zoom"); },
         "&Edit (Cut Out, Copy, |, Find), &View (Zoom)"},
    };
    for (const auto& step : steps) {
        EXPECT_TRUE(step.change()) << step.what;
        // The whole tree is compared, so a change that also hits a wrong place is noticed.
        EXPECT_EQ(InWords(bar), step.result) << step.what;
    }
    // Replacing the popup by a command has destroyed its menu, and the count of a dead handle is
    // -1. The step before named the same handle again, and there the menu had to survive.
    EXPECT_EQ(GetMenuItemCount(size), -1) << "it went with its place";
    // No item ever had the number 99; it only named a place to insert before. For CheckMenuItem -1
    // means not found, while 0 would mean found and unticked.
    EXPECT_FALSE(DeleteMenu(bar, 99, MF_BYCOMMAND));
    EXPECT_EQ(CheckMenuItem(bar, 99, MF_CHECKED), -1);
}

TEST_F(MenuChanges, AreSeenInTheBar) {
    EXPECT_EQ(Bar(), "&Edit &View ");
    // These steps build on each other too. Books goes in at position 1 and pushes the grey View to
    // 2; once Books is deleted, View is at 1 again, where the last step enables it.
    const std::pair<std::function<void()>, const char*> steps[] = {
        {[&] { EnableMenuItem(bar, 1, MF_BYPOSITION | MF_GRAYED); }, "&Edit &View- "},
        {[&] { InsertMenu(bar, 1, MF_BYPOSITION | MF_POPUP, CreatePopupMenu(), u"&Books"); },
         "&Edit &Books &View- "},
        {[&] { ModifyMenu(bar, 0, MF_BYPOSITION | MF_POPUP, edit, u"&Change"); }, "&Change &Books &View- "},
        {[&] { DeleteMenu(bar, 1, MF_BYPOSITION); }, "&Change &View- "},
        {[&] { EnableMenuItem(bar, 1, MF_BYPOSITION | MF_ENABLED); }, "&Change &View "},
    };
    for (const auto& [change, shown] : steps) {
        change();
        Serve();
        EXPECT_EQ(Bar(), shown);
    }
}

// The status bar says what the item does on which the mouse or the keys are.
TEST_F(MenuChanges, TheWindowHearsWhichItemIsMarked) {
    Drive_Play("key Alt+E\nkey Down\nkey Down\nkey Esc 2");
    Drive_Finish();
    Serve();
    // Two Down keys give two reports, Cut and then Find, passing over the grey Copy and the
    // separator. The closing of the menu is told as item 0 with flags 65535.
    EXPECT_EQ(told, "1/0 4/0 0/65535 ") << "the grey one is left out";
    told.clear();
    Drive_Play("key Alt+V\nkey Down\nkey Right\nkey Down\nkey Enter");
    Drive_Finish();
    Serve();
    // Size is a popup, so it comes as its position 0 with the flag MF_POPUP, which is 16. Right
    // then enters it at Large, Down goes to Small, and Enter closes everything.
    EXPECT_EQ(told, "0/16 6/0 7/0 0/65535 ");
}

}  // namespace
