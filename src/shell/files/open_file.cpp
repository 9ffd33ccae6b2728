/*
 * Decides what becomes of a chosen path and opens family files. Main_OpenChosen runs Open in a
 * loop: a file that can't be read is replaced by its backup copy, or tried again for what is left
 * of it, if the user agrees. Open tests the contents first and the extension later, then opens the
 * file, notes it for appending, or asks for the name of a new family file to make from it.
 * Main_OpenFamilyFile is the last step for family files and first keeps the original of an older
 * format.
 */
#include "shell/files/open_file.h"

#include <filesystem>

#include "exchange/gedcom/import/import_file.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/files/permissions.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "shell/files/import_file.h"
#include "shell/files/save_file.h"
#include "shell/start/edition.h"
#include "storage/backup/backup.h"
#include "storage/backup/backup_copy.h"
#include "storage/file/file_services.h"
#include "storage/file/lifecycle.h"
#include "storage/file/old_formats.h"
#include "storage/file/rescue.h"
#include "texts/exchange.h"
#include "texts/labels.h"
#include "texts/shell.h"

namespace {

// What a run that was killed was writing. What is being written now can't be deleted.
void RemoveHalfWritten(const std::string& folder) {
    File_RemoveFiles(folder, ".vkw????????.TMP");
    File_RemoveFiles(folder, "*." + Label(Name::WorkExtension));
}

// Appends nothing yet: the path is noted in the chooser for whoever called it.
bool ConfirmAppend(FileChooser& chooser, const std::string& path) {
    if (MsgBox_StringId(chooser.window, Text::AskAppend, MB_OKCANCEL | MB_ICONEXCLAMATION) != IDOK)
        return false;
    chooser.to_append = path;
    return true;
}

// True ends the choosing, false lets the user choose again. A GEDCOM file with people, for
// example, passes the first test, is recognised by its contents and ends in Main_ChooseName with
// NameGedcom.
bool Open(FileChooser& chooser, const std::string& path) {
    const MainState& main = chooser.main;
    const bool appends = chooser.purpose == FilePurpose::Append;
    // The same path isn't enough: the file must still be in its place, or another one may lie
    // there by now.
    if (main.app.file && File_Same(main.app.file->path, path) &&
        Db_IsInPlace(*main.app.file)) {  // it is on the screen
        if (appends) MsgBox_Warning(chooser.window, Text::IsTheOpenFile);
        // Opening the file that is already open is done without setting `opened`; appending it to
        // itself is refused.
        return !appends;
    }

    // Contents come before the extension, so a GEDCOM file under an unusual name is still
    // recognised.
    if (const ImportKind kind = Main_GetImportKind(path); kind != ImportKind::None) {
        if (kind == ImportKind::Gedcom && !Ged_HasPeople(path)) {
            MsgBox_StringId(chooser.window, Text::NothingToImport, MB_OK | MB_ICONINFORMATION, {},
                            {File_Title(path)});
            return false;
        }
        if (appends) return ConfirmAppend(chooser, path);
        return Main_ChooseName(
            chooser, kind == ImportKind::Gedcom ? FilePurpose::NameGedcom : FilePurpose::NameOlder, path);
    }
    if (Backup_IsBackupFile(path)) {
        if (!appends) return Main_ChooseName(chooser, FilePurpose::NameRestored, path);
        MsgBox_Warning(chooser.window, Text::RestoreFirst);
        return false;
    }
    // From here on the extension decides. A backup copy has one of its own and is never opened in
    // place, but copied under a new name.
    const bool is_backup = File_CheckExt(path, Label(Name::BackupCopyExtension));
    if (!is_backup && !File_CheckExt(path, Edition_Traits().extension)) {
        MsgBox_Warning(chooser.window, Text::UnknownKind);
        return false;
    }
    if (Main_CheckFileInUse(chooser.window, path)) return false;
    if (appends) return ConfirmAppend(chooser, path);
    if (is_backup) return Main_ChooseName(chooser, FilePurpose::NameBackup, path);
    if (!main.may_use_removable && File_IsInRemovableMedia(path)) {
        MsgBox_Warning(chooser.window, Text::OnRemovableDisk);
        return Main_ChooseName(chooser, FilePurpose::NameCopy, path);
    }
    // `opens_rest` is false on the first try; Main_OpenChosen sets it once the user has settled
    // for the rest.
    chooser.opened = Main_OpenFamilyFile(chooser.window, path, chooser.opens_rest);
    return true;
}

bool IsOlderFormat(const std::string& path) {
    const std::optional<DbHeader> header = Db_PeekHeader(path);
    // A file without a readable header counts as current, so it isn't converted, and opening it
    // brings out what is wrong.
    const int version = header ? header->Get16(HdrFormatVersion) : CurrentFormatVersion;
    return version < CurrentFormatVersion && Db_IsReadable(version);
}

// A second name at once, so that the family is never without its own. Some drives know only one for each
// file.
bool GiveName(const std::string& path, const std::string& second) {
    std::error_code refused;
    // If the path can't be resolved, `file` is empty, the link fails as well, and the rename below
    // is tried.
    const std::filesystem::path file = std::filesystem::canonical(path, refused);  // not the link to it
    std::filesystem::create_hard_link(file, second, refused);
    // After the rename nothing lies at `path` until Main_PutInPlace moves the work file there.
    return !refused || File_Rename(path, second);
}

// Opening brings a file of an older format up to date. What was there before stays under a name of its own.
void KeepOriginal(Window owner, const std::string& path, bool cut_short) {
    const std::string kept = BackupCopy_Path(BackupCopy_FreeName(path));
    Main_PutInPlace(path, [&](const std::string& work_path) {
        Main_CopyFamilyFile(work_path, path, cut_short);
        // Main_PutInPlace does this too, but after GiveName has fallen back on renaming there is
        // no file at `path` left to take the permissions from.
        File_KeepPermissions(path, work_path);
        // The last step of the making: the original gets its second name once the converted copy
        // is complete, just before the copy takes the first.
        if (!GiveName(path, kept)) Error(ErrorCantCreate);
    });
    MsgBox_StringId(owner, Text::OriginalKept, MB_OK | MB_ICONINFORMATION, {}, {ToUtf16(kept)});
}

}  // namespace

