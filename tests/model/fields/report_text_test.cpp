/*
 * Checks the wording that records of a family file get in a report: values, ages, captions,
 * citations, couple names, attachments and shortened places. The fixture builds the family before
 * each test, its people and marriage as member initialisers and the links between them in the
 * constructor. Tests then type further fields, or change a setting or the kind of marriage, and
 * compare what comes back. Later expectations within a test rest on those earlier changes, so the
 * order of the lines matters. The place test needs no file and calls the shortening alone.
 */
#include "model/fields/report_text.h"

#include "model/facts/fact_dates.h"
#include "model/fields/field_text.h"
#include "model/model_test.h"
#include "storage/file/preferences.h"
#include "storage/objects/attachment.h"

namespace {

// John and Mary, married in 1875, with three children.
struct ReportTextTest : ModelTest {
    // The members below are set before this body runs, so the records already exist and only their
    // links and the marriage date are added.
    ReportTextTest() {
        Rec_AddMarriage(*file, john, marriage, true);
        Rec_AddMarriage(*file, mary, marriage, false);
        // The younger child goes in before the elder, so position in the list must not pass for
        // order of birth.
        for (const RecordNo child : {undated, younger, elder}) Rec_AddChild(*file, child, {marriage});
        // Only a year is given, which is why ages at the marriage come out as "about 25".
        Type(MrgRef(marriage), MRG_DATE_0, u"1875");
    }
    // ASSERT_TRUE needs a function without a return value. A refused text fails the test but
    // leaves only Type, so the caller runs on. Occurrences count from 0, so 1 is a second birth or
    // name.
    void Type(RecordRef record, FIELDCODE code, std::u16string text, int occurrence = 0) {
        ASSERT_TRUE(Rec_SetFieldText(*file, record, code, occurrence, text, nullptr));
    }
    RecordNo Person(Sex sex, const char16_t* name, const char16_t* born) {
        const RecordNo n = Rec_NewInd(*file, sex);
        Type(IndRef(n), IND_NAME, name);
        Type(IndRef(n), IND_DATE_0, born);
        return n;
    }
    std::string Text(RecordNo n, FIELDCODE code, const FieldFormat& format = {},
                     const FieldCaptions& captions = {}) {
        // The person's preferred marriage goes along in the row, so that marriage fields can be
        // asked for through a person. Elder has no marriage of his own, and MRG_DATE_0 is empty
        // for him.
        return ToUtf8(Field_FormatAll(*file, {n, Rec_GetPrefMarriage(*file, n)}, code, format, captions));
    }
    // Person 0 asks for both partners in one text, a record number for that partner alone.
    std::string Names(RecordNo person, const NameOptions& options) {
        return ToUtf8(Rec_CoupleName(*file, marriage, person, options));
    }

