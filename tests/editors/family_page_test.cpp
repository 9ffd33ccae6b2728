// Families typed in on the family page, by keys as a user would. The records are looked at, not the widgets.

#include "editors/family_page.h"

#include <gtest/gtest.h>

#include "editors/family_page_state.h"
#include "model/family_ops.h"
#include "model/field_text.h"
#include "model/model_test.h"
#include "platform/base/texts.h"
#include "platform/ui/drive.h"
#include "platform/ui/input.h"
#include "platform/ui/msgbox.h"
#include "viewkit/view_messages.h"
#include "viewkit/view_registry.h"

namespace {

AppState* workspace = nullptr;

// As much of a main window as the page needs.
LResult MainProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    switch (message) {
        case MAIN_GET_VIEW_AREA: *FromParam<Rect>(lParam) = Window_ClientRect(window); return 0;
        case WM_COMMAND: return Window_SendMessage(workspace->view, message, wParam, lParam);
    }
    return Window_DefProc(window, message, wParam, lParam);
}

class FamilyPageTest : public ModelTest {
  protected:
    FamilyPageTest() {
        FamPage_Startup();
        RegisterClass({.name = "PageMain", .background = BACKGROUND_FACE, .procedure = MainProc});
        app.file = std::move(file);
        workspace = &app;
        app.main_window = Window_CreateEx(0, "PageMain", u"Main", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0,
                                          1100, 700, nullptr, 0);
        page = ViewKind_GetMaker(2)->page(2, app);
        app.view = page.window;
        Focus_Set(page.window);
    }
    ~FamilyPageTest() override {
        Window_Destroy(app.main_window);
        workspace = nullptr;
        file = std::move(app.file);
    }

    void Play(std::string_view steps) {
        Drive_Play(steps);
        Drive_Finish();
    }
    void Command(int command) { Window_SendMessage(app.main_window, WM_COMMAND, command); }
    std::string Field(RecordRef record, FIELDCODE code) {
        return ToUtf8(Rec_GetFieldText(*app.file, record, code));
    }
    FamPage& State() { return *FamPage_Of(page.window); }

    AppState app;
    ViewPage page;
};

TEST_F(FamilyPageTest, AWholeFamilyWithoutTheMouse) {
    Play(
        "type John Miller\nkey Tab\ntype 3 Mar 1850\nkey Tab\ntype Boston\nkey Tab\n"
        "type 1910\nkey Tab 4\n"  // past the burial
        "type Mary Baker\nkey Tab\ntype 1855\nkey Tab\ntype bo\nkey Tab 5\n"
        "type 5 May 1875\nkey Tab\ntype Salem\nkey Tab\n"
        "type Ann\nkey Tab\ntype F\nkey Tab\ntype 1876\nkey Tab\n"
        "type Ben\nkey Tab\ntype m\nkey Tab\ntype 1878\nkey Tab\n"
        "type Carl\nkey Tab\ntype m\nkey Tab\ntype 1880\nkey Tab\n"
        "type Dora\nkey Tab\nkey Tab\ntype 1882\nkey Tab\n"
        "type Eve\nkey Tab\nkey Tab\ntype 1884\nkey Tab\n");
    const FamilyFile& f = *app.file;
    ASSERT_EQ(Ind_GetCount(f), 7u);
    const RecordNo marriage = State().now.family.marriage;
    std::string children;
    for (const RecordNo child : Rec_GetChildren(f, marriage))
        children += Field(IndRef(child), IND_NAME) + "," + Field(IndRef(child), IND_SEX) + "," +
                    Field(IndRef(child), IND_DATE_0) + ";";
    EXPECT_EQ(children,
              "Ann Miller,F,1876;Ben Miller,M,1878;Carl Miller,M,1880;Dora Miller,F,1882;Eve Miller,F,1884;");
    EXPECT_EQ(Field(IndRef(Rec_GetHusband(f, marriage)), IND_NAME), "John Miller");
    EXPECT_EQ(Field(IndRef(Rec_GetWife(f, marriage)), IND_LINE_0), "Boston");
    EXPECT_EQ(Field(MrgRef(marriage), MRG_LINE_0), "Salem");
}

