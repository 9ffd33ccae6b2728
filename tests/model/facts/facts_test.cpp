/*
 * Checks how the facts of a person or a marriage are kept: occurrences that are added, deleted,
 * moved and put first, the labels of the user's own facts, and what typed text becomes. Two tests
 * make long random runs of changes, compare the file with a plain model and count records at the
 * end to see that nothing is left behind. The others check single rules on a few records.
 * Occurrence 0 is the preferred one, and writing to the place one past the last adds another.
 */
#include <algorithm>
#include <map>
#include <random>

#include "model/facts/fact_labels.h"
#include "model/facts/fact_order.h"
#include "model/facts/fact_refs.h"
#include "model/fields/field_text.h"
#include "model/model_test.h"
#include "model/people/attachment_list.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "platform/base/resources/texts.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "storage/records/line.h"

namespace {

struct FactsTest : ModelTest {
    FactsTest() { Undo_BeginAction(*file, 0); }
    static DateValue Year(int year) { return DateSet(year, 0, 0, DatePlain); }
    std::u16string TextOf(RecordRef record, FIELDCODE code, int occurrence) {
        return Line_ReadPart(*file, Fact_GetLine(*file, record, code, occurrence), code);
    }
    // The count is one past the last occurrence, so writing there adds one. It is taken once for
    // both writes: after a date is stored the count has grown, and counting again would put the
    // text into yet another occurrence.
    void Append(RecordRef record, FIELDCODE code, DateValue date, std::u16string_view text) {
        const int place = Fact_Count(*file, record, code);
        Fact_SetDate(*file, record, code, place, date);
        Fact_SetLineText(*file, record, code, place, text);
    }
};

// Random changes of a few facts, compared with plain vectors.
TEST_F(FactsTest, ListsKeepTheirOccurrences) {
    const RecordRef person = IndRef(Rec_NewInd(*file, SexMale));
    // Three built-in facts and nine of the user's own. The latter get their labels here, before
    // the records are counted, so that labels do not pass for something left behind.
    std::vector<FIELDCODE> codes = {IND_DATE_0, IND_DATE_5, IND_DATE_13};
    for (const char16_t* name : {u"A", u"B", u"C", u"D", u"E", u"F", u"G", u"H", u"I"})
        codes.push_back(Field_IndFactByName(*file, name));
    std::map<FIELDCODE, std::vector<std::pair<int, std::u16string>>> model;
    const RecordNo records = Aux_GetInUse(*file);

    std::mt19937 random(7);
    const auto pick = [&random](std::size_t n) { return static_cast<int>(random() % n); };
    for (int step = 0; step < 2000; ++step) {
        const FIELDCODE code = codes[static_cast<std::size_t>(pick(codes.size()))];
        // This reference stays valid when a move adds `model[to]`, since inserting into a std::map
        // leaves its other elements where they are.
        auto& expected = model[code];
        // Three of the six numbers add and one each deletes, puts first or moves, so the lists
        // tend to grow. An empty list gets an addition whatever the number is.
        const int what = pick(6);
        if (what < 3 || expected.empty()) {
            const std::pair<int, std::u16string> fact{1800 + pick(200),
                                                      ToUtf16("place " + std::to_string(step))};
            Append(person, code, Year(fact.first), fact.second);
            expected.push_back(fact);
        } else if (const int at = pick(expected.size()); what == 3) {
            Fact_Delete(*file, person, code, at);
            expected.erase(expected.begin() + at);
        } else if (what == 4) {
            Fact_MakeFirst(*file, person, code, at);
            // Brings the chosen one to the front and shifts those before it by one: with `at` 2, a
            // b c d becomes c a b d.
            std::rotate(expected.begin(), expected.begin() + at, expected.begin() + at + 1);
        } else {
            const FIELDCODE to = codes[static_cast<std::size_t>(pick(codes.size()))];
            // The model describes moves between two lists only, so a move within one fact is
            // passed over.
            if (to == code) continue;
            Fact_Move(*file, person, code, to, at);
            model[to].push_back(expected[static_cast<std::size_t>(at)]);
            expected.erase(expected.begin() + at);
        }
    }
    for (const FIELDCODE code : codes) {
        const auto& expected = model[code];
        ASSERT_EQ(Fact_Count(*file, person, code), static_cast<int>(expected.size())) << code;
        for (int i = 0; i < static_cast<int>(expected.size()); ++i) {
            EXPECT_EQ(DateGetYear(Fact_GetDate(*file, person, code, i)),
                      expected[static_cast<std::size_t>(i)].first);
            EXPECT_EQ(TextOf(person, code, i), expected[static_cast<std::size_t>(i)].second);
        }
        while (Fact_Count(*file, person, code)) Fact_Delete(*file, person, code, 0);
    }
    EXPECT_EQ(Aux_GetInUse(*file), records) << "texts or lists are left behind";
}

// The kinds of a marriage share one list, and the first name lies in the record: however occurrences go in
// and out of them, each stays with its fact and keeps its text.
TEST_F(FactsTest, NamesAndKindsKeepTheirOccurrences) {
    const auto kind = [](int which) { return Fact_FieldCode(FactMarriageKind + which, FactDate); };
    const RecordRef person = IndRef(Rec_NewInd(*file, SexMale)), marriage = MrgRef(Rec_NewMrg(*file));
    const std::pair<RecordRef, std::vector<FIELDCODE>> cases[] = {
        {person, {IND_NAME, IND_DATE_2, Field_IndFactByName(*file, u"Called")}},
        {marriage,
         {kind(MarriageMarried), kind(MarriageFriends), MRG_DATE_2, Field_MrgFactByName(*file, u"Banns")}}};
    const RecordNo records = Aux_GetInUse(*file);
    std::mt19937 random(11);
    const auto pick = [&random](std::size_t n) { return static_cast<int>(random() % n); };
    for (const auto& [record, codes] : cases) {
        const auto text_of = [&, record = record](FIELDCODE code, int at) {
            return Rec_GetFieldText(*file, record, Field_FactPart(code, FactText), at);
        };
        // Order is not compared here, as the kinds of a marriage lie mixed in one list. Only the
        // place of an occurrence that was put first is checked, at that step.
        std::map<FIELDCODE, std::multiset<std::u16string>> model;
        for (int step = 0; step < 500; ++step) {
            const FIELDCODE code = codes[pick(codes.size())], to = codes[pick(codes.size())];
            const int what = pick(5), count = Fact_Count(*file, record, code), at = count ? pick(count) : 0;
            const std::u16string text = text_of(code, at);
            if (what < 2 || !count) {
                const std::u16string added = ToUtf16("Text " + std::to_string(step));
                Fact_SetLineText(*file, record, code, count, added);
                model[code].insert(added);
            } else if (what == 2) {
                Fact_Delete(*file, record, code, at);
                // Erasing by value takes all equal texts, but each added text carries the number
                // of its step and so is there only once.
                model[code].erase(text);
            } else if (what == 3) {
                Fact_MakeFirst(*file, record, code, at);
                // For a kind of marriage the base field stands for the whole shared list, so the
                // chosen one must come before those of other kinds too.
                ASSERT_EQ(text_of(Field_BaseField(code), 0), text) << step;
            } else {
                // Here `to` may be the same fact: taking the text out of the model and putting it
                // back changes nothing, and the file must agree.
                Fact_Move(*file, record, code, to, at);
                model[code].erase(text);
                model[to].insert(text);
            }
            for (const FIELDCODE each : codes) {
                std::multiset<std::u16string> found;
                for (int i = 0; i < Fact_Count(*file, record, each); ++i) found.insert(text_of(each, i));
                ASSERT_EQ(found, model[each]) << "step " << step << ", field " << each;
            }
        }
        for (const FIELDCODE code : codes)
            while (Fact_Count(*file, record, code)) Fact_Delete(*file, record, code, 0);
    }
    EXPECT_EQ(Aux_GetInUse(*file), records) << "texts or lists are left behind";
}

TEST_F(FactsTest, AnEmptiedFirstOccurrenceHidesNoAlternate) {
    const RecordRef person = IndRef(Rec_NewInd(*file, SexMale));
    Append(person, IND_DATE_0, Year(1850), u"");
    Append(person, IND_DATE_0, Year(1851), u"");
    Append(person, IND_DATE_0, Year(1852), u"");
    // Stored directly, an empty date leaves the first occurrence in its place, so the other two
    // can still be reached as 1 and 2. The next addition then goes to 3, and 1852 is still at 2.
    Fact_SetDate(*file, person, IND_DATE_0, 0, DateEmpty);
    EXPECT_EQ(Fact_Count(*file, person, IND_DATE_0), 3);
    Append(person, IND_DATE_0, Year(1853), u"");
    EXPECT_EQ(DateGetYear(Fact_GetDate(*file, person, IND_DATE_0, 2)), 1852);
}

TEST_F(FactsTest, AlternateNamesAreNames) {
    const RecordNo person = Rec_NewInd(*file, SexFemale);
    Ind_SetName(*file, person, IND_NAME, Name_SetText(u"Zoë Šimková"));
    Ind_SetName(*file, person, IND_NAME, Name_SetText(u"Zoe \\van Berg\\"), 1);
    EXPECT_EQ(Ind_GetName(*file, person, IND_NAME, 1).text, u"Zoe \\van Berg\\");
    Fact_MakeFirst(*file, IndRef(person), IND_NAME, 1);
    EXPECT_EQ(Ind_GetName(*file, person).text, u"Zoe \\van Berg\\");
    EXPECT_EQ(Ind_GetName(*file, person, IND_NAME, 1).text, u"Zoë Šimková");

    // A name that is moved to another fact keeps its text, and the other way round.
    const FIELDCODE called = Field_IndFactByName(*file, u"Called");
    Fact_Move(*file, IndRef(person), IND_NAME, called, 0);
    EXPECT_EQ(TextOf(IndRef(person), called, 0), u"Zoe \\van Berg\\");
    EXPECT_EQ(Ind_GetName(*file, person).text, u"Zoë Šimková");
    // The date is there to be lost: the name keeps its text on the way back but has no date.
    Fact_SetDate(*file, IndRef(person), called, 0, Year(1900));
    Fact_Move(*file, IndRef(person), called, IND_NAME, 0);
    EXPECT_EQ(Ind_GetName(*file, person, IND_NAME, 1).text, u"Zoe \\van Berg\\");
    EXPECT_EQ(Fact_GetDate(*file, IndRef(person), IND_NAME, 1), DateEmpty);
}

TEST_F(FactsTest, KindsOfMarriagesShareTheirList) {
    const RecordRef marriage = MrgRef(Rec_NewMrg(*file));
    const FIELDCODE friends = Fact_FieldCode(FactMarriageKind + MarriageFriends, FactDate);
    Fact_SetDate(*file, marriage, friends, 0, Year(1900));
    EXPECT_EQ(Mrg_GetKind(*file, marriage.number), MarriageFriends) << "the first becomes the marriage's own";
    const FIELDCODE married = Fact_FieldCode(FactMarriageKind + MarriageMarried, FactDate);
    // Occurrences are counted within a kind: this one is number 0 of its kind though second in the
    // list, and the next is number 1 of the friends. MRG_DATE_0 counts the whole list, 2 + 1 = 3.
    Append(marriage, married, Year(1905), u"Prague");
    Append(marriage, friends, Year(1903), u"");
    EXPECT_EQ(Fact_Count(*file, marriage, friends), 2);
    EXPECT_EQ(Fact_Count(*file, marriage, married), 1);
    EXPECT_EQ(Fact_Count(*file, marriage, MRG_DATE_0), 3);

    // This is number 0 of the kind married, not of the list. It goes ahead of both friends, and
    // the marriage's kind follows whatever is first.
    Fact_MakeFirst(*file, marriage, married, 0);
    EXPECT_EQ(Mrg_GetKind(*file, marriage.number), MarriageMarried);
    EXPECT_EQ(TextOf(marriage, MRG_DATE_0, 0), u"Prague");
    EXPECT_EQ(Fact_Count(*file, marriage, friends), 2);
}

TEST_F(FactsTest, MovingAllKeepsThePreferredOneFirst) {
    const RecordRef person = IndRef(Rec_NewInd(*file, SexMale));
    const FIELDCODE trade = Field_IndFactByName(*file, u"Trade");
    // The first one added stays the preferred one though 1870 is earlier, so a move that sorted by
    // date would fail here.
    for (const int year : {1880, 1870, 1890}) Append(person, IND_DATE_7, Year(year), u"");
    Fact_MoveAll(*file, IND_DATE_7, trade);
    Fact_Move(*file, person, IND_DATE_7, trade, 0);  // none is left to move
    ASSERT_EQ(Fact_Count(*file, person, trade), 3);
    EXPECT_EQ(Fact_GetDate(*file, person, trade, 0), Year(1880));
    EXPECT_EQ(Fact_GetDate(*file, person, trade, 1), Year(1870));
}

TEST_F(FactsTest, MoreAlternatesThanFitAreRefused) {
    const RecordRef person = IndRef(Rec_NewInd(*file, SexMale));
    const FIELDCODE trade = Field_IndFactByName(*file, u"Trade");
    constexpr int most = 3855;
    // Writes the full list at once instead of adding 3855 occurrences one by one. Occurrence
    // `most` is then one past the last, and the refused addition must leave the list as long as it
    // was.
    FactEntries_Write(*file, person, Fact_Number(trade), std::vector<FactEntry>(most, {Year(1850)}));
    EXPECT_NE(ErrorOf([&] { Fact_SetDate(*file, person, trade, most, Year(1900)); }), 0);
    EXPECT_EQ(Fact_Count(*file, person, trade), most);
    Fact_DeleteAll(*file, person);
}

TEST_F(FactsTest, LabelsByName) {
    // Blanks around the name go and its first letter becomes a capital. Finding it later ignores
    // case, and labels of marriages are searched apart from those of people.
    const FactNo first = FactLabel_FindOrAdd(*file, false, u"  military rank ");
    EXPECT_EQ(FactLabel_GetText(*file, first), u"Military rank");
    EXPECT_EQ(FactLabel_Find(*file, false, u"MILITARY RANK"), first);
    EXPECT_EQ(FactLabel_Find(*file, true, u"Military rank"), FactNone);
    EXPECT_FALSE(FactLabel_SetText(*file, 0, u"Arrival")) << "birth stays birth";

    Undo_BeginAction(*file, 78);
    const FactNo second = FactLabel_FindOrAdd(*file, false, u"Čestné občanství");
    Undo_Toggle(*file);
    EXPECT_FALSE(FactLabel_Exists(*file, second));
    Undo_Toggle(*file);
    EXPECT_EQ(FactLabel_GetText(*file, second), u"Čestné občanství");

    // Deleting a label shifts no other: the second keeps its number, and the next new label fills
    // the gap.
    FactLabel_Delete(*file, first);
    EXPECT_FALSE(FactLabel_Exists(*file, first));
    EXPECT_EQ(FactLabel_GetText(*file, second), u"Čestné občanství");
    EXPECT_EQ(FactLabel_FindOrAdd(*file, false, u"Third"), first) << "the lowest free number is used again";
}

// Answers every question the same way.
struct Answers : FieldQuestions {
    std::optional<int> AskCentury(int year) override { return 1900 + year; }
    std::optional<std::u16string> CorrectDate(FIELDCODE, std::u16string_view, int) override {
        // Only the first call offers a correction. Later ones give none, so a caller that asks
        // until it gets a usable date comes to an end.
        if (++corrections > 1) return {};
        return u"3 May 1901";
    }
    std::optional<Sex> AskSex() override { return SexFemale; }
    bool Confirm(int) override { return confirms; }
    void Warn(int) override { ++warnings; }
    int corrections = 0, warnings = 0;
    bool confirms = true;
};

TEST_F(FactsTest, TypedTextIsStoredOrRefused) {
    const RecordRef person = IndRef(Rec_NewInd(*file, SexUnknown)), marriage = MrgRef(Rec_NewMrg(*file));
    DBPrefsSetMetric(*file, true);
    // `asks` tells whether there is someone to answer questions; without that the pointer is null
    // and doubtful text must be refused. `shown` is what the field reads afterwards, whether or
    // not the text was stored.
    struct Case {
        RecordRef record;
        FIELDCODE code;
        const char16_t* typed;
        bool asks, stored;
        const char16_t* shown;
    };
    // The cases build on one another, since all work on the same two records: once 3.5.1901 is
    // stored, refused texts leave May 3, 1901 to be shown. 3 May 01 is refused without questions
    // and stored when AskCentury can turn its 1 into 1901. A reference number of 12 characters is
    // cut to 11, and x as a sex becomes F through AskSex.
    const Case cases[] = {{person, IND_NAME, u"  John   Smith ", false, true, u"John Smith"},
                          {person, IND_DATE_0, u"3.5.1901", false, true, u"May 3, 1901"},
                          {person, IND_DATE_0, u"nonsense", false, false, u"May 3, 1901"},
                          {person, IND_DATE_0, u"married", false, false, u"May 3, 1901"},
                          {person, IND_DATE_0, u"3 May 01", false, false, u"May 3, 1901"},
                          {person, IND_DATE_0, u"3 May 01", true, true, u"May 3, 1901"},
                          {person, IND_DATE_5, u"nonsense", true, true, u"May 3, 1901"},
                          {person, IND_DATE_1, u"dead", false, true, u"Dead"},
                          {person, IND_SEX, u"m", false, true, u"M"},
                          {person, IND_SEX, u"x", false, false, u"M"},
                          {person, IND_SEX, u"x", true, true, u"F"},
                          {person, IND_REF_NUM, u"A-1234567890", false, true, u"A-123456789"},
                          {person, IND_LINE_1, u"  Oslo ", false, true, u"Oslo"},
                          {person, IND_HEIGHT_DIV, u"inf", false, false, u""},
                          {person, IND_HEIGHT_DIV, u"1.8", false, true, u"1.80"},
                          {person, IND_WEIGHT_DIV, u"99999999", false, false, u""},
                          {marriage, MRG_DATE_0, u"married", false, true, u"Married"},
                          {marriage, MRG_KIND, u"friends", false, true, u"Friends"},
                          {marriage, MRG_KIND, u"foes", false, false, u"Friends"},
                          {marriage, MRG_LINE_0, u"Łódź", false, true, u"Łódź"}};
    for (const Case& c : cases) {
        std::u16string text = c.typed;
        Answers answers;
        SCOPED_TRACE(ToUtf8(c.typed) + " in " + std::to_string(c.code));
        EXPECT_EQ(Rec_SetFieldText(*file, c.record, c.code, 0, text, c.asks ? &answers : nullptr), c.stored);
        EXPECT_EQ(ToUtf8(Rec_GetFieldText(*file, c.record, c.code)), ToUtf8(c.shown));
    }
}

TEST_F(FactsTest, AnEmptiedBirthGivesWayToTheNext) {
    const RecordRef person = IndRef(Rec_NewInd(*file, SexMale));
    Append(person, IND_DATE_0, Year(1850), u"");
    Append(person, IND_DATE_0, Year(1851), u"");
    std::u16string text;
    Answers answers;
    answers.confirms = false;
    // A question answered with no must leave both births alone. Once confirmed, the emptied first
    // one goes and 1851 moves up, and the undo brings the count back to 2.
    EXPECT_FALSE(Rec_SetFieldText(*file, person, IND_DATE_0, 0, text, &answers));
    EXPECT_EQ(Fact_Count(*file, person, IND_DATE_0), 2);
    answers.confirms = true;
    EXPECT_TRUE(Rec_SetFieldText(*file, person, IND_DATE_0, 0, text, &answers));
    EXPECT_EQ(Rec_GetFieldText(*file, person, IND_DATE_0), u"1851");
    Undo_Toggle(*file);
    EXPECT_EQ(Fact_Count(*file, person, IND_DATE_0), 2);
}

TEST_F(FactsTest, AMarriageWithoutADateIsStillWhatItWas) {
    const RecordNo person = Rec_NewInd(*file, SexMale), first = Rec_NewMrg(*file), second = Rec_NewMrg(*file);
    for (const RecordNo marriage : {first, second}) {
        Mrg_SetFactDate(*file, marriage, MRG_DATE_0, Year(marriage == first ? 1900 : 1910));
        Rec_AddMarriage(*file, person, marriage, true);
    }
    Mrg_SetKind(*file, first, MarriagePartners);
    Mrg_SetStatus(*file, first, StatusDivorced);
    Mrg_SetFactDate(*file, first, MRG_DATE_1, Year(1905));
    std::u16string text;
    // The marriage loses the dates of its kind and its status, yet keeps both, and it is not
    // sorted behind the one of 1910.
    EXPECT_TRUE(Rec_SetFieldText(*file, MrgRef(first), MRG_DATE_0, 0, text, nullptr));
    EXPECT_TRUE(Rec_SetFieldText(*file, MrgRef(first), MRG_DATE_1, 0, text, nullptr));
    EXPECT_EQ(Rec_GetMarriages(*file, person), (std::vector{first, second})) << "without a date it stays";

    // Nor does it end with the last proof of it.
    Cite_Add(*file, MrgRef(first), MRG_DATE_1, {.page = u"12"});
    Cite_Delete(*file, MrgRef(first), MRG_DATE_1, 0);
    EXPECT_EQ(Mrg_GetKind(*file, first), MarriagePartners);
    EXPECT_EQ(Mrg_GetStatus(*file, first), StatusDivorced);
}

TEST_F(FactsTest, WhatWasSaidOfTheOldNameIsForgotten) {
    const RecordNo person = Rec_NewInd(*file, SexMale);
    const auto flags = {IND_DONT_MAKE_SAME, IND_IGNORENAMEERR, IND_IGNOREDATEERR};
    // The text of the birth leaves the three flags set, while a new name or the date of fact 1
    // clears them. The flags are set again for each field, so no field depends on the one before
    // it.
    for (const FIELDCODE field : {IND_LINE_0, IND_NAME, IND_DATE_1}) {
        for (const FIELDCODE flag : flags) Ind_SetFlag(*file, person, flag, true);
        std::u16string text = u"1900";
        ASSERT_TRUE(Rec_SetFieldText(*file, IndRef(person), field, 0, text, nullptr));
        for (const FIELDCODE flag : flags) EXPECT_EQ(Ind_GetFlag(*file, person, flag), field == IND_LINE_0);
    }
}

TEST_F(FactsTest, WhatAnEmptiedFieldWouldLeave) {
    const RecordRef person = IndRef(Rec_NewInd(*file, SexMale));
    Append(person, IND_DATE_0, Year(1850), u"Oslo");
    Append(person, IND_DATE_0, DateEmpty, u"Bergen");
    // Asks whether nothing would be left of the fact if this text were emptied. The first
    // occurrence has a date besides, the second only Bergen, until a citation gives it something
    // more.
    EXPECT_FALSE(Rec_FactIsBare(*file, person, IND_LINE_0, 0));
    EXPECT_TRUE(Rec_FactIsBare(*file, person, IND_LINE_0, 1));
    Cite_Add(*file, person, IND_DATE_0, {.page = u"3"}, 1);
    EXPECT_FALSE(Rec_FactIsBare(*file, person, IND_LINE_0, 1));

    DBPrefsSetRefNumbers(*file, RefIndividuals, {.automatic = true});
    EXPECT_TRUE(Rec_RefNumIsAuto(*file, person));
    Ind_SetRefNum(*file, person.number, u"A1");
    EXPECT_FALSE(Rec_RefNumIsAuto(*file, person));
}

TEST_F(FactsTest, NotesFollowUndo) {
    const RecordRef person = IndRef(Rec_NewInd(*file, SexMale));
    Undo_BeginAction(*file, 32);
    Note_Set(*file, person, u"first");
    Undo_BeginAction(*file, 32);
    Note_Set(*file, person, u"second 李");
    // Toggles go back and forth between the states around the latest action: from the second note
    // to the first, then to the second again. Each note is an action of its own, or one undo would
    // take both.
    Undo_Toggle(*file);
    EXPECT_EQ(Note_Get(*file, person), u"first");
    Undo_Toggle(*file);
    EXPECT_EQ(Note_Get(*file, person), u"second 李");
    Undo_BeginAction(*file, 32);
    Note_Set(*file, person, u"");
    EXPECT_EQ(Note_Get(*file, person), u"");
    Undo_Toggle(*file);
    EXPECT_EQ(Note_Get(*file, person), u"second 李");
}

}  // namespace
