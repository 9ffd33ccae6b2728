/*
 * Runs the check of places in a file, with the fixture playing the user. A check goes through the
 * wanted facts, counts those whose place is known, or asks about the others and stores what is
 * answered. The fixture takes its answers from a queue and notes each question, so a test fills
 * the queue first, then calls Correct, and compares the questions as well as the file. Changing
 * the order of people or facts changes which answer goes to which question.
 */
#include "search/location/location_check.h"

#include <gtest/gtest.h>

#include <deque>

#include "model/facts/facts.h"
#include "model/fields/field_text.h"
#include "model/fields/fields.h"
#include "model/kept_family.h"
#include "platform/base/resources/texts.h"
#include "search/search_test.h"

namespace {

// When the queue is empty every further question is skipped, so a test lists only the answers that
// matter.
struct LocationCheckTest : KeptFamily<SearchTest>, LocQuestions {
    LocAnswer Ask(const LocQuestion& question) override {
        asked.push_back(ToUtf8(question.place) + ":" + std::to_string(question.candidates.size()));
        questions += '\n' + ToUtf8(question.name + u": " + question.caption + u" " + question.date);
        if (answers.empty()) return {LocAnswer::Skip};
        const LocAnswer answer = answers.front();
        answers.pop_front();
        return answer;
    }
    // Gives the old value and sets the new one: the first deletion is refused, later ones are
    // confirmed.
    bool ConfirmDelete() override { return std::exchange(deletes, true); }

    RecordNo BornIn(std::initializer_list<std::u16string> places, Sex sex = SexMale) {
        const RecordNo person = Person(u"Kim Berg", sex);
        // The first place goes to the main fact, the others to its alternates.
        for (int occurrence = 0; std::u16string place : places)
            Rec_SetFieldText(*file, IndRef(person), IND_LINE_0, occurrence++, place, nullptr);
        return person;
    }
    std::u16string Birthplace(RecordNo person) { return Rec_GetFieldText(*file, IndRef(person), IND_LINE_0); }
    LocCheck Check(std::vector<LocCheck::Wanted> facts) {
        return {*file, GroupEveryone, std::move(facts), memory};
    }

