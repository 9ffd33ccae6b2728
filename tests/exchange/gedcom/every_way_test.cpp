// Tables of how dates, events and names are written, by the standard and against it, and what becomes of
// each.
#include <regex>

#include "exchange/gedcom/gedcom_test.h"
#include "model/every_field.h"
#include "support/kept_text.h"

namespace {

using EveryWay = GedcomTest;

// A line each: the date, what goes into the note, and the log's words for it; of a birth, and of a death in a
// contribution that is read with nobody at hand.
TEST_F(EveryWay, ToWriteADate) {
    // 1731/32, 1731/2 and 1731-1732 name one double-dated year, as years once began in late March;
    // 1731-1733 is too far apart, and August lies outside the part of the year where two counts
    // differ. 29 FEB 1900 exists in the Julian calendar but not in the Gregorian; 29 FEB 1904
    // exists in both. The French year 11 had a sixth extra day, year 12 had none; Hebrew 5784 had
    // a second Adar. In 3.13.1850 the 13 can only be the day, 3/5/1850 leaves the order open, and
    // 5/5/1850 reads alike either way.
    const char* dates[] = {"5 MAR 1850",
                           "MAR 1850",
                           "5 MAR",
                           "1850",
                           "850",
                           "50",
                           "5 MAR 1731/32",
                           "5 MAR 1731/2",
                           "5 MAR 1731-1732",
                           "5 MAR 1731-1733",
                           "MAR 1527-1528",
                           "AUG 1527-1528",
                           "5 MAR 1850/51",
                           "ABT 1850",
                           "EST 1850",
                           "CAL MAR 1850",
                           "est. 1850",
                           "INT 1850 (early)",
                           "(early in 1850)",
                           "(Private)",
                           "(1850)",
                           "BEF 1850",
                           "AFT 5 MAR 1850",
                           "FROM 1850",
                           "TO 1850",
                           "FROM 1850 TO 1855",
                           "BET 1850 AND 1855",
                           "BET 1855 AND 1850",
                           "BET MAR AND MAY 1850",
                           "1850-1855",
                           "1850 - 1855",
                           "BET 1850",
                           "@#DJULIAN@ 5 MAR 1700",
                           "JULIAN 5 MAR 1700",
                           "@#DJULIAN@ 25 OCT 1917",
                           "@#DJULIAN@ OCT 1917",
                           "BET JULIAN 29 FEB 1900 AND JULIAN 1 MAR 1900",
                           "GREGORIAN 5 MAR 1850",
                           "FRENCH_R 3 VEND 4",
                           "@#DFRENCH R@ 18 BRUM 8",
                           "ABT @#DFRENCH R@ 6 COMP 11",
                           "@#DFRENCH R@ 6 COMP 12",
                           "@#DFRENCH R@ FRUC 2",
                           "@#DHEBREW@ 2 TVT 5758",
                           "@#DHEBREW@ 5 IYR 5708",
                           "@#DHEBREW@ 14 ADS 5784",
                           "@#DHEBREW@ 1 TSH 5785",
                           "@#DHEBREW@ 5708",
                           "ABT HEBREW 5630",
                           "FROM HEBREW 5630 TO HEBREW TVT 5632",
                           "5 MAR 44 B.C.",
                           "44 BCE",
                           "MARCH 5, 1850",
                           "5th March 1850",
                           "5_MAR_1850",
                           "5 MÄRZ 1850",
                           "5.3.1850",
                           "3.13.1850",
                           "13/3/1850",
                           "3/13/1850",
                           "3/5/1850",
                           "5/5/1850",
                           "1850-03-05",
                           "5-3-1850",
                           "18500305",
                           "29 FEB 1900",
                           "BET 29 FEB 1900 AND 29 FEB 1904",
                           "29 FEB 1904",
                           "31 APR 1850",
                           "32 MAR 1850",
                           "0 MAR 1850",
                           "1850?",
                           "185?",
                           "18??",
                           "?",
                           "5 ? 1850",
                           "UNKNOWN",
                           "Y",
                           "DECEASED",
                           "BIC",
                           "STILLBORN",
                           "INFANT",
                           "CHILD",
                           "PRIVATE",
                           "LIVING",
                           "Not living",
                           "Unmarried",
                           "SUNDAY",
                           "Easter 1850",
                           "WINTER 1850",
                           "5 MAR 1850 12:00",
                           "5 MAR 1850 (Sunday)",
                           "BET 1850 AND 2999",
                           "2999",
                           "Est. 1990-2999",
                           ",1850",
                           "1850,",
                           "  1850  ",
                           "5  MAR  1850"};
    std::string all;
    for (const bool batch : {false, true}) {
        const std::string event = batch ? "DEAT" : "BIRT";
        all += "== " + event + "\n";
        for (const std::string date : dates) {
            const std::string log =
                ImportAll("0 HEAD\n1 CHAR UTF-8\n0 @I1@ INDI\n1 " + event + "\n2 DATE " + date + "\n0 TRLR\n",
                          {.batch = batch});
            const std::size_t finding = log.find("Line 5");
            all += date + " > " + Text(Current(), batch ? IND_DATE_1 : IND_DATE_0) +
                   (Note_Get(*file, IndRef(Current())).empty()
                        ? ""
                        : " | " + ToUtf8(Note_Get(*file, IndRef(Current())))) +
                   (finding == log.npos
                        ? ""
                        : " | " + log.substr(finding + 14, log.find(':', finding + 14) - finding - 14)) +
                   (warnings ? " !" : "");
            // The export takes only people with this mark, so it is set for the one just read and
            // cleared right after; left on, it would bring this person into later exports as well.
            Ind_SetFlag(*file, Current(), IND_TEMP_1, true);
            // Deaths are not exported. The empty text makes the search below fail, and so their
            // rows end without an arrow.
            const std::string out = batch ? "" : Export({.mark = IND_TEMP_1});
            Ind_SetFlag(*file, Current(), IND_TEMP_1, false);
            const std::size_t written = out.find("2 DATE ");
            // Cuts out the date as written again. For "2 DATE 1850" the carriage return stands 11
            // characters on; less the 7 of "2 DATE " that leaves 4, just the year.
            all += (written == out.npos
                        ? ""
                        : " -> " + out.substr(written + 7, out.find('\r', written) - written - 7)) +
                   "\n";
        }
    }
    // The verdict on a single date lies in the kept text alone. A date added, moved or read in a
    // new way alters the rows, and the kept text has to follow.
    ExpectAsKept("gedcom_dates", all);
}

// What each says of a person or a family, in its record and in the note.
TEST_F(EveryWay, ToTellOfAnEvent) {
    // long_place has 256 characters and long_words 254. The ordinary word at the end of each shows
    // whether a long text came through whole or was cut.
    const std::string long_place = std::string(250, 'p') + ", Oslo",
                      long_words = std::string(250, 'w') + " end";
    // These lines go under Ann Lee's record. By the standard a Y says that an event took place
    // when neither date nor place is known, so a bare tag, a Y and other words are tried apart. A
    // death is also tried with words that deny it, and with a note that starts with "Still living"
    // but speaks of a wife and children. "graduation of Lee, Ann" repeats her own name,
    // "Graduation of merit" does not. In a@@b.c the doubled sign stands for one.
    const std::vector<std::string> of_person = {
        "1 BIRT",
        "1 BIRT Y",
        "1 BIRT Oslo",
        "1 BIRT Twins\n2 PLAC Oslo",
        "1 BIRT\n2 NOTE Twins",
        "1 BIRT\n2 SOUR Bible",
        "1 CHR",
        "1 CHR Y",
        "1 CHR yes",
        "1 CHR Yes, twice",
        "1 CHR In Oslo\n2 PLAC Bergen",
        "1 DEAT",
        "1 DEAT Y",
        "1 DEAT Aged 70",
        "1 DEAT At sea\n2 DATE 1900",
        "1 DEAT\n2 CAUS Fever",
        "1 DEAT Y\n2 CAUS Fever",
        "1 DEAT\n2 PLAC Oslo",
        "1 DEAT\n2 DATE",
        "1 DEAT\n2 DATE Living 2012\n2 PLAC Oslo",
        "1 DEAT\n2 DATE Soon\n2 PLAC Oslo",
        "1 DEAT Y\n2 NOTE Still living",
        "1 DEAT Y\n2 NOTE Still living were then his wife and his nine children",
        "1 DEAT\n2 NOTE Still living were then his wife and his nine children",
        "1 DEAT Living in Oslo",
        "1 BURI\n2 DATE",
        "1 BURI\n2 PLAC Yard, Oslo\n2 ADDR Yard\n3 CITY Oslo",
        "1 BURI\n2 ADDR 1 Hill Road\n3 CITY Oslo\n3 PHON 5",
        "1 BAPL\n2 TEMP SLAKE\n2 STAT BIC",
        "1 BAPL\n2 TEMP SLAKE\n2 PLAC Utah",
        "1 OCCU",
        "1 OCCU Baker",
        "1 OCCU Baker\n2 PLAC Oslo",
        "1 OCCU Baker\n2 CONT and miller\n2 PLAC Oslo\n2 DATE 1850\n2 TYPE Trade",
        "1 OCCU\n2 PLAC Oslo",
        "1 OCCU Y\n2 DATE 1850",
        "1 OCCU Baker\n2 PLAC Oslo\n2 AGE 23\n2 CAUS War",
        "1 RESI Oslo",
        "1 RESI\n2 ADDR 1 High St\n2 EMAIL a@@b.c\n2 WWW x.org",
        "1 EVEN",
        "1 EVEN Won",
        "1 EVEN Won\n2 TYPE Race\n2 PLAC Oslo",
        "1 EVEN\n2 TYPE Race\n2 TYPE On foot",
        "1 EVEN Y\n2 TYPE Race",
        "1 EVEN 180 cm\n2 TYPE Height\n2 DATE 1850",
        "1 EVEN 0 cm\n2 TYPE Height",
        "1 EVEN 99999 kg\n2 TYPE Weight",
        "1 EVEN 80 kg\n2 TYPE Weight",
        "1 GRAD\n2 TYPE Graduation\n2 AGNC School\n2 AGE 18\n2 RELI None",
        "1 GRAD\n2 TYPE graduation of Lee, Ann",
        "1 GRAD\n2 TYPE Graduation of merit",
        "1 EDUC " + long_words + "\n2 PLAC " + long_place,
        "1 CHR\n2 PLAC " + long_place,
        "1 OCCU " + long_words + "\n2 DATE 1850",
        "1 ADOP",
        "1 ADOP Y\n2 DATE 1850",
        "1 NATI Norwegian",
        "1 PROP Two cows",
        "1 IDNO 77\n2 TYPE Passport",
        "1 SSN 123",
        "1 DSCR Tall"};
    // These go under a family with Ann as wife and no husband, though one entry gives ages for
    // both. Tags that begin with an underscore are outside the standard, which leaves them to each
    // program. Some entries hold two facts at level 1, such as a divorce followed by an annulment,
    // or the status Separated beside a divorce, so the two have to get along in one record.
    const std::vector<std::string> of_family = {"1 MARR",
                                                "1 MARR Y",
                                                "1 MARR N",
                                                "1 MARR In church",
                                                "1 MARR Oslo",
                                                "1 MARR\n2 SOUR Bible",
                                                "1 MARR\n2 PLAC Oslo",
                                                "1 MARR\n2 DATE",
                                                "1 MARR\n2 HUSB\n3 AGE 30\n2 WIFE\n3 AGE 20",
                                                "1 MARR\n2 TYPE Civil",
                                                "1 ENGA",
                                                "1 ENGA\n2 DATE 1850",
                                                "1 DIV",
                                                "1 DIV Y",
                                                "1 DIV\n2 DATE 1850",
                                                "1 DIV\n2 DATE 1850\n1 ANUL\n2 DATE 1860",
                                                "1 ANUL",
                                                "1 _SEPR\n2 DATE 1850",
                                                "1 _FA1\n2 DATE 1850",
                                                "1 _MKIND Partners\n1 MARR\n2 DATE 1850",
                                                "1 _MSTAT Separated\n1 DIV\n2 DATE 1850",
                                                "1 EVEN Won\n2 TYPE Race",
                                                "1 CENS\n2 PLAC Oslo",
                                                "1 RESI\n2 ADDR 1 High St",
                                                "1 EVEN 180 cm\n2 TYPE Height"};
    std::string all;
    for (const bool family : {false, true})
        for (const std::string& lines : family ? of_family : of_person) {
            // The family names a child, I2, that has no record of its own here. The entry comes
            // last in its record, so its level 1 lines join the record above them: the family's,
            // or Ann's.
            Import("0 @I1@ INDI\n1 NAME Ann /Lee/\n" +
                   (family ? "0 @F1@ FAM\n1 WIFE @I1@\n1 CHIL @I2@\n" + lines : lines) + "\n");
            const std::string said =
                EveryField(*file, family ? MrgRef(Rec_GetMarriage(*file, Current(), 1)) : IndRef(Current()));
            std::string shown = lines;
            // Cuts the headings of the three entries with a very long text. Twenty characters
            // still tell them apart, as the tags differ: EDUC, CHR with PLAC, and OCCU. Only the
            // heading is cut; the rows below it come from the record in full.
            if (shown.size() > 200) shown = shown.substr(0, 20) + "...";
            all += "== " + std::regex_replace(shown, std::regex("\n"), " / ") + "\n";
            std::istringstream rows(said);
            // Leaves out rows that tell nothing of the event: those about books, calendars, name,
            // sex and preferred marriage, and those whose value is 0 or None. The match covers the
            // whole row, so a value of 180 stays although it ends in 0.
            for (std::string row; std::getline(rows, row);)
                if (!row.empty() &&
                    !std::regex_match(
                        row,
                        std::regex(
                            "(In (books|calendars)|Name|Sex|Preferred marriage) \\| .*|.* \\| (0|None)")))
                    all += row + "\n";
        }
    ExpectAsKept("gedcom_events", all);
}

TEST_F(EveryWay, ToWriteAName) {
    // Round brackets matter here: they give 48 times x, while braces would make a text of two
    // characters, 0 and x. One entry below uses just 40 of them, with a Jr. after the surname.
    const std::string longest(48, 'x');
    // By the standard the surname stands between slashes. Many entries leave slashes out, double
    // them, leave one open or use them inside a word, as in c/o. Lines at level 2 are parts of the
    // name: "Dr." is given as NPFX alone, and also both there and before the name; GIVN and SURN
    // agree with the name in one entry and contradict it in another. Entries that begin with a
    // line break leave NAME itself empty, so just the parts speak. Lines at level 1, such as TITL
    // or ALIA, belong to the person, not to the name above them.
    const std::vector<std::string> names = {"Ann /Lee/",
                                            "ann /lee/",
                                            "Ann /Lee/ Jr.",
                                            "Ann /LEE/, Esq.",
                                            "/Lee/",
                                            "/Lee/ Ann",
                                            "Ann",
                                            "Ann //",
                                            "Ann /",
                                            "/",
                                            "//",
                                            "Ann Lee",
                                            "Lee, Ann",
                                            "Ann  May   /Lee/",
                                            "Ann_May /van_Lee/",
                                            "Ann /Lee",
                                            "Ann Lee/",
                                            "Ann /Lee/ (/Ray/)",
                                            "Ann /Lee/Ray/",
                                            "A/B /Lee/",
                                            "Ann c/o /Lee/ X",
                                            "Ann /Lee/ /Ray/ /Ek/",
                                            "Ann \\Lee\\",
                                            "Ann /Lee\\Ray/",
                                            "Ann /de la Cruz/",
                                            "Ann /de la Cruz/ MD",
                                            "Ann /Lee Ann/",
                                            "Ann Lee /Lee/",
                                            "Ann /" + longest + "/",
                                            longest + " /Lee/",
                                            "Ann Bea Cay Dee Eva Flo Gay Hal Ida Jan /Karlsson Lee/",
                                            "Ann /" + longest.substr(0, 40) + "/ Jr.",
                                            "Ann /Lee/\n2 NPFX Dr.",
                                            "Dr. Ann /Lee/\n2 NPFX Dr.",
                                            "Ann /Lee/\n2 NPFX The right honourable and most noble Lady",
                                            "Ann /Lee/\n2 NPFX Dr.\n1 TITL Sir",
                                            "Ann /Lee/\n2 NPFX Dr.\n2 NPFX Prof.",
                                            "Ann /Lee/\n2 NSFX Jr.",
                                            "Ann /Lee/\n2 NICK Annie",
                                            "Annie /Lee/\n2 NICK Annie",
                                            "Ann /Lee/\n2 NICK Annie /Ray/",
                                            "Ann /Lee/\n2 NICK A\\B",
                                            "Ann /Lee/\n2 NICK " + longest,
                                            "Ann /Lee/\n2 NICK Annie\n2 NICK Nan",
                                            "Ann /Lee/\n2 NICK Annie\n1 ALIA Nan /Lee/",
                                            "Ann /Lee/\n2 _AKA Annie",
                                            "Ann /Lee/\n2 _MARNM Ray",
                                            "Ann /Lee/\n2 _MARNM",
                                            "Ann /Lee/\n2 TYPE birth",
                                            "Ann /Lee/\n2 TYPE aka",
                                            "Ann /Lee/\n2 TYPE married",
                                            "Ann /Lee/\n1 NAME Nan /Lee/",
                                            "Ann /Lee/\n1 ALIA Nan\n1 ALIA Nanny",
                                            "Ann /Lee/\n2 GIVN Ann\n2 SURN Lee",
                                            "Ann /Lee/\n2 GIVN Eva\n2 SURN Ray",
                                            "\n2 GIVN Ann\n2 SURN Lee",
                                            "\n2 SURN Lee\n2 GIVN Ann",
                                            "\n2 SPFX van\n2 SURN Lee",
                                            "Ann /van Lee/\n2 SPFX van",
                                            "Ann /Lee Ray/\n2 SURN Lee, Ray",
                                            longest + "\n2 NSFX Jr.",
                                            "Ann /Lee/\n2 SOUR Bible\n2 NOTE Sure"};
    std::string all;
    for (const std::string& name : names) {
        const std::string log = Import("0 @I1@ INDI\n1 NAME " + name + "\n");
        all += "== " + std::regex_replace(name, std::regex("\n"), " / ") + "\n";
        std::istringstream rows(EveryField(*file, IndRef(Current())));
        // Rows for name and sex stay in here, unlike in the table of events, as the name is what
        // is being asked about. Dropped are books, calendars and values of 0 or a question mark.
        for (std::string row; std::getline(rows, row);)
            if (!row.empty() && !std::regex_match(row, std::regex("In (books|calendars).*|.* \\| (0|\\?)")))
                all += row + "\n";
        // Skips any "Line " that the log has before "What needs". If those words do not occur, the
        // inner search gives npos, and a search from there finds nothing, so no finding is
        // reported.
        const std::size_t finding = log.find("Line ", log.find("What needs"));
        if (finding != log.npos) all += "! " + log.substr(finding, log.find('\r', finding) - finding) + "\n";
    }
    ExpectAsKept("gedcom_names", all);
}

}  // namespace
