// Whatever brings people into a file brings all that was known of them.
#include "model/every_field.h"

#include "exchange/gedcom/export/export.h"
#include "exchange/gedcom/import/import.h"
#include "exchange/merge/dialogs/merge_sheet.h"
#include "merge/merge_test.h"
#include "storage/file/switches.h"

namespace {

struct EveryFieldTest : MergeTest {
    // john and marriage are made by the initialisers below, which run before this body, so both
    // records exist when they are filled.
    EveryFieldTest() {
        for (const RecordRef record : {IndRef(john), MrgRef(marriage)}) FillEveryField(*other, record);
    }
    const RecordNo john = Person(*other, u"John Smith"), ann = Person(*other, u"Ann Hill", {}, SexFemale),
                   marriage = Family(*other, john, ann);
};

TEST_F(EveryFieldTest, ComesAlongWhenAnotherFileIsAdded) {
    user.choice = AppendChoice::AppendOnly;
    // Off for this one append and on again right after it, so that no later test runs with it off.
    Ini_PutBool(Db_IniSection(), "CMVAddSources", false);
    Append();
    Ini_PutBool(Db_IniSection(), "CMVAddSources", true);
    EXPECT_EQ(EveryField(*file, IndRef(1)), EveryField(*other, IndRef(john)));
    EXPECT_EQ(EveryField(*file, MrgRef(Rec_GetMarriage(*file, 1, 1))), EveryField(*other, MrgRef(marriage)));
}

TEST_F(EveryFieldTest, GoesToTheSurvivorOfAMerge) {
    // The merge works inside one file, so the filled one has to be file here.
    std::swap(file, other);
    // Taken before the merge, while john still has a record of his own.
    const std::string person = EveryField(*file, IndRef(john)), family = EveryField(*file, MrgRef(marriage));
    const RecordNo empty = Rec_NewInd(*file, SexMale);
    // Both men are married to Ann, so two marriages have to be joined as well.
    Family(*file, empty, ann);
    MergeJob job(*file);
    job.merger.Merge_Individuals(john, empty, MergeSheet_OfPeople(job, {empty, john}).Taken());
    EXPECT_EQ(EveryField(*file, IndRef(empty)), person);
    EXPECT_EQ(EveryField(*file, MrgRef(Rec_GetMarriage(*file, empty, 1))), family);
    // Called by hand while the files are still swapped. The framework calls it once more after the
    // test, so it has to bear a second run.
    TearDown();
    std::swap(file, other);
}

TEST_F(EveryFieldTest, TravelsInAGedcomFile) {
    const std::string out = File_TempFile("all.ged");
    Ged_Export(*other, out, Ged_LoadExportOptions(*other), [](const std::vector<GedLoss>&) { return true; });
    const std::string bytes = File_ReadAll(out).value_or("");
    const GedContent content = Ged_OpenContent(bytes);
    GedImporter import(*file, content);
    import.Scan();
    import.Run({});
    EXPECT_EQ(EveryField(*file, IndRef(1)), EveryField(*other, IndRef(john)));
    EXPECT_EQ(EveryField(*file, MrgRef(Rec_GetMarriage(*file, 1, 1))), EveryField(*other, MrgRef(marriage)));
}

}  // namespace
