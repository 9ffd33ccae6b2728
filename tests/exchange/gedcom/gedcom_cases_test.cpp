// Small files in the manner of many programs, and what becomes of them: the file that another program gets,
// what a report prints of their sources, and what the log says.
#include "exchange/gedcom/gedcom_test.h"
#include "model/facts/fact_refs.h"
#include "model/fields/field_lists.h"
#include "model/sources/footnote.h"

namespace {

struct GedCases : GedcomTest {
    // Without the header and the sender.
    std::string ExportRecords() {
        std::string text = Export(GedExportOptions());
        text.erase(0, text.find("0 @I"));
        text.erase(text.rfind("0 TRLR"));
        std::erase(text, '\r');
        return text;
    }
    static std::string Findings(std::string log) {
        std::erase(log, '\r');
        constexpr std::string_view heading = "What needs a look\n";
        log.erase(0, log.find(heading) + heading.size());
        return log.starts_with("Nothing.") ? log.substr(log.find('\n') + 1) : log;
    }
    std::string Endnotes() const {
        std::string all;
        const auto add = [&](RecordRef record, FIELDCODE code, int occurrence) {
            for (const Citation& citation : Cite_Read(*file, record, code, occurrence))
                all += ToUtf8(SrcFmt_BuildCitation(*file, citation, FootnotePlain)) + "\n";
        };
        for (RecordNo n = 1; n < Ind_GetTableSize(*file); ++n)
            for (const FactTally& fact : Field_ListFacts(*file, IndRef(n)))
                for (int i = 0; i < fact.count; ++i) add(IndRef(n), fact.code, i);
        return all;
    }
};

struct Case {
    const char* what;
    std::string in, out, endnotes = {}, log = {};
};

// clang-format off
const Case cases[] = {
    {"Born to a couple, adopted by the second husband", R"(0 @I1@ INDI
1 NAME Tom /Lee/
1 FAMC @F1@
2 PEDI birth
1 FAMC @F2@
2 PEDI adopted
0 @I2@ INDI
1 SEX M
0 @I3@ INDI
1 SEX F
0 @I4@ INDI
1 SEX F
0 @F1@ FAM
1 HUSB @I2@
1 WIFE @I3@
1 CHIL @I1@
0 @F2@ FAM
1 HUSB @I2@
1 WIFE @I4@
1 CHIL @I1@
)",
     R"(0 @I01@ INDI
1 NAME Tom /Lee/
1 FAMC @F1@
2 PEDI birth
1 FAMC @F2@
0 @I02@ INDI
1 SEX M
1 FAMS @F1@
1 FAMS @F2@
0 @I03@ INDI
1 SEX F
1 FAMS @F1@
0 @I04@ INDI
1 SEX F
1 FAMS @F2@
0 @F1@ FAM
1 HUSB @I02@
1 WIFE @I03@
1 CHIL @I01@
0 @F2@ FAM
1 HUSB @I02@
1 WIFE @I04@
1 CHIL @I01@
2 _FREL Natural
2 _MREL Adopted
)"},
    {"His mother is a wife in one family and a husband in another, and a third man can't be his father, too",
     R"(0 @I1@ INDI
1 NAME Tom /Lee/
1 FAMC @F1@
2 PEDI birth
1 FAMC @F2@
2 PEDI birth
1 FAMC @F3@
2 PEDI birth
0 @I2@ INDI
1 NAME Al /Lee/
0 @I3@ INDI
1 NAME Bea /Ray/
0 @I4@ INDI
1 NAME Cy /Dow/
0 @F1@ FAM
1 HUSB @I3@
1 CHIL @I1@
0 @F2@ FAM
1 HUSB @I2@
1 WIFE @I3@
1 CHIL @I1@
0 @F3@ FAM
1 HUSB @I4@
1 CHIL @I1@
)",
     R"(0 @I01@ INDI
1 NAME Tom /Lee/
1 FAMC @F1@
2 PEDI birth
1 FAMC @F2@
2 PEDI birth
1 FAMC @F3@
0 @I02@ INDI
1 NAME Al /Lee/
1 FAMS @F2@
0 @I03@ INDI
1 NAME Bea /Ray/
1 FAMS @F1@
1 FAMS @F2@
0 @I04@ INDI
1 NAME Cy /Dow/
1 FAMS @F3@
0 @F1@ FAM
1 HUSB @I03@
1 CHIL @I01@
0 @F2@ FAM
1 HUSB @I02@
1 WIFE @I03@
1 CHIL @I01@
0 @F3@ FAM
1 HUSB @I04@
1 CHIL @I01@
2 _FREL Unknown
2 _MREL Natural
)",
     {}, R"(Line 10: FAMC: Somebody has one father and one mother by birth. The file names
         others already, so the tie to this one stays open: Cy Dow
)"},
    {"A surname that comes again in the suffix", R"(0 @I1@ INDI
1 NAME John /Welles/
2 NSFX Viscount Welles
)",
     R"(0 @I01@ INDI
1 NAME John /Welles/ Viscount Welles
)"},
    {"Notes of events", R"(0 @I1@ INDI
1 NAME John /Welles/
1 OCCU Constable
2 NOTE Constable of Dover Castle
2 DATE 1397
1 BIRT
2 PLAC Lund
3 NOTE Since 1658 in Sweden
2 NOTE Twins
1 RESI
2 NOTE @N1@
1 BAPM
2 DATE 1370
2 NOTE @N1@
0 @N1@ NOTE Shared
1 CONT by two
)",
     R"(0 @I01@ INDI
