// The dialogs in which the user compares two people and chooses what goes where.

#include "driver/drive.h"
#include "exchange/gedcom/import/import_items.h"
#include "exchange/items/items_dialog.h"
#include "exchange/items/old_format_items.h"
#include "exchange/merge/dialogs/append_dialogs.h"
#include "exchange/merge/dialogs/merge_dialog.h"
#include "merge_test.h"
#include "model/fields/fields.h"
#include "viewkit/viewkit_startup.h"

namespace {

// The view kit is started in the constructor, before a test can open its first dialog.
struct MergeDialogsTest : MergeTest {
    MergeDialogsTest() { Viewkit_Startup(); }
};

TEST_F(MergeDialogsTest, TwoPeopleAreComparedUntilTheUserHasEnough) {
    // Each case begins with the pairs Ann One and Ann Two, Ben One and Ben Two. The last column
    // names who is still there afterwards. Stopping keeps the merge already done, and a Cancel
    // that is answered with No goes back to the same pair.
    const struct {
        const char* steps;
        ReviewEnd end;
        const char* left;
    } cases[] = {
        {"expect Ann One\nanswer Merge\nexpect Ben One\nanswer Merge", ReviewEnd::Done, "Ann One, Ben One, "},
        {"answer Don't merge\nanswer Merge", ReviewEnd::Done, "Ann One, Ann Two, Ben One, "},
        {"answer Merge\nanswer Stop merging", ReviewEnd::Stopped, "Ann One, Ben One, Ben Two, "},
        {"answer Cancel\nanswer No\nexpect Ann One\nanswer Cancel\nanswer Yes", ReviewEnd::Cancelled,
         "Ann One, Ann Two, Ben One, Ben Two, "},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.steps);
        MergeJob job(*file);
        for (const char16_t* name : {u"Ann ", u"Ben "}) {
            const RecordNo first = Person(*file, std::u16string(name) + u"One");
            // The first of a pair is the one who survives a merge, which is why "One" remains and
            // "Two" goes.
            job.people.candidates.push_back({first, Person(*file, std::u16string(name) + u"Two")});
        }
        // The matcher is made when the four people are there, since it has to compare them.
        job.matcher = std::make_unique<Matcher>(*file);
        PairReview review(job, PairReview::People);
        // Next moves the review to its first pair, and the dialog is run on a review that already
        // stands on one.
        ASSERT_TRUE(review.Next());
        EXPECT_EQ(Drive_Played(each.steps, [&] { return MergeDlg_Run(nullptr, job, review, false); }),
                  each.end);
        // The set also sorts the names, so the expected text doesn't depend on record numbers.
        std::set<std::string> names;  // the numbers of the deleted are used again
        for (RecordNo n = 1; n < Ind_GetTableSize(*file); ++n)
            if (Ind_IsInUse(*file, n)) names.insert(Get(n, IND_NAME));
        std::string left;
        for (const std::string& name : names) left += name + ", ";
        EXPECT_EQ(left, each.left);
        // Empties the file for the next case, whose people bear the same names.
        for (RecordNo n = 1; n < Ind_GetTableSize(*file); ++n)
            if (Ind_IsInUse(*file, n)) Ind_Delete(*file, n);
    }
}

// Each John matches two others, so nobody can tell who is whom. That isn't nobody.
TEST_F(MergeDialogsTest, WhoeverHasSeveralMatchesIsTold) {
    // The three dates are all compatible, so each John pairs with both others. The message must
    // count all 3 of them, and the button #1003 must then be grey.
    for (const char16_t* born : {u"1900", u"Abt 1900", u"Abt 1901"}) Person(*file, u"John Ray", born);
    MergeJob job(*file);
    Append_FindDuplicates(job);
    AppState app;
    AppendDialogs ask(nullptr, app);
    EXPECT_EQ(Drive_Played("expect \"more than one other: 3.\"\nanswer OK\ngrey #1003\nanswer Cancel",
                           [&] { return ask.AskWhatToDo(job); }),
              AppendChoice::Cancel);
}

TEST_F(MergeDialogsTest, ItemsGoWhereTheUserPutsThemAndCancelTakesItBack) {
    OldFormatItems items(*file);
    // Looks an item up by the field it comes from. The field has to be among the items, as the
    // result of the search is used unchecked.
    const auto target_of = [&](FIELDCODE fact) {
        const auto item = std::ranges::find(items.All(), fact, &ItemMap::Item::source);
        return item->target ? ToUtf8(items.TargetName(0, item->target)) : "nowhere";
    };
    const auto run = [&] { return ImpMap_RunItemsDialog(nullptr, items); };
    // A button that turns grey hands the focus on, so that keys still work.
    EXPECT_TRUE(Drive_Played("choose #1000 \"Burial\t→\tFact 2\"\nclick \"Don't Include\"\nkey Space", run));
    // The first run is accepted, so the change stays in items.
    EXPECT_EQ(target_of(IND_DATE_3), "nowhere");
    EXPECT_FALSE(
        Drive_Played("choose #1000 \"Christening\t→\tFact 1\"\nclick \"Don't Include\"\nkey Esc", run));
    // Esc makes the run return false, and the Christening that was just taken out has its old
    // target again. Both runs share the same items, so the Burial remains out in the second.
    EXPECT_EQ(target_of(IND_DATE_2), "Fact 1");
}

TEST_F(MergeDialogsTest, AnItemWithOnePlaceToGoSaysSo) {
    // PHON has a single place it can go to, and a double click only says so. OCCU can be moved,
    // and the list must show the new target at once.
    const GedContent content =
        Ged_OpenContent("0 HEAD\n0 @I1@ INDI\n1 SEX F\n1 PHON 555\n1 OCCU Baker\n0 TRLR\n");
    GedImporter import(*file, content);
    import.Scan();
    GedItems items(*file, import, GedOrigin::File);
    EXPECT_TRUE(
        Drive_Played("double \"PHON\tPhone\t→\tPhone\"\nexpect no other\nanswer OK\n"
                     "double \"OCCU\tOccupation\t→\tOccupation\"\nchoose #1027 Religion\nanswer OK\n"
                     "expect \"OCCU\tOccupation\t→\tReligion\"\nanswer OK",
                     [&] { return ImpMap_RunItemsDialog(nullptr, items); }));
    // The choice made in the dialog has to reach the map that Finish returns, not just the text in
    // the list.
    EXPECT_EQ(items.Finish().FieldOf(GedOCCU), Field_IndFactByLabel(*file, u"Religion", FactDate));
}

}  // namespace
