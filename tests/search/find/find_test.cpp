#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "search/find/find_state.h"
#include "search/find/record_match.h"
#include "search/search_test.h"
#include "storage/file/preferences.h"
#include "storage/styles/view_type.h"
#include "texts/search.h"

namespace {

struct Finding : SearchTest {
    std::optional<SearchCriterion> Compile(FIELDCODE field, const std::u16string& typed) {
        values = {field, typed, typed, typed, values.choices};
        user.told = 0;
        return Find_CompileValue(*file, FindPage::People, values, user);
    }
    People Find(FIELDCODE field, const std::u16string& typed = {}) {
        return Crit_FindAll(*file, Compile(field, typed).value());
    }
    FindValues values;
    Refusals user;
};

TEST_F(Finding, ANameHasEveryWordInAnyOrder) {
    const RecordNo john = Person(u"John Smith"), joined = Person(u"Johnsmithe"),
                   other = Person(u"Mary Blacksmith"), nameless = Person(u"");
    EXPECT_EQ(Find(IND_NAME, u"smith, john"), (People{john, joined}));
    EXPECT_EQ(Find(IND_NAME, u"="), People{nameless});
    Ind_SetName(*file, other, IND_NAME, Name_SetText(u"Mary Müller"), 1);
    EXPECT_EQ(Find(IND_NAME, u"MÜLLER"), People{other});
    EXPECT_EQ(Find(IND_NAME, u"muller"), People{});
    EXPECT_FALSE(Compile(IND_NAME, u"?!"));
    EXPECT_FALSE(Compile(IND_NAME, u"a b c d e f g h i"));
}

TEST_F(Finding, DatesAreTidiedAndMeanTheSameAgain) {
    const RecordNo undated = Person(u"A"), early = Person(u"B", SexMale, u"5 Mar 1850"),
                   late = Person(u"C", SexMale, u"1900");
    const struct {
        const char16_t* typed;
        const char* tidy;
        People found;
    } cases[] = {
        {u"1850..1900", ">= 1850 .. <= 1900", {early, late}},
        {u"aft 1850 .. bef 1901", "> 1850 .. < 1901", {late}},
        {u"bef 1900", "< 1900", {early}},
        {u"=", "=", {undated}},
        {u"!=", "!=", {early, late}},
        {u"=1850", "1850", {early}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Find(IND_DATE_0, c.typed), c.found) << c.tidy;
        EXPECT_EQ(ToUtf8(values.text), c.tidy);
        EXPECT_EQ(Find(IND_DATE_0, std::u16string(values.text)), c.found) << c.tidy;
    }
    EXPECT_EQ(Find(IND_DATE_0, u"1 Mar 1850 .. 1850"), People{early});
}

TEST_F(Finding, WhatContradictsItselfIsRefused) {
    const struct {
        FIELDCODE field;
        const char16_t* typed;
        int told;
    } cases[] = {
        {IND_DATE_0, u" ", Text::FindNoValue},        {IND_DATE_0, u"< 1850 .. 1900", Text::FindBadValue},
        {IND_DATE_0, u"1850 ..", Text::FindBadValue}, {IND_DATE_0, u"> bef 1850", Text::FindBadValue},
        {IND_DATE_0, u"!=1850", Text::FindBadValue},  {IND_DATE_0, u"1900 .. 1850", Text::FindNobody},
        {IND_HEIGHT, u"0 .. 0", Text::FindBadValue},  {IND_HEIGHT, u"tall", Text::FindBadValue}};
    for (const auto& c : cases) {
        EXPECT_FALSE(Compile(c.field, c.typed)) << ToUtf8(c.typed);
        EXPECT_EQ(user.told, c.told) << ToUtf8(c.typed);
    }
}

TEST_F(Finding, AnyTextLooksEverywhere) {
    People all;
    const auto next = [&] { return all.emplace_back(Person(u"Jan Nowak")); };
    Ind_SetFactLine(*file, next(), IND_LINE_0, u"Łódź Poland");
    Ind_SetFactLine(*file, next(), IND_CITY, u"ŁÓDŹ POLAND");
    Ind_SetFactLine(*file, next(), Fact(u"Voyage", FactText), u"Łódź Poland");
    Cite_Add(*file, IndRef(next()), IND_MEDICAL, {.text = u"in Łódź Poland"});
    Cite_Add(*file, IndRef(next()), IND_NAME,
             {.source = Cite_NewSourceWithFields(*file, {.title = u"Łódź Poland"})});
    Note_Set(*file, IndRef(next()), u"Left Łódź\r\nPoland in May");
    Picture(next(), u"Łódź Poland");
    Mrg_SetFactLine(*file, Family(next(), 0), MRG_LINE_0, u"Łódź Poland");
    Ind_SetFactLine(*file, Person(u"Jan Nowak"), IND_LINE_0, u"Lodz Poland");
    EXPECT_EQ(Find(SRCH_TEXT_ALL, u"łódź poland"), all);
    EXPECT_EQ(Find(SRCH_TEXT_ALL, u"?").size(), all.size() + 1);  // no word is missing from any name
}

// Every field that is offered can be searched, and the plain person is found only by what he has.
TEST_F(Finding, EveryFieldHasACaptionAndATest) {
    const RecordNo n = Person(u"Jan Nowak");
    Family(n, Person(u"Ewa Nowak", SexFemale));
    std::set<std::u16string> captions;
    for (const FIELDCODE field : Find_ListFields(*file, FindPage::People)) {
        const std::u16string caption = Find_FieldCaption(*file, field, FindPage::People);
        EXPECT_TRUE(!caption.empty() && captions.insert(caption).second) << field << ' ' << ToUtf8(caption);
        const FindValue kind = Find_ValueOf(field, FindPage::People);
        if (kind == FindValue::Choice || kind == FindValue::None) continue;
        EXPECT_EQ(Find(field, kind == FindValue::Number ? u"5" : u"1850"), People{}) << field;
        const bool filled = field == IND_NAME || field == SRCH_TEXT_ALL;
        EXPECT_EQ(Find(field, u"!=").size(), filled ? 2u : 0u) << field;
    }
}

TEST_F(Finding, ChoicesNumbersAndMarriages) {
    const RecordNo man = Person(u"A"), woman = Person(u"B", SexFemale), single = Person(u"C");
    Family(man, 0);
    const RecordNo second = Family(man, woman);
    Mrg_SetKind(*file, second, MarriagePartners);
    Mrg_SetFactLine(*file, second, MRG_LINE_0, u"Voss");
    values.choices = {{ValueTable::MarriageKind, {MarriageMarried, true}}, {ValueTable::Flag, {1}}};
    EXPECT_EQ(Find(MRG_KIND), (People{man, woman}));
    EXPECT_EQ(Crit_FirstMatchingMrg(*file, *Compile(MRG_LINE_0, u"voss"), man), second);
    EXPECT_EQ(Find(Fact_FieldCode(FactMarriageKind + MarriagePartners, FactText), u"voss"),
              (People{man, woman}));
    EXPECT_EQ(Find(MRG_LINE_0, u"="), (People{man, single}));

    Ind_SetFlag(*file, single, IND_IN_CALENDAR, false);
    EXPECT_EQ(Find(IND_IN_CALENDAR), People{single});  // asked as "left out"
    DBPrefsSetMetric(*file, true);
    Ind_SetMeasure(*file, man, IND_HEIGHT, 180);
    Ind_SetMeasure(*file, woman, IND_HEIGHT, 150);
    EXPECT_EQ(Find(IND_HEIGHT, u"1.5 .. < 1.8"), People{woman});
    EXPECT_EQ(Find(IND_HEIGHT, u"< 2"), (People{man, woman}));
}

TEST_F(Finding, WhoHasANoteOrACaptionIsNotWithoutOne) {
    const RecordNo bare = Person(u"A"), single = Person(u"B"), husband = Person(u"C");
    Family(husband, 0);
    for (const RecordNo n : {single, husband}) {
        Note_Set(*file, IndRef(n), u"Went to sea");
        Picture(n, u"Ship");
    }
    for (const FIELDCODE field : {ATTCH_OBJ, ATTCH_CAPTION}) {
        EXPECT_EQ(Find(field, u"="), People{bare}) << field;
        EXPECT_EQ(Find(field, u"!="), (People{single, husband})) << field;
    }
}

TEST_F(Finding, ResultsSurviveWorkMarksAndFollowDeletions) {
    const People smiths{Person(u"A Smith"), Person(u"B Smith"), Person(u"C Smith")};
    FindState state{.criterion = Compile(IND_NAME, u"smith")};
    ASSERT_TRUE(Find_Next(*file, state) && Find_Next(*file, state));
    Cache_ClearMarks(*file);
    Ind_Delete(*file, smiths[1]);
    Find_OnIndDeleted(state, smiths[1]);
    EXPECT_EQ(state.Current(), smiths[0]);
    EXPECT_TRUE(Find_Next(*file, state));
    EXPECT_FALSE(Find_Next(*file, state));
    EXPECT_EQ(state.found, (People{smiths[0], smiths[2]}));
    EXPECT_EQ(state.Current(), smiths[2]);
}

TEST_F(Finding, AnAlternateIsShownWhereItCanBeSeen) {
    const RecordNo n = Person(u"A", SexMale, u"1850");
    Ind_SetFactDate(*file, n, IND_DATE_0, Date(u"1900"), 1);
    EXPECT_EQ(Find_ViewOfResult(*file, *Compile(IND_DATE_0, u"1800 .. 1860"), n), FamilyPage);
    EXPECT_EQ(Find_ViewOfResult(*file, *Compile(IND_DATE_0, u"1900"), n), FactsPage);
}

TEST_F(Finding, AScrapbookIsGoneRoundOnce) {
    const RecordNo n = Person(u"A");
    for (const char16_t* caption : {u"Farm", u"Ship", u"Old farm"}) Picture(n, caption);
    const struct {
        const char16_t* caption;
        int shown, direction, found, asked;
    } cases[] = {{u"farm", 10, 1, 12, 0}, {u"farm", 12, 1, 10, 1}, {u"farm", 10, -1, 12, 1},
                 {u"ship", 11, 1, 11, 1}, {u"none", 11, 1, 0, 1},  {u"none", 0, 1, 0, 0},
                 {u"none", 99, -1, 0, 0}};
    for (const auto& c : cases) {
        int asked = 0;
        EXPECT_EQ(Find_NextSlot(*file, *Compile(ATTCH_CAPTION, c.caption), IndRef(n), c.shown, c.direction,
                                [&] { return ++asked < 5; }),
                  c.found);
        EXPECT_EQ(asked, c.asked) << c.shown;
    }
}

}  // namespace