1 NAME John /Welles/
1 BIRT
2 PLAC Lund
1 OCCU Constable
2 DATE 1397
1 RESI
1 BAPM
2 DATE 1370
1 NOTE @NI01@
0 @NI01@ NOTE
1 CONC Occupation 1397: Constable of Dover Castle
1 CONT Birth: Since 1658 in Sweden
1 CONT Birth: Twins
1 CONT Residence: Shared
1 CONT by two
)"},
    {"What others remark on a citation", R"(0 @I1@ INDI
1 NAME John /Welles/
2 SOUR @S1@
3 PAGE 7
3 DATA
4 TEXT John, a smith
3 NOTE Seen by cousin Joe
1 BIRT
2 DATE 1850
2 SOUR @S1@
3 PAGE 12
3 EVEN BIRT
4 ROLE CHIL
3 QUAY 3
3 DATA
4 DATE 5 MAY 1999
4 TEXT Born on a Tuesday
0 @S1@ SOUR
1 TITL Parish register
1 AUTH Curate
1 DATA
2 EVEN BIRT, DEAT
3 DATE FROM 1800 TO 1900
2 AGNC Parish
1 NOTE Hard to read
1 NOTE A second note
1 REPO @R1@
2 CALN 7/b
3 MEDI Manuscript
0 @R1@ REPO
1 NAME City archive
1 ADDR 1 Main St
2 CONT Springfield
2 ADR1 1 Main St
2 CITY Springfield
1 WWW archive.example
1 NOTE Closed on Fridays
)",
     R"(0 @I01@ INDI
1 NAME John /Welles/
2 SOUR @S1@
3 PAGE 7
3 DATA
4 TEXT
5 CONC John, a smith Seen by cousin Joe
1 BIRT
2 DATE 1850
2 SOUR @S1@
3 PAGE 12
3 DATA
4 TEXT
5 CONC [Event: Birth, Role: Child] [recorded May 5, 1999] Born on a Tuesday
3 QUAY 3
0 @S1@ SOUR
1 TITL Parish register
1 AUTH Curate
1 NOTE @NS11@
1 REPO @R1@
2 CALN 7/b
3 MEDI Manuscript
0 @NS11@ NOTE
1 CONC Hard to read
1 CONT A second note
1 CONT Event: Birth, Death
1 CONT Date: From 1800 to 1900
1 CONT Agency: Parish
1 CONT Repository: Closed on Fridays
0 @R1@ REPO
1 NAME City archive, 1 Main St, Springfield, archive.example
)",
     R"(Curate, "Parish register," 7.
Curate, "Parish register," 12.
)"},
    {"Notes of web programs", R"(0 @I1@ INDI
1 NAME John /Welles/
1 NOTE <p>Born in a <b>barn</b>,<br />his mother said.</p><p>See <a href="http://x.y/z">here</a> &amp; there</p>
1 NOTE If a < b and <unknown> > c <b>
)",
     R"(0 @I01@ INDI
1 NAME John /Welles/
1 NOTE @NI01@
0 @NI01@ NOTE
1 CONC Born in a barn,
1 CONT his mother said.
1 CONT See here (http://x.y/z) & there
1 CONT If a < b and <unknown> > c <b>
)"},
    {"Titles", R"(0 @I1@ INDI
1 NAME John /Welles/
1 TITL Baron
2 DATE 1397
2 PLAC London
2 SOUR Rolls
1 TITL Viscount
2 DATE 1400
0 @I2@ INDI
1 NAME Tom /Lee/
1 TITL Dr.
)",
     R"(0 @I01@ INDI
1 NAME John /Welles/
1 TITL Baron
2 DATE 1397
2 PLAC London
2 SOUR Rolls
1 TITL Viscount
2 DATE 1400
0 @I02@ INDI
1 NAME Tom /Lee/
1 TITL Dr.
)",
     R"(Rolls
)"},
    {"A double year", R"(0 @I1@ INDI
1 BIRT
2 DATE 28 Jan 1456-1457
1 DEAT
2 DATE 1490-1491
)",
     R"(0 @I01@ INDI
1 BIRT
2 DATE 28 JAN 1456/57
1 DEAT
2 DATE BET 1490 AND 1491
)"},
    {"What only concerns the other program", R"(0 @I1@ INDI
1 NAME John /Welles/
1 _UID 1234
1 RIN 7
1 BIRT
2 DATE 1850
2 SOUR Bible
3 _TMPLT
4 FIELD
5 NAME Page
0 _EVENT_DEFN Burial
1 TYPE y
0 _EVDEF DEAT
1 TITL Death
)",
     R"(0 @I01@ INDI
1 NAME John /Welles/
1 BIRT
2 DATE 1850
2 SOUR Bible
)",
     R"(Bible
)", R"(Of no use to people, so left out: 5 definitions, identifiers and time stamps of
the program that wrote the file (RIN, _EVDEF, _EVENT_DEFN, _TMPLT, _UID).
)"},
    {"What there was, and where", R"(0 @I1@ INDI
1 NAME John /Welles/
1 OCCU Teacher
2 DATE 1880
2 PLAC Lincoln School
1 OCCU Farmer; later a merchant
2 DATE 1890
1 EVEN
2 TYPE Military
2 PLAC Air Force
1 EVEN
2 TYPE Sailed
2 PLAC Nether Wallop
1 BIRT
2 PLAC Nether Wallop
1 EVEN Sergeant
2 TYPE Served
2 PLAC Ohio
1 EVEN
2 TYPE Moved
2 PLAC Springfield, Illinois
1 EVEN Yes
2 TYPE Twin
1 DEAT Aged 70
2 CONT at home
1 BURI Ashes
2 PLAC Lund
1 BAPL
2 DATE 1900
2 TEMP SLAKE
2 STAT COMPLETED
1 GRAD
2 TYPE High School
2 ADDR Lincoln School
2 PLAC Reno, Nevada
1 EDUC
2 PLAC Reno, Nevada
)",
     R"(0 @I01@ INDI
