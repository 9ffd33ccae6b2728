#include "exchange/gedcom/import/import_file.h"

#include <algorithm>

#include "exchange/gedcom/import/import_items.h"
#include "exchange/gedcom/lines/reader.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/label_numbers.h"
#include "platform/base/resources/texts.h"
#include "storage/pages/undo.h"

namespace {

constexpr int level_of_no_return = 6;  // errors from here on close the file

// False: the user gave up.
bool Import(FamilyFile& file, GedImporter& import, GedOrigin origin, const GedAskImport& ask) {
    Undo_BeginAction(file, 0);
    try {
        import.Scan();
        GedImportOptions options = Ged_LoadImportOptions(file, origin);
        options.batch = !ask;
        if (options.batch) {
            Ged_BatchDefaultMapping(file, origin, import.Tags());
        } else if (ask(file, import, options)) {
            Ged_StoreImportOptions(file, origin, options);
        } else {
            Undo_AbortAction(&file, level_of_no_return);
            return false;
        }
        import.Run(options);
    } catch (const ProgramError&) {
        Undo_AbortAction(&file, level_of_no_return);
        throw;
    }
    Undo_BeginAction(file, 0);
    return true;
}

// -> its path. Where the folder takes no log, the user can still read it in the temporary one.
std::string WriteLog(const GedLog& log, const std::string& folder, const std::string& source) {
    const std::string text = log.Text(ToUtf16(source));
    for (const std::string& place : {folder, File_TempDirPath()}) {
        const std::string path =
            File_FreeName(File_Build({place, File_Split(source).name, Label(LogExtension)}));
        const bool written = Error_Try([&] {
            SafeFile out(path);
            out.Write(text);
            out.Commit();
        });
        if (written) return path;
    }
    return {};
}

}  // namespace

bool Ged_IsGedcomFile(const std::string& path) {
    constexpr std::size_t enough = 512;
    const int handle = File_Open(path, FileRead);
    if (handle < 0) return false;
    std::string start(enough, '\0');
    const long read = File_ReadBytes(handle, start.data(), start.size());
    File_Close(handle);
    start.resize(static_cast<std::size_t>(std::max(read, 0L)));
    const GedContent content = Ged_OpenContent(std::move(start));
    GedReader reader(content);
    GedLine line;
    return reader.Next(line) && line.level == 0 && Ged_TagByAnyText(line.tag) == GedHEAD;
}

GedImported Ged_ImportFile(FamilyFile& file, const std::string& family_path, const std::string& path,
                           const GedAskImport& ask) {
    std::optional<std::string> bytes;
    while (!(bytes = File_ReadAll(path))) Error(ErrorGedcomNotOpened, 1);
    const GedContent content = Ged_OpenContent(std::move(*bytes));
    GedImporter import(file, content);
    if (!Import(file, import, GedOrigin::File, ask)) ErrorLongJmp(ErrorCancelled);
    return {import.Log().Warnings(), import.Producer(),
            WriteLog(import.Log(), File_Split(family_path).folder, path), import.LastRecord()};
}

std::optional<GedImported> Ged_ImportText(FamilyFile& file, std::string text, const GedAskImport& ask) {
    const GedContent content = Ged_OpenContent(std::move(text));
    GedImporter import(file, content);
    if (!Import(file, import, GedOrigin::Archive, ask)) return {};
    return GedImported{import.Log().Warnings(), import.Producer(), {}, import.LastRecord()};
}
