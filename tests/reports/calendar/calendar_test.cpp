/*
 * Checks which events the calendar collects for a year, how it words them, and how it spreads a
 * full day over pages. A test first puts people, marriages and holidays into the fixture; asking
 * for a year then writes it into the permanent calendar style, reads the options back from there
 * and collects the events. As this happens on each call, people and settings may change between
 * two calls.
 */
#include "reports/calendar/calendar_pages.h"
#include "support/kept_text.h"
#include "tables/table_test.h"
#include "viewkit/drawing/font_cache.h"

namespace {

using Lines = std::vector<std::string>;

struct CalendarTest : TableTest {
    // Leaves the options it read in the member, since the pagination must later get those that the
    // events were collected with. Holidays have to be set before the call.
    CalendarYear Year(int year) {
        Set(PermCalendar, Opt::Year, year);
        options = CalView_ReadOptions(db(), StyleOf(PermCalendar));
        return Calendar_CollectEvents(db(), StyleOf(PermCalendar), options, holidays);
    }
    Lines On(int year, int month, int day) {
        const CalendarYear events = Year(year);
        Lines texts;
        for (const CalEvent& event : events.On(month, day)) texts.push_back(ToUtf8(event.text));
        return texts;
    }
    CalendarOptions options;
    std::vector<Holiday> holidays;
};

TEST_F(CalendarTest, DaysThatTheYearLacksAreMarked) {
    Person(u"Al Leap", SexMale, u"29 Feb 1980");
    Person(u"Bo Eve", SexMale, u"28 Feb 1980");
    Person(u"Cy June", SexMale, u"June 1950");
    holidays = {{2, 28, u"Feast"}};
    // 1999 has no 29 February, so Al moves to the 28th with his true day in front; 1999 - 1980
    // gives 19.
    EXPECT_EQ(On(1999, 2, 28), (Lines{"Feast", "Bo Eve - 19", "(29th) Al Leap - 19"}));
    EXPECT_EQ(On(2000, 2, 29), Lines{"Al Leap - 20"});
    // A birth with only a month goes to the first of it, and both the day and the age are marked
    // as doubtful.
    EXPECT_EQ(On(2000, 6, 1), Lines{"(day?) Cy June - 50?"});
    EXPECT_EQ(On(1980, 2, 29), Lines{"Al Leap - born"});
    EXPECT_EQ(On(1979, 2, 28), Lines{"Feast"});
}

TEST_F(CalendarTest, EventsAreWrittenAsTheUserWantsThem) {
    const RecordNo otto = Person(u"Otto Berg", SexMale, u"3 May 1990"),
                   anna = Person(u"Anna Lund", SexFemale, u"4 May 1995"),
                   carl = Person(u"Carl Berg", SexMale, u"5 May 1900");
    Ind_SetName(db(), anna, IND_AKA, Name_SetText(u"Annie Lund"));
    Ind_SetFactDate(db(), carl, IND_DATE_1, Date(u"1980"));
    Mrg_SetFactDate(db(), Couple(otto, anna), MRG_DATE_0, Date(u"6 May 2015"));
    const RecordNo own = StyleOf(PermCalendar);
    const std::pair<const char*, std::vector<std::pair<StyleKey, std::uint32_t>>> cases[] = {
        {"as in a new file", {}},
        {"without ages", {{Opt::Ages | SlotCalendarEvents, 0}}},
        {"with names at birth", {{Opt::MarriedNames | SlotCalendarEvents, 0}}},
        {"with alternate names", {{Opt::UseAka | SlotCalendarEvents, 1}}},
        {"with alternate names within",
         {{Opt::UseAka | SlotCalendarEvents, 1}, {Opt::AkaPlace | SlotCalendarEvents, 1}}},
        {"the dead, too", {{Opt::LivingOnly, 0}}},
        {"only June", {{Opt::Month, 6}}}};
    std::string all;
    for (const auto& [name, settings] : cases) {
        const RecordNo style = Style_CopyToFile(db(), own, db());
        // Year finds its style through PermCalendar, so the copy has to take that place before On
        // is called. A new copy for each case keeps its settings out of the next.
        Style_SetPermanent(db(), PermCalendar, style);
        for (const auto& [key, value] : settings) Style_SetValue(db(), style, key, value);
        all += std::string(name) + "\n";
        for (const int day : {3, 4, 5, 6})
            for (const std::string& text : On(2020, 5, day))
                all += "  " + std::to_string(day) + " " + text + "\n";
    }
    ExpectAsKept("calendar_events", all);
}

TEST_F(CalendarTest, TheDeadTheDivorcedAndThoseWhoDeclinedAreLeftOut) {
    const RecordNo john = Person(u"John Berg", SexMale, u"1 May 1890"),
                   mary = Person(u"Mary Dahl", SexFemale, u"1 May 1900"), marriage = Couple(john, mary);
    Mrg_SetFactDate(db(), marriage, MRG_DATE_0, Date(u"2 May 1950"));
    EXPECT_EQ(On(2010, 5, 1), (Lines{"Mary D. Berg - 110", "John Berg - 120"}));
    EXPECT_EQ(On(2010, 5, 2), Lines{"John and Mary D. Berg - 60"});
    // John would be 121 and counts as dead though he has no death date; at 120 he was still
    // listed. The anniversary goes with him.
    EXPECT_EQ(On(2011, 5, 1), Lines{"Mary D. Berg - 111"});
    EXPECT_EQ(On(2011, 5, 2), Lines());
    Set(PermCalendar, Opt::LivingOnly, 0);
    EXPECT_EQ(On(2001, 5, 2).size(), 1u);
    Mrg_SetStatus(db(), marriage, StatusDivorced);
    Ind_SetFlag(db(), mary, IND_IN_CALENDAR, false);
    EXPECT_EQ(On(2001, 5, 1), Lines{"John Berg - 111"});
    // Mary is put back so that only the divorce can account for the missing anniversary.
    Ind_SetFlag(db(), mary, IND_IN_CALENDAR, true);
    EXPECT_EQ(On(2001, 5, 2), Lines());
}

TEST_F(CalendarTest, ARemarriedWomanBearsTheNameOfTheHusbandSheHas) {
    const RecordNo mary = Person(u"Mary Dahl", SexFemale, u"1 May 1980"),
                   first = Couple(Person(u"John Berg", SexMale), mary),
                   second = Couple(Person(u"Carl Holm", SexMale), mary);
    EXPECT_EQ(On(2010, 5, 1), Lines{"Mary D. Berg - 30"}) << "as she prefers";
    Mrg_SetStatus(db(), first, StatusDivorced);
    EXPECT_EQ(On(2010, 5, 1), Lines{"Mary D. Holm - 30"});
    Mrg_SetStatus(db(), second, StatusAnnulled);
    EXPECT_EQ(On(2010, 5, 1), Lines{"Mary D. Berg - 30"});
    Mrg_SetStatus(db(), first, StatusNone);
    Ind_SetNumber(db(), mary, IND_PREF_MRG, 2);
    EXPECT_EQ(On(2010, 5, 1), Lines{"Mary D. Holm - 30"}) << "Berg had died before";
}

TEST_F(CalendarTest, AFullDayGoesOnOnFurtherPagesEvenPastAnEventTooLongForItsCell) {
    for (int i = 0; i < 40; ++i) Person(u"Anna Berg", SexFemale, u"3 Mar 1980");
    holidays = {{3, 3, std::u16string(2000, u'x')}};
    const CalendarYear events = Year(2000);
    const ScreenDevice screen;
    const RenderContext context = Gfx_BeginRender(screen, screen);
    CellText text(context, FontCache_Intern({.height = 9, .face = u"Times New Roman"}));
    const int line = text.line_height();
    const std::vector<CalendarPage> pages =
        Calendar_Paginate(events, options, {.cell = {3000, 6 * line}, .number_height = line}, text);
    // Eleven months take a page each. In March the number takes one of the six lines, so the 40
    // births go five to a page on 8 pages, and the long holiday takes one more.
    ASSERT_EQ(pages.size(), 11u + 1 + 8);
    std::size_t shown = 0;
    for (const CalendarPage& page : std::span(pages).subspan(2, 9)) {
        EXPECT_EQ(page.of, 9);
        // The end of the page before is compared with the start of this one, so the pages must
        // follow on without a gap or a repeat.
        EXPECT_EQ(std::exchange(shown, page.days[2].end), page.days[2].first);
    }
    EXPECT_EQ(shown, 41u);
    // The number fills the whole cell here and leaves no room for events; the pagination must
    // still come to an end, with one page a month.
    EXPECT_EQ(Calendar_Paginate(events, options, {.cell = {3000, line}, .number_height = line}, text).size(),
              12u);
}

}  // namespace
