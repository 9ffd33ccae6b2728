/*
 * Checks the scripts that move, copy, swap and clear fields in a record or between two records. A
 * test types values in, runs steps through FieldOp_Run and reads the fields back as text, or looks
 * at facts and citations directly. A script may name fields that don't belong to the record at
 * hand, and such steps must leave it as it is. Facts are handled part by part, so a whole fact
 * needs one step each for date, text and citations.
 */
#include "model/fields/field_ops.h"

#include "model/facts/facts.h"
#include "model/fields/field_text.h"
#include "model/fields/fields.h"
#include "model/model_test.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"

namespace {

// The records are made by member initializers, so ModelTest must have opened its file by the end
// of its constructor; SetUp would be too late.
struct FieldOpsTest : ModelTest {
    // The text comes by value because Rec_SetFieldText may write back into the string it gets.
    void Type(RecordRef record, FIELDCODE code, std::u16string text, int occurrence = 0) {
        EXPECT_TRUE(Rec_SetFieldText(*file, record, code, occurrence, text, nullptr)) << code;
    }
    std::u16string Shown(RecordRef record, FIELDCODE code) { return Rec_GetFieldText(*file, record, code); }
    // Source and target are the same record here; tests that go from one record to another call
    // FieldOp_Run themselves.
    void Run(RecordRef record, const FieldOpScript& script) { FieldOp_Run(*file, record, record, script); }
    // The same step for date, text and citations.
    static FieldOpScript Whole(FieldOp::Kind kind, FIELDCODE source, FIELDCODE target = FIELDCODE_NONE) {
        // A Clear has no target, so its steps are built with the default FIELDCODE_NONE.
        FieldOpScript script;
        for (const FactPart part : {FactDate, FactText, FactCitations})
            script.push_back({kind, Field_FactPart(source, part), Field_FactPart(target, part)});
        return script;
    }

    const RecordRef anna = IndRef(Rec_NewInd(*file, SexFemale)), olav = IndRef(Rec_NewInd(*file, SexMale));
    const RecordRef family = MrgRef(Rec_NewMrg(*file));
};

}  // namespace

TEST_F(FieldOpsTest, EveryTypeIsMovedExchangedAndCleared) {
    const RecordRef other = MrgRef(Rec_NewMrg(*file));
    const FIELDCODE job = Field_IndFactByName(*file, u"Sexton");
    // The rows pair fields of one record and of two, built-in facts with a custom one, and a name
    // with an alternate name. The one kind of field may be stored quite differently from the
    // other.
    const struct {
        RecordRef from, to;
        FIELDCODE source, target;
        std::u16string one, two;
    } cases[] = {
        {anna, anna, IND_DATE_3, IND_DATE_5, u"1850", u"1860"},
        {anna, anna, IND_LINE_3, Field_FactPart(job, FactText), u"Bergen", u"Oslo"},
        {anna, anna, IND_CITY, IND_STATE, u"Moss", u"Viken"},
        {anna, olav, IND_NAME, IND_AKA, u"Anna Vik", u"Ola Berg"},
        {anna, olav, IND_REF_NUM, IND_REF_NUM, u"A1", u"B2"},
        {family, family, MRG_LINE_1, MRG_LINE_2, u"Hamar", u"Voss"},
        {family, other, MRG_DATE_0, MRG_DATE_0, u"1901", u"1902"},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.source);
        // Runs a single step and shows both fields, source first. The steps build on each other:
        // with 1850 and 1860, Swap gives "1860|1850", Copy then "1860|1860" and Clear "|1860".
        const auto after = [&](FieldOp::Kind kind) {
            FieldOp_Run(*file, row.from, row.to, {{kind, row.source, row.target}});
            return Shown(row.from, row.source) + u"|" + Shown(row.to, row.target);
        };
        Type(row.from, row.source, row.one);
        Type(row.to, row.target, row.two);
        EXPECT_EQ(after(FieldOp::Swap), row.two + u"|" + row.one);
        EXPECT_EQ(after(FieldOp::Copy), row.two + u"|" + row.two);
        EXPECT_EQ(after(FieldOp::Clear), u"|" + row.two);
        // Clear has emptied the source, so it is filled again to give Move something to take: 1850
        // leaves it and replaces 1860 in the target.
        Type(row.from, row.source, row.one);
        EXPECT_EQ(after(FieldOp::Move), u"|" + row.one);
    }
}

