#include "exchange/gedcom/gedcom_test.h"
#include "model/facts/fact_labels.h"
#include "model/facts/facts.h"
#include "model/kept_family.h"
#include "model/names/name_format.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "model/user_info.h"
#include "storage/indexes/name_index.h"
#include "support/kept_text.h"

namespace {

using GedImportTest = KeptFamily<GedcomTest>;

TEST_F(GedImportTest, AFamilyWithAllThatBelongsToIt) {
    // Ids are out of order and pointers run forward, to a family, a note and a source that come
    // later, so links can't be settled while a record is being read. Marie stands first although
    // her id is I2.
    const std::string log = Import(R"(0 @I2@ INDI
1 NAME Marie /Šimková/
2 GIVN Marie
2 SURN Šimková
1 SEX F
1 FAMS @F1@
0 @I1@ INDI
1 NAME Jan Pavel /van der Berg/ III
2 SOUR @S1@
3 PAGE p. 3
1 NAME Johann /Berg/
1 SEX M
1 BIRT
2 DATE ABT 5 MAR 1850
2 PLAC Łódź, Poland
2 SOUR @S1@
3 PAGE p. 12
3 DATA
4 TEXT Born on a Tuesday
1 DEAT Y
1 OCCU Blacksmith
2 DATE BET 1870 AND 1880
2 PLAC Vienna
1 RESI
2 DATE 1881
1 RESI
2 DATE 1891
1 RESI
2 DATE 1885
1 EVEN
2 TYPE Shipwreck
2 DATE 1 JAN 1900
1 REFN 17
1 ADDR 1 Main Street
2 CONT Springfield
1 NOTE A long no
2 CONC te that goes on
2 CONT in a second line
1 NOTE @N1@
1 FAMS @F1@
0 @I3@ INDI
1 NAME Anna /Berg/
1 FAMC @F1@
1 NOTE @N1@
0 @F1@ FAM
1 HUSB @I1@
1 WIFE @I2@
1 MARR
2 DATE 12 JUN 1875
2 PLAC Prague
1 CHIL @I3@
1 DIV Y
2 DATE 1890
0 @N1@ NOTE Shared by two
0 @S1@ SOUR
1 TITL Parish register
1 AUTH The priest
1 REPO @R1@
2 CALN 7/b
0 @R1@ REPO
1 NAME City archive
1 NOTE @N2@
0 @N2@ NOTE Closed on Fridays
)");
    EXPECT_EQ(warnings, 0) << log;
    const RecordNo jan = Person(u"Jan Pavel van der Berg III"), marie = Person(u"Marie Šimková"),
                   anna = Person(u"Anna Berg");
    // Marie's record comes first in the text and Jan is still the current person, so a change that
    // simply takes the first record fails here.
    EXPECT_EQ(DBPrefsGetCurrentInd(*file), jan);
    // The last argument counts names from zero: 1 is the second NAME line, and leaving it out
    // gives the first.
    EXPECT_EQ(Text(jan, IND_NAME, 1), "Johann Berg");
    EXPECT_EQ(Text(jan, IND_DATE_0), "Abt March 5, 1850");
    EXPECT_EQ(Text(jan, IND_LINE_0), "Łódź, Poland");
    // DEAT Y has neither date nor place, so the death is kept as a date that says no more than
    // that the person is dead.
    EXPECT_TRUE(DateIsDead(Ind_GetFactDate(*file, jan, IND_DATE_1)));
    // OCCU has both a place and a value, and one text field has to hold them: the place first,
    // then a comma and a no-break space, then the value.
    EXPECT_EQ(Text(jan, Field_IndFactByLabel(*file, u"Occupation", FactText)), "Vienna,\u00A0Blacksmith");
    // Repeated RESI lines must stay three facts under one label and not overwrite one another.
    EXPECT_EQ(Fact_Count(*file, IndRef(jan), Field_IndFactByLabel(*file, u"Residence", FactDate)), 3);
    EXPECT_EQ(Text(jan, Field_IndFactByLabel(*file, u"Shipwreck", FactDate)), "January 1, 1900");
    EXPECT_EQ(Text(jan, IND_REF_NUM), "17");
    EXPECT_EQ(Text(jan, IND_STREET_2), "Springfield");
    // CONC joins without a space, so "no" and "te" become "note", and CONT starts a new line. The
    // shared note N1 is added as text after the person's own, and Anna gets the same words in
    // hers.
    EXPECT_EQ(Note_Get(*file, IndRef(jan)), u"A long note that goes on\r\nin a second line\r\nShared by two");
    EXPECT_EQ(Note_Get(*file, IndRef(anna)), u"Shared by two");

    // The same source is also cited below the name, with page 3. A size of one shows that the
    // citation went to the field it stands under and didn't gather at the person.
    const std::vector<Citation> citations = Cite_Read(*file, IndRef(jan), IND_DATE_0);
    ASSERT_EQ(citations.size(), 1u);
    EXPECT_EQ(citations[0].text, u"Born on a Tuesday");
    const MasterSource source = Cite_ReadSource(*file, citations[0].source);
    EXPECT_EQ(source.title, u"Parish register");
    EXPECT_EQ(source.location, u"City archive");
    // A source has no link to a repository in the file, so the repository's name becomes the
    // location, and its note joins the comments under the word Repository.
    EXPECT_EQ(source.comments, u"Repository: Closed on Fridays");
    EXPECT_EQ(source.call_number, u"7/b");

    const RecordNo marriage = Rec_GetMarriage(*file, jan, 1);
    EXPECT_EQ(Rec_GetWife(*file, marriage), marie);
    EXPECT_EQ(Rec_GetChild(*file, marriage, 1), anna);
    EXPECT_EQ(ToUtf8(Rec_GetFieldText(*file, MrgRef(marriage), MRG_DATE_0)), "June 12, 1875");
    // The status comes from DIV even though no PLAC or text goes with it; its date is kept in the
    // marriage's second date field.
    EXPECT_EQ(Mrg_GetStatus(*file, marriage), 2);
    EXPECT_EQ(ToUtf8(Rec_GetFieldText(*file, MrgRef(marriage), MRG_DATE_1)), "1890");
    // There are three people but four names in the text, so Jan's second name must not get an
    // entry of its own in the index.
    EXPECT_EQ(NameNdx_GetCount(*file), 3u);
}

TEST_F(GedImportTest, WhatIsNotUnderstoodStandsInTheLog) {
    struct Case {
        const char* lines;
        const char* said;  // part of the log
    };
    // The first element names its type, and the list takes its type from it, so the others can be
    // bare braces. In the OBJE case with CONC, the first of two spaces parts tag and value and the
    // second belongs to the text, so "At" and " home" give "At home". In the case with two
    // families, I1 is the parent of I2 and I2 the parent of I1, a circle that has to be reported.
    for (const Case& c :
         {Case{"0 @I1@ INDI\n1 OBJE picture.jpg\n", "picture.jpg"},
          {"0 @I1@ INDI\n1 BIRT\n2 DATE sometime\n", "sometime"},
          {"0 @I1@ INDI\n1 SEX Q\n", "sex: Q"},
          {"0 @I1@ INDI\n1 BIRT\n4 PLAC X\n", "more than one level"},
          {"0 @I1@ INDI\n1 FAMC @F9@\n", "Line 4: The family F9"},
          {"0 @I1@ INDI\n1 FAMC\n", "names no record"},
          {"0 @I1@ INDI\nno level\n", "no level"},
          {"0 @I1@ INDI\n0 @N1@ NOTE lonely\n1 CONT heart\n", "lonely heart"},
          {"0 @I1@ INDI\n0 @X1@ XYZZY\n1 NAME kept?\n", "XYZZY"},
          {"0 @I1@ INDI\n1 OBJE\n2 FILE a.jpg\n2 TITL At\n3 CONC  home\n", "FILE a.jpg, TITL At home"},
          {"0 @I1@ INDI\n1 NAME A /B/ C/D /E/\n2 TYPE birth\n1 SEX M\n", "Line 4: NAME"},
          {"0 @I1@ INDI\n1 SEX M\n2 SOUR She said so\n", "She said so"},
          {"0 @I1@ INDI\n1 BIRT\n5000 PLAC X\n", "Line 5: PLAC"},
          {"0 INDI\n1 NAME Ann\n", "Line 3: INDI"},
          {"0 @I1@ INDI\n0 @R1@ REPO\n1 NAME Archive\n", "Line 4: REPO"},
          {"0 @I1@ INDI\n1 NOTE @N@\n0 @N@ NOTE one\n0 @N@ NOTE two\n", "Line 6: NOTE"},
          {"0 @I1@ INDI\n0 TRLR\n0 @I2@ INDI\n", "Line 5: INDI"},
          {"0 @I1@ INDI\n1 DEAT N\n", "Line 4: DEAT"},
          {"0 @I1@ INDI\n1 BIRT\n2 DATE EST 1850\n", "EST 1850"},
          {"0 @I1@ INDI\n1 BIRT\n2 DATE @#DJULIAN@ 1 MAR 1700\n", "Line 5: DATE"},
          {"0 @I1@ INDI\n1 BIRT\n2 DATE 12 MAR 1850/1851\n", "Line 5: DATE"},
          {"0 @I1@ INDI\n1 SLGC\n2 FAMC @F1@\n0 @F1@ FAM\n", "Line 5: FAMC"},
          {"0 @I1@ INDI\n0 @I2@ INDI\n0 @F1@ FAM\n1 HUSB @I1@\n1 CHIL @I2@\n0 @F2@ FAM\n1 WIFE @I2@\n1 CHIL "
           "@I1@\n",
           "Line 3: I1 is among"},
          {"0 @I1@ INDI\n1 FAMS @F1@\n0 @F1@ FAM\n", "doesn't count this person"}}) {
        // The cases go into the same file one after another, which does no harm here because they
        // look at the log and the count of this import, not at record numbers.
        const std::string log = Import(c.lines);
        EXPECT_GT(warnings, 0) << c.lines;
        EXPECT_NE(log.find(c.said), log.npos) << c.lines << log;
    }
}

TEST_F(GedImportTest, TheLogSaysAThingOnce) {
    const std::string log = Import(
        "0 @I1@ INDI\n1 _UID 17\n1 X y\n0 @I2@ INDI\n1 _UID 18\n1 X y\n1 BIRT\n2 PLAC Lund\n3 MAP\n4 LATI "
        "N55.7\n");
    EXPECT_NE(log.find("y (also in line 8)"), log.npos) << log;
    EXPECT_NE(log.find("LATI N55.7"), log.npos) << log;
    // The levels go down by one, from BIRT to PLAC, MAP and LATI, so unread lines at level 4 must
    // not be taken for a jump in levels.
    EXPECT_EQ(log.find("more than one level"), log.npos) << log;
    EXPECT_EQ(warnings, 2);
}

// What other programs write beyond the plain facts.
TEST_F(GedImportTest, WhatHasNoFieldIsKeptAllTheSame) {
    // The first person has lines that fit no field beside ones that do. ASSO points to a person
    // whose record comes later, so her name can be put in the note only once that record has been
    // read.
    const std::string log = Import(R"(0 @I1@ INDI
1 NAME John /Smith/
2 NPFX Dr.
2 NICK Jack
2 NSFX Jr.
2 TYPE birth
1 BIRT
2 DATE 12 MAR 1850
3 TIME 10:00
2 PLAC Lund
2 ADDR Street 7
3 CONT Yard
3 CITY Malmö
1 DEAT
2 DATE INT 1900 (or so)
2 AGE 50y
1 FACT Blue
2 TYPE Eyes
1 BAPM Y
1 REFN 1
1 REFN 2
2 TYPE old
1 ASSO @I2@
2 RELA godmother
0 @I2@ INDI
1 NAME Ann /Lee/
1 DEAT
2 DATE 44 BC
2 CAUS Fever
)");
    EXPECT_EQ(warnings, 1) << log;
    // A year before Christ can't be stored as a date. The death still counts, so the field says
    // Dead and the note keeps the date as written.
    EXPECT_EQ(Text(Person(u"Ann Lee"), IND_DATE_1), "Dead");
    EXPECT_EQ(Note_Get(*file, IndRef(Person(u"Ann Lee"))), u"Death: Date 44 BC");
    const RecordNo john = DBPrefsGetCurrentInd(*file);
    // The NAME line has no suffix; "Jr." is taken from NSFX below it, while NPFX goes to the title
    // and not into the name.
    EXPECT_EQ(Text(john, IND_NAME), "John Smith Jr.");
    EXPECT_EQ(Text(john, IND_TITLE), "Dr.");
    EXPECT_EQ(Text(john, IND_LINE_0), "Lund");
    // The year of an interpreted date is stored, and since the words in brackets would be lost,
    // the note below repeats the whole DATE value.
    EXPECT_EQ(Text(john, IND_DATE_1), "1900");
    EXPECT_EQ(Text(john, Field_IndFactByLabel(*file, u"Eyes", FactText)), "Blue");
    // BAPM Y says that it happened but not when, so the fact exists with an unknown date.
    EXPECT_EQ(Text(john, Field_IndFactByLabel(*file, u"Baptism", FactDate)), "Unknown");
    EXPECT_EQ(Text(john, IND_REF_NUM), "1");
    // There is one field for a reference number. The second REFN becomes a fact, and its TYPE goes
    // to the notes together with the number it belongs to.
    EXPECT_EQ(Text(john, Field_IndFactByLabel(*file, u"Reference Number", FactText)), "2");
    EXPECT_EQ(ToUtf8(Note_Get(*file, IndRef(john))),
              "Birth: Time 10:00\r\nBirth March 12, 1850: Address Street 7, Yard, "
              "Malmö\r\nDeath: Date INT 1900 "
              "(or so)\r\nDeath 1900: Age 50y\r\n"
              "Reference Number 2: Type old\r\ngodmother: Ann Lee");
}

TEST_F(GedImportTest, NotesKeepWhatFieldsCannot) {
    // Both lengths are chosen to be too much for their fields: 300 letters for a place, 3000 for
    // the text of a citation.
    const std::string place(300, 'p'), letter(3000, 'l');
    // N1 is cited below the birth and below the residence, and its text must reach the notes once.
    // The doubled @ in the e-mail is how GEDCOM writes a single one.
    Import("0 @I1@ INDI\n1 BIRT\n2 PLAC " + place +
           "\n3 NOTE Shared lake\n2 NOTE @N1@\n1 RESI\n2 NOTE @N1@\n2 EMAIL a@@b.c\n1 FAX 12\n"
           "0 @I2@ INDI\n1 BIRT\n2 SOUR Letter\n3 _LINK x.y\n3 TEXT " +
           letter +
           "\n0 @F1@ FAM\n1 HUSB @I1@\n1 WIFE @I2@\n1 ADDR Street 1\n2 CITY Lund\n0 @N1@ NOTE Shared\n");
    // A place that doesn't fit is kept whole in the notes, after the notes of the same event, so
    // nothing is lost by the cut.
    EXPECT_EQ(ToUtf8(Note_Get(*file, IndRef(1))),
              "Birth: Shared lake\r\nBirth: Shared\r\nBirth: " + place + "\r\nResidence: a@b.c\r\nFAX: 12");
    // A family has no address fields, so the address becomes one line in the marriage's notes,
    // with the parts below it named by their kind.
    EXPECT_EQ(Note_Get(*file, MrgRef(Rec_GetMarriage(*file, 1, 1))), u"Address: Street 1, City Lund");
    EXPECT_EQ(ToUtf8(Note_Get(*file, IndRef(2))), "Source: x.y " + letter);

    StartAnew();
    // One source with a long text is cited at birth and at death of the same person. The text
    // belongs to the source and must come once, not once for each citation.
    Import("0 @I1@ INDI\n1 BIRT\n2 SOUR @S@\n1 DEAT Y\n2 SOUR @S@\n0 @S@ SOUR\n1 TITL Book\n1 TEXT " +
           letter + "\n");
    EXPECT_EQ(ToUtf8(Note_Get(*file, IndRef(1))), "Source Book: Text: " + letter);
}

TEST_F(GedImportTest, DatesInFiguresAndWithGaps) {
    struct Case {
        std::string written;
        const char* date;
        // True when the written date must be kept in the notes as well, because the stored one
        // lost something or had to choose a reading.
        bool in_note;
    };
    // Points put the day first, so 5.3.1850 is March 5. With slashes the month comes first where
    // both readings are possible, and the note keeps the original; 25/3/1850 has one reading,
    // since there is no month 25, and needs no note. April 31 doesn't exist and becomes Unknown,
    // and a range that runs backwards keeps its first year.
    for (const Case& c : {Case{"5.3.1850", "March 5, 1850", false},
                          {"BET 5.3.1850 AND 7. 3. 1850", "March 5, 1850 - March 7, 1850", false},
                          {"c. 5.3.1850", "Abt March 5, 1850", false},
                          {"1850. 03. 05.", "March 5, 1850", false},
                          {"31.4.1850", "Unknown", true},
                          {"5/3/1850", "May 3, 1850", true},  // or in March
                          {"ABT 5/3/1850", "Abt May 3, 1850", true},
                          {"5/3 1850", "March 5, 1850", false},  // as Nordic people write it
                          {"25/3/1850", "March 25, 1850", false},
                          {"1850?", "Abt 1850", false},
                          {"1860-1850", "1860", true},
                          {"1731/32?", "Abt 1731/32", false},
                          {"5/3/18??", "Unknown", true},
                          {"185?", "1850 - 1859", true}}) {
        StartAnew();
        Import("0 @I1@ INDI\n1 CHR\n2 DATE " + c.written + "\n");
        EXPECT_EQ(Text(1, Field_IndFactByLabel(*file, u"Christening", FactDate)), c.date) << c.written;
        // The note is compared as a whole, so a date that was read without doubt has to leave the
        // notes empty.
        EXPECT_EQ(ToUtf8(Note_Get(*file, IndRef(1))), c.in_note ? "Christening: Date " + c.written : "");
    }
}

TEST_F(GedImportTest, MonthsInTheLanguageOfTheFile) {
    // Some foreign months are read without a language, such as Dez, while stycznia needs the file
    // to say Polish. The language also settles 5/3/1850, day first for French and month first for
    // English. A name or a code will do, as in Polish and cs.
    const struct {
        std::string language, written;
        const char* date;
    } cases[] = {{"", "5 Dez 1850", "December 5, 1850"},
                 {"", "BET 5 Mrz 1850 AND Jänner 1851", "March 5, 1850 - January 1851"},
                 {"", "7 stycznia 1850", "Unknown"},
                 {"Polish", "BET 7 stycznia 1850 AND LUT 1850", "January 7, 1850 - February 1850"},
                 {"cs", "1. července 1850", "July 1, 1850"},
                 {"French", "ABT 5 Févr. 1850", "Abt February 5, 1850"},
                 {"French", "5 jui 1850", "Unknown"},  // or in July
                 {"French", "5/3/1850", "March 5, 1850"},
                 {"Dutch", "AFT 05-03-1850", "Aft March 5, 1850"},
                 {"English", "5/3/1850", "May 3, 1850"},
                 {"Finnish", "5 MAR 1850", "March 5, 1850"}};  // where November is "marraskuu"
    for (const auto& [language, written, date] : cases) {
        StartAnew();
        // Import's text starts while the header is still open, so a LANG line at level 1 in front
        // of the first record belongs to the header.
        Import((language.empty() ? "" : "1 LANG " + language + "\n") + "0 @I1@ INDI\n1 CHR\n2 DATE " +
               written + "\n");
        EXPECT_EQ(Text(1, Field_IndFactByLabel(*file, u"Christening", FactDate)), date) << written;
    }
}

TEST_F(GedImportTest, ALineBrokenInsideACharacter) {
    // The letter é is the two bytes C3 A9, and here the first ends the NOTE and the second begins
    // the CONC. The values have to be joined as bytes before they are decoded, or both halves
    // would be broken letters.
    Import("0 @I1@ INDI\n1 NAME Zo\xC3\xAB\n1 NOTE \xC3\xA9t\xC3\n2 CONC \xA9\n");
    EXPECT_EQ(warnings, 0);
    EXPECT_EQ(Note_Get(*file, IndRef(DBPrefsGetCurrentInd(*file))), u"été");
}

TEST_F(GedImportTest, TwoFilesThatSomebodyHasJoinedKeepTheirLetters) {
    // One word mixes two encodings: FA and E9 are ú and é in Latin-1, and C3 B1 between them is ñ
    // in UTF-8. Decoding must therefore choose byte by byte, not once for the file or the line.
    const std::string log =
        Import("0 @I1@ INDI\n1 NAME Zo\xC3\xAB /N\xFA\xC3\xB1\xE9z/\n1 NOTE Gr\xEF\xBF\xBDn\n");
    EXPECT_EQ(Text(1, IND_NAME), "Zoë Núñéz");
    // The name comes out right, but as it was pieced together, its line is still told in the log.
    EXPECT_NE(log.find("Line 4: NAME"), log.npos);
}

TEST_F(GedImportTest, TwoRecordsWithOneIdAreTwoPeople) {
    // If the id alone decided, Bob's lines would be added to Ann's record. The sexes differ so
    // that a mix-up would show.
    Import("0 @I1@ INDI\n1 NAME Ann /Lee/\n1 SEX F\n0 @I1@ INDI\n1 NAME Bob /Ray/\n1 SEX M\n");
    EXPECT_EQ(warnings, 1);
    EXPECT_EQ(Ind_GetSex(*file, Person(u"Ann Lee")), SexFemale);
    EXPECT_EQ(Ind_GetSex(*file, Person(u"Bob Ray")), SexMale);
}

TEST_F(GedImportTest, ABatchForgivesHabitsOfOtherPrograms) {
    GedImportOptions batch;
    batch.batch = true;
    struct Case {
        const char* lines;
        // The exact number expected, not a lower bound, since a batch must be silent about some
        // habits and still tell others.
        int warnings;
    };
    // Lines without a level after a CONT continue the note and pass without a word, whereas
    // outside a batch such lines are counted. Below BIRT there is no text to continue, so the
    // stray line is still told, as is a date that can't be read.
    for (const Case& c : {Case{"1 NOTE one\n2 CONT two\nthree\nfour\n", 0},
                          {"1 BIRT\nborn in the barn\n", 1},
                          {"1 NAME Ann /Lee/ (/Ray/)\n", 0},
                          {"1 BIRT\n2 DATE Easter\n", 1}}) {
        StartAnew();
        ImportAll(std::string("0 HEAD\n1 CHAR UTF-8\n0 @I1@ INDI\n") + c.lines + "0 TRLR\n", batch);
        EXPECT_EQ(warnings, c.warnings) << c.lines;
    }
}

TEST_F(GedImportTest, OneProgramHasThePersonsAddressBelowAnEvent) {
    // The same record is read twice with a different SOUR in the header. Under the first the
    // address below EVEN is the person's own, and under the other the person's street must stay
    // empty.
    for (const auto& [program, street] : {std::pair{"CFTWIN", u"1 Elm St"}, {"OTHER", u""}}) {
        StartAnew();
        ImportAll("0 HEAD\n1 SOUR " + std::string(program) +
                  "\n1 CHAR UTF-8\n0 @I1@ INDI\n1 NAME Ann\n1 EVEN\n2 ADDR 1 Elm St\n2 PHON 555\n0 TRLR\n");
        EXPECT_EQ(ToUtf16(Text(1, IND_STREET_1)), street) << program;
    }
}

TEST_F(GedImportTest, ABatchTakesEachPartOfItsSender) {
    // Pairs of a tag and a pointer to the member it should fill. Several members have two tags,
    // such as CITY's neighbour STAE with STAT, so both spellings are tried.
    const std::pair<const char*, std::u16string UserInfo::*> parts[] = {
        {"_SUBF", &UserInfo::first},    {"_SUBI", &UserInfo::middle},   {"_SUBL", &UserInfo::last},
        {"ADR1", &UserInfo::address1},  {"_SUBA", &UserInfo::address1}, {"ADR2", &UserInfo::address2},
        {"_SUBB", &UserInfo::address2}, {"CITY", &UserInfo::city},      {"STAE", &UserInfo::state},
        {"STAT", &UserInfo::state},     {"POST", &UserInfo::zip},       {"_SUBP", &UserInfo::zip},
        {"CTRY", &UserInfo::country},   {"PHON", &UserInfo::phone},     {"DATE", &UserInfo::date}};
    for (const auto& [tag, part] : parts) {
        StartAnew();
        // The header has no SUBM line that points to the record, and the record is used
        // nevertheless.
        ImportAll("0 HEAD\n0 @S@ SUBM\n1 " + std::string(tag) + " Something\n0 @I1@ INDI\n0 TRLR\n",
                  {.batch = true});
        UserInfo expected;
        expected.*part = u"Something";
        // Comparing the whole struct with one that has a single part set also shows when a tag
        // spills into another member.
        EXPECT_TRUE(UserInfo_Load(*file) == expected) << tag;
    }
}

TEST_F(GedImportTest, ABatchKnowsWhereItsContributorLives) {
    GedImportOptions batch;
    batch.batch = true;
    struct Case {
        // The expected value is the second address line, city, state and zip, joined with bars;
        // the street itself is the same in each case.
        const char *below, *address;
    };
    // A line such as "Salem, MA 01970" is split into city, state and zip. A last line without
    // those is taken for the city unless CITY names one, and then it stays the second address
    // line. Tags win over the split line: POST gives 01971, while MA still comes from the line.
    for (const Case& c : {Case{"2 CONT Salem, MA 01970\n", "|Salem|MA|01970"},
                          {"2 CONT Flat 2\n2 CONT Salem\n", "Flat 2|Salem||"},
                          {"2 CONT Back yard\n2 CITY Salem\n", "Back yard|Salem||"},
                          {"2 CONT Salem, MA 01970\n2 CITY Salem\n2 POST 01971\n", "|Salem|MA|01971"}}) {
        StartAnew();
        ImportAll(std::string("0 HEAD\n1 SUBM @S@\n1 CHAR UTF-8\n0 @S@ SUBM\n1 NAME Ann\n1 ADDR 1 Elm St\n") +
                      c.below + "0 @I1@ INDI\n1 NAME Ann\n0 TRLR\n",
                  batch);
        const UserInfo user = UserInfo_Load(*file);
        EXPECT_EQ(ToUtf8(user.address2 + u"|" + user.city + u"|" + user.state + u"|" + user.zip), c.address);
    }
}

// Most programs write an address as lines, and its parts below them again.
TEST_F(GedImportTest, AddressesSayNothingTwice) {
    struct Case {
        const char *lines, *fields;
    };
    // Without tags for the parts, lines fill the fields in order, and an empty CONT keeps its
    // place, so 62701 lands in the fifth field. With such tags, a line or the end of a line that
    // they repeat is dropped: "1 Main St, Springfield" with CITY Springfield leaves "1 Main St".
    for (const Case& c :
         {Case{"1 ADDR 1 Main St\n2 CONT Flat 2\n2 CONT Springfield\n2 CONT\n2 CONT 62701\n1 PHON 555\n",
               "1 Main St|Flat 2|Springfield||62701||555|"},
          {"1 PHON 555\n1 ADDR 1 Main St\n", "1 Main St||||||555|"},
          {"1 ADDR 1 Main St\n2 CONT Springfield, IL 62701\n2 CONT USA\n2 ADR1 1 Main St\n2 CITY "
           "Springfield\n2 STAE IL\n2 POST 62701\n2 CTRY USA\n",
           "1 Main St||Springfield|IL|62701|USA||"},
          {"1 ADDR Care of Ann\n2 CONT 1 Main St, Springfield\n2 CITY Springfield\n",
           "Care of Ann|1 Main St|Springfield|||||"},
          {"1 ADDR Ann Lee\n2 CONT 1 Main St\n2 CONT Springfield\n2 ADR1 1 Main St\n2 CITY Springfield\n",
           "Ann Lee|1 Main St|Springfield|||||"}}) {
        StartAnew();
        Import(std::string("0 @I1@ INDI\n") + c.lines);
        std::string fields;
        // This relies on the codes from street to phone following one another: two street lines,
        // city, state, zip, country and phone. Each is followed by a bar, so empty fields can be
        // seen.
        for (FIELDCODE field = IND_STREET_1; field <= IND_PHONE; ++field) fields += Text(1, field) + "|";
        EXPECT_EQ(fields, c.fields);
    }
}

TEST_F(GedImportTest, OurOwnNamesOfFacts) {
    // The _SCHEMA lines are at level 1 because Import's text begins inside the header. They name
    // the numbered facts, so _FA2 further down must become Sailed.
    Import(
        "1 _SCHEMA\n2 INDI\n3 _FA2\n4 _LABL Sailed\n3 _FA5\n4 _LABL Not yet used\n"
        "0 @I1@ INDI\n1 NAME Ann /Lee/\n1 _FA2\n2 DATE 1850\n");
    // A label that no record uses has to come over too, or the user's own list of facts would
    // shrink on the way.
    EXPECT_NE(FactLabel_Find(*file, false, u"Not yet used"), FactNone);
    EXPECT_EQ(Text(Person(u"Ann Lee"), Field_IndFactByLabel(*file, u"Sailed", FactDate)), "1850");
}

TEST_F(GedImportTest, TiesToParents) {
    struct Case {
        const char *person, *child;  // lines of the record, and below the child of the second family
        // For example "1:21 2:11" means the first family with tie 2 to the father and 1 to the
        // mother, then the second with 1 to both.
        const char* parents;         // families in their order, each with the ties to father and mother
    };
    // Both families have the same mother, D, but different fathers. Without further word the first
    // father is natural and the second gets 0, since there can't be two, while D stays natural in
    // both. ADOP HUSB changes the tie to the father alone. The order follows the FAMC lines of the
    // person, not the FAMC below ADOP.
    for (const Case& c : {Case{"1 FAMC @F1@\n1 FAMC @F2@\n", "", "1:11 2:01"},
                          {"1 FAMC @F2@\n1 FAMC @F1@\n", "", "2:11 1:01"},
                          {"1 FAMC @F1@\n2 PEDI adopted\n1 FAMC @F2@\n", "", "1:21 2:11"},
                          {"1 FAMC @F1@\n1 FAMC @F2@\n2 PEDI FOSTER\n", "", "1:11 2:31"},
                          {"1 ADOP\n2 FAMC @F1@\n3 ADOP HUSB\n1 FAMC @F2@\n1 FAMC @F1@\n", "", "2:11 1:21"},
                          {"", "2 _FREL Step\n2 _MREL Natural\n", "1:11 2:41"}}) {
        // The file isn't emptied between the cases, so record numbers grow and the child is found
        // as the current person.
        Import(
            "0 @A@ INDI\n" + std::string(c.person) +
            "0 @B@ INDI\n1 NAME One\n0 @C@ INDI\n0 @D@ INDI\n0 @F1@ FAM\n1 HUSB @B@\n1 WIFE @D@\n1 CHIL @A@\n"
            "0 @F2@ FAM\n1 HUSB @C@\n1 WIFE @D@\n1 CHIL @A@\n" +
            c.child);
        std::string parents;
        for (const ParentLink& link : Rec_GetParentLinks(*file, DBPrefsGetCurrentInd(*file))) {
            // B is the one father with a name, and he belongs to F1, so a husband with a name
            // marks the first family whatever its record number is.
            const bool first = !Ind_GetName(*file, Rec_GetHusband(*file, link.marriage)).text.empty();
            parents += (parents.empty() ? "" : " ") + std::string(first ? "1:" : "2:") +
                       std::to_string(link.father.parentage) + std::to_string(link.mother.parentage);
        }
        EXPECT_EQ(parents, c.parents) << c.person << c.child;
    }
}

TEST_F(GedImportTest, EveryWordForATie) {
    std::string ties;
    for (const char* word : {"birth", "Adopted", "FOSTER", "stepchild", "sealing", "Natural", "Step",
                             "Family member", "", "odd"}) {
        StartAnew();
        Import("0 @A@ INDI\n1 FAMC @F@\n2 PEDI " + std::string(word) +
               "\n0 @B@ INDI\n0 @F@ FAM\n1 HUSB @B@\n1 CHIL @A@\n");
        ties += std::to_string(Rec_GetParentLink(*file, 1, 1).father.parentage);
    }
    // One digit for each word in the order of the list: birth 1, Adopted 2, FOSTER 3, stepchild 4,
    // sealing 5, then Natural 1, Step 4, Family member 5. An empty value counts as natural, and a
    // word that isn't known gives 0. Upper and lower case make no difference.
    EXPECT_EQ(ties, "1234514510");
}

TEST_F(GedImportTest, ParentsKeepTheOrderOfTheRecord) {
    // The child names its families as F1, F3, F2 while the records come as F1, F2, F3. The fathers
    // have no records of their own in the text and still get numbers, here 2, 3 and 4.
    Import(
        "0 @I1@ INDI\n1 FAMC @F1@\n1 FAMC @F3@\n1 FAMC @F2@\n0 @F1@ FAM\n1 HUSB @I2@\n1 CHIL @I1@\n0 @F2@ "
        "FAM\n"
        "1 HUSB @I3@\n1 CHIL @I1@\n0 @F3@ FAM\n1 HUSB @I4@\n1 CHIL @I1@\n");
    std::vector<RecordNo> fathers;
    for (const ParentLink& link : Rec_GetParentLinks(*file, 1))
        fathers.push_back(Rec_GetHusband(*file, link.marriage));
    // F1, F3 and F2 have the husbands I2, I4 and I3, so the order of the FAMC lines gives 2, 4, 3;
    // the order of the FAM records would give 2, 3, 4.
    EXPECT_EQ(fathers, (std::vector<RecordNo>{2, 4, 3}));
}

TEST_F(GedImportTest, OneFamilyHasTheMotherAnotherTheFather) {
    Import(
        "0 @I1@ INDI\n1 FAMC @F1@\n1 FAMC @F2@\n0 @F1@ FAM\n1 WIFE @I2@\n1 CHIL @I1@\n0 @F2@ FAM\n"
        "1 HUSB @I3@\n1 CHIL @I1@\n0 @I2@ INDI\n1 SEX F\n0 @I3@ INDI\n1 SEX M\n");
    // A second family usually yields to the first, but here each has only one parent and they
    // don't compete, so both ties are natural.
    EXPECT_EQ(Rec_GetNaturalMother(*file, 1), 2u);
    EXPECT_EQ(Rec_GetNaturalFather(*file, 1), 3u);
}

TEST_F(GedImportTest, NotesOfVersionSeven) {
    // The header has to give the version, so this goes past Import and opens the content itself.
    // In version 7 a shared note is an SNOTE, both as the record and as the line that points to
    // it.
    const GedContent content = Ged_OpenContent(
        "0 HEAD\n1 GEDC\n2 VERS 7.0\n0 @I1@ INDI\n1 NAME Zoë\n1 SNOTE @N1@\n0 @N1@ SNOTE Sailed\n1 CONT to "
        "Łódź\n0 TRLR\n");
    // The importer is given the file and the content by reference here, so both have to outlive
    // it. Scan comes before Run, and the log is read after both.
    GedImporter import(*file, content);
    import.Scan();
    import.Run({});
    EXPECT_EQ(import.Log().Warnings(), 0) << import.Log().Text({});
    EXPECT_EQ(Note_Get(*file, IndRef(NameNdx_GetAt(*file, 0).individual)), u"Sailed\r\nto Łódź");
}

TEST_F(GedImportTest, FamiliesThatCannotBe) {
    // The man is husband and child of the same family, is listed as its child twice, and shares
    // the place of husband with a second one.
    std::string lines =
        "0 @I1@ INDI\n1 NAME Ouro /Boros/\n1 FAMC @F1@\n0 @F1@ FAM\n1 HUSB @I1@\n1 HUSB @I2@\n1 WIFE @I3@\n1 "
        "CHIL @I1@\n1 CHIL @I1@\n";
    for (int i = 0; i < 100; ++i) lines += "1 CHIL @C" + std::to_string(i) + "@\n";
    Import(lines);
    const RecordNo man = Person(u"Ouro Boros");
    EXPECT_EQ(Rec_GetParentsCount(*file, man), 1);
    // The family has 102 CHIL lines, and the count ends at 99 without stopping the import.
    EXPECT_EQ(Rec_GetChildCount(*file, Rec_GetMarriage(*file, man, 1)), 99);
    // The hundred children C0 to C99 have no records of their own, and that is worth a warning for
    // each.
    EXPECT_GT(warnings, 100) << "people who are only mentioned";
}

// What has no room is told each time, and the notes keep what can be read.
TEST_F(GedImportTest, MoreThanARecordHolds) {
    std::string person = "0 @I1@ INDI\n1 NAME Ann /Lee/\n", families;
    // A hundred families of each kind, one more than the 99 a person has places for, so both FAMC
    // and FAMS have to be told once they are full.
    for (int i = 100; i < 200; ++i) {
        const std::string n = std::to_string(i);
        person += "1 FAMC @P" + n + "@\n1 FAMS @M" + n + "@\n";
        families +=
            "0 @P" + n + "@ FAM\n1 HUSB @H" + n + "@\n0 @M" + n + "@ FAM\n1 HUSB @H" + n + "@\n1 WIFE @I1@\n";
    }
    person += "1 BIRT\n2 PLAC Oslo\n";
    for (int i = 0; i < 300; ++i)
        person += "2 SOUR Witness " + std::to_string(i) + " " + std::string(200, 'x') + "\n3 PAGE " +
                  std::to_string(i) + "\n";
    const std::string log = Import(person + families);
    const RecordNo ann = Person(u"Ann Lee");
    EXPECT_EQ(Rec_GetParentsCount(*file, ann), 99);
    EXPECT_EQ(Rec_GetMarriageCount(*file, ann), 99);
    // Witnesses are numbered from zero, so if n citations found room, they are 0 to n-1 and
    // Witness n is the first that had to go to the notes. Asking the file for n keeps the test
    // free of the limit itself.
    const std::string first_beyond = std::to_string(Cite_Count(*file, IndRef(ann), IND_DATE_0));
    EXPECT_NE(ToUtf8(Note_Get(*file, IndRef(ann)))
                  .find("Source: " + first_beyond + ", Witness " + first_beyond + " xxx"),
              std::string::npos);
    for (const char* line : {": FAMC: ", ": FAMS: "}) EXPECT_NE(log.find(line), log.npos) << line;

    StartAnew();
    // The notes hold a million characters: 999990 and the line break make 999992, which leaves
    // eight for "Much mor".
    const std::string page(999990, 'a');
    Import("0 @I1@ INDI\n1 NOTE " + page + "\n1 NOTE Much more than that\n1 NOTE And more\n");
    EXPECT_EQ(ToUtf8(Note_Get(*file, IndRef(1))), page + "\r\nMuch mor");
    // One for the note that was cut and one for the last, which found no room at all.
    EXPECT_EQ(warnings, 2);
}

TEST_F(GedImportTest, LettersThatTheSetLacksStandInTheLog) {
    // In ANSEL an accent comes before its letter: E2 with e is é, and E8 with u is ü. The literal
    // is split because the e after \xE2 would otherwise be read as another hex digit. The byte 81
    // stands for no letter there.
    const std::string names =
        "Ren\xE2"
        "e M\xE8uller \x81/Lee/\n";
    const std::string log = ImportAll("0 HEAD\n1 CHAR ANSEL\n0 @I1@ INDI\n1 NAME " + names + "0 TRLR\n");
    EXPECT_EQ(Text(1, IND_NAME), "René Müller Lee");
    EXPECT_EQ(warnings, 1);
    EXPECT_NE(log.find("Line 4: NAME"), log.npos) << log;
}

TEST_F(GedImportTest, Names) {
    struct Case {
        const char *written, *stored;
    };
    std::string lines;
    // A stored name marks its surname with backslashes where the words alone wouldn't show it: not
    // for "John Smith", but for a surname that comes first or has two words, and for none at all.
    // A backslash in the input becomes a slash so that it isn't taken for a mark. SURN is looked
    // for as a whole word, so "smith" isn't found in Goldsmith and is added.
    const Case cases[] = {{"John /Smith/", "John Smith"},
                          {"/Smith/ John", "\\Smith\\ John"},
                          {"John", "John \\\\"},
                          {"John /de la Cruz/ Jr.", "John de la Cruz Jr."},
                          {"John /de la Cruz/ Esq.", "John de la Cruz Esq."},
                          {"Li /Xiao Long/", "Li \\Xiao Long\\"},
                          {"Mary Ann /(Smith)/", "Mary Ann \\(Smith)\\"},
                          {"Mary Ann /[--?--]/", "Mary Ann [--?--]"},
                          {"A/B /C/", "A/B C"},
                          {"A\\B /C/", "A/B C"},
                          {"John //", "John \\\\"},
                          {"John\n2 SURN Smith", "John Smith"},
                          {"John Smith\n2 SURN Smith", "John Smith"},
                          {"John // Jr.\n2 SURN Smith", "John Smith Jr."},
                          {"/Smith/\n2 SURN Smith\n2 GIVN John", "John Smith"},
                          {"Smith, John\n2 SURN Smith", "Smith, John"},
                          {"John Goldsmith\n2 SURN smith", "John Goldsmith smith"},
                          {"Maria Magdalena Katharina Elisabet /Schwarzenberg/",  // 48 letters
                           "Maria Magdalena Katharina Elisabet Schwarzenberg"}};
    // The records are written in the order of the list, so case i becomes person i + 1.
    for (std::size_t i = 0; i < std::size(cases); ++i)
        lines += "0 @I" + std::to_string(10 + i) + "@ INDI\n1 NAME " + cases[i].written + "\n";
    // Its marks push a word out.
    lines += "0 @I98@ INDI\n1 NAME Anna Maria /" + std::string(20, 'x') + " " + std::string(16, 'y') + "/\n";
    // A surname of 60 letters has no space to break at, so it has to be cut within the word to the
    // greatest length.
    lines += "0 @I99@ INDI\n1 NAME /" + std::string(60, 'x') + "/\n";
    Import(lines);
    for (std::size_t i = 0; i < std::size(cases); ++i)
        EXPECT_EQ(Text(static_cast<RecordNo>(i + 1), IND_NAME), cases[i].stored) << cases[i].written;
    const auto marked = static_cast<RecordNo>(std::size(cases) + 1);
    // Anna Maria with this surname is 11 + 37 = 48 letters, which fits as the last case shows. The
    // surname has two words, though, and its two marks make 50, so Maria gives way and the next
    // line finds the full name in the notes.
    EXPECT_TRUE(Text(marked, IND_NAME).starts_with("Anna \\x"));
    EXPECT_TRUE(Note_Get(*file, IndRef(marked)).starts_with(u"Name: Anna Maria xx"));
    EXPECT_EQ(Text(marked + 1, IND_NAME).size(), NameMaxLength);
}

// As the dialog stores them, for files and for an archive's records apart.
TEST_F(GedImportTest, TheUsersChoicesChangeWhatIsRead) {
    // Too long for a place, with different letters at its start and end, so the first and last two
    // letters of what is stored tell which end was cut.
    const std::string place = "Aa,Bb" + std::string(300, 'x') + "Yy,Zz";
    const auto read = [&](const GedImportOptions& chosen) {
        StartAnew();
        Ged_StoreImportOptions(*file, GedOrigin::File, chosen);
        // Storing the choices for files must leave those for an archive alone, which drop
        // underscores unless told otherwise.
        EXPECT_TRUE(Ged_LoadImportOptions(*file, GedOrigin::Archive).drop_underscores);
        ImportAll("0 HEAD\n0 @I1@ INDI\n1 NAME Ann_May /Lee/\n1 BIRT\n2 PLAC Oslo,,Norway\n1 DEAT\n2 PLAC " +
                      place + "\n0 TRLR\n",
                  Ged_LoadImportOptions(*file, GedOrigin::File));
        const std::string died = Text(1, IND_LINE_1);
        return Text(1, IND_NAME) + "|" + Text(1, IND_LINE_0) + "|" + died.substr(0, 2) +
               died.substr(died.size() - 2);
    };
    // By default a long place loses its start, since the end names the larger region; the cut
    // falls among the x, hence xxZz. With keep_place_start it is Aaxx.
    EXPECT_EQ(read({}), "Ann_May Lee|Oslo,,Norway|xxZz");
    EXPECT_EQ(read({.drop_underscores = true}), "Ann May Lee|Oslo,,Norway|xxZz");
    EXPECT_EQ(read({.space_places = true}), "Ann_May Lee|Oslo, , Norway|xxZz");
    EXPECT_EQ(read({.keep_place_start = true}), "Ann_May Lee|Oslo,,Norway|Aaxx");
}

TEST_F(GedImportTest, ChildrenAndMarriagesComeByTheirDates) {
    // File order and date order differ at both levels: the marriage of 1900 comes before that of
    // 1870, and in F1 the child born 1890 before the one born 1880.
    const std::string lines =
        "0 HEAD\n0 @I1@ INDI\n1 FAMS @F1@\n1 FAMS @F2@\n0 @I2@ INDI\n1 BIRT\n2 DATE 1890\n"
        "0 @I3@ INDI\n1 BIRT\n2 DATE 1880\n0 @F1@ FAM\n1 HUSB @I1@\n1 CHIL @I2@\n"
        "1 CHIL @I3@\n1 MARR\n2 DATE 1900\n0 @F2@ FAM\n1 HUSB @I1@\n1 CHIL @I3@\n1 MARR\n"
        "2 DATE 1870\n0 TRLR\n";
    for (const bool sort : {true, false}) {
        StartAnew();
        ImportAll(lines, {.sort = sort});
        std::string found;
        for (const RecordNo marriage : Rec_GetMarriages(*file, 1)) {
            found += ToUtf8(Rec_GetFieldText(*file, MrgRef(marriage), MRG_DATE_0)) + ":";
            for (const RecordNo child : Rec_GetChildren(*file, marriage))
                found += Text(child, IND_DATE_0) + " ";
        }
        EXPECT_EQ(found, sort ? "1870:1880 1900:1880 1890 " : "1900:1890 1880 1870:1880 ");
    }
}

TEST_F(GedImportTest, ALineForAnUnknownSurname) {
    GedImportOptions options;
    // Once its underscores are dropped, the surname "_____" is empty. That has to read as no
    // surname, without a note about a lost name.
    options.drop_underscores = true;
    ImportAll("0 HEAD\n0 @I1@ INDI\n1 NAME Ann_Mary /_____/\n0 TRLR\n", options);
    EXPECT_EQ(Name_Format(Ind_GetName(*file, 1), NameExchange), u"Ann Mary //");
    EXPECT_EQ(Note_Get(*file, IndRef(1)), u"") << "nothing was lost";
}

// Every tag in every place, twice, each time with a word of its own.
TEST_F(GedImportTest, EveryLineIsKeptOrInTheLog) {
    // Each place is a record, or a record with lines down to the one that the tried tag goes
    // below.
    const char* places[] = {"INDI",
                            "INDI\n1 NAME A /B/",
                            "INDI\n1 BIRT",
                            "INDI\n1 DEAT",
                            "INDI\n1 OCCU",
                            "INDI\n1 EVEN",
                            "INDI\n1 ADDR A\n2 CONT B\n2 CONT C",
                            "INDI\n1 SOUR @S@",
                            "INDI\n1 SOUR text",
                            "INDI\n1 SOUR @S@\n2 DATA",
                            "INDI\n1 FAMC @F@",
                            "INDI\n1 ASSO @I@",
                            "INDI\n1 BIRT\n2 DATE 1850",
                            "INDI\n1 BIRT\n2 ADDR",
                            "INDI\n1 DEAT\n2 CAUS",
                            "INDI\n1 REFN 1",
                            "FAM\n1 HUSB @I@\n1 MARR",
                            "FAM",
                            "FAM\n1 CHIL @I@",
                            "FAM\n1 DIV",
                            "SOUR",
                            "SOUR\n1 REPO",
                            "SOUR\n1 REPO\n2 CALN",
                            "REPO",
                            "NOTE",
                            "SUBM"};
    for (const std::string place : places) {
        // One level deeper than the last line of the place: that line's first digit plus one, or 1
        // if the place is a record line alone.
        const int level = place.find('\n') == place.npos ? 1 : place[place.rfind('\n') + 1] - '0' + 1;
        std::string lines = "0 @I@ INDI\n0 @F@ FAM\n0 @S@ SOUR\n";
        int words = 0;
        for (GedTag tag = 1; tag < GedTagEnd; ++tag) {
            if (Ged_TagText(tag).empty()) continue;
            // Some records only, since a family file has 99 places for a person's families.
            std::string own = place;
            if (const std::size_t at = own.find("@I@"); at != own.npos) {
                own.replace(at, 3, "@P" + std::to_string(tag) + "@");
                lines += "0 @P" + std::to_string(tag) + "@ INDI\n";
            }
            lines += "0 @X" + std::to_string(tag) + "@ " + own + "\n";
            // The w at both ends keeps words apart: without the second, w1 would also be found in
            // w12. The same line is given twice because a second value often has no field left.
            for (int twice = 0; twice < 2; ++twice)
                lines += std::to_string(level) + " " + std::string(Ged_TagText(tag)) + " w" +
                         std::to_string(++words) + "w\n";
        }
        StartAnew();
        const std::string log = Import(lines);
        const std::string kept = Export() + log;
        for (int word = 1; word <= words; ++word) {
            const std::string text = "w" + std::to_string(word) + "w";
            // The word may be in what is exported again or in the log. Failing both, the tag must
            // be listed in the last part of the log, or the line must be named by its number as a
            // repetition.
            if (kept.find(text) != kept.npos) continue;
            const std::size_t at = lines.find(text), start = lines.rfind('\n', at) + 1;
            // A line is a level digit, a space, the tag, a space and the word, so the tag starts
            // two characters in and is at - start - 3 long.
            const std::string tag = lines.substr(start + 2, at - start - 3);
            if (log.find(tag, log.rfind("Of no use to people")) != log.npos) continue;
            // The line breaks before the word, counted from 3, as Import puts two lines in front.
            const std::string number =
                std::to_string(3 + std::count(lines.begin(), lines.begin() + static_cast<long>(at), '\n'));
            EXPECT_NE(log.find("also in line " + number + ")"), log.npos) << place << "\n"
                                                                          << lines.substr(start, at - start);
        }
    }
}

TEST_F(GedImportTest, TextsThatAreTooLongAreKeptOrInTheLog) {
    // END at the tail shows whether the whole text came through, not just its beginning.
    const std::string lengthy = std::string(4000, 'x') + "END";
    for (const std::string lines :
         {"1 NAME ", "1 TITL ", "1 PHON ", "1 ADDR ", "1 BIRT\n2 PLAC ", "1 EVEN\n2 TYPE ", "1 SOUR ",
          "1 SOUR a\n2 PAGE ", "1 SOUR a\n2 TEXT ", "1 _MDCL ", "1 DEAT\n2 CAUS ", "0 @S@ SOUR ",
          "0 @S@ SOUR\n1 REPO\n2 CALN ", "0 @S@ SOUR\n1 NOTE "}) {
        StartAnew();
        const std::string log = Import("0 @I1@ INDI\n" + lines + lengthy + "\n");
        // Either the log complains, or the text is exported with END right before a line break. A
        // text that is cut without a warning fails.
        EXPECT_TRUE(warnings || Export().find("END\r\n") != std::string::npos) << lines;
    }
    StartAnew();
    Import("0 @I1@ INDI\n1 BURI " + lengthy + "\n2 PLAC Lund\n");
    // The value of BURI is too long to stand beside the place in one field, so the field keeps the
    // place alone.
    EXPECT_EQ(Text(1, Field_IndFactByLabel(*file, u"Burial", FactText)), "Lund");
    // Version 7 knows no way to break a line.
    Import("0 @I1@ INDI\n1 NOTE " + std::string(50000, 'x') + "\n");
    EXPECT_EQ(Note_Get(*file, IndRef(Current())).size(), 50000u);
}

TEST_F(GedImportTest, ALongTextIsKeptOnce) {
    // The same long text is cited at the record and at the birth of Ann, while Bo cites the same
    // source, whose own note is long as well.
    const std::string lengthy(4000, 'x'), cites = "1 SOUR @S@\n2 DATA\n3 TEXT " + lengthy + "END\n";
    const std::string log =
        Import("0 @I1@ INDI\n1 NAME Ann /Lee/\n" + cites + "1 BIRT\n2 SOUR @S@\n3 DATA\n4 TEXT " + lengthy +
               "END\n0 @I2@ INDI\n1 NAME Bo /Lee/\n1 SOUR @S@\n0 @S@ SOUR\n1 TITL Census\n1 NOTE " + lengthy +
               "All\n");
    const std::string note = ToUtf8(Note_Get(*file, IndRef(1)));
    EXPECT_EQ(note, "Source: " + lengthy + "END\r\nSource Census: " + lengthy + "All");
    // Bo's notes stay empty since the source's text already stands in Ann's, and the log has to
    // say where to find it.
    EXPECT_EQ(Note_Get(*file, IndRef(2)), u"");
    EXPECT_NE(log.find("in the notes of Ann Lee"), log.npos) << log;
}

TEST_F(GedImportTest, TheLogNamesEveryLineOfMany) {
    std::string lines = "0 @I1@ INDI\n";
    // As many as stand beside the first, one more than that, and a line that can't be broken.
    for (const auto& [tag, count] : {std::pair("X", 50), {"Y", 21}, {"Z", 22}})
        for (int i = 0; i < count; ++i) lines += "1 " + std::string(tag) + " y\n";
    const std::string log = Import(lines + "1 LONG " + std::string(100, '7') + " 1843 1844 1845 1846\n");
    // The 94 lines make four warnings, one for each different line: X, Y, Z and LONG.
    EXPECT_EQ(warnings, 4);
    ExpectAsKept("gedcom_log_of_many", log);
}

TEST_F(GedImportTest, ALineBreakInANoteDoesNotEndTheRecord) {
    // Lines without a level continue the text above them, whether that is the NOTE or its CONT.
    // NAME comes after them to show that the record is still open. The two warnings are for "two"
    // and "four".
    Import("0 @I1@ INDI\n1 NOTE one\ntwo\n2 CONT three\nfour\n1 NAME Ann /Lee/\n");
    EXPECT_EQ(Note_Get(*file, IndRef(Person(u"Ann Lee"))), u"one\r\ntwo\r\nthree\r\nfour");
    EXPECT_EQ(warnings, 2);
}

TEST_F(GedImportTest, SourcesOfARecordMayComeFirst) {
    // A SOUR directly below a record has no fact of its own, so it is cited at the name or at the
    // marriage date. Those come later in the text, and the citation has to wait for them or
    // survive their arrival.
    Import(
        "0 @I1@ INDI\n1 SOUR Aunt\n1 NAME Ann /Lee/\n0 @F1@ FAM\n1 SOUR Uncle\n1 WIFE @I1@\n1 MARR\n2 DATE "
        "1850\n");
    const RecordNo ann = Person(u"Ann Lee"), marriage = Rec_GetMarriage(*file, ann, 1);
    EXPECT_EQ(Cite_Count(*file, IndRef(ann), IND_NAME), 1);
    EXPECT_EQ(Rec_GetFieldText(*file, MrgRef(marriage), MRG_DATE_0), u"1850");
    EXPECT_EQ(Cite_Count(*file, MrgRef(marriage), MRG_DATE_0), 1);
}

TEST_F(GedImportTest, HowAMarriageEnded) {
    constexpr int separated = 6;
    struct Case {
        const char* lines;
        int status;
        // Both parts are joined with a bar, so "1890|" is a date without text and "|" alone means
        // that neither is there.
        const char* first;  // date and text
        int count;
    };
    // DIV alone sets the status and adds no fact, N or no in either case means that there was no
    // divorce, and another value such as Reno is kept as text. With _SEPR and DIV both are kept as
    // facts, and the divorce comes first even if it has no date. _FA1 counts as an ending only if
    // _MSTAT tells which.
    for (const Case& c : {Case{"1 DIV\n", StatusDivorced, "|", 0},
                          {"1 DIV N\n", StatusNone, "|", 0},
                          {"1 DIV no\n2 DATE 1890\n", StatusNone, "|", 0},
                          {"1 DIV Reno\n", StatusDivorced, "|Reno", 1},
                          {"1 ANUL Y\n2 PLAC Germany\n", StatusAnnulled, "|Germany", 1},
                          {"1 _SEPR\n2 DATE 1880\n1 DIV\n2 DATE 1890\n", StatusDivorced, "1890|", 2},
                          {"1 _SEPR\n2 DATE 1880\n1 DIV Y\n", StatusDivorced, "Unknown|", 2},
                          {"1 DIV Y\n1 ANUL Y\n", StatusDivorced, "Unknown|", 2},
                          {"1 _FA1\n2 DATE 1880\n", StatusNone, "|", 0},  // its "Marriage Ending"
                          {"1 _FA1\n2 DATE 1880\n1 _MSTAT Separated\n", separated, "1880|", 1}}) {
        Import(std::string("0 @A@ INDI\n0 @B@ INDI\n0 @F@ FAM\n1 HUSB @A@\n1 WIFE @B@\n") + c.lines);
        const RecordRef marriage = MrgRef(Rec_GetMarriage(*file, Current(), 1));
        EXPECT_EQ(Mrg_GetStatus(*file, marriage.number), c.status) << c.lines;
        EXPECT_EQ(ToUtf8(Rec_GetFieldText(*file, marriage, MRG_DATE_1) + u"|" +
                         Rec_GetFieldText(*file, marriage, MRG_LINE_1)),
                  c.first)
            << c.lines;
        EXPECT_EQ(Fact_Count(*file, marriage, MRG_DATE_1), c.count) << c.lines;
    }
}

TEST_F(GedImportTest, AnAdoptionThatNamesNoFamily) {
    // Both helpers look at the current person when they are called, since the three imports go
    // into one file and the child's number changes.
    const auto adoptions = [&] {
        return Fact_Count(*file, IndRef(Current()), Field_IndFactByLabel(*file, u"Adoption", FactDate));
    };
    const auto tie = [&] { return Rec_GetParentLink(*file, Current(), 1).father.parentage; };
    const std::string parents = "0 @B@ INDI\n0 @F@ FAM\n1 HUSB @B@\n1 CHIL @A@\n";
    // ADOP names no family, but the child has just one, so the tie to that family becomes adopted.
    Import("0 @A@ INDI\n1 ADOP Y\n" + parents);
    EXPECT_EQ(tie(), ParentageAdopted);
    // Here PEDI says birth, which outweighs the guess, so the tie stays natural and the adoption
    // is kept as a fact, as it is below for a child without parents.
    Import("0 @A@ INDI\n1 ADOP Y\n1 FAMC @F@\n2 PEDI birth\n" + parents);
    EXPECT_EQ(tie(), ParentageNatural);
    EXPECT_EQ(adoptions(), 1);
    Import("0 @A@ INDI\n1 ADOP Y\n");
    EXPECT_EQ(adoptions(), 1);
}

TEST_F(GedImportTest, MoreKindsOfEventsThanAFileCanName) {
    keeps = false;
    std::string lines;
    // These are 1100 different kinds, from Kind1000 to Kind2099, more than the file has labels
    // for.
    for (int i = 1000; i < 2100; ++i)
        lines += "0 @I" + std::to_string(i) + "@ INDI\n1 EVEN\n2 TYPE Kind" + std::to_string(i) + "\n";
    Import(lines + "0 @I9@ INDI\n1 EVEN\n2 TYPE Name\n2 DATE 1850\n1 _AWRD Medal\n");
    const std::string text = Export();
    // The first kind still got a label, while the last had to put its name into the text of a
    // general event. The same happens to a kind called Name, and an _AWRD that comes after the
    // labels have run out must keep its own tag.
    for (const char* part : {"2 TYPE Kind1000", "1 EVEN Type: Kind2099",
                             "1 EVEN Type: Name\r\n2 TYPE Event\r\n2 DATE 1850", "1 _AWRD Medal"})
        EXPECT_NE(text.find(part), text.npos) << part;
}

TEST_F(GedImportTest, NotGedcomChangesNothing) {
    // Nothing at all, another file format, a HEAD at the wrong level, and a record without a HEAD
    // before it.
    for (const char* bytes : {"", "\x89PNG\r\n\x1a\n\0\0", "1 HEAD\n", "0 INDI\n"}) {
        const GedContent content = Ged_OpenContent(bytes);
        GedImporter import(*file, content);
        // Scan has to refuse, so that Run isn't reached and the file stays as it was.
        EXPECT_EQ(ErrorOf([&] { import.Scan(); }), 128) << bytes;
    }
    const GedContent nobody = Ged_OpenContent("0 HEAD\n0 @F1@ FAM\n0 TRLR\n");
    GedImporter import(*file, nobody);
    // This one is proper GEDCOM but has no people in it, and has an error number of its own.
    EXPECT_EQ(ErrorOf([&] { import.Scan(); }), 132);
}

// Whatever else the lines below it say, a name stays as the file gives it.
TEST_F(GedImportTest, NamesStayAsWritten) {
    const struct {
        std::string lines, surname, exported, aka, title, note;
    } cases[] = {
        {"1 NAME Matthias, Jr. /Ball/\n", "Ball", "Matthias, Jr. /Ball/"},
        {"1 NAME Charles, Duke of Kent //\n", "", "Charles, Duke of Kent //"},
        {"1 NAME /王/ 夫人\n", "王", "/王/ 夫人"},
        {"1 NAME Ross, Tom\n", "Ross", "Tom /Ross/"},
        {"1 NAME Tom /Ross/\n2 NICK Big, Bad\n", "Ross", "Tom /Ross/", "Big, Bad //"},
        {"1 NAME William /Ross/\n2 NICK Will\n", "Ross", "William /Ross/", "Will //"},
        {"1 NAME Will /Ross/\n2 NICK Will\n", "Ross", "Will /Ross/"},
        {"1 NAME Tom /Ross/\n2 NICK Red\n1 NAME Tom /Rose/\n2 TYPE aka\n", "Ross", "Tom /Ross/", "Tom /Rose/",
         "", "Nickname: Red"},
        {"1 NAME Tom /Ross/\n2 _AKA Tim /Rose/\n2 NICK Red\n", "Ross", "Tom /Ross/", "Tim /Rose/", "",
         "Nickname: Red"},
        {"1 NAME Tom /Ross/\n1 _AKA Tim /Rose/\n", "Ross", "Tom /Ross/", "Tim /Rose/"},
        {"1 NAME Drew /Ross/\n2 NPFX Dr\n", "Ross", "Drew /Ross/", "", "Dr"},
        {"1 NAME Isaac /Ross/\n2 NSFX I\n", "Ross", "Isaac /Ross/ I"},
        {"1 NAME Lewis Anderson Maximilian /Garner von Berg/ Sr\n2 NSFX Esquire\n", "Garner von Berg",
         "Lewis Anderson Maximilian /Garner von Berg/ Sr", "", "", "Esquire"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.lines);
        StartAnew();
        Import("0 @I1@ INDI\n" + c.lines);
        const NameValue name = Ind_GetName(*file, 1), aka = Ind_GetName(*file, 1, IND_AKA);
        EXPECT_EQ(ToUtf8(Name_GetPart(name, NameSurname)), c.surname);
        EXPECT_EQ(ToUtf8(Name_Format(name, NameExchange)), c.exported);
        EXPECT_EQ(aka.text.empty() ? "" : ToUtf8(Name_Format(aka, NameExchange)), c.aka);
        EXPECT_EQ(Text(1, IND_TITLE), c.title);
        const std::string note = ToUtf8(Note_Get(*file, IndRef(1)));
        // The long name is 44 characters without marks, and " Esquire" would make 52, so that
        // suffix is expected at the end of the notes.
        EXPECT_TRUE(c.note.empty() ? note.empty() : note.ends_with(c.note)) << note;
    }
}

TEST_F(GedImportTest, WhatOnlyRepeatsStaysOutOfPlacesAndNotes) {
    std::string lines;
    // The address of the birth repeats parts of its PLAC and must add nothing, while the death has
    // no PLAC, so its address has to supply the place.
    for (const std::string n : {"1", "2", "3"})
        lines += "0 @I" + n + "@ INDI\n1 BIRT\n2 TYPE Birth of Lee, No. " + n +
                 "\n2 PLAC Great Falls, MT, USA\n3 MAP\n4 LATI N4" + n +
                 "\n2 ADDR\n3 CITY Great Falls\n3 STAE MT\n3 CTRY USA\n1 DEAT\n2 ADDR\n3 CITY Lund\n";
    const std::string log =
        Import(lines + "0 @F1@ FAM\n1 HUSB @I1@\n1 MARR\n2 TYPE Marriage of convenience\n");
    EXPECT_EQ(warnings, 2) << log;
    EXPECT_EQ(Text(3, IND_LINE_0), "Great Falls, MT, USA");
    EXPECT_EQ(Text(3, IND_LINE_1), "Lund");
    EXPECT_EQ(Note_Get(*file, IndRef(3)), u"");
    // Type lines that begin with the name of the event are treated differently: this one reaches
    // the notes, while those of the births leave person 3 without any.
    EXPECT_EQ(Note_Get(*file, MrgRef(Rec_GetMarriage(*file, 1, 1))),
              u"Marriage: Type Marriage of convenience");
    // None of the people has a NAME in the text, and the export must not make up an empty one.
    EXPECT_EQ(Export().find("1 NAME"), std::string::npos);
}

TEST_F(GedImportTest, TiesThatTheChildTells) {
    // PEDI speaks for both parents, _FREL for the father and _MREL for the mother. The more exact
    // tag wins even if PEDI comes after it, as in the third case. An unknown word such as
    // Sponsored leaves no tie on its own side and doesn't touch the other.
    const struct {
        std::string lines;
        int to_father, to_mother;
    } cases[] = {{"2 PEDI stepchild\n", ParentageStep, ParentageStep},
                 {"2 _FREL Stepchild\n2 _MREL birth\n", ParentageStep, ParentageNatural},
                 {"2 _MREL Adopted\n2 PEDI foster\n", ParentageFoster, ParentageAdopted},
                 {"2 _FREL Sponsored\n", ParentageNone, ParentageNatural}};
    for (const auto& c : cases) {
        StartAnew();
        Import("0 @I1@ INDI\n1 FAMC @F1@\n" + c.lines +
               "0 @I2@ INDI\n0 @I3@ INDI\n0 @F1@ FAM\n1 HUSB @I2@\n1 WIFE @I3@\n1 CHIL @I1@\n");
        const ParentLink link = Rec_GetParentLink(*file, 1, 1);
        EXPECT_EQ(link.father.parentage, c.to_father) << c.lines;
        EXPECT_EQ(link.mother.parentage, c.to_mother) << c.lines;
    }
}

TEST_F(GedImportTest, AssociatesCanBeLeftOut) {
    // A default GedFactMap takes the place of the one in the options, and with it ASSO leaves no
    // line in the notes, unlike the godmother in an import with the usual options.
    ImportAll("0 HEAD\n0 @I1@ INDI\n1 ASSO @I2@\n2 RELA Godfather\n0 @I2@ INDI\n0 TRLR\n",
              {.facts = GedFactMap()});
    EXPECT_EQ(Note_Get(*file, IndRef(1)), u"");
}

}  // namespace
