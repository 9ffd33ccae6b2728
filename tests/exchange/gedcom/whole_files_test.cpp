// What becomes of families with the habits of many programs: all of their records and the log, and each kind
// of file that is written of them.
#include <regex>

#include "exchange/gedcom/gedcom_test.h"
#include "exchange/gedcom/import/import_items.h"
#include "exchange/gedcom/submitter.h"
#include "model/whole_file.h"
#include "storage/styles/style.h"
#include "support/kept_text.h"

namespace {

// The parameter names a .ged file under tests/looks and also begins the name of each kept text, so
// a new sample needs its file there and a set of kept texts of its own. The constructor imports
// it, and each test therefore starts with the filled family and its log.
struct WholeGedcom : GedcomTest, testing::WithParamInterface<std::string> {
    WholeGedcom() {
        log = ImportAll(File_ReadAll(SourceFolder() + "/tests/looks/" + GetParam() + ".ged").value());
    }
    // Between them the samples cover two ways to name a sender: rare_habits gets the second
    // comment and a stored submitter with a country and a phone, the others get the first comment
    // and a stake.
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

// What the user is offered before the import, and where it goes when nobody is asked.
TEST_P(WholeGedcom, HasItemsToChooseFrom) {
    const std::string bytes = File_ReadAll(SourceFolder() + "/tests/looks/" + GetParam() + ".ged").value();
    const GedContent content = Ged_OpenContent(bytes);
    // The constructor has already imported this same file, so the items have to be looked at from
    // a fresh start, not beside the records of the first import.
    StartAnew();
    GedImporter import(*file, content);
    import.Scan();
    std::string all;
    for (const GedOrigin origin : {GedOrigin::File, GedOrigin::Archive}) {
        const GedItems items(*file, import, origin);
        all += "== " + std::to_string(items.GetWords().title) + "\n";
        for (std::size_t i = 0; i < items.All().size(); ++i) {
            all += ToUtf8(items.CodeOf(i) + u" " + items.NameOf(i) + u" > " +
                          items.TargetName(i, items.All()[i].target));
            if (items.IsFixed(i)) all += " (fixed)";
            // One of the free targets isn't counted as another choice: a list of five is told as
            // "4 others".
            if (items.CanBeFact(i))
                all += " or " + std::to_string(items.FreeTargets(i).size() - 1) + " others";
            all += "\n";
        }
    }
    // Has to come before the map below is built, because the map is what shows where the tags of
    // the scan went.
    Ged_BatchDefaultMapping(*file, GedOrigin::File, import.Tags());
    all += "== when nobody is asked\n";
    const GedFactMap map(*file, GedOrigin::File);
    // Tags count from 1, and a tag without a field gives 0 and is left out of the text.
    for (GedTag tag = 1; tag < GedTagEnd; ++tag)
        if (const FIELDCODE field = map.FieldOf(tag))
            all += std::string(Ged_TagText(tag)) + " > " + FieldName(*file, field) + "\n";
    for (int slot = 0; slot < 14; ++slot) all += ToUtf8(DBPrefsGetLabelSlot(*file, slot)) + ", ";
    ExpectAsKept(GetParam() + "_items", all + "\n");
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
    constexpr int exchange_date = 0x800;  // as a format
    // The export writes the day it is made, which would change the kept text daily. It is
    // formatted here as the export does it, so that it can be found and replaced.
    const std::string today = ToUtf8(DateToStringFormat(file.get(), DateSystem(), exchange_date));
    for (const auto& kind : kinds) {
        std::string lost = "0 lost:";
        std::string written = Export(kind.options);
        // Stands behind the call of Export, since the losses are those of the export just made. A
        // loss of kind 2 for person 5 is written as " 2/5"; with none, the line ends after the
        // colon.
        for (const GedLoss& loss : losses)
            lost += " " + std::to_string(loss.kind) + "/" + std::to_string(loss.individual);
        // Only a date on level 1 that is today's is replaced. The spaces before the level allow
        // for the indented kind, and $1 puts them back, so the indentation is still compared.
        written = std::regex_replace(written, std::regex("\n( *1 DATE )" + today), "\n$1today");
        ExpectAsKept(GetParam() + "_for_" + kind.name, written + lost + "\n");
    }
}

// The parameter also serves as the name of the test, so it may hold only letters, digits and
// underscores and must not occur twice.
INSTANTIATE_TEST_SUITE_P(Files, WholeGedcom, testing::Values("odd_habits", "rare_habits", "own_habits"),
                         [](const auto& test) { return test.param; });

}  // namespace
