/*
 * Types dates as text, reads them with DateFromString and compares the value, the error number or
 * the text written back. Most tests go through two helpers: Read, which expects no error, and
 * Exchange, which writes a date in one fixed form whatever the file prefers. The fixture hooks the
 * preferences of an open file up to a few globals, which a test may change between calls. AllKinds
 * supplies the values for the tests of round trips and of order.
 */
#include "platform/base/dates/date.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <tuple>
#include <vector>

#include "platform/base/dates/clock.h"
#include "platform/base/resources/texts.h"
#include "support/kept_text.h"
#include "texts/labels.h"

namespace {

// The preferences of the open file, as the program would give them.
int format = 256, cutoff = 1752;
// The user's own words for an approximate date. Field 164 asks for the first, any other field for
// the second.
std::u16string about, abt;

// A new fixture is made for each test, so the globals start from the same values however the last
// test left them.
class Dates : public testing::Test {
  protected:
    Dates() {
        format = 256;
        cutoff = 1752;
        about = abt = u"";
        // The hooks capture nothing and read the globals when called, so a new value counts from
        // the next call on, even in the middle of a test.
        FunctionSet_DBPrefsGetDateFormat([](const FamilyFile*) { return format; });
        FunctionSet_DBPrefsGetCutoffYear([](const FamilyFile*) { return cutoff; });
        FunctionSet_Global_String([](const FamilyFile*, int field) { return field == 164 ? about : abt; });
    }
    ~Dates() override {
        // The hooks are taken out again, so that tests without this fixture don't meet its
        // preferences.
        FunctionSet_DBPrefsGetDateFormat(nullptr);
        FunctionSet_DBPrefsGetCutoffYear(nullptr);
        FunctionSet_Global_String(nullptr);
    }
};

// No file is passed, as the hooks answer without one. A failed reading is reported with its text,
// and the test goes on with whatever date came back.
DateValue Read(std::u16string_view text) {
    const DateParse parse = DateFromString(nullptr, text);
    EXPECT_EQ(parse.error, 0) << ToUtf8(text);
    return parse.date;
}

// 2881 is 0xB41, which gives the day first, short months and capitals. Since the format is passed
// outright, the result doesn't depend on the global format.
std::string Exchange(DateValue date) { return ToUtf8(DateToStringFormat(nullptr, date, 2881)); }

// One of each kind, and the edges.
std::vector<DateValue> AllKinds() {
    std::vector<DateValue> dates = {DateEmpty, DateRangeSet(1800, 1850, DateSpan5),
                                    DateRangeSet(1800, 1800, DateSpan5)};
    // These words are kept in the place of the month, from 13 upwards because 1 to 12 are months,
    // with neither day nor year.
    for (int word : {13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28, 29, 30, 63})
        dates.push_back(DateSet(0, word, 0, DatePlain));
    std::vector<DateValue> days;
    // 100 and 4095 are the first and last years allowed; 99 and 4096 are refused. Month 0 or day 0
    // means that this part isn't known.
    for (int year : {100, 1731, 4095})
        for (auto [month, day] : {std::pair(0, 0), {9, 0}, {5, 3}, {2, 11}, {12, 31}})
            days.push_back(DateSet(year, month, day, DatePlain));
    days.push_back(DateSet(0, 3, 5, DatePlain));
    days.push_back(DateSet(0, 5, 0, DatePlain));
    for (std::u16string_view text : {u"10 Feb 1699/00", u"Mar 1731/32", u"1731/2"})
        days.push_back(Read(text));
    // The lowest three bits hold the qualifier. They are cleared before another one is set, and
    // the second half stays 0 as these are single dates.
    for (DateValue day : days)
        for (std::uint32_t qualifier : {DateBefore, DateAbout, DatePlain, DateAfter})
            dates.push_back({(day.first & ~7u) | qualifier, 0});
    // Ranges are added after the loop, which would otherwise overwrite their qualifier and drop
    // their second date.
    for (std::u16string_view text : {u"1850-1860", u"30 Sep 1731 - 24 Mar 1749/50",
                                     u"bet Sep 1850 and 1 Nov 1850", u"from 30 Sep 1850 to 1851", u"5-10 Mar",
                                     u"bet 5 Dec 1850 and 5 Jan 1851", u"bet 1850 and Mar 1850"})
        dates.push_back(Read(text));
    return dates;
}

}  // namespace

