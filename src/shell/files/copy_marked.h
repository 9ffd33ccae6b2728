#pragma once
// Family files with some of the people of another.

#include <string>

#include "storage/family_file.h"

// The people with the work mark IND_TEMP_1 get a family file of their own, for others: nothing in it tells of
// anybody else.
// What stood at the path stands until it is complete.
void Main_CopyMarked(FamilyFile& file, const std::string& path);
// The same as a compressed backup. False when it failed, and the user has read why.
bool Main_BackupMarked(FamilyFile& file, const std::string& path);
// A new file with everybody and everything, and nothing of what was deleted. Older formats lack what they
// have no room for.
void Main_CopyEverybody(FamilyFile& file, const std::string& path, int version = CurrentFormatVersion);