    PlaceMemory memory;
    std::vector<std::string> asked;
    std::string questions;
    std::deque<LocAnswer> answers;
    bool deletes = false;  // the first time
};

TEST_F(LocationCheckTest, CountsOnlyTheFactsThatAreWantedAndEachMarriageOnce) {
    const RecordNo he = BornIn({u"Boston, MA", u"Nowhere"}), she = BornIn({u"?"}, SexFemale);
    for (const RecordNo marriage : {Family(he, she, {}), Family(0, she, {})}) {
        std::u16string place = u"Salem, Ohio";
        Rec_SetFieldText(*file, MrgRef(marriage), MRG_LINE_0, 0, place, nullptr);
    }
    const auto counts = [&](std::vector<LocCheck::Wanted> facts) {
        const LocTally tally = Check(std::move(facts)).Collect();
        return std::pair(tally.found, tally.checked);
    };
    // Only his Boston counts here: a name has no place, her "?" is no place to check, and
    // "Nowhere" is an alternate.
    EXPECT_EQ(counts({{IND_NAME}, {IND_DATE_0}}), std::pair(1, 1));
    EXPECT_EQ(counts({{IND_DATE_0, true}}), std::pair(1, 2));
    // Both marriages are hers and one is his as well, yet they count as two, not three.
    EXPECT_EQ(counts({{IND_DATE_1}, {MRG_DATE_0}}).second, 2);
}

TEST_F(LocationCheckTest, AsksUntilAPlaceIsFoundOrSkipped) {
    const RecordNo corrected = BornIn({u"Sprngfield"});
    const RecordNo skipped = BornIn({u"Sprngfield"});  // may be another town
    for (const char16_t* place : {u"Småland, Sweden", u"Nowhere", u"Småland, Sweden", u"Nowhere"})
        BornIn({place});
    // "Springfield" alone fits too many towns, so the same fact is asked about again until the
    // state is added. The correction isn't carried over to the next person with the same text.
    // SkipAll silences the second Småland, while a plain Skip lets "Nowhere" come up twice.
    answers = {{LocAnswer::Store, u"Springfield"},
               {LocAnswer::Store, u"Springfield, IL"},
               {LocAnswer::Skip},
               {LocAnswer::SkipAll}};
    Check({{IND_DATE_0}}).Correct(*this);
    EXPECT_EQ(asked, (std::vector<std::string>{"Sprngfield:0", "Springfield:0", "Sprngfield:0",
                                               "Småland, Sweden:3", "Nowhere:0", "Nowhere:0"}));
    EXPECT_EQ(Birthplace(corrected), u"Springfield, IL");
    EXPECT_EQ(Birthplace(skipped), u"Sprngfield");
}

TEST_F(LocationCheckTest, TheQuestionTellsWhoseFactItIs) {
    const RecordNo he = Person(u"Ole Berg"), she = Person(u"Ida Lund", SexFemale);
    for (const RecordNo marriage : {Family(he, she), Family(0, she)}) {
        Mrg_SetFactDate(*file, marriage, MRG_DATE_0, Date(u"1850"));
        Mrg_SetFactLine(*file, marriage, MRG_LINE_0, u"Nowhere " + ToUtf16(std::to_string(marriage)));
    }
    Ind_SetFactLine(*file, he, IND_LINE_0, u"Ohio");
    // The main birth in Ohio is found and raises no question; the alternate is announced as "Birth
    // 2".
    Ind_SetFactLine(*file, he, IND_LINE_0, u"Sprngfield", 1);
    Ind_SetFactDate(*file, he, IND_DATE_0, Date(u"1820"), 1);
    // Whoever finds the text right is asked only once.
    answers = {{LocAnswer::Store, u"Sprngfield"}};
    Check({{IND_DATE_0, true}, {MRG_DATE_0}}).Correct(*this);
    EXPECT_EQ(questions, R"(
Ole Berg: Birth 2 1820
Ole Berg and Ida Lund: Marriage 1850
Ida Lund: Marriage 1850)");
}

TEST_F(LocationCheckTest, ACorrectedAlternateIsSortedInAndNoOtherIsPassedOver) {
    const RecordNo person = BornIn({u"Ohio", u"Aaa", u"Bbb", u"Ccc"});
    // Utah is sorted behind Ccc, which moves Bbb up into the place just dealt with. Bbb and Ccc
    // must still be asked about, and Utah not again. In the end the facts are Ohio, Bbb, Iowa,
    // Utah.
    answers = {{LocAnswer::Store, u"Utah"}, {LocAnswer::Skip}, {LocAnswer::Store, u"Iowa"}};
    Check({{IND_DATE_0, true}}).Correct(*this);
    EXPECT_EQ(asked, (std::vector<std::string>{"Aaa:0", "Bbb:0", "Ccc:0"}));
    EXPECT_EQ(Rec_GetFieldText(*file, IndRef(person), IND_LINE_0, 3), u"Utah");
}

TEST_F(LocationCheckTest, AnEmptiedFactGoesOnlyWhenConfirmedAndTheNextMovesUp) {
    const RecordNo person = BornIn({u"Aaa", u"Bbb", u"Ccc"}), single = BornIn({u"Ddd"});
    // An answer without text empties the fact. The first is refused and Aaa comes again; then it
    // goes, and Bbb becomes the main birth and is skipped. Ccc and Ddd go without another refusal.
    answers = {
        {LocAnswer::Store}, {LocAnswer::Store}, {LocAnswer::Skip}, {LocAnswer::Store}, {LocAnswer::Store}};
    Check({{IND_DATE_0, true}}).Correct(*this);
    EXPECT_EQ(asked, (std::vector<std::string>{"Aaa:0", "Aaa:0", "Bbb:0", "Ccc:0", "Ddd:0"}));
    EXPECT_EQ(Fact_Count(*file, IndRef(person), IND_DATE_0), 1);
    EXPECT_EQ(Birthplace(person), u"Bbb");
    EXPECT_EQ(Birthplace(single), u"");
}

}  // namespace
