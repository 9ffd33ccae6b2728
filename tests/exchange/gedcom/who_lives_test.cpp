// How files say that somebody lives or has died. Everybody here was born in 1980, so the rest of his record
// decides.

#include "exchange/gedcom/gedcom_test.h"
#include "model/people/strip_living.h"
#include "search/tools/privatize.h"

namespace {

// These names let the table be read as a verdict; the value is compared with the test's own answer
// further down.
constexpr bool Lives = true, Died = false;
// Words are judged by where they stand and what stands beside them. A place "Unknown" tells
// nothing, but with the date 2015 the death holds; "Boston (living)" means alive, yet "Living in
// Boston" does not outweigh the date 2012. After "DEAT Y" a note "Living" speaks of the person,
// "Widow still living" of somebody else. Place names such as Livingston or Live Oak must not be
// taken for a statement. A burial proves a death unless its plot is merely reserved or bought
// ahead.
const struct {
    // True also for people who are to be hidden although they have died, as the RESN cases with a
    // death in 2015 show; "locked" alone does not hide anybody.
    bool may_live;
    // Lines at level 1 and below for one person, without the final line break, which the test
    // adds. A case that gives its own birth has to begin with it, because the test looks at the
    // start of this text to decide whether to add one.
    std::string lines;
} kCases[] = {
    // Nothing is told
    {Lives, ""},
    {Lives, "1 DEAT"},
    {Lives, "1 DEAT\n2 DATE\n2 PLAC"},
    {Lives, "1 DEAT N"},
    {Lives, "1 DEAT No"},
    {Lives, "1 DEAT\n2 DATE UNKNOWN"},
    {Lives, "1 DEAT\n2 DATE PRIVATE"},
    {Lives, "1 DEAT\n2 DATE (Private)"},
    {Lives, "1 DEAT\n2 DATE\n3 PHRASE Private"},
    {Lives, "1 DEAT\n2 DATE\n3 PHRASE Still living"},
    {Lives, "1 DEAT\n2 PLAC n/a"},
    {Lives, "1 DEAT\n2 PLAC --"},
    {Lives, "1 DEAT\n2 PLAC ?"},
    {Lives, "1 DEAT\n2 PLAC Not applicable"},
    {Lives, "1 DEAT\n2 PLAC not known"},
    {Lives, "1 DEAT\n2 PLAC Unknown"},
    {Lives, "1 DEAT\n2 PLAC Confidential"},
    {Lives, "1 DEAT\n2 PLAC Information withheld"},
    {Lives, "1 DEAT\n2 PLAC private"},
    {Lives, "1 DEAT\n2 PLAC Not recorded"},
    {Lives, "1 DEAT\n2 PLAC Data private"},
    {Lives, "1 DEAT\n2 PLAC Private, USA"},
    {Lives, "1 DEAT\n2 NOTE n/a"},
    {Lives, "1 DEAT\n2 AGE 0"},
    {Lives, "1 DEAT\n2 TYPE Living"},
    {Lives, "1 DEAT\n2 PLAC keine Angabe"},
    // A date without a meaning
    {Lives, "1 DEAT\n2 DATE 0000-00-00"},
    {Lives, "1 DEAT\n2 DATE 0000"},
    {Lives, "1 DEAT\n2 DATE 00/00/0000"},
    {Lives, "1 DEAT\n2 DATE 31 DEC 9999"},
    {Lives, "1 DEAT\n2 DATE 9999-12-31"},
    {Lives, "1 DEAT\n2 DATE 1 JAN 0001"},
    {Lives, "1 DEAT\n2 DATE 01/01/0001"},
    {Lives, "1 DEAT\n2 DATE 0001-01-01"},
    {Lives, "1 DEAT\n2 DATE YYYY"},
    {Lives, "1 DEAT\n2 DATE XX XXX XXXX"},
    {Lives, "1 DEAT\n2 DATE 1/1/1"},
    {Lives, "1 DEAT\n2 DATE 1 JAN 1900"},
    {Lives, "1 DEAT\n2 DATE 31 DEC 1969"},
    {Lives, "1 DEAT\n2 DATE 00 JAN 0000"},
    {Lives, "1 DEAT\n2 DATE PRIVATE INFO"},
    {Lives, "1 BURI\n2 DATE 0000-00-00"},
    {Lives, "1 BIRT\n2 DATE 198_"},
    {Lives, "1 BIRT\n2 DATE 19??"},
    {Died, "1 BIRT\n2 DATE 18__"},
    {Lives, "1 BIRT\n2 DATE 1885\n1 BIRT\n2 DATE 1985"},
    {Died, "1 DEAT Y\n2 DATE 0000-00-00"},
    {Died, "1 DEAT Y\n2 DATE UNKNOWN"},
    {Died, "1 DEAT\n2 DATE 0000\n2 PLAC Boston"},
    {Died, "1 DEAT\n2 DATE YYYY\n2 CAUS Cancer"},
    {Died, "1 DEAT\n2 DATE 00/00/0000\n2 SOUR Parish book"},
    {Died, "1 DEAT\n2 DATE Autumn 199?"},
    {Died, "1 DEAT\n2 DATE 5/3/87"},
    // Somebody lives
    {Lives, "1 DEAT Living"},
    {Lives, "1 DEAT\n2 DATE LIVING"},
    {Lives, "1 DEAT Y\n2 DATE LIVING 2012"},
    {Lives, "1 DEAT\n2 DATE ALIVE 2010"},
    {Lives, "1 DEAT\n2 DATE LIVING 2012\n2 PLAC Boston"},
    {Lives, "1 DEAT\n2 PLAC Boston (living)"},
    {Lives, "1 DEAT\n2 DATE AFT 2010"},
    {Lives, "1 DEAT\n2 DATE last seen 2015"},
    {Lives, "1 DEAT\n2 PLAC Boston - living"},
    {Lives, "1 DEAT\n2 DATE INT 2020 (still living)"},
    {Lives, "1 DEAT Y\n2 PLAC Living (2015)"},
    {Lives, "1 DEAT\n2 PLAC Living in Boston"},
    {Lives, "1 DEAT\n2 PLAC still living at home"},
    {Lives, "1 DEAT\n2 PLAC currently living"},
    {Lives, "1 DEAT\n2 PLAC alive 2001"},
    {Lives, "1 DEAT\n2 PLAC Alive and well"},
    {Lives, "1 DEAT\n2 PLAC lives in Berlin"},
    {Lives, "1 DEAT\n2 PLAC [Living]"},
    {Lives, "1 DEAT\n2 PLAC not dead"},
    {Lives, "1 DEAT\n2 PLAC Hasn't died"},
    {Lives, "1 DEAT\n2 PLAC Resides in Ohio"},
    {Lives, "1 DEAT\n2 PLAC lebt in Köln"},
    {Lives, "1 DEAT\n2 PLAC encore vivante"},
    {Lives, "1 DEAT\n2 PLAC vive en Sevilla"},
    {Lives, "1 DEAT\n2 PLAC Żyje"},
    {Lives, "1 DEAT\n2 PLAC zyje w Krakowie"},
    {Lives, "1 DEAT\n2 PLAC aún vive"},
    {Lives, "1 DEAT\n2 PLAC wohnt in Köln"},
    {Lives, "1 DEAT\n2 PLAC yaşıyor"},
    {Lives, "1 DEAT\n2 PLAC חי"},
    {Lives, "1 DEAT\n2 PLAC 東京で健在"},
    {Lives, "1 DEAT\n2 DATE Reckoned 2010-2990"},
    {Lives, "1 DEAT\n2 NOTE As of 2015 she was still living in Boston with her daughter."},
    {Lives, "1 DEAT Y\n2 NOTE Living"},
    {Lives, "1 DEAT Y\n2 NOTE Still living with her daughter"},
    {Lives, "1 BURI\n2 DATE 2001\n2 PLAC Plot 7, reserved"},
    {Lives, "1 BURI\n2 PLAC Plot purchased 2010"},
    {Lives, "1 BURI\n2 PLAC Plot 7, reserved"},
    {Lives, "1 BURI\n2 PLAC Prepaid, Oak Hill Cemetery"},
    {Lives, "1 BURI\n2 PLAC Future plot"},
    {Lives, "1 BURI\n2 DATE 2001\n2 PLAC Oak Hill\n2 NOTE Plot reserved beside his wife"},
    {Lives, "1 BURI\n2 PLAC Still living"},
    {Lives, "1 DEAT\n2 CAUS Heart disease in the family"},
    // Hidden like the living
    {Lives, "1 RESN confidential\n1 DEAT\n2 DATE 2015"},
    {Lives, "1 RESN PRIVACY, LOCKED\n1 DEAT\n2 DATE 2015"},
    {Died, "1 RESN locked\n1 DEAT\n2 DATE 2015"},
    // Somebody has died
    {Died, "1 DEAT Y"},
    {Died, "1 DEAT y"},
    {Died, "1 DEAT\n2 DATE 3 MAR 2015"},
    {Died, "1 DEAT\n2 DATE ABT 2015"},
    {Died, "1 DEAT\n2 DATE BEF 2015"},
    {Died, "1 DEAT\n2 DATE DECEASED"},
    {Died, "1 DEAT\n2 DATE Dec'd"},
    {Died, "1 DEAT\n2 DATE during the war"},
    {Died, "1 EVEN\n2 TYPE Funeral\n2 DATE 2015"},
    {Died, "1 DEAT\n2 DATE\n3 PHRASE Just after Christmas"},
    {Died, "1 DEAT\n2 DATE (Just after Christmas)"},
    {Died, "1 DEAT\n2 DATE 2015\n2 PLAC Unknown"},
    {Died, "1 DEAT\n2 PLAC Boston"},
    {Died, "1 DEAT\n2 DATE 2012\n2 PLAC Living in Boston"},
    {Died, "1 DEAT\n2 DATE 4 JUN 1990\n2 PLAC Live Oak, Florida"},
    {Died, "1 DEAT\n2 PLAC Live Oak, Florida"},
    {Died, "1 DEAT\n2 PLAC Heritage Living, Salem"},
    {Died, "1 DEAT\n2 PLAC Livingston, Montana"},
    {Died, "1 DEAT\n2 PLAC Sunrise Assisted Living, Boston"},
    {Died, "1 DEAT\n2 PLAC Leven, Fife"},
    {Died, "1 DEAT\n2 PLAC Pine Ridge Reservation"},
    {Died, "1 DEAT\n2 PLAC Little Lever, Lancashire"},
    {Died, "1 DEAT\n2 PLAC Private Hospital, Leeds"},
    {Died, "1 DEAT\n2 NOTE He drowned."},
    {Died, "1 DEAT Y\n2 NOTE Widow still living"},
    {Died, "1 DEAT Y\n2 NOTE She left the house to her son, who is living in it with his family."},
    {Died, "1 DEAT\n2 DATE 1975\n2 PLAC Breslau, currently Wrocław, Poland"},
    {Died, "1 DEAT\n2 PLAC Six Nations Reserve, Ontario"},
    {Died, "1 DEAT\n2 PLAC 東京"},
    {Died, "1 BIRT\n2 DATE STILLBORN"},
    {Died, "1 BURI\n2 DATE 1992"},
    {Died, "1 BURI\n2 PLAC Oak Hill Cemetery"},
    {Died, "1 CREM\n2 DATE 2015"},
    {Died, "1 PROB\n2 DATE 2015"},
};

TEST_F(GedcomTest, WhoLivesAndWhoHasDied) {
    std::string lines;
    for (std::size_t i = 0; i < std::size(kCases); ++i) {
        // The index in the table travels along as the reference number, so a person can be traced
        // to his case without relying on the order in which records are created.
        lines += "0 @I" + std::to_string(i) + "@ INDI\n1 REFN " + std::to_string(i) + "\n";
        // Birth cases replace the year 1980 rather than add to it: with a second birth in the
        // record, "18__" would no longer be tested by itself.
        if (!kCases[i].lines.starts_with("1 BIRT")) lines += "1 BIRT\n2 DATE 1980\n";
        // The first case is empty and leaves a blank line here, which the reader skips.
        lines += kCases[i].lines + "\n";
    }
    Import(lines);
    // The loop below takes the records to be numbered from 1 without gaps. Stopping here on a
    // wrong count keeps it from reading people who were not created.
    ASSERT_EQ(Ind_GetCount(*file), std::size(kCases));
    const LifeEstimator estimator = Est_LoadTables();
    for (RecordNo n = 1; n <= std::size(kCases); ++n) {
        // This local name hides the fixture's text of the same name inside the loop. The reference
        // number must be there, since std::stoul throws on an empty text.
        const auto& told = kCases[std::stoul(ToUtf8(Ind_GetRefNum(*file, n)))];
        // Being marked private or possibly living is enough for Lives, while Died demands that
        // neither holds. The lines of the case are printed on failure, as the record number alone
        // would not lead back to the table.
        EXPECT_EQ(Ind_IsMarkedPrivate(*file, n) || Privatize_MayBeLiving(estimator, *file, n, DateSystem()),
                  told.may_live)
            << told.lines;
    }
}

TEST_F(GedcomTest, AnEmptyDeathLeavesNothing) {
    // The first person has a bare DEAT, the second a date that says he lives. Neither may leave a
    // death behind, not even the words "LIVING 2012" as text.
    Import("0 @I1@ INDI\n1 DEAT\n0 @I2@ INDI\n1 DEAT\n2 DATE LIVING 2012\n");
    for (const RecordNo n : {1, 2}) {
        // Joined, the two texts are empty only if both are, so one comparison covers the date as
        // shown and the line beside it.
        EXPECT_EQ(Text(n, IND_DATE_1) + Text(n, IND_LINE_1), "") << n;
        // The stored date is checked as well, not just the text made from it.
        EXPECT_EQ(Ind_GetFactDate(*file, n, IND_DATE_1), DateEmpty);
    }
}

}  // namespace
