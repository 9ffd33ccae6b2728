#pragma once
// Which earlier states of a family a file has grown out of. A backup is an earlier state of a file when the
// file still has all that was in it; only then may the file take the backup's place (backup/backup_copy.h).
//
// Each time a file is taken hold of for writing, that begins a state with a number of its own, and so does
// each closing: other programs copy a file also while work goes on in it. The file keeps the latest of them,
// and a copy has those that it was made with. So a copy that went its own way, an older one that was put
// back, and another family are told apart without anybody marking them. What may have lost something begins
// anew: a damaged file, and a repaired one.

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "storage/family_file.h"

struct FileLineage {
    bool damaged = false;               // damage was seen in the file, and not mended since
    std::vector<std::uint32_t> states;  // the newest first

    bool HasGrownFrom(const FileLineage& older) const;
};

// Of a file that isn't open, or a backup. None when it can't be read.
std::optional<FileLineage> Lineage_Of(const std::string& path);

// Data were met that can't be right, or can't be read. What lay in their place is lost to this file.
// `stored_later`: while the disk doesn't answer, nothing is written; closing the file does it.
void Lineage_NoteDamage(const FamilyFile& file, bool stored_later = false);
bool Lineage_IsDamaged(const FamilyFile& file);
// The file was repaired, so something may be gone from it. `sound`: nothing is left of the damage.
void Lineage_NoteRepair(const FamilyFile& file, bool sound);
// The new file has all that the other one has, and takes its place.
void Lineage_Inherit(const FamilyFile& from, const FamilyFile& to);

// An open file is about to be copied for its backup: copies that others made of it earlier have less.
void Lineage_BeginForBackup(const FamilyFile& file);

// For lifecycle.cpp: the file is closed for good, and written last.
void Lineage_End(const FamilyFile& file);
// For lifecycle.cpp: begins a state, and writes what is known for the commit that follows.
void Lineage_Begin(FamilyFile& file);
StgResult Lineage_Write(const FamilyFile& file, CompoundStorage& to);
