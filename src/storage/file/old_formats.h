#pragma once
// Family files of older formats. 17 and 22 to 33 open; while one is open it has the current format, and its
// first commit writes that. An upgrade is part of that commit: until then the file stays as it was. 28 to 33
// can be written:
//
//   auto old = Db_CreateVersion(path, true, 30);   // lifecycle.h
//   Db_CopyMarked(file, *old, {.version = 30});    // model/copy/copy_people.h
//   Db_CloseAsVersion(old, 30);

#include "storage/family_file.h"

inline constexpr int OldestWritten = 28;

bool Db_IsReadable(int version);  // whether a file of this format opens
int Db_HeaderSize(int version);   // bytes of GENERAL.DB

// Closes a file that was made for an older format and stamps it so. As Db_Close otherwise.
void Db_CloseAsVersion(std::unique_ptr<FamilyFile>& file, int version);
