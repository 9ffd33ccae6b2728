/*
 * Checks searching from the typed value to the people or pictures it finds. Compile turns a field
 * and its text into a criterion, or refuses with a message number, and Find runs the criterion
 * over the whole file. The remaining tests use the same criterion to step through results, go
 * round one scrapbook or choose the view that shows a hit. Some tests spell out the people
 * expected, while those that go through every field or condition gather one long text. In such
 * texts each person or picture is a single letter.
 */
#include "model/every_field.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "search/find/find_state.h"
#include "search/find/record_match.h"
#include "search/search_test.h"
#include "storage/file/preferences.h"
#include "storage/styles/view_type.h"
#include "support/kept_text.h"
#include "texts/search.h"

namespace {

struct Finding : SearchTest {
    std::optional<SearchCriterion> Compile(FIELDCODE field, const std::u16string& typed,
                                           FindPage page = FindPage::People) {
        // The typed text goes into all three text members, so a test needn't know which one a
        // field reads. The choices are carried over, as tests set them beforehand. Compiling may
        // rewrite values.text in its tidy form.
        values = {field, typed, typed, typed, values.choices};
        // Cleared so that a number found here later comes from this call.
        user.told = 0;
        return Find_CompileValue(*file, page, values, user);
    }
    People Find(FIELDCODE field, const std::u16string& typed = {}) {
        // A refused value has no criterion, so value() throws and the test fails instead of going
        // on with nothing.
        return Crit_FindAll(*file, Compile(field, typed).value());
    }
    FindValues values;
    Refusals user;
};

TEST_F(Finding, ANameHasEveryWordInAnyOrder) {
    const RecordNo john = Person(u"John Smith"), joined = Person(u"Johnsmithe"),
                   other = Person(u"Mary Blacksmith"), nameless = Person(u"");
    // Words are looked for inside names as well, so Johnsmithe has both. Blacksmith has only one
    // of the two.
    EXPECT_EQ(Find(IND_NAME, u"smith, john"), (People{john, joined}));
    EXPECT_EQ(Find(IND_NAME, u"="), People{nameless});
    // Index 1 is an alternate name, and it is searched like the first. Neither case nor the umlaut
    // has to be typed right.
    Ind_SetName(*file, other, IND_NAME, Name_SetText(u"Mary Müller"), 1);
    EXPECT_EQ(Find(IND_NAME, u"MÜLLER"), People{other});
    EXPECT_EQ(Find(IND_NAME, u"muller"), People{other});
    // Signs alone leave no word to look for, and nine words are too many.
    EXPECT_FALSE(Compile(IND_NAME, u"?!"));
    EXPECT_FALSE(Compile(IND_NAME, u"a b c d e f g h i"));
}

TEST_F(Finding, DatesAreTidiedAndMeanTheSameAgain) {
    const RecordNo undated = Person(u"A"), early = Person(u"B", SexMale, u"5 Mar 1850"),
                   late = Person(u"C", SexMale, u"1900");
    const struct {
        const char16_t* typed;
        const char* tidy;
        // A year stands for all its days: 5 Mar 1850 is found by ">= 1850" and by "1850", but not
        // by "> 1850". "=" means no date and "!=" some date.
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
        // What the user sees after tidying must find the same people when it is searched again. It
        // is passed as a string of its own, since Compile assigns values anew.
        EXPECT_EQ(Find(IND_DATE_0, std::u16string(values.text)), c.found) << c.tidy;
    }
    // As the end of a range, 1850 lasts until the year is over, so 5 March falls inside.
    EXPECT_EQ(Find(IND_DATE_0, u"1 Mar 1850 .. 1850"), People{early});
}

TEST_F(Finding, WhatContradictsItselfIsRefused) {
    // A range needs a lower bound first and an upper one after it. One typed backwards is
    // understood but can't match, so it gets a message of its own. Words take no sign: "=" and
    // "!=" stand alone there, for having nothing or something.
    const struct {
        FIELDCODE field;
        const char16_t* typed;
        int told;
    } cases[] = {
        {IND_DATE_0, u" ", Text::FindNoValue},           {IND_DATE_0, u"< 1850 .. 1900", Text::FindBadValue},
        {IND_DATE_0, u"1850 ..", Text::FindBadValue},    {IND_DATE_0, u"> bef 1850", Text::FindBadValue},
        {IND_DATE_0, u"!=1850", Text::FindBadValue},     {IND_DATE_0, u"1900 .. 1850", Text::FindNobody},
        {IND_HEIGHT, u"0 .. 0", Text::FindBadValue},     {IND_HEIGHT, u"tall", Text::FindBadValue},
        {IND_LINE_0, u"=Oslo", Text::FindSignWithWords}, {IND_NAME, u"!= Berg", Text::FindSignWithWords},
        {IND_NAME, u"> Berg", Text::FindSignWithWords}};
    for (const auto& c : cases) {
        EXPECT_FALSE(Compile(c.field, c.typed)) << ToUtf8(c.typed);
        EXPECT_EQ(user.told, c.told) << ToUtf8(c.typed);
    }
}

TEST_F(Finding, AnyTextLooksEverywhere) {
    People all;
    // Adds a person to the expected ones and returns the number, so that each line below hides the
    // words in a different place for somebody new.
    const auto next = [&] { return all.emplace_back(Person(u"Jan Nowak")); };
    Ind_SetFactLine(*file, next(), IND_LINE_0, u"Łódź Poland");
    Ind_SetFactLine(*file, next(), IND_CITY, u"ŁÓDŹ POLAND");
    Ind_SetFactLine(*file, next(), Fact(u"Voyage", FactText), u"Łódź Poland");
    Cite_Add(*file, IndRef(next()), IND_MEDICAL, {.text = u"in Łódź Poland"});
    Cite_Add(*file, IndRef(next()), IND_NAME,
             {.source = Cite_NewSourceWithFields(*file, {.title = u"Łódź Poland"})});
    // The two words stand on separate lines of the note, and still count as found.
    Note_Set(*file, IndRef(next()), u"Left Łódź\r\nPoland in May");
    Picture(next(), u"Łódź Poland");
    Mrg_SetFactLine(*file, Family(next(), 0), MRG_LINE_0, u"Łódź Poland");
    // Two letters are swapped, so this person must stay out of the results. That also makes him
    // the one beyond all.size() in the last line.
    Ind_SetFactLine(*file, Person(u"Jan Nowak"), IND_LINE_0, u"Lozd Poland");
    for (const char16_t* typed : {u"łódź poland", u"Lodz Poland"}) EXPECT_EQ(Find(SRCH_TEXT_ALL, typed), all);
    EXPECT_EQ(Find(SRCH_TEXT_ALL, u"?").size(), all.size() + 1);  // no word is missing from any name
}

// Every field that is offered can be searched, and the plain person is found only by what he has.
TEST_F(Finding, EveryFieldHasACaptionAndATest) {
    const RecordNo n = Person(u"Jan Nowak");
    Family(n, Person(u"Ewa Nowak", SexFemale));
    std::set<std::u16string> captions;
    for (const FIELDCODE field : Find_ListFields(*file, FindPage::People)) {
        const std::u16string caption = Find_FieldCaption(*file, field, FindPage::People);
        // The insertion fails on a caption seen before, so this also checks that no two fields
        // look alike in the list.
        EXPECT_TRUE(!caption.empty() && captions.insert(caption).second) << field << ' ' << ToUtf8(caption);
        const FindValue kind = Find_ValueOf(field, FindPage::People);
        if (kind == FindValue::Choice || kind == FindValue::None) continue;
        EXPECT_EQ(Find(field, kind == FindValue::Number ? u"5" : u"1850"), People{}) << field;
        const bool filled = field == IND_NAME || field == SRCH_TEXT_ALL;
        // Both people have names, which any text covers too. Every other typed field is empty,
        // those of their marriage included.
        EXPECT_EQ(Find(field, u"!=").size(), filled ? 2u : 0u) << field;
    }
}

// Of three people two have something in every field. Each value finds its owner, "=" the third one, and "!="
// both.
TEST_F(Finding, EveryFieldFindsWhoHasItsValue) {
    const RecordNo one = Person(u"A"), other = Person(u"B"), empty = Person(u"");
    // Index 0 is the person and 1 the marriage, so of_marriage picks the record that a field
    // belongs to.
    const RecordRef records[] = {IndRef(one), MrgRef(Family(one, 0))},
                    others[] = {IndRef(other), MrgRef(Family(other, 0))};
    // The third has a marriage as well, with nothing filled in, so "=" is tried on an empty
    // marriage and not just on a missing one.
    Family(empty, 0);
    for (const RecordRef record : records) FillEveryField(*file, record, u'A');
    for (const RecordRef record : others) FillEveryField(*file, record, u'Z');
    int fields = 0;
    for (const FIELDCODE field : Find_ListFields(*file, FindPage::People)) {
        const bool of_marriage = Field_GetClass(field) == FieldClass::Marriage;
        const FindValue kind = Find_ValueOf(field, FindPage::People);
        std::u16string value = Rec_GetFieldText(*file, records[of_marriage], field);
        // For citations the value to search for is the page of the first one.
        if (Field_GetType(field) == FieldType::Citations)
            value = Cite_Read(*file, records[of_marriage], field).at(0).page;
        if (value.empty() || kind == FindValue::Choice) continue;
        ++fields;
        // The text of a number isn't searched for; only "=" and "!=" are tried on it.
        if (kind != FindValue::Number) {
            EXPECT_EQ(Find(field, value), People{one}) << field << ' ' << ToUtf8(value);
        }
        EXPECT_EQ(Find(field, u"="), People{empty}) << field;
        EXPECT_EQ(Find(field, u"!="), (People{one, other})) << field;
    }
    // Fields without a value are skipped above, so this guards against a test that passes by
    // skipping nearly everything.
    EXPECT_GT(fields, 150);
}

// Who is found by what is typed: under each comparison, alone and as a range. What isn't understood finds a
// message.
TEST_F(Finding, EveryConditionFindsItsPeople) {
    // Typed heights are then in metres and stored ones in centimetres: 1.6 is compared with 160.
    DBPrefsSetMetric(*file, true);
    const std::pair<const char16_t*, float> people[] = {
        {u"1850", 150},      {u"5 Mar 1850", 160}, {u"bef 1850", 170}, {u"aft 1850", 180},
        {u"1840-1860", 190}, {u"1900", 200},       {u"stillborn", 0},  {u"", 0}};
    // The people are called A to H in the order of the table, so a result such as "AB" can be read
    // back from it. A height of 0 stands for none.
    std::u16string name = u"A";
    for (const auto& [born, height] : people) {
        Ind_SetMeasure(*file, Person(name, SexMale, born), IND_HEIGHT, height);
        ++name[0];
    }
    std::string all;
    // Writes one line for each search: the typed text, then the names found or the message number,
    // and the tidied text where it differs.
    const auto find = [&](FIELDCODE field, const std::u16string& typed) {
        all += ToUtf8(typed) + ": ";
        if (const auto criterion = Compile(field, typed))
            for (const RecordNo n : Crit_FindAll(*file, *criterion)) all += Name(n);
        else
            all += "message " + std::to_string(user.told);
        all += values.text != typed ? " as " + ToUtf8(values.text) + "\n" : "\n";
    };
    // Each field gets 51 searches. Every one of the seven signs is tried alone, with a value and
    // in five ranges, which makes 49, and the two after the inner loops are a range typed
    // backwards and one with equal ends.
    for (const auto& [field, first, last] :
         {std::tuple{IND_DATE_0, u"1850", u"1900"}, {IND_HEIGHT, u"1.6", u"1.9"}}) {
        for (const char16_t* sign : {u"", u"=", u"!=", u"<", u"<=", u">", u">="}) {
            find(field, sign);
            find(field, std::u16string(sign) + u' ' + first);
            for (const char16_t* second : {u"", u"<", u"<=", u">", u"="})
                find(field, std::u16string(sign) + first + u" ... " + second + last);
        }
        find(field, std::u16string(last) + u".." + first);
        find(field, std::u16string(first) + u".." + first);
    }
    ExpectAsKept("find_conditions", all);
}

TEST_F(Finding, EveryChoiceFindsItsPeople) {
    const RecordNo father = Person(u"F"), mother = Person(u"M", SexFemale), child = Person(u"C"),
                   adopted = Person(u"D", SexUnknown), lone = Person(u"E");
    const RecordNo family = Family(father, mother, {child});
    // One child with two different ties to the same couple. D is found as Adopted and as Step, and
    // also under "Not Adopted", because the other tie is enough for that.
    Rec_AddChild(*file, adopted, {family, {ParentageAdopted, true}, {ParentageStep}});
    Mrg_SetKind(*file, family, MarriageFriends);
    Mrg_SetStatus(*file, family, StatusDivorced);
    Ind_SetFlag(*file, child, IND_IN_CALENDAR, false);
    Ind_SetFlag(*file, mother, IND_IN_BOOKS, false);
    Rec_SetAttch(*file, IndRef(lone), 2, Picture(lone, u"Ship"));
    std::u16string all;
    for (const FIELDCODE field : Find_ListFields(*file, FindPage::People)) {
        if (Find_ValueOf(field, FindPage::People) != FindValue::Choice) continue;
        const FindChoices choices = Find_ListChoices(field);
        all += u'\n' + Find_FieldCaption(*file, field, FindPage::People) + u':';
        for (const SearchChoice choice : choices.entries) {
            // The choice is put where Compile picks it up, since a field of this kind takes
            // nothing from the typed text.
            values.choices[choices.table] = choice;
            all += u' ' + Find_ChoiceText(choices.table, choice) + u'=';
            for (const RecordNo n : Find(field)) all += Ind_GetName(*file, n).text;
        }
    }
    // A negated choice still needs something to look at: "Not Unknown" finds F and M but none of
    // those without a marriage. Likewise, only D and C, who have parents, appear under the
    // relationships.
    EXPECT_EQ(ToUtf8(all), R"(
Beginning status: Unknown= Married= Friends=FM Partners= Single= Other= Private= Not Unknown=FM Not Married=FM Not Friends= Not Partners=FM Not Single=FM Not Other=FM Not Private=FM
Ending status: Annulled= Death of one spouse= Divorced=FM None= Ongoing= Other= Separated= Unknown= Private= Not Annulled=FM Not Death of one spouse=FM Not Divorced= Not None=FM Not Ongoing=FM Not Other=FM Not Separated=FM Not Unknown=FM Not Private=FM
Import status: Entered here=FMCDE Appended= Merged= Not Entered here= Not Appended=FMCDE Not Merged=FMCDE
Left out of calendars: No=FMDE Yes=C
Preferred picture 1 for trees: Not preferred=FMCDE Preferred=
Preferred picture 2 for trees: Not preferred=FMCDE Preferred=
Preferred picture 3 for trees: Not preferred=FMCDE Preferred=
Preferred picture for group sheets: Not preferred=FMCD Preferred=E
Preferred picture for labels and cards: Not preferred=FMCDE Preferred=
Preferred picture for the home page: Not preferred=FMCDE Preferred=
Relationship to parents: Unknown= Natural=C Adopted=D Foster= Step=D Family member= Natural (assumed)= Not Unknown=CD Not Natural=D Not Adopted=CD Not Foster=CD Not Step=CD Not Family member=CD Not Natural (assumed)=CD
Scrapbook item: Type: Photo CD= Picture= Sound= Video= Drawing= Spreadsheet= Text= Other object= Not Photo CD=E Not Picture=E Not Sound=E Not Video=E Not Drawing=E Not Spreadsheet=E Not Text=E Not Other object=E
Sex: Unknown=D Male=FCE Female=M Not Unknown=FMCE Not Male=MD Not Female=FCDE)");
}

TEST_F(Finding, ChoicesNumbersAndMarriages) {
    const RecordNo man = Person(u"A"), woman = Person(u"B", SexFemale), single = Person(u"C");
    Family(man, 0);
    const RecordNo second = Family(man, woman);
    Mrg_SetKind(*file, second, MarriagePartners);
    Mrg_SetFactLine(*file, second, MRG_LINE_0, u"Voss");
    // The second member negates a choice, so this asks for a marriage that isn't of the kind
    // Married. The man and the woman are found through their second family.
    values.choices = {{ValueTable::MarriageKind, {MarriageMarried, true}}, {ValueTable::Flag, {1}}};
    EXPECT_EQ(Find(MRG_KIND), (People{man, woman}));
    // The man's first marriage has no such text, so the search has to go on to the next one.
    EXPECT_EQ(Crit_FirstMatchingMrg(*file, *Compile(MRG_LINE_0, u"voss"), man), second);
    EXPECT_EQ(Find(Fact_FieldCode(FactMarriageKind + MarriagePartners, FactText), u"voss"),
              (People{man, woman}));
    // One marriage without a place is enough, so the man is found despite the filled one. Whoever
    // has no marriage counts as empty too.
    EXPECT_EQ(Find(MRG_LINE_0, u"="), (People{man, single}));

    Ind_SetFlag(*file, single, IND_IN_CALENDAR, false);
    EXPECT_EQ(Find(IND_IN_CALENDAR), People{single});  // asked as "left out"
    DBPrefsSetMetric(*file, true);
    Ind_SetMeasure(*file, man, IND_HEIGHT, 180);
    Ind_SetMeasure(*file, woman, IND_HEIGHT, 150);
    // The upper bound is left out of the range, so the man's 180 doesn't match "< 1.8".
    EXPECT_EQ(Find(IND_HEIGHT, u"1.5 .. < 1.8"), People{woman});
    // Someone without a height isn't counted as smaller than 2.
    EXPECT_EQ(Find(IND_HEIGHT, u"< 2"), (People{man, woman}));
}

TEST_F(Finding, WhoHasANoteOrACaptionIsNotWithoutOne) {
    const RecordNo bare = Person(u"A"), single = Person(u"B"), husband = Person(u"C");
    // This marriage has neither note nor picture. Unlike with the marriage's own fields, that must
    // not make the husband count as someone without one.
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
    // The found people are held in the state itself, so clearing the file's marks loses none of
    // them.
    Cache_ClearMarks(*file);
    Ind_Delete(*file, smiths[1]);
    // The state is told by hand after the deletion. As the current result was the deleted one, it
    // falls back to the one before.
    Find_OnIndDeleted(state, smiths[1]);
    EXPECT_EQ(state.Current(), smiths[0]);
    EXPECT_TRUE(Find_Next(*file, state));
    // Only a search that comes back with nothing settles this, so the answer is yes until the next
    // line has tried.
    EXPECT_TRUE(state.HasNext());  // nobody knows yet
    EXPECT_FALSE(Find_Next(*file, state));
    EXPECT_FALSE(state.HasNext());
    EXPECT_EQ(state.found, (People{smiths[0], smiths[2]}));
    EXPECT_EQ(state.Current(), smiths[2]);
    // Taking out a result in front of the current one shifts the list, but the current person must
    // remain the same.
    Find_OnIndDeleted(state, smiths[0]);
    EXPECT_EQ(state.Current(), smiths[2]);
    Find_OnIndDeleted(state, smiths[2]);
    EXPECT_FALSE(state.criterion);  // the search begins anew
}

TEST_F(Finding, AnAlternateIsShownWhereItCanBeSeen) {
    const RecordNo n = Person(u"A", SexMale, u"1850");
    Ind_SetFactDate(*file, n, IND_DATE_0, Date(u"1900"), 1);
    // The range covers the first date only, so the family view will do. The alternate of 1900 is
    // found among the facts, so that result opens there.
    EXPECT_EQ(Find_ViewOfResult(*file, *Compile(IND_DATE_0, u"1800 .. 1860"), n), FamilyPage);
    EXPECT_EQ(Find_ViewOfResult(*file, *Compile(IND_DATE_0, u"1900"), n), FactsPage);
}

TEST_F(Finding, AScrapbookIsGoneRoundOnce) {
    const RecordNo n = Person(u"A");
    // After nine fixed slots the three pictures stand in 10, 11 and 12.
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

TEST_F(Finding, AScrapbookIsSearchedByEachField) {
    const RecordNo n = Person(u"A"), farm = Picture(n, u"Farm"), ship = Picture(n, u"Ship");
    Attch_SetText(*file, farm, ATTCH_CATEGORY, u"Farm");
    Attch_SetText(*file, farm, ATTCH_DESCRIPTION, u"Our farm");
    Attch_SetDate(*file, farm, Date(u"1850"));
    Attch_SetType(*file, ship, AttchOle);
    // The flag is stored as being kept out of shows, while the field is worded the other way: Ship
    // is found under No.
    Attch_SetFlag(*file, ship, ATTCH_NOT_IN_SHOW, true);
    Attch_SetFlag(*file, ship, ATTCH_IN_SCRAPBOOK, false);
    Attch_SetObjType(*file, farm, 3);
    // Besides its own place, Ship now stands in a fixed slot, which the fields for preferred
    // pictures look at.
    Rec_SetAttch(*file, IndRef(n), 4, ship);
    std::u16string all;
    const auto find = [&](FIELDCODE field, const std::u16string& typed) {
        const auto criterion = Compile(field, typed, FindPage::Objects);
        all += u' ' + typed + u'=';
        // Slots are counted from 1 and the fixed ones are passed over, so each picture is tested
        // once, at its place in the scrapbook.
        for (int slot = AttchFixedPositions + 1; slot <= Rec_GetAttchCount(*file, IndRef(n)); ++slot)
            if (Crit_TestAttchSlot(*file, criterion.value(), IndRef(n), slot))
                all += Attch_GetText(*file, Rec_GetAttch(*file, IndRef(n), slot), ATTCH_CAPTION)[0];
    };
    for (const FIELDCODE field : Find_ListFields(*file, FindPage::Objects)) {
        all += u'\n' + Find_FieldCaption(*file, field, FindPage::Objects) + u':';
        const FindValue kind = Find_ValueOf(field, FindPage::Objects);
        // Such a field takes no value at all: it is searched with an empty text, which leaves just
        // "=" before the result.
        if (kind == FindValue::None) find(field, {});
        if (kind == FindValue::Choice) {
            const FindChoices choices = Find_ListChoices(field);
            for (const SearchChoice choice : choices.entries) {
                values.choices[choices.table] = choice;
                find(field, Find_ChoiceText(choices.table, choice));
            }
        } else if (kind == FindValue::Date) {
            for (const char16_t* typed : {u"1850", u"> 1850", u"=", u"!="}) find(field, typed);
        } else if (kind != FindValue::None) {
            for (const char16_t* typed : {u"farm", u"=", u"!="}) find(field, typed);
        }
    }
    // The typed text is followed by "=" and the letters found, so "==S" means that "=" found Ship.
    // Its object type is none of those listed, so it turns up only under the negated ones.
    EXPECT_EQ(ToUtf8(all), R"(
In slide shows: No=S Yes=F
In the printed scrapbook: No=S Yes=F
Caption: farm=F == !==FS
Category: farm=F ==S !==F
Date of origin: 1850=F > 1850= ==S !==F
Description: farm=F ==S !==F
Type: Photo CD= Picture=F Sound= Video= Drawing= Spreadsheet= Text= Other object= Not Photo CD=FS Not Picture=S Not Sound=FS Not Video=FS Not Drawing=FS Not Spreadsheet=FS Not Text=FS Not Other object=FS
Preferred picture for group sheets: =
Preferred picture for labels and cards: =
Preferred picture 1 for trees: =S
Preferred picture 2 for trees: =
Preferred picture 3 for trees: =
Preferred picture for the home page: =)");
}

TEST_F(Finding, TheFieldsThatAreOfferedInTheirOrder) {
    // Made before the lists are read, so that a fact added to the file can take its place among
    // the fields.
    Fact(u"Voyage", FactText);
    std::string all;
    for (const FindPage page : {FindPage::People, FindPage::Objects, FindPage::Choice}) {
        all += "==\n";
        // The number after each caption is the value of its FindValue, so reordering that
        // enumeration changes the kept text as well.
        for (const FIELDCODE field : Find_ListFields(*file, page))
            all += ToUtf8(Find_FieldCaption(*file, field, page)) + " " +
                   std::to_string(static_cast<int>(Find_ValueOf(field, page))) + "\n";
    }
    ExpectAsKept("find_fields", all);
}

TEST_F(Finding, AnyDateIsThatOfAnyFact) {
    const RecordNo born = Person(u"A", SexMale, u"1850"), sailed = Person(u"B"), wed = Person(u"C"),
                   again = Person(u"D"), none = Person(u"E", SexMale, u"1900");
    Ind_SetFactDate(*file, sailed, Fact(u"Voyage", FactDate), Date(u"1850"));
    Mrg_SetFactDate(*file, Family(wed, 0), MRG_DATE_0, Date(u"1850"));
    Ind_SetFactDate(*file, again, IND_DATE_0, Date(u"1800"));
    // The first date is 1800, so D can be found below only through this alternate.
    Ind_SetFactDate(*file, again, IND_DATE_0, Date(u"1850"), 1);
    // One date each, in four places: a birth, an added fact, a marriage and an alternate. E, born
    // in 1900, must not be among them.
    EXPECT_EQ(Find(SRCH_DATES_ALL, u"1850"), (People{born, sailed, wed, again}));
    EXPECT_EQ(Find(SRCH_DATES_ALL, u"> 1899"), People{none});
}

}  // namespace
