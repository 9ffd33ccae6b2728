/*
 * Runs an import from opening the content to the result, and tells beforehand whether a path leads
 * to a GEDCOM file and whether it names anybody. Files and archive texts both go through Import:
 * it scans, settles the options by asking or by the batch defaults, and then lets the importer
 * run. The scan has to come first, because the question and the default mapping both build on the
 * tags it counts. A file also gets a log beside the family file; a text gets none.
 */
#include "exchange/gedcom/import/import_file.h"

#include "exchange/gedcom/import/import_items.h"
#include "exchange/gedcom/lines/reader.h"
#include "exchange/import_common.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "storage/pages/undo.h"
#include "texts/labels.h"

namespace {

GedContent Open(const std::string& path) {
    // If Error comes back, the file is tried again, so the bytes are there once the loop is left.
    std::optional<std::string> bytes;
    while (!(bytes = File_ReadAll(path))) Error(ErrorGedcomNotOpened, 1);
    return Ged_OpenContent(std::move(*bytes));
}

// False: the user gave up.
bool Import(FamilyFile& file, GedImporter& import, GedOrigin origin, const GedAskImport& ask) {
    // Begins before the scan, so that giving up at the question takes back whatever was done
    // since. The options are stored only after a yes.
    UndoAction action(file, 0);
    import.Scan();
    GedImportOptions options = Ged_LoadImportOptions(file, origin);
    options.batch = !ask;
    if (options.batch) {
        Ged_BatchDefaultMapping(file, origin, import.Tags());
    } else if (ask(file, import, options)) {
        Ged_StoreImportOptions(file, origin, options);
    } else {
        action.TakeBack();
        return false;
    }
    import.Run(options);
    Undo_BeginAction(file, 0);
    return true;
}

}  // namespace

bool Ged_IsGedcomFile(const std::string& path) {
    // The first line decides, so the start of the file will do, however large it is.
    constexpr std::size_t enough = 512;
    const GedContent content = Ged_OpenContent(File_ReadStart(path, enough));
    GedReader reader(content);
    GedLine line;
    return reader.Next(line) && line.level == 0 && Ged_TagByAnyText(line.tag) == GedHEAD;
}

bool Ged_HasPeople(const std::string& path) {
    const GedContent content = Open(path);
    GedReader reader(content);
    for (GedLine line; reader.Next(line);) {
        // Deeper levels are passed over. At level 0 an individual's record counts; at level 1 a
        // line that leads to an individual does, but only if its value is a pointer.
        const GedTag tag = line.level < 2 ? Ged_TagByAnyText(line.tag) : GedUnknown;
        // A family may name them without their records.
        if (line.level ? (Ged_TagFlags(tag) & GedTagToIndividual) && line.IsPointer() : tag == GedINDI)
            return true;
    }
    return false;
}

GedImported Ged_ImportFile(FamilyFile& file, const std::string& family_path, const std::string& path,
                           const GedAskImport& ask) {
    const GedContent content = Open(path);
    GedImporter import(file, content);
    if (!Import(file, import, GedOrigin::File, ask)) ErrorLongJmp(ErrorCancelled);
    const std::string log =
        File_Build({File_Split(family_path).folder, File_Split(path).name, Label(Name::LogExtension)});
    return {import.Log().Warnings(), import.Producer(),
            Import_WriteLog(log, import.Log().Text(ToUtf16(path)), path), import.LastRecord(),
            import.IsWhole()};
}

std::optional<GedImported> Ged_ImportText(FamilyFile& file, std::string text, const GedAskImport& ask) {
    const GedContent content = Ged_OpenContent(std::move(text));
    GedImporter import(file, content);
    if (!Import(file, import, GedOrigin::Archive, ask)) return {};
    return GedImported{import.Log().Warnings(), import.Producer(), {}, import.LastRecord(), import.IsWhole()};
}