TEST_F(Dates, ReadWhatGenealogistsWrite) {
    struct Case {
        const char16_t* typed;
        const char* exchange;
    };
    // With slashes the month comes first, with dots the day: 3/5/1850 is 5 March, 3.5.1850 is 3
    // May. 25/3/1850 can only be 25 March. After a year and a hyphen, two digits make a range if
    // they fit a later year, as in 1850-51, or the turn of the century, as in 1899-00; 1899-06 is
    // June, since 06 comes before 99.
    const Case cases[] = {
        {u"", ""},
        {u"5 March 1850", "5 MAR 1850"},
        {u"March 5, 1850", "5 MAR 1850"},
        {u" mar.  5th,1850 ", "5 MAR 1850"},
        {u"the 5th of March 1850", "5 MAR 1850"},
        {u"Tuesday, 5 Sept. 1850", "5 SEP 1850"},
        {u"5Mar1850", "5 MAR 1850"},
        {u"29 Feb 2000", "29 FEB 2000"},
        {u"5-Mar-1850", "5 MAR 1850"},
        {u"1850 Mar 5", "5 MAR 1850"},
        {u"1850-03-05", "5 MAR 1850"},
        {u"3/5/1850", "5 MAR 1850"},
        {u"3.5.1850", "3 MAY 1850"},
        {u"Bet. 3. 5. 1850 and 7.6.1850", "BET 3 MAY 1850 AND 7 JUN 1850"},
        {u"25/3/1850", "25 MAR 1850"},
        {u"00/00/1850", "1850"},
        {u"3/1850", "MAR 1850"},
        {u"1850-05", "MAY 1850"},
        {u"850", "850"},
        {u"A.D. 850", "850"},
        {u"5 March", "5 MAR"},
        {u"about 1850", "ABT 1850"},
        {u"c1850", "ABT 1850"},
        {u"c. Mar 1850", "ABT MAR 1850"},
        {u"ca. 1850", "ABT 1850"},
        {u"1850?", "ABT 1850"},
        {u"CAL 1850", "ABT 1850"},
        {u"EST 1850", "ABT 1850"},
        {u"bef. 5 Mar 1850", "BEF 5 MAR 1850"},
        {u"prior to 1850", "BEF 1850"},
        {u"TO 1850", "BEF 1850"},
        {u"after March 1850", "AFT MAR 1850"},
        {u"FROM 1850", "AFT 1850"},
        {u"bet 1850 and 1860", "BET 1850 AND 1860"},
        {u"BET 3 MAR 1850 AND APR 1850", "BET 3 MAR 1850 AND APR 1850"},
        {u"FROM 1850 TO 1860", "FROM 1850 TO 1860"},
        {u"1850-1860", "BET 1850 AND 1860"},
        {u"1850 \u2013 1860", "BET 1850 AND 1860"},
        {u"1850 or 1851", "BET 1850 AND 1851"},
        {u"1850-51", "BET 1850 AND 1851"},
        {u"1899-00", "BET 1899 AND 1900"},
        {u"1899-06", "JUN 1899"},
        {u"1856 - 9", "BET 1856 AND 1859"},
        {u"on the 3/5/1850", "5 MAR 1850"},
        {u"after the 3/5/1850", "AFT 5 MAR 1850"},
        {u"abt in 1850", "ABT 1850"},
        {u"1850s", "BET 1850 AND 1859"},
        {u"3-5-1850 - 4-6-1851", "BET 5 MAR 1850 AND 6 APR 1851"},
        {u"5-10 March 1850", "BET 5 MAR 1850 AND 10 MAR 1850"},
        {u"5/6 March 1850", "BET 5 MAR 1850 AND 6 MAR 1850"},
        {u"5.-10.3.1850", "BET 5 MAR 1850 AND 10 MAR 1850"},
        {u"March 10-12, 1850", "BET 10 MAR 1850 AND 12 MAR 1850"},
        {u"1850 Mar 27/28", "BET 27 MAR 1850 AND 28 MAR 1850"},
        {u"between 12 January/5 March 1850", "BET 12 JAN 1850 AND 5 MAR 1850"},
        {u"between April 3 and 5, 1850", "BET 3 APR 1850 AND 5 APR 1850"},
        {u"3/4-12/1850", "BET 4 MAR 1850 AND 12 MAR 1850"},
        {u"1850-03-05 to 04-06", "BET 5 MAR 1850 AND 6 APR 1850"},
        {u"from 1911-06-07", "AFT 7 JUN 1911"},
        {u"Jan-Mar 1850", "BET JAN 1850 AND MAR 1850"},
        {u"INT 31 DEC 1997 (New Year's Eve)", "31 DEC 1997"},
        {u"@#DJULIAN@ 25 DEC 1700", "25 DEC 1700"},
        {u"unknown", "UNKNOWN"},
        {u"Private", "PRIVATE"},
        {u"stillborn", "STILLBORN"},
        {u"dns/can", "DNS/CAN"},
    };
    for (const Case& c : cases) EXPECT_EQ(Exchange(Read(c.typed)), c.exchange) << ToUtf8(c.typed);
}