1 NAME John /Welles/
1 BIRT
2 PLAC Nether Wallop
1 DEAT Y
1 BURI
2 PLAC Lund
1 BAPL
2 DATE 1900
2 PLAC SLAKE
1 OCCU Teacher
2 DATE 1880
2 PLAC Lincoln School
1 OCCU Farmer; later a merchant
2 DATE 1890
1 EDUC
2 PLAC Reno, Nevada
1 EVEN
2 TYPE Military
2 PLAC Air Force
1 EVEN
2 TYPE Sailed
2 PLAC Nether Wallop
1 EVEN Sergeant
2 TYPE Served
2 PLAC Ohio
1 EVEN
2 TYPE Moved
2 PLAC Springfield, Illinois
1 EVEN Yes
2 TYPE Twin
1 GRAD
2 PLAC Reno, Nevada
1 NOTE @NI01@
0 @NI01@ NOTE
1 CONC Death: Aged 70
1 CONT at home
1 CONT Burial: Ashes
1 CONT LDS Baptism 1900: Status: COMPLETED
1 CONT Graduation: Type High School
1 CONT Graduation: Address Lincoln School
)"},
    {"A family with a source, but no wedding: they count as married", R"(0 @I1@ INDI
1 NAME John /Welles/
0 @I2@ INDI
1 NAME Ann /Lee/
0 @F1@ FAM
1 HUSB @I1@
1 WIFE @I2@
1 SOUR Letter
1 ENGA
2 DATE 1880
)",
     R"(0 @I01@ INDI
1 NAME John /Welles/
1 FAMS @F1@
0 @I02@ INDI
1 NAME Ann /Lee/
1 FAMS @F1@
0 @F1@ FAM
1 HUSB @I01@
1 WIFE @I02@
1 SOUR Letter
1 ENGA
2 DATE 1880
)"},
    {"A source without its record, and one with nothing but words", R"(0 @I1@ INDI
1 NAME John /Welles/
1 BIRT
2 DATE 1850
2 SOUR Aunt Ann
3 QUAY 1
2 SOUR @S1@
3 DATA
4 TEXT <i>Born</i> at home
0 @S1@ SOUR
1 ABBR Bible
1 REPO
2 NOTE In the attic
)",
     R"(0 @I01@ INDI
1 NAME John /Welles/
1 BIRT
2 DATE 1850
2 SOUR Aunt Ann
3 QUAY 1
2 SOUR @S1@
3 DATA
4 TEXT
5 CONC Born at home
0 @S1@ SOUR
1 TITL Bible
1 REPO @R1@
0 @R1@ REPO
1 NAME In the attic
)",
     R"(Aunt Ann
Bible.
)"},
    {"Sources without a word of their own", R"(0 @I1@ INDI
1 NAME John /Welles/
1 BIRT
2 DATE 1850
2 SOUR
3 PAGE 12
3 TEXT Born at home
2 SOUR
)",
     R"(0 @I01@ INDI
1 NAME John /Welles/
1 BIRT
2 DATE 1850
2 SOUR
3 CONC Born at home
3 PAGE 12
)",
     R"(12.
)"},
    {"A tie without a word, and one to the mother alone", R"(0 @I1@ INDI
1 NAME Tom /Lee/
0 @I2@ INDI
1 SEX M
0 @I3@ INDI
1 SEX F
0 @F1@ FAM
1 HUSB @I2@
1 WIFE @I3@
1 CHIL @I1@
2 _FREL
2 _MREL Adopted
)",
     R"(0 @I01@ INDI
1 NAME Tom /Lee/
1 FAMC @F1@
0 @I02@ INDI
1 SEX M
1 FAMS @F1@
0 @I03@ INDI
1 SEX F
1 FAMS @F1@
0 @F1@ FAM
1 HUSB @I02@
1 WIFE @I03@
1 CHIL @I01@
2 _FREL Natural
2 _MREL Adopted
)"},
    {"Friends whom the file doesn't know, a height in words, and more lines than an address has", R"(0 @I1@ INDI
1 NAME Tom /Lee/
1 ASSO @I9@
1 ASSO Uncle Ben
1 EVEN rather tall cm
2 TYPE Height
1 ADDR 1 Main St
2 CONT Flat 2
2 CONT Salem
2 CONT Oregon
2 CONT 97301
2 CONT USA
2 CONT North
2 CONT Earth
)",
     R"(0 @I01@ INDI
1 NAME Tom /Lee/
1 EVEN rather tall cm
2 TYPE Height
1 RESI
2 ADDR 1 Main St
3 CONT Flat 2
3 CONT Salem
3 CONT Oregon
3 CONT 97301
3 CONT USA
3 ADR1 1 Main St
3 ADR2 Flat 2
3 CITY Salem
3 STAE Oregon
3 POST 97301
3 CTRY USA
1 NOTE @NI01@
0 @NI01@ NOTE
1 CONC Address: North
1 CONT Address: Earth
)",
     {},
     R"(Line 6: ASSO: The record that this line refers to is missing: @I9@
Line 7: ASSO: This reference names no record: Uncle Ben
)"},
    {"A type that only repeats the event, and one that says more", R"(0 @I1@ INDI
1 NAME Tom /Lee/
1 BIRT
2 TYPE birth
2 DATE 1850
1 DEAT
2 TYPE accident
2 DATE 1900
)",
     R"(0 @I01@ INDI
1 NAME Tom /Lee/
1 BIRT
2 DATE 1850
1 DEAT
2 DATE 1900
1 NOTE @NI01@
0 @NI01@ NOTE
1 CONC Death 1900: Type accident
)",
     {},
     R"(Line 7: TYPE: A type that only repeats the event's name isn't kept, such as this
        one: birth
)"},
    {"A woman as husband and a man as wife", R"(0 @I1@ INDI
1 NAME Ann /Lee/
1 SEX F
0 @I2@ INDI
1 NAME Tom /Lee/
1 SEX M
0 @F1@ FAM
1 HUSB @I1@
1 WIFE @I2@
)",
     R"(0 @I01@ INDI
