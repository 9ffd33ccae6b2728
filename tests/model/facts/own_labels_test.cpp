/*
 * Checks where a label typed by the user ends up and what is left of it when the file is opened
 * again. The text for a custom fact changes the label of that fact, while the text for a built-in
 * field goes into a slot of the preferences. The tests write through one set of calls and read
 * back through others, so both places have to agree on what is shown. Where Reopen is called, the
 * later comparisons rest on what the file holds.
 */
#include "model/facts/own_labels.h"

#include "model/facts/facts.h"
#include "model/facts/label_record.h"
#include "model/fields/fields.h"
#include "model/model_test.h"
#include "storage/file/preferences.h"

namespace {

struct OwnLabelsTest : ModelTest {};

TEST_F(OwnLabelsTest, GoToTheFactOrToThePreferences) {
    const FIELDCODE fact = Field_IndFactByName(*file, u"Guild");
    DBPrefsSetLabelText(*file, fact, u"Craft");
    DBPrefsSetLabelText(*file, MRG_WIFE, u"Frau");
    // Set for the death place and read below for the birth place: the places share one label.
    DBPrefsSetLabelText(*file, IND_LINE_1, u"at");
    // Sex has no label of its own to change, so this must pass without touching the others.
    DBPrefsSetLabelText(*file, IND_SEX, u"can have none");
    EXPECT_EQ(Pref_GetFieldLabel(*file, fact), u"Craft");
    EXPECT_EQ(Pref_GetFieldLabel(*file, IND_DATE_1), u"Death");
    EXPECT_EQ(Field_GetLabel(file.get(), MRG_WIFE), u"Frau");
    EXPECT_EQ(Field_GetLabel(file.get(), IND_LINE_0), u"at");

    // In this layout a new label for the fact is not taken: "Craft" stays and "Trade" is dropped.
    // The labels set earlier still show.
    DBPrefsSetLdsLayout(*file, true);
    DBPrefsSetLabelText(*file, fact, u"Trade");
    EXPECT_EQ(Pref_GetFieldLabel(*file, fact), u"Craft");
    EXPECT_EQ(Field_GetLabel(file.get(), MRG_WIFE), u"Frau");
    DBPrefsSetLdsLayout(*file, false);
    // Typing the built-in word empties the slot instead of storing a copy of it.
    DBPrefsSetLabelText(*file, MRG_WIFE, u"Wife");
    EXPECT_EQ(DBPrefsGetLabelSlot(*file, Pref_FieldLabelSlot(MRG_WIFE)), u"");
}

TEST_F(OwnLabelsTest, ANewNameIsKeptAsFarAsItFits) {
    const FactNo guild = Fact_Number(Field_IndFactByName(*file, u"Guild"));
    const std::u16string longest(FactLabelMaxLength, u'x');
    // One letter too many is cut off and the call still succeeds. The empty text that follows
    // succeeds too but leaves the name as it was, as the search after reopening shows.
    EXPECT_TRUE(FactLabel_SetText(*file, guild, longest + u"y"));
    EXPECT_TRUE(FactLabel_SetText(*file, guild, u""));
    // The kinds of marriage have labels in the same list, but the user can't rename them.
    EXPECT_FALSE(FactLabel_SetText(*file, FactMarriageKind + MarriageMarried, u"Wed"));
    Reopen();
    EXPECT_EQ(FactLabel_Find(*file, false, longest), guild);
    EXPECT_EQ(FactLabel_Find(*file, false, u"Guild"), FactNone);
}

TEST_F(OwnLabelsTest, TheFileHoldsThemAsMemoryDoes) {
    // One line for each label with its number, text and both flags, in the order of the list, so a
    // change of order shows up as well.
    const auto all = [&] {
        std::u16string text;
        for (const bool marriage : {false, true})
            for (const FactLabel& label : FactLabel_List(*file, marriage))
                text += ToUtf16(std::to_string(label.number)) + u" " + label.text +
                        (label.may_rename ? u" may be renamed" : u"") + (label.renamed ? u", was\n" : u"\n");
        return ToUtf8(text);
    };
    std::vector<FactNo> own;
    for (const char16_t* name : {u"Guild", u"Voyage", u"Militia", u"Feud"})
        for (const bool marriage : {false, true}) own.push_back(FactLabel_FindOrAdd(*file, marriage, name));
    // The names alternate between people and marriages, so own[2] is the Voyage of people; 0 and 7
    // below are the first and the last label added.
    EXPECT_TRUE(FactLabel_SetText(*file, own[2], u"Journey"));
    for (const std::size_t gone : {0, 7}) EXPECT_TRUE(FactLabel_Delete(*file, own[gone]));
    // A label that is already gone can't be deleted again.
    EXPECT_FALSE(FactLabel_Delete(*file, own[0]));
    const std::string before = all();
    EXPECT_NE(before.find("Journey may be renamed, was"), before.npos);
    Undo_BeginAction(*file, 0);
    Reopen();
    EXPECT_EQ(all(), before);
}

// The first version of the labels' record could lose a label that facts still had.
TEST_F(OwnLabelsTest, FactsOfAnOlderRecordGetALabelBack) {
    const RecordNo person = Ind_New(*file);
    const FIELDCODE fact = Field_IndFactByName(*file, u"Guild");
    const DateValue date = DateSet(1800, 0, 0, DatePlain);
    Fact_SetDate(*file, IndRef(person), fact, 0, date);
    // Takes the label away while a fact still uses its number. Version 1, written next, makes the
    // file look like an older one when it opens.
    FactLabel_Delete(*file, Fact_Number(fact));
    Store16(Aux_GetForWrite(*file, file->header.Get32(HdrFactLabels)) + RecVersion, 1);
    Reopen();
    // Any name will do, since the old one is lost; what counts is that the fact can be seen and
    // keeps its date.
    EXPECT_NE(Pref_GetFieldLabel(*file, fact), u"");
    EXPECT_EQ(Fact_GetDate(*file, IndRef(person), fact, 0), date);
}

}  // namespace