bool Main_OfferBackupCopy(Window owner, std::string& path) {
    // A backup copy has another extension, so no further copy is offered for it and the loop in
    // Main_OpenChosen comes to an end.
    if (!File_CheckExt(path, Edition_Traits().extension)) return false;
    const std::string backup = BackupCopy_Path(path);
    if (!File_Exists(backup) ||
        MsgBox_StringId(owner, Text::OfferBackup, MB_OKCANCEL | MB_ICONEXCLAMATION) != IDOK)
        return false;
    path = backup;
    return true;
}

// A damaged family file fails in Open, `path` becomes its backup copy, and the next round asks for
// a name for that. If the user declines and the file was cut short, he is asked about the rest,
// and the same path is tried again with `opens_rest` set.
bool Main_OpenChosen(FileChooser& chooser, std::string path) {
    for (;;) {
        bool cut_short = false;
        try {
            if (File_Exists(path)) return Open(chooser, path);
            MsgBox_StringId(chooser.window, Text::FileNotFound, MB_OK | MB_ICONEXCLAMATION, {},
                            {ToUtf16(path)});
        } catch (const ProgramError& error) {
            // Graver errors than this level aren't for the chooser to handle and go on to the
            // caller.
            if (ErrorLevel(error.code()) > LevelClosesFile) throw;
            // On a full drive the file is sound: an older copy is no help.
            if (error.code() == ErrorFileHeld || error.code() == ErrorCancelled ||
                error.code() == ErrorNotOpened || error.code() == ErrorDiskFull)
                return false;
            cut_short = error.code() == ErrorCutShort;
        }
        if (Main_OfferBackupCopy(chooser.window, path)) continue;
        if (!cut_short || !Main_AskOpenRest(chooser.window)) return false;
        chooser.opens_rest = true;
    }
}

bool Main_AskOpenRest(Window owner) {
    // The second button is the default, so Enter alone answers no.
    return MsgBox_StringId(owner, Text::AskOpenRest, MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2) == IDYES;
}

Workspace Main_OpenFamilyFile(Window owner, const std::string& path, bool cut_short) {
    RemoveHalfWritten(File_Split(path).folder);
    // A file that can't be written isn't converted under its name; it goes straight to the opening
    // below.
    const bool is_older = IsOlderFormat(path) && File_WriteAccess(path) == FileAccess::Ok;
    // Where the original can't be kept, it is only read.
    const bool read_only = is_older && File_WriteAccess(File_Split(path).folder) == FileAccess::Denied;
    // Has to come before the opening, which would otherwise convert the one original.
    if (is_older && !read_only) KeepOriginal(owner, path, cut_short);
    std::unique_ptr<FamilyFile> file =
        cut_short || read_only ? Db_OpenWith(path, {.read_only = read_only, .cut_short = cut_short})
                               : Db_Open(path);
    // Asks the opened file and not `read_only`, because it may be unwritable for other reasons.
    if (file->IsReadOnly()) MsgBox_Warning(owner, Text::FileCanOnlyBeRead);
    return Main_WorkspaceOf(std::move(file));
}

bool Main_CheckFileInUse(Window owner, const std::string& path) {
    if (!File_InUse(path)) return false;
    MsgBox_Warning(owner, Text::FileInUse);
    return true;
}