1 NAME Ann /Lee/
1 SEX F
1 FAMS @F1@
0 @I02@ INDI
1 NAME Tom /Lee/
1 SEX M
1 FAMS @F1@
0 @F1@ FAM
1 HUSB @I02@
1 WIFE @I01@
)"},
    {"How tall somebody was, once and for all or at a time", R"(0 @I1@ INDI
1 NAME John /Welles/
1 EVEN 180 cm
2 TYPE Height
2 NOTE Measured by the army
0 @I2@ INDI
1 NAME Ann /Welles/
1 EVEN 150 cm
2 TYPE Height
2 DATE 1900
)",
     R"(0 @I01@ INDI
1 NAME John /Welles/
1 EVEN 180 cm
2 TYPE Height
1 NOTE @NI01@
0 @NI01@ NOTE
1 CONC Height: Measured by the army
0 @I02@ INDI
1 NAME Ann /Welles/
1 EVEN 150 cm
2 TYPE Height
2 DATE 1900
)"},
    {"Events that only another program knows", R"(0 @I1@ INDI
1 NAME John /Welles/
2 DISPLAY WELLES John
2 DISPLAY Old Jack
1 _FUN Grace Church
2 CONT and the hall
2 DATE 5 MAR 1850
2 PLAC Boston
2 NOTE Many came
2 SOUR @S1@
3 PAGE 7
1 _CIRC
2 DATE 1840
2 _MOHEL Aaron
1 _MEDC Asthma
1 _DEG Bachelor
2 DATE 1870
1 _HASH 77aa
1 _NEW
2 DATE 3 MAR 2010
0 @S1@ SOUR
1 TITL Register
0 @F1@ FAM
1 HUSB @I1@
1 _TOUR
2 PLAC Rome
)",
     R"(0 @I01@ INDI
1 NAME John /Welles/
2 SOUR @S1@
3 PAGE 7
1 EVEN Bachelor
2 TYPE Degree
2 DATE 1870
1 FAMS @F1@
1 NOTE @NI01@
0 @NI01@ NOTE
1 CONC John Welles: DISPLAY Old Jack
1 CONT _FUN March 5, 1850: Grace Church
1 CONT and the hall, Boston
1 CONT _FUN March 5, 1850: Many came
1 CONT _CIRC 1840
1 CONT _CIRC 1840: Aaron
1 CONT _MEDC: Asthma
0 @F1@ FAM
1 HUSB @I01@
1 NOTE @NF1@
0 @NF1@ NOTE
1 CONC _TOUR: Rome
0 @S1@ SOUR
1 TITL Register
)",
     R"(Register, 7.
)", R"(Of no use to people, so left out: 3 definitions, identifiers and time stamps of
the program that wrote the file (DISPLAY, _HASH, _NEW).
)"},
    {"Sources below a date and a place", R"(0 @I1@ INDI
1 NAME John /Welles/
1 BIRT
2 DATE 1850
3 SOUR @S1@
4 PAGE 77
2 PLAC Lund
3 SOUR @S1@
4 PAGE 78
1 BURI
2 DATE in the autumn
3 SOUR Grave
0 @S1@ SOUR
1 TITL Register
)",
     R"(0 @I01@ INDI
1 NAME John /Welles/
1 BIRT
2 DATE 1850
2 PLAC Lund
2 SOUR @S1@
3 PAGE 77
2 SOUR @S1@
3 PAGE 78
1 BURI
2 SOUR Grave
1 NOTE @NI01@
0 @NI01@ NOTE
1 CONC Burial: Date in the autumn
0 @S1@ SOUR
1 TITL Register
)",
     R"(Register, 77.
Register, 78.
Grave
)", R"(Line 14: DATE: This date is not understood; it went into the notes: in the
         autumn
)"},
    {"Dates of other calendars and of temples", R"(0 @I1@ INDI
1 NAME John /Welles/
1 BIRT
2 DATE @#DJULIAN@ 25 OCT 1917
1 BAPL
2 DATE 22 AUG 1877 SG
1 ENDL
2 DATE 5 SEP 1877 SGEOR
2 TEMP SGEOR
1 DEAT
2 DATE @#DFRENCH R@ 18 BRUM 8
)",
     R"(0 @I01@ INDI
1 NAME John /Welles/
1 BIRT
2 DATE 7 NOV 1917
1 DEAT
2 DATE 9 NOV 1799
1 BAPL
2 DATE 22 AUG 1877
2 PLAC SG
1 ENDL
2 DATE 5 SEP 1877
2 PLAC SGEOR
1 NOTE @NI01@
0 @NI01@ NOTE
1 CONC Birth: Date @@#DJULIAN@@ 25 OCT 1917
1 CONT Death: Date @@#DFRENCH R@@ 18 BRUM 8
)",
     {}, R"(Line 7: DATE: This date could not be kept as it is written; all of it went into
        the notes: @#DJULIAN@ 25 OCT 1917
Line 14: DATE: This date could not be kept as it is written; all of it went into
         the notes: @#DFRENCH R@ 18 BRUM 8
)"},
    {"A death that is known by a phrase alone, and one that is none", R"(0 @I1@ INDI
1 NAME John /Welles/
1 DEAT
2 DATE
3 PHRASE Just after Christmas
0 @I2@ INDI
1 NAME Ann /Lee/
1 DEAT
2 DATE
3 PHRASE Still living
)",
     R"(0 @I01@ INDI
