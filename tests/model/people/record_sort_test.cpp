// The order of reports by the fields that users choose.

#include "model/people/record_sort.h"

#include <numeric>

#include "model/every_field.h"
#include "model/kin/family_links.h"
#include "model/model_test.h"
#include "storage/objects/attachment.h"
#include "storage/pages/undo.h"

namespace {

// Add makes a person and a report row together. Order sorts the rows and writes their indexes, so
// "210" means that the row added last comes first. Each index has to be a single digit for this to
// stay readable, which limits a test to ten rows.
struct RecordSortTest : ModelTest {
    RecordNo Add(std::u16string_view name, int born, std::u16string_view city,
                 std::u16string_view number = {}) {
        const RecordNo n = Ind_New(*file);
        Ind_SetName(*file, n, IND_NAME, Name_SetText(name));
        // A birth year of 0 sets no date, and such a person sorts before those with a known one.
        if (born) Ind_SetFactDate(*file, n, IND_DATE_0, DateSet(born, 0, 0, DatePlain));
        Ind_SetFactLine(*file, n, IND_CITY, city);
        Ind_SetRefNum(*file, n, number);
        rows.push_back({.individual = n});
        return n;
    }
    std::string Order(std::vector<SortKey> keys) {
        std::string text;
        for (const std::size_t row : RecSort_Sort(*file, rows, keys)) text += std::to_string(row);
        return text;
    }
    std::vector<FieldRow> rows;
};

TEST_F(RecordSortTest, ByFieldsOfPeople) {
    Undo_BeginAction(*file, 1);
    Add(u"Bert Young", 1850, u"york", u"A-10");
    Add(u"Anna Young", 1820, u"York", u"A-9");
    Add(u"Carl Adams", 0, u"", u"B-1");
    Add(u"Dora \u00C4chter", 1850, u"Aachen", u"A-1");
    // Rows that tie keep the order in which they were added, even going down: rows 0 and 3, both
    // of 1850, stay so until the name as second key puts 3 first. Names go by surname with Ä as A,
    // so Ächter comes before Adams; NameFull starts at the first name. Digits inside text count as
    // numbers, A-9 before A-10. Exact text tells york from York, so the birth key finds no tie
    // there; otherwise row 1 would come before row 0.
    const struct {
        std::vector<SortKey> keys;
        std::string_view order;
    } table[] = {
        {{}, "0123"},
        {{{.code = IND_NAME}}, "3210"},
        {{{.code = IND_NAME, .name_style = NameFull}}, "1023"},
        {{{.code = IND_DATE_0}}, "2103"},
        {{{.code = IND_DATE_0, .ascending = false}}, "0312"},
        {{{.code = IND_DATE_0, .ascending = false}, {.code = IND_NAME}}, "3012"},
        {{{.code = IND_REF_NUM}}, "3102"},
        {{{.code = IND_CITY}}, "2301"},
        {{{.code = IND_CITY, .exact_text = true}, {.code = IND_DATE_0}}, "2301"},
        {{{.code = IND_ADDR_MULTILINE}}, "2301"},
    };
    for (const auto& row : table)
        EXPECT_EQ(Order(row.keys), row.order) << (row.keys.empty() ? 0 : row.keys[0].code);
}

TEST_F(RecordSortTest, ByEveryFieldOfAPerson) {
    // The one that must sort second is added first, as row 0, so leaving the rows alone can't
    // pass.
    const RecordNo later = Add(u"", 0, u""), earlier = Add(u"", 0, u"");
    Ind_SetSex(*file, later, SexFemale);
    Ind_SetSex(*file, earlier, SexMale);
    FillEveryField(*file, IndRef(later), u'B');
    FillEveryField(*file, IndRef(earlier), u'A');
    for (const FIELDCODE code : EveryFieldOf(*file, IndRef(later))) {
        // Flags are set here for one person and cleared for the other; cleared sorts before set.
        const bool is_flag = Field_GetType(code) == FieldType::Flag;
        if (is_flag)
            for (const RecordNo n : {later, earlier}) Ind_SetFlag(*file, n, code, n == later);
        const bool differ = is_flag ? Ind_GetFlag(*file, later, code)
                                    : Rec_GetFieldText(*file, IndRef(later), code) !=
                                          Rec_GetFieldText(*file, IndRef(earlier), code);
        // Where both people show the same there is no order to test: rows that tie would give
        // 0101, not 1001.
        if (!differ) continue;
        EXPECT_EQ(Order({{.code = code}}) + Order({{.code = code, .ascending = false}}), "1001") << code;
    }
}

TEST_F(RecordSortTest, ByMarriagesAndAges) {
    Undo_BeginAction(*file, 1);
    const RecordNo father = Add(u"Karl Bauer", 1800, u""), mother = Add(u"Anna Roth", 1810, u""),
                   single = Add(u"Max Bauer", 1790, u"");
    Ind_SetSex(*file, father, SexMale);
    Ind_SetSex(*file, mother, SexFemale);
    const RecordNo marriage = Rec_NewMrg(*file);
    Rec_AddMarriage(*file, father, marriage, true);
    Rec_AddMarriage(*file, mother, marriage, false);
    Mrg_SetFactDate(*file, marriage, MRG_DATE_0, DateSet(1830, 0, 0, DatePlain));
    // The third row gets no marriage, so keys that read the marriage find nothing there and put it
    // first.
    rows[0].marriage = rows[1].marriage = marriage;
    Ind_SetFactDate(*file, single, IND_DATE_1, DateSet(1800, 0, 0, DatePlain));
    Ind_SetFactDate(*file, father, IND_DATE_1, DateSet(1870, 0, 0, DatePlain));
    EXPECT_EQ(Order({{.code = MRG_DATE_0}}), "201");    // none comes first
    EXPECT_EQ(Order({{.code = RPT_AGEMRG}}), "210");    // unknown, 20, 30
    EXPECT_EQ(Order({{.code = RPT_AGEDEATH}}), "120");  // unknown, 10, 70
    EXPECT_EQ(Order({{.code = IND_SPOUSE}}), "210");    // nobody, Bauer, Roth
    Rec_AddChild(*file, single, {marriage});
    // Each spouse has one child and the child has none, so going down the spouses come first, in
    // row order.
    EXPECT_EQ(Order({{.code = RPT_NUMCHILD, .ascending = false}}), "012");
    Mrg_SetStatus(*file, marriage, StatusDivorced);
    EXPECT_EQ(Order({{.code = MRG_STATUS}}), "201");                      // none comes first
    EXPECT_EQ(Order({{.code = IND_NAME, .married_name = true}}), "102");  // Anna Bauer
}

TEST_F(RecordSortTest, ByPictures) {
    for (const auto& [caption, year] :
         {std::pair(u"Barn", 1910), {u"Farm", 0}, {u"Attic", 1950}, {u"", 1900}}) {
        const RecordNo picture = Attch_Create(*file, 0);
        Attch_SetText(*file, picture, ATTCH_CAPTION, caption);
        if (year) Attch_SetDate(*file, picture, DateSet(year, 0, 0, DatePlain));
        rows.push_back({.attachment = picture});
    }
    rows.push_back({});  // somebody without one
    // The empty caption and the row without a picture tie and keep their order, 3 before 4; then
    // come Attic, Barn and Farm.
    EXPECT_EQ(Order({{.code = ATTCH_CAPTION}}), "34201");
    // The undated picture and the missing one come first, 1 and 4, then 1900, 1910 and 1950.
    EXPECT_EQ(Order({{.code = ATTCH_DATE_ORIGIN}}), "14302");
    for (const FieldRow& row : rows) Attch_Delete(*file, row.attachment);
}

TEST_F(RecordSortTest, ByParents) {
    Undo_BeginAction(*file, 1);
    const auto child_of = [&](const char16_t* father, const char16_t* mother, Parentage parentage) {
        // The children share one name, so their own names can't decide an order; with MRG_CHILDREN
        // they tie and the second key settles it.
        const RecordNo child = Add(u"Ann Berg", 0, u""), marriage = Rec_NewMrg(*file);
        for (const auto& [name, as_husband] : {std::pair(father, true), {mother, false}}) {
            if (!name) continue;
            const RecordNo parent = Rec_NewInd(*file, as_husband ? SexMale : SexFemale);
            Ind_SetName(*file, parent, IND_NAME, Name_SetText(name));
            Rec_AddMarriage(*file, parent, marriage, as_husband);
        }
        Rec_AddChild(*file, child, {marriage, {parentage}, {parentage}});
        // The row takes the marriage of the parents, so MRG_HUSBAND and MRG_WIFE give the same
        // orders as IND_FATHER and IND_MOTHER.
        rows.back().marriage = marriage;
    };
    child_of(u"Max Berg", u"Ida Young", ParentageStep);
    child_of(u"Max Adams", u"Ida Zorn", ParentageNatural);
    child_of(nullptr, u"Ida Adams", ParentageAdopted);
    // Row 2 has no father and comes first, then Adams and Berg by surname, as the first names are
    // equal.
    EXPECT_EQ(Order({{.code = IND_FATHER}}), "210");
    EXPECT_EQ(Order({{.code = IND_MOTHER}}), "201");
    EXPECT_EQ(Order({{.code = MRG_HUSBAND}}), "210");
    EXPECT_EQ(Order({{.code = MRG_WIFE}}), "201");
    EXPECT_EQ(Order({{.code = MRG_CHILDREN}, {.code = IND_FATHER}}), "210");
    EXPECT_EQ(Order({{.code = IND_PARENTAGES_1}}), "210");  // adopted, natural, step
}

}  // namespace