TEST_F(Dates, DoubleYears) {
    struct Case {
        const char16_t* typed;
        const char* exchange;
        int year;
    };
    // A double year needs a date before 25 March and a year before the cutoff, and its year is the
    // later of the two: 10 Feb 1731/32 counts as 1732. 1850/51 lies after the cutoff of 1752 and
    // is read as a range.
    const Case cases[] = {{u"10 Feb 1731/32", "10 FEB 1731/32", 1732},
                          {u"Feb 10, 1731/2", "10 FEB 1731/32", 1732},
                          {u"10 Feb 1731-32", "10 FEB 1731/32", 1732},
                          {u"1731/1732 January 10", "10 JAN 1731/32", 1732},
                          {u"24 Mar 1699/1700", "24 MAR 1699/00", 1700},
                          {u"29 Feb 1699/00", "29 FEB 1699/00", 1700},
                          {u"1731/32", "1731/32", 1732},
                          {u"1850/51", "BET 1850 AND 1851", 1850}};
    for (const Case& c : cases) {
        const DateValue date = Read(c.typed);
        EXPECT_EQ(Exchange(date), c.exchange);
        EXPECT_EQ(DateGetYear(date), c.year) << ToUtf8(c.typed);
    }
    EXPECT_EQ(DateGetDay(Read(u"24 Mar 1731/32")), 24);
    // The cutoff decides more than double years. Before it the Julian calendar holds, where every
    // fourth year is a leap year, so 29 Feb 1900 exists now, though it is refused with the usual
    // cutoff.
    cutoff = 1900;
    EXPECT_EQ(Exchange(Read(u"12 Mar 1850/51")), "12 MAR 1850/51");
    EXPECT_EQ(DateFromString(nullptr, u"29 Feb 1900").error, 0);
}