1 NAME John /Welles/
1 DEAT Y
1 NOTE @NI01@
0 @NI01@ NOTE
1 CONC Death: Just after Christmas
0 @I02@ INDI
1 NAME Ann /Lee/
1 NOTE @NI02@
0 @NI02@ NOTE
1 CONC Death: Still living
)"},
    {"Other names below a name", R"(0 @I1@ INDI
1 NAME Jiro /Mori/
2 ALIA Jim
2 FONE じろう /もり/
3 TYPE kana
2 ROMN Jirō /Mōri/
3 SOUR Passport
2 SOUR Register
)",
     R"(0 @I01@ INDI
1 NAME Jiro /Mori/
2 SOUR Register
1 NAME Jim //
2 TYPE aka
1 NAME Jirō /Mōri/
2 SOUR Passport
1 NAME じろう /もり/
1 NOTE @NI01@
0 @NI01@ NOTE
1 CONC じろう もり: Type kana
)",
     R"(Register
Passport
)"},
    {"Titles in records of their own", R"(0 @I1@ INDI
1 NAME John /Welles/
1 TITL @R1@
2 DATE 1880
1 BIRT
2 DATE 1850
2 SOUR @S1@
0 @S1@ SOUR
1 TITL @R2@
0 @R1@ TITL Baron
0 @R2@ TITL Parish register
1 CONT of Lund
)",
     R"(0 @I01@ INDI
1 NAME John /Welles/
1 BIRT
2 DATE 1850
2 SOUR @S1@
1 TITL Baron
2 DATE 1880
0 @S1@ SOUR
1 TITL Parish register
1 NOTE @NS11@
0 @NS11@ NOTE
1 CONC Title: Parish register
1 CONT of Lund
)",
     R"(Parish register.
)"},
    {"What nothing is known of, two surnames and an empty level of a place", R"(0 @I1@ INDI
1 NAME María /García/ /López/
1 EMIG
1 GRAD
2 DATE UNKNOWN
2 PLAC London,,England
)",
     R"(0 @I01@ INDI
1 NAME María /García López/
1 EMIG
1 GRAD
2 DATE (UNKNOWN)
2 PLAC London,,England
)"},
    {"Reckoned dates, a Nordic day, a place without words, and more than a name has room for", R"(0 @I1@ INDI
1 NAME Jean /Petit/
2 SURN Petit, Lepetit
2 DATE 1870
1 BIRT
2 DATE <1845>
2 TIME 4 am
2 PLAC , , ,
1 CHR
2 DATE ABC Est. 1845-1850
1 GRAD
2 DATE 3/5-1865
1 INIL
2 DATE 5 MAR 1900
2 TEMP SLAKE
1 _TODO
2 DESC Look for his grave
1 _MDCL Measles
2 DATE 1850
1 CENS
2 DATE 1851
3 NOTE Or a year later
2 _RANK Lodger
1 MARR
2 DATE 1870
1 FAMC @F2@
2 PEDI OTHER
3 PHRASE Raised by his aunt
0 @F1@ FAM
1 HUSB @I1@
1 WIFE @VOID@
2 PHRASE a sailor's daughter
0 @F2@ FAM
1 CHIL @I1@
)",
     R"(0 @I01@ INDI
1 NAME Jean /Petit/
1 BIRT
2 DATE ABT 1845
1 CHR
2 DATE BET 1845 AND 1850
1 GRAD
2 DATE 3 MAY 1865
1 CENS
2 DATE 1851
1 _MDCL Measles
1 FAMS @F1@
1 NOTE @NI01@
0 @NI01@ NOTE
1 CONC Jean Petit: Date 1870
1 CONT Jean Petit: Surname Petit, Lepetit
1 CONT Birth: Date <1845>
1 CONT Birth Abt 1845: Time 4 am
1 CONT Christening: Date ABC Est. 1845-1850
1 CONT INIL March 5, 1900: SLAKE
1 CONT _TODO: DESC Look for his grave
1 CONT Medical: Date 1850
1 CONT Census 1851: Or a year later
1 CONT Census 1851: _RANK Lodger
1 CONT MARR 1870
1 CONT Pedigree OTHER, PHRASE Raised by his aunt
0 @F1@ FAM
1 HUSB @I01@
1 NOTE @NF1@
0 @NF1@ NOTE
1 CONC Wife: a sailor's daughter
)",
     {}, R"(Line 9: DATE: This date could not be kept as it is written; all of it went into
        the notes: <1845>
Line 13: DATE: This date could not be kept as it is written; all of it went into
         the notes: ABC Est. 1845-1850
)"},
    {"An address", R"(0 @I1@ INDI
1 NAME John /Welles/
1 ADDR 1 Main St
2 CONT Springfield, IL 62701
2 CITY Springfield
2 STAE IL
2 POST 62701
1 PHON 555
)",
     R"(0 @I01@ INDI
1 NAME John /Welles/
1 RESI
2 ADDR 1 Main St
3 CONT Springfield
3 CONT IL
3 CONT 62701
3 ADR1 1 Main St
3 CITY Springfield
3 STAE IL
3 POST 62701
2 PHON 555
)"},
    {"Words below what is known, a wedding that was none, and a mark that is understood", R"(0 @I1@ INDI
1 NAME Karl Otto /Berg/
2 _RUFNAME Otto
1 PHYS 5 ft 2
1 CHR
2 DATE 3 MAR 1820
2 _GODP Anna Berg, Kurt Stein
2 _PRIM Y
1 RESN confidential
1 FAMS @F1@
0 @F1@ FAM
1 HUSB @I1@
1 NCHI 4
1 MARR
2 DATE NOT MARRIED
)",
     R"(0 @I01@ INDI
