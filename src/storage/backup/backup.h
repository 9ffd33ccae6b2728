#pragma once
// Backups: a whole family file, compressed. In a folder of this computer a backup is one file. On removable
// drives it goes on from disk to disk, and each disk holds one volume of the same name. docs/family-file.md
// tells the form.
//
// The user is asked for disks and told the end through platform/base/message.h; backup_dialog.h asks where
// to.

#include <cstdint>
#include <memory>
#include <string>

#include "platform/base/files/files.h"
#include "storage/family_file.h"

// The program's own name for backup files, without a dot.
std::string Backup_Extension();

// Backs up the open file. Its records can't be reached meanwhile, and it becomes none when it can't be opened
// again.
// -> whether the backup is complete; else what stood at the destination still stands. `quiet`: the end isn't
// told.
bool Backup_Run(std::unique_ptr<FamilyFile>& file, const std::string& destination, bool quiet = false);

// What a backup says about the file in it.
struct BackupSubject {
    std::string name;  // the family file's path
    RecordNo individuals = 0;
    int program_major = 0, program_minor = 0, format_version = 0;
};
BackupSubject Backup_Describe(const FamilyFile& file);
// Backs up a file that isn't open, under the name of another: an extract, say. Tells no end.
bool Backup_RunTo(const BackupSubject& subject, const std::string& path, const std::string& destination);

// Makes the family file again, byte for byte. What stood at `target` is replaced only when the whole backup
// was sound.
bool Backup_Restore(const std::string& target, const std::string& first_volume);
// Whether the file is a backup's volume, told by its contents. Shows nothing.
bool Backup_IsBackupFile(const std::string& path);

// For tests: what stands in for the disks. Without an argument the real ones are back.
struct BackupDisks {
    std::uint64_t (*free_space)(const std::string& path) = File_FreeSpace;
    void (*set_label)(char drive, std::string_view label) = Drive_SetLabel;
};
void Backup_SetDisks(const BackupDisks& disks = {});
