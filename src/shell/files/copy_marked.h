#pragma once
// Family files with some of the people of another.

#include <string>

#include "storage/family_file.h"

// The people with the work mark IND_TEMP_1 get a family file of their own, of an older format if need be.
// What stood there stands until it is complete.
bool Main_CopyMarked(FamilyFile& file, const std::string& path, int version = CurrentFormatVersion);
// A family file with all that this one holds, its settings too, and nothing of what was deleted.
void Main_CopyEverybody(FamilyFile& file, const std::string& path);
// The marked people as a compressed backup.
bool Main_BackupMarked(FamilyFile& file, const std::string& path);