1 NAME Karl Otto /Berg/
1 BIRT
2 DATE (PRIVATE)
1 CHR
2 DATE 3 MAR 1820
1 FAMS @F1@
1 NOTE @NI01@
0 @NI01@ NOTE
1 CONC Karl Otto Berg: _RUFNAME Otto
1 CONT PHYS: 5 ft 2
1 CONT Christening March 3, 1820: _GODP Anna Berg, Kurt Stein
0 @F1@ FAM
1 HUSB @I01@
1 _MKIND Unknown
1 NOTE @NF1@
0 @NF1@ NOTE
1 CONC Number of Children 4
1 CONT Marriage: Date NOT MARRIED
)",
     {},
     R"(Line 11: _PRIM: This is not known and was left out: Y
Line 18: DATE: This date is not understood; it went into the notes: NOT MARRIED
)"},
    {"Names with their parts below them: the surname first, a title, no name but other ones",
     R"(0 @I1@ INDI
1 NAME /Nagy/ János
2 GIVN János
2 SURN Nagy
0 @I2@ INDI
1 NAME Nagy János
2 SURN Nagy
0 @I3@ INDI
1 NAME Dr. Anna /Nagy/
2 NPFX Dr.
1 NAME Anni /Berg/
2 TYPE birth
0 @I4@ INDI
1 NAME Ann /Garner/
2 TYPE aka
1 NAME Annie /Garner/
2 TYPE aka
)",
     R"(0 @I01@ INDI
1 NAME /Nagy/ János
0 @I02@ INDI
1 NAME /Nagy/ János
0 @I03@ INDI
1 NAME Anna /Nagy/
1 TITL Dr.
1 NAME Anni /Berg/
1 NOTE @NI03@
0 @NI03@ NOTE
1 CONC Anni Berg: Type birth
0 @I04@ INDI
1 NAME Ann /Garner/
1 NAME Annie /Garner/
2 TYPE aka
)"},
    {"Couples who didn't marry, one who did, and one of whom no more is told", R"(0 @I1@ INDI
0 @I2@ INDI
0 @F1@ FAM
1 HUSB @I1@
1 WIFE @I2@
1 NO MARR
0 @F2@ FAM
1 HUSB @I1@
1 WIFE @I2@
1 _STAT Not Married
0 @F3@ FAM
1 HUSB @I1@
1 WIFE @I2@
1 EVEN
2 TYPE Unmarried
0 @F4@ FAM
1 HUSB @I1@
1 WIFE @I2@
1 EVEN
2 TYPE Unmarried
1 MARR
2 DATE 1850
0 @F5@ FAM
1 HUSB @I1@
1 WIFE @I2@
1 MARR Y
0 @F6@ FAM
1 HUSB @I1@
1 WIFE @I2@
0 @F7@ FAM
1 HUSB @I1@
1 WIFE @I2@
1 MARR
2 TYPE partners
2 DATE 1860
2 PLAC Delft
2 NOTE At the town hall
0 @F8@ FAM
1 HUSB @I1@
1 WIFE @I2@
1 MARR
2 TYPE partners
2 DATE 1870
1 MARR
2 DATE 1880
0 @F9@ FAM
1 HUSB @I1@
1 WIFE @I2@
1 MARR
2 TYPE none
)",
     R"(0 @I01@ INDI
1 FAMS @F1@
1 FAMS @F2@
1 FAMS @F3@
1 FAMS @F4@
1 FAMS @F5@
1 FAMS @F6@
1 FAMS @F7@
1 FAMS @F8@
1 FAMS @F9@
0 @I02@ INDI
1 FAMS @F1@
1 FAMS @F2@
1 FAMS @F3@
1 FAMS @F4@
1 FAMS @F5@
1 FAMS @F6@
1 FAMS @F7@
1 FAMS @F8@
1 FAMS @F9@
0 @F1@ FAM
1 HUSB @I01@
1 WIFE @I02@
1 _MKIND Unknown
0 @F2@ FAM
1 HUSB @I01@
1 WIFE @I02@
1 _MKIND Unknown
1 NOTE @NF2@
0 @NF2@ NOTE
1 CONC _STAT: Not Married
0 @F3@ FAM
1 HUSB @I01@
1 WIFE @I02@
1 EVEN
2 TYPE Unmarried
1 _MKIND Unknown
0 @F4@ FAM
1 HUSB @I01@
1 WIFE @I02@
1 MARR
2 DATE 1850
1 EVEN
2 TYPE Unmarried
0 @F5@ FAM
1 HUSB @I01@
1 WIFE @I02@
1 MARR Y
0 @F6@ FAM
1 HUSB @I01@
1 WIFE @I02@
0 @F7@ FAM
1 HUSB @I01@
1 WIFE @I02@
1 EVEN
2 TYPE Partners
2 DATE 1860
2 PLAC Delft
1 _MKIND Partners
1 NOTE @NF7@
0 @NF7@ NOTE
1 CONC Partners 1860: At the town hall
0 @F8@ FAM
1 HUSB @I01@
1 WIFE @I02@
1 MARR
2 DATE 1880
1 EVEN
2 TYPE Partners
2 DATE 1870
0 @F9@ FAM
1 HUSB @I01@
1 WIFE @I02@
1 _MKIND Unknown
1 NOTE @NF9@
0 @NF9@ NOTE
1 CONC Marriage: Type none
)",
     {},
     R"(Line 9: NO: A family file can't say that something did not happen, so this was
        left out: MARR
)"},
    {"One person as husband and wife", R"(0 @I1@ INDI
0 @F1@ FAM
1 HUSB @I1@
1 WIFE @I1@
1 MARR Y
)",
     R"(0 @I01@ INDI
