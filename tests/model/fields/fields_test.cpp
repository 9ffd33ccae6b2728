/*
 * Checks what fields are called, how typed words become values, and which fields stand in a list.
 * Captions are put together from the field's code, the form asked for, the labels in the file, the
 * preferences and, for some fields, the kind of marriage. Several tests go both ways, turning a
 * field or value into words and looking the words up again. The list tests rest on the same
 * labels: a custom fact has to appear with its parts together and in the right order. Expected
 * texts are written out in full, so a changed word or space fails.
 */
#include "model/fields/fields.h"

#include "model/facts/fact_labels.h"
#include "model/facts/facts.h"
#include "model/fields/field_lists.h"
#include "model/fields/field_text.h"
#include "model/fields/field_values.h"
#include "model/model_test.h"
#include "storage/file/preferences.h"

namespace {

struct FieldsTest : ModelTest {
    // Converted to UTF-8 so that a failure prints readable text. Marriage 0 asks for the caption
    // that belongs to no marriage in particular.
    std::string Called(FIELDCODE code, Caption caption, RecordNo marriage = 0) {
        return ToUtf8(Field_GetCaption(file.get(), code, caption, marriage));
    }
};

TEST_F(FieldsTest, CaptionsFollowLabelsAndTheKindOfMarriage) {
    // The percent sign is there because some captions hold a %s: the name of a fact must come
    // through as it is and not be taken for a pattern.
    const FIELDCODE voyage = Field_IndFactByName(*file, u"Voyage 100%");
    const RecordNo friends = Rec_NewMrg(*file);
    Mrg_SetKind(*file, friends, MarriageFriends);
    const RecordNo men = Rec_NewMrg(*file);
    // Two men, one of them in the place of the wife, so the captions can't go by the place in the
    // marriage alone.
    for (const bool as_husband : {true, false})
        Rec_AddMarriage(*file, Rec_NewInd(*file, SexMale), men, as_husband);
    using enum Caption;
    // A fact's code is followed by those of its text and citations, so voyage + 3 lies past its
    // last part and has no name. Neither have 900 and -1, which are no fields; they must give an
    // empty text rather than fail.
    const struct {
        FIELDCODE code;
        Caption caption;
        RecordNo marriage;
        const char* text;
    } cases[] = {{IND_DATE_0, None, 0, ""},
                 {IND_DATE_0, Heading, 0, "Birth date"},
                 {IND_DATE_0, Lds, 0, "Born"},
                 {IND_LINE_1, Item, 0, "Death place"},
                 {IND_DATE_3, Report, 0, "Burial"},
                 {IND_SOURCE_3, Name, 0, "Burial sources"},
                 {MRG_LINE_2, Heading, 0, "LDS Sealing to Spouse place"},
                 {voyage, Heading, 0, "Voyage 100% date"},
                 {voyage + FactText, Label, 0, "in"},
                 {voyage + FactCitations, Short, 0, "src."},
                 {voyage + 3, Name, 0, ""},
                 {MRG_DATE_0, Label, 0, "Married"},
                 {MRG_DATE_0, Label, friends, "Together"},
                 {MRG_DATE_1, Name, friends, "End of relationship"},
                 {MRG_WIFE, Label, friends, "Friend"},
                 {MRG_HUSBAND, Label, men, "Husband"},
                 {MRG_WIFE, Report, men, "Spouse"},
                 {Field_MrgKindField(*file, friends, MRG_DATE_0), Report, 0, "Friends"},
                 {RPT_CUSTOMFLD, Item, 0, "Custom text: %s"},
                 {900, Name, 0, ""},
                 {-1, Name, 0, ""}};
    for (const auto& c : cases) EXPECT_EQ(Called(c.code, c.caption, c.marriage), c.text) << c.code;
    // The number given is the one shown, here 2, and the citation field stands for its whole fact.
    EXPECT_EQ(Field_FactCaption(*file, IND_SOURCE_3, 2), u"Burial 2");
    Mrg_Delete(*file, friends);
}

TEST_F(FieldsTest, EveryValueHasItsWordsAndIsKnownByThem) {
    std::u16string all;
    // Takes the tables by number up to GedSex. A table added after that one needs a new bound here
    // and a new line in the text below.
    for (int table = 0; table <= static_cast<int>(ValueTable::GedSex); ++table) {
        all += u'\n';
        for (int value = 0; value <= FldValue_Last(ValueTable(table)); ++value)
            for (const ValueForm form : {ValueForm::Long, ValueForm::Short}) {
                const std::u16string text = FldValue_Text(ValueTable(table), value, form);
                // The long form ends in an equals sign and the short one in a space, which makes
                // "Male=M ". So every line of the expected text ends in a space that must not be
                // trimmed.
                all += text + (form == ValueForm::Long ? u"=" : u" ");
                const int known = FldValue_Parse(ValueTable(table), text, form).value_or(-1);
                // Compares words, not numbers, because one word may belong to two values: "Private
                // Beginning" is value 0 and value 7 of its table, and either is a right answer.
                EXPECT_EQ(FldValue_Text(ValueTable(table), known, form), text);
            }
    }
    EXPECT_EQ(ToUtf8(all), R"(
Unknown=? Male=M Female=F 
= Unknown=unk. Married=m. Friends=fr. Partners=part. Single=sgl. Other=oth. Private=priv. 
Annulled=ann. Death of one spouse=wid. Divorced=div. None=- Ongoing=ong. Other=oth. Separated=sep. Unknown=unk. Private=priv. 
Private Beginning=priv. Unknown Beginning=unk. Marriage=m. Friends=fr. Partners=part. Single=sgl. Other Beginning=oth. Private Beginning=priv. 
Annulment=ann. Death of One Spouse=wid. Divorce=div. No Ending=- Ongoing=ong. Other Ending=oth. Separation=sep. Unknown Ending=unk. Private Ending=priv. 
Unknown=unk. Natural=nat. Adopted=adop. Foster=fost. Step=step Family member=fam. Natural (assumed)=nat.? 
Her surname, then her husband's=both Her middle names, then her husband's surname=his Her own surname=own 
Entered here=own Appended=app. Merged=merged 
No=No Yes=Yes 
Not preferred=No Preferred=Yes 
None=None All=All Photo CD=Photo CD Picture=Picture Sound=Sound Video=Video Drawing=Drawing Spreadsheet=Spreadsheet Text=Text Other object=Other object 
UNKNOWN=U MALE=M FEMALE=F )");
}

TEST_F(FieldsTest, CaptionsFollowThePreferences) {
    // The label for "married" is set once and reaches the marriage's date in two forms, whole in
    // the report and cut to "w." as the short one.
    DBPrefsSetLabelSlot(*file, Pref_FieldLabelSlot(GLB_MARRIED), u"Wed");
    DBPrefsSetLabelSlot(*file, Pref_FieldLabelSlot(IND_LINE_0), u"at");
    DBPrefsSetLabelSlot(*file, Pref_FieldLabelSlot(MRG_HUSBAND), u"Groom");
    EXPECT_EQ(Called(MRG_DATE_0, Caption::Report), "Wed");
    EXPECT_EQ(Called(MRG_DATE_0, Caption::Short), "w.");
    // A label typed for the place of a birth also serves the place of a marriage. The Name
    // caption, used to tell fields apart, keeps "Birth place".
    EXPECT_EQ(Called(MRG_LINE_0, Caption::Label), "at");
    EXPECT_EQ(Called(IND_LINE_0, Caption::Name), "Birth place");
    EXPECT_EQ(Called(MRG_HUSBAND, Caption::Heading), "Groom");
    // Joins the names of the fields outside the range from IND_HEIGHT_DIV to IND_WEIGHT_MOD, which
    // holds the measures in single units. Those names may change with the metric setting, the
    // others may not.
    const auto others = [&] {
        std::string all;
        for (FIELDCODE code = 1; code < FIELDCODE_LAST; ++code)
            if (code < IND_HEIGHT_DIV || code > IND_WEIGHT_MOD) all += Called(code, Caption::Name) + "\n";
        return all;
    };
    DBPrefsSetMetric(*file, false);
    const std::string before = others();
    DBPrefsSetMetric(*file, true);
    EXPECT_EQ(others(), before) << "only measures have units";
    // Both switches are turned together, but each has its own caption to watch: the unit follows
    // the metric one, the words for the submitter the other.
    for (const bool on : {false, true}) {
        DBPrefsSetMetric(*file, on);
        DBPrefsSetLdsSwitch(*file, on);
        EXPECT_EQ(Called(IND_WEIGHT_DIV, Caption::Label), on ? "kg" : "lb");
        EXPECT_EQ(Field_GetLabel(file.get(), FGS_SUB_NAME), on ? u"Submitted by" : u"Prepared by");
    }
}

// The list of a record's facts shows these captions, and takes them back as what was typed.
TEST_F(FieldsTest, AFactIsFoundByItsCaption) {
    // Field_IndFactByName adds a custom fact for a name it doesn't know, so a caption it failed to
    // recognise would come back as a new code.
    for (const FIELDCODE code : {IND_NAME, IND_DATE_0, IND_DATE_1, IND_DATE_7})
        EXPECT_EQ(Field_IndFactByName(*file, Field_GetCaption(file.get(), code, Caption::Report)), code);
    // Upper and lower case make no difference, and the end of a marriage is found like any other
    // label.
    EXPECT_EQ(FactLabel_Find(*file, true, u"divorced"), FactMarriageStatus + StatusDivorced);
    // "Born" is also a caption of the birth, yet the search by label has to find the user's own
    // fact of that name.
    const FactNo own = FactLabel_Add(*file, false, u"Born", FactNone, true);
    EXPECT_EQ(FactLabel_Find(*file, false, u"born"), own);

    EXPECT_EQ(Field_CodeByName(u"CAUSE of death", Caption::Name), IND_DEATH_CAUSE);
    EXPECT_EQ(Field_CodeByName(u"Marriage place", Caption::Name), MRG_LINE_0);
    // An empty text must not match a field whose caption is empty.
    EXPECT_EQ(Field_CodeByName(u"", Caption::Lds), FIELDCODE_NONE);
}

TEST_F(FieldsTest, ListsTakeInTheCustomFacts) {
    // The larger number is added first, so the order expected below can't come from the order of
    // creation.
    const FIELDCODE ten = Field_IndFactByName(*file, u"Zz 10"), nine = Field_IndFactByName(*file, u"Zz 9");
    // FIELDCODE_LAST ends a section and is left out of the result. Custom facts are sorted into
    // the section that already holds one.
    const FIELDCODE sections[] = {IND_SEX,        FIELDCODE_LAST, ten,           IND_DATE_3,
                                  FIELDCODE_LAST, IND_AKA,        FIELDCODE_LAST};
    // With both groups off, no facts are added: "Zz 9" is missing, and "Zz 10" just moves behind
    // the burial in its own section.
    EXPECT_EQ(Field_ExpandFieldList(*file, {.individuals = false, .marriages = false}, sections),
              (std::vector<FIELDCODE>{IND_SEX, IND_DATE_3, ten, IND_AKA}));

    // Now the other custom facts join in, three codes apiece. Numbers within names go by value, so
    // 9 comes before 10, although as text "10" would be first. The last seven codes are thus two
    // facts with their parts and the alternate name.
    std::vector<FIELDCODE> list = Field_ExpandFieldList(*file, {.with_parts = true}, sections);
    EXPECT_EQ(std::vector(list.end() - 7, list.end()),
              (std::vector<FIELDCODE>{nine, nine + 1, nine + 2, ten, ten + 1, ten + 2, IND_AKA}));
    // The list is filled up with custom facts alone; a built-in one that the sections don't name
    // stays out.
    EXPECT_EQ(std::ranges::count(list, IND_DATE_0), 0);
    const std::size_t before = list.size();
    // The kind of marriage goes with its date, text and citations, hence three codes fewer.
    Field_DropMrgKindFact(list);
    EXPECT_EQ(list.size(), before - 3);
}

TEST_F(FieldsTest, ListsHoldEveryFactThatHasALabel) {
    const std::vector<FIELDCODE> list = Field_BuildFactList(*file, {});
    for (const bool marriage : {false, true})
        for (const FactLabel& label : FactLabel_List(*file, marriage))
            if (const FIELDCODE fact = Fact_FieldCode(label.number, FactDate); Field_IsCustomFact(fact)) {
                // Exactly one, so a label that is left out and a label listed twice both fail.
                EXPECT_EQ(std::ranges::count(list, fact), 1) << ToUtf8(label.text);
            }

    // "Birth of a son" may not come between a birth and its place.
    const std::vector<FIELDCODE> parts = Field_BuildFactList(*file, {.with_parts = true});
    // Three parts for each fact, in the order of the short list. Index 7, for example, must be
    // part 1, the text, of fact 2.
    ASSERT_EQ(parts.size(), 3 * list.size());
    for (std::size_t i = 0; i < parts.size(); ++i)
        EXPECT_EQ(parts[i], Field_FactPart(list[i / 3], static_cast<FactPart>(i % 3)));
}

TEST_F(FieldsTest, TheFactsOfARecordAreCountedUpToTheLast) {
    const RecordNo n = Rec_NewInd(*file, SexMale);
    for (int i = 0; i < 3; ++i) Ind_SetFactDate(*file, n, IND_DATE_0, DateSet(1850 + i, 0, 0, DatePlain), i);
    // Empties the first of three births. The count goes up to the last one in use, so it stays 3
    // and the later births keep their numbers.
    Ind_SetFactDate(*file, n, IND_DATE_0, DateEmpty);
    EXPECT_EQ(Field_ListFacts(*file, IndRef(n)), (std::vector<FactTally>{{IND_DATE_0, 3}}));
    // Asked by its place, the fact counts the same as by its date.
    EXPECT_EQ(Field_FactCount(*file, {n}, IND_LINE_0), 3);
    EXPECT_EQ(Field_FactCount(*file, {n}, IND_DATE_1), 0);
    // A field that can't repeat counts as one. So does a marriage field asked of a person, while a
    // fact that is merely absent counts 0.
    EXPECT_EQ(Field_FactCount(*file, {n}, IND_SEX), 1);
    EXPECT_EQ(Field_FactCount(*file, {n}, MRG_DATE_0), 1);

    const RecordNo marriage = Rec_NewMrg(*file);
    const FIELDCODE banns = Field_MrgFactByName(*file, u"Banns");
    EXPECT_TRUE(Field_ListFacts(*file, MrgRef(marriage)).empty());
    // Entered out of order on purpose. The list has to bring beginning, end, other built-in facts
    // and custom ones, in that order.
    for (const FIELDCODE code : {FIELDCODE{MRG_DATE_1}, FIELDCODE{MRG_DATE_2}, banns, FIELDCODE{MRG_DATE_0}})
        Fact_SetDate(*file, MrgRef(marriage), code, 0, DateSet(1880, 0, 0, DatePlain));
    // The beginning and the end appear under the codes for this marriage's kind and not under the
    // plain MRG_DATE_0 and MRG_DATE_1.
    EXPECT_EQ(Field_ListFacts(*file, MrgRef(marriage)),
              (std::vector<FactTally>{{Field_MrgKindField(*file, marriage, MRG_DATE_0), 1},
                                      {Field_MrgKindField(*file, marriage, MRG_DATE_1), 1},
                                      {MRG_DATE_2, 1},
                                      {banns, 1}}));
}

// People and marriages may each have a fact of one name.
TEST_F(FieldsTest, AListTellsTheFactsOfMarriagesApart) {
    // "Feud" exists for marriages and, from the next line on, for people; "Banns" exists for
    // marriages alone. So only "Feud" needs the addition in brackets, and the person's fact goes
    // without it.
    for (const char16_t* name : {u"Feud", u"Banns"}) Field_MrgFactByName(*file, name);
    const FIELDCODE feud = Field_IndFactByName(*file, u"Feud");
    const auto listed = [&](FIELDCODE code) { return ToUtf8(Field_ListCaption(*file, code, Caption::Name)); };
    EXPECT_EQ(listed(feud), "Feud");
    EXPECT_EQ(listed(Field_MrgFactByLabel(*file, u"Feud", FactDate)), "Feud (marriage)");
    EXPECT_EQ(listed(Field_MrgFactByLabel(*file, u"Banns", FactDate)), "Banns");
}

TEST_F(FieldsTest, MeasuresShowInTheUnitsOfTheFile) {
    const RecordNo n = Rec_NewInd(*file, SexMale);
    std::u16string all;
    // Heights are stored in centimetres and weights in grams, whatever the file shows. 180 cm are
    // 70.9 inches, rounded to 71, or 5 ft 11 in; 71500 g are about 2522 ounces, or 157 lb 10 oz.
    for (const auto& [height, weight] : {std::pair(180.f, 71500.f), {61.f, 3000.f}, {0.f, 0.f}}) {
        Ind_SetMeasure(*file, n, IND_HEIGHT, height);
        Ind_SetMeasure(*file, n, IND_WEIGHT, weight);
        for (const bool metric : {false, true}) {
            DBPrefsSetMetric(*file, metric);
            all += u'\n';
            // The DIV fields give the larger unit as a bare number, such as the 5 of 5 ft 11 in.
            // In metric they carry the whole measure, 1.80.
            for (const FIELDCODE code : {IND_HEIGHT, IND_WEIGHT, IND_HEIGHT_DIV, IND_WEIGHT_DIV})
                all += Rec_GetFieldText(*file, IndRef(n), code) + (code == IND_WEIGHT_DIV ? u";" : u"; ");
        }
    }
    // A measure of 0 means that none is known and shows as nothing. The DIV fields still give 0 in
    // feet and pounds, but are empty in metric.
    EXPECT_EQ(ToUtf8(all), R"(
5 ft 11 in; 157 lb 10 oz; 5; 157;
1.80 m; 71.5 kg; 1.80; 71.5;
2 ft 0 in; 6 lb 10 oz; 2; 6;
0.61 m; 3 kg; 0.61; 3;
; ; 0; 0;
; ; ; ;)");
}

TEST_F(FieldsTest, TypedWordsSetTheKindAndTheEndOfAMarriage) {
    const RecordNo n = Rec_NewMrg(*file);
    // Long and short words are accepted in either case. The rows work on one marriage in turn, so
    // the unknown word at the end must be refused and leave "Annulled" from the row before.
    for (const auto& [code, typed, shown] : {std::tuple(MRG_KIND, u"partners", "Partners"),
                                             {MRG_KIND, u"fr.", "Friends"},
                                             {MRG_STATUS, u"DIVORCED", "Divorced"},
                                             {MRG_STATUS, u"ann.", "Annulled"},
                                             {MRG_STATUS, u"nonsense", "Annulled"}}) {
        std::u16string text = typed;
        EXPECT_EQ(Rec_SetFieldText(*file, MrgRef(n), code, 0, text, nullptr), text != u"nonsense");
        EXPECT_EQ(ToUtf8(Rec_GetFieldText(*file, MrgRef(n), code)), shown);
    }
}

TEST_F(FieldsTest, ATypedSexBecomesItsLetter) {
    const RecordNo n = Rec_NewInd(*file, SexUnknown);
    for (const auto& [typed, sex, shown] :
         {std::tuple(u"female", SexFemale, "F"), {u"m", SexMale, "M"}, {u"?", SexUnknown, "?"}}) {
        // A copy is needed because the setter writes the accepted form back: "female" goes in and
        // "F" comes out, which is checked apart from the stored sex.
        std::u16string text = typed;
        EXPECT_TRUE(Rec_SetFieldText(*file, IndRef(n), IND_SEX, 0, text, nullptr));
        EXPECT_EQ(ToUtf8(text), shown);
        EXPECT_EQ(Ind_GetSex(*file, n), sex);
    }
}

}  // namespace
