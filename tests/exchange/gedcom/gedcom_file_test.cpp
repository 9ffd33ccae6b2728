// Whole imports: of files, of texts, and as a batch.
#include <chrono>
#include <thread>

#include "exchange/gedcom/gedcom_test.h"
#include "exchange/gedcom/import/import_file.h"
#include "exchange/gedcom/submitter.h"
#include "model/kept_family.h"
#include "platform/base/progress.h"

namespace {

using GedFileTest = KeptFamily<GedcomTest>;

// Agree and Refuse have the form of the question that an import asks before it changes the family.
bool Agree(FamilyFile&, const GedImporter&, GedImportOptions&) { return true; }
// Adds a label before it refuses, so the caller can check that a refusal also undoes what was done
// during the question.
bool Refuse(FamilyFile& file, const GedImporter&, GedImportOptions&) {
    Field_IndFactByName(file, u"Named meanwhile");
    return false;
}

constexpr const char* contribution = R"(0 HEAD
1 SOUR TMG for Tests
2 VERS 4.0
2 NAME More
1 DATE 1 MAY 1998
0 @U@ SUBM
1 NAME Ann May /Lee/
1 ADDR 1 Main St
2 CONT New Salem, IL 62701
0 @I1@ INDI
1 NAME A/B/C /Lee/
1 DIV
1 BIRT
2 DATE 29 FEB 1900
1 RELI none
1 OCCU baker
1 OCCU miller
1 NOTE one
2 CONT two
three
0 TRLR
)";

TEST_F(GedFileTest, ABatchForgivesAndTakesTheSubmitter) {
    // No function to ask is passed, which makes this a batch.
    const GedImported result = Ged_ImportFile(*file, path, WriteFile("sent.ged", contribution), {});
    EXPECT_EQ(result.warnings, 0) << *File_ReadAll(result.log);
    // The divorce is still written to the log, though it doesn't count as a warning in a batch.
    EXPECT_NE(File_ReadAll(result.log)->find("Line 12: DIV"), std::string::npos);
    EXPECT_EQ(result.producer, u"TMG for Tests 4.0");
    // The impossible day is moved to the last one of that February; when a user is asked, the date
    // stays empty.
    EXPECT_EQ(Text(1, IND_DATE_0), "February 28, 1900");
    const UserInfo user = UserInfo_Load(*file);
    EXPECT_EQ(user.middle + u"|" + user.last + u"|" + user.city + u"|" + user.zip + u"|" + user.date,
              u"May|Lee|New Salem|62701|1 MAY 1998");
    // The occupation, found twice, gets its field before the religion, found once, although the
    // religion comes first in the text.
    const GedFactMap map(*file, GedOrigin::File);
    EXPECT_EQ(map.FieldOf(GedBIRT), IND_DATE_0);
    EXPECT_EQ(map.FieldOf(GedOCCU), IND_DATE_2);
    EXPECT_EQ(map.FieldOf(GedRELI), IND_DATE_3);
}

TEST_F(GedFileTest, AProducerIsNamedWithItsVersionWhenBothFit) {
    // A producer has room for 31 characters. The first name makes 29 with its version; the second
    // would make 32, so the version is dropped whole; the third is cut after 31.
    for (const auto& [program, name] :
         {std::pair("Tree 12345678901234567890\n2 VERS 1.2", u"Tree 12345678901234567890 1.2"),
          {"Tree 1234567890123456789012\n2 VERS 1.23", u"Tree 1234567890123456789012"},
          {"A tree program whose name is much too long", u"A tree program whose name is mu"}}) {
        const std::string source =
            WriteFile("sent.ged", "0 HEAD\n1 SOUR " + std::string(program) + "\n0 @I1@ INDI\n0 TRLR\n");
        EXPECT_EQ(Ged_ImportFile(*file, path, source, Agree).producer, name);
    }
}

