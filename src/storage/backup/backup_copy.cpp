/*
 * Keeps a backup copy beside each family file, made on demand by Make or once a day in the
 * background by MakeDaily. Both write to a new file in the backup's folder first and then go
 * through PutInPlace, so the old backup stands until the new one is complete. An old backup that
 * the new one doesn't clearly continue is renamed instead of replaced, and TakeKept hands out the
 * names of such files once.
 */
#include "storage/backup/backup_copy.h"

#include <chrono>
#include <ctime>
#include <filesystem>
#include <utility>

#include "platform/base/container/table_check.h"
#include "platform/base/files/files.h"
#include "platform/base/files/permissions.h"
#include "platform/base/resources/texts.h"
#include "storage/file/file_services.h"
#include "storage/file/lifecycle.h"
#include "storage/file/lineage.h"
#include "storage/file/rescue.h"
#include "texts/labels.h"
#include "texts/storage.h"

namespace {

// The copy's place; behind a link, if the user keeps his backups elsewhere.
std::string RealPath(const std::string& family_file) {
    // Renaming onto a link would replace the link and not the file behind it. The path needn't
    // exist yet; if it can't be resolved, the plain one is used.
    std::error_code unknown;
    const std::string backup = BackupCopy_Path(family_file);
    const std::string real = std::filesystem::weakly_canonical(backup, unknown).string();
    return unknown ? backup : real;
}

// In the same folder, so that putting the copy in place is just a renaming. Empty when no file
// could be made.
std::string NewFileFor(const std::string& backup) {
    return File_GetTempFileNameIn(File_Split(backup).folder, ".vkw");
}

// A number to compare for equality only. Days of the year run from 0 to 365, so 366 a year keeps
// them apart: 31 December 2024 gives 124 * 366 + 365 = 45749, and 1 January 2025 gives 125 * 366 =
// 45750.
int DayOf(std::time_t time) {
    std::tm local{};
    localtime_r(&time, &local);
    return local.tm_year * 366 + local.tm_yday;
}

// 0 when there is no such file.
std::time_t TimeOf(const std::string& path) {
    using std::chrono::system_clock;
    std::error_code missing;
    const auto time = std::filesystem::last_write_time(path, missing);
    return missing ? 0
                   : system_clock::to_time_t(std::chrono::time_point_cast<system_clock::duration>(
                         std::chrono::file_clock::to_sys(time)));
}

// Its streams lie where others are, or break off. What its people have there may be gone without a trace.
bool IsInDisorder(const std::string& path) {
    std::unique_ptr<CompoundStorage> root;
    StgTableFaults faults;
    // A file that can't be opened or checked counts as disordered too. The order matters: root is
    // only used once opening has succeeded.
    return StgOpenStorage(path, StgReadShared, root) != S_OK || StgCheckTable(*root, faults) != S_OK ||
           faults.crossed != 0;
}

bool MayReplace(const std::string& backup, const std::string& copy) {
    if (!File_Exists(backup)) return true;
    // A disordered copy never pushes out an orderly backup, even if it has grown from it.
    if (IsInDisorder(copy) && !IsInDisorder(backup)) return false;
    const std::optional<FileLineage> older = Lineage_Of(backup), newer = Lineage_Of(copy);
    // If either lineage can't be read, nothing shows that they belong together, and the answer is
    // no.
    return older && newer && newer->HasGrownFrom(*older);
}

}  // namespace

std::string BackupCopy_Path(const std::string& family_file) {
    return File_SetExt(family_file, Label(Name::BackupCopyExtension));
}

std::string BackupCopy_FreeName(const std::string& family_file) {
    FileName parts = File_Split(family_file);
    const std::string name = parts.name;
    std::string free = family_file;
    // A name is free only if its backup's name is free as well. The number is put after the first
    // name each time: "Tree", "Tree 2", "Tree 3".
    for (int n = 2; File_Exists(free) || File_Exists(BackupCopy_Path(free)); ++n) {
        parts.name = name + " " + std::to_string(n);
        free = File_Build(parts);
    }
    return free;
}

std::time_t BackupCopy_SoundSince(const std::string& family_file) {
    const std::string backup = BackupCopy_Path(family_file);
    const std::optional<FileLineage> found = Lineage_Of(backup);
    return found && !found->damaged ? TimeOf(backup) : 0;
}

bool BackupCopies::Make(const std::string& family_file) {
    daily_.reset();  // older than this one
    const std::string backup = RealPath(family_file), copy = NewFileFor(backup);
    if (copy.empty()) return false;
    if (Db_CopyFile(copy, family_file, Text::MakingBackup)) {
        // Done before the renaming, so the backup never stands in its place with other
        // permissions.
        File_KeepPermissions(family_file, copy);
        if (PutInPlace(copy, backup)) return true;
    }
    File_Delete(copy);
    return false;
}

void BackupCopies::MakeDaily(const FamilyFile& file) {
    const int today = DayOf(std::time(nullptr));
    // The quick way out for repeated calls. Only the last file is remembered; after a change of
    // files the time of the backup decides.
    if (today == last_day_ && file.path == last_path_) return;
    const std::string backup = RealPath(file.path);
    if (DayOf(TimeOf(backup)) == today || !Db_IsInPlace(file) || (daily_ && daily_->IsRunning())) return;
    // Noted before the work starts, so a failure isn't tried again on the same day while this file
    // stays the last one.
    last_day_ = today;
    last_path_ = file.path;
    const std::string copy = NewFileFor(backup);
    if (copy.empty()) return;  // closing the file tells it
    File_KeepPermissions(file.path, copy);
    Lineage_BeginForBackup(file);
    // The callback runs later and so holds its own copy of the backup's path. It also uses this
    // object, which must still exist then.
    daily_ = std::make_unique<QuietCopy>(FilePlace(file.path), copy, [this, backup](const std::string& made) {
        if (Db_CloseCopy(made)) PutInPlace(made, backup);
    });
}

std::string BackupCopies::TakeKept() {
    // PutInPlace may add names from the background copy at the same time.
    const std::lock_guard guard(lock_);
    return std::exchange(kept_, {});
}

bool BackupCopies::PutInPlace(const std::string& copy, const std::string& backup) {
    if (!MayReplace(backup, copy)) {
        // The free name is sought as a family file's and then turned back into a backup's, so the
        // kept backup doesn't take a name that belongs to another family file.
        const std::string kept =
            BackupCopy_Path(BackupCopy_FreeName(File_SetExt(backup, Label(Name::FamilyExtension))));
        // If the old backup can't be moved away, it stays and the new copy isn't put in place.
        if (!File_Rename(backup, kept)) return false;
        const std::lock_guard guard(lock_);
        kept_ += (kept_.empty() ? "" : "\n") + kept;
    }
    return File_Rename(copy, backup);
}
