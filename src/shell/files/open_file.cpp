#include "shell/files/open_file.h"

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/label_numbers.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "shell/files/backup_copy.h"
#include "shell/files/import_file.h"
#include "shell/start/edition.h"
#include "storage/backup/backup.h"
#include "storage/file/lifecycle.h"

namespace {

// Messages
constexpr int OnRemovableDisk = 181, OfferBackup = 183, UnknownKind = 187, FileInUse = 204,
              CanOnlyBeRead = 211, NotFound = 94020, AskAppend = 16210, IsTheOpenFile = 54503,
              RestoreFirst = 94023;

bool ConfirmAppend(FileChooser& chooser, const std::string& path) {
    if (MsgBox_StringId(chooser.window, AskAppend, MB_OKCANCEL | MB_ICONEXCLAMATION) != IDOK) return false;
    chooser.to_append = path;
    return true;
}

bool Open(FileChooser& chooser, const std::string& path) {
    const MainState& main = chooser.main;
    const bool appends = chooser.purpose == FilePurpose::Append;
    if (main.app.file && File_Same(main.app.file->path, path) &&
        Db_IsInPlace(*main.app.file)) {  // it is on the screen
        if (appends) MsgBox_Warning(chooser.window, IsTheOpenFile);
        return !appends;
    }

    if (const ImportKind kind = Main_GetImportKind(path); kind != ImportKind::None) {
        if (appends) return ConfirmAppend(chooser, path);
        return Main_ChooseName(
            chooser, kind == ImportKind::Gedcom ? FilePurpose::NameGedcom : FilePurpose::NameOlder, path);
    }
    if (Backup_IsBackupFile(path)) {
        if (!appends) return Main_ChooseName(chooser, FilePurpose::NameRestored, path);
        MsgBox_Warning(chooser.window, RestoreFirst);
        return false;
    }
    const bool is_backup = File_CheckExt(path, Label(BackupCopyExtension));
    if (!is_backup && !File_CheckExt(path, Edition_Traits().extension)) {
        MsgBox_Warning(chooser.window, UnknownKind);
        return false;
    }
    if (Main_CheckFileInUse(chooser.window, path)) return false;
    if (appends) return ConfirmAppend(chooser, path);
    if (is_backup) return Main_ChooseName(chooser, FilePurpose::NameBackup, path);
    if (!main.may_use_removable && File_IsInRemovableMedia(path)) {
        MsgBox_Warning(chooser.window, OnRemovableDisk);
        return Main_ChooseName(chooser, FilePurpose::NameCopy, path);
    }
    chooser.opened = Main_OpenFamilyFile(chooser.window, path);
    return true;
}

// Yes: the path is the backup copy's from now on.
bool OfferBackupCopy(Window owner, std::string& path) {
    if (!File_CheckExt(path, Edition_Traits().extension)) return false;
    const std::string backup = Main_BackupPath(path);
    if (!File_Exists(backup) || MsgBox_StringId(owner, OfferBackup, MB_YESNO | MB_ICONEXCLAMATION) != IDYES)
        return false;
    path = backup;
    return true;
}

}  // namespace

bool Main_OpenChosen(FileChooser& chooser, std::string path) {
    for (;;) {
        try {
            if (File_Exists(path)) return Open(chooser, path);
            MsgBox_StringId(chooser.window, NotFound, MB_OK | MB_ICONEXCLAMATION, {}, {ToUtf16(path)});
        } catch (const ProgramError& error) {
            if (ErrorLevel(error.code()) > LevelClosesFile) throw;
            ErrorClear();
            if (error.code() == ErrorFileHeld || error.code() == ErrorCancelled ||
                error.code() == ErrorNotOpened)
                return false;
        }
        if (!OfferBackupCopy(chooser.window, path)) return false;
    }
}

Workspace Main_OpenFamilyFile(Window owner, const std::string& path) {
    std::unique_ptr<FamilyFile> file = Db_Open(path);
    if (file->IsReadOnly()) MsgBox_Warning(owner, CanOnlyBeRead);
    return Main_WorkspaceOf(std::move(file));
}

bool Main_CheckFileInUse(Window owner, const std::string& path) {
    if (!File_InUse(path)) return false;
    MsgBox_Warning(owner, FileInUse);
    return true;
}