TEST_F(Dates, SayWhatIsWrong) {
    struct Case {
        const char16_t* typed;
        int error;
    };
    // 1 is a number out of range, 3 a year of two digits, 5 a day the month doesn't have, 9 text
    // that can't be read, 10 a range that runs backwards, 11 a double year where none can be and
    // 12 text with two meanings. The impossible day comes before the short year: 31 Apr 50 gives
    // 5, not 3. 1905-06 gives 12 because it may be June 1905 or 1905 to 1906.
    const Case cases[] = {{u"13/14/1850", 1},
                          {u"5000", 1},
                          {u"500 B.C.", 1},
                          {u"0050", 1},
                          {u"5 Mar 50", 3},
                          {u"50", 3},
                          {u"'50", 3},
                          {u"3/5/12", 3},
                          {u"October '12", 3},
                          {u"50-60", 3},
                          {u"31 Apr 1850", 5},
                          {u"29 Feb 1900", 5},
                          {u"30 Feb", 5},
                          {u"31 Apr 50", 5},
                          {u"hello", 9},
                          {u"1850 hello", 9},
                          {u"5", 9},
                          {u"1,850", 9},
                          {u"1 850", 9},
                          {u"1.850", 9},
                          {u"1/1/1", 9},
                          {u"1-1-1", 9},
                          {u"-", 9},
                          {u"1850-", 9},
                          {u"bet 1850", 9},
                          {u"bef 1850-1860", 9},
                          {u"(sometime)", 9},
                          {u"1850 1860", 9},
                          {u"185?", 9},
                          {u"1850 on", 9},
                          {u"2nd Sunday of March 1850", 9},
                          {u"5 March ?", 9},
                          {u"@#DHEBREW@ 2 TVT 5758", 9},
                          {u"12 Mar 1750/1752", 9},
                          {u"bet 1860 and 1850", 10},
                          {u"10-5 March 1850", 10},
                          {u"12 MAR 1850/1851", 11},
                          {u"10 Jun 1731/32", 11},
                          {u"25 Mar 1731/32", 11},
                          {u"3-5-7", 9},
                          {u"March 1,850", 9},
                          {u"5th of 3rd 1850", 9},
                          {u"5 of 1850", 9},
                          {u"434 or 21", 9},
                          {u"1905-06", 12},
                          {u"1850-3", 12},
                          {u"1731/1732", 12},
                          {u"the 1900s", 12},
                          {u"3/4-1850", 12}};
    for (const Case& c : cases) {
        const DateParse parse = DateFromString(nullptr, c.typed);
        EXPECT_EQ(parse.error, c.error) << ToUtf8(c.typed);
        // Only two errors hand back a date as well, so that the caller can fill in the century or
        // propose the meaning. All others must leave it empty.
        EXPECT_EQ(parse.date == DateEmpty, c.error != DateTwoDigitYear && c.error != DateTwoMeanings)
            << ToUtf8(c.typed);
        // The message for an error is the text numbered 1570 plus the error, such as 1573 for a
        // year of two digits. A new error needs its text there.
        EXPECT_FALSE(String_Load(1570 + c.error).empty());
    }
}

TEST_F(Dates, ARangeThatMayMeanSomethingElseIsProposed) {
    const std::pair<const char16_t*, const char*> cases[] = {
        {u"10 FEB 1850-51", "BET 10 FEB 1850 AND 1851"},
        {u"APR 1861-65", "BET APR 1861 AND 1865"},
        {u"5 MAR 1850 - 8 APR", "BET 5 MAR 1850 AND 8 APR 1850"},
        {u"MAR 1850 or 1851", "BET MAR 1850 AND 1851"}};
    // Error and date are both checked: the reader offers the range, but doesn't accept it by
    // itself. In 10 FEB 1850-51 the second part takes its century from the first and stands for
    // the whole year.
    for (const auto& [typed, exchange] : cases) {
        const DateParse parse = DateFromString(nullptr, typed);
        EXPECT_EQ(parse.error, DateTwoMeanings) << ToUtf8(typed);
        EXPECT_EQ(Exchange(parse.date), exchange);
    }
}

TEST_F(Dates, CenturyIsFilledIn) {
    // The date is used in spite of the error, as a year of two digits comes back for DateCheck to
    // complete. The second argument is the full year.
    EXPECT_EQ(Exchange(DateCheck(DateFromString(nullptr, u"bef 5 Mar 50").date, 1850).date),
              "BEF 5 MAR 1850");
    // Whether 29 February exists can't be told from 00 alone. It passes the reader as a short year
    // and is refused once the year is known to be 1900.
    EXPECT_EQ(DateCheck(DateFromString(nullptr, u"29 Feb 00").date, 1900).error, DateImpossibleDay);
    // DateCheck2 completes both ends and then compares them: with 1850 and 1760 the range runs
    // backwards, which could not be seen in 50 and 60.
    const DateValue range = DateFromString(nullptr, u"from Mar 50 to Apr 60").date;
    EXPECT_EQ(Exchange(DateCheck2(range, 1850, 1860).date), "FROM MAR 1850 TO APR 1860");
    EXPECT_EQ(DateCheck2(range, 1850, 1760).error, DateReversed);
}

