/*
 * Dates of birth and death are written into a test file, the timeline chart is shown for one
 * person, and its bars, pages and settings are checked. The fixture creates the people and can
 * turn the shown chart into an item of a book, where it has to fit its pages and may change its
 * own style to do so. Settings are made before the chart is shown, since its layout is read
 * straight afterwards. The messages collected on the way show whether the chart told the user that
 * it had to give something up.
 */
#include "treeviews/timeline/timeline_view.h"

#include "charts/chart_view_test.h"
#include "support/kept_text.h"
#include "treeviews/treeviews_startup.h"
#include "viewkit/printing/print_document.h"

namespace {

struct TimelineViewTest : ChartViewTest {
    TimelineViewTest() { Treeviews_Startup(); }

    // Gives a new person both dates, on the same day of their years, so a bar spans exactly death
    // minus birth years: Lived(1850, 1920) gives one of 70.
    RecordNo Lived(int birth, int death) {
        const RecordNo person = WithAncestors(1);
        Ind_SetFactDate(*file, person, IND_DATE_0, DateSet(birth, 5, 1, DatePlain));
        Ind_SetFactDate(*file, person, IND_DATE_1, DateSet(death, 5, 1, DatePlain));
        return person;
    }
    // Shows the chart first and only then makes it part of a book, so the rebuild is what lays it
    // out under the rules for books. The reference is to the view's own chart, so a later
    // View_Rebuild changes what the caller sees.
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
    // Lived has set this date too, so it must be emptied again for the person to count as living.
    Ind_SetFactDate(*file, living, IND_DATE_1, DateEmpty);
    Set(TimelineView, Opt::EstimatedDates, 1);
    for (const bool right_to_left : {false, true}) {
        Set(TimelineView, Opt::RightToLeft, right_to_left);
        const auto& chart = static_cast<TimelineChart&>(Show(TimelineView, 1));
        const DrawnChart drawn(*view);
        for (const TimelineBar& each : chart.bars) {
            // Ink is sampled halfway up the bar at both of its ends, where a closed bar has an
            // edge and an open one has none.
            const int middle = (each.bar.top + each.bar.bottom) / 2;
            const bool left = drawn.Ink({each.bar.left, middle}) > 99,
                       right = drawn.Ink({each.bar.right, middle}) > 99;
            // Only the end that lies towards the present is open. From left to right, the living
            // person's bar has ink at its left and none at its right; from right to left it is the
            // other way round. Bars of the dead and of events have both ends.
            const bool open = each.entry.individual == living;
            EXPECT_EQ(left, !open || !right_to_left);
            EXPECT_EQ(right, !open || right_to_left);
        }
        EXPECT_GT(chart.bars.size(), 2u);  // with events of those years
    }
}

// The lines of the years cross all of them.
TEST_F(TimelineViewTest, SheetsWithoutABarOrANumberAreEmpty) {
    // Two crowds of 60 lie 900 years apart, so the sheets between them have no bars. Their number
    // also makes the chart more than one page high.
    for (const int year : {1000, 1900})
        for (int i = 0; i < 60; ++i) Lived(year, year + 50);
    Set(TimelineView, Opt::HistoricalEvents, 0);
    const ChartView& chart = Show(TimelineView, 1);
    ASSERT_GE(chart.pages_across, 3);
    // With three pages across this is sheet 5, which lies past the first row, where the numbers of
    // the years stand.
    const int below_the_first = chart.pages_across + 2;
    EXPECT_TRUE(std::ranges::count(Print_FindEmptySheets(*view, {}), below_the_first));
}

TEST_F(TimelineViewTest, InABookItFillsWholePagesAndShrinksOnlyOnce) {
    // A hundred people, from 1900 down to 1702, entered with the latest first so that the order of
    // the bars can't come from the order of entry. The one from 1400 makes 101.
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
    // A union with the page equals the page only if neither the bar nor its text reaches beyond
    // it.
    for (const TimelineBar& bar : chart.bars)
        ASSERT_EQ(Rect_Union(page, Rect_Union(bar.bar, bar.text_place)), page);
    // The reduced settings stay in the chart, so a second layout already fits and has nothing more
    // to report.
    View_Rebuild(chart);
    EXPECT_EQ(messages.size(), 1u);
}

// First its years come closer together, then it loses lines, and its letters shrink last.
TEST_F(TimelineViewTest, TheSmallerABooksPagesTheMoreItGivesUp) {
    Lived(1800, 1890);
    const RecordNo chosen = Style_GetPermanent(*file, PermTimeline);
    for (int line = 1; line <= 12; ++line) Style_SetValue(*file, chosen, Opt::Field | line, IND_NAME);
    Style_SetValue(*file, chosen, Opt::YearsPerInch, 0);
    LogFont large = Style_GetFont(*file, chosen, Opt::Font | 1);
    large.height = 30;
    Style_SetFont(*file, chosen, Opt::Font | 1, large);
    std::string all;
    // The first three pairs narrow the page from the sides, which presses on the years; the others
    // take away height, which presses on lines and letters.
    for (const auto& [beside, above] : {std::pair(0.5, 0.5),
                                        {3.5, 0.5},
                                        {4.5, 0.5},
                                        {1.0, 2.5},
                                        {1.0, 3.0},
                                        {1.0, 3.1},
                                        {1.0, 3.2},
                                        {1.0, 3.4}}) {
        Close();
        // Fitting changes the style that the chart uses. A fresh copy for each pair of margins
        // keeps one round's losses out of the next and leaves the chosen style as it was.
        const RecordNo style = Style_CopyToFile(*file, chosen, *file);
        Style_SetPermanent(*file, PermTimeline, style);
        for (const StyleKey margin : {Opt::MarginLeft, Opt::MarginRight})
            Style_SetFloat(*file, style, margin, beside);
        for (const StyleKey margin : {Opt::MarginTop, Opt::MarginBottom})
            Style_SetFloat(*file, style, margin, above);
        const TimelineChart& chart = InBook();
        all += "margins " + std::to_string(beside).substr(0, 4) + " and " +
               std::to_string(above).substr(0, 4) + ": scale " +
               std::to_string(chart.Setting(Opt::YearsPerInch)) + ", lines " +
               std::to_string(Style_EnumValues(chart.file(), chart.style).size()) + ", letters " +
               std::to_string(Style_GetFont(chart.file(), chart.style, Opt::Font | 1).height) +
               (chart.empty ? ", nothing is shown" : "") + "\n";
        for (const std::u16string& message : messages) all += "  " + ToUtf8(message) + "\n";
    }
    ExpectAsKept("timeline_in_small_books", all);
}

TEST_F(TimelineViewTest, InABookABarThatIsTooHighLosesLinesForGood) {
    Lived(1850, 1900);
    for (int line = 1; line <= 95; ++line) Set(TimelineView, Opt::Field | line, IND_NAME);
    const TimelineChart& chart = InBook();
    EXPECT_FALSE(chart.empty);
    // Counted in the style and not on the drawing: fewer than 90 values after 95 lines were set
    // means that lines were really removed from it.
    const std::size_t lines = Style_EnumValues(*main.owner.file, chart.style).size();
    EXPECT_TRUE(lines > 20 && lines < 90) << lines;
    EXPECT_EQ(messages.size(), 1u);
}

TEST_F(TimelineViewTest, WhatFitsNoPageLeavesTheSettingsAlone) {
    // At 1800 years the bar is too long even for the closest scale, so the chart stays empty, says
    // so once and keeps the scale it had.
    Lived(100, 1900);
    const TimelineChart& chart = InBook();
    EXPECT_TRUE(chart.empty);
    EXPECT_EQ(messages.size(), 1u);
    EXPECT_EQ(chart.Setting(Opt::YearsPerInch), 1u);
}

}  // namespace
