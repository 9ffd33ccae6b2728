// What becomes of a fact when its last part is taken away.

#include "model/facts/fact_labels.h"
#include "model/facts/fact_order.h"
#include "model/fields/field_text.h"
#include "model/model_test.h"
#include "model/sources/citations.h"
#include "model/sources/sources.h"
#include "storage/check/check.h"

namespace {

struct EmptiedFacts : ModelTest {
    bool Type(FIELDCODE code, std::u16string text, int occurrence = 0) {
        return Rec_SetFieldText(*file, person, code, occurrence, text, nullptr);
    }
    bool IsSound() { return Check_Run(*file).IsClean(); }

    const RecordRef person = IndRef(Rec_NewInd(*file, SexFemale));
    const FIELDCODE hobby = Field_IndFactByName(*file, u"Hobby"),
                    hobby_text = Field_FactPart(hobby, FactText);
};

TEST_F(EmptiedFacts, NothingMakesNoFact) {
    EXPECT_TRUE(Type(hobby, u"") && Type(hobby_text, u""));
    EXPECT_TRUE(Type(hobby, u"1901"));
    Ind_SetName(*file, person.number, IND_NAME, Name_SetText(u"Ann Lee"));
    // A name has no room for a date, so 1901 is lost in the move and no fact at all is left in the
    // list.
    Fact_Move(*file, person, hobby, IND_NAME, 0);
    EXPECT_FALSE(Fact_HasFieldRefs(*file, person));
    EXPECT_TRUE(IsSound());
}

TEST_F(EmptiedFacts, OnlyThePageDeletesOtherFactsThanBirthAndDeath) {
    Type(hobby_text, u"Chess");
    Type(hobby_text, u"Bees", 1);
    Undo_BeginAction(*file, 5);
    // Emptying its only text leaves the first hobby as a bare occurrence: the count stays 2, and
    // the action is still the one begun above.
    EXPECT_TRUE(Type(hobby_text, u""));
    EXPECT_EQ(Undo_GetAction(*file), 5);
    EXPECT_EQ(Fact_Count(*file, person, hobby), 2);

    Fact_Delete(*file, person, hobby, 0);
    std::u16string nothing;
    // Bees is occurrence 0 by now. Emptied through this call instead of Type, the last hobby goes
    // altogether.
    EXPECT_TRUE(Rec_SetShownFactText(*file, person, hobby_text, nothing, nullptr));
    EXPECT_EQ(Fact_Count(*file, person, hobby), 0);
}

TEST_F(EmptiedFacts, WhatElseIsKnownOfOneStays) {
    const RecordNo source = Cite_NewSourceWithFields(*file, {.title = u"Hearsay"});
    const auto empty = [&](FIELDCODE code) {
        std::u16string nothing;
        EXPECT_TRUE(Rec_SetShownFactText(*file, person, code, nothing, nullptr));
    };
    for (const FIELDCODE date : {FIELDCODE{IND_DATE_0}, hobby}) {
        const FIELDCODE text = Field_FactPart(date, FactText);
        Type(date, u"1901");
        Type(text, u"Bergen");
        empty(date);
        EXPECT_EQ(Rec_GetFieldText(*file, person, text), u"Bergen");
        // Puts back the date that was just emptied, so that each part is taken away once while the
        // other remains.
        Type(date, u"1901");
        empty(text);
        EXPECT_EQ(Rec_GetFieldText(*file, person, date), u"1901");
        Cite_Add(*file, person, date, {.source = source});
        // The text was emptied before, so the citation is all that can still hold the fact.
        empty(date);
        EXPECT_EQ(Cite_Count(*file, person, date), 1);
    }
}

TEST_F(EmptiedFacts, GoWithTheSourceThatWasAllOfThem) {
    const RecordNo source = Cite_NewSourceWithFields(*file, {.title = u"Hearsay"});
    Cite_Add(*file, person, IND_DATE_0, {.source = source});
    Type(IND_DATE_0, u"1901", 1);
    // The last argument is the occurrence. Occurrences 0 and 2 now consist of a citation alone and
    // go with the source, so 1901 moves from 1 to 0.
    Cite_Add(*file, person, IND_DATE_0, {.source = source}, 2);
    Cite_DeleteSource(*file, source);
    EXPECT_EQ(Fact_Count(*file, person, IND_DATE_0), 1);
    EXPECT_EQ(Rec_GetFieldText(*file, person, IND_DATE_0), u"1901");
    EXPECT_TRUE(IsSound());
}

}  // namespace
