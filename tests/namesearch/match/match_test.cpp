/*
 * Pins down the scores by which a hit is weighed against what a family file says, and some smaller
 * tools beside them: string deltas, the table of pairs and the estimate of search time. Dates and
 * places are tested twice, first with a few pairs whose scores are written out, then each against
 * the others, compared with a kept text. The scores expected here go from -1, a contradiction,
 * through 0, nothing known, to 1, full agreement.
 */
#include <cmath>

#include "namesearch/match/match_scores.h"
#include "namesearch/match/pair_table.h"
#include "namesearch/match/search_time.h"
#include "namesearch/match/string_delta.h"
#include "namesearch/report_test.h"
#include "support/kept_text.h"

namespace {

TEST_F(ReportTest, DatesAreWeighedByWhatBothKnow) {
    // Twenty years, 1840 to 1859, given to the last case alone: with them a person without a date
    // gets 0.9 * 17 / 20 / 2 = 0.3825 against "about 1850", where the same pair without them gets
    // 0.
    const YearHistogram likely = YearHistogram::Uniform(1840, 1859);
    // The order of a pair matters: "about 1850" in the family against 1850 in the record gets 0.9
    // / 17, about 0.053, but 1850 against "about 1850" gets half of 0.9.
    const struct {
        const char16_t *own, *record;
        float score;
        const YearHistogram* years = nullptr;
    } cases[] = {{u"4 Mar 1850", u"4 Mar 1850", 1},
                 {u"1850", u"1850", 0.9f},
                 {u"1850", u"1851", -1},
                 {u"4 Mar 1850", u"5 Mar 1850", -0.5f},
                 {u"Mar 1850", u"1850", 0.8f},
                 {u"about 1850", u"1900", -1},
                 {u"about 1850", u"1850", 0.9f / 17},
                 {u"1850", u"about 1850", 0.45f},
                 {u"about 1850", u"about 1850", 0.9f},
                 {u"1850", u"before 1851", 0.45f},
                 {u"", u"about 1850", 0},
                 {u"1850", u"", 0},
                 {u"", u"about 1850", 0.9f * 17 / 20 / 2, &likely}};
    for (const auto& c : cases)
        EXPECT_NEAR(NsMatch_DateScore(*file, Person(u"A B", SexMale, c.own), DateOld(Date(c.record)),
                                      IND_DATE_0, c.years, false),
                    c.score, 0.001)
            << ToUtf8(c.own) << " / " << ToUtf8(c.record);
    // The numbers fit the usual rule for certainty factors. Equal signs give a + b * (1 - a), here
    // 0.5 + 0.5 * 0.5; opposite signs give (a + b) / (1 - the smaller size), here 0.25 / 0.5. For
    // 1 and -1 that would be zero divided by zero, which has to come out as 0.
    EXPECT_EQ(CertaintyFactor(0.5f, 0.5f), 0.75f);
    EXPECT_EQ(CertaintyFactor(0.75f, -0.5f), 0.5f);
    EXPECT_EQ(CertaintyFactor(1, -1), 0);
}

TEST_F(ReportTest, PlacesAreWeighedLevelByLevel) {
    const auto node = [](std::u16string_view text) { return PlaceSearch::Find(text).One(); };
    const struct {
        const char16_t *own, *record;
        float score;
    } cases[] = {{u"Springfield, Sangamon, Illinois", u"Springfield, Sangamon, Illinois", 1},
                 {u"Sangamon County, Illinois", u"Illinois", 0.9f},
                 {u"Illinois", u"Ohio", -0.4f},
                 {u"Illinois", u"France", -1}};
    for (const auto& c : cases)
        EXPECT_FLOAT_EQ(NsMatch_PlaceSimilarity(node(c.own), node(c.record)), c.score) << ToUtf8(c.record);

    const RecordNo person = Person(u"A B");
    EXPECT_FALSE(NsMatch_PlaceKeys(*file, person));
    // The two lines differ: the score for IND_LINE_0 meets Ohio and gives -0.4, while the best
    // over the lines finds Illinois and gives 1.
    Ind_SetFactLine(*file, person, IND_LINE_0, u"Ohio");
    Ind_SetFactLine(*file, person, IND_LINE_1, u"Illinois");
    const std::uint16_t code = LocDb::Instance().CodeOfNode(node(u"Illinois"));
    EXPECT_FLOAT_EQ(NsMatch_PlaceScore(code, *NsMatch_PlaceKeys(*file, person), IND_LINE_0), -0.4f);
    EXPECT_FLOAT_EQ(NsMatch_BestPlaceScore(code, *NsMatch_PlaceKeys(*file, person)), 1);
}

// Each date, and each place, as the family and as an archive has it.
TEST_F(ReportTest, EveryKindOfDateAndPlaceAgainstEveryOther) {
    const char16_t* dates[] = {u"",           u"4 Mar 1850",  u"Mar 1850",   u"1850",
                               u"5 Apr 1850", u"5 Mar 1851",  u"about 1855", u"before 1851",
                               u"after 1849", u"1840 - 1860", u"dead"};
    const char16_t* places[] = {u"Springfield, Illinois",
                                u"Sangamon County, Illinois",
                                u"Peoria, Illinois",
                                u"Chicago, Illinois",
                                u"Illinois",
                                u"Ohio",
                                u"United States",
                                u"Leeds, England",
                                u"England"};
    std::string all;
    // Whole hundredths keep the text free of differences in the last digits of a float; 0.9 / 17
    // is told as 5.
    const auto add = [&](float score) { all += " " + std::to_string(std::lround(score * 100)); };
    for (const char16_t* own : dates) {
        // The same date goes to the man and to a marriage without a wife, so that both kinds of
        // fact can be scored against one record date.
        const RecordNo man = Person(u"A", SexMale, own), marriage = Family(man, 0);
        Mrg_SetFactDate(*file, marriage, MRG_DATE_0, Date(own));
        all += ToUtf8(own) + ":";
        for (const char16_t* record : dates) {
            if (DateIsRange(Date(record))) continue;  // no archive has those
            const auto score = [&](FIELDCODE fact, bool of_marriage) {
                return NsMatch_DateScore(*file, man, DateOld(Date(record)), fact, nullptr, of_marriage);
            };
            add(score(IND_DATE_0, false));
            EXPECT_EQ(score(MRG_DATE_0, true), score(IND_DATE_0, false)) << ToUtf8(record);
        }
        all += "\n";
    }
    const auto node = [](const char16_t* text) { return PlaceSearch::Find(text).One(); };
    for (const char16_t* own : places) {
        all += ToUtf8(own) + ":";
        for (const char16_t* record : places) add(NsMatch_PlaceSimilarity(node(own), node(record)));
        all += "\n";
    }
    ExpectAsKept("match_scores", all);
}

TEST(StringDeltas, CodesAndTheirWayBack) {
    // The code for "Anna" is split into two literals because in one the letter a would be taken as
    // a further hex digit of \x06.
    const struct {
        std::string before, after, code;
    } cases[] = {{"Smith", "Smyth", "\x08\x07\x06y\x09"},
                 {"Ann", "Anna",
                  "\x0C\x06"
                  "a\x01"},
                 {"Smith", "Smith", "\x15"},
                 {"Smith", "", "\x17\x01"},
                 {"", "Li", "\x0ALi\x01"},
                 {"", "", "\x01"},
                 {std::string(64, 'a'), std::string(64, 'a'), "\xFC\x05"}};
    for (const auto& c : cases) {
        EXPECT_EQ(StrDelta_Encode(c.before, c.after), c.code);
        EXPECT_EQ(StrDelta_Decode(c.before, c.code), c.after);
        // A code marks its own end: the byte put behind it isn't counted, and a code short of its
        // last byte has no length.
        EXPECT_EQ(StrDelta_CodeLength(c.code + "\x01"), c.code.size());
        EXPECT_FALSE(StrDelta_CodeLength(c.code.substr(0, c.code.size() - 1)));
    }
    // \x15 and \x17\x01 worked for the five letters of "Smith" but reach past the three of "Ann";
    // the other two break off before their end.
    for (const char* code : {"\x15", "\x0AL", "\x08", "\x17\x01"}) EXPECT_FALSE(StrDelta_Decode("Ann", code));
    EXPECT_EQ(Ns_CapitalizeName("mACdonald"), "Macdonald");
}

TEST(PairTables, ARelationHasADirection) {
    NsPairTable table;
    // 5 is inserted twice and kept once. Below, 0x8005 is the same link with the top bit set,
    // which makes 2 the flagged side of the pair.
    for (const std::uint16_t link : {5, 5, 6}) table.Insert(1, 9, 2, {link});
    table.Insert(2, 9, 2, {0x8005});
    EXPECT_EQ(table.Find(1, 9, 2).size(), 2u);
    EXPECT_TRUE(table.Related(1, 2, 9, 2, NsPairKind::SecondFlagged));
    EXPECT_FALSE(table.Related(2, 1, 9, 2, NsPairKind::SecondFlagged));
    EXPECT_FALSE(table.Related(1, 2, 9, 3, NsPairKind::SecondFlagged));
}

TEST(SearchTimes, EstimatesAndTheirWords) {
    EXPECT_EQ(Ns_EstimateSeconds(10, 0, 0, false), 113u);
    EXPECT_EQ(Ns_EstimateSeconds(10, 0, 0, true), 71u);
    EXPECT_EQ(Ns_EstimateSeconds(10, 40, 20, true), 81u);
    std::string all;
    // Hours are the largest unit, so 40 days are told as 960 hours; minutes are left out when they
    // are 0.
    for (const std::uint64_t seconds : {59, 60, 120, 3600, 3660, 3720, 7200, 7260, 40 * 86400 + 120})
        all += ToUtf8(Ns_FormatDuration(seconds)) + "; ";
    EXPECT_EQ(all,
              "less than a minute; 1 minute; 2 minutes; 1 hour; 1 hour and 1 minute; 1 hour and 2 minutes; 2 "
              "hours; "
              "2 hours and 1 minute; 960 hours and 2 minutes; ");
}

}  // namespace
