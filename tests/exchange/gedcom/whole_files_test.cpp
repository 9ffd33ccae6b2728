// What becomes of a family with the habits of many programs: all of its records and the log, and each kind of
// file that is written of them.
#include "exchange/gedcom/gedcom_test.h"
#include "exchange/gedcom/submitter.h"
#include "model/whole_file.h"
#include "storage/styles/style.h"
#include "support/kept_text.h"

namespace {

struct WholeGedcom : GedcomTest {
    WholeGedcom() { log = ImportAll(File_ReadAll(SourceFolder() + "/tests/looks/odd_habits.ged").value()); }
    std::string log;
};

TEST_F(WholeGedcom, IsReadWithAllThatItSays) {
    ExpectAsKept("odd_habits_records", WholeFile(*file));
    ExpectAsKept("odd_habits_log", log);
}

TEST_F(WholeGedcom, IsWrittenForEachReader) {
    const RecordNo style = Style_GetPermanent(*file, PermGedcomExport);
    for (const auto& [key, text] :
         {std::pair{GedKeyStake, u"North"}, {GedKeyUnit, u"17"}, {GedKeyComment1, u"Draft"}})
        Style_SetString(*file, style, key, text);
    const struct {
        const char* name;
        GedExportOptions options;
    } kinds[] = {
        {"general", {}},
        {"own", {.destination = GedDestination::Vinekeep}},
        {"own_40", {.destination = GedDestination::Vinekeep, .version_55 = false}},
        {"other", {.destination = GedDestination::Other, .charset = GedCharset::Ansel, .abbreviate = false}},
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
        ExpectAsKept(std::string("odd_habits_for_") + kind.name, written + lost + "\n");
    }
}

}  // namespace
