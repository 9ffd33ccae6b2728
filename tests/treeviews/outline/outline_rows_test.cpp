/*
 * Checks which rows an outline lists, in what order and with which marks. The tests build small
 * families of numbered people, and Rows turns what Outline_CollectRows returns into a line of text
 * to compare.
 */
#include "treeviews/outline/outline_rows.h"

#include "Tree/chart_test.h"

namespace {

struct OutlineRowsTest : ChartTest {
    // "2 +3 *2": the individuals' numbers with the marks of spouses and repeated rows; "=1" is a duplicate
    // number.
    std::string Rows(RecordNo root, const OutlineOptions& options) {
        std::string text;
        // No result at all comes back when the limit of rows is passed; value() then throws. The
        // substr below drops the first space and needs at least one row.
        const auto rows = Outline_CollectRows(*file, root, options);
        for (const OutlineRow& row : rows.value()) {
            text += row.kind == OutlineRow::Spouse ? " +" : row.kind == OutlineRow::Repeated ? " *" : " ";
            text +=
                std::to_string(row.individual) + (row.duplicate ? "=" + std::to_string(row.duplicate) : "");
        }
        return text.substr(1);
    }
};

TEST_F(OutlineRowsTest, EachFurtherSpouseFollowsARepeatedRow) {
    People(6);
    Family(1, 2, {3});
    Mrg_SetKind(*file, Family(1, 4), 4);
    Family(1, 5, {6});
    EXPECT_EQ(Rows(1, {.generations = 2}), "1 +2 3 *1 +4 *1 +5 6");
    EXPECT_EQ(Outline_CollectRows(*file, 1, {})->back().ordinal, 2);  // the partner isn't counted
    // Person 1 is repeated before each further spouse, and with mark_spouses those rows share one
    // duplicate number.
    EXPECT_EQ(Rows(1, {.generations = 1, .mark_spouses = true}), "1=1 +2 *1=1 +4 *1=1 +5");
    // Without spouses nothing separates the children, so no repeated row is needed.
    EXPECT_EQ(Rows(1, {.generations = 2, .spouses = false}), "1 3 6");

    OutlineOptions direct{.generations = 9, .line = {.on = true, .end = 6}};
    // Only people in this set are listed. That leaves one marriage of person 1, and so no repeated
    // row either.
    for (const RecordNo person : {1, 5, 6}) direct.line.people.Set(person, true);
    EXPECT_EQ(Rows(1, direct), "1 +5 6");
}

// Else they would stand below a spouse who isn't their parent.
TEST_F(OutlineRowsTest, ChildrenOfAnUnknownPartnerFollowARepeatedRow) {
    People(7);
    Family(1, 0, {2});
    Family(1, 3, {4});
    Family(1, 0, {5, 6});
    // No partner and no children: this marriage must add no row.
    Family(1, 0);
    EXPECT_EQ(Rows(1, {.generations = 2}), "1 2 +3 4 *1 5 6");
    EXPECT_EQ(Rows(1, {.generations = 2, .spouses = false}), "1 2 4 5 6");

    OutlineOptions direct{.generations = 9, .line = {.on = true, .siblings = true, .end = 4}};
    for (const RecordNo person : {1, 3, 4}) direct.line.people.Set(person, true);
    // With siblings on, 2, 5 and 6 come back although they aren't in the set, and the repeated row
    // with them.
    EXPECT_EQ(Rows(1, direct), "1 2 +3 4 *1 5 6");
    direct.line.siblings = false;
    EXPECT_EQ(Rows(1, direct), "1 +3 4");
}

TEST_F(OutlineRowsTest, TheChildrenOfCousinsComeOnceUnlessAskedFor) {
    const RecordNo root = MarriedCousins().grandfather;
    // The cousins 2 and 3 are each listed twice, as a descendant and as a spouse. Their child 1
    // comes below both, unless duplicates are off; then it comes below 2 alone and needs no
    // number.
    EXPECT_EQ(Rows(root, {.generations = 9}), "6 +7 4 2=2 +3=1 1=3 5 3=1 +2=2 1=3");
    EXPECT_EQ(Rows(root, {.generations = 9, .duplicates = false}), "6 +7 4 2=2 +3=1 1 5 3=1 +2=2");
    EXPECT_EQ(Rows(root, {.generations = 9, .spouses = false, .duplicates = false}), "6 4 2 1 5 3");
}

// It is shown only where duplicates aren't, and only below the parent by birth.
TEST_F(OutlineRowsTest, AChildThatIsLeftOutOfTreesIsHidden) {
    People(6);
    Family(1, 0, {2, 3});
    const RecordNo marriage = Family(2, 3);
    const ParentSide hidden{ParentageNatural, true}, adopted{ParentageAdopted, true};
    Rec_AddChild(*file, 4, {marriage, hidden, {}});
    Rec_AddChild(*file, 5, {marriage, {}, adopted});
    Rec_AddChild(*file, 6, {marriage});
    std::string text;
    for (const bool duplicates : {true, false})
        text += Rows(1, {.generations = 9, .duplicates = duplicates}) + " | ";
    // With duplicates, 6 stands below both 2 and 3, and 4 and 5 are missing. Without them 6 stands
    // below 2 alone, 4 appears below 3, and 5 is still missing.
    EXPECT_EQ(text, "1 2=2 +3=1 6=3 3=1 +2=2 6=3 | 1 2=2 +3=1 6 3=1 +2=2 4 | ");
}

TEST_F(OutlineRowsTest, ASingleParentsChildrenComeAgain) {
    People(5);
    Family(1, 0, {2, 3});
    // Two separate marriages, so turning duplicates off doesn't merge them: 4 is listed below each
    // parent, with 5 below it.
    for (const RecordNo parent : {2, 3}) Family(parent, 0, {4});
    Family(4, 0, {5});
    EXPECT_EQ(Rows(1, {.generations = 9, .duplicates = false}), "1 2 4=1 5=2 3 4=1 5=2");
}

TEST_F(OutlineRowsTest, WhoIsHisOwnAncestorIsListedOnceMore) {
    People(2);
    Family(1, 0, {2});
    Family(2, 0, {1});
    // The second row of 1 ends the line; otherwise it would go on for 250 generations.
    EXPECT_EQ(Rows(1, {.generations = 250}), "1=1 2 1=1");
}

TEST_F(OutlineRowsTest, TheLimitOfRowsEndsAListThatDoublesWithEachGeneration) {
    const RecordNo first = MarriedSiblings(20).first;
    // Past the limit there is no list, not a shortened one. Doubling gets there soon: 2 to the
    // 13th is already 8192.
    EXPECT_FALSE(Outline_CollectRows(*file, first, {.generations = 250, .most_rows = 5000}));
    EXPECT_LT(Outline_CollectRows(*file, first, {.generations = 250, .duplicates = false})->size(), 200u);
}

}  // namespace
