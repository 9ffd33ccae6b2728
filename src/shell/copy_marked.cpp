/*
 * Copies all people or the marked ones into another family file, or into a backup. The marks in
 * the source file are the selection, so they must be set before Main_CopyMarked or
 * Main_BackupMarked is called.
 */
#include "shell/copy_marked.h"

#include "model/copy_people.h"
#include "platform/base/files.h"
#include "shell/save_file.h"
#include "storage/backup.h"
#include "storage/ind_record.h"
#include "storage/lifecycle.h"
#include "storage/old_formats.h"

void Main_MarkEverybody(FamilyFile& file) {
    file.marks.Clear();
    // Record numbers start at 1, and the table can hold numbers not in use, which get no mark.
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n)
        if (Ind_IsInUse(file, n)) file.marks.Set(n, true);
}

bool Main_CopyMarked(FamilyFile& file, const std::string& path, int version) {
    Main_PutInPlace(path, [&](const std::string& work_path) {
        std::unique_ptr<FamilyFile> copy = Db_CreateVersion(work_path, true, version);
        Db_CopyMarked(file, *copy, {.version = version});
        // Closed within the function, so the copy is finished before Main_PutInPlace goes on with
        // it.
        Db_CloseAsVersion(copy, version);
    });
    return true;
}

void Main_CopyEverybody(FamilyFile& file, const std::string& path) {
    std::unique_ptr<FamilyFile> copy = Db_Create(path);
    Db_CopyEverybody(file, *copy);
    Db_Close(copy);
}

bool Main_BackupMarked(FamilyFile& file, const std::string& path) {
    const std::string people = File_TempFile("people.vkw");
    const bool done = Main_Attempt([&] {
        Main_CopyMarked(file, people);
        BackupSubject subject = Backup_Describe(file);
        // The description is of the whole file, but the backup holds only the marked: 20 of 500
        // people must be given as 20.
        subject.individuals = file.marks.Count();
        return Backup_RunTo(subject, people, path);
    });
    // Removed whether or not the backup succeeded.
    File_RemoveTempFile(people);
    return done;
}
