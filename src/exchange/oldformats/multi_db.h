#pragma once
// The multi-file database: five files in one folder (docs/older-files.md). The user chooses that of the
// people.

#include "exchange/oldformats/old_import.h"

// The files are known by their names, in any case, else by their sizes and counts.
bool MultiDb_IsDatabase(const std::string& path);
// A file in the database's folder that is called like the folder.
std::string MultiDb_SuggestFileName(const std::string& path);
// Raises ErrorDatabaseNotOpened when a file can't be opened, ErrorDatabaseCut when something lies beyond the
// end of one or leads in a ring.
OldImported MultiDb_Import(const std::string& path, const OldTarget& target);
