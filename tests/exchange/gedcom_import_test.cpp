/*
 * Imports short pieces of GEDCOM and checks what arrives in the family file and what is left to
 * the log. Most tests go through Import, which puts a header and an end around the lines, scans
 * them, runs the import, keeps the number of warnings in the fixture and returns the log. Person
 * and Text then find people by name and read their fields as the user would see them. Tests that
 * need a header of their own, or that expect the scan to fail, build the importer themselves. Scan
 * comes before Run, and the file keeps its records from one Import to the next within a test.
 */
#include <algorithm>
#include <chrono>

#include "exchange/gedcom/import.h"
#include "model/citations.h"
#include "model/facts.h"
#include "model/family_ops.h"
#include "model/field_text.h"
#include "model/model_startup.h"
#include "model/notes.h"
#include "model/sources.h"
#include "platform/base/texts.h"
#include "storage/family_test.h"
#include "storage/name_index.h"
#include "storage/preferences.h"

namespace {

// Listed first among the bases of the fixture, so that the model is started before the family file
// is set up.
struct WithModel {
    WithModel() { Model_Startup(); }
};

struct GedImportTest : WithModel, FamilyTest {
    // Reads the lines behind a header and returns the log.
    std::string Import(const std::string& lines, const GedImportOptions& options = {}) {
        const GedContent content = Ged_OpenContent("0 HEAD\n1 CHAR UTF-8\n" + lines + "0 TRLR\n");
        GedImporter import(*file, content);
        import.Scan();
        import.Run(options);
        // Set anew by each call, not summed up over the calls of a test.
        warnings = import.Log().Warnings();
        return import.Log().Text();
    }
    // Returns the first person in use whose whole name matches. Record numbers start at 1, so 0
    // can stand for nobody once the failure has been noted.
    RecordNo Person(std::u16string_view name) {
        for (RecordNo n = 1; n < Ind_GetTableSize(*file); ++n)
            if (Ind_IsInUse(*file, n) && Ind_GetName(*file, n).text == name) return n;
        ADD_FAILURE() << "nobody is called " << ToUtf8(name);
        return 0;
    }
    // Occurrences count from 0: the second name of a person is occurrence 1.
    std::string Text(RecordNo n, FIELDCODE code, int occurrence = 0) {
        return ToUtf8(Rec_GetFieldText(*file, IndRef(n), code, occurrence));
    }
    int warnings = 0;
};

TEST_F(GedImportTest, AFamilyWithAllThatBelongsToIt) {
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
)");
    EXPECT_EQ(warnings, 0) << log;
    const RecordNo jan = Person(u"Jan Pavel van der Berg III"), marie = Person(u"Marie Šimková"),
                   anna = Person(u"Anna Berg");
    // Marie's record stands first in the file, yet it is Jan, with the id I1, who becomes the
    // current person.
    EXPECT_EQ(DBPrefsGetCurrentInd(*file), jan);
    EXPECT_EQ(Text(jan, IND_NAME, 1), "Johann Berg");
    EXPECT_EQ(Text(jan, IND_DATE_0), "Abt March 5, 1850");
    EXPECT_EQ(Text(jan, IND_LINE_0), "Łódź, Poland");
    // "DEAT Y" gives no date, only the fact of the death, and that is kept in the date field.
    EXPECT_TRUE(DateIsDead(Ind_GetFactDate(*file, jan, IND_DATE_1)));
    // The fact has one text for both, so the place comes first and the value of the OCCU line
    // follows it.
    EXPECT_EQ(Text(jan, Field_IndFactByLabel(*file, u"Occupation", FactText)), "Vienna, Blacksmith");
    EXPECT_EQ(Fact_Count(*file, IndRef(jan), Field_IndFactByLabel(*file, u"Residence", FactDate)), 3);
    EXPECT_EQ(Text(jan, Field_IndFactByLabel(*file, u"Shipwreck", FactDate)), "January 1, 1900");
    EXPECT_EQ(Text(jan, IND_REF_NUM), "17");
    EXPECT_EQ(Text(jan, IND_STREET_2), "Springfield");
    // CONC continues in the middle of a word ("no" and "te"), CONT begins a new line. The shared
    // note is added behind Jan's own, and Anna gets its text as well.
    EXPECT_EQ(Note_Get(*file, IndRef(jan)), u"A long note that goes on\r\nin a second line\r\nShared by two");
    EXPECT_EQ(Note_Get(*file, IndRef(anna)), u"Shared by two");

