/*
 * Lays out charts of a lineage on given paper and checks the boxes, lines and labels that come
 * out. LayOut makes the lineage, notes in wanted who is in it and calls Tree_Layout; ExpectSound
 * compares a chart with wanted, so it has to follow the LayOut that made this chart. Random
 * families are held against general rules such as tidiness and margins, one fixed family is
 * compared with a kept text, and small families made by hand test single decisions.
 */
#include "Tree/tree.h"

#include "Tree/chart_test.h"
#include "support/kept_text.h"

namespace {

// Neighbouring pages share an overlap of 600, so a page adds 25200 - 600 = 24600 to the width and
// 17400 - 600 = 16800 to the height. A chart 24599 wide takes one page across, and one of 24600
// already counts as two.
const TreePaper kPaper{.page = {25200, 17400}, .overlap = {600, 600}, .count_pages = [](Extent chart) {
                           return (chart.width / 24600 + 1) * (chart.height / 16800 + 1);
                       }};

struct TreeTest : ChartTest {
    TreeChart LayOut(RecordNo root, const TreeSettings& settings, const TreePaper& paper = kPaper) {
        // Perfect spacing keeps room for unknown ancestors, so the lineage must already hold nodes
        // for them. These have no person and are left out of wanted.
        const bool perfect = settings.spacing == AncestorSpacing::Perfect;
        Lineage lineage(*file, root,
                        {.ancestors = 8,
                         .descendants = 8,
                         .missing = perfect ? MissingAncestors::TakeRoom : MissingAncestors::Omitted});
        wanted.clear();
        for (const TreeNode& node : lineage.nodes)
            if (node.who.individual) wanted.insert(node.who.individual);
        return Tree_Layout(lineage, settings, paper, measurer);
    }

    // Everyone is there, tidily, and within the margins.
    void ExpectSound(const TreeChart& chart, const TreePaper& paper = kPaper) {
        ASSERT_EQ(chart.fit, TreeFit::Fits);
        std::multiset<RecordNo> shown;
        for (const ChartSheet& sheet : chart.sheets) {
            ASSERT_TRUE(IsTidy(sheet));
            const Length footnote = &sheet == &chart.sheets.front() ? paper.footnote : 0;
            for (const ChartBox& box : sheet.boxes) {
                // Clones and continuations are not counted, or people would turn up here more
                // often than in wanted.
                if (box.kind == BoxKind::Person) shown.insert(box.who.individual);
                ASSERT_TRUE(box.place.x >= paper.left &&
                            box.place.right() <= chart.size.width - paper.right && box.place.y >= paper.top &&
                            box.place.bottom() <= chart.size.height - paper.bottom - footnote);
                for (const RowLabel& label : sheet.labels) ASSERT_GT(box.place.x, label.x + label.width);
            }
        }
        EXPECT_EQ(shown, wanted);
    }

