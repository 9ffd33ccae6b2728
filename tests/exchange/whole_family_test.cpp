// A family of four generations, and all that the program works out about it: ages and relatives in reports,
// the order of its people by each field, and who is what to whom.
#include "exchange/gedcom/gedcom_test.h"
#include "model/every_field.h"
#include "model/fields/report_text.h"
#include "model/people/record_sort.h"
#include "search/tools/relationship.h"
#include "support/kept_text.h"

namespace {

// Imports one family from a GEDCOM file and holds what the program works out about it against kept
// texts. The constructor gathers a row for each individual, with the preferred marriage, in the
// order of the records. The tests go through these rows to print fields for reports, the order
// that each field gives, and the relationship of every two people.
struct WholeFamily : GedcomTest {
    WholeFamily() {
        ImportAll(File_ReadAll(SourceFolder() + "/tests/looks/berg.ged").value());
        // Numbers run from 1 to below the table's size, and those not in use are skipped.
        for (RecordNo n = 1; n < Ind_GetTableSize(*file); ++n)
            if (Ind_IsInUse(*file, n))
                people.push_back({.individual = n, .marriage = Rec_GetPrefMarriage(*file, n)});
    }
    std::string Name(RecordNo n) const {
        return n ? ToUtf8(Name_GetPart(Ind_GetName(*file, n), NameGiven)) : "-";
    }

    std::vector<FieldRow> people;
};

TEST_F(WholeFamily, HasWorkedOutFieldsInReports) {
    std::string all;
    for (const FieldRow& row : people) {
        all += "== " + Name(row.individual) + "\n";
        for (FIELDCODE code = IND_NAME; code < FIELDCODE_LAST; ++code) {
            const std::u16string text = Field_FormatAll(*file, row, code);
            // Fields that are empty or read the same as in the record are passed over, as nothing
            // was worked out for them.
            if (text.empty() || text == Rec_GetFieldText(*file, Field_GetRecord(row, code), code)) continue;
            all += FieldName(*file, code) + " | " +
                   ToUtf8(text + u" | " +
                          Field_FormatAll(*file, row, code, {.place = PlaceShortest, .shortened = true})) +
                   "\n";
        }
        all += ToUtf8(Rec_ParentagesText(*file, row.individual)) + "\n";
    }
    ExpectAsKept("berg_worked_out", all);
}

TEST_F(WholeFamily, IsPutInOrderByEachField) {
    std::string all;
    for (FIELDCODE code = IND_NAME; code < FIELDCODE_LAST; ++code) {
        std::string order;
        bool sorts = false;
        const std::vector<std::size_t> sorted =
            RecSort_Sort(*file, people, std::array{SortKey{.code = code}});
        for (std::size_t i = 0; i < sorted.size(); ++i) {
            // The result holds positions in people, so a field sorts nothing if each position is
            // its own index. Such fields are left out.
            sorts |= sorted[i] != i;
            order += " " + Name(people[sorted[i]].individual);
        }
        if (sorts) all += FieldName(*file, code) + ":" + order + "\n";
    }
    ExpectAsKept("berg_orders", all);
}

TEST_F(WholeFamily, IsRelated) {
    std::string all;
    for (const FieldRow& first : people)
        for (const FieldRow& second : people) {
            // Each pair comes up twice, once from either side, since the wording depends on who is
            // asked about.
            if (first.individual == second.individual) continue;
            const RelationshipTexts texts = RelCalc_Compute(*file, first.individual, second.individual);
            all += ToUtf8(texts.sentence + (texts.degrees.empty() ? u"" : u" | " + texts.degrees)) +
                   (texts.common ? " | " + Name(texts.common) : "") + "\n";
        }
    ExpectAsKept("berg_related", all);
}

}  // namespace
