#pragma once
// The single-file database (docs/older-files.md): what the multi-file one holds, and sources, citations,
// several parents and the notes of families.

#include "exchange/oldformats/old_import.h"

bool SingleDb_IsDatabase(const std::string& path);
// Raises ErrorDatabaseNotOpened when it can't be opened, ErrorDatabaseCut when something lies beyond its end
// or leads in a ring.
OldImported SingleDb_Import(const std::string& path, const OldTarget& target);