    // Jan's name cites the same source with another page. Only the citation of the birth may be
    // found here, which is why exactly one is expected.
    const std::vector<Citation> citations = Cite_Read(*file, IndRef(jan), IND_DATE_0);
    ASSERT_EQ(citations.size(), 1u);
    EXPECT_EQ(citations[0].text, u"Born on a Tuesday");
    const MasterSource source = Cite_ReadSource(*file, citations[0].source);
    EXPECT_EQ(source.title, u"Parish register");
    // The source has one text for its location, so the lines of the repository record are taken
    // over with their tags.
    EXPECT_EQ(source.location, u"NAME City archive");
    EXPECT_EQ(source.call_number, u"7/b");

    const RecordNo marriage = Rec_GetMarriage(*file, jan, 1);
    EXPECT_EQ(Rec_GetWife(*file, marriage), marie);
    EXPECT_EQ(Rec_GetChild(*file, marriage, 1), anna);
    EXPECT_EQ(ToUtf8(Rec_GetFieldText(*file, MrgRef(marriage), MRG_DATE_0)), "June 12, 1875");
    // The divorce sets the status to 2, and its date goes into the second date of the marriage,
    // beside that of the wedding.
    EXPECT_EQ(Mrg_GetStatus(*file, marriage), 2);
    EXPECT_EQ(ToUtf8(Rec_GetFieldText(*file, MrgRef(marriage), MRG_DATE_1)), "1890");
    // One entry for each of the three people: Jan's second name, Johann Berg, adds none.
    EXPECT_EQ(NameNdx_GetCount(*file), 3u);
}

TEST_F(GedImportTest, WhatIsNotUnderstoodStandsInTheLog) {
    struct Case {
        const char* lines;
        const char* said;  // part of the log
    };
    // Each case has to give at least one warning and a log that contains the words given. The OBJE
    // case with a title shows that the lines below an unknown one are gathered into one entry,
    // with CONC already joined: "TITL At" and " home" become "TITL At home".
    for (const Case& c :
         {Case{"0 @I1@ INDI\n1 OBJE picture.jpg\n", "picture.jpg"},
          {"0 @I1@ INDI\n1 BIRT\n2 DATE sometime\n", "sometime"},
          {"0 @I1@ INDI\n1 SEX Q\n", "sex: Q"},
          {"0 @I1@ INDI\n1 BIRT\n4 PLAC X\n", "more than one level"},
          {"0 @I1@ INDI\n1 FAMC @F9@\n", "family F9"},
          {"0 @I1@ INDI\n1 FAMC\n", "names no record"},
          {"0 @I1@ INDI\nno level\n", "no level"},
          {"0 @I1@ INDI\n0 @N1@ NOTE lonely\n", "lonely"},
          {"0 @I1@ INDI\n0 @X1@ XYZZY\n1 NAME kept?\n", "XYZZY"},
          {"0 @I1@ INDI\n1 NAME A\n2 GIVN Bob\n", "Bob"},
          {"0 @I1@ INDI\n1 OBJE\n2 FILE a.jpg\n2 TITL At\n3 CONC  home\n", "FILE a.jpg, TITL At home"},
          {"0 @I1@ INDI\n1 NAME A /B/ C/D /E/\n2 TYPE birth\n1 SEX M\n", "Line 4: NAME"},
          {"0 @I1@ INDI\n1 SEX M\n2 SOUR She said so\n", "She said so"},
          {"0 @I1@ INDI\n1 FAMS @F1@\n0 @F1@ FAM\n", "doesn't count this person"}}) {
        // The records of earlier cases stay in the file, but each import has a log of its own, so
        // a case can't pass by the words of another.
        const std::string log = Import(c.lines);
        EXPECT_GT(warnings, 0) << c.lines;
        EXPECT_NE(log.find(c.said), log.npos) << c.lines << log;
    }
}

