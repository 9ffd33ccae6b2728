/*
 * Follows a timeline from family records to pages. Timeline_BuildEntries turns people and
 * historical events into entries with a start and an end year, Timeline_Paginate divides bars
 * among pages, and Timeline_PlaceEntries then gives the bars of a page their places. The tests of
 * entries make people from two date texts, while the test of pages needs no family and uses random
 * bars.
 */
#include "Tree/chart_test.h"
#include "support/kept_text.h"
#include "treeviews/timeline/timeline_layout.h"

namespace {

struct TimelineTest : ChartTest {
    // The texts go through the date parser, so "abt 1700", "dead" and an empty text can be tried
    // as well as plain years.
    RecordNo Lived(std::u16string_view birth, std::u16string_view death) {
        const RecordNo person = Person();
        Ind_SetFactDate(*file, person, IND_DATE_0, DateFromString(file.get(), birth).date);
        Ind_SetFactDate(*file, person, IND_DATE_1, DateFromString(file.get(), death).date);
        return person;
    }
};

TEST_F(TimelineTest, BarsSpanWhatIsKnownOrLikely) {
    // A death before the birth gives a bar of one year, 1900 to 1901, with an uncertain end. An
    // uncertain birth in 1700 makes a death in 1900 unlikely, so the bar ends after 120 years, in
    // 1820. With both years exact the 200 years are believed.
    const struct {
        const char16_t *birth, *death;
        int end;
        bool start_uncertain, end_uncertain;
    } cases[] = {{u"1850", u"1920", 1920, false, false},
                 {u"1900", u"1890", 1901, false, true},
                 {u"abt 1700", u"1900", 1820, true, true},
                 {u"1700", u"1900", 1900, false, false}};
    for (const auto& each : cases) {
        // this_year is fixed so that the result doesn't change with the calendar. The entry is
        // copied, as the list it comes from is gone after the statement.
        const TimelineEntry bar =
            Timeline_BuildEntries(*file, {{Lived(each.birth, each.death)}}, {}, {.this_year = 2026})
                .entries.at(0);
        EXPECT_EQ(std::tuple(bar.end, bar.start_uncertain, bar.end_uncertain, bar.living),
                  std::tuple(each.end, each.start_uncertain, each.end_uncertain, false));
    }
    // Neither text has a year, but both say that there was a death, so someone born in 1990
    // doesn't count as living.
    for (const char16_t* death : {u"dead", u"unknown"})
        EXPECT_FALSE(Timeline_BuildEntries(*file, {{Lived(u"1990", death)}}, {}, {.this_year = 2026})
                         .entries.at(0)
                         .living);
    const std::vector people{Lived(u"1990", u""), Lived(u"", u"")};
    const TimelineEntries found = Timeline_BuildEntries(*file, people, {}, {.this_year = 2026});
    EXPECT_TRUE(found.entries.at(0).living);
    // Without any date there is no place on the scale, so the person is returned in undated and
    // not dropped silently.
    EXPECT_EQ(found.undated, std::vector{people[1]});
}

TEST_F(TimelineTest, EachPairOfDatesHasItsBar) {
    // Eight births with eight deaths make 64 lines. A question mark follows an uncertain year, as
    // in "1820?", and people without a bar end in "no bar".
    std::string all;
    for (const char16_t* birth :
         {u"", u"unknown", u"50", u"1850", u"3 May 1850", u"abt 1850", u"bef 1850", u"bet 1840 and 1860"})
        for (const char16_t* death :
             {u"", u"unknown", u"dead", u"1840", u"1900", u"abt 1900", u"aft 1900", u"1990"}) {
            const TimelineEntries found =
                Timeline_BuildEntries(*file, {{Lived(birth, death)}}, {}, {.this_year = 2026});
            all += "born " + ToUtf8(birth) + ", died " + ToUtf8(death) + ": ";
            for (const TimelineEntry& bar : found.entries)
                all += std::to_string(bar.start) + (bar.start_uncertain ? "?" : "") + " to " +
                       std::to_string(bar.end) + (bar.end_uncertain ? "?" : "") +
                       (bar.living ? ", living" : "");
            all += found.undated.empty() ? "\n" : "no bar\n";
        }
    ExpectAsKept("timeline_bars", all);
}

TEST_F(TimelineTest, PeopleAreSortedAsTheUserWants) {
    const RecordNo adam = Lived(u"1850", u"1900"), eve = Lived(u"1840", u"1900"),
                   zoe = Lived(u"1860", u"1900"), ada = Lived(u"1830", u"1900");
    const std::vector people{adam, eve, zoe, ada};
    const char16_t* names[] = {u"Adam Moe", u"Eve Berg", u"Zoe Ash", u"Ada Nash"};
    for (std::size_t i = 0; i < people.size(); ++i) {
        Ind_SetName(*file, people[i], IND_NAME, Name_SetText(names[i]));
        // Only the first, Adam, is male, which the marriage with Zoe below relies on.
        Ind_SetSex(*file, people[i], i ? SexFemale : SexMale);
    }
    Family(adam, zoe);
    const auto order = [&](const TimelineOptions& options) {
        std::string initials;
        for (const TimelineEntry& entry : Timeline_BuildEntries(*file, people, {}, options).entries)
            initials += ToUtf8(Name_GetPart(Ind_GetName(*file, entry.individual), NameGiven)) + " ";
        return initials;
    };
    using enum TimelineOrder;
    EXPECT_EQ(order({.order = AsGiven}), "Adam Eve Zoe Ada ");
    EXPECT_EQ(order({.order = ByBirth}), "Ada Eve Adam Zoe ");
    EXPECT_EQ(order({.order = ByBirth, .ascending = false}), "Zoe Adam Eve Ada ");
    // Sorted by surname: Ash, Berg, Moe, Nash.
    EXPECT_EQ(order({.order = ByName}), "Zoe Eve Adam Ada ");
    // Zoe Ash is now sorted as a Moe, after her husband Adam Moe and before Nash.
    EXPECT_EQ(order({.order = ByName, .married_names = true}), "Eve Adam Zoe Ada ");
    EXPECT_EQ(order({.order = ByName, .ascending = false}), "Ada Adam Eve Zoe ");
}

TEST_F(TimelineTest, EventsOfTheChosenKindsJoinThePeopleOfTheirTime) {
    // The first start date comes before any name and so belongs to no event. The name War has
    // spaces around it, and its line ends in \r\n.
    const std::vector<HistEvent> events = HistEvent_Parse(
        file.get(),
        "EVENT_STARTDATE=1861\n"
        "EVENT_NAME= War "
        "\r\nEVENT_STARTDATE=1861\nEVENT_ENDDATE=1865\nEVENT_STANDARDCATEGORIES=0x0010\nEVENT_"
        "STANDARDCATEGORIES=1\n"
        "EVENT_NAME=No category\nEVENT_STARTDATE=1861\nEVENT_ENDDATE=1865\n"
        "EVENT_NAME=No start\nEVENT_STARTDATE=soon\nEVENT_ENDDATE=1865\nEVENT_STANDARDCATEGORIES=10\n"
        "EVENT_NAME=Too late\nEVENT_STARTDATE=1950\nEVENT_ENDDATE=1953\nEVENT_STANDARDCATEGORIES=10\n"
        "EVENT_NAME=Own kind\nEVENT_STARTDATE=1871\nEVENT_ENDDATE=1871\nEVENT_USERCATEGORIES=4\n"
        "EVENT_NAME=Other kind\nEVENT_STARTDATE=1870\nEVENT_ENDDATE=1870\nEVENT_STANDARDCATEGORIES=2");
    // Six events are named, but one of them is not usable and is left out; the one called Own kind
    // is therefore at index 3.
    ASSERT_EQ(events.size(), 5u);
    EXPECT_EQ(events[3].user_categories, 4u);
    // The spaces are gone, and the two category lines are joined: 0x10 and 1 give 0x11.
    EXPECT_EQ(std::pair(events[0].name, events[0].categories), std::pair(std::u16string(u"War"), 0x11u));
    // The list is evaluated from left to right, so these people get the numbers 1 to 4 in this
    // order.
    const std::vector people{Lived(u"1880", u"1920"), Lived(u"3 Mar 1850", u"1900"),
                             Lived(u"abt 1850", u"1900"), Lived(u"1 Jan 1850", u"1900")};
    const auto order = [&](bool at_bottom) {
        std::vector<RecordNo> order;
        for (const TimelineEntry& entry :
             Timeline_BuildEntries(*file, people, events, {.categories = 0x10, .events_at_bottom = at_bottom})
                 .entries)
            order.push_back(entry.individual);
        return order;
    };
    // An event has the individual 0. The war of 1861 stands between the births of 1850 and 1880.
    // Within 1850 the approximate date (3) comes first, then 1 January (4), then 3 March (2).
    EXPECT_EQ(order(false), (std::vector<RecordNo>{3, 4, 2, 0, 1}));
    // The people keep their order, and the event moves behind the last of them.
    EXPECT_EQ(order(true), (std::vector<RecordNo>{3, 4, 2, 1, 0}));
}

TEST(HistoryFile, EveryEventHasItsYearsAndFitsOnAPage) {
    // Asked without a family file, so these events don't depend on any user's data.
    EXPECT_GT(HistEvent_All(nullptr).size(), 200u);
    for (const HistEvent& event : HistEvent_All(nullptr)) {
        const int start = DateGetYear(event.start), end = DateGetYear(event.end);
        EXPECT_TRUE(start >= 1000 && end >= start && end < start + 190) << ToUtf8(event.name);
    }
}

TEST(TimelinePages, HoldEveryBarWhole) {
    // The fixed seed gives the same bars on each run, so a failure can be repeated.
    std::mt19937 random(1);
    const auto below = [&](int most) { return static_cast<int>(random() % most); };
    std::vector<TimelineBar> bars;
    // The step may be 0, so several bars can start in the same year, but the years never go back.
    for (int year = 1700; year < 2000; year += below(5))
        bars.push_back(
            {{.start = year, .end = year + below(90)}, 300, {500 + below(5000), 600 + below(1500)}});
    for (const bool right_to_left : {false, true}) {
        const TimelineScale scale{.right_to_left = right_to_left, .year_text = {700, 300}};
        // The first page is lower than the others, 15000 against 20000.
        const auto pages = Timeline_Paginate(bars, scale, {14000, 15000}, {14000, 20000});
        std::size_t next = 0;
        for (const TimelinePage& page : pages.value()) {
            // The exchange compares with the old next and moves it on by count, so a gap or an
            // overlap between two pages fails at once.
            ASSERT_EQ(page.first, std::exchange(next, next + page.count));
            EXPECT_TRUE(page.size.cx <= 14000 && page.size.cy <= (page.first ? 20000 : 15000));
            // Must run before the places are read, since Timeline_Paginate only says which bars
            // belong to a page.
            Timeline_PlaceEntries(bars, page, scale);
            int bottom = 0;
            for (const TimelineBar& bar : Timeline_BarsBetween(bars, page, 0, page.size.cy)) {
                EXPECT_TRUE(bar.bar.left >= 0 && bar.text_place.right <= page.size.cx);
                // The bars come from top to bottom, and each must start strictly below the one
                // before.
                EXPECT_GT(bar.bar.top, std::exchange(bottom, bar.bar.bottom));
                // The start year is at the right edge when time runs from right to left.
                EXPECT_EQ(right_to_left ? bar.bar.right : bar.bar.left, page.XOf(bar.entry.start, scale));
            }
            EXPECT_LT(bottom, page.size.cy);
        }
        EXPECT_EQ(next, bars.size());
        // The texts are up to 5499 wide, so a page of 5000 can't hold them and no pages are
        // returned.
        EXPECT_FALSE(Timeline_Paginate(bars, scale, {5000, 15000}, {5000, 20000}));
    }
}

}  // namespace
