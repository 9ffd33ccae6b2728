// The toolbars as the user sees them: buttons are told by their pictures.

#include <set>

#include "driver/drive.h"
#include "model/people/individual.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/menus/menu.h"
#include "platform/ui/windows/input.h"
#include "shell/files/archive_file.h"
#include "shell/shell_test.h"
#include "shell/start/edition.h"
#include "shell/toolbar/toolbar_custom.h"
#include "shell/toolbar/toolbar_sets.h"
#include "shell/window/main_frame.h"
#include "storage/indexes/name_index.h"
#include "storage/styles/view_type.h"
#include "support/kept_text.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_items.h"

namespace {

// Begins with an open family of one person, so that the toolbars have a file to work on.
class ToolbarTest : public ShellTest {
  protected:
    ToolbarTest() { Open(MakeFile()); }
    // A button's window text is the name of its picture. Gives null if the bar has no such button,
    // which the tests also use to show that one is missing.
    static Window Button(Window bar, std::u16string_view picture) {
        for (const Window button : Window_Children(bar))
            if (Window_GetText(button) == picture) return button;
        return nullptr;
    }
    // The messages that follow a change of size are worked off before the caller looks at the bar.
    void SetWidth(int width) {
        Window_Move(main.app.main_window, 0, 0, width, 700);
        Run();
    }
};

TEST_F(ToolbarTest, NarrowWindowsHaveFewerButtons) {
    // Goes wide and back again, so that buttons must both come and go. Scrapbook is missing at
    // 700, there at 1200 and missing again at 700.
    for (const int width : {700, 1200, 700}) {
        SetWidth(width);
        EXPECT_TRUE(Button(main.app.toolbar, u"VKWBmpFamilyPage"));
        EXPECT_EQ(Button(main.app.toolbar, u"VKWBmpScrapbook") != nullptr, width >= 800) << width;
    }
}

TEST_F(ToolbarTest, TheButtonOfTheViewIsDown) {
    // Several kinds share a button: a fan and a vertical tree both press the one for ancestor
    // trees.
    const std::pair<int, std::u16string_view> buttons[] = {
        {FamilyPage, u"VKWBmpFamilyPage"},     {AncestorFan, u"VKWBmpAncestorTree"},
        {VerticalTree, u"VKWBmpAncestorTree"}, {KinshipReport, u"VKWBmpReports"},
        {BirthdayReport, u"VKWBmpReports"},    {AhnentafelReport, u"VKWBmpGenealogyReport"}};
    // Narrow bars leave out buttons, so the window is made wide first.
    SetWidth(1200);
    for (const auto& [kind, picture] : buttons) {
        // The loop below looks at the whole bar, so a button left down from the view before is
        // found as well.
        Main_ShowView(main, kind);
        for (const Window button : Window_Children(main.app.toolbar))
            EXPECT_EQ(Button_GetCheck(button) != 0, Window_GetText(button) == picture)
                << kind << " " << ToUtf8(Window_GetText(button));
    }
}

TEST_F(ToolbarTest, AMenuBelowAButtonLeadsToItsViews) {
    const std::tuple<const char*, const char*, int> items[] = {{"AncestorTree", "Vertical", VerticalTree},
                                                               {"AncestorTree", "Fan", AncestorFan},
                                                               {"DescendantTree", "Standard", DescendantTree},
                                                               {"HourglassTree", "Fan", HourglassFan}};
    // The first click opens the menu below the button and the second picks from it. The same word
    // leads to different views: Fan gives AncestorFan below one button and HourglassFan below
    // another.
    for (const auto& [button, item, kind] : items) {
        Drive_Play("click VKWBmp" + std::string(button) + "\nclick " + item);
        Drive_Finish();
        // The choice may still be waiting in the queue, so it is worked off before the view is
        // checked.
        Run();
        EXPECT_EQ(main.app.view_kind, kind) << item;
    }
}

TEST_F(ToolbarTest, ToolsOfChartsCanBePutAside) {
    Main_ShowView(main, AncestorTree);
    // The main window fills the rectangle that the parameter points to, so it must live until the
    // message returns.
    const auto view_width = [&] {
        Rect area;
        Window_SendMessage(main.app.main_window, MAIN_GET_VIEW_AREA, 0, AsParam(&area));
        return area.width();
    };
    const int before = view_width();
    Window_SendMessage(Button(main.app.format_bar, u"VKWBmpFormatBarMinimize"), BM_CLICK);
    EXPECT_GT(view_width(), before);
    // Only the button that brings the tools back is left.
    EXPECT_EQ(Window_Children(main.app.format_bar).size(), 1u);
    // The restore button is looked for after another chart is shown. Had the tools come back with
    // that chart, it would not be there to click.
    Main_ShowView(main, OutlineTree);  // it stays so
    Window_SendMessage(Button(main.app.format_bar, u"VKWBmpFormatBarRestore"), BM_CLICK);
    EXPECT_EQ(view_width(), before);
    EXPECT_TRUE(Button(main.app.format_bar, u"VKWBmpTextStyles"));
}

// What each button's tip says and what it does, by the words of the status bar; and which there are where.
TEST_F(ToolbarTest, ButtonsAreAsBefore) {
    // Two texts are gathered: what each button says and does, and which pictures stand in each bar
    // in their order.
    std::string buttons, bars;
    // Holds whole lines, so a button met in many bars is told once, but the same picture with
    // another tip or menu gets a line of its own.
    std::set<std::string> told;
    // Without a line break find gives npos, and the whole text is kept.
    const auto first_line = [](std::u16string_view text) { return ToUtf8(text.substr(0, text.find(u'\n'))); };
    const auto does = [&](int command) { return first_line(String_Load(3320 + command)); };
    const auto add = [&](const std::string& where, const std::vector<ToolbarButton>& set) {
        bars += where + ":";
        for (const ToolbarButton& button : set) {
            // Cuts off the six letters VKWBmp, so VKWBmpFamilyPage is noted as FamilyPage.
            const std::string picture = button.command == ToolbarGap ? "|" : Label(button.bitmap).substr(6);
            bars += " " + picture;
            // A gap has no tip or command to describe and counts only in the order of the bar.
            if (button.command == ToolbarGap) continue;
            std::string line =
                picture + ": " + first_line(String_InstLoad(button.tip)) + " = " + does(button.command);
            for (const ToolbarMenuItem& item : Toolbar_GetMenu(button.menu))
                line += "\n    " + ToUtf8(String_Load(item.text)) + " = " + does(item.command);
            if (told.insert(line).second) buttons += line + "\n";
        }
        bars += "\n";
    };
    for (int kind = FamilyPage; kind <= PublishingCenter; ++kind)
        if (const auto tools = Toolbar_GetFormatSet(kind); !tools.empty())
            add(ToUtf8(ViewKind_GetName(kind)), tools);
    // The first entry takes the edition in force before the loop registers others.
    const std::pair<int, std::string> editions[] = {{Vkw_Edition(), "usual edition"},
                                                    {EditionSmallViewer, "small viewer"},
                                                    {EditionSleuth, "search edition"},
                                                    {EditionArchive, "archive edition"}};
    for (const auto& [edition, name] : editions) {
        // Must come before the sets are asked for, as they depend on the edition. The base
        // destructor puts edition 0 back.
        Vkw_RegisterVersion(edition);
        for (const int width : {700, 900, 1100})
            add(name + ", " + std::to_string(width) + " pixels",
                Toolbar_GetSet(FamilyPage, false, Toolbar_WidthLevel(width), {}));
        // For a disc's file the width level is given directly as 2, so here only the edition and
        // the kind of view make a difference.
        for (const int kind : {FamilyPage, AncestorTree, ScrapbookTable, ArchiveView})
            add(name + ", a disc's file, " + ToUtf8(ViewKind_GetName(kind)),
                Toolbar_GetSet(kind, true, 2, {}));
    }
    ExpectAsKept("toolbars", buttons + bars);
}

TEST_F(ToolbarTest, TheUsersOwnButtons) {
    // 9999 belongs to no command. The first load tells of it in a box, and the second must give
    // the same set without another box.
    Toolbar_SaveCustomSet({CommandTimeline, 9999, CommandFamilyPage});
    main.custom_buttons = Toolbar_LoadCustomSet();
    EXPECT_EQ(Toolbar_LoadCustomSet(), main.custom_buttons);
    EXPECT_EQ(boxes.size(), 1u) << "the unknown one is told of once";
    // Follows the order of the windows on the bar, so the check covers the order of the buttons as
    // well as which there are.
    const auto pictures = [&] {
        std::u16string all;
        for (const Window button : Window_Children(main.app.toolbar)) all += Window_GetText(button) + u" ";
        return ToUtf8(all);
    };
    // Even in a narrow window and with a chart shown, the bar has just the two saved buttons in
    // their saved order.
    SetWidth(700);
    Main_ShowView(main, AncestorTree);
    EXPECT_EQ(pictures(), "VKWBmpTimeline VKWBmpFamilyPage ");
    Main_OpenArchiveFile(main, {.path = MakeFile(), .individual = 1});
    EXPECT_TRUE(Button(main.app.toolbar, u"VKWBmpIndex")) << "archives have their own";
    // The saved set outlives this window, so it is emptied for the tests that follow.
    Toolbar_SaveCustomSet({});
    EXPECT_TRUE(Toolbar_LoadCustomSet().empty());
}

// A report that lists the marked people, and notes where it is sent.
struct PeopleReport {
    // Static because the window procedure has no object. Rows and down keys stand in the order of
    // their arrival.
    static inline std::string told;
    static LResult WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
        // The report asks for the name box while it is being created, through the main window's
        // state that its own state points to.
        if (message == WM_CREATE)
            Window_SendMessage(View_GetState(window)->owner->toolbar, TOOLBAR_SET_STATE,
                               ToolbarPlain | ToolbarNameBox);
        // Only notes the row; the message still goes on to the usual procedure below.
        if (message == VIEW_GO_TO_ROW) told += std::to_string(lParam) + " ";
        if (message == WM_KEYDOWN && wParam == VK_DOWN) told += "down ";
        return View_DefWndProc(window, message, wParam, lParam);
    }
};

