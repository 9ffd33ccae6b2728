/*
 * Copies the marked people of a family file into a temporary work file, backs that copy up as the
 * package, and can upload the result. Writing goes through the marks: they are set first, and the
 * copying then takes its people from them. Sending wraps this in a temporary file of its own, so
 * the package exists only until the upload is over.
 */
#include "online/contribution/package.h"

#include <filesystem>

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
#include "texts/online.h"
#include "texts/shared.h"

namespace {

// Without his address.
UserInfo NameOfUser(const FamilyFile& file) {
    const UserInfo user = UserInfo_Load(file);
    return {user.first, user.middle, user.last};
}

bool Write(FamilyFile& file, const PackageContents& contents, const std::string& path) {
    const WaitBoxScope progress(Text::CopyingPeople);
    const std::optional<HomePagePeople>& page = contents.home_page;
    if (page && page->chosen) {
        // Marks left from earlier work would otherwise put people into the package whom nobody
        // chose.
        Cache_ClearMarks(file);
        for (const RecordNo individual : *page->chosen) file.marks.Set(individual, true);
    } else {
        Db_MarkEverybody(file);
    }
    WorkFile copy("package.vkw");
    WaitBox_SetRange(0, 60);
    Privatize_GiveAway(file, *copy.file,
                       {.marked_people = page.has_value(),
                        .hide_living = page && page->hide_living,
                        .sender = page ? NameOfUser(file) : contents.contributor});
    // The copy counts as privatized if living people are hidden now or if the source was
    // privatized already. It has to be set before the copy is closed below.
    DBPrefsSetPrivatized(*copy.file, (page && page->hide_living) || DBPrefsIsPrivatized(&file));

    // Described while the copy is still open, then closed, because the backup reads it by its
    // path. The name is that of the family file, not of the temporary copy.
    BackupSubject subject = Backup_Describe(*copy.file);
    subject.name = file.path;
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
        return false;
    }
}

bool Package_Send(Window owner, FamilyFile& file, const PackageContents& contents, int kind) {
    // Asked before anything is written, so a refusal leaves nothing to clean up.
    if (!Ole_QueryCloseObjects(&file, owner)) return false;
    const ScopedTempFile package(File_TempFile(PackageName));
    if (!Package_Write(file, contents, package.path())) {
        // Other kinds, such as a home page, get no further message here.
        if (kind == UploadContribution || kind == UploadForPartner)
            MsgBox_Warning(owner, Text::ContributionNotMade);
        return false;
    }
    const bool sent = Upload_File(package.path(), kind) == UploadDone;
    if (sent && kind != UploadForPartner) Online_SetSubmittedOnline(true);
    return sent;
}
