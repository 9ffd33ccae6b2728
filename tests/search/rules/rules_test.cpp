#include <numeric>

#include "model/kept_family.h"
#include "search/rules/error_scan.h"
#include "search/rules/title_rules.h"
#include "search/search_test.h"
#include "support/kept_text.h"

namespace {

TEST(DateRules, FindOnlyWhatIsUnlikelyForEveryDayThatTheDatesMayMean) {
    const struct {
        int rule;
        const char16_t *a, *b;
        bool unlikely;
    } cases[] = {
        {RuleBornAfterDeath, u"1 May 1900", u"30 Apr 1900", true},
        {RuleBornAfterDeath, u"1 May 1900", u"1 May 1900", false},
        {RuleBornAfterDeath, u"1 May 1900", u"1900", false},
        {RuleBornAfterDeath, u"bef 1950", u"1900", false},
        {RuleBornAfterDeath, u"1950", u"aft 1900", false},
        {RuleBornAfterDeath, u"1950", u"bet 1900 and 1949", true},
        {RuleBornAfterDeath, u"1950", u"bet 1900 and 1950", false},
        {RuleBornAfterDeath, u"1950", u"unknown", false},
        {RuleBornAfterDeath, u"1950", u"5 May", false},
        {RuleBornAfterFatherDied, u"5 Jan 1901", u"5 Mar 1900", true},
        {RuleBornAfterFatherDied, u"4 Jan 1901", u"5 Mar 1900", false},
        {RuleMotherTooOld, u"30 Nov 1900", u"1850", false},
        {RuleMotherTooOld, u"31 Dec 1900", u"1850", true},
        {RuleMotherTooYoung, u"4 May 1863", u"5 May 1850", true},
        {RuleMotherTooYoung, u"5 May 1863", u"5 May 1850", false},
        {RuleLivedTooLong, u"5 May 1800", u"5 May 1920", false},
        {RuleLivedTooLong, u"5 May 1800", u"6 May 1920", true},
        {RuleMarriedTooYoung, u"1850", u"1859", true},
        {RuleMarriedTooYoung, u"1850", u"1860", false},
        {RuleBornBeforeMarriage, u"1849", u"1850", true},
        {RuleBornLongAfterMarriage, u"1871", u"1850", true},
        {RuleChildrenOutOfOrder, u"1852", u"1851", true},
        {RuleChildrenOutOfOrder, u"5 Mar 1851", u"5 Mar 1851", false},  // twins
        {RuleMarriedAfterDeath, u"1850", u"1851", true},
    };
    for (const auto& c : cases)
        EXPECT_EQ(DataRule_IsUnlikely(c.rule, Date(c.a), Date(c.b)), c.unlikely)
            << c.rule << ' ' << ToUtf8(c.a) << ", " << ToUtf8(c.b);
    EXPECT_EQ(Match_TestDateRule(1294, {}, {}), OutcomeNoSuchRule);
}

// For each rule, how many years the first date may lie behind the second one without being unlikely.
TEST(DateRules, EachHasItsLimits) {
    std::string all;
    for (const DateRule& rule : DataRule_DateRules()) {
        int least = 300, most = -300;
        for (int years = -300; years <= 300; ++years)
            if (!DataRule_IsUnlikely(rule.rule, DateSet(1500 + years, 6, 1, DatePlain),
                                     DateSet(1500, 6, 1, DatePlain)))
                least = std::min(least, years), most = std::max(most, years);
        all +=
            '\n' + std::to_string(rule.rule) + ": " + std::to_string(least) + " to " + std::to_string(most);
    }
    EXPECT_EQ(all, R"(
1282: 13 to 300
1284: -300 to 79
1286: -300 to 0
1281: 13 to 300
1283: -300 to 49
1285: -300 to 0
1290: -300 to 0
1289: -120 to 300
1291: -300 to 0
1292: -300 to 0
1293: -300 to -10
1297: 0 to 300
1288: -300 to 20
1287: 0 to 300
1296: -300 to 0)");
}

TEST(TitleRules, MoveTitlesAndSuffixes) {
    const WordTable own({{u"Dr.", {}, WordBeginsName},
                         {u"Doc", u"Dr.", WordReplacedTitle},
                         {u"Ph.D.", {}, WordEndsName},
                         {u"Junior", u"Jr.", WordReplacedSuffix},
                         {u"Third", u"III", WordGeneration},
                         {u"Ma", {}, WordDoubtfulSuffix},
                         {u"Infant", {}, WordIsNoName}});
    const auto shipped = Match_TitleTable();
    const struct {
        int rule;
        const char16_t *given, *surname;
        const char* expected;
    } cases[] = {
        {RuleTitles, u"Lt. Col. John", u"Smith", "14 John|Smith|Lt. Col."},
        {RuleTitles, u"Major Marquis", u"Brooks", "14 Marquis|Brooks|Major"},
        {RuleTitles, u"Major Colonel John", u"Brooks", "14 John|Brooks|Major Colonel"},
        {RuleTitles, u"Lieutenant Colonel", u"Brooks", "14 |Brooks|Lieutenant Colonel"},
        {RuleTitles, u"Lt. Col.", u"Brooks", "14 |Brooks|Lt. Col."},
        {RuleSuffixes, u"John", u"Smith Jr.", "13 John,Jr.|Smith|"},
        {RuleSuffixes, u"John Esq.", u"Senior", "0 John, Esq.|Senior|"},
        {RuleSuffixes, u"John Jr. M.D.", u"Smith", "0 John, Jr. M.D.|Smith|"},
        {RuleSuffixPlaces, u"John, Ph.D.", u"Smith", "0 John|Smith|, Ph.D."},
        {RuleSuffixPlaces, u"John Third Junior", u"Smith", "13 John|Smith|III, Jr."},
        {RuleSuffixPlaces, u"John, Paul", u"Smith", "0 John Paul|Smith|"},
        {RuleSuffixPlaces, u"John Ph.D. Dr.", u"Smith", "13 John Ph.D. Dr.|Smith|"},
        {RuleSuffixPlaces, u"Yo Ma", u"Smith", "18 Yo Ma|Smith|"},
        {RuleSuffixPlaces, u"John", u"Smith Junior", "21 John|Smith Junior|"},
        {RuleTitlePlaces, u"Doc John", u"Smith", "0 John|Smith|Dr."},
        {RuleTitlePlaces, u"John Dr.", u"Smith", "22 John Dr.|Smith|"},
        {RuleTitlePlaces, u"Infant Dr. John", u"Smith", "23 John|Smith|Dr."},
    };
    for (const auto& c : cases) {
        std::u16string given = c.given, surname = c.surname, out;
        const int outcome =
            Match_ApplyTitleRule(c.rule > RuleTitles ? own : *shipped, c.rule, true, given, surname, out);
        EXPECT_EQ(std::to_string(outcome) + ' ' + ToUtf8(given + u'|' + surname + u'|' + out), c.expected);
    }
}

struct DataErrors : KeptFamily<SearchTest> {
    std::vector<DataError> Scan() {
        DataErrScan scan(*file, {});
        std::vector<DataError> all;
        while (const auto error = scan.FindNext()) all.push_back(*error);
        return all;
    }
    Refusals user;
};

TEST_F(DataErrors, NamesGetASuggestionAndLookingChangesNothing) {
    const struct {
        const char16_t* name;
        const char* suggested;
    } cases[] = {
        {u"Dr. John Smith", "John Smith|Dr."},
        {u"John Smith (Smyth)", "John Smith|Smyth"},
        {u"John \"Jack\" \\Van Dyke\\, Jr.", "John \\Van Dyke\\, Jr.|Jack"},
        {u"George Whitfield (1908–1979)", "George \\Whitfield\\ (1908–1979)|"},
        {u"George Whitfield [† 1979]", "George \\Whitfield\\ [† 1979]|"},
        {u"George Whitfield (?)", "George \\Whitfield\\ (?)|"},
        {u"George Whitfield [?]", "George \\Whitfield\\ [?]|"},
        {u"Mary Ann \\(Smith)\\", "Mary Ann \\Smith\\|"},
        {u"Mary \\Jones\\ (née Smith)", "Mary \\Jones\\|née Smith"},
        {u"Mary Jones née Smith", "|"},
        {u"Jan van der BERG", "Jan van der Berg|"},
        {u"John SMITH III", "John Smith III|"},
        {u"otto weber", "Otto Weber|"},
        {u"Lieutenant Colonel Professor John Smith",
         "|Lieutenant Colonel Professor"},  // there is no room for such a title
        {u"John Smith_Jones", "John \\Smith Jones\\|"},
        {u"Abcdefghij Abcdefghij Abcdefghij Abcdefg * Smith", "|"},  // three question marks don't fit
    };
    for (const auto& c : cases) Person(c.name);
    for (const char16_t* sound : {u"Łucja McDonald",
                                  u"山田 太郎",
                                  u"Mary \\\\",
                                  u"Karl von der Heide",
                                  u"Luis \\Ortega y Gasset\\",
                                  u"John O'Brien, Jr.",
                                  u"Mª Gal·la Roux",
                                  u"Jean\u00A0Paul Roux",
                                  u"",
                                  u"Yusuf \\al-Khwarizmi\\",
                                  u"'Abd al-'Aziz Baz",
                                  u"Ida IJsbrandy",
                                  u"Mei-ling Soong",
                                  u"Seán \\Mac an tSaoir\\",
                                  u"Sha'ul FitzGerald",
                                  u"Mary \\[--?--]\\",
                                  u"Anna N.N.",
                                  u"ნინო ბერიძე",
                                  u"John \\Smith\\ (Sr.)",
                                  u"George \\Whitfield\\ (1908-1979)",
                                  u"George (2) Whitfield",
                                  u"Mary Ann (--?--)",
                                  u"Karl von und zu Guttenberg"})
        Person(sound);
    Cache_Commit(*file);
    const std::vector<DataError> errors = Scan();
    ASSERT_EQ(errors.size(), std::size(cases));
    for (std::size_t i = 0; i < errors.size(); ++i) {
        EXPECT_EQ(ToUtf8(errors[i].suggested + u'|' + errors[i].suggested_second), cases[i].suggested);
        DataErrEdits untouched = DataErr_GetTexts(*file, errors[i]);
        EXPECT_EQ(untouched.first, cases[i].name);
        EXPECT_TRUE(DataErr_Apply(*file, errors[i], untouched, user));
    }
    EXPECT_FALSE(Cache_IsChanged(file.get()));
}

TEST_F(DataErrors, ACorrectionIsSafeAtOnceAndAnEmptyNameRefused) {
    const RecordNo john = Person(u"Dr. John Smith");
    Ind_SetTitle(*file, john, u"Prof.");
    const DataError error = Scan().at(0);
    DataErrEdits edits{u" ", error.suggested_second};
    EXPECT_FALSE(DataErr_Apply(*file, error, edits, user));
    EXPECT_EQ(user.told, 6000);
    edits.first = error.suggested;
    EXPECT_TRUE(DataErr_Apply(*file, error, edits, user));
    AfterAKill([&] { EXPECT_EQ(Field(IndRef(john), IND_TITLE) + '|' + Name(john), "Prof. Dr.|John Smith"); });
}

TEST_F(DataErrors, AFieldThatTheUserEmptiesIsEmpty) {
    const RecordNo john = Person(u"John Smith (Smyth)");
    Ind_SetName(*file, john, IND_AKA, Name_SetText(u"Jack"));
    DataErrEdits edits{u"John Smith", u""};
    const DataError error = Scan().at(0);
    EXPECT_EQ(error.suggested, u"") << "a made-up alternate name";
    EXPECT_TRUE(DataErr_Apply(*file, error, edits, user));
    EXPECT_FALSE(Ind_HasAka(*file, john));
}

TEST_F(DataErrors, AFactIsFoundByItsNameWhereverTheFileHasIt) {
    const RecordNo tom = Person(u"Tom Berg", SexMale, u"1900", u"1950");
    const FIELDCODE burial = Fact(u"Burial", FactDate);
    Ind_SetFactDate(*file, tom, burial, Date(u"1890"));
    const std::vector<DataError> errors = Scan();
    ASSERT_EQ(errors.size(), 2u);
    EXPECT_EQ(errors[0].rule, RuleBornAfterBurial);
    EXPECT_EQ(errors[1].rule, RuleDiedAfterBurial);
    EXPECT_EQ(DataErr_GetTexts(*file, errors[1]).second, u"1890");
    EXPECT_TRUE(DataErr_LooksAtDate(*file, burial));
    EXPECT_FALSE(DataErr_LooksAtDate(*file, Fact(u"Occupation", FactDate)));
}

TEST_F(DataErrors, DatesOfRelativesAreStoredTogetherAndIgnoreHoldsUntilReset) {
    const RecordNo child = Person(u"Tom Berg", SexMale, u"1900"),
                   mother = Person(u"Ann Dahl", SexFemale, u"1870", u"1890");
    Family(0, mother, {child});
    const DataError error = Scan().at(0);
    EXPECT_EQ(error.rule, RuleBornAfterMotherDied);
    DataErrEdits edits{u"1901", u"no date", true};
    EXPECT_FALSE(DataErr_Apply(*file, error, edits, user));
    EXPECT_EQ(Field(IndRef(child), IND_DATE_0), "1900");

    edits.second = u"1891";
    EXPECT_TRUE(DataErr_Apply(*file, error, edits, user));
    EXPECT_EQ(Field(IndRef(child), IND_DATE_0) + Field(IndRef(mother), IND_DATE_1), "19011891");
    EXPECT_TRUE(Scan().empty());
    DataErr_ResetIgnored(*file);
    EXPECT_EQ(Scan().size(), 1u);
}

TEST_F(DataErrors, ADateInDoubtIsAskedAboutOnce) {
    struct : Refusals {
        std::optional<int> AskCentury(int year) override { return ++asked, 1800 + year % 100; }
        int asked = 0;
    } knows;
    const RecordNo tom = Person(u"Tom Berg", SexMale, u"1900", u"1890");
    DataErrEdits edits{u"5 Mar 71", u"1890"};
    EXPECT_TRUE(DataErr_Apply(*file, Scan().at(0), edits, knows));
    EXPECT_EQ(Field(IndRef(tom), IND_DATE_0), "March 5, 1871");
    EXPECT_EQ(knows.asked, 1);
}

TEST_F(DataErrors, WhoIgnoresOneStillSeesThePersonsOthersInThisRun) {
    Person(u"Dr. john Smith");
    DataErrScan scan(*file, {});
    const DataError capitals = *scan.FindNext();
    DataErrEdits edits = DataErr_GetTexts(*file, capitals);
    edits.ignore = true;
    EXPECT_TRUE(DataErr_Apply(*file, capitals, edits, user));
    EXPECT_EQ(scan.FindNext().value_or(DataError{}).rule, RuleTitles);
    EXPECT_TRUE(Scan().empty());
}

TEST_F(DataErrors, CorrectingRulesBuildOnEachOther) {
    const RecordNo n = Person(u"Dr. john SMITH", SexMale, u"1800");
    const DataRules rules(*file);
    constexpr int codes[] = {RuleSurnameCapitals, RuleGivenCapitals, RuleTitles, RuleLivedTooLong};
    EXPECT_EQ(DataRule_CheckIndividual(rules, n, codes, NameRuleMode::Check).size(), 4u);
    EXPECT_TRUE(DataRule_CorrectIndividual(*file, rules, n, codes, NameRuleMode::Check));
    EXPECT_EQ(Name(n), "Dr. john SMITH");
    EXPECT_TRUE(
        DataRule_CorrectIndividual(*file, rules, n, codes, NameRuleMode::CorrectOrGiveUp,
                                   [](const DataRuleResult& found) { return found.rule != RuleTitles; }));
    EXPECT_EQ(Name(n), "Dr. John Smith");
    EXPECT_TRUE(DataRule_CheckAll(*file, rules, n, NameRuleMode::Correct));
    EXPECT_EQ(Name(n), "John Smith");
    Ind_SetName(*file, n, IND_NAME, Name_SetText(u"Jack SMITH"), 1);
    DataRule_CorrectIndividual(*file, rules, n, codes, NameRuleMode::Correct, {}, 1);
    EXPECT_EQ(Name(n) + ", " + Field(IndRef(n), IND_NAME, 1), "John Smith, Jack Smith");
}

TEST_F(DataErrors, EachFindingHasItsWords) {
    const RecordNo ole = Person(u"Ole Berg"), marriage = Family(ole, Person(u"Ida Lund", SexFemale));
    std::u16string all;
    for (int outcome = 1; outcome < 2000; ++outcome)
        if (const std::u16string text = DataRule_ErrorText(outcome, *file, marriage, ole); !text.empty())
            all += u'\n' + ToUtf16(std::to_string(outcome)) + u": " + text;
    EXPECT_EQ(ToUtf8(all), R"(
1: The name could not be checked.
2: Part of the surname may be among the given names.
3: The name may have wrong capitals.
4: The name may be misspelled.
5: The name has a hyphen that joins nothing.
6: The name has too many blanks.
7: The name has a character that doesn't belong there.
8: The name has a character that doesn't belong there.
9: The name has a character that doesn't belong there.
10: The name has a period too many or too few.
11: The name has a character that doesn't belong there.
12: Part of the name is missing.
13: The name may include a title.
14: The name may include a title.
15: The name has a fault that can't be corrected automatically.
16: The name may include a nickname.
1281: Born when the parent Ole Berg was under 13.
1282: Born when the parent Ole Berg was under 13.
1283: Born when the mother Ole Berg was 50 or older.
1284: Born when the father Ole Berg was 80 or older.
1285: Born after the death of the mother Ole Berg.
1286: Born 10 months or more after the death of the father Ole Berg.
1287: Born before the marriage of the parents Ole Berg and Ida Lund.
1288: Born more than 20 years after the marriage of the parents Ole Berg and Ida Lund.
1289: Lived more than 120 years.
1290: The birth date is after the death date.
1291: The birth date is after the burial date.
1292: The death date is after the burial date.
1293: Was under 10 at the marriage to Ole Berg.
1294: The birth date is empty.
1295: The date of the marriage to Ole Berg is empty.
1296: The children of the family are not in the order of their births.
1298: Somebody else has the same name and birth date.
1299: Has no parents, spouse or children.
1300: She has the same surname as her husband)");
}

TEST_F(DataErrors, RulesOfAFamilyKnowTheParentsSexAndTheChildBefore) {
    const RecordNo father = Person(u"Ole Berg", SexMale, u"1800"),
                   first = Person(u"A Berg", SexMale, u"1862"), second = Person(u"B Berg", SexMale, u"1860");
    const RecordNo marriage = Family(father, 0, {first, second});
    Mrg_SetFactDate(*file, marriage, MRG_DATE_0, Date(u"1861"));
    std::vector<int> found;
    for (const DataRuleResult& result : DataRule_CheckChild(DataRules(*file), marriage, father, second))
        found.push_back(result.outcome);
    EXPECT_EQ(found, (std::vector<int>{RuleBornBeforeMarriage, RuleChildrenOutOfOrder}));
    EXPECT_NE(DataRule_ErrorText(RuleFatherTooOld, *file, 0, father).find(u"Ole Berg"), std::u16string::npos);
}

// Whatever rule is asked for: each looks at a person, a parent, a marriage or nothing.
TEST_F(DataErrors, EachRuleLooksAtWhatItIsAbout) {
    const RecordNo old = Person(u"ole berg", SexMale, u"1750", u"1905"),
                   young = Person(u"Ida Lund", SexFemale, u"1899", u"1890"),
                   first = Person(u"A Berg", SexMale, u"1910"), second = Person(u"B Berg", SexMale, u"1900");
    Ind_SetFactDate(*file, young, Fact(u"Burial", FactDate), Date(u"1880"));
    const RecordNo marriage = Family(old, young, {first, second}), undated = Family(old, 0);
    Mrg_SetFactDate(*file, marriage, MRG_DATE_0, Date(u"1905"));
    const DataRules rules(*file);
    std::vector<int> codes(1400);
    std::iota(codes.begin(), codes.end(), 0);
    std::string all;
    const auto add = [&](const char* what, const DataRuleResults& results) {
        all += std::string("\n") + what + ':';
        for (const DataRuleResult& result : results) all += ' ' + std::to_string(result.rule);
    };
    add("him", DataRule_CheckIndividual(rules, old, codes, NameRuleMode::Check));
    add("her", DataRule_CheckIndividual(rules, young, codes, NameRuleMode::Check));
    for (const RecordNo child : {first, second, RecordNo{0}}) {
        add("child and father", DataRule_CheckParentChild(rules, marriage, old, child, codes));
        add("child and mother", DataRule_CheckParentChild(rules, marriage, young, child, codes));
        add("child alone", DataRule_CheckParentChild(rules, marriage, 0, child, codes));
        add("no marriage", DataRule_CheckParentChild(rules, 0, old, child, codes));
    }
    for (const RecordNo each : {marriage, undated, RecordNo{0}}) {
        add("his marriage", DataRule_CheckMarriage(rules, each, old, codes));
        add("her marriage", DataRule_CheckMarriage(rules, each, young, codes));
        add("nobody's", DataRule_CheckMarriage(rules, each, 0, codes));
    }
    EXPECT_EQ(all, R"(
him: 524 778 1289
her: 1290 1291 1292
child and father: 1284 1286
child and mother: 1281 1282 1285
child alone:
no marriage: 1284 1286
child and father: 1284 1287 1296
child and mother: 1281 1282 1285 1287 1296
child alone:
no marriage: 1284
child and father:
child and mother:
child alone:
no marriage:
his marriage:
her marriage: 1293 1297
nobody's:
his marriage:
her marriage:
nobody's:
his marriage:
her marriage:
nobody's:)");
}

// What each rule finds in names as people write them, and what it would make of them.
TEST_F(DataErrors, EveryRuleForManyNames) {
    const std::pair<const char16_t*, const char16_t*> names[] = {
        {u"John  Paul", u"Smith "},
        {u"John-", u"-Smith"},
        {u"Mary -Ann", u"Smith - Jones"},
        {u"Jo_hn", u"Smith_Jones"},
        {u"J*hn", u"Sm**th"},
        {u"*", u"*"},
        {u"J.P. John.", u"St.John"},
        {u"John,", u"Smith,"},
        {u"J0hn!", u"Sm1th#"},
        {u"John (Jack)", u"Smith [Smyth]"},
        {u"John \"Jack\"", u"Smith (twin"},
        {u"John?", u"?????"},
        {u"", u""},
        {u"JOHN paul", u"SMITH"},
        {u"john", u"van der BERG"},
        {u"John", u"mcDonald"},
        {u"Dr. John", u"Smith Jr."},
        {u"John, Ph.D.", u"Smith III"},
        {u"Rev. John Esq.", u"Smith"},
        {u"John Jr.", u"Smith Sr."},
        {u"Infant", u"Unknown"},
        {u"Mrs. Ann", u"Smith, widow"},
        {u"victor", u"ivers iii"},
        {u"Anna de la", u"O'BRIEN"},
        {u"D Angelo", u"d'ARC"},
        {u"mcDONALD", u"VanDerBERG"},
        {u"JOhn X", u"DeWITT-smith"},
        {u"A", u"b"},
        {u"山田", u"太郎"},
        {u"J P Capt.Jacob.", u"St. .Cla.ir"},
        {u"..J.R. Jo.hn ..", u".Berg."},
        {u"**Anna B*", u"*smith *Berg"},
        {u"?Anna ?b ????", u"?smith ?????"},
        {u"3rd 4 22ND", u"2nd 3"},
        {u"J£hn £", u"Sm¿th¡"},
        {u"Ann <Nan> (", u"Smith) \\"},
        {u"Ann [Nan] {x} \"y", u"\\Smith\\ <Smyth> x"},
        {u"_Ann_ 1_2", u"_Berg 3_b"},
        {u". Anna .  Bo", u". . Berg"},
        {u"Maj. Gen. Lt. Col. Dr. John", u"Dr. Berg"},
        {u"Major", u"Berg, Esq."},
        {u"John, Jr., Ph.D. III", u"Jr."},
        {u"Ann , ,", u"Berg, Lund"},
        {u"John Paul", u", ,"},
        {u"John  Paul  Ph.D.", u"Smith"},
        {u"John ,Jr.", u"Smith  Jr."},
        {u"John  III  Junior", u"Smith"},
        {u"Infant  Dr.  John", u"Smith"},
        {u"Sir  John M.D.", u"Smith  III"},
        {u"Senior", u"Senior Esq."},
        {u"Col. Dr. Paul, M.D., Ph.D.", u"Jr. Smith"},
        {u"Yo Ma", u"Ma"},
        {u"Paul Dr.  ", u"  Rev. Smith"},
    };
    const DataRules rules(*file);
    std::string all;
    for (const auto& [given, surname] : names) {
        all += "== " + ToUtf8(std::u16string(given) + u" | " + surname) + "\n";
        for (int code = RuleSurnameBlanks; code <= RuleTitlePlaces; ++code)
            for (const NameRuleMode mode :
                 {NameRuleMode::Check, NameRuleMode::CorrectOrGiveUp, NameRuleMode::Correct})
                for (const DataRuleResult& found :
                     DataRule_CheckName(rules, {.given = given, .surname = surname}, std::array{code}, mode))
                    all +=
                        std::to_string(code) + "/" + std::to_string(static_cast<int>(mode)) + ": " +
                        std::to_string(found.outcome) +
                        (found.changed ? " " + ToUtf8(found.name.given + u" | " + found.name.surname) : "") +
                        (found.moved_out.empty() ? "" : " out: " + ToUtf8(found.moved_out)) + "\n";
    }
    ExpectAsKept("name_rules", all);
}

}  // namespace