TEST_F(ToolbarTest, TypingANameLeadsToItsRow) {
    FamilyFile& file = *main.app.file;
    // The file already has person 1, so these become 2 to 5. Ann Adams, number 2, is left
    // unmarked, which makes Baker row 0, Brown row 1 and Clark row 2.
    for (const char16_t* name : {u"Ann Adams", u"Bob Baker", u"Cy Brown", u"Eve Clark"}) {
        const RecordNo n = Rec_NewInd(file, SexMale);
        Ind_SetName(file, n, IND_NAME, Name_SetText(name));
        if (n != 2) Ind_SetFlag(file, n, IND_TEMP_1, true);
    }
    // The list takes up the marks as they are now, so they are all set before it is built.
    NameNdx_BuildMarkedList(file);
    ViewKind_SetMaker(
        {KinshipReport},
        {.record =
             [](int type, AppState& workspace) {
                 auto view = std::make_unique<ViewState>();
                 View_InitState(*view, type, &workspace);
                 return view;
             },
         .create = [](ViewState& view) { return View_CreateWindow(view, PeopleReport::WndProc); }});
    // The name box pushes the top of the view down, and leaving the report must bring it back to
    // this value.
    const int plain = Main_GetViewArea(main).top;
    Main_ShowView(main, KinshipReport);
    EXPECT_GT(Main_GetViewArea(main).top, plain);
    const auto play = [](const std::string& steps) {
        Drive_Play(steps);
        Drive_Finish();
    };

    // Gives the edit commands that can be chosen now. The menu is first told that it is about to
    // open, as its items are brought up to date then.
    const auto offered = [&] {
        const Menu edit = GetSubMenu(GetMenu(main.app.main_window), 1);
        Window_SendMessage(main.app.main_window, WM_INITMENUPOPUP, reinterpret_cast<WParam>(edit), 1);
        std::string all;
        for (const int command :
             {CommandUndo, CommandCut, CommandCopy, CommandPaste, CommandPasteSpecial, CommandDelete}) {
            // The shortcut follows a tab and is cut off. A state of 0 means neither grey nor
            // checked.
            const std::u16string text = GetMenuString(edit, command, MF_BYCOMMAND);
            if (GetMenuState(edit, command, MF_BYCOMMAND) == 0)
                all += ToUtf8(text.substr(0, text.find(u'\t'))) + ",";
        }
        return all;
    };
    // B leads to Baker in row 0 and Br to Brown in row 1. The down key then goes on to the report,
    // while the text in the box stays.
    play("type Br\nkey Down\nexpect #1001 = Br");
    EXPECT_EQ(PeopleReport::told, "0 1 down ");
    EXPECT_EQ(main.focus_pane, main.app.toolbar);
    // Nothing is selected yet, so there is nothing to cut, copy or delete. Shift+Home selects the
    // text, and then all three are offered.
    EXPECT_EQ(offered(), "&Undo Typing,&Paste,");
    play("key Shift+Home");
    EXPECT_EQ(offered(), "&Undo Typing,Cu&t,&Copy,&Paste,&Delete,");
    // The command is sent to the main window but must act on the box that has the focus.
    Main_SendCommand(main, CommandCut);
    EXPECT_EQ(Window_GetText(Focus_Get()), u"");
    // The first Esc empties the box and stays in it; the next one, in the empty box, goes back to
    // the view.
    play("type x\nkey Esc");
    EXPECT_EQ(Window_GetText(Focus_Get()), u"");
    EXPECT_EQ(main.focus_pane, main.app.toolbar);
    play("key Esc");
    EXPECT_EQ(Focus_Get(), main.app.view);
    play("type C\nkey Enter");
    EXPECT_EQ(Focus_Get(), main.app.view);
    // C leads to Clark in row 2, so names are found by surname: by first name it would be Cy in
    // row 1. Only the end is compared, as the keys before may have sent rows too.
    EXPECT_TRUE(PeopleReport::told.ends_with("2 "));

    Main_ShowView(main, FamilyPage);
    EXPECT_EQ(Main_GetViewArea(main).top, plain);
}

}  // namespace
