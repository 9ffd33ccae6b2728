/*
 * Sends a sample family out as GEDCOM and back in, and checks that both families say the same.
 * Import fills a family in two steps, a scan and then the run, and counts any warning as a
 * failure; Describe turns a family into text by exporting it, so two families can be compared as
 * strings. The round trip builds a new copy for each destination and character set and leaves the
 * first family as it is. The other tests stop an export at a letter that the character set lacks,
 * and export only the people who carry a mark.
 */
#include "exchange/gedcom/export.h"
#include "exchange/gedcom/import.h"
#include "model/citations.h"
#include "model/facts.h"
#include "model/family_ops.h"
#include "model/model_startup.h"
#include "model/name_format.h"
#include "model/notes.h"
#include "model/sources.h"
#include "platform/base/texts.h"
#include "storage/family_test.h"

namespace {

// A base class of its own, named before FamilyTest, because bases are constructed in the order of
// their list: the model is started before the family file is set up.
struct WithModel {
    WithModel() { Model_Startup(); }
};

// Rich enough that something is lost when a step forgets it.
constexpr const char* rich = R"(0 HEAD
1 CHAR UTF-8
0 @I1@ INDI
1 NAME Jean Paul /de la Crôix/, Jr.
2 SOUR @S1@
3 PAGE 12
1 NAME John /Cross/
1 SEX M
1 TITL Dr.
1 BIRT
2 DATE BET 1 MAR 1850 AND 1851
2 PLAC Étables, France
2 SOUR @S1@
3 PAGE f. 7
3 DATA
4 TEXT He was born @@ home
1 DEAT
2 DATE 1900
2 CAUS Fever
1 OCCU Baker
2 DATE 1880
1 EVEN
2 TYPE Shipwreck
2 DATE ABT 1879
2 PLAC Ocean
1 REFN A-7
1 ADDR Rue 1
2 CONT Étables
1 PHON 555
1 NOTE First line
2 CONT
2 CONT Third line, which is so long that it has to be broken somewhere, and then broken once more, because it goes on and on
2 CONC  and on and on and on until nobody remembers how it began, and still there is more to come before it ends at last. The end.
1 FAMS @F2@
1 FAMS @F1@
0 @I2@ INDI
1 NAME Anna /Müller/
1 SEX F
1 DEAT Y
0 @I3@ INDI
1 NAME Eva /de la Crôix/
1 FAMC @F1@
0 @I4@ INDI
1 NAME Bea /Smith/
1 DEAT
2 CAUS Old age
0 @I5@ INDI
1 NAME Kim /Smith/
1 EMIG Y
1 FAMC @F2@
1 FAMC @F1@
0 @F1@ FAM
1 HUSB @I1@
1 WIFE @I2@
1 MARR
2 DATE 1875
2 PLAC Paris
1 DIV
2 DATE 1880
1 CHIL @I3@
2 ADOP
1 CHIL @I5@
2 _FREL Step
1 NOTE About the family
0 @F2@ FAM
1 HUSB @I1@
1 WIFE @I4@
1 CHIL @I5@
1 MARR Y
0 @S1@ SOUR
1 TITL Régistre
1 AUTH Curé
1 NOTE Hard to read
1 REPO
2 NOTE Town hall
2 CALN 3/4
3 MEDI Manuscript
0 TRLR
)";

struct GedExportTest : WithModel, FamilyTest {
    static void Import(FamilyFile& to, const std::string& bytes) {
        const GedContent content = Ged_OpenContent(bytes);
        GedImporter import(to, content);
        import.Scan();
        import.Run({});
        // The sample has to be understood completely, or a loss on the way in would pass for one
        // on the way out. The bytes are printed too, as they differ from round to round.
        EXPECT_EQ(import.Log().Warnings(), 0) << import.Log().Text() << bytes;
    }
    // All that the records say, in a form that doesn't depend on their numbers.
    static std::string Describe(const FamilyFile& family) {
        GedExportOptions options;
        options.destination = GedDestination::Vinekeep;
        const std::string path = File_TempFile("described.ged");
        Ged_Export(family, path, options);
        const std::string text = File_ReadAll(path).value_or("");
        // Cuts off the header, which is no part of what the records say. A family without people
        // has no such line, and substr then throws.
        return text.substr(text.find("0 @I"));
    }
};

