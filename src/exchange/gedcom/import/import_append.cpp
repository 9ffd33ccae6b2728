/*
 * Runs an import with the choices kept in the target: they are copied to the receiving file before
 * it and back afterwards, with the fact map converted each way; if both are one file, nothing is
 * copied.
 */
#include "exchange/gedcom/import/import_append.h"

namespace {

void CopyChoices(const FamilyFile& from, FamilyFile& to) {
    if (&from == &to) return;
    GedImportOptions options = Ged_LoadImportOptions(from, GedOrigin::File);
    options.facts = GedFactMap(from, GedOrigin::File).ForFile(from, to);
    Ged_StoreImportOptions(to, GedOrigin::File, options);
}

}  // namespace

GedImported Ged_ImportForAppend(FamilyFile& file, FamilyFile& target, const std::string& path,
                                const GedAskImport& ask) {
    CopyChoices(target, file);
    GedImported result = Ged_ImportFile(file, target.path, path, ask);
    CopyChoices(file, target);
    return result;
}
