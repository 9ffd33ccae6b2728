// Where Back and Forward lead.

#include "shell/views/view_history.h"

#include "model/model_test.h"
#include "storage/pages/undo.h"

namespace {

// Adds places to a ViewHistory by hand, without a window, and checks where Back and Forward lead.
// WayBack goes back as far as it can and writes down the kind and person of each place; afterwards
// the history stands at its oldest place, so Forward has somewhere to go. Deleted people, items
// and books must drop out of the way.
constexpr int Page = 2, Tree = 3, Report = 6;

struct HistoryTest : ModelTest {
    // "<kind>:<person>" of each place that Back reaches.
    std::string WayBack() {
        std::string way;
        while (const auto place = history.Back(*file))
            way += std::to_string(place->kind) + ":" + std::to_string(place->individual) + " ";
        return way;
    }
    ViewHistory history;
};

TEST_F(HistoryTest, RemembersPlacesOnce) {
    for (int i = 0; i < 30; ++i) Rec_NewInd(*file, SexMale);
    history.Add({Page, 1});
    history.Add({Page, 1});
    history.Add({Page, 2});
    history.Add({Tree, 2});
    history.Add({Tree, 3});  // the same tree of somebody else
    history.Add({Report, 3});
    EXPECT_EQ(WayBack(), "3:3 2:2 2:1 ");
    // WayBack ended at 2:1, so this step leads to 2:2. Adding 6:4 there drops the places that lay
    // ahead.
    ASSERT_TRUE(history.Forward(*file));
    history.Add({Report, 4});  // from here on another way
    EXPECT_FALSE(history.CanGoForward());
    EXPECT_EQ(WayBack(), "2:2 2:1 ");
    // Of these 25 places the last 20 remain: the current one and 19 behind it.
    for (RecordNo n = 1; n <= 25; ++n) history.Add({Page, n});
    int steps = 0;
    while (history.Back(*file)) ++steps;
    EXPECT_EQ(steps, 19);
}

TEST_F(HistoryTest, PassesOverThoseWhoAreGone) {
    for (int i = 0; i < 3; ++i) history.Add({Page, Rec_NewInd(*file, SexMale)});
    Ind_Delete(*file, 2);
    EXPECT_EQ(WayBack(), "2:1 ");
    EXPECT_TRUE(history.Forward(*file));
    EXPECT_FALSE(history.CanGoForward());
}

// He was detached from the family that the page showed, and his wife remained on it.
TEST_F(HistoryTest, LeadsBackToTheFamilyPageAsItWasLeft) {
    for (int i = 0; i < 2; ++i) Rec_NewInd(*file, SexMale);
    history.Add({Page, 1});
    history.Leave(Page, 2, 0);
    history.Add({Tree, 2});
    history.Leave(Tree, 1, 0);  // of others each place keeps its person
    history.Add({Report, 1});
    EXPECT_EQ(WayBack(), "3:2 2:2 ");
}

TEST_F(HistoryTest, ADeletedSavedViewOrBookIsNoPlaceToGoBackTo) {
    Rec_NewInd(*file, SexMale);
    const RecordNo book = Book_New(*file, u"Us"), other = Book_New(*file, u"Them");
    BookItem items[] = {Book_InsertItem(*file, book, BookTimeline),
                        Book_InsertItem(*file, book, BookCalendar), Book_InsertItem(*file, other, BookMap)};
    const auto visit_all = [&] {
        history = {};
        // The kinds count up from 3, so each item can be told by its number in the result.
        for (int kind = Tree; const BookItem& item : items) history.Add({kind++, 1, 0, item});
        history.Add({Page, 1});
    };
    visit_all();
    EXPECT_EQ(WayBack(), "5:1 4:1 3:1 ");
    visit_all();
    history.Forget(items[1]);
    EXPECT_EQ(WayBack(), "5:1 3:1 ");
    visit_all();
    // A book without an item stands for all its items: 3 and 4 go, and 5 from the other book
    // stays.
    history.Forget({book});
    EXPECT_EQ(WayBack(), "5:1 ");
}

TEST_F(HistoryTest, ForgetsTheDeletedBeforeOthersGetTheirNumbers) {
    for (int i = 0; i < 4; ++i) history.Add({Page, Rec_NewInd(*file, SexMale)});
    for (const RecordNo gone : {2, 4}) Ind_Delete(*file, gone);
    // Has to come before the new people, who get the numbers 2 and 4 again and couldn't be told
    // from the deleted ones.
    history.ForgetDeleted(*file);
    Undo_BeginAction(*file, 0);
    for (int i = 0; i < 2; ++i) ASSERT_LE(Rec_NewInd(*file, SexFemale), 4u);
    EXPECT_EQ(WayBack(), "2:3 2:1 ");
    EXPECT_TRUE(history.Forward(*file));
    EXPECT_FALSE(history.CanGoForward());
}

}  // namespace
