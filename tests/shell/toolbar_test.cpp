// The toolbars as the user sees them: buttons are told by their pictures.

#include "platform/ui/controls.h"
#include "shell/shell_test.h"
#include "storage/view_type.h"

namespace {

// Works on an open family of one person and finds the buttons by their pictures' names.
class ToolbarTest : public ShellTest {
  protected:
    ToolbarTest() { Open(MakeFile()); }
    // Null means that the bar lacks this button, which is a valid result here.
    static Window Button(Window bar, std::u16string_view picture) {
        for (const Window button : Window_Children(bar))
            if (Window_GetText(button) == picture) return button;
        return nullptr;
    }
    // Moving the window can leave messages waiting; they are worked off before the bar is looked
    // at.
    void SetWidth(int width) {
        Window_Move(main.app.main_window, 0, 0, width, 700);
        Run();
    }
};

TEST_F(ToolbarTest, NarrowWindowsHaveFewerButtons) {
    // The second 700 shows that a button added at 1200 goes away again.
    for (const int width : {700, 1200, 700}) {
        SetWidth(width);
        EXPECT_TRUE(Button(main.app.toolbar, u"VKWBmpFamilyPage"));
        EXPECT_EQ(Button(main.app.toolbar, u"VKWBmpScrapbook") != nullptr, width >= 800) << width;
    }
}

TEST_F(ToolbarTest, TheButtonOfTheViewIsDown) {
    // One button may stand for several views, as VKWBmpReports does for kinship and birthdays.
    const std::pair<int, std::u16string_view> buttons[] = {
        {FamilyPage, u"VKWBmpFamilyPage"},     {AncestorFan, u"VKWBmpAncestorTree"},
        {VerticalTree, u"VKWBmpAncestorTree"}, {KinshipReport, u"VKWBmpReports"},
        {BirthdayReport, u"VKWBmpReports"},    {AhnentafelReport, u"VKWBmpGenealogyReport"}};
    SetWidth(1200);
    for (const auto& [kind, picture] : buttons) {
        Main_ShowView(main, kind);
        // The buttons that do not belong to the view must be up, so the whole bar is checked.
        for (const Window button : Window_Children(main.app.toolbar))
            EXPECT_EQ(Button_GetCheck(button) != 0, Window_GetText(button) == picture)
                << kind << " " << ToUtf8(Window_GetText(button));
    }
}

TEST_F(ToolbarTest, ToolsOfChartsCanBePutAside) {
    Main_ShowView(main, AncestorTree);
    // Asked anew at each call, because the width changes with the tools beside the view.
    const auto view_width = [&] {
        Rect area;
        Window_SendMessage(main.app.main_window, MAIN_GET_VIEW_AREA, 0, AsParam(&area));
        return area.width();
    };
    const int before = view_width();
    Window_SendMessage(Button(main.app.format_bar, u"VKWBmpFormatBarMinimize"), BM_CLICK);
    EXPECT_GT(view_width(), before);
    // The one button left is the one that restores the tools.
    EXPECT_EQ(Window_Children(main.app.format_bar).size(), 1u);
    // Showing another chart must not bring the tools back, or the restore button below would be
    // missing.
    Main_ShowView(main, OutlineTree);  // it stays so
    Window_SendMessage(Button(main.app.format_bar, u"VKWBmpFormatBarRestore"), BM_CLICK);
    EXPECT_EQ(view_width(), before);
    EXPECT_TRUE(Button(main.app.format_bar, u"VKWBmpTextStyles"));
}

}  // namespace