TEST_F(GedImportTest, TheLogSaysAThingOnce) {
    const std::string log = Import(
        "0 @I1@ INDI\n1 _UID 17\n1 _X y\n0 @I2@ INDI\n1 _UID 18\n1 _X y\n1 BIRT\n2 PLAC Lund\n3 MAP\n4 LATI "
        "N55.7\n");
    EXPECT_NE(log.find("17 (also in line 7)"), log.npos) << log;
    EXPECT_NE(log.find("y (also in line 8)"), log.npos) << log;
    EXPECT_NE(log.find("LATI N55.7"), log.npos) << log;
    // LATI lies on level 4, but MAP and PLAC lead down to it step by step, so nothing has been
    // skipped.
    EXPECT_EQ(log.find("more than one level"), log.npos) << log;
    // One warning each for _UID, _X and LATI, although _UID and _X occur twice.
    EXPECT_EQ(warnings, 3);
}

// What other programs write beyond the plain facts.
TEST_F(GedImportTest, WhatHasNoFieldIsKeptAllTheSame) {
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
    // A date before Christ doesn't fit the date field. The field keeps only that she is dead, and
    // the words of the date go into the note.
    EXPECT_EQ(Text(Person(u"Ann Lee"), IND_DATE_1), "Dead");
    EXPECT_EQ(Note_Get(*file, IndRef(Person(u"Ann Lee"))), u"Death: Date 44 BC");
    const RecordNo john = DBPrefsGetCurrentInd(*file);
    // The nickname is put in quotes before the surname and the suffix goes behind it, while the
    // prefix becomes the title below.
    EXPECT_EQ(Text(john, IND_NAME), "John \"Jack\" Smith Jr.");
    EXPECT_EQ(Text(john, IND_TITLE), "Dr.");
    // The address below the birth, with its city, is added to the place, separated by commas.
    EXPECT_EQ(Text(john, IND_LINE_0), "Lund, Street 7, Malmö");
    EXPECT_EQ(Text(john, IND_DATE_1), "1900");
    EXPECT_EQ(Text(john, Field_IndFactByLabel(*file, u"Eyes", FactText)), "Blue");
    // The line says that there was a baptism but not when, so the fact exists with an unknown
    // date.
    EXPECT_EQ(Text(john, Field_IndFactByLabel(*file, u"Baptism", FactDate)), "Unknown");
    EXPECT_EQ(Text(john, IND_REF_NUM), "1");
    // There is one field for a reference number. The second REFN becomes a fact instead, and its
    // TYPE goes to the note under the label of that fact.
    EXPECT_EQ(Text(john, Field_IndFactByLabel(*file, u"Reference Number", FactText)), "2");
    // Each line of the note begins with the event it came from, in the order of the file. The tie
    // to another person uses the relation as its label and the name of the person, not the id.
    EXPECT_EQ(ToUtf8(Note_Get(*file, IndRef(john))),
              "Birth: Time 10:00\r\nDeath: Date INT 1900 (or so)\r\nDeath: Age 50y\r\n"
              "Reference Number 2: Type old\r\ngodmother: Ann Lee");
}

TEST_F(GedImportTest, ALineBrokenInsideACharacter) {
    // The last é is the two bytes C3 A9, and the line is broken between them. Bytes have to be
    // joined before they are read as UTF-8, or both halves would be lost.
    Import("0 @I1@ INDI\n1 NAME Zo\xC3\xAB\n1 NOTE \xC3\xA9t\xC3\n2 CONC \xA9\n");
    EXPECT_EQ(warnings, 0);
    EXPECT_EQ(Note_Get(*file, IndRef(DBPrefsGetCurrentInd(*file))), u"été");
}

// The repeated id costs one warning, but no lines: each sex must end up with the name it was
// written under, not with that of the other record.
TEST_F(GedImportTest, TwoRecordsWithOneIdAreTwoPeople) {
    Import("0 @I1@ INDI\n1 NAME Ann /Lee/\n1 SEX F\n0 @I1@ INDI\n1 NAME Bob /Ray/\n1 SEX M\n");
    EXPECT_EQ(warnings, 1);
    EXPECT_EQ(Ind_GetSex(*file, Person(u"Ann Lee")), SexFemale);
    EXPECT_EQ(Ind_GetSex(*file, Person(u"Bob Ray")), SexMale);
}