1 FAMS @F1@
0 @F1@ FAM
1 HUSB @I01@
1 MARR Y
)",
     {},
     R"(Line 7: WIFE: Husband and wife of this family are one person, who was linked
        once: @I1@
)"},
    {"Our own files, as programs hand them on that don't know all of it", R"(0 @I1@ INDI
1 NAME Al /Hart/
1 NAME Bert /Hart/
2 TYPE aka
1 NAME Bobby /Stone/
2 TYPE aka
1 FAMS @F1@
1 FAMS @F2@
1 NOTE @N1@
1 NOTE Tall
0 @I2@ INDI
1 FAMC @F1@
2 PEDI adopted
2 NOTE Father left out of trees: 3
1 FAMC @F2@
1 NOTE Mother left out of trees
1 NOTE Father left out of trees: 2
0 @I3@ INDI
1 FAMS @F1@
0 @I4@ INDI
1 FAMS @F2@
0 @F1@ FAM
1 HUSB @I1@
1 WIFE @I3@
1 CHIL @I2@
1 EVEN Partners
2 TYPE _MKIND
1 EVEN Separated
2 TYPE _MSTAT
0 @F2@ FAM
1 HUSB @I1@
1 WIFE @I4@
1 CHIL @I2@
1 DIV
2 TYPE Y
0 @N1@ NOTE Preferred marriage: 2
0 @S1@ SOUR
1 TITL Diary
1 NOTE In ink
1 NOTE Quality: good
)",
     R"(0 @I01@ INDI
1 NAME Al /Hart/
1 NAME Bert /Hart/
2 TYPE aka
1 NAME Bobby /Stone/
1 FAMS @F1@
1 FAMS @F2@
2 NOTE Preferred marriage: 2
1 NOTE @NI01@
0 @NI01@ NOTE
1 CONC Tall
0 @I02@ INDI
1 FAMC @F1@
2 NOTE Father left out of trees
2 NOTE Mother left out of trees
1 FAMC @F2@
2 PEDI birth
2 NOTE Father left out of trees: 2
0 @I03@ INDI
1 FAMS @F1@
0 @I04@ INDI
1 FAMS @F2@
0 @F1@ FAM
1 HUSB @I01@
1 WIFE @I03@
1 CHIL @I02@
2 _FREL Natural
2 _MREL Adopted
1 _MKIND Partners
1 _MSTAT Separated
0 @F2@ FAM
1 HUSB @I01@
1 WIFE @I04@
1 CHIL @I02@
1 DIV Y
0 @S1@ SOUR
1 TITL Diary
1 NOTE @NS11@
1 NOTE @NS12@
0 @NS11@ NOTE
1 CONC In ink
0 @NS12@ NOTE
1 CONC Quality: good
)",
     {},
     R"(Line 38: TYPE: A type that only repeats the event's name isn't kept, such as
         this one: Y
)"},
    {"Places and words, whatever they look like", R"(0 @I1@ INDI
1 BIRT
2 PLAC Nether Wallop
1 OCCU
2 PLAC Leipzig
1 OCCU Farmer; Boston
1 EVEN
2 TYPE Moved
2 PLAC Metz
1 EVEN
2 TYPE Military
2 PLAC Air Force
1 FACT Anna Holm, Charlotte
2 TYPE Godparents
1 FACT Nether Wallop
2 TYPE Ship
)",
     R"(0 @I01@ INDI
1 BIRT
2 PLAC Nether Wallop
1 OCCU
2 PLAC Leipzig
1 OCCU Farmer; Boston
1 EVEN
2 TYPE Moved
2 PLAC Metz
1 EVEN
2 TYPE Military
2 PLAC Air Force
1 EVEN Anna Holm, Charlotte
2 TYPE Godparents
1 EVEN Nether Wallop
2 TYPE Ship
)"},
    {"German months, the beginning of a time, a long number and the parents at a christening", R"(0 @I1@ INDI
1 BIRT
2 DATE 5. Mai 1850
1 CHR
2 DATE 3 Okt 1850
2 FAMC @F1@
1 OCCU Baker
2 DATE FROM 1871
1 REFN ABCDEFGH-123456
0 @I2@ INDI
1 NAME Al /Lee/
0 @F1@ FAM
1 HUSB @I2@
1 CHIL @I1@
)",
     R"(0 @I01@ INDI
1 BIRT
2 DATE 5 MAY 1850
1 CHR
2 DATE 3 OCT 1850
1 OCCU Baker
2 DATE AFT 1871
1 REFN ABCDEFGH-123456
1 FAMC @F1@
1 NOTE @NI01@
0 @NI01@ NOTE
1 CONC Occupation: Date FROM 1871
1 CONT Christening: Parents Al Lee
0 @I02@ INDI
1 NAME Al /Lee/
1 FAMS @F1@
0 @F1@ FAM
1 HUSB @I02@
1 CHIL @I01@
)",
     {},
     R"(Line 11: DATE: A family file has no such word for dates, so the nearest was
         taken, as in this one: FROM 1871
)"},
    {"Names without blanks, couples that are none, and what a source's date says besides", R"(0 @I1@ INDI
1 NAME 김철수
2 SURN 김
2 GIVN 철수
1 BIRT
2 SOUR Letter
3 DATA
4 DATE INT 1850 (on a stone)
0 @I2@ INDI
1 NAME Robert/Kennedy/Sr.
2 GIVN Robert
2 SURN Kennedy
0 @F1@ FAM
1 HUSB @I1@
1 _BANS
2 DATE 1849
2 SOUR Banns
1 MARR
2 DATE 1850
2 _SHAR @I2@
3 ROLE Witness
2 _WITN @I2@
0 @F2@ FAM
1 HUSB @I2@
1 EVEN
2 TYPE REL_PARTNERS
0 @F3@ FAM
1 HUSB @I2@
1 WIFE @I1@
1 _MSTAT Friends
)",
     R"(0 @I01@ INDI
