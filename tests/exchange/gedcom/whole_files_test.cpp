// What becomes of families with the habits of many programs: all of their records and the log, and each kind
// of file that is written of them.
#include "exchange/gedcom/gedcom_test.h"
#include "exchange/gedcom/submitter.h"
#include "model/whole_file.h"
#include "storage/styles/style.h"
#include "support/kept_text.h"

namespace {

struct WholeGedcom : GedcomTest, testing::WithParamInterface<std::string> {
    WholeGedcom() {
        log = ImportAll(File_ReadAll(SourceFolder() + "/tests/looks/" + GetParam() + ".ged").value());
    }
    void SetSender() {
        const bool is_rare = GetParam() == "rare_habits";
        const RecordNo style = Style_GetPermanent(*file, PermGedcomExport);
        Style_SetString(*file, style, GedKeyUnit, u"17");
        Style_SetString(*file, style, is_rare ? GedKeyComment2 : GedKeyComment1, u"Draft");
        if (is_rare)
            Ged_StoreSubmitter(*file, {.last = u"Berg", .country = u"Norway", .phone = u"555"});
        else
            Style_SetString(*file, style, GedKeyStake, u"North");
    }
    std::string log;
};

TEST_P(WholeGedcom, IsReadWithAllThatItSays) {
    ExpectAsKept(GetParam() + "_records", WholeFile(*file));
    ExpectAsKept(GetParam() + "_log", log);
}

TEST_P(WholeGedcom, IsWrittenForEachReader) {
    SetSender();
    const struct {
        const char* name;
        GedExportOptions options;
    } kinds[] = {
        {"general", {}},
        {"general_40", {.version_55 = false}},
        {"own", {.destination = GedDestination::Vinekeep}},
        {"own_40", {.destination = GedDestination::Vinekeep, .version_55 = false}},
        {"other", {.destination = GedDestination::Other, .charset = GedCharset::Ansel, .abbreviate = false}},
        {"temple", {.destination = GedDestination::Temple}},
        {"temple_40", {.destination = GedDestination::Temple, .version_55 = false, .indent = true}},
        {"archive", {.destination = GedDestination::Archive, .with_submitter = false}},
    };
    for (const auto& kind : kinds) {
        std::string lost = "0 lost:";
        std::string written = Export(kind.options);
        for (const GedLoss& loss : losses)
            lost += " " + std::to_string(loss.kind) + "/" + std::to_string(loss.individual);
        const std::size_t date = written.find("1 DATE "), end = written.find('\n', date);  // today
        written.erase(date, end - date + 1);
        ExpectAsKept(GetParam() + "_for_" + kind.name, written + lost + "\n");
    }
}

INSTANTIATE_TEST_SUITE_P(Files, WholeGedcom, testing::Values("odd_habits", "rare_habits"));

}  // namespace