TEST_F(GedImportTest, OurOwnNamesOfFacts) {
    // The lines follow the header directly, so _SCHEMA on level 1 still belongs to HEAD. It gives
    // the tag _FA2 the label Sailed before a person uses it.
    Import("1 _SCHEMA\n2 INDI\n3 _FA2\n4 _LABL Sailed\n0 @I1@ INDI\n1 NAME Ann /Lee/\n1 _FA2\n2 DATE 1850\n");
    EXPECT_EQ(Text(Person(u"Ann Lee"), Field_IndFactByLabel(*file, u"Sailed", FactDate)), "1850");
}

TEST_F(GedImportTest, TiesToParents) {
    struct Case {
        const char *person, *child;  // lines of the record, and below the child of the second family
        // "1:22 2:11" means that the first family comes first with tie 2 to both parents, and the
        // second follows with tie 1 to both.
        const char* parents;         // families in their order, each with the ties to father and mother
    };
    // The families share their wife D. Without further words the family named first gets 1 for
    // both parents, and in the other only the father falls to 0. Adopted gives 2, foster 3 and
    // step 4. "ADOP HUSB" concerns the father alone, hence 21, and _FREL and _MREL set father and
    // mother apart, hence 41.
    for (const Case& c : {Case{"1 FAMC @F1@\n1 FAMC @F2@\n", "", "1:11 2:01"},
                          {"1 FAMC @F2@\n1 FAMC @F1@\n", "", "2:11 1:01"},
                          {"1 FAMC @F1@\n2 PEDI adopted\n1 FAMC @F2@\n", "", "1:22 2:11"},
                          {"1 FAMC @F1@\n1 FAMC @F2@\n2 PEDI FOSTER\n", "", "1:11 2:33"},
                          {"1 ADOP\n2 FAMC @F1@\n3 ADOP HUSB\n1 FAMC @F2@\n1 FAMC @F1@\n", "", "2:11 1:21"},
                          {"", "2 _FREL Step\n2 _MREL Natural\n", "1:11 2:41"}}) {
        // Only husband B has a name, which is how the families are told apart below. The lines for
        // the child come last, so that they belong to the CHIL line of F2.
        Import(
            "0 @A@ INDI\n" + std::string(c.person) +
            "0 @B@ INDI\n1 NAME One\n0 @C@ INDI\n0 @D@ INDI\n0 @F1@ FAM\n1 HUSB @B@\n1 WIFE @D@\n1 CHIL @A@\n"
            "0 @F2@ FAM\n1 HUSB @C@\n1 WIFE @D@\n1 CHIL @A@\n" +
            c.child);
        std::string parents;
        for (const ParentLink& link : Rec_GetParentLinks(*file, DBPrefsGetCurrentInd(*file))) {
            // The numbers of the marriages grow from case to case, so a family is known by its
            // husband: "One" means F1, no name means F2.
            const bool first = !Ind_GetName(*file, Rec_GetHusband(*file, link.marriage)).text.empty();
            parents += (parents.empty() ? "" : " ") + std::string(first ? "1:" : "2:") +
                       std::to_string(link.father.parentage) + std::to_string(link.mother.parentage);
        }
        EXPECT_EQ(parents, c.parents) << c.person << c.child;
    }
}

TEST_F(GedImportTest, NotesOfVersionSeven) {
    // Import would put the header of an older version before the lines, so this test writes its
    // own, with VERS 7.0 and no character set.
    const GedContent content = Ged_OpenContent(
        "0 HEAD\n1 GEDC\n2 VERS 7.0\n0 @I1@ INDI\n1 NAME Zoë\n1 SNOTE @N1@\n0 @N1@ SNOTE Sailed\n1 CONT to "
        "Łódź\n0 TRLR\n");
    GedImporter import(*file, content);
    import.Scan();
    import.Run({});
    EXPECT_EQ(import.Log().Warnings(), 0) << import.Log().Text();
    // The file holds one person, so she is the first in the index of names.
    EXPECT_EQ(Note_Get(*file, IndRef(NameNdx_GetAt(*file, 0).individual)), u"Sailed\r\nto Łódź");
}

