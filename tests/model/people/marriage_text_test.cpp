/*
 * Sets fields of one marriage from text and reads them back through the model's getters. People
 * and attachments are given as record numbers joined by bars, kind and status as letters, facts as
 * ordinary text. The same marriage is used throughout, so later texts also have to replace what
 * earlier ones left.
 */
#include "model/people/marriage_text.h"

#include "model/fields/field_text.h"
#include "model/model_test.h"
#include "model/people/attachment_list.h"
#include "model/sources/citations.h"
#include "platform/base/resources/texts.h"
#include "storage/records/line.h"

namespace {

TEST_F(ModelTest, MarriagesAreSetFromPlainText) {
    damaged = true;  // only the marriage's side is set
    const RecordNo first = Rec_NewInd(*file, SexMale), second = Rec_NewInd(*file, SexFemale),
                   n = Rec_NewMrg(*file);
    const auto set = [&](FIELDCODE field, std::u16string text) {
        Mrg_SetFieldFromText(*file, n, field, text);
    };
    const auto number = [](RecordNo record) { return ToUtf16(std::to_string(record)); };

    set(MRG_CHILDREN, number(first) + u"|" + number(second));
    set(MRG_CHILDREN, number(second) + u"|999999|" + number(first));
    // The second list replaces the first, and nothing is taken from 999999 on, so the person
    // behind it is missing.
    EXPECT_EQ(Rec_GetChildren(*file, n), std::vector{second});
    set(MRG_HUSBAND, number(first));
    EXPECT_EQ(Rec_GetHusband(*file, n), first);
    set(MRG_HUSBAND, u"");
    EXPECT_EQ(Rec_GetHusband(*file, n), 0u);

    const RecordNo note = Attch_Create(*file, n);
    // The note starts in place 5; the text then replaces the whole list, which leaves a count of
    // 3. A 0 keeps its place empty.
    Rec_SetAttch(*file, MrgRef(n), 5, note);
    set(MRG_ATTCHS, number(note) + u"|0|" + number(note));
    EXPECT_EQ(Rec_GetAttchCount(*file, MrgRef(n)), 3);
    EXPECT_EQ(Rec_GetAttch(*file, MrgRef(n), 2), 0u);

    // Each text is tried as a kind and as a status. A space in front and lower case are accepted;
    // z gives the same values as no text, 7 and 8.
    const struct {
        const char16_t* text;
        int kind, status;
    } letters[] = {{u" m", 2, 8}, {u"z", 7, 8}, {u"d", 0, 2}, {u"", 7, 8}};
    for (const auto& [text, kind, status] : letters) {
        set(MRG_KIND, text);
        set(MRG_STATUS, text);
        EXPECT_EQ(Mrg_GetKind(*file, n), kind) << ToUtf8(text);
        EXPECT_EQ(Mrg_GetStatus(*file, n), status) << ToUtf8(text);
    }
    std::u16string words;
    // A letter's meaning depends on the field: P is Partners as a kind but Private as a status.
    for (const char16_t letter : std::u16string_view(u"UMFPSOR")) {
        set(MRG_KIND, std::u16string(1, letter));
        words += letter + std::u16string(u"=") + Rec_GetFieldText(*file, MrgRef(n), MRG_KIND) + u' ';
    }
    for (const char16_t letter : std::u16string_view(u"AXDNO?SUP")) {
        set(MRG_STATUS, std::u16string(1, letter));
        words += letter + std::u16string(u"=") + Rec_GetFieldText(*file, MrgRef(n), MRG_STATUS) + u' ';
    }
    EXPECT_EQ(ToUtf8(words),
              "U=Unknown M=Married F=Friends P=Partners S=Single O=Other R=Private A=Annulled X=Death of one "
              "spouse "
              "D=Divorced N=None O=Ongoing ?=Other S=Separated U=Unknown P=Private ");
    set(MRG_DATE_1, u"3 Jun 1901");
    EXPECT_EQ(DateGetYear(Mrg_GetFactDate(*file, n, MRG_DATE_1)), 1901);
    set(MRG_DATE_1, u"no date at all");
    // Text that can't be read as a date empties the field instead of leaving 1901 in it.
    EXPECT_EQ(Mrg_GetFactDate(*file, n, MRG_DATE_1), DateEmpty);
    set(MRG_LINE_1, u"Bergen");
    EXPECT_EQ(Line_ReadPart(*file, Mrg_GetFactLine(*file, n, MRG_LINE_1), MRG_LINE_1), u"Bergen");
    // The second source replaces the first, and the citation is found by the date's code too.
    for (const char16_t* text : {u"Letter", u"Parish book"}) set(MRG_SOURCE_1, text);
    EXPECT_EQ(Cite_Read(*file, MrgRef(n), MRG_DATE_1), (std::vector<Citation>{{.text = u"Parish book"}}));
}

}  // namespace