TEST_F(GedExportTest, NothingIsLostOnTheWayOutAndBack) {
    Import(*file, rich);
    const std::string before = Describe(*file);
    EXPECT_NE(before.find("2 PLAC Étables, France"), before.npos) << before;
    // Jean names F2 before F1, so his preferred marriage is the one with Bea, the fourth person of
    // the sample, although F1 stands first among the families.
    EXPECT_EQ(Rec_GetPrefMarriage(*file, 1), Rec_GetMarriage(*file, 4, 1));
    EXPECT_NE(before.find("2 DATE BET 1 MAR 1850 AND 1851"), before.npos);
    for (const GedDestination destination : {GedDestination::General, GedDestination::Vinekeep})
        for (const GedCharset set : {GedCharset::Utf8, GedCharset::Ansel, GedCharset::Ansi, GedCharset::IbmPc,
                                     GedCharset::Macintosh}) {
            GedExportOptions options;
            options.destination = destination;
            options.charset = set;
            // Indentation and unabbreviated text are each tried with one character set, so both
            // options make the round trip without more rounds than the ten of two destinations and
            // five sets.
            options.indent = set == GedCharset::Ansi;
            options.abbreviate = set != GedCharset::Macintosh;
            const std::string out = File_TempFile("out.ged");
            // The letters of the sample, such as ô, ü and É, exist in all five sets, so any
            // question about a lost letter is a failure. The answer true lets the export go on,
            // and the comparison below still takes place.
            Ged_Export(*file, out, options,
                       [](const GedLostLetter& lost) { return ADD_FAILURE() << int{lost.letter}, true; });
            const std::string copy_path = File_TempFile("copy.vkw");
            auto copy = Db_Create(copy_path);
            Undo_BeginAction(*copy, 0);
            Import(*copy, *File_ReadAll(out));
            EXPECT_EQ(Describe(*copy), before)
                << static_cast<int>(destination) << " " << static_cast<int>(set);
            // The copy is closed before its file is deleted, and each round starts with a new one.
            Db_Close(copy);
            File_Delete(copy_path);
        }
}

TEST_F(GedExportTest, AsksBeforeALetterIsLost) {
    // Only the second name holds a letter that the set lacks. The first person is there to show
    // that the question names the right one.
    const RecordNo plain = Rec_NewInd(*file, SexMale), polish = Rec_NewInd(*file, SexMale);
    Ind_SetName(*file, plain, IND_NAME, Name_SetText(u"John Smith"));
    Ind_SetName(*file, polish, IND_NAME, Name_SetText(u"Łukasz Nowak"));
    const std::string out = File_TempFile("lost.ged");
    {
        // An older file lies at the target, to prove further down that a refused export leaves it
        // untouched.
        SafeFile old(out);
        old.Write("old");
        old.Commit();
    }
    GedExportOptions options;
    options.charset = GedCharset::Ansi;
    GedLostLetter told;
    // The comma keeps what was told and then answers false, which makes the export end with error
    // 101.
    const auto ask = [&](const GedLostLetter& lost) { return told = lost, false; };
    EXPECT_EQ(ErrorOf([&] { Ged_Export(*file, out, options, ask); }), 101);
    EXPECT_EQ(told.letter, u'Ł');
    EXPECT_EQ(told.individual, polish);
    EXPECT_EQ(File_ReadAll(out), "old");
}

TEST_F(GedExportTest, OnlyMarkedPeopleWithTheirFamilies) {
    Import(*file, rich);
    // Anna and Eva, wife and child of F1, are marked, but Jean is not. F1 is therefore written
    // with a wife and no husband, and F2, where nobody is marked, isn't written at all.
    for (const RecordNo n : {2u, 3u}) Ind_SetFlag(*file, n, IND_TEMP_1, true);
    GedExportOptions options;
    options.mark = IND_TEMP_1;
    const std::string out = File_TempFile("marked.ged");
    Ged_Export(*file, out, options);
    const std::string text = *File_ReadAll(out);
    // Searched with the "Jr." because Eva, who is written, has the same surname.
    EXPECT_EQ(text.find("de la Crôix/, Jr."), text.npos);
    EXPECT_NE(text.find("1 WIFE @I02@"), text.npos) << text;
    EXPECT_EQ(text.find("HUSB"), text.npos);
    EXPECT_EQ(text.find("@F2@"), text.npos);
}

}  // namespace