// Whatever the file's format, a date field that is left and entered again holds the same date.
TEST_F(Dates, TextComesBackAsTheSameDate) {
    const std::vector<DateValue> dates = AllKinds();
    const std::pair<const char16_t*, const char16_t*> words[] = {
        {u"", u""}, {u"Circa", u"um"}, {u"In or about the year of Our Lord", u"~"}};
    // The loop variable is the global that the hook hands out, so DateToString writes in another
    // format each time. Steps of three try 21846 values, less those with one of the three bits
    // skipped below.
    for (format = 0; format < 0x10000; format += 3) {
        if (format & 0x806) continue;  // no bits of a file's format
        std::tie(about, abt) = words[format % std::size(words)];
        for (DateValue date : dates) {
            const std::u16string text = DateToString(nullptr, date);
            // The written text must be read without any error, not even that of two meanings, and
            // give the same bits. A new wording in DateToString therefore has to be understood by
            // DateFromString too.
            const DateParse parse = DateFromString(nullptr, text);
            ASSERT_EQ(parse.error, 0) << std::hex << format << " " << ToUtf8(text);
            ASSERT_EQ(parse.date, date) << std::hex << format << " " << ToUtf8(text);
            ASSERT_LE(text.size(), 49u) << ToUtf8(text);
        }
    }
}

// A reader of our own forgives what a person wouldn't.
TEST_F(Dates, LookTheSameAsEver) {
    // The order of the dates and of the formats is part of the kept text; moving or adding one
    // changes what is compared.
    const std::vector<DateValue> dates = {DateSet(850, 0, 0, DatePlain),
                                          DateSet(1850, 3, 5, DatePlain),
                                          DateSet(1850, 11, 0, DateAbout),
                                          DateSet(0, 5, 12, DateBefore),
                                          DateSet(0, 9, 0, DateAfter),
                                          Read(u"10 Feb 1699/00"),
                                          Read(u"5 Mar 1850 - 7 Dec 1851"),
                                          Read(u"from May 1850 to 1851"),
                                          DateRangeSet(1800, 1850, DateSpan5),
                                          Read(u"unknown"),
                                          Read(u"stillborn")};
    // A month's bits with a day's, then each way of words and ranges.
    const int formats[] = {2,     1,     0x41,  0x05,   0x08,   0x58,   0xF9,   0x1A,   0xB1,
                           0x100, 0x300, 0x500, 0x1002, 0x2042, 0x4002, 0x9102, 0xE402, 0xB41};
    // All results are gathered into one text and compared once: a line with the format in decimal,
    // so 0x41 appears as 65, then the dates indented below it.
    std::string all;
    for (const int each : formats) {
        all += std::to_string(each) + "\n";
        for (const DateValue date : dates)
            all += "  " + ToUtf8(DateToStringFormat(nullptr, date, each)) + "\n";
    }
    ExpectAsKept("dates", all);
}