TEST_F(FieldOpsTest, EachRecordTakesItsOwnSteps) {
    Type(anna, IND_DATE_3, u"1850");
    for (const FIELDCODE line : {IND_STREET_1, IND_PHONE}) Type(anna, line, u"17");
    Note_Set(*file, anna, u"Sailed.");
    Note_Set(*file, family, u"Twice.");
    // The moves go nowhere, so they mustn't take anything away.
    const FieldOpScript script = {
        {FieldOp::Move, IND_DATE_3, IND_LINE_3}, {FieldOp::Move, IND_DATE_3, IND_DATE_3},
        {FieldOp::Move, IND_DATE_3, MRG_DATE_2}, {FieldOp::Clear, FGS_ADDRESS},
        {FieldOp::Clear, FGS_NOTES_MRG},         {FieldOp::Clear, MRG_STATUS}};
    // The moves lead to the place of the same fact, to the date itself and to a field that a
    // person doesn't have. Of the rest, the person takes the address, which empties street and
    // phone, and the marriage takes its notes and status.
    Run(anna, script);
    Run(family, script);
    EXPECT_EQ(Shown(anna, IND_DATE_3), u"1850");
    EXPECT_EQ(Shown(anna, IND_STREET_1) + Shown(anna, IND_PHONE) + Note_Get(*file, family), u"");
    // Clearing the marriage notes was part of Anna's run as well, but her own note is another
    // field.
    EXPECT_EQ(Note_Get(*file, anna), u"Sailed.");
    EXPECT_EQ(Mrg_GetStatus(*file, family.number), 7);
}

TEST_F(FieldOpsTest, AFactGoesPartByPartAndItsAlternatesStay) {
    const RecordNo book = Cite_NewSourceWithFields(*file, {.title = u"Parish book"});
    const FIELDCODE job = Field_IndFactByName(*file, u"Sexton");
    // The braces give the built-in code the type of the custom one; a list in a loop needs a
    // single type.
    for (const FIELDCODE code : {FIELDCODE{IND_DATE_1}, job}) {
        Type(anna, code, u"1850");
        // The alternate gets a date, a place and a citation, while the first occurrence has just a
        // date. The script below clears the first occurrence alone.
        Fact_SetDate(*file, anna, code, 1, DateSet(1860, 0, 0, DatePlain));
        Fact_SetLineText(*file, anna, code, 1, u"Bergen");
        Cite_Add(*file, anna, code, {.source = book, .page = u"2"}, 1);
        Run(anna, Whole(FieldOp::Clear, code));
        // The index of the last occurrence, which is where the alternate must be now.
        const int left = Fact_Count(*file, anna, code) - 1;
        // An emptied custom fact disappears and its alternate moves up to 0. A built-in fact keeps
        // its empty first place, so the alternate stays at 1.
        EXPECT_EQ(left, code == job ? 0 : 1);
        EXPECT_NE(Fact_GetLine(*file, anna, code, left), 0u);
        EXPECT_EQ(Cite_Count(*file, anna, code, left), 1);
    }
    Cite_Add(*file, anna, IND_DATE_1, {.source = book, .page = u"1"});
    // This citation has to give way when the copy replaces what Olav had there.
    Cite_Add(*file, olav, IND_DATE_4, {.text = u"Hearsay"});
    FieldOp_Run(*file, anna, olav, Whole(FieldOp::Copy, IND_DATE_1, IND_DATE_4));
    // The copy brings the alternate's citation along as well as the first one.
    for (const int occurrence : {0, 1})
        EXPECT_EQ(Cite_Read(*file, olav, IND_DATE_4, occurrence),
                  Cite_Read(*file, anna, IND_DATE_1, occurrence));
    // The other fact is empty, so the swap must leave nothing behind at the old place.
    Run(olav, Whole(FieldOp::Swap, IND_DATE_4, IND_DATE_2));
    EXPECT_EQ(Cite_Read(*file, olav, IND_DATE_2), Cite_Read(*file, anna, IND_DATE_1));
    EXPECT_FALSE(Cite_HasAny(*file, olav, IND_DATE_4));
    // Anna has two citations of the book at her death and one at her job. The copy gave Olav two
    // more, and the swap moved those without counting them again: 3 + 2 = 5.
    EXPECT_EQ(Source_GetUseCount(*file, book), 5u);
}
