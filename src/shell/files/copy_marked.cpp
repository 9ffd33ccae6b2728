#include "shell/files/copy_marked.h"

#include "model/copy/copy_people.h"
#include "platform/base/files/files.h"
#include "shell/files/save_file.h"
#include "storage/backup/backup.h"
#include "storage/file/lifecycle.h"
#include "storage/file/lineage.h"
#include "storage/file/old_formats.h"

bool Main_CopyMarked(FamilyFile& file, const std::string& path, int version) {
    Main_PutInPlace(path, [&](const std::string& work_path) {
        std::unique_ptr<FamilyFile> copy = Db_CreateWork(work_path, version);
        Db_CopyMarked(file, *copy, {.version = version});
        Db_CloseAsVersion(copy, version);
    });
    return true;
}

void Main_CopyEverybody(FamilyFile& file, const std::string& path) {
    std::unique_ptr<FamilyFile> copy = Db_CreateWork(path);
    Db_CopyEverybody(file, *copy);
    Lineage_Inherit(file, *copy);
    Db_Close(copy);
}

bool Main_BackupMarked(FamilyFile& file, const std::string& path) {
    const std::string people = File_TempFile("people.vkw");
    const bool done = Main_Attempt([&] {
        Main_CopyMarked(file, people);
        BackupSubject subject = Backup_Describe(file);
        subject.individuals = file.marks.Count();
        return Backup_RunTo(subject, people, path);
    });
    File_RemoveTempFile(people);
    return done;
}