    TestMeasurer measurer;
    std::multiset<RecordNo> wanted;
};

TEST_F(TreeTest, OneChartOfRandomFamiliesIsTidyInEveryStyle) {
    for (unsigned seed = 1; seed <= 25; ++seed) {
        const RecordNo root = RandomFamily(seed, 20 * seed).front();
        for (const AncestorSpacing spacing :
             {AncestorSpacing::Perfect, AncestorSpacing::Collapsed, AncestorSpacing::Squished}) {
            for (const DescendantStyle style : {DescendantStyle::Horizontal, DescendantStyle::Column}) {
                SCOPED_TRACE(testing::Message()
                             << "seed " << seed << ", spacing " << int(spacing) << ", style " << int(style));
                // The options follow the seed by different divisors, so the 25 families try them
                // in many mixtures without further loops.
                const bool avoid_breaks = seed % 2;
                const TreeChart chart = LayOut(root, {.same_size = seed % 5 == 0,
                                                      .avoid_breaks = avoid_breaks,
                                                      .labels = seed % 3 == 0,
                                                      .spacing = spacing,
                                                      .descendants = style});
                ExpectSound(chart);
                if (!avoid_breaks) continue;
                for (const ChartBox& box : chart.sheets.front().boxes) {
                    // A page's first 600 also lie on the page before it, so an unbroken box must
                    // begin behind them and end before the next page begins. From 25200 to 27000
                    // gives 1 and 1; from 24000 to 25000 gives 0 and 1, a box across the seam.
                    EXPECT_EQ((box.place.x - 600) / 24600, box.place.right() / 24600);
                    EXPECT_EQ((box.place.y - 600) / 16800, box.place.bottom() / 16800);
                }
            }
        }
    }
}

TEST_F(TreeTest, PagesOfRandomFamiliesHoldEveryoneAndLeadToEachOther) {
    TreePaper paper = kPaper;
    paper.top = 2000;
    paper.footnote = 1500;
    for (unsigned seed = 1; seed <= 30; ++seed) {
        SCOPED_TRACE(seed);
        const TreeChart chart =
            LayOut(RandomFamily(seed, 25 * seed).front(),
                   {.paged = true, .centred = seed % 2 == 0, .labels = seed % 3 == 0}, paper);
        ExpectSound(chart, paper);
        for (int page = 0; page < std::ssize(chart.sheets); ++page) {
            int ways_back = 0;
            for (const ChartBox& box : chart.sheets[page].boxes) {
                if (!IsContinuation(box.kind)) continue;
                const ChartBox& twin = chart.sheets.at(box.twin_page).boxes.at(box.twin_box);
                EXPECT_EQ(&chart.sheets.at(twin.twin_page).boxes.at(twin.twin_box), &box);
                EXPECT_EQ(box.twin_page < page, box.kind == BoxKind::ContinuedFrom);
                ways_back += box.kind == BoxKind::ContinuedFrom;
            }
            // Exactly one way back on each page but the first, and that to an earlier page, means
            // that the first page can be reached from wherever one is.
            EXPECT_EQ(ways_back, page ? 1 : 0);
        }
    }
}

std::string AsText(const ChartSheet& sheet) {
    // Without ate the first output would overwrite the text given here.
    std::ostringstream text("sheet\n", std::ios::ate);
    for (const ChartBox& box : sheet.boxes) {
        // The letters stand in the order of BoxKind, so a new kind needs its letter at the same
        // position. An index past the end is not checked.
        constexpr std::string_view kinds = "P-?C><";
        text << "  " << kinds[std::size_t(box.kind)] << box.who.individual << " @" << box.place.x << ','
             << box.place.y << ' ' << box.place.width << 'x' << box.place.height << " row " << box.generation;
        if (box.who.marriage) text << " married";
        if (box.who.repeat) text << " again " << box.who.repeat;
        if (!box.who.natural) text << " not by birth";
        if (IsContinuation(box.kind)) text << " to " << box.twin_page << '/' << box.twin_box;
        text << '\n';
    }
    for (const auto& [name, lines] : {std::pair("line", &sheet.lines), {"path", &sheet.path}})
        for (const ChartLine& line : *lines)
            text << "  " << name << ' ' << line.x1 << ',' << line.y1 << " - " << line.x2 << ',' << line.y2
                 << '\n';
    for (const RowLabel& label : sheet.labels)
        text << "  label " << label.generation << " @" << label.x << ',' << label.y << ' ' << label.width
             << '\n';
    return text.str();
}

// One family in each way of laying it out: every box, line and label with its place. The parents
// of a man were cousins; he has three families, and two of his grandchildren have married.
TEST_F(TreeTest, EachStylePutsEverythingWhereItWas) {
    const std::vector<RecordNo> p = People(32);
    for (const int woman : {2, 4, 5, 7, 12, 15, 19, 20, 22, 24}) Ind_SetSex(*file, p[woman], SexFemale);
    Family(p[1], p[2], {p[0]});
    Family(p[3], p[4], {p[1]});
    Family(0, p[5], {p[2]});
    // This makes p[3] and p[5] brother and sister, and puts p[6] above both parents of the man.
    Family(p[6], 0, {p[3], p[5]});
    Family(p[0], p[7], {p[8], p[9], p[10]});
    Rec_AddChild(*file, p[11], {Family(p[0], 0), {ParentageAdopted}, {}});
    Family(p[0], p[12], {p[13], p[14]});
    Family(p[8], p[15], {p[16], p[17], p[18]});
    Family(p[9], p[19]);
    Family(p[9], p[20], {p[21]});
    Family(p[13], p[22], {p[23], p[24], p[25]});
    // p[16] comes from the man's family with p[7] and p[24] from that with p[12], so this couple
    // and its children are met on both sides.
    Family(p[16], p[24], {p[26], p[27]});
    Family(p[25], 0, {p[28], p[29], p[30], p[31]});
    // The path crosses all seven generations, from p[6] three above the man to p[31] three below
    // him.
    const RelationEnds path{p[6], p[31]};
    TreePaper narrow = kPaper;
    narrow.page = {15000, 12000};
    narrow.footnote = 700;
    narrow.free = {300, 400, 14400, 11000};
    TreePaper titled = kPaper;
    titled.least_width = 50000;
    const struct {
        const char* name;
        TreeSettings settings;
        TreePaper paper = kPaper;
        RecordNo root = 0;  // none: the man
    } charts[] = {
        {"squished, below a long title", {.labels = true, .path = path}, titled},
        {"collapsed, in columns",
         {.labels = true,
          .spacing = AncestorSpacing::Collapsed,
          .descendants = DescendantStyle::Column,
          .path = path}},
        {"perfect, all alike, without breaks",
         {.same_size = true, .avoid_breaks = true, .spacing = AncestorSpacing::Perfect},
         narrow},
        {"pages", {.paged = true, .labels = true, .path = path}, narrow},
        {"pages from the corner", {.paged = true, .centred = false}, narrow},
        {"pages of ancestors", {.paged = true}, narrow, MarriedSiblings(5).second},
    };
    std::ostringstream all;
    for (const auto& [name, settings, paper, root] : charts) {
        const TreeChart chart = LayOut(root ? root : p[0], settings, paper);
        all << "== " << name << ": " << chart.size.width << " x " << chart.size.height << ", fit "
            << int(chart.fit) << '\n';
        for (const ChartSheet& sheet : chart.sheets) all << AsText(sheet);
    }
    ExpectAsKept("tree_layouts", all.str());
}

TEST_F(TreeTest, ContinuedChildrenKeepTheirOrderAndThePathFollowsThem) {
    const RecordNo root = Person();
    const std::vector<RecordNo> children = People(30);
    Family(root, Person(SexFemale), children);
    const TreeChart chart = LayOut(root, {.paged = true, .path = {children.front(), children.back()}});
    ASSERT_GT(chart.sheets.size(), 2);

    std::vector<RecordNo> read;
    for (const ChartSheet& sheet : chart.sheets) {
        // The map sorts the children by their left edges, so the order of the boxes within a sheet
        // doesn't matter.
        std::map<Length, RecordNo> from_the_left;
        for (const ChartBox& box : sheet.boxes)
            if (box.generation == 1 && box.who.individual) from_the_left[box.place.x] = box.who.individual;
        for (const auto& [x, child] : from_the_left) read.push_back(child);
        // The path leads from the first child to the last and so through the sheets between them;
        // none may lack its part.
        EXPECT_FALSE(sheet.path.empty());
    }
    EXPECT_EQ(read, children);
}

TEST_F(TreeTest, NobodyGetsAPageOfHisOwnWhenThereIsRoomForHim) {
    struct : TestMeasurer {
        Extent Box(const ChartPerson&) override { return ContinuationBox(); }
    } alike;
    // Eleven boxes go into a row. The widest family loses its last child first, which gains nothing.
    const RecordNo root = Person();
    const std::vector<RecordNo> children = People(3);
    Family(root, 0, children);
    // Twelve grandchildren are one too many for the row. A single one who moves to another page
    // leaves a continuation in his place, as wide as any box here, and the row stays at twelve.
    // Four who go together leave room enough, and two sheets will do.
    for (const RecordNo child : children) Family(child, 0, People(4));
    Lineage lineage(*file, root, {.descendants = 3});
    EXPECT_EQ(Tree_Layout(lineage, {.paged = true}, kPaper, alike).sheets.size(), 2);
}

TEST_F(TreeTest, ACoupleStandsInTheMiddleOverItsChildrenUnlessAColumnSavesPages) {
    const RecordNo root = Person();
    const RecordNo family = Family(root, Person(SexFemale), People(5));
    // The boxes are copied, since the chart they come from is gone after this statement.
    const std::vector<ChartBox> boxes =
        LayOut(root, {.descendants = DescendantStyle::Automatic}).sheets.front().boxes;
    EXPECT_EQ(boxes[1].place.x, boxes[0].place.right() + ChartBoxGap);
    // Both sums are twice a middle, and the 2 allows for rounding.
    EXPECT_NEAR(boxes[0].place.x + boxes[1].place.right(), boxes[2].place.x + boxes[6].place.right(), 2);

    for (const RecordNo child : People(4)) Rec_AddChild(*file, child, {family});
    TreePaper narrow = kPaper;
    // Width alone costs pages here, one more for every 12000, while height is free. Nine children
    // below each other are then cheaper than nine in a row, and Automatic has to take the column.
    narrow.count_pages = [](Extent chart) { return chart.width / 12000 + 1; };
    const std::vector<ChartBox> column =
        LayOut(root, {.descendants = DescendantStyle::Automatic}, narrow).sheets.front().boxes;
    // In a column the children begin 360 to the right of the wife's left edge and share one left
    // edge.
    EXPECT_EQ(column[2].place.x, column[1].place.x + 360);
    EXPECT_EQ(column[2].place.x, column.back().place.x);
}

TEST_F(TreeTest, AllBoxesAreAlikeOnlyWhenThatIsWanted) {
    const RecordNo root = RandomFamily(3, 40).front();
    for (const bool same_size : {true, false}) {
        std::set<std::pair<Length, Length>> sizes;
        const TreeChart chart = LayOut(root, {.same_size = same_size});
        for (const ChartBox& box : chart.sheets.front().boxes)
            sizes.emplace(box.place.width, box.place.height);
        EXPECT_EQ(sizes.size() == 1, same_size);
    }
}

TEST_F(TreeTest, BoxesThatAreTooLargeForThePageAreReported) {
    const RecordNo root = Person();
    const Extent box = measurer.Box({root});
    TreePaper paper = kPaper;
    // Between its two overlaps the page is then exactly as wide as the box, which is still too
    // little: beginning at 600, the box ends just where the next page starts.
    paper.page.width = box.width + 2 * paper.overlap.width;  // it would be pushed from page to page for ever
    EXPECT_EQ(LayOut(root, {.avoid_breaks = true}, paper).fit, TreeFit::Overfull);
    paper.page.width = box.width;
    EXPECT_EQ(LayOut(root, {.paged = true}, paper).fit, TreeFit::BoxTooBig);

    // The box goes in, but not beside its spouse.
    Family(root, Person(SexFemale), People(3));
    // A couple isn't divided between pages, so moving relatives to other sheets can't help.
    paper.page.width = 5500;
    EXPECT_EQ(LayOut(root, {.paged = true}, paper).fit, TreeFit::BoxTooBig);
}

}  // namespace
