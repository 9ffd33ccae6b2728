#include "online/contribution/package.h"

#include "model/copy/copy_people.h"
#include "online/upload/upload.h"
#include "pictures/objects/open_objects.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/scoped_files.h"
#include "platform/base/progress.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/services/online.h"
#include "search/tools/privatize.h"
#include "storage/backup/backup.h"
#include "storage/file/lifecycle.h"
#include "storage/file/preferences.h"
#include "storage/file/work_file.h"
#include "storage/pages/undo.h"

namespace {

// Hiding leaves its traces in the bytes of a file, so what was hidden is copied once more.
void CopyHidden(const FamilyFile& file, FamilyFile& target, const PackageContents& contents) {
    const WorkFile hiding("hiding.vkw");
    WaitBox_SetRange(0, 25);
    Db_CopyForOthers(file, *hiding.file, contents.with_books);
    WaitBox_SetRange(25, 35);
    Privatize_Run(*hiding.file);
    WaitBox_SetRange(35, 60);
    Db_CopyEverybody(*hiding.file, target);
}

bool Write(FamilyFile& file, const PackageContents& contents, const std::string& path) {
    const WaitBoxScope progress(text_copying_people);
    if (contents.people) {
        Cache_ClearMarks(file);
        for (const RecordNo individual : *contents.people) file.marks.Set(individual, true);
    } else {
        Db_MarkEverybody(file);
    }
    WorkFile copy("package.vkw");
    WaitBox_SetRange(0, 60);
    if (contents.hide_living)
        CopyHidden(file, *copy.file, contents);
    else
        Db_CopyForOthers(file, *copy.file, contents.with_books);
    if (contents.contributor) UserInfo_Store(*copy.file, *contents.contributor);
    DBPrefsSetPrivatized(*copy.file, contents.hide_living || DBPrefsIsPrivatized(&file));

    BackupSubject subject = Backup_Describe(*copy.file);
    subject.name = std::filesystem::path(file.path).filename();  // the folders may tell who the user is
    Db_Close(copy.file);
    WaitBox_SetRange(60, 100);
    return Backup_RunTo(subject, copy.path, path);
}

}  // namespace

bool Package_Write(FamilyFile& file, const PackageContents& contents, const std::string& path) {
    Undo_BeginAction(file, 0);
    try {
        return Write(file, contents, path);
    } catch (const ProgramError& error) {
        // A full disk elsewhere is no reason to close the family file.
        if (ErrorLevel(error.code()) > LevelClosesFile) throw;
        ErrorClear();
        return false;
    }
}

bool Package_Send(Window owner, FamilyFile& file, const PackageContents& contents, int kind) {
    if (!Ole_QueryCloseObjects(&file, owner)) return false;
    const ScopedTempFile package(File_TempFile(PackageName));
    if (!Package_Write(file, contents, package.path())) {
        constexpr int not_made = 1554;
        if (kind == UploadContribution || kind == UploadForPartner) MsgBox_Warning(owner, not_made);
        return false;
    }
    const bool sent = Upload_File(package.path(), kind) == UploadDone;
    if (sent && kind != UploadForPartner) Online_SetSubmittedOnline(true);
    return sent;
}
