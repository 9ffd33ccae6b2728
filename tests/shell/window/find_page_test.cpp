// The page of Find stays open beside the view: it follows the user to other views, and keeps off the field
// that he is in.

#include "shell/commands/commands.h"
#include "shell/views/view_switch.h"
#include "shell/whole_program.h"
#include "storage/styles/view_type.h"
#include "viewkit/command_ids.h"
#include "viewkit/view/view_services.h"

namespace {

class FindPageTest : public WholeProgram {
  protected:
    // The timer in WholeProgram would otherwise cancel the page at its next tick.
    void OnDialog(Window) override {}

    Window Page() const {
        const Window popup = Window_LastActivePopup(main.app.main_window);
        return popup == main.app.main_window ? nullptr : popup;
    }
    std::string Title() {
        // Lets waiting messages through first, so the title read is the one that the page settles
        // on.
        Run();
        return Page() ? ToUtf8(Window_GetText(Page())) : "none";
    }
    std::string TitleOver(int view) {
        Main_ShowView(main, view);
        return Title();
    }
};

TEST_F(FindPageTest, FollowsTheUserUntilHeClosesIt) {
    Main_SendCommand(main, CommandFind);
    EXPECT_EQ(Title(), "Find Individual");
    EXPECT_EQ(TitleOver(FactsPage), "Find Individual");
    EXPECT_EQ(TitleOver(ScrapbookView), "Find Picture or Object");
    // The page goes in this view, but the user hasn't closed it: the next view that it can serve
    // brings it back.
    EXPECT_EQ(TitleOver(NotesPage), "none");
    EXPECT_EQ(TitleOver(FamilyPage), "Find Individual");
    // Closed this way, or with Cancel below, it stays away even in views that had it before.
    View_Services().close_find(main.app);  // what was found may be gone
    EXPECT_EQ(TitleOver(FactsPage), "none");
    Main_SendCommand(main, CommandFind);
    EXPECT_EQ(Title(), "Find Individual");
    Window_SendCommand(Page(), IDCANCEL, BN_CLICKED, Dialog_Item(Page(), IDCANCEL));
    EXPECT_EQ(TitleOver(FamilyPage), "none");
}

TEST_F(FindPageTest, HidesNoFieldThatTheUserIsIn) {
    Main_SendCommand(main, CommandFind);
    Run();
    int moves = 0;
    for (const Window field : Window_Children(main.app.view)) {
        if (Window_ClassName(field).find("Edit") == std::string::npos || !Window_IsVisible(field) ||
            !Window_IsEnabled(field))
            continue;
        // Both are taken before the focus moves, or it couldn't be told whether the page was in
        // the way.
        const Rect before = Window_Rect(Page()), place = Window_Rect(field);
        Focus_Set(field);
        Run();
        const Rect page = Window_Rect(Page()), view = Window_Rect(main.app.view);
        const auto meet = [](const Rect& a, const Rect& b) {
            // Edges that only touch don't count: a right edge of 100 and a left edge of 100 leave
            // both free.
            return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
        };
        EXPECT_FALSE(meet(page, place)) << Window_Id(field);
        EXPECT_TRUE(page.top >= view.top && page.bottom <= view.bottom) << Window_Id(field);
        EXPECT_EQ(page.top != before.top, meet(before, place)) << "it moves only out of the way";
        moves += page.top != before.top;
    }
    // Had the page covered no field at all, the loop would have proved nothing about moving.
    EXPECT_GT(moves, 0);

    // Beside a field it may stay.
    const Window name = Window_Item(main.app.view, 101), birth_date = Window_Item(main.app.view, 112);
    Focus_Set(name);
    Run();
    // Left edge to right edge in the same row: by the rule above they don't meet, so the page must
    // keep its top.
    Window_MoveTo(Page(), Window_Rect(birth_date).right, Window_Rect(birth_date).top);
    const Rect beside = Window_Rect(Page());
    Focus_Set(birth_date);
    Run();
    EXPECT_EQ(Window_Rect(Page()).top, beside.top);
}

}  // namespace