TEST_F(GedImportTest, FamiliesThatCannotBe) {
    // The man is husband and child of the same family and is listed twice as its child, and a
    // second husband is named.
    std::string lines =
        "0 @I1@ INDI\n1 NAME Ouro /Boros/\n1 FAMC @F1@\n0 @F1@ FAM\n1 HUSB @I1@\n1 HUSB @I2@\n1 WIFE @I3@\n1 "
        "CHIL @I1@\n1 CHIL @I1@\n";
    for (int i = 0; i < 100; ++i) lines += "1 CHIL @C" + std::to_string(i) + "@\n";
    Import(lines);
    const RecordNo man = Person(u"Ouro Boros");
    EXPECT_EQ(Rec_GetParentsCount(*file, man), 1);
    // There are 102 CHIL lines, two of them for the man himself, but a family ends with 99
    // children.
    EXPECT_EQ(Rec_GetChildCount(*file, Rec_GetMarriage(*file, man, 1)), 99);
    // I2, I3 and the hundred C ids have no record of their own, which makes 102 people to warn of.
    EXPECT_GT(warnings, 100) << "people who are only mentioned";
}

TEST_F(GedImportTest, Names) {
    struct Case {
        const char *written, *stored;
    };
    std::string lines;
    // Backslashes mark the surname where the plain words wouldn't show it. "John Smith" needs
    // none, nor does "de la Cruz Jr.", but "Esq.", a surname of two words like "Xiao Long" or one
    // in front does. A missing surname is stored as an empty pair, so that "John" isn't taken for
    // one.
    const Case cases[] = {{"John /Smith/", "John Smith"},
                          {"/Smith/ John", "\\Smith\\ John"},
                          {"John", "John \\\\"},
                          {"John /de la Cruz/ Jr.", "John de la Cruz Jr."},
                          {"John /de la Cruz/ Esq.", "John \\de la Cruz\\ Esq."},
                          {"Li /Xiao Long/", "Li \\Xiao Long\\"},
                          {"A/B /C/", "A/B C"},
                          {"John //", "John \\\\"}};
    for (std::size_t i = 0; i < std::size(cases); ++i)
        lines += "0 @I" + std::to_string(i) + "@ INDI\n1 NAME " + cases[i].written + "\n";
    lines += "0 @I99@ INDI\n1 NAME /" + std::string(60, 'x') + "/\n";
    Import(lines);
    // People get their record numbers in the order of the file, so case i is person i + 1 and the
    // overlong name comes after the last case.
    for (std::size_t i = 0; i < std::size(cases); ++i)
        EXPECT_EQ(Text(static_cast<RecordNo>(i + 1), IND_NAME), cases[i].stored) << cases[i].written;
    EXPECT_EQ(Text(static_cast<RecordNo>(std::size(cases) + 1), IND_NAME).size(), NameMaxLength);
}

TEST_F(GedImportTest, NotGedcomChangesNothing) {
    for (const char* bytes : {"", "\x89PNG\r\n\x1a\n\0\0", "1 HEAD\n", "0 INDI\n"}) {
        const GedContent content = Ged_OpenContent(bytes);
        GedImporter import(*file, content);
        // The scan itself refuses such content, before any run. "1 HEAD" and "0 INDI" show that
        // the first line must be HEAD on level 0.
        EXPECT_EQ(ErrorOf([&] { import.Scan(); }), 128) << bytes;
    }
    // A proper header isn't enough: a file with families but no people has an error of its own,
    // 132 instead of 128.
    const GedContent nobody = Ged_OpenContent("0 HEAD\n0 @F1@ FAM\n0 TRLR\n");
    GedImporter import(*file, nobody);
    EXPECT_EQ(ErrorOf([&] { import.Scan(); }), 132);
}

}  // namespace