TEST_F(GedFileTest, AUserIsToldAndStaysTheUser) {
    const std::string source = WriteFile("sent.log", contribution);  // the name that its log would get
    const GedImported result = Ged_ImportFile(*file, path, source, Agree);
    // The same text that passes a batch without a warning gives four here.
    EXPECT_EQ(result.warnings, 4) << *File_ReadAll(result.log);
    EXPECT_EQ(File_ReadAll(source), contribution);
    EXPECT_EQ(Text(1, IND_DATE_0), "");
    EXPECT_TRUE(UserInfo_Load(*file) == UserInfo());
}

TEST_F(GedFileTest, ARecordOutOfAnArchiveJoinsTheOthers) {
    const RecordNo father = Rec_NewInd(*file, SexMale), own = Rec_NewMrg(*file);
    Rec_AddMarriage(*file, father, own, true);
    // The later year comes first, so sorting by birth would be noticed.
    for (const int year : {1902, 1900}) {  // in an order of the user's own
        const RecordNo child = Rec_NewInd(*file, SexMale);
        Ind_SetFactDate(*file, child, IND_DATE_0, DateSet(year, 0, 0, DatePlain));
        Rec_AddChild(*file, child, {own, {}, {}});
    }
    const std::vector<RecordNo> children = Rec_GetChildren(*file, own);
    const std::string text =
        "0 HEAD\n0 @I1@ INDI\n1 BURI\n2 DATE\n2 PLAC Lund\n0 @I2@ INDI\n0 @F@ FAM\n1 HUSB @I1@\n1 WIFE "
        "@I2@\n0 TRLR\n";
    EXPECT_FALSE(Ged_ImportText(*file, text, Refuse));
    // The father and his two children are all there is.
    EXPECT_EQ(Ind_GetCount(*file), 3u);
    EXPECT_EQ(Field_IndFactByLabel(*file, u"Named meanwhile", FactDate), FIELDCODE_NONE);

    const std::optional<GedImported> result = Ged_ImportText(*file, text, Agree);
    // The family is the last record of the text, so last must be a marriage, and its number leads
    // to the husband.
    ASSERT_TRUE(result && result->last.marriage);
    // The burial has an empty date but a place, so it is kept and its date reads "Unknown".
    EXPECT_EQ(
        Text(Rec_GetHusband(*file, result->last.number), Field_IndFactByLabel(*file, u"Burial", FactDate)),
        "Unknown");
    EXPECT_EQ(Rec_GetChildren(*file, own), children);
}

TEST_F(GedFileTest, StopLeavesTheFileAsItWas) {
    const RecordNo own = Rec_NewInd(*file, SexMale);
    DBPrefsSetCurrentInd(*file, own);
    std::string text = "0 HEAD\n";
    for (int i = 0; i < 3000; ++i) text += "0 @I" + std::to_string(i) + "@ INDI\n1 NAME A /B/\n1 NOTE c\n";
    const std::string source = WriteFile("many.ged", text);
    // The box gets a turn when some time has passed since the last one: so it gets every turn.
    WaitBox_SetTimes(0);
    const WaitBoxScope box(0);
    // Sleeping in each turn makes sure that another one follows. The stop comes only after 1500 of
    // the 3000 people are in, so there is much to undo.
    const auto stops = [&](int, int) {
        std::this_thread::sleep_for(std::chrono::milliseconds(60));
        return Ind_GetCount(*file) > 1500;
    };
    WaitBox_SetWindow({stops, [] {}, [] {}});
    // Agrees after a pause, so that time has also passed when the import goes on after the
    // question.
    const auto slowly = [](auto&&...) {
        return std::this_thread::sleep_for(std::chrono::milliseconds(60)), true;
    };
    EXPECT_EQ(ErrorOf([&] { Ged_ImportFile(*file, path, source, slowly); }), 101);
    WaitBox_SetWindow({});
    WaitBox_ResetTimes();
    EXPECT_EQ(Ind_GetCount(*file), 1u);
    // The person the user was looking at must be the current one again.
    EXPECT_EQ(Current(), own);
}

}  // namespace
