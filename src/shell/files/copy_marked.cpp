/*
 * Makes new family files from the people of an open one: the marked ones, the marked ones packed
 * as a backup, or everybody in a format of choice. The backup is built on Main_CopyMarked, with a
 * temporary file between the two.
 */
#include "shell/files/copy_marked.h"

#include <filesystem>

#include "model/copy/copy_people.h"
#include "platform/base/files/files.h"
#include "platform/base/files/permissions.h"
#include "search/tools/privatize.h"
#include "shell/files/save_file.h"
#include "storage/backup/backup.h"
#include "storage/file/lifecycle.h"
#include "storage/file/lineage.h"
#include "storage/file/old_formats.h"
#include "storage/file/preferences.h"

void Main_CopyMarked(FamilyFile& file, const std::string& path) {
    Main_PutInPlace(path, [&](const std::string& work_path) {
        std::unique_ptr<FamilyFile> copy = Db_CreateWork(work_path);
        File_ProtectCopy(file.path, work_path);
        Privatize_GiveAway(file, *copy, {.marked_people = true});
        DBPrefsSetPrivatized(*copy, false);  // a file of its own, even when it comes from the private copy
        // Closed inside the callback, so that the work file is complete when Main_PutInPlace goes
        // on with it.
        Db_Close(copy);
    });
}

void Main_CopyEverybody(FamilyFile& file, const std::string& path, int version) {
    std::unique_ptr<FamilyFile> copy = Db_CreateWork(path, version);
    File_ProtectCopy(file.path, path);
    Db_MarkEverybody(file);
    // Preferences, and the lineage below, go along only in the current format.
    Db_CopyMarked(file, *copy, {.version = version, .preferences = version == CurrentFormatVersion});
    DBPrefsSetPrivatized(*copy, false);
    if (version == CurrentFormatVersion) Lineage_Inherit(file, *copy);
    Db_CloseAsVersion(copy, version);
}

bool Main_BackupMarked(FamilyFile& file, const std::string& path) {
    const std::string people = File_TempFile("people.vkw");
    const bool done = Main_Attempt([&] {
        Main_CopyMarked(file, people);
        BackupSubject subject = Backup_Describe(file);
        // The description is that of the whole file; with 20 of 500 people marked, the backup must
        // say 20.
        subject.individuals = file.marks.Count();
        return Backup_RunTo(subject, people, path);
    });
    File_RemoveTempFile(people);
    return done;
}