TEST_F(Dates, EveryWordForTheSameIsUnderstood) {
    const struct {
        const char* exchange;
        std::u16string_view words;
    } cases[] = {
        {"ABT 1850",
         u"about abt circa cir ca c around approx approximately cal calc calculated say ~ est "
         u"estimated"},
        {"BEF 1850", u"before bef bfr prior by < to until till through thru"},
        {"AFT 1850", u"after aft since > from"},
        {"1850", u"ad on in the of int monday tue wednes thurs fri sat sunday"},
        {"OCT 1850", u"oct octo october"},
        {"SEP 1850", u"sep sept"},
    };
    // Cuts the list at its spaces and puts each word before 1850. At the last word find returns
    // npos, which min turns into the length, and the next start lies past the end and stops the
    // loop.
    for (const auto& each : cases)
        for (std::size_t at = 0, end; at < each.words.size(); at = end + 1) {
            end = std::min(each.words.find(u' ', at), each.words.size());
            const std::u16string typed = std::u16string(each.words.substr(at, end - at)) + u" 1850";
            EXPECT_EQ(Exchange(Read(typed)), each.exchange) << ToUtf8(typed);
        }
    // Tries all 55 pairs of opening word and link. After one of these words "to" is a mere link:
    // the result is BET and not the FROM of a range that begins with "from".
    for (const char16_t* between : {u"between", u"bet", u"betw", u"btw", u"btwn"})
        for (const char16_t* link : {u"and", u"&", u"or", u"to", u"-", u"\u2010", u"\u2011", u"\u2012",
                                     u"\u2013", u"\u2014", u"\u2212"})
            EXPECT_EQ(Exchange(Read(between + std::u16string(u" 1850 ") + link + u" 1860")),
                      "BET 1850 AND 1860")
                << ToUtf8(link);
    // Capitals don't matter, and words of one meaning end in a single value: "done" is written as
    // COMPLETED and "cancelled" as CANCELED.
    const std::pair<const char16_t*, const char*> in_place_of_dates[] = {{u"Unk", "UNKNOWN"},
                                                                         {u"not known", "UNKNOWN"},
                                                                         {u"?", "UNKNOWN"},
                                                                         {u"married", "MARRIED"},
                                                                         {u"BIC", "BIC"},
                                                                         {u"Canceled", "CANCELED"},
                                                                         {u"cancelled", "CANCELED"},
                                                                         {u"DNS", "DNS"},
                                                                         {u"Infant", "INFANT"},
                                                                         {u"Cleared", "CLEARED"},
                                                                         {u"Uncleared", "UNCLEARED"},
                                                                         {u"Qualified", "QUALIFIED"},
                                                                         {u"Child", "CHILD"},
                                                                         {u"Pre-1970", "PRE-1970"},
                                                                         {u"Deceased", "DECEASED"},
                                                                         {u"Submitted", "SUBMITTED"},
                                                                         {u"Completed", "COMPLETED"},
                                                                         {u"done", "COMPLETED"},
                                                                         {u"Excluded", "EXCLUDED"},
                                                                         {u"Dead", "DEAD"}};
    for (const auto& [typed, exchange] : in_place_of_dates) EXPECT_EQ(Exchange(Read(typed)), exchange);
}

TEST_F(Dates, Formats) {
    const DateValue day = DateSet(2000, 3, 5, DatePlain), before = DateSet(1850, 0, 0, DateBefore);
    const DateValue range = Read(u"1850-1860");
    struct Case {
        DateValue date;
        int format;
        const char* text;
    };
    // The bits combine. 0x01 puts the day first, 0x08 writes the month as a number and 0x30
    // selects the separator, so 0x11 gives 5/March/2000 and 0x39 gives 5.3.2000. 0x100 shortens
    // the qualifier, 0x300 also writes it in capitals and 0x400 in small letters.
    const Case cases[] = {{day, 2, "March 5, 2000"},
                          {day, 1, "5 March 2000"},
                          {day, 0x40, "Mar 5, 2000"},
                          {day, 0x11, "5/March/2000"},
                          {day, 0x08, "3 5 2000"},
                          {day, 0x39, "5.3.2000"},
                          {day, 472, "03/05/2000"},
                          {before, 2, "Before 1850"},
                          {before, 0x100, "Bef 1850"},
                          {before, 0x300, "BEF 1850"},
                          {before, 0x400, "before 1850"},
                          {range, 0x0002, "1850 - 1860"},
                          {range, 0x5000, "Between 1850 and 1860"},
                          {range, 0xE400, "bet. 1850 & 1860"},
                          {range, 0x8000, "1850 to 1860"}};
    for (const Case& c : cases)
        EXPECT_EQ(ToUtf8(DateToStringFormat(nullptr, c.date, c.format)), c.text) << c.format;
    // Format 0 stands for the format of the file, here 1 from the hook. The user's word appears in
    // that text, but the exchange form keeps ABT, so other programs can read it.
    about = u"Circa";
    format = 1;
    EXPECT_EQ(DateToStringFormat(nullptr, DateSet(1850, 3, 5, DateAbout), 0), u"Circa 5 March 1850");
    EXPECT_EQ(Exchange(DateSet(1850, 0, 0, DateAbout)), "ABT 1850");
}

