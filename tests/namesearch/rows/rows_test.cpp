/*
 * Checks what a user sees of a report: which hits become rows, how they are merged, grouped,
 * sorted and filtered, and what opening, closing and marking rows does. Shown turns a model into
 * short lines for comparison. A model keeps what is expanded, while marks live in `found`, so a
 * second model over the same report sees them. The last test looks at the list of the research
 * journal in the same way.
 */
#include "namesearch/report_test.h"
#include "namesearch/rows/hit_groups.h"
#include "namesearch/rows/journal_list.h"
#include "namesearch/rows/result_model.h"
#include "search/include/people_choice.h"

namespace {

struct ResultRows : ReportTest {
    // Amy is the elder of the couple though Zed's record comes first, which lets a test tell by
    // what a couple is named.
    const RecordNo zed = Person(u"Zed Young", SexMale, u"1850"),
                   amy = Person(u"Amy Adams", SexFemale, u"1840"), bo = Person(u"Bo Berg");

    ResultRows() { Family(zed, amy); }

    // Without captions. Results and members: given name, source, how many hits, and whether they are done.
    Lines Shown(const NsModel& model) {
        Lines lines;
        for (std::size_t line = 0; line < model.LineTotal(); ++line) {
            const NsRow& row = model.Row(line);
            if (row.kind == NsRowKind::Group) lines.push_back("group " + std::to_string(row.group));
            if (row.kind == NsRowKind::More) lines.push_back(std::to_string(row.number) + " more");
            if (!row.IsResult() && row.kind != NsRowKind::Member) continue;
            // "Z40x2" is Zed, source id 40, two hits merged in one row; a member has the letter
            // alone. Names therefore need different first letters.
            lines.push_back(Name(found.HitIndividual(row.hit)).substr(0, 1) +
                            (row.IsResult() ? std::to_string(found.HitSource(row.hit).id) + "x" +
                                                  std::to_string(row.merged->size())
                                            : "") +
                            (NsRow_IsDone(found, row) ? " done" : ""));
        }
        return lines;
    }
    Lines Shown(const NsOptions& options) { return Shown(NsModel(*file, found, options)); }
    // The search has no end of its own: the model must hold a row of this kind.
    static std::size_t First(const NsModel& model, NsRowKind kind) {
        std::size_t line = 0;
        while (model.Row(line).kind != kind) ++line;
        return line;
    }
};

TEST_F(ResultRows, GroupsFiltersAndOrders) {
    Add(zed, Census, kFour, 9);
    Add(zed, Marriages, kFive);
    Add(zed, Land, kTwo);
    Add(amy, Census, kFour, 9);
    Add(amy, Marriages, kFive);
    Add(amy, Online, kFour);
    Add(bo, Census, kFour, 2);
    Add(bo, Land, kFour);
    Add(bo, Online, 0);
    found.SetNew(found.FindHit(zed, Census), false);
    Group_SetMembers(*file, GroupCommon, People{zed});

    // With the default options Zed's hit of kTwo in Land stays hidden; all_stars brings it in.
    // Bo's score of 0 appears nowhere. Asking for one person sets the other filters aside: Zed's
    // three rows are shown though the options ask for source 50 and for done hits.
    const struct {
        NsOptions options;
        Lines shown;
    } cases[] = {
        {{}, {"group 2", "Z40x2", "group 3", "A50x2", "B50x1", "group 4", "B30x1", "group 5", "A1001x1"}},
        {{.report_sort = NsSort_Pack(SortBySource, SortByStars), .all_stars = true},
         {"group 2", "Z40x2", "group 6", "B30x1", "Z30x1", "B50x1", "A50x2", "A1001x1"}},
        {{.report_sort = SortByIndividual},
         {"group 2", "A40x2", "Z40x2", "group 6", "A50x2", "A1001x1", "B50x1", "B30x1", "Z50x2"}},
        {{.people = GroupCommon}, {"group 2", "Z40x2", "group 3", "Z50x2"}},
        {{.source_ids = std::set{30}}, {"group 4", "B30x1"}},
        {{.show_not_done = false, .source_ids = std::set{50}, .one_individual = zed},
         {"group 2", "Z40x2", "group 3", "Z50x2", "group 4", "Z30x1"}},
        {{.show_not_done = false}, {}},
    };
    for (const auto& c : cases) EXPECT_EQ(Shown(c.options), c.shown) << &c - cases;
    const auto named_for_couple = [&](const NsOptions& options) {
        const NsModel model(*file, found, options);
        return model.Row(First(model, NsRowKind::Couple)).individual;
    };
    EXPECT_EQ(named_for_couple({}), amy) << "the first born";
    EXPECT_EQ(named_for_couple({.people = GroupCommon}), zed) << "of those who are listed";
    // Nothing is shown while discs are still to be searched.
    found.SetPendingDiscs(1);
    EXPECT_EQ(Shown(NsOptions()), Lines());
}

TEST_F(ResultRows, ALargeGroupShowsTenAndKeepsWhatWasOpened) {
    for (int n = 0; n < 25; ++n) {
        Add(bo, Census, kFive, n);
        Add(bo, Land, kFour);
    }
    NsModel model(*file, found, {});
    // A caption and 25 rows for Census, a caption and 10 rows for Land, and the line for the other
    // 15.
    EXPECT_EQ(Shown(model).size(), 1 + 25 + 1 + 10 + 1u);
    EXPECT_EQ(Shown(model).back(), "15 more");
    model.Expand(First(model, NsRowKind::More));
    const std::size_t last = model.LineTotal() - 1;
    // Opening the last result adds lines below it. Describing the last of them must lead back to
    // the result itself, at the same place in the second model.
    model.Expand(last);
    const NsModel again(*file, found, {}, model.SaveExpanded());
    EXPECT_EQ(Shown(again), Shown(model));
    EXPECT_EQ(again.Locate(*model.Describe(model.LineTotal() - 1)), last);

    model.Collapse(First(model, NsRowKind::Group));
    EXPECT_EQ(Shown(NsModel(*file, found, {}, model.SaveExpanded())), Shown(model));
    EXPECT_LT(model.LineTotal(), last);
}

TEST_F(ResultRows, ACoupleIsDoneWhenBothAre) {
    Add(zed, Marriages, kFive);
    Add(amy, Marriages, kFive);
    NsModel model(*file, found, {.show_done = false});
    // `member` is the first of the two, with its detail on the next line and the second member
    // behind that.
    const std::size_t couple = First(model, NsRowKind::Couple), member = couple + 2;
    model.Expand(couple);
    // One done is not enough: the couple stays although done results are hidden.
    model.SetDone(member + 2, true);
    EXPECT_EQ(Shown(model), (Lines{"group 2", "A40x2", "A", "Z done"}));
    model.SetMarked(member, true);
    EXPECT_TRUE(NsRow_IsMarked(found, model.Row(member + 2)));

    EXPECT_EQ(model.Collapse(member + 1), member) << "a detail closes its member";
    EXPECT_EQ(model.Collapse(member), couple);
    model.SetDone(couple, true);
    EXPECT_EQ(Shown(model), Lines());
    EXPECT_EQ(Shown({.report_sort = SortByIndividual}), (Lines{"group 2", "A40x2 done", "Z40x2 done"}));
}

TEST_F(ReportTest, TheJournalIsFilteredAndSortedAsItsStyleSays) {
    NsJournal_Store(*file, {0, u"b", u"教会", Date(u"1990"), 1});
    NsJournal_Store(*file, {0, u"A", u"court", Date(u"1999"), 1});
    NsJournal_SetDone(*file, NsJournal_Store(*file, {0, u"c", u"", Date(u"1980"), 5}), true);
    const auto listed = [&](const NsOptions& options) {
        // The texts are single letters, so the joined string shows both which entries are listed
        // and their order.
        std::u16string texts;
        for (const TodoItem& item : NsJournal_List(*file, options)) texts += item.text;
        return ToUtf8(texts);
    };
    EXPECT_EQ(listed({}), "cAb");
    EXPECT_EQ(listed({.journal_sort = NsSort_Pack(SortByDate, SortByNothing)}), "cbA");
    EXPECT_EQ(listed({.show_done = false, .journal_sort = SortByCategory}), "Ab");

    const RecordNo style = Style_GetPermanent(*file, PermResearchJournal);
    Style_SetValue(*file, style, Opt::FilterCategories, 1);
    // Letter case doesn't count: COURT lets the entry under court through.
    NsOptions_SetCategories(*file, style, {u"教会", u"COURT"});
    EXPECT_EQ(listed(NsOptions_Load(*file, style)), "Ab");
}

}  // namespace
