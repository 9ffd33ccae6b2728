// An outline that is too wide for its page.

#include "boxes/box_formats.h"
#include "charts/chart_view_test.h"
#include "support/kept_text.h"
#include "treeviews/treeviews_startup.h"

namespace {

struct OutlineViewTest : ChartViewTest {
    OutlineViewTest() { Treeviews_Startup(); }

    RecordNo Style() const { return Style_GetPermanent(*file, View_StyleIndexOfType(OutlineTree)); }
    float Indent() {
        // While a view is shown the main window holds the file, so the view is closed before the
        // style is read. Whatever view points to is gone after this call.
        Close();
        return Style_GetFloat(*file, Style(), Opt::Indent);
    }
};

TEST_F(OutlineViewTest, ANarrowerIndentIsKeptSoThatTheUserIsToldOnce) {
    const std::vector<RecordNo> line = People(10);
    // Each person is the only child of the one before, so the tenth is indented nine times.
    for (std::size_t i = 1; i < line.size(); ++i) Family(line[i - 1], 0, {line[i]});
    Set(OutlineTree, Opt::Generations, 10);
    Set(OutlineTree, Opt::OnePageWide, 1);
    // Nine such indents come to 18, far more than one page has room for. The kept value is below
    // 0.6, which makes less than 5.4.
    Style_SetFloat(*file, Style(), Opt::Indent, 2);
    Show(OutlineTree, line[0]);
    EXPECT_EQ(messages.size(), 1u);
    const float kept = Indent();
    EXPECT_GT(kept, 0.2f);
    EXPECT_LT(kept, 0.6f);
    // The narrowed indent is already in the style, so the same outline now fits and there is
    // nothing to tell.
    Show(OutlineTree, line[0]);
    // messages[0] is evaluated only if the expectation fails, and then there is a first message.
    EXPECT_TRUE(messages.empty()) << ToUtf8(messages[0]);
    EXPECT_EQ(Indent(), kept);
    // Two generations are left here, which would have room for a wider indent; the stored one must
    // still not change.
    Show(OutlineTree, line[8]);  // what has room stays as the user wants it
    EXPECT_TRUE(messages.empty());
    EXPECT_EQ(Indent(), kept);
}

TEST_F(OutlineViewTest, LongNamesAreWrittenSmallerWhereTheyWouldBeCut) {
    const RecordNo root = People(1)[0];
    Ind_SetName(*file, root, IND_NAME,
                Name_SetText(u"Anna Maria Wilhelmina Charlotte Amalia Dorothea Smith"));
    // A small indent, so that it is the names which decide about the room.
    Style_SetFloat(*file, Style(), Opt::Indent, 0.1f);
    Set(OutlineTree, Opt::OnePageWide, 1);
    // 0 means that no smaller size was forced: the name alone fits.
    EXPECT_EQ(Show(OutlineTree, root).forced_font_size, 0);
    // The line's number is part of the key, so this puts the long name into ten more lines, 2 to
    // 11.
    for (int line = 2; line < 12; ++line) Set(OutlineTree, Opt::Field | line, IND_NAME);
    const int points = Show(OutlineTree, root).forced_font_size;
    // Smaller than 10 points but not below 6, and the user is told once.
    EXPECT_TRUE(points >= 6 && points < 10) << points;
    EXPECT_EQ(messages.size(), 1u);
}

// Each setting alone, beside an outline as a new file has it.
TEST_F(OutlineViewTest, EachSettingIsSeenOnPaper) {
    const auto named = [&](const char16_t* name, int born, Sex sex = SexMale) {
        const RecordNo person = Person(sex);
        Ind_SetName(*file, person, IND_NAME, Name_SetText(name));
        // Two birth dates a year apart, such as 1800 and 1801 for Otto. Without the second one,
        // the variant with all dates would look the same as one with a single date.
        for (int occurrence : {0, 1})
            Ind_SetFactDate(*file, person, IND_DATE_0, DateSet(born + occurrence, 0, 0, DatePlain),
                            occurrence);
        return person;
    };
    const RecordNo otto = named(u"Otto Berg", 1800), first = named(u"Anna Lund", 1805, SexFemale),
                   second = named(u"Berta Dahl", 1810, SexFemale), son = named(u"Carl Berg", 1830),
                   daughter = named(u"Dora Berg", 1835, SexFemale), grandson = named(u"Emil Berg", 1860);
    Family(otto, first, {son});
    // A second wife gives Otto a repeated row, and her daughter marries the first wife's son. The
    // variants for spouses, marks and duplicates need these families to differ on paper.
    Family(otto, second, {daughter});
    Family(son, daughter, {grandson});  // who is there twice
    // A child of an unknown mother, beside the marriage with Dora.
    Family(son, 0, {named(u"Finn Berg", 1862)});

    Settings three_lines{{Opt::RowsPerPerson, 3}, {Opt::OnePageWide, 1}};
    // Three rows for each person need more fields than a new file fills, so 3 to 20 all get the
    // name.
    for (int line = 3; line <= 20; ++line) three_lines.emplace_back(Opt::Field | line, IND_NAME);
    // The names in quotes label the variants in the kept text; the first has no settings and shows
    // what the others differ from.
    ExpectAsKept("outline_settings", OnPaper(OutlineTree, otto,
                                             {{"as in a new file", {}},
                                              {"with two blank lines", {{Opt::BlankLines, 2}}},
                                              {"three lines for each", three_lines},
                                              {"dashes in the indent", {{Opt::IndentCharacter, u'-'}}},
                                              {"numbered from 5", {{Opt::FirstNumber, 5}}},
                                              {"without numbers", {{Opt::LabelGenerations, 0}}},
                                              {"without spouses", {{Opt::Spouses, 0}}},
                                              {"repeated people are marked", {{Opt::MarkSpouses, 1}}},
                                              {"nobody's children twice", {{Opt::Duplicates, 0}}},
                                              {"with all dates",
                                               {{Opt::Field | 2, IND_DATE_0},
                                                {Opt::AllOccurrences | 2, 1},
                                                {Opt::DateFlags | 2, DateLineDate}}},
                                              {"two generations", {{Opt::Generations, 2}}}}));
}

TEST_F(OutlineViewTest, AnOutlineThatDoublesWithEachGenerationIsShownWithFour) {
    Set(OutlineTree, Opt::Generations, 30);
    const RecordNo first = MarriedSiblings(30).first;
    // The first round starts with 30 generations, falls back to four and tells the user. The
    // second finds the stored 4 and must say nothing.
    for (const std::size_t told : {1, 0}) {
        EXPECT_EQ(Show(OutlineTree, first).item_count, 4);
        EXPECT_EQ(messages.size(), told);
        EXPECT_EQ(view->Setting(Opt::Generations), 4u);
    }
}

}  // namespace
