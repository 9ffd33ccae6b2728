// Two cousins know the same family, each in his own way: what the user is asked and shown while their files
// become one, and what the file holds in the end.
#include "exchange/gedcom/import/import.h"
#include "exchange/merge/dialogs/merge_sheet.h"
#include "exchange/merge/report/report_rows.h"
#include "merge_test.h"
#include "model/whole_file.h"
#include "support/kept_text.h"

namespace {

struct WholeMerge : MergeTest {
    static void Read(FamilyFile& into, const char* name) {
        const std::string bytes = File_ReadAll(SourceFolder() + "/tests/looks/" + name).value();
        const GedContent content = Ged_OpenContent(bytes);
        GedImporter import(into, content);
        import.Scan();
        import.Run({});
    }
    WholeMerge() {
        Read(*file, "cousin_one.ged");
        Read(*other, "cousin_two.ged");
        user.before = [this](MergeJob& job) { Tell(job, false); };
        user.after = [this](MergeJob& job) { Tell(job, true); };
    }
    void Tell(MergeJob& job, bool after) {
        told += after ? "== after\n" : "== before\n";
        const MergeReport report(job, after);
        for (std::size_t row = 0; row < report.Count(); ++row) {
            for (int column = 0; column < MergeReport::ColumnCount; ++column)
                told += (column ? " | " : "") + ToUtf8(report.Cell(row, column));
            if (!report.IsHeading(row))
                for (const std::u16string& side : report.Details(row)) told += " | " + ToUtf8(side);
            told += "\n";
        }
    }
    void Tell(const MergeSheet& sheet) {
        told += "== asked\n";
        for (const auto* rows : {&sheet.overview, &sheet.differences})
            for (const MergeRow& row : *rows)
                told += std::to_string(row.kind) + " " +
                        ToUtf8(row.caption + u" | " + row.left + u" | " + row.right) +
                        (row.highlight ? " !" : "") + (row.keep_left ? " <" : "") + "\n";
    }
    static void ExpectAsKeptAnyDay(const std::string& name, const std::string& text) {
        ExpectAsKept("cousins_" + name,
                     std::regex_replace(text, std::regex("(Date of import: )\\w+ \\d+, \\d+"), "$1today"));
    }
    std::string told;
};

TEST_F(WholeMerge, OfWhatTwoCousinsKnow) {
    bool left = false;  // every other choice goes to the record that would be lost
    user.decide = [&](PairReview& review) -> std::optional<ReviewEnd> {
        Tell(review.sheet());
        for (MergeRow& row : review.sheet().differences)
            if (row.kind == MergeRow::Choice) row.keep_left = std::exchange(left, !left);
        review.Merge();
        return {};
    };
    Append();
    ExpectAsKeptAnyDay("told", told);
    ExpectAsKeptAnyDay("records", WholeFile(*file));
}

TEST_F(WholeMerge, IsOnlyOfThoseWhomTheUserTakesForOne) {
    user.decide = [](PairReview&) -> std::optional<ReviewEnd> { return {}; };
    Append();
    ExpectAsKeptAnyDay("refused", told);
}

}  // namespace