TEST_F(Dates, AnyTextIsAnswered) {
    // The pieces are joined without spaces unless one is drawn, so numbers and words run together.
    // Half a surrogate pair and a lone accent are among them, as pasted text may hold such things.
    const char16_t* words[] = {u"5",   u"31",     u"1850",   u"51",   u"0",   u"99999999999", u"mar", u"-",
                               u"/",   u" ",      u" ",      u".",    u"bet", u"from",        u"and", u"to",
                               u"abt", u"?",      u"(",      u"est",  u"int", u"bc",          u"s",   u"'",
                               u"@",   u"\xD800", u"\u0301", u"1731", u"32"};
    // The fixed seed gives the same texts in every run, so a failure can be repeated.
    std::mt19937 random(1);
    for (int i = 0; i < 50'000; ++i) {
        std::u16string text;
        for (int n = static_cast<int>(random() % 12); n > 0; --n) text += words[random() % std::size(words)];
        const DateParse parse = DateFromString(nullptr, text);
        // Most of these texts make no sense, and any error will do as an answer. The rules below
        // hold for what is accepted.
        if (parse.error) continue;
        // DateValidate may tidy its argument, so it gets a copy. An accepted date must come out
        // unchanged, which shows that the reader delivers dates in their tidy form.
        DateValue date = parse.date;
        ASSERT_EQ(DateValidate(date), 0) << ToUtf8(text);
        ASSERT_EQ(date, parse.date) << ToUtf8(text);
        ASSERT_EQ(Read(DateToString(nullptr, date)), date) << ToUtf8(text);
    }
    // A number too long for any integer type must be refused as out of range, and not wrap round
    // to a year that looks good.
    EXPECT_EQ(DateFromString(nullptr, std::u16string(1'000'000, u'1')).error, DateOutOfRange);
}

TEST_F(Dates, OrderIsTotal) {
    std::vector<DateValue> dates = AllKinds();
    std::mt19937 random(1);
    // Random bits are mostly no dates at all. They have to be ordered too, since sorting needs a
    // consistent order for whatever a value holds.
    for (int i = 0; i < 500; ++i)
        dates.push_back({static_cast<std::uint32_t>(random()), static_cast<std::uint32_t>(random())});
    std::shuffle(dates.begin(), dates.end(), random);
    std::stable_sort(dates.begin(), dates.end(),
                     [](DateValue a, DateValue b) { return DateCompare(a, b) < 0; });
    // Compares all pairs and not just neighbours: a circle such as a < b < c < a could hide
    // between values that lie further apart.
    for (std::size_t i = 0; i < dates.size(); ++i) {
        for (std::size_t j = i; j < dates.size(); ++j) {
            ASSERT_LE(DateCompare(dates[i], dates[j]), 0);
            // Swapping the two must turn the sign round. For i equal to j this leaves only 0, so a
            // value equals itself.
            ASSERT_EQ(DateCompare(dates[j], dates[i]), -DateCompare(dates[i], dates[j]));
        }
    }
    // What is less exact comes first: the year before its months, the month before its days. Empty
    // dates and words lead, and 10 Feb 1731/32 follows 10 Feb 1731 because it counts as 1732.
    const char16_t* sorted[] = {u"",         u"private",     u"1731",
                                u"Feb 1731", u"10 Feb 1731", u"10 Feb 1731/32",
                                u"1850",     u"Mar 1850",    u"1 Apr 1850"};
    for (std::size_t i = 1; i < std::size(sorted); ++i)
        EXPECT_EQ(DateCompare(Read(sorted[i - 1]), Read(sorted[i])), -1) << i;
}

TEST_F(Dates, WholeYears) {
    struct Case {
        const char16_t *from, *to;
        int years;
    };
    // Only completed years count, and missing parts don't hold a year back: from 5 Mar 1850 to
    // 1900 or Mar 1900 is 50, to Feb 1900 is 49. Backwards it is cut towards zero, so one day back
    // is 0 and 1 Jan 1840 is -10. A double year counts as its later one: 1750 - 1732 = 18.
    const Case cases[] = {{u"5 Mar 1850", u"4 Mar 1900", 49},     {u"5 Mar 1850", u"5 Mar 1900", 50},
                          {u"5 Mar 1850", u"1900", 50},           {u"5 Mar 1850", u"Mar 1900", 50},
                          {u"5 Mar 1850", u"Feb 1900", 49},       {u"29 Feb 1904", u"28 Feb 1905", 0},
                          {u"5 Mar 1850", u"4 Mar 1850", 0},      {u"5 Mar 1850", u"1 Jan 1840", -10},
                          {u"10 Feb 1731/32", u"10 Feb 1750", 18}};
    for (const Case& c : cases) EXPECT_EQ(DateDeltaYears(Read(c.from), Read(c.to)), c.years) << ToUtf8(c.to);
}

