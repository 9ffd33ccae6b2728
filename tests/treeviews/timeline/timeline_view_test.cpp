#include "treeviews/timeline/timeline_view.h"

#include "charts/chart_view_test.h"
#include "treeviews/treeviews_startup.h"

namespace {

struct TimelineViewTest : ChartViewTest {
    TimelineViewTest() { Treeviews_Startup(); }

    RecordNo Lived(int birth, int death) {
        const RecordNo person = WithAncestors(1);
        Ind_SetFactDate(*file, person, IND_DATE_0, DateSet(birth, 5, 1, DatePlain));
        Ind_SetFactDate(*file, person, IND_DATE_1, DateSet(death, 5, 1, DatePlain));
        return person;
    }
    TimelineChart& InBook() {
        auto& chart = static_cast<TimelineChart&>(Show(TimelineView, 1));
        chart.book_item = true;
        chart.book_style = chart.style;
        View_Rebuild(chart);
        return chart;
    }
};

TEST_F(TimelineViewTest, AnAlternateNameGivesNoSecondBar) {
    Ind_SetName(*file, Lived(1850, 1920), IND_AKA, Name_SetText(u"Annie Jones"));
    EXPECT_EQ(Show(TimelineView, 1).item_count, 1);
}

TEST_F(TimelineViewTest, TheBarOfSomebodyWhoLivesStaysOpen) {
    Lived(1950, 2000);
    const RecordNo living = Lived(1960, 2000);
    Ind_SetFactDate(*file, living, IND_DATE_1, DateEmpty);
    Set(TimelineView, Opt::EstimatedDates, 1);
    for (const bool right_to_left : {false, true}) {
        Set(TimelineView, Opt::RightToLeft, right_to_left);
        const auto& chart = static_cast<TimelineChart&>(Show(TimelineView, 1));
        const DrawnChart drawn(*view);
        for (const TimelineBar& each : chart.bars) {
            const int middle = (each.bar.top + each.bar.bottom) / 2;
            const bool left = drawn.Ink({each.bar.left, middle}) > 99,
                       right = drawn.Ink({each.bar.right, middle}) > 99;
            const bool open = each.entry.individual == living;
            EXPECT_EQ(left, !open || !right_to_left);
            EXPECT_EQ(right, !open || right_to_left);
        }
        EXPECT_GT(chart.bars.size(), 2u);  // with events of those years
    }
}

TEST_F(TimelineViewTest, InABookItFillsWholePagesAndShrinksOnlyOnce) {
    for (int year = 1900; year > 1700; year -= 2) Lived(year, year + 70);
    Lived(1400, 1800);  // too long for a page at 20 years to the inch
    Set(TimelineView, Opt::YearsPerInch, 0);
    Set(TimelineView, Opt::RightToLeft, 1);
    TimelineChart& chart = InBook();
    EXPECT_EQ(messages.size(), 1u);
    EXPECT_GT(chart.Setting(Opt::YearsPerInch), 0u);
    EXPECT_EQ(chart.item_count, 101);
    EXPECT_EQ(chart.pages_across, 1);
    EXPECT_GT(chart.pages_down, 2);
    EXPECT_TRUE(
        std::ranges::is_sorted(chart.bars, {}, [](const TimelineBar& bar) { return bar.entry.start; }));
    const Rect page = ChartView_PageRect(chart);
    for (const TimelineBar& bar : chart.bars)
        ASSERT_EQ(Rect_Union(page, Rect_Union(bar.bar, bar.text_place)), page);
    View_Rebuild(chart);
    EXPECT_EQ(messages.size(), 1u);
}

TEST_F(TimelineViewTest, InABookABarThatIsTooHighLosesLinesForGood) {
    Lived(1850, 1900);
    for (int line = 1; line <= 95; ++line) Set(TimelineView, Opt::Field | line, IND_NAME);
    const TimelineChart& chart = InBook();
    EXPECT_FALSE(chart.empty);
    const std::size_t lines = Style_EnumValues(*main.owner.file, chart.style).size();
    EXPECT_TRUE(lines > 20 && lines < 90) << lines;
    EXPECT_EQ(messages.size(), 1u);
}

TEST_F(TimelineViewTest, WhatFitsNoPageLeavesTheSettingsAlone) {
    Lived(100, 1900);
    const TimelineChart& chart = InBook();
    EXPECT_TRUE(chart.empty);
    EXPECT_EQ(messages.size(), 1u);
    EXPECT_EQ(chart.Setting(Opt::YearsPerInch), 1u);
}

}  // namespace