1 NAME /김/ 철수
1 BIRT
2 SOUR Letter
3 TEXT
4 CONC [recorded INT 1850 (on a stone)]
1 FAMS @F1@
1 FAMS @F3@
0 @I02@ INDI
1 NAME Robert /Kennedy/ Sr.
1 FAMS @F2@
1 FAMS @F3@
0 @F1@ FAM
1 HUSB @I01@
1 MARR
2 DATE 1850
2 SOUR Banns
1 NOTE @NF1@
0 @NF1@ NOTE
1 CONC _BANS 1849
1 CONT Witness: Robert Kennedy Sr.
1 CONT _WITN: Robert Kennedy Sr.
0 @F2@ FAM
1 HUSB @I02@
1 EVEN
2 TYPE REL_PARTNERS
1 _MKIND Partners
0 @F3@ FAM
1 HUSB @I02@
1 WIFE @I01@
1 _MKIND Friends
)",
     "Letter\n"},
    {"Notes that name their sources", R"(0 @I1@ INDI
1 NAME Ann /Lee/
1 NOTE Tall
2 SOUR @S1@
3 PAGE 5
1 NOTE @N1@
0 @N1@ NOTE Kind
1 SOUR @S1@
2 PAGE 5
1 SOUR @S1@
2 PAGE 6
0 @N2@ NOTE In ink
1 SOUR @S1@
2 PAGE 7
0 @S1@ SOUR
1 TITL Diary
1 NOTE @N2@
)",
     R"(0 @I01@ INDI
1 NAME Ann /Lee/
2 SOUR @S1@
3 PAGE 5
2 SOUR @S1@
3 PAGE 6
1 NOTE @NI01@
0 @NI01@ NOTE
1 CONC Tall
1 CONT Kind
0 @S1@ SOUR
1 TITL Diary
1 NOTE @NS11@
0 @NS11@ NOTE
1 CONC In ink
)",
     "Diary, 5.\nDiary, 6.\n",
     R"(Line 15: SOUR: There is no place for this, so it was left out: Diary, 7
)"},
};
// clang-format on

TEST_F(GedCases, ComeInAndGoOut) {
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        StartAnew();
        const std::string log = ImportAll("0 HEAD\n1 SOUR OTHER\n1 CHAR UTF-8\n" + c.in + "0 TRLR\n");
        EXPECT_EQ(ExportRecords(), c.out);
        EXPECT_EQ(Endnotes(), c.endnotes);
        EXPECT_EQ(Findings(log), c.log);

        const std::string own = Export(GedExportOptions());
        StartAnew();
        ImportAll(own);
        EXPECT_EQ(ExportRecords(), c.out) << "the second time";
    }
}

TEST_F(GedCases, CharacterSetsAreReadByTheirNames) {
    const std::pair<const char*, const char*> files[] = {{"ANSI\n2 VERS 1250", "\xA3\xF3\x64\x9F"},
                                                         {"ANSI\n1 LANG Hungarian", "Gy\xF5r"},
                                                         {"ANSI", "\xC8\xE2\xE0\xED"},
                                                         {"ANSI",
                                                          "M\xFCller\n1 NOTE \x97\x97\x97\x97\x97\n1 "
                                                          "NOTE \xA3\x32\x34\x35, 1\xBA, M\xAA"},
                                                         {"ANSI", "\xDDsmail /Ta\xFE\xE7\xFD/"},
                                                         {"ANSI", "Jo\xE3o /Sigur\xF0sson/"},
                                                         {"ANSI", "\xC5ke /H\xE5rd/\n1 NOTE Tom\xE1\x9A"},
                                                         {"ANSI", "\xE1\xEF\xCE\xE3\xE5\xE3"},
                                                         {"WINDOWS-1250", "\x8C\xBFuk"},
                                                         {"ISO-8859-2", "\xA6\xBFuk"},
                                                         {"windows-1251", "\xC8\xE2\xE0\xED"},
                                                         {"ansel",
                                                          "Ren\xE2"
                                                          "e\n1 NOTE \x93It\x92s\x94 \x96 \x85"}};
    std::string names;
    for (const auto& [set, name] : files) {
        StartAnew();
        ImportAll(std::string("0 HEAD\n1 CHAR ") + set + "\n0 @I1@ INDI\n1 NAME " + name + "\n0 TRLR\n");
        EXPECT_EQ(warnings, 0) << set;
        names += ToUtf8(Name_GetPart(Ind_GetName(*file, 1), NameGiven)) + " ";
    }
    EXPECT_EQ(names, "Łódź Győr Иван Müller İsmail João Åke בן־דוד Śżuk Śżuk Иван René ");

    const std::string log =
        ImportAll("0 HEAD\n1 CHAR ASCII\n0 @I1@ INDI\n1 NAME \xA3\xF3\x64\x9F /Wa\xB3\xEAsa/\n0 TRLR\n");
    EXPECT_NE(log.find("ASCII, read as windows-1250: \"Łódź\""), log.npos) << log;
    EXPECT_TRUE(log.ends_with("\r\nNothing.\r\n")) << log;
}

TEST_F(GedCases, MoreFactsThanARecordHoldsAreLeftOutAndLogged) {
    std::string lines = "0 @I1@ INDI\n1 NAME Ann /Lee/\n";
    for (int i = 0; i < 3900; ++i) lines += "1 RESI\n2 PLAC w" + std::to_string(i) + "w\n";
    const std::string log = Import(lines + "1 OCCU Baker\n");
    EXPECT_EQ(warnings, 3900 - FactMostOccurrences);
    EXPECT_NE(log.find("w3899w"), log.npos);
    EXPECT_EQ(Text(1, Field_IndFactByLabel(*file, u"Occupation", FactText)), "Baker");
}

}  // namespace
