/*
 * Recognises foreign and older files by their contents and reads them, either into a new family
 * file or into one that exists. Both ways pick the reader by ImportKind and turn its result into
 * an ImportReport, a function that shows the outcome later. For a new file the caller gets that
 * report and decides when to show it; for an append it is shown here once the people have been
 * kept.
 */
#include "shell/files/import_file.h"

#include "exchange/gedcom/import/import_append.h"
#include "exchange/gedcom/import/import_dialog.h"
#include "exchange/oldformats/dos_convert.h"
#include "exchange/oldformats/multi_db.h"
#include "exchange/oldformats/single_db.h"
#include "platform/base/files/permissions.h"
#include "platform/ui/windows/session.h"
#include "storage/file/lifecycle.h"

namespace {

// Captures copies, so the report can be called long after the import's own variables are gone.
ImportReport ReportOf(const std::string& source, const std::string& path, const GedImported& result) {
    return [=](Window owner) { Ged_ShowResult(owner, source, path, result); };
}

ImportReport ReadOlder(ImportKind kind, const OldTarget& target, const std::string& source) {
    const OldImported result = kind == ImportKind::DosFile   ? OldFile_Convert(OldFile_Load(source), target)
                               : kind == ImportKind::MultiDb ? MultiDb_Import(source, target)
                                                             : SingleDb_Import(source, target);
    // A DOS file that left no log has nothing to tell. The report is still a callable function,
    // since calling an empty std::function throws.
    if (kind == ImportKind::DosFile && result.log.empty()) return [](Window) {};
    // Errors and warnings go into one count: 2 errors and 5 warnings arrive as 7.
    return ReportOf(source, target.path, {result.errors + result.warnings, {}, result.log, {}});
}

}  // namespace

ImportKind Main_GetImportKind(const std::string& path) {
    // The first test that accepts the file wins, so the order matters for a file that more than
    // one would take.
    return OldFile_IsOldFile(path)     ? ImportKind::DosFile
           : Ged_IsGedcomFile(path)    ? ImportKind::Gedcom
           : MultiDb_IsDatabase(path)  ? ImportKind::MultiDb
           : SingleDb_IsDatabase(path) ? ImportKind::SingleDb
                                       : ImportKind::None;
}

std::string Main_SuggestName(const std::string& source) {
    return MultiDb_IsDatabase(source) ? MultiDb_SuggestFileName(source) : source;
}

ImportReport Main_ImportNewFile(Window owner, const std::string& work_path, const std::string& path,
                                const std::string& source) {
    std::unique_ptr<FamilyFile> file = Db_CreateWork(work_path);
    File_ProtectCopy(source, work_path);
    const ImportKind kind = Main_GetImportKind(source);
    // A source of kind None is read as GEDCOM here too.
    const ImportReport report =
        kind == ImportKind::Gedcom || kind == ImportKind::None
            ? ReportOf(source, path, Ged_ImportFile(*file, path, source, Ged_AskOptions(owner, source)))
            : ReadOlder(kind, {*file, path, true}, source);
    // Closed before returning, because Main_PutInPlace opens, flushes and renames the work file
    // next.
    Db_Close(file);
    return report;
}

AppendOutcome Main_ImportInto(Window owner, FamilyFile& target, const std::string& source,
                              AppendQuestions& ask) {
    const ImportKind kind = Main_GetImportKind(source);
    ImportReport report;
    // Fills `report` as a side effect while Append_Import runs; it is called below after Appended
    // or Merged.
    const auto fill = [&](FamilyFile& file) {
        report = kind == ImportKind::Gedcom
                     ? ReportOf(source, target.path,
                                Ged_ImportForAppend(file, target, source, Ged_AskOptions(owner, source)))
                     : ReadOlder(kind, {file, target.path, false}, source);
    };
    const AppendOutcome outcome = Append_Import(target, source, fill, ask);
    const bool is_kept = outcome == AppendOutcome::Appended || outcome == AppendOutcome::Merged;
    // While the session is ending the outcome is still returned, but no report is opened.
    if (is_kept && !Session_IsEnding()) report(owner);
    return outcome;
}
