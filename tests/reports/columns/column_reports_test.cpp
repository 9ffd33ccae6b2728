/*
 * Checks the rows of the column reports: whom each report lists, in what order, and what its cells
 * say. A test fills the database, puts settings into the permanent style of the report, and then
 * has the table built from database, style and root person. The rows are joined into plain
 * strings, so that a whole table can be compared at once. The table is built anew each time, so a
 * test can change one thing and ask again.
 */
#include "model/kin/family_links.h"
#include "reports/columns/report_rows.h"
#include "reports/lds_facts.h"
#include "support/kept_text.h"
#include "tables/items/custom_sort.h"
#include "tables/items/item_list.h"
#include "tables/table_test.h"

namespace {

using Lines = std::vector<std::string>;

struct ColumnReportTest : TableTest {
    // Each row with "|" between its cells.
    Lines Rows(ReportTable (*make)(const ReportSource&), int style_index, RecordNo root = 0) {
        const ReportTable table = make({db(), StyleOf(style_index), root});
        Lines lines(table.rows->Count());
        for (std::size_t row = 0; row < lines.size(); ++row)
            for (int column = 0; column < std::ssize(table.headings); ++column)
                lines[row] += (column ? "|" : "") + ToUtf8(table.rows->Cell(row, column));
        return lines;
    }
    void AddBirth(RecordNo person, std::u16string_view date, std::u16string_view place) {
        // The first birth has to fill occurrence 0, and later ones go behind those that are there.
        // Anna's three births below thus get the indexes 0, 1 and 2.
        const int next = Ind_GetFactDate(db(), person, IND_DATE_0) == DateEmpty
                             ? 0
                             : Fact_Count(db(), IndRef(person), IND_DATE_0);
        Ind_SetFactDate(db(), person, IND_DATE_0, Date(date), next);
        // Written even when empty, at the same index as the date, so that date and place of one
        // birth stay together.
        Ind_SetFactLine(db(), person, IND_LINE_0, place, next);
    }
    // The place becomes the fourth column of the custom report, which is why the tests set its
    // options with | 4.
    void AddPlaceColumn() { Items_Append({db(), StyleOf(PermList), PermList}, IND_LINE_0); }
};

TEST_F(ColumnReportTest, EachOccurrenceHasANumberedRowAndThePersonIsListedOnce) {
    const RecordNo anna = Person(u"Anna Berg");
    Ind_SetName(db(), anna, IND_AKA, Name_SetText(u"Nan Zed"));
    AddBirth(anna, u"1850", u"Oslo");
    AddBirth(anna, u"1851", u"");
    AddBirth(anna, u"1852", u"Voss");
    Person(u"Carl Dahl", SexMale, u"1900");
    AddPlaceColumn();
    EXPECT_EQ(Rows(Custom_Table, PermList), (Lines{"Berg, Anna|1850||Oslo", "Dahl, Carl|1900||"}));
    // Only the place column shows all its occurrences now. The empty second place gets no row, but
    // the third keeps its number 3.
    Set(PermList, Opt::AllOccurrences | 4, 1);
    EXPECT_EQ(Rows(Custom_Table, PermList),
              (Lines{"Berg, Anna|1850||1: Oslo", "|||3: Voss", "Dahl, Carl|1900||"}));
    // With the births in column 2 shown in full as well, the second occurrence has a date and so
    // gets its row, with an empty place behind the number. Dahl has a single birth and gets no
    // number.
    Set(PermList, Opt::AllOccurrences | 2, 1);
    EXPECT_EQ(
        Rows(Custom_Table, PermList),
        (Lines{"Berg, Anna|1: 1850||1: Oslo", "|2: 1851||2: ", "|3: 1852||3: Voss", "Dahl, Carl|1900||"}));
}

TEST_F(ColumnReportTest, TheCustomReportIsSortedByTwoColumns) {
    AddBirth(Person(u"A"), u"1850", u"Voss");
    AddBirth(Person(u"B"), u"1851", u"Oslo");
    AddBirth(Person(u"C"), u"1852", u"Voss");
    AddPlaceColumn();
    // Places go upwards and, within one place, births downwards: Oslo comes first, then Voss with
    // 1852 before 1850.
    Style_SetCustomSort(db(), StyleOf(PermList), {{{IND_LINE_0}, {IND_DATE_0, false}}});
    EXPECT_EQ(Rows(Custom_Table, PermList), (Lines{"B|1851||Oslo", "C|1852||Voss", "A|1850||Voss"}));
}

TEST_F(ColumnReportTest, KinshipHasDegreesForBloodRelativesAndKeepsToItsLimits) {
    const RecordNo root = Person(u"Al Root"), father = Person(u"Fa Root"), uncle = Person(u"Un Root"),
                   wife = Person(u"Wi Ash", SexFemale);
    Couple(Person(u"Gr Root"), 0, {father, uncle});
    Couple(father, 0, {root});
    Couple(uncle, 0, {Person(u"Co Root")});
    Couple(root, wife);
    // A family without known parents is enough to make the two siblings, and so to give the root a
    // brother-in-law.
    Couple(0, 0, {wife, Person(u"Br Ash")});
    Ind_SetName(db(), uncle, IND_AKA, Name_SetText(u"Bo Zed"));
    // The Roman number adds the steps up to the common ancestor and down again; the last column
    // has the longer of the two ways. The cousin is two up and two down, hence IV and 2; the uncle
    // two up and one down, hence III and 2. Relatives by marriage have neither. The uncle has a
    // second row under his alternate name.
    EXPECT_EQ(Rows(Kinship_Table, PermKinship, root),
              (Lines{"Ash, Br|brother-in-law||", "Ash, Wi|wife||", "Root, Al|self||0",
                     "Root, Co|first cousin|IV|2", "Root, Fa|father|I|1", "Root, Gr|grandfather|II|2",
                     "Root, Un|uncle|III|2", "Zed, Bo|uncle|III|2"}));
    Set(PermKinship, Opt::AncestorGenerations, 2);
    EXPECT_EQ(Rows(Kinship_Table, PermKinship, root).size(), 8u)
        << "limits count only when they are switched on";
    Set(PermKinship, Opt::LimitKinship, 1);
    // The grandfather is two steps up and yet falls out at a limit of 2, so the count of
    // generations doesn't begin with the parents.
    EXPECT_EQ(std::ranges::count(Rows(Kinship_Table, PermKinship, root), "Root, Gr|grandfather|II|2"), 0);
    EXPECT_EQ(Rows(Kinship_Table, PermKinship, 0), Lines());
}

// A second cousin, an adopted son, and a couple of cousins, who are related in two ways.
TEST_F(ColumnReportTest, KinshipListsWhomAndWhatTheUserWants) {
    const RecordNo root = Person(u"Root"), father = Person(u"Father"), uncle = Person(u"Uncle"),
                   grandfather = Person(u"Grandfather"), great_uncle = Person(u"Great-uncle"),
                   fathers_cousin = Person(u"Father's cousin"), wife = Person(u"Wife, his cousin", SexFemale),
                   son = Person(u"Son"), adopted = Person(u"Adopted");
    Couple(Person(u"Great-grandfather"), 0, {grandfather, great_uncle});
    Couple(great_uncle, 0, {fathers_cousin});
    Couple(fathers_cousin, 0, {Person(u"Second cousin")});
    Couple(grandfather, 0, {father, uncle});
    Couple(father, 0, {root});
    // The uncle's daughter is also the root's wife, so she has two relations to him, and their son
    // is related in more than one way too. The case with ClosestOnly needs such people.
    Couple(uncle, 0, {wife});
    const RecordNo family = Couple(root, wife, {son});
    const ParentSide by_adoption{ParentageAdopted};
    // Added apart from the son because both of his parent sides are adoptive; he is the one whom
    // the case with NaturalOnly is about.
    Rec_AddChild(db(), adopted, {family, by_adoption, by_adoption});
    Couple(son, 0, {Person(u"Grandson")});

    using Settings = std::vector<std::pair<StyleKey, std::uint32_t>>;
    const std::pair<const char*, Settings> cases[] = {
        {"everybody", {}},
        {"only the closest relation of each", {{Opt::ClosestOnly, 1}}},
        {"only by birth", {{Opt::NaturalOnly, 1}}},
        {"limits of 2, 3 and 2",
         {{Opt::LimitKinship, 1},
          {Opt::AncestorGenerations, 2},
          {Opt::DescendantGenerations, 3},
          {Opt::CousinDegree, 2}}},
        {"limits of 9, 1 and 9",
         {{Opt::LimitKinship, 1},
          {Opt::AncestorGenerations, 9},
          {Opt::DescendantGenerations, 1},
          {Opt::CousinDegree, 9}}}};
    std::string all;
    for (const int report : {PermKinship, PermKinseekerReport})
        for (const auto& [name, settings] : cases) {
            // The style is shared by all cases, so the switches are cleared before each. The
            // numbers of the limits may stay, as they count only while LimitKinship is on.
            for (const StyleKey key : {Opt::ClosestOnly, Opt::NaturalOnly, Opt::LimitKinship})
                Set(report, key, 0);
            for (const auto& [key, value] : settings) Set(report, key, value);
            all += std::string(name) + "\n";
            for (const std::string& row :
                 Rows(report == PermKinship ? Kinship_Table : Relationship_Table, report, root))
                all += "  " + row + "\n";
        }
    ExpectAsKept("kinship_choices", all);
}

TEST_F(ColumnReportTest, EachListPicksItsPeople) {
    // Births are counted back from the present year, because the birthday list depends on how old
    // people are now.
    const int year = DateGetYear(DateSystem());
    const auto ago = [&](int years) { return Text_Format(u"%d", {year - years}); };
    // The ages of 121 and 120 lie on both sides of the limit for the living: the birthday list
    // below has Mary but not John.
    const RecordNo john = Person(u"John Berg", SexMale, ago(121)),
                   mary = Person(u"Mary Dahl", SexFemale, ago(120)),
                   tim = Person(u"Tim Berg", SexMale, ago(30));
    const RecordNo marriage = Couple(john, mary, {tim});
    // A marriage without a known wife, which the marriage list below leaves out.
    Couple(tim, 0);
    Ind_SetFactLine(db(), mary, IND_STREET_1, u"Main St.");
    Ind_SetFactLine(db(), mary, IND_COUNTRY, u"Norway");
    Ind_SetFactLine(db(), john, IND_DEATH_CAUSE, u"Fever");
    const RecordNo loner = Person(u"Ole Eng", SexMale, u"1850");
    const auto text = [&](int years) { return ToUtf8(ago(years)); };

    EXPECT_EQ(Rows(Medical_Table, PermMedical), Lines{"John Berg|" + text(121) + "||Fever"});
    EXPECT_EQ(Rows(Address_Table, PermAddress).size(), 3u);
    // The address was entered for Mary alone, yet Tim's row shows it too.
    EXPECT_EQ(Rows(Address_Table, PermAddress)[1], "Tim Berg|Main St.\r\nNorway|");
    // Tim was born 30 years ago and gets 31. Mary is still listed, but her number would be 121 and
    // stays empty.
    EXPECT_EQ(Rows(Birthday_Table, PermBirthday),
              (Lines{"Tim Berg|" + text(30) + "|31", "Mary Dahl|" + text(120) + "|"}));
    EXPECT_EQ(Rows(Parentage_Table, PermParent)[1], "Tim Berg|Berg, John\r\nDahl, Mary|Natural\r\nNatural");
    EXPECT_EQ(Rows(Marriage_Table, PermMarriage), Lines{"Berg, John|Dahl, Mary||"});

    const LdsFacts lds(db());
    // The first code is written as a FIELDCODE so that all members of the list have one type.
    for (const FIELDCODE fact : {FIELDCODE{IND_DATE_1}, lds.baptism, lds.endowment})
        Ind_SetFactDate(db(), loner, fact, Date(u"1900"));
    Mrg_SetFactDate(db(), marriage, lds.sealing_to_spouse, Date(u"1950"));
    EXPECT_EQ(Rows(LdsOrdinance_Table, PermLdsIndividual).back(), "Eng, Ole|1850|1900|1900|1900|");
    EXPECT_EQ(Rows(LdsSealing_Table, PermLdsMarriage), Lines{"Berg, John|Dahl, Mary||1950"});
    // With his last ordinance filled in, Ole leaves the list, and the three others remain. In the
    // same way a marriage leaves the list of sealings once it has both dates.
    Ind_SetFactDate(db(), loner, lds.sealing_to_parents, Date(u"1900"));
    Mrg_SetFactDate(db(), marriage, MRG_DATE_0, Date(u"1940"));
    EXPECT_EQ(Rows(LdsOrdinance_Table, PermLdsIndividual).size(), 3u);
    EXPECT_EQ(Rows(LdsSealing_Table, PermLdsMarriage), Lines());
}

TEST_F(ColumnReportTest, MarriagesOfOneDateFollowTheHusbandsNames) {
    // The husbands are entered as C, A, B, so the expected order can't come from the order of
    // entry. The first pair gives the list its type.
    for (const auto& [husband, date] : {std::pair{u"C", u"1900"}, {u"A", u"1850"}, {u"B", u"1900"}})
        Mrg_SetFactDate(db(), Couple(Person(husband), Person(u"W", SexFemale)), MRG_DATE_0, Date(date));
    Set(PermMarriage, Opt::SortField, IND_DATE_0);
    // Dates go downwards, but husbands with the same date still go upwards by name: B before C in
    // 1900.
    Set(PermMarriage, Opt::SortAscending, 0);
    EXPECT_EQ(Rows(Marriage_Table, PermMarriage), (Lines{"B|W|1900|", "C|W|1900|", "A|W|1850|"}));
}

TEST_F(ColumnReportTest, AlternateFactsAreThoseHeldMoreThanOnce) {
    const RecordNo john = Person(u"John Berg"), marriage = Couple(john, 0);
    AddBirth(john, u"1850", u"Oslo");
    AddBirth(john, u"1851", u"");
    Ind_SetName(db(), john, IND_NAME, Name_SetText(u"Jack Berg"), 1);
    // A single death date, which must not appear among the facts held more than once.
    Ind_SetFactDate(db(), john, IND_DATE_1, Date(u"1900"));
    Mrg_SetFactDate(db(), marriage, MRG_DATE_0, Date(u"1870"));
    // The second wedding date goes to index 1, under the field that Field_MrgKindField gives for
    // this marriage.
    Mrg_SetFactDate(db(), marriage, Field_MrgKindField(db(), marriage, MRG_DATE_0), Date(u"1871"), 1);
    EXPECT_EQ(Rows(AlternateFacts_Table, PermAlternateFacts),
              (Lines{"Berg, John|Birth 1|1850; Oslo", "|Birth 2|1851", "|Name 1|John Berg",
                     "|Name 2|Jack Berg", "Berg, John|Marriage 1|1870", "and (no name)|Marriage 2|1871"}));
}

TEST_F(ColumnReportTest, DataErrorsAreRealOnes) {
    // Most people here have no dates, and the rows about that would hide the ones that are tested.
    Set(PermDataErrors, Opt::CheckEmptyDates, 0);
    // The father is ten years younger than his child; the age of -10 is told as being under 13.
    const RecordNo father = Person(u"John Berg", SexMale, u"1860"),
                   child = Person(u"Tim Berg", SexMale, u"1850");
    Couple(father, 0, {child});
    Ind_SetFactLine(db(), child, IND_LINE_0, u"NEW YORK");
    // None of this is an error.
    Ind_SetName(db(), father, IND_AKA, Name_SetText(u"Johnny Berg"));
    // The abbreviation is all capitals, but unlike NEW YORK it isn't reported.
    Ind_SetFactLine(db(), father, IND_LINE_0, u"NY");
    // Chinese characters have no lower case, so they can't count as capitals; nor can the digits
    // in the next fact.
    Ind_SetFactLine(db(), father, IND_LINE_1, u"北京市");
    Ind_SetFactLine(db(), father, IND_DEATH_CAUSE, u"1850");
    Couple(Person(u"Adam \\\\"), Person(u"Eve \\\\", SexFemale));
    EXPECT_EQ(Rows(DataErrors_Table, PermDataErrors),
              (Lines{"Berg, Tim|1850|Born when the parent John Berg was under 13.",
                     "||Birth place is written in capital letters only."}));

    Couple(Person(u"Ole Eng", SexMale, u"1900"), Person(u"Ada Eng", SexFemale));
    // This second Ole shares name and birth date with the first, and both get a row for it. He is
    // also the only one without any family, which gives the single row about missing relatives.
    Person(u"Ole Eng", SexMale, u"1900");
    const Lines rows = Rows(DataErrors_Table, PermDataErrors);
    const auto count = [&](std::string_view text) {
        return std::ranges::count_if(rows,
                                     [&](const std::string& row) { return row.find(text) != row.npos; });
    };
    EXPECT_EQ(count("same name and birth date"), 2);
    EXPECT_EQ(count("same surname as her husband Ole Eng"), 1);
    EXPECT_EQ(count("no parents, spouse or children"), 1);
}

TEST_F(ColumnReportTest, EachDoubtfulDateIsToldInItsOwnWords) {
    // The defaults raise no doubt: the father is 30 and the mother 25 at the birth, and the man
    // marries at 30 and dies at 70. Each case changes a single date, so its words can come from
    // that date alone.
    struct Dates {
        std::u16string_view birth = u"1850", death = u"1920", wedding = u"1880";  // his own
        std::u16string_view fathers_birth = u"1820", fathers_death = u"1890", mothers_birth = u"1825",
                            mothers_death = u"1895", parents_wedding = u"1845";
    };
    // The dates are clearly beyond each limit: death in 1975 means 125 years, and a father born in
    // 1765 was 85. The father's death in June 1849 is no error, since a birth given only as 1850
    // may be in January, seven months later.
    const std::pair<Dates, std::string> cases[] = {
        {{}, ""},
        {{.death = u"1849"}, "The birth date is after the death date."},
        {{.death = u"1975"}, "Lived more than 120 years."},
        {{.wedding = u"1855"}, "Was under 10 at the marriage to Ada Eng."},
        {{.fathers_birth = u"1840"}, "Born when the parent Otto Berg was under 13."},
        {{.fathers_birth = u"1765"}, "Born when the father Otto Berg was 80 or older."},
        {{.fathers_death = u"1848"}, "Born 10 months or more after the death of the father Otto Berg."},
        {{.fathers_death = u"Jun 1849"}, ""},
        {{.mothers_birth = u"1840"}, "Born when the parent Olga Dahl was under 13."},
        {{.mothers_birth = u"1795"}, "Born when the mother Olga Dahl was 50 or older."},
        {{.mothers_death = u"1849"}, "Born after the death of the mother Olga Dahl."},
        {{.parents_wedding = u"1852"}, "Born before the marriage of the parents Otto Berg and Olga Dahl."},
        {{.parents_wedding = u"1828"},
         "Born more than 20 years after the marriage of the parents Otto Berg and Olga Dahl."}};
    const RecordNo tim = Person(u"Tim Berg"), father = Person(u"Otto Berg"),
                   mother = Person(u"Olga Dahl", SexFemale), parents = Couple(father, mother, {tim}),
                   marriage = Couple(tim, Person(u"Ada Eng", SexFemale));
    for (const auto& [dates, words] : cases) {
        // All eight dates are written on each pass, so nothing stays from the case before.
        Ind_SetFactDate(db(), tim, IND_DATE_0, Date(dates.birth));
        Ind_SetFactDate(db(), tim, IND_DATE_1, Date(dates.death));
        Mrg_SetFactDate(db(), marriage, MRG_DATE_0, Date(dates.wedding));
        Ind_SetFactDate(db(), father, IND_DATE_0, Date(dates.fathers_birth));
        Ind_SetFactDate(db(), father, IND_DATE_1, Date(dates.fathers_death));
        Ind_SetFactDate(db(), mother, IND_DATE_0, Date(dates.mothers_birth));
        Ind_SetFactDate(db(), mother, IND_DATE_1, Date(dates.mothers_death));
        Mrg_SetFactDate(db(), parents, MRG_DATE_0, Date(dates.parents_wedding));
        std::string told;
        const ReportTable table = DataErrors_Table({db(), StyleOf(PermDataErrors), 0});
        // The same dates can bring rows for the parents or the wife, so only Tim's count. His
        // messages are joined without a break, so a second, unexpected one makes the comparison
        // fail.
        for (std::size_t row = 0; row < table.rows->Count(); ++row)
            if (table.rows->People(row).individual == tim) told += ToUtf8(table.rows->Cell(row, 2));
        EXPECT_EQ(told, words);
    }
}

TEST_F(ColumnReportTest, WhatIsOddAboutNamesAndLinksIsTold) {
    const RecordNo father = Person(u"Otto Berg", SexMale, u"1850"),
                   mother = Person(u"Ada Eng", SexFemale, u"1855");
    const RecordNo parents = Couple(father, mother);
    // Each name has one oddity. Those of Greta and Hans, the Jr and the double space, bring no row
    // in any of the lists below.
    for (const char16_t* name : {u"ANna Berg", u"B3rta Berg", u"carl berg", u"DORA BERG", u"Emil- Berg",
                                 u"Dr. Finn Berg", u"Greta Berg Jr", u"Hans  Berg", u"Ida (Mia) Berg"})
        Rec_AddChild(db(), Person(name, SexMale, u"1880"), {parents});
    // Jan, born in 1882, is entered before Karl, born in 1881, so the row about the order of
    // births is Jan's.
    Rec_AddChild(db(), Person(u"Jan Berg", SexMale, u"1882"), {parents});
    const RecordNo karl = Person(u"Karl Berg", SexMale, u"5 Mar 1881");
    Rec_AddChild(db(), karl, {parents});
    Rec_AddChild(db(), Person(u"Kurt Berg", SexMale, u"abt 1881"), {parents});  // may well be younger
    Rec_AddChild(db(), Person(u"Lars Berg"), {parents});
    Ind_SetFactLine(db(), karl, IND_DEATH_CAUSE, u"FEVER");
    Ind_SetFactLine(db(), karl, IND_MEDICAL, u"LIMPED");
    const Lines of_capitals{"Berg, ANna|1880|The name may have wrong capitals.",
                            "berg, carl|1880|The name may have wrong capitals.",
                            "BERG, DORA|1880|The name may have wrong capitals."};
    // The missing wedding date of the parents is told twice, once in the row of each spouse.
    const Lines of_dates{"Berg, Lars||The birth date is empty.",
                         "Berg, Otto|1850|The date of the marriage to Ada Eng is empty.",
                         "Eng, Ada|1855|The date of the marriage to Otto Berg is empty."};
    // These rows come in both rounds. Facts in capitals are among them, so CheckCapitals governs
    // only the capitals in names.
    const Lines always{"Berg, B3rta|1880|The name has a character that doesn't belong there.",
                       "Berg, Dr. Finn|1880|The name may include a title.",
                       "Berg, Emil-|1880|The name has a hyphen that joins nothing.",
                       "Berg, Ida (Mia)|1880|The name may include a nickname.",
                       "Berg, Jan|1882|The children of the family are not in the order of their births.",
                       "Berg, Karl|March 5, 1881|Cause of death is written in capital letters only.",
                       "||Medical information is written in capital letters only."};
    for (const auto& [option, found] :
         {std::pair(Opt::CheckCapitals, of_capitals), {Opt::CheckEmptyDates, of_dates}}) {
        // Both options are written on each pass, so that exactly one of them is on.
        Set(PermDataErrors, Opt::CheckCapitals, option == Opt::CheckCapitals);
        Set(PermDataErrors, Opt::CheckEmptyDates, option == Opt::CheckEmptyDates);
        Lines expected = always, rows = Rows(DataErrors_Table, PermDataErrors);
        expected.insert(expected.end(), found.begin(), found.end());
        std::ranges::sort(expected);
        // Both sides are sorted, so the order of the table isn't checked here. Karl's second row,
        // whose name is blank, may end up away from his first.
        std::ranges::sort(rows);
        EXPECT_EQ(rows, expected);
    }
}

}  // namespace
