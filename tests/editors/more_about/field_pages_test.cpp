// Address, medical information and lineage: what is typed and chosen there, and what the pages tell.

#include "editors/more_about/more_about_test.h"
#include "model/fields/field_values.h"
#include "model/names/name_format.h"
#include "storage/file/preferences.h"

namespace {

// The helpers write straight to the file, past any page that is open. A test that calls them with
// a page on the screen turns to the person afterwards, so that the page reads the records again.
struct FieldPagesTest : MoreAboutTest {
    // A partner given as 0 is left out, and the marriage then has one side only. The last argument
    // of Rec_AddMarriage puts the person on the husband's side when true and on the wife's when
    // false.
    RecordNo Marry(RecordNo husband, RecordNo wife, const std::vector<RecordNo>& children = {}) {
        const RecordNo marriage = Rec_NewMrg(*app.file);
        if (husband) Rec_AddMarriage(*app.file, husband, marriage, true);
        if (wife) Rec_AddMarriage(*app.file, wife, marriage, false);
        for (const RecordNo child : children) Rec_AddChild(*app.file, child, {marriage});
        return marriage;
    }
    RecordNo Named(const char16_t* name, Sex sex = SexMale) {
        const RecordNo person = Rec_NewInd(*app.file, sex);
        Ind_SetName(*app.file, person, IND_NAME, Name_SetText(name));
        return person;
    }
};

TEST_F(FieldPagesTest, EachFieldHasItsOwnPlace) {
    struct Field {
        int id;
        FIELDCODE code;
        std::string text;
    };
    // Only the first field of a page is clicked and the others are reached by Tab, so the order of
    // the rows matters: with two of them exchanged, each text would land in the other's field.
    const std::pair<int, std::vector<Field>> pages[] = {
        // in the order of the Tab key
        {AddressPage,
         {{1085, IND_STREET_1, "The Old Mill House by the River"},
          {1086, IND_STREET_2, "Mill Lane behind the Church"},
          {1087, IND_CITY, "Stratford-upon-Avon"},
          {1088, IND_STATE, "Yorkshire"},
          {1089, IND_ZIP, "LS1"},
          {1090, IND_COUNTRY, "England"},
          {1091, IND_PHONE, "123"}}},
        {MedicalPage,
         {{1118, IND_HEIGHT_DIV, "5"},
          {1119, IND_HEIGHT_MOD, "7"},
          {1120, IND_WEIGHT_DIV, "150"},
          {1121, IND_WEIGHT_MOD, "3"},
          {1122, IND_DEATH_CAUSE, "Typhus, caught in the barracks"},
          {1124, IND_MEDICAL, "Deaf since his childhood"}}},
        {LineagePage,
         {{1097, IND_TITLE, "Rear Admiral Sir"},
          {1098, IND_AKA, "Jack Bartholomew Smith"},
          {1099, IND_REF_NUM, "77"}}},
    };
    // Without the metric system height and weight have two fields each, as the table expects. With
    // it 1119 and 1121 are hidden, and the Tabs would lead past them.
    DBPrefsSetMetric(*app.file, false);
    for (const auto& [page, fields] : pages) {
        Show(page);
        // One pass over the fields builds both scripts: the typing, such as "click #1085", "type
        // The Old Mill House by the River", "key Tab", and the expectations that are played after
        // John has come back.
        std::string typing = "click #" + std::to_string(fields[0].id), shown;
        for (const Field& field : fields) {
            typing += "\ntype " + field.text + "\nkey Tab";
            shown += "expect #" + std::to_string(field.id) + " = " + field.text + "\n";
        }
        Play(typing);
        TurnTo(mary);
        // A text stored too late, after the change of person, would turn up in Mary's record.
        EXPECT_FALSE(Ind_HasData(*app.file, mary));
        for (const Field& field : fields)
            EXPECT_EQ(FamilyPageTest::Field(IndRef(john), field.code), field.text);
        // The records were compared above. This looks at the other direction, from the record back
        // into the fields.
        TurnTo(john);
        Play(shown);
    }
}

// Those that scroll a list of facts do nothing here.
TEST_F(FieldPagesTest, KeysLeadFromFieldToField) {
    Show(AddressPage);
    const std::pair<const char*, int> cases[] = {
        {"Tab", 1088},       {"Shift+Tab", 1086}, {"Enter", 1088}, {"Up", 1086},  {"Down", 1088},
        {"Ctrl+Home", 1087}, {"Ctrl+End", 1087},  {"Home", 1087},  {"End", 1087}, {"PgDn", 1087}};
    for (const auto& [key, field] : cases) {
        // Each case starts from a click into the city, so none depends on where the key before it
        // led.
        Play(std::string("click #1087\nkey ") + key);
        EXPECT_EQ(Window_Id(Focus_Get()), field) << key;
    }
}

TEST_F(FieldPagesTest, WhatWasTypedForOneCompletesTheOthers) {
    Show(AddressPage);
    Play("click #1087\ntype Leeds\nkey Tab\ntype Yorkshire\nkey Tab 2");
    TurnTo(mary);
    // Two letters are enough: "Le" must already read Leeds before the Tab, while the field still
    // has the focus. Mary's own record has neither text, so they can only come from what was typed
    // for John.
    Play("click #1087\ntype Le\nexpect #1087 = Leeds\nkey Tab\ntype Yo\nexpect #1088 = Yorkshire");
}

TEST_F(FieldPagesTest, TheFocusComesBackToItsField) {
    Show(AddressPage);
    Play("click #1087");
    // With the focus on the main window itself, the typing must still arrive in #1087. The Tab
    // after it moves on to #1088, which is why that field is expected once the lineage page has
    // been shown in between.
    Focus_Set(app.main_window);
    Play("type York\nexpect #1087 = York\nkey Tab");
    Show(LineagePage);
    Show(AddressPage);
    EXPECT_EQ(Window_Id(Focus_Get()), 1088) << "where it was before the other page";
    Show(LineagePage);
    Play("click #1100");
    Show(AddressPage);
    Show(LineagePage);
    EXPECT_EQ(Window_Id(Focus_Get()), 1100) << "a box to tick";
}

TEST_F(FieldPagesTest, MetresAndKilogramsTakeOneFieldEach) {
    DBPrefsSetMetric(*app.file, true);
    Show(MedicalPage);
    // A single Tab leads from the height to the weight and another to the cause of death, because
    // the hidden fields are passed over. If 1119 could still be reached, 75.5 would end up there.
    Play("click #1118\nkey Ctrl+A\ntype 1.80\nkey Tab\ntype 75.5\nkey Tab\ntype Typhus\nkey Tab");
    for (const int smaller_unit : {1119, 1113, 1121, 1115})
        EXPECT_FALSE(Window_IsVisible(Dialog_Item(Window_Parent(Focus_Get()), smaller_unit)));
    EXPECT_EQ(Field(IndRef(john), IND_HEIGHT_DIV), "1.80");
    EXPECT_EQ(Field(IndRef(john), IND_WEIGHT_DIV), "75.5");
    EXPECT_EQ(Field(IndRef(john), IND_DEATH_CAUSE), "Typhus");
}

TEST_F(FieldPagesTest, WhoHasNoAddressIsToldWhoseServes) {
    Marry(john, mary);
    // Writes to John's record and not to the page, which therefore learns of it only when note()
    // turns to Mary again.
    const auto set = [&](FIELDCODE code, std::u16string text) {
        Rec_SetFieldText(*app.file, IndRef(john), code, 0, text, nullptr);
    };
    const auto note = [&] {
        TurnTo(mary);
        return ToUtf8(Window_GetText(Dialog_Item(Window_Parent(Focus_Get()), 1093)));
    };
    Show(AddressPage);
    // John has no address yet either, so there is nothing to tell.
    EXPECT_EQ(note(), "");
    set(IND_STREET_1, u"Mill Lane");
    set(IND_COUNTRY, u"England");
    EXPECT_EQ(
        note(),
        "As long as no address is entered here, this one is used:\nMill Lane\nEngland\n(entered for John "
        "Smith)");
    set(IND_CITY, u"York");
    // The city comes between street and country although it was set last: the note follows the
    // order of an address and leaves out lines that are empty.
    EXPECT_NE(note().find("Mill Lane\nYork\nEngland"), std::string::npos);
    set(IND_PHONE, u"123");
    EXPECT_TRUE(note().starts_with("As long as no address is entered here, this address and phone number"));
    EXPECT_TRUE(note().ends_with("England\n123\n(entered for John Smith)"));
    // A phone number of her own doesn't replace his address, so the note stays. A city does, and
    // the note goes while she is still being typed for.
    Play(
        "click #1091\ntype 456\nexpect entered for John Smith\nclick #1087\ntype York\nexpect not entered "
        "for");
}

TEST_F(FieldPagesTest, TheTiesToBothParentsAreChanged) {
    const RecordNo carl = Named(u"Carl Gray"), family = Marry(john, mary, {carl});
    // Puts both ties into a short text, the father's first: the number of the parentage, and a "-"
    // if that side is left out. "2- 3" is a father by adoption who is left out and a foster mother
    // who isn't.
    const auto tie = [&] {
        const ParentLink link = Rec_GetParentLink(*app.file, carl, 1);
        const auto side = [](const ParentSide& s) {
            return std::to_string(s.parentage) + (s.left_out ? "-" : "");
        };
        return side(link.father) + " " + side(link.mother);
    };
    Show(LineagePage);
    app.marriage = family;
    TurnTo(carl);
    // The cases build on each other, each starting with the ties the last one left. A question
    // comes only when a tie stops being natural: the last case goes from Foster back to Natural
    // and has no answer ready.
    const struct {
        const char *steps, *expected;
    } cases[] = {
        {"expect Relationship with John Smith\nexpect #1103 = Natural\nchoose #1103 Adopted\n"
         "expect John Smith will no longer be the natural father of Carl Gray\nanswer No\n"
         "expect #1103 = Natural",
         "1 1"},
        {"choose #1103 Adopted\nanswer Yes\nexpect #1103 = Adopted", "2 1"},
        {"click #1104", "2- 1"},
        {"choose #1106 Foster\nexpect Mary Jones will no longer be the natural mother\nanswer Yes", "2- 3"},
        {"click #1107", "2- 3-"},
        {"click #1104\nclick #1107\nchoose #1106 Natural", "2 1"},
    };
    for (const auto& each : cases) {
        Play(each.steps);
        EXPECT_EQ(tie(), each.expected) << each.steps;
    }
    // Only the last choice is taken back, from "2 1" to "2 3". The two clicks before it were steps
    // of their own, so the "-" marks don't return.
    Command(CommandUndo);
    EXPECT_EQ(tie(), "2 3");
    Play("expect #1106 = Foster");
    // John has no parents in the file, so the captions name nobody and the choices can't be used.
    TurnTo(john);
    Play("expect Relationship with the father\nexpect Relationship with the mother\ngrey #1103\ngrey #1107");
}

TEST_F(FieldPagesTest, CalendarsAndTheMarriedName) {
    Show(LineagePage);
    EXPECT_TRUE(Ind_GetFlag(*app.file, john, IND_IN_CALENDAR));
    Play("click #1100");
    EXPECT_FALSE(Ind_GetFlag(*app.file, john, IND_IN_CALENDAR));
    Command(CommandUndo);
    EXPECT_TRUE(Ind_GetFlag(*app.file, john, IND_IN_CALENDAR));
    Play("expect not Married name format");

    TurnTo(mary);
    Play("grey #1109");  // without a husband there is no such name
    Marry(john, mary);
    TurnTo(john);
    TurnTo(mary);
    // The text is taken from the table of values, so the test doesn't depend on its wording, and
    // it stands in quotes because it may contain blanks.
    Play("choose #1109 \"" + ToUtf8(FldValue_Text(ValueTable::NameFormat, WifeKeepsName)) + "\"");
    EXPECT_EQ(Ind_GetNumber(*app.file, mary, IND_NAME_FMT), int{WifeKeepsName});
}

}  // namespace
