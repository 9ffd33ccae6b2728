// The row that was clicked: whom it stands for, also when the rows change below it.

#include "model/people/included_people.h"
#include "reports/reports_startup.h"
#include "tables/items/custom_sort.h"
#include "tables/table_test.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_paint.h"
#include "viewkit/view/view_registry.h"

namespace {

struct SelectedRow : TableTest {
    SelectedRow() { Reports_Startup(); }

    void Show(int type) {
        Lend();
        Main_SetCurrent(main.owner, ann, 0);
        view = ViewKind_Register(type, main.owner, false);
        ViewKind_Create(*view);
    }
    RecordNo Selected() {
        return static_cast<RecordNo>(Window_SendMessage(view->window, VIEW_GET_INDIVIDUAL));
    }
    // From the top of the first page down; the rows lie close together.
    std::vector<RecordNo> ClickedRows() {
        std::vector<RecordNo> people;
        for (int y = 0; y < 6000; y += 50) {
            ViewPoint point{400, y, 1};
            Window_SendMessage(view->window, VIEW_CLICK, WM_LBUTTONDOWN, AsParam(&point));
            if (const RecordNo person = Selected(); person && (people.empty() || people.back() != person))
                people.push_back(person);
        }
        return people;
    }
    void Click(RecordNo person) {
        for (int y = 0; y < 6000 && Selected() != person; y += 50) {
            ViewPoint point{400, y, 1};
            Window_SendMessage(view->window, VIEW_CLICK, WM_LBUTTONDOWN, AsParam(&point));
        }
    }

    const RecordNo ann = Person(u"Ann Ash", SexFemale, u"1850"), bob = Person(u"Bob Berg", SexMale, u"1840"),
                   cy = Person(u"Cy Cole", SexMale, u"1830");
};

TEST_F(SelectedRow, GoesWithItsPersonWhenTheRowsAreOrderedAnew) {
    Show(CustomReport);
    EXPECT_EQ(ClickedRows(), (std::vector{ann, bob, cy}));
    Click(ann);
    Style_SetCustomSort(db(), view->style, {{{IND_DATE_0}}});
    View_Rebuild(*view);
    EXPECT_EQ(Selected(), ann);
    Window_SendMessage(view->window, VIEW_MAKE_CURRENT);
    EXPECT_EQ(main.owner.individual, ann);
    EXPECT_EQ(ClickedRows(), (std::vector{cy, bob, ann}));
    Click(bob);
    Window_SendMessage(view->window, VIEW_MAKE_CURRENT);
    EXPECT_EQ(main.owner.individual, bob);

    // Who is no longer listed isn't selected, and nobody else is.
    Group_AddMember(db(), GroupCommon, cy);
    Style_SetValue(db(), view->style, Opt::Group, GroupCommon);
    View_Rebuild(*view);
    EXPECT_EQ(Selected(), 0u);
}

// The menu of the right button is then the view's own.
TEST_F(SelectedRow, IsNoLabelUnderTheRightButton) {
    Ind_SetFactLine(db(), ann, IND_STREET_1, u"Main St.");
    Show(LabelsView);
    ViewPoint point{1200, 1200, 1};
    for (const auto& [button, selected] : {std::pair{WM_LBUTTONDOWN, ann}, {WM_RBUTTONDOWN, RecordNo{0}}}) {
        Window_SendMessage(view->window, VIEW_CLICK, button, AsParam(&point));
        EXPECT_EQ(Selected(), selected);
    }
}

}  // namespace
