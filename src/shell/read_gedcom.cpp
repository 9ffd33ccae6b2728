/*
 * Imports a GEDCOM text into a family file that already exists, and tells the user how it went.
 * The content is scanned before the user is asked for the options, and the records are brought in
 * after that. A log is written last; the user is offered a look at it only if there were warnings.
 */
#include "shell/read_gedcom.h"

#include "exchange/gedcom/import_dialog.h"
#include "platform/base/error.h"
#include "platform/base/files.h"
#include "platform/base/label_numbers.h"
#include "platform/ui/msgbox.h"
#include "shell/file_chooser_dialog.h"
#include "storage/undo.h"
#include "viewkit/text_viewer.h"

GedcomResult Ged_ImportFile(Window owner, FamilyFile& file, const std::string& target,
                            const std::string& path) {
    std::optional<std::string> bytes = File_ReadAll(path);
    if (!bytes) Error(ErrorGedcomNotOpened);
    const GedContent content = Ged_OpenContent(std::move(*bytes));
    Undo_BeginAction(file, 0);
    // Works on `content`, which is declared before it and so outlives it.
    GedImporter import(file, content);
    import.Scan();
    GedImportOptions options;
    GedFactMap facts;
    if (!Ged_AskImport(owner, file, import, options, facts)) ErrorLongJmp(ErrorCancelled);
    import.Run(options);

    GedcomResult result{Main_FreeName(File_SetExt(target, Label(LogExtension))), import.Log().Warnings()};
    const bool written = Error_Try([&] {
        SafeFile log(result.log);
        log.Write(ToUtf8(Text_Format(String_Load(11850), {ToUtf16(path)})) + "\r\n\r\n" +
                  import.Log().Text());
        log.Commit();
    });
    // A log that can't be written doesn't undo the import. The empty path tells Ged_ShowResult
    // that there is nothing to open, though the count of warnings stays.
    if (!written) result.log.clear();
    return result;
}

void Ged_ShowResult(Window owner, const std::string& path, const std::string& target,
                    const GedcomResult& result) {
    const std::u16string from = File_Title(path), to = File_Title(target);
    if (!result.warnings || result.log.empty()) {
        MsgBox_StringId(owner, 1526, MB_OK | MB_ICONINFORMATION, {}, {from, to});
        return;
    }
    const long long warnings = result.warnings;
    if (MsgBox_StringId(owner, 1525, MB_YESNO | MB_ICONQUESTION, {}, {from, to, warnings}) != IDYES) return;
    const std::u16string title = Text_Format(String_Load(1528), {ToUtf16(result.log)});
    if (!TextView_ShowFile(owner, title, result.log, 80))
        MsgBox_StringId(owner, 1527, MB_OK | MB_ICONEXCLAMATION, {}, {ToUtf16(result.log)});
}