TEST_F(Dates, YearsOfSpansAndRanges) {
    // A span with both years in the first half and nothing in the second: the hexadecimal digits
    // 708 and 76C are 1800 and 1900.
    const DateValue compact = DateValue{0x708076C4, Date2ndHalfEmpty};
    for (DateValue date : {compact, DateRangeSet(1800, 1900, DateSpan5), Read(u"3 Mar 1800 - 5 Apr 1900")}) {
        // The answer is a plain year whichever way the range is stored. Day and month are dropped,
        // as with 3 Mar 1800.
        EXPECT_EQ(DateGetFirstYear(date), DateSet(1800, 0, 0, DatePlain));
        EXPECT_EQ(DateGetLastYear(date), DateSet(1900, 0, 0, DatePlain));
    }
    EXPECT_TRUE(DateIsCMV(compact));
}

TEST_F(Dates, ValidateTidiesAndRefuses) {
    struct Case {
        DateValue date, tidy;
        int error;
    };
    const DateValue day = DateSet(1850, 3, 5, DatePlain);
    const Case cases[] = {{{day.first, 77}, day, 0},                   // no range: the second half is nothing
                          {DateBetween(day, day), day, 0},             // a range of one day
                          {{DateBetween(day, day).first, 0}, day, 0},  // a range without an end
                          {DateBetween(day, DateSet(1849, 0, 0, 2)), {}, 10},
                          {DateRangeSet(1850, 1849, 5), {}, 10},
                          {DateRangeSet(50, 1849, 5), {}, 1},
                          {DateSet(1850, 13, 0, 2), {}, 1},
                          {DateSet(1850, 2, 30, 2), {}, 1},
                          {DateSet(99, 0, 0, 2), {}, 1},
                          {DateSet(1850, 0, 0, 7), {}, 1}};
    for (const Case& c : cases) {
        // A copy, because DateValidate writes the tidy form into its argument. When it refuses a
        // date the result isn't compared, so those rows leave tidy empty.
        DateValue date = c.date;
        EXPECT_EQ(DateValidate(date), c.error) << std::hex << c.date.first;
        EXPECT_TRUE(c.error || date == c.tidy) << std::hex << c.date.first;
    }
}

// The two words that the labels name: "dead" suits a death date only, and elsewhere becomes the other.
TEST_F(Dates, DeadAndDeceased) {
    // The labels are read like typed text, so a changed label has to remain a word that the reader
    // knows.
    EXPECT_TRUE(DateIsDead(Read(ToUtf16(Label(Name::Dead)))));
    const DateValue deceased = Read(ToUtf16(Label(Name::Deceased)));
    EXPECT_FALSE(DateIsDead(deceased));
    EXPECT_TRUE(DateIsLDS(deceased));
}

// Older files know neither ranges nor double years.
TEST_F(Dates, OldForm) {
    const DateValue day = DateSet(1850, 3, 5, DateAfter);
    EXPECT_EQ(DateNew(DateOld(day)), day);
    // A range shrinks to "about" its first year, and a double year to its later one. Neither can
    // be restored by DateNew, so a round trip through the old form isn't exact for them.
    EXPECT_EQ(Exchange(DateNew(DateOld(Read(u"bet 1850 and 1860")))), "ABT 1850");
    EXPECT_EQ(Exchange(DateNew(DateOld(Read(u"10 Feb 1731/32")))), "10 FEB 1732");
}

TEST(Clock, LocalTimeHasFixedPlaces) {
    const std::string time = Clock_LocalTime();
    // The places are those of the C library's asctime without its line end: weekday, month, day,
    // time and year, with the year in the last four characters from 20 on.
    ASSERT_EQ(time.size(), 24u);
    EXPECT_EQ(time[3], ' ');
    EXPECT_EQ(time[13], ':');
    EXPECT_EQ(time.substr(20), std::to_string(DateGetYear(DateSystem())));
}
