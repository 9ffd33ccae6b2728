#include "online/contribution/package.h"

#include "model/copy/copy_people.h"
#include "model/kin/family_links.h"
#include "model/people/individual.h"
#include "model/people/strip_living.h"
#include "model/sources/sources.h"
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

// Books and the settings of views stay behind: their titles, texts and pictures may tell of anybody. So do
// the sources that only others cite, and the user's address.
CopiedPeople CopyPeopleAlone(const FamilyFile& file, FamilyFile& target) {
    const CopiedPeople copied = Db_CopyMarked(file, target, {.whole_file = false, .research = false});
    DBPrefsCopy(file, target, &copied);
    Cite_DeleteUncitedSources(target);
    const UserInfo user = UserInfo_Load(file);
    UserInfo name;
    for (const auto part : {&UserInfo::first, &UserInfo::middle, &UserInfo::last}) name.*part = user.*part;
    UserInfo_Store(target, name);
    return copied;
}

// Who is living the whole family tells, also those who stay behind: their dates make somebody old or young.
// And a partner among them may be living.
void HideByWholeFamily(const FamilyFile& file, FamilyFile& copy, const CopiedPeople& copied,
                       const std::vector<RecordNo>& people) {
    const LifeEstimator estimator = Est_LoadTables();
    const DateValue today = DateSystem();
    const auto may_live = [&](RecordNo n) {
        return Ind_IsInUse(file, n) && Privatize_MayBeLiving(estimator, file, n, today);
    };
    MarkSet living;
    for (const RecordNo n : people) {
        WaitBox_CheckAbort();
        if (const RecordNo copy_of_n = copied.individuals(n)) living.Set(copy_of_n, may_live(n));
    }
    Privatize_Hide(copy, living);

    const LivingStripper stripper(copy);
    const auto hide_marriage = [&](RecordNo marriage) {
        if (copied.marriages(marriage) &&
            (may_live(Rec_GetHusband(file, marriage)) || may_live(Rec_GetWife(file, marriage))))
            stripper.Marriage(copied.marriages(marriage));
    };
    for (const RecordNo n : people) {
        if (!copied.individuals(n)) continue;
        WaitBox_CheckAbort();
        for (const RecordNo marriage : Rec_GetMarriages(file, n)) hide_marriage(marriage);
        for (const ParentLink& link : Rec_GetParentLinks(file, n)) hide_marriage(link.marriage);
        Cache_CommitIfSpilled(copy);
    }
    stripper.Finish();
}

// Hiding and deleting leave their traces in the bytes of a file, so the people are copied once more.
void CopyForHomePage(const FamilyFile& file, FamilyFile& target, const HomePagePeople& page) {
    const WorkFile work("hiding.vkw");
    WaitBox_SetRange(0, 25);
    const CopiedPeople copied = CopyPeopleAlone(file, *work.file);
    WaitBox_SetRange(25, 35);
    if (page.hide_living)
        page.chosen ? HideByWholeFamily(file, *work.file, copied, *page.chosen) : Privatize_Run(*work.file);
    WaitBox_SetRange(35, 60);
    Db_CopyEverybody(*work.file, target);
}

bool Write(FamilyFile& file, const PackageContents& contents, const std::string& path) {
    const WaitBoxScope progress(text_copying_people);
    const std::optional<HomePagePeople>& page = contents.home_page;
    if (page && page->chosen) {
        Cache_ClearMarks(file);
        for (const RecordNo individual : *page->chosen) file.marks.Set(individual, true);
    } else {
        Db_MarkEverybody(file);
    }
    WorkFile copy("package.vkw");
    WaitBox_SetRange(0, 60);
    if (page)
        CopyForHomePage(file, *copy.file, *page);
    else
        Db_CopyForOthers(file, *copy.file);
    if (contents.contributor) UserInfo_Store(*copy.file, *contents.contributor);
    DBPrefsSetPrivatized(*copy.file, (page && page->hide_living) || DBPrefsIsPrivatized(&file));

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