// Typed in any order, the same people end up in one family, and each step can be taken back and brought
// again.
TEST_F(FamilyPageTest, StepsAreUndoneAndRedone) {
    struct Step {
        const char* keys;
        unsigned people;  // afterwards
        int children;
        bool family;
    };
    const Step steps[] = {
        {"click #170\ntype Tim Wood\nkey Tab", 1, 1, false},
        {"click #180\ntype Una\nkey Tab", 2, 2, true},
        {"click #130\ntype Vera Hill\nkey Tab", 3, 2, true},
        {"click #101\ntype Will Wood\nkey Tab", 4, 2, true},
    };
    for (const Step& step : steps) {
        SCOPED_TRACE(step.keys);
        const unsigned before = Ind_GetCount(*app.file);
        const auto expect_done = [&] {
            EXPECT_EQ(Ind_GetCount(*app.file), step.people);
            EXPECT_EQ(FamPage_ChildCount(State()), step.children);
            EXPECT_EQ(State().now.family.marriage != 0, step.family);
        };
        Play(step.keys);
        expect_done();
        Command(120);
        Play("");
        EXPECT_EQ(Ind_GetCount(*app.file), before);
        FamPage_Layout(State());  // the window has another size meanwhile
        Command(120);
        Play("");
        expect_done();
    }
    const ShownFamily family = State().now.family;
    for (int i = 1; i <= 2; ++i) {
        const RecordNo child = Rec_GetChild(*app.file, family.marriage, i);
        EXPECT_EQ(Rec_GetFather(*app.file, child, true), family.husband);
        EXPECT_EQ(Rec_GetMother(*app.file, child, true), family.wife);
    }

    // The text of a field comes back by itself; what was typed there is on the disk.
    Play("click #112\ntype 1850\nkey Tab\nclick #112\nkey Ctrl+A\ntype 1851\nkey Tab");
    Command(120);
    Play("");
    EXPECT_EQ(Field(IndRef(family.husband), IND_DATE_0), "1850");
    Command(120);
    Play("");
    EXPECT_EQ(Field(IndRef(family.husband), IND_DATE_0), "1851");
    EXPECT_FALSE(Cache_IsChanged(app.file.get()));

    // Emptied, the birth is gone as a whole, and comes back as a whole.
    Play("click #112\nkey Ctrl+A\nkey Del\nkey Tab");
    EXPECT_EQ(Field(IndRef(family.husband), IND_DATE_0), "");
    Command(120);
    Play("");
    EXPECT_EQ(Field(IndRef(family.husband), IND_DATE_0), "1851");
}

// The rows have scrolled since: the date goes back to the child it belongs to, in a window of any size.
TEST_F(FamilyPageTest, UndoFindsTheChildAgain) {
    std::string steps = "type Tim Wood\nkey Tab\nclick #170\n";
    for (const char* name : {"Ann", "Ben", "Carl", "Dora", "Eve", "Finn"})
        steps += std::string("type ") + name + "\nkey Tab 2\ntype 1850\nkey Tab\n";
    Play(steps);
    const auto dates = [&] {
        std::string all;
        for (const RecordNo child : Rec_GetChildren(*app.file, State().now.family.marriage))
            all += Field(IndRef(child), IND_DATE_0) + " ";
        return all;
    };
    for (const int height : {350, 1200}) {
        SCOPED_TRACE(height);
        Window_Resize(app.main_window, 900, height);
        FamPage_Layout(State());
        Play("key Ctrl+End\nkey Up\nkey Tab 2\ntype 1860\nkey Ctrl+Home");
        EXPECT_EQ(dates(), "1850 1850 1850 1850 1850 1860 ");
        Command(120);
        Play("");
        EXPECT_EQ(dates(), "1850 1850 1850 1850 1850 1850 ");
    }
}

// Typing a child's whole name, or another surname, is as easy as leaving the surname to the page.
TEST_F(FamilyPageTest, SurnamesComeAlong) {
    Play(
        "type Tim Wood\nkey Tab\nclick #170\n"
        "type Ann\nkey Tab 3\ntype Ben Wood\nkey Tab 3\ntype Carl Hill\nkey Del\nkey Tab 3\ntype Dora "
        "May\nkey Tab");
    std::string names;
    for (const RecordNo child : Rec_GetChildren(*app.file, State().now.family.marriage))
        names += Field(IndRef(child), IND_NAME) + ",";
    EXPECT_EQ(names, "Ann Wood,Ben Wood,Carl Hill,Dora May Wood,");
}

TEST_F(FamilyPageTest, AnotherNameIsAskedAbout) {
    Play("type Tim Wood\nkey Tab");
    const RecordNo person = State().now.family.husband;
    int answer = IDNO, asked = 0;
    MsgBox_SetAnswer([&](const std::u16string&, unsigned style) {
        if ((style & 15) != MB_YESNO) return int{IDOK};
        ++asked;
        return answer;
    });
    Play("click #101\nkey Ctrl+A\ntype Tom Wood\nkey Tab");
    EXPECT_EQ(Field(IndRef(person), IND_NAME), "Tim Wood");
    answer = IDYES;
    Play("click #101\nkey Ctrl+A\ntype Tom Wood\nkey Tab");
    MsgBox_SetAnswer({});
    EXPECT_EQ(Field(IndRef(person), IND_NAME), "Tom Wood");
    EXPECT_EQ(asked, 2);
}

// From the couple to his parents, who are typed in there, and back by the tab of the child.
TEST_F(FamilyPageTest, LeadsToParentsAndChildren) {
    Play("type Tim Wood\nkey Tab\nclick #130\ntype Vera Hill\nkey Tab");
    const ShownFamily couple = State().now.family;
    Command(804);
    Play("type Old Wood\nkey Tab");
    EXPECT_EQ(Rec_GetFather(*app.file, couple.husband, true), State().now.family.husband);
    Play("click #170");
    Command(805);
    Play("");
    EXPECT_EQ(State().now.family, couple);
}

}  // namespace
