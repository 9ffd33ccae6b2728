/*
 * Builds small families and checks which years of birth, death and marriage are estimated for
 * people whose own dates are missing, and until when somebody counts as possibly living. The
 * fixture starts the model, opens an undo action on the file and loads the estimator's tables; its
 * two helpers then make people and tie them into families. A test sets its dates first and asks
 * afterwards, since the estimator is handed the file with each question. The larger tests gather
 * their answers in one text, so that a changed table shows at once whose years it moves.
 */
#include "model/kin/life_estimate.h"

#include <map>

#include "model/fields/fields.h"
#include "model/kin/family_ops.h"
#include "model/model_startup.h"
#include "storage/family_test.h"
#include "support/kept_text.h"

namespace {

// A base of its own because bases are constructed in the order in which they are listed: named
// before FamilyTest, it starts the model before the file and the estimator's tables are made.
struct WithModel {
    WithModel() { Model_Startup(); }
};
struct LifeTest : WithModel, FamilyTest {
    LifeTest() { Undo_BeginAction(*file, 0); }
    // A year of 0 leaves that date unset, so `Person(SexMale)` is somebody of whom only the sex is
    // known.
    RecordNo Person(Sex sex, int born = 0, int died = 0) {
        const RecordNo n = Rec_NewInd(*file, sex);
        if (born) Ind_SetFactDate(*file, n, IND_DATE_0, DateSet(born, 0, 0, DatePlain));
        if (died) Ind_SetFactDate(*file, n, IND_DATE_1, DateSet(died, 0, 0, DatePlain));
        return n;
    }
    // A 0 for any of the three leaves that place empty, but the marriage is made all the same.
    // Each call makes a new one, so calling twice with the same husband gives him two marriages.
    // The number is returned so that a test can date the marriage later.
    RecordNo Family(RecordNo husband, RecordNo wife, RecordNo child) {
        const RecordNo marriage = Rec_NewMrg(*file);
        if (husband) Rec_AddMarriage(*file, husband, marriage, true);
        if (wife) Rec_AddMarriage(*file, wife, marriage, false);
        ParentLink link;
        link.marriage = marriage;
        if (child) Rec_AddChild(*file, child, link);
        return marriage;
    }
    const LifeEstimator estimator = Est_LoadTables();
};

TEST_F(LifeTest, TablesHoldTheirShares) {
    struct Case {
        LifeEstimator::Span span;
        YearBounds most;
    };
    // Only the first element names its type: the list's element type is deduced from it, and bare
    // braces in its place would not compile. Spans may be negative: a father is born before his
    // child, and a wife may be up to 4 years older than her husband.
    for (const Case& c : {Case{LifeEstimator::FatherToChild, {21, 50}},
                          {LifeEstimator::ChildToFather, {-51, -22}},
                          {LifeEstimator::MotherToChild, {18, 41}},
                          {LifeEstimator::HusbandToMarriage, {19, 51}},
                          {LifeEstimator::WifeToMarriage, {16, 43}},
                          {LifeEstimator::ManToDeath, {1, 90}},
                          {LifeEstimator::WomanToDeath, {1, 94}},
                          {LifeEstimator::HusbandToWife, {-4, 16}}}) {
        // The shares of a table add up to exactly 65535, the greatest unsigned number of 16 bits,
        // so a share changed by hand must be made up for elsewhere in the same table.
        EXPECT_EQ(estimator.spans[c.span].Total(), 65535u);
        EXPECT_EQ(estimator.spans[c.span].Bounds(95), c.most) << c.span;
    }
}

TEST_F(LifeTest, RelativesTellRoughlyWhen) {
    const RecordNo father = Person(SexMale, 1800), son = Person(SexMale), grandson = Person(SexMale);
    Family(father, 0, son);
    Family(son, 0, grandson);
    EXPECT_EQ(Est_BirthYear(estimator, *file, father), std::nullopt) << "known already";
    // The bounds of FatherToChild added to the father's birth: 1800 + 21 and 1800 + 50.
    EXPECT_EQ(Est_BirthYear(estimator, *file, son), (YearBounds{1821, 1850}));
    const auto later = Est_BirthYear(estimator, *file, grandson);
    ASSERT_TRUE(later);
    // Adding the bounds twice would give 1842 to 1900. Two very old fathers in a row are rarer
    // than one, so the upper bound has to stay below that sum.
    EXPECT_GT(later->low, 1840);
    EXPECT_LT(later->high, 1900);
    EXPECT_EQ(Est_BirthYear(estimator, *file, Person(SexMale)), std::nullopt);

    const RecordNo wife = Person(SexFemale);
    const RecordNo marriage = Family(grandson, wife, 0);
    // Neither partner has a date here, so the wedding is estimated from a birth that is itself an
    // estimate, two generations from the only known year.
    const auto wedding = Est_MarriageYear(estimator, *file, marriage);
    ASSERT_TRUE(wedding);
    EXPECT_GT(wedding->low, later->low);
}

// Of a son of whom only his father's birth in 1800 is known, and of a man born in 1800, each with one date
// more that rules out some years.
TEST_F(LifeTest, DatesOfTheNearestRuleOutYears) {
    // The last four characters must be the year, and the words before it must be those that `is`
    // asks for below; a text that matches none of them would silently count as "nothing".
    const char* const dates[] = {"nothing",
                                 "his death 1835",
                                 "his father's death 1825",
                                 "his mother's birth 1815",
                                 "his mother's death 1830",
                                 "a wedding 1845",
                                 "his wife's birth 1850",
                                 "his wife's death 1840",
                                 "a child's birth 1850",
                                 "a child's death 1842"};
    std::string all;
    for (const char* date : dates) {
        all += std::string("\n") + date + ":";
        for (const bool birth_is_known : {false, true}) {
            const std::string_view what(date);
            // For "nothing" this reads "hing", which gives 0, so no further date is set in that
            // round.
            const int year = std::atoi(date + what.size() - 4);
            const auto is = [&](std::string_view whose) { return what.starts_with(whose) ? year : 0; };
            // Each round makes five new people. Those of earlier rounds stay in the file, but no
            // family ties them to the new ones. Either the father or the man himself gets the
            // birth in 1800, never both.
            const RecordNo father = Person(SexMale, birth_is_known ? 0 : 1800, is("his father's death")),
                           mother = Person(SexFemale, is("his mother's birth"), is("his mother's death")),
                           man = Person(SexMale, birth_is_known ? 1800 : 0, is("his death")),
                           wife = Person(SexFemale, is("his wife's birth"), is("his wife's death")),
                           child = Person(SexMale, is("a child's birth"), is("a child's death"));
            Family(father, mother, man);
            const RecordNo marriage = Family(man, wife, child);
            Mrg_SetKind(*file, marriage, MarriagePartners);  // which tells no age
            if (is("a wedding")) Mrg_SetFactDate(*file, marriage, MRG_DATE_0, DateSet(year, 0, 0, DatePlain));
            const LifeYears years = Est_LifeYears(estimator, *file, man);
            // A birth that is known is not estimated and shows as a question mark, as in the third
            // column. With nothing else known, the man's death is 1800 plus the bounds of
            // ManToDeath, 1 and 90: 1801-1890. A father who died in 1825 still allows a birth in
            // 1826, while a mother's death in 1830 allows none after that year.
            for (const auto& bounds : {years.birth, years.death})
                all += bounds ? " " + std::to_string(bounds->low) + "-" + std::to_string(bounds->high) : " ?";
        }
    }
    // Birth and death of the son, then of the man.
    EXPECT_EQ(all, R"(
nothing: 1821-1850 1827-1929 ? 1801-1890
his death 1835: 1821-1834 1826-1920 ? 1801-1890
his father's death 1825: 1819-1826 1824-1915 ? 1801-1890
his mother's birth 1815: 1827-1854 1833-1936 ? 1831-1891
his mother's death 1830: 1820-1830 1825-1917 ? 1801-1890
a wedding 1845: 1821-1834 1851-1921 ? 1852-1892
his wife's birth 1850: 1822-1851 1866-1936 ? 1863-1893
his wife's death 1840: 1820-1829 1825-1917 ? 1801-1890
a child's birth 1850: 1814-1838 1854-1921 ? 1853-1892
a child's death 1842: 1820-1831 1825-1918 ? 1801-1890)");
}

TEST_F(LifeTest, NobodyDiesBeforeHisChildrenMayBeBorn) {
    const RecordNo father = Rec_NewInd(*file, SexMale), child = Rec_NewInd(*file, SexMale),
                   marriage = Rec_NewMrg(*file);
    Rec_AddMarriage(*file, father, marriage, true);
    Rec_AddChild(*file, child, {marriage});
    const auto span = [](int first, int last) { return DateRangeSet(first, last, DateSpan5); };
    Ind_SetFactDate(*file, father, IND_DATE_1, span(1850, 1920));
    Mrg_SetFactDate(*file, marriage, MRG_DATE_0, span(1860, 1880));
    Ind_SetFactDate(*file, child, IND_DATE_0, span(1865, 1890));
    // Works on the whole file and changes the stored dates, so the result is read back from the
    // father's own field. His range of 1850 to 1920 now begins in 1865, the first year in which
    // the child may be born; the wedding's 1860 is earlier and does not decide.
    Est_NarrowDeathRanges(*file);
    EXPECT_EQ(Ind_GetFactDate(*file, father, IND_DATE_1), span(1865, 1920));
    // Both ends belong to the range: 1865 to 1920 are 56 years, of which 1907 to 1920 are 14, and
    // 14 / 56 is 0.25. Years after 1920 add nothing. Leaving out the last year would give 13 / 55,
    // about 0.236, and fail.
    EXPECT_NEAR(YearHistogram::Uniform(1865, 1920).Probability(1907, 2000), 0.25, 0.001);
}

TEST_F(LifeTest, WhoMayBeLiving) {
    // A fixed day, so that the answers do not change as the years pass.
    const DateValue today = DateSet(2026, 0, 0, DatePlain);
    const RecordNo old = Person(SexMale, 1850), young = Person(SexFemale, 1990),
                   dead = Person(SexMale, 1990, 2010);
    // Neither has a date, but the first gets a father born in 1850 and so was born about 1871 to
    // 1900, too long ago to be living. Of the other nothing is known at all, and then he counts as
    // living.
    const RecordNo childs_child = Person(SexMale), unknown = Person(SexMale);
    Family(old, 0, childs_child);
    EXPECT_FALSE(Est_MayBeLiving(estimator, *file, old, today));
    EXPECT_TRUE(Est_MayBeLiving(estimator, *file, young, today));
    EXPECT_FALSE(Est_MayBeLiving(estimator, *file, dead, today));
    EXPECT_FALSE(Est_MayBeLiving(estimator, *file, childs_child, today));
    EXPECT_TRUE(Est_MayBeLiving(estimator, *file, unknown, today));
    // With a father born in 1890 he was born about 1911 to 1940 and would be 86 or more: old, but
    // not old enough to be ruled out.
    const RecordNo may_be_ninety = Person(SexMale);
    Family(Person(SexMale, 1890), 0, may_be_ninety);
    EXPECT_TRUE(Est_MayBeLiving(estimator, *file, may_be_ninety, today));

    const RecordNo widower = Person(SexMale, 1900), second_wife = Person(SexFemale),
                   old_wife = Person(SexFemale, 1899);
    for (const int born : {1925, 1927, 1930}) Family(widower, 0, Person(SexMale, born));
    // Both weddings are in 1970, so only the birth in 1899 tells the two wives apart. The one
    // without a date may have been much younger than her husband.
    for (const RecordNo wife : {second_wife, old_wife})
        Mrg_SetFactDate(*file, Family(widower, wife, 0), MRG_DATE_0, DateSet(1970, 0, 0, DatePlain));
    EXPECT_TRUE(Est_MayBeLiving(estimator, *file, second_wife, today));
    EXPECT_FALSE(Est_MayBeLiving(estimator, *file, old_wife, today));
}

// However far the only date is. Who would be born in the future on an average may live.
TEST_F(LifeTest, ALongLineIsEstimatedToItsEnds) {
    const int generations = 3000;
    const RecordNo first = Person(SexMale);
    for (int i = 1; i < generations; ++i) {
        const RecordNo child = Person(SexMale);
        // Relies on people being numbered one after the other, whatever marriages are made in
        // between: `child - 1` is the person made just before. The numbers reckoned from `first`
        // and `dated` below rest on the same rule.
        Family(child - 1, 0, child);
    }
    const RecordNo dated = first + generations / 2;
    Ind_SetFactDate(*file, dated, IND_DATE_0, DateSet(1600, 0, 0, DatePlain));
    const DateValue today = DateSet(2026, 0, 0, DatePlain);
    // Five generations after 1600 end at about 1850, still too early to live. Forty generations of
    // at least 21 years lead to 2440 or later, and such a person is not taken for dead.
    for (const auto& [n, may_live] : {std::pair{first, false},
                                      {dated - 40, false},
                                      {dated - 5, false},
                                      {dated + 5, false},
                                      {dated + 40, true},
                                      {first + generations - 1, true}})
        EXPECT_EQ(Est_MayBeLiving(estimator, *file, n, today), may_live) << n;
}

// Of each person the years that are estimated, and the last year in which he counts as living.
TEST_F(LifeTest, WhatRelativesAndFactsTellOfEachLife) {
    // One row for each person. Parents are named by the name in their own row, which must come
    // earlier: a name not yet met would be entered with the number 0 and taken for nobody.
    struct Told {
        const char* name;
        Sex sex;
        const char16_t *born, *died;
        const char *father = "", *mother = "";
        // A second text that begins with `@` is written into the text part of the fact; without it
        // the text is read as the fact's date.
        std::vector<std::pair<const char16_t*, const char16_t*>> facts = {};  // a fact and its date, or place
    };
    const Told family[] = {
        {"Karl", SexMale, u"1800", u""},
        {"Anna", SexFemale, u"", u"1860"},
        {"Ben", SexMale, u"", u"", "Karl", "Anna"},
        {"Cora", SexFemale, u"", u"", "Karl", "Anna"},
        {"Dora", SexFemale, u"1840", u"", "Karl", "Anna"},
        {"Early", SexMale, u"1835", u"infant", "Karl", "Anna"},
        {"Still", SexMale, u"1836", u"stillborn", "Karl", "Anna"},
        {"Child", SexFemale, u"1837", u"child", "Karl", "Anna"},
        {"Ida", SexFemale, u"", u""},
        {"Finn", SexMale, u"", u"", "Ben", "Ida"},
        {"Gerd", SexFemale, u"", u"1899", "Ben", "Ida"},
        {"Hans", SexMale, u"", u"", "Finn", ""},
        {"Ivar", SexMale, u"1915", u"", "Hans", ""},
        {"Seen", SexMale, u"", u"aft 1890"},
        {"Unborn", SexMale, u"about 1850", u"before 1900"},
        {"Died unborn", SexFemale, u"1985", u"1 Jan 1900"},
        {"Range", SexFemale, u"1810 - 1820", u""},
        {"Baptised", SexMale, u"", u"", "", "", {{u"Christening", u"1850"}}},
        {"Buried", SexMale, u"1880", u"", "", "", {{u"Burial", u"1920"}}},
        {"Grave", SexMale, u"1880", u"", "", "", {{u"Burial", u"@Oak Hill"}}},
        {"Reserved", SexMale, u"1880", u"", "", "", {{u"Burial", u"@Plot 7, reserved"}}},
        {"Worker", SexMale, u"", u"", "", "", {{u"Occupation", u"1900"}}},
        {"Stranger", SexMale, u"", u""},
        {"As a child", SexMale, u"", u"", "", "", {{u"Baptism", u"1850"}}},
        {"Blessed", SexMale, u"", u"", "", "", {{u"Blessing", u"1850"}}},
        {"Cremated", SexMale, u"1880", u"", "", "", {{u"Cremation", u"1920"}}},
        {"Left a will", SexMale, u"1880", u"", "", "", {{u"Probate", u"1920"}}},
        {"Ill", SexMale, u"1880", u"", "", "", {{u"Cause of Death", u"1920"}}},
        {"Baptised by others", SexMale, u"1880", u"", "", "", {{u"LDS Baptism", u"1990"}}},
        {"Endowed by others", SexMale, u"1880", u"", "", "", {{u"LDS Endowment", u"1990"}}},
        {"Sealed by others", SexMale, u"1880", u"", "", "", {{u"LDS Sealing to Parents", u"1990"}}},
        {"Confirmed by others", SexMale, u"1880", u"", "", "", {{u"LDS Confirmation", u"1990"}}},
        {"At work", SexMale, u"1880", u"", "", "", {{u"Occupation", u"1990"}}},
    };
    // The empty name stands for number 0, so a row without a mother passes 0 to Family and her
    // place stays empty.
    std::map<std::string, RecordNo> people{{"", 0}};
    std::map<std::pair<std::string, std::string>, RecordNo> couples;
    for (const Told& one : family) {
        const RecordNo n = people[one.name] = Rec_NewInd(*file, one.sex);
        const auto date = [](const char16_t* text) { return DateFromString(nullptr, text).date; };
        Ind_SetFactDate(*file, n, IND_DATE_0, date(one.born));
        Ind_SetFactDate(*file, n, IND_DATE_1, date(one.died));
        for (const auto& [fact, what] : one.facts) {
            const FIELDCODE code = Field_IndFactByName(*file, fact);
            if (*what == u'@')
                Ind_SetFactLine(*file, n, Field_FactPart(code, FactText), what + 1);
            else
                Ind_SetFactDate(*file, n, code, date(what));
        }
        if (!*one.father) continue;
        // A pair met for the first time has the number 0 and gets its marriage now; later children
        // of the same two names join it and so become full siblings.
        RecordNo& couple = couples[{one.father, one.mother}];
        if (!couple) couple = Family(people[one.father], people[one.mother], 0);
        Rec_AddChild(*file, n, {couple});
    }
    const auto years = [](const std::optional<YearBounds>& bounds) {
        return bounds ? std::to_string(bounds->low) + "-" + std::to_string(bounds->high) : "?";
    };
    std::string all;
    for (const Told& one : family) {
        const RecordNo n = people[one.name];
        const LifeYears both = Est_LifeYears(estimator, *file, n);
        // The two answers given together must be the same as those given singly.
        EXPECT_EQ(both.birth, Est_BirthYear(estimator, *file, n)) << one.name;
        EXPECT_EQ(both.death, Est_DeathYear(estimator, *file, n)) << one.name;
        // Counts back from 2100 to the latest year in which he may be living. The search ends at
        // 1800 without asking about it, so a printed 1800 means that no year from 1801 on was
        // accepted.
        int last = 2100;
        while (last > 1800 && !Est_MayBeLiving(estimator, *file, n, DateSet(last, 6, 1, DatePlain))) --last;
        all += std::string(one.name) + ": born " + years(both.birth) + ", died " + years(both.death) +
               ", living until " + std::to_string(last) + "\n";
    }
    // The map sorts couples by name, so the text keeps its order whatever numbers the marriages
    // have.
    for (const auto& [couple, marriage] : couples)
        all += couple.first + " and " + couple.second + ": married " +
               years(Est_MarriageYear(estimator, *file, marriage)) + "\n";
    ExpectAsKept("lives", all);
}

}  // namespace
