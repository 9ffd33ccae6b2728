// Whose relationship a chart proposes to highlight, and which pairs it refuses.

#include "charts/chart_view_test.h"
#include "treeviews/format/highlight_people.h"
#include "treeviews/treeviews_startup.h"

namespace {

struct HighlightTest : ChartViewTest {
    HighlightTest() { Treeviews_Startup(); }
};

TEST_F(HighlightTest, TheRootAndANearRelativeAreProposed) {
    const Cousins c = MarriedCousins();
    const RecordNo brother = Person();
    Rec_AddChild(*file, brother, {Rec_GetFirstParents(*file, c.he)});
    // The father is proposed in the ancestor charts and the spouse in the descendant charts.
    // Hourglass and all-in-one take the spouse, or the father for the brother, who has no
    // marriage. In a descendant tree the brother has neither, so other is 0.
    const struct {
        int type;
        RecordNo root, other;
    } cases[] = {
        {AncestorTree, c.he, c.his_father}, {VerticalTree, c.he, c.his_father},
        {DescendantTree, c.he, c.she},      {DescendantFan, c.he, c.she},
        {HourglassTree, c.he, c.she},       {HourglassTree, brother, c.his_father},
        {AllInOneTree, c.he, c.she},        {AllInOneTree, brother, c.his_father},
        {DescendantTree, brother, 0},
    };
    for (const auto& [type, root, other] : cases) {
        Show(type, root);
        // Set by hand for each root, before the proposal that may depend on it.
        view->primary_marriage = Rec_GetPrefMarriage(*main.owner.file, root);
        EXPECT_EQ(TreeStyles_DefaultInds(*view), (HighlightPeople{root, other})) << type << ' ' << root;
    }
}

TEST_F(HighlightTest, BothMustBeShownAndConnected) {
    const Cousins c = MarriedCousins();
    const RecordNo stranger = Person();
    Show(AncestorTree, c.he);
    // A refusal must come with a message and an acceptance without one, so both are checked on
    // each call.
    const auto accepts = [&](RecordNo first, RecordNo second) {
        messages.clear();
        const bool accepted = TreeStyles_CheckPair(main.owner.main_window, *view, {first, second});
        EXPECT_EQ(messages.empty(), accepted);
        return accepted;
    };
    EXPECT_TRUE(accepts(c.he, c.grandfather));
    EXPECT_FALSE(accepts(c.he, stranger));
    // The child is related to him, but an ancestor tree of his doesn't show it.
    EXPECT_FALSE(accepts(c.child, c.he));
}

}  // namespace