    // Initialised in the order of declaration and after the base class, whose file Person needs.
    // An empty birth text leaves the date unknown.
    const RecordNo john = Person(SexMale, u"John Paul Smith", u"5 Mar 1850"),
                   mary = Person(SexFemale, u"Mary Ann Brown", u""),
                   undated = Person(SexMale, u"Tom Smith", u""),
                   younger = Person(SexFemale, u"Ida Smith", u"4 Mar 1890"),
                   elder = Person(SexMale, u"Ben Smith", u"5 Mar 1876"), marriage = Rec_NewMrg(*file);
};

TEST_F(ReportTextTest, ValuesInTheirForms) {
    Type(IndRef(john), IND_LINE_0, u"Salem, Marion County, Oregon");
    Type(IndRef(john), IND_DATE_0, u"1851", 1);
    Type(IndRef(john), IND_NAME, u"Johann Schmidt", 1);
    Type(IndRef(john), IND_AKA, u"Jack");
    Type(IndRef(john), IND_REF_NUM, u"17");
    Type(IndRef(john), IND_MEDICAL, u"Lame, deaf, went to Oregon");
    for (const auto& [code, text] : {std::pair{IND_STREET_1, u"1 North Road"},
                                     {IND_CITY, u"Salem"},
                                     {IND_STATE, u"Oregon"},
                                     {IND_ZIP, u"97301"}})
        Type(IndRef(john), code, text);
    // With this format "Salem, Marion County, Oregon" keeps its last two parts as "Marion Co.,
    // OR". The medical text also has commas and a state in it, but is no place and must come out
    // whole.
    const FieldFormat narrow{.place = PlaceShortest, .shortened = true};
    // Some rows read one person through another: john's address is asked for through mary, who was
    // given none, and his other name through elder. That name is found although the format says
    // occurrence 1 and it was typed as occurrence 0.
    const struct {
        RecordNo person;
        FIELDCODE code;
        FieldFormat format;
        const char* text;
    } cases[] = {
        {john, IND_DATE_0, {}, "March 5, 1850"},
        {john, IND_DATE_0, {.date_format = 0x800}, "5 MAR 1850"},
        {john, IND_DATE_0, {.occurrence = 1}, "1851"},
        {john, IND_LINE_0, narrow, "Marion Co., OR"},
        {john, IND_MEDICAL, narrow, "Lame, deaf, went to Oregon"},
        {john, IND_NAME, {.occurrence = 1, .name = {NameSurnameFirst}}, "Schmidt, Johann"},
        {john, IND_SEX, {}, "Male"},
        {john, IND_SEX, narrow, "M"},
        {john, IND_REF_NUM, narrow, "************"},
        {mary, IND_REF_NUM, narrow, ""},
        {john, IND_SPOUSE, {.name = {.married = true}}, "Mary Brown Smith"},
        {john, IND_FATHER, {.name = {.placeholder = true}}, ""},
        {john, IND_PARENTAGES_1, {}, ""},
        {elder, IND_PARENTAGES_2, {}, "Natural"},
        {elder, IND_FATHER_AKA, {.occurrence = 1}, "Jack"},
        {elder, IND_PARENTS, {.name = {.style = NameFirstAndLast, .married = true}}, "John and Mary Smith"},
        {mary, IND_ADDR_MULTILINE, {.place = PlaceAbbreviated}, "1 North Road\r\nSalem, OR  97301"},
        {john, MRG_KIND, {}, "Married"},
        {john, MRG_STATUS, {}, ""},
        {elder, MRG_DATE_0, {}, ""},
        {john, 900, {}, ""}};
    // The code goes into the message because all rows fail at the same source line.
    for (const auto& c : cases) EXPECT_EQ(Text(c.person, c.code, c.format), c.text) << c.code;
}

TEST_F(ReportTextTest, AgesGoByWhatHasADate) {
    // From 5 Mar 1850 to 5 Mar 1876 is 26 years to the day.
    EXPECT_EQ(Text(john, RPT_AGEBIRTHFIRSTCHLD), "26");
    // 4 Mar 1890 is one day short of the fortieth birthday, so 39 and not 40.
    EXPECT_EQ(Text(john, RPT_AGEBIRTHLASTCHLD), "39");
    EXPECT_EQ(Text(john, RPT_AGEMRG), "about 25");
    EXPECT_EQ(Text(john, RPT_AGEMRG, {.shortened = true}), "*****");
    EXPECT_EQ(Text(john, RPT_AGEDEATH), "");
    // An unknown birth gives a question mark when the event has a date, whereas john's missing
    // death leaves the text empty.
    EXPECT_EQ(Text(mary, RPT_AGEMRG), "?");
    EXPECT_EQ(Fact_MarriageAgeAtDate(*file, marriage, DateSet(1900, 12, 31, DatePlain)).years, 25);

    const RecordNo second = Rec_NewMrg(*file);
    Rec_AddMarriage(*file, john, second, true);
    // The younger child is now entered under the second marriage. The count stays 3, so it spans
    // john's marriages and takes no child twice.
    Rec_AddChild(*file, younger, {second});
    EXPECT_EQ(Text(john, RPT_NUMCHILD), "3");
    EXPECT_EQ(Text(elder, RPT_NUMCHILD), "");
    // The second marriage has no date and must not pass for the earliest.
    EXPECT_EQ(Fact_EarliestMarriage(*file, john), marriage);

    // With both births on one day, the two searches must still name different children.
    Type(IndRef(younger), IND_DATE_0, u"5 Mar 1876");  // twins
    EXPECT_EQ(Fact_EarliestChildAll(*file, john), elder);
    EXPECT_EQ(Fact_LatestChildAll(*file, john), younger);
}

TEST_F(ReportTextTest, CaptionsStandBeforeTheValues) {
    // With of_empty a missing date keeps its caption, without a space after the colon. A missing
    // father still gives nothing at all.
    const FieldCaptions always{.caption = Caption::Report, .of_empty = Caption::Report, .colon = true};
    EXPECT_EQ(Text(john, IND_DATE_0, {}, always), "Born: March 5, 1850");
    EXPECT_EQ(Text(john, IND_DATE_1, {}, always), "Died:");
    EXPECT_EQ(Text(john, IND_DATE_1, {}, {Caption::Report}), "");
    EXPECT_EQ(Text(john, IND_FATHER, {}, always), "");
    EXPECT_EQ(Text(john, MRG_DATE_0, {}, {.caption = Caption::Short, .numbered = true}), "m. 1 1875");
    // The caption comes from the field named in the captions, the value from the field asked for.
    EXPECT_EQ(Text(john, IND_SEX, {}, {.caption = Caption::Report, .code = IND_DATE_0}), "Born Male");
    // The kind of marriage changes the wording of the caption. The row below names no marriage, so
    // it has to be found from the person.
    Mrg_SetKind(*file, marriage, MarriagePartners);
    EXPECT_EQ(ToUtf8(Field_FormatAll(*file, {john}, RPT_AGEMRG, {}, always)),
              "Age at relationship: about 25");
}

TEST_F(ReportTextTest, EachCitationIsAValue) {
    const RecordNo source = Cite_NewSourceWithFields(*file, {.title = u"Census"});
    // The line break in the text must come out as a space, "aged 30", once citation texts are
    // asked for.
    Cite_Add(*file, IndRef(john), IND_DATE_0, {.source = source, .text = u"aged\n30", .page = u"4"});
    const FieldCaptions captions{.caption = Caption::Report, .colon = true};
    EXPECT_EQ(Text(john, IND_SOURCE_0, {}, captions), "Sources: Census, 4.");
    // A second citation brings in the numbers: a single one has the plain caption, two have 1 and
    // 2 after it. This one has no source, only a footnote, and gets no full stop added.
    Cite_Add(*file, IndRef(john), IND_DATE_0, {.footnote = u"Bible"});
    EXPECT_EQ(Text(john, IND_SOURCE_0, {}, captions), "Sources1: Census, 4.\r\nSources2: Bible");
    EXPECT_EQ(Text(john, IND_SOURCE_0, {.citation_texts = true, .join = Join::Commas}),
              "(1) Census, 4, aged 30., (2) Bible");
    // The occurrence is that of the birth, not of the citation: john has two citations but no
    // second birth here, so nothing comes out.
    EXPECT_EQ(Text(john, IND_SOURCE_0, {.occurrence = 1}, captions), "");
}

TEST_F(ReportTextTest, NamesOfACouple) {
    const NameOptions married{.style = NameFirstAndLast, .married = true};
    EXPECT_EQ(Names(0, {NameFirstAndLast}), "John Smith and Mary Brown");
    // Partners who share a surname have it said once, at the end.
    EXPECT_EQ(Names(0, married), "John and Mary Smith");
    EXPECT_EQ(Names(john, married), "John Smith");
    EXPECT_EQ(Names(mary, {.style = NameFirstAndLast, .married = true, .title = true}), "Mrs. Mary Smith");
    Type(IndRef(mary), IND_AKA, u"Polly");
    // Within puts the other name between her own surname and her husband's, while Instead drops
    // both surnames.
    EXPECT_EQ(Names(mary, {.aka = AkaUse::Within, .married = true}), "Mary Brown \"Polly\" Smith");
    EXPECT_EQ(Names(mary, {.aka = AkaUse::Instead, .married = true}), "Polly");

    // Who keeps her name: by choice, as a partner, and without a husband.
    Ind_SetNumber(*file, mary, IND_NAME_FMT, WifeKeepsName);
    EXPECT_EQ(Names(0, married), "John Smith and Mary Brown");
    Ind_SetNumber(*file, mary, IND_NAME_FMT, WifeWithMiddleNames);
    EXPECT_EQ(Names(mary, {.married = true}), "Mary Ann Smith");
    // For partners the setting no longer counts: she keeps Brown although it still says
    // WifeWithMiddleNames.
    Mrg_SetKind(*file, marriage, MarriagePartners);
    EXPECT_EQ(Names(mary, married), "Mary Brown");
    // Married again, so that only the husband's missing name can be the reason for the last
    // result.
    Mrg_SetKind(*file, marriage, MarriageMarried);
    Type(IndRef(john), IND_NAME, u"");
    EXPECT_EQ(Names(0, married), "Mary Brown");
}

// As one name, such as an index has it.
TEST_F(ReportTextTest, AWifesMarriedNameIsCutWhereItDoesNotFit) {
    // Backslashes mark a surname that is not simply the last word, and an empty pair means there
    // is none, so the wife keeps her name. A long result first loses the suffix and has her own
    // surname cut to an initial, then her given name too. In the last row even that is too long,
    // and the husband's surname is cut at 48 characters, closing backslash included.
    const struct {
        const char16_t *husband, *wife;
        int setting;
        const char* name;
    } cases[] = {
        {u"John Smith", u"Mary Ann Brown", WifeWithSurname, "Mary Brown Smith"},
        {u"John Smith", u"Mary Ann Brown", WifeWithMiddleNames, "Mary Ann Smith"},
        {u"John Smith", u"Mary Ann Brown", WifeKeepsName, "Mary Ann Brown"},
        {u"John \\de la Cruz\\", u"Mary Brown, Sr.", WifeWithSurname, "Mary Brown \\de la Cruz\\, Sr."},
        {u"John \\\\", u"Mary Ann Brown", WifeWithMiddleNames, "Mary Ann Brown"},
        {u"Otto \\Schwarzenberg-Liebenfels\\", u"Wilhelmina \\Hohenstein\\, Sr.", WifeWithSurname,
         "Wilhelmina H. \\Schwarzenberg-Liebenfels\\"},
        {u"Otto \\Schwarzenberg-Liebenfels\\", u"Wilhelmina \\Hohenstein-Bibra\\", WifeWithSurname,
         "Wilhelmina H. \\Schwarzenberg-Liebenfels\\"},
        {u"Otto \\Schwarzenberg-Liebenfels zu Trautmannsdorff\\", u"Wilhelmina Hohenstein", WifeWithSurname,
         "W. H. \\Schwarzenberg-Liebenfels zu Trautmannsdor"},
    };
    // Each round sets both names and the setting anew, so no row depends on the one before.
    for (const auto& c : cases) {
        Type(IndRef(john), IND_NAME, c.husband);
        Type(IndRef(mary), IND_NAME, c.wife);
        Ind_SetNumber(*file, mary, IND_NAME_FMT, c.setting);
        EXPECT_EQ(ToUtf8(Name_MarriedName(*file, mary).text), c.name);
    }
}

TEST_F(ReportTextTest, TextsOfAnAttachment) {
    const RecordNo picture = Attch_Create(*file, john);
    const auto date = [&](std::u16string text) {
        return FldValue_ResolveDateError(*file, ATTCH_DATE_ORIGIN, text, nullptr);
    };
    for (const char16_t* refused : {u"nonsense", u"married", u"dead"}) EXPECT_FALSE(date(refused));
    // If the date were refused, DateEmpty would make the comparison below fail instead of an empty
    // optional being read.
    Attch_SetDate(*file, picture, date(u"3 May 1901").value_or(DateEmpty));
    Attch_SetText(*file, picture, ATTCH_CAPTION, u"At the mill");
    // Only the attachment is set in the row, so its fields must do without a person.
    const FieldRow row{.attachment = picture};
    EXPECT_EQ(Field_FormatAll(*file, row, ATTCH_CAPTION), u"At the mill");
    EXPECT_EQ(Field_FormatAll(*file, row, ATTCH_DATE_ORIGIN, {.date_format = 0x800}), u"3 MAY 1901");
    EXPECT_EQ(Field_FormatAll(*file, row, ATTCH_SCRAPBOOK_NUM), u"");
    Attch_Delete(*file, picture);
}

TEST(Places, AreShortenedByWholeWords) {
    // A state is shortened only where it stands as one: the town and county of Indiana stay, and
    // so does Georgia before Russian Empire. "Of" and "near" are not taken for a town. Empty parts
    // and no-break spaces go, but a comma between digits, as in "1,500 acres", separates nothing.
    const struct {
        const char16_t* place;
        PlaceForm form;
        const char* text;
    } cases[] = {
        {u"Springfield, Sangamon County, Illinois, United States", PlaceAbbreviated,
         "Springfield, Sangamon Co., IL, USA"},
        {u"Springfield, Sangamon County, Illinois, United States", PlaceShortest, "IL, USA"},
        {u"Springfield, Sangamon County, Illinois, United States", PlaceTownAndState, "Springfield, IL"},
        {u"Brünn, Mähren, Österreich", PlaceTownAndState, "Brünn, Österreich"},
        {u"Salem, USA", PlaceTownAndState, "Salem, USA"},
        {u"Washington, DC, USA", PlaceTown, "Washington"},
        {u"Northfield, north carolina USA", PlaceAbbreviated, "Northfield, NC USA"},
        {u"Kansas City, West Virginia", PlaceAbbreviated, "Kansas City, WV"},
        {u"North Bend, Washington County", PlaceAbbreviated, "No. Bend, Washington Co."},
        {u"Washington, District of Columbia 20001", PlaceAbbreviated, "Washington, DC 20001"},
        {u"Indiana, Indiana County, Pennsylvania, USA", PlaceAbbreviated, "Indiana, Indiana Co., PA, USA"},
        {u"Tiflis, Georgia, Russian Empire", PlaceAbbreviated, "Tiflis, Georgia, Russian Empire"},
        {u"Łódź, Polska", PlaceShortest, "Łódź, Polska"},
        {u"Of, Leeds, Yorkshire, England", PlaceTownAndState, "Leeds, England"},
        {u"near, Springfield, Illinois", PlaceTown, "Springfield"},
        {u", ,Wiltshire, ,\u00A0England ,", PlaceFull, "Wiltshire, England"},
        {u"Phone 123,,9", PlaceFull, "Phone 123,,9"},
        {u"1,500 acres", PlaceFull, "1,500 acres"},
        {u",", PlaceLastParts, ""}};
    for (const auto& c : cases) EXPECT_EQ(ToUtf8(Loc2aprx_ShortenPlace(c.place, c.form)), c.text);
}

}  // namespace
