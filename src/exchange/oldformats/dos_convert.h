#pragma once
// Makes people and families of what dos_read.h has read.

#include "exchange/oldformats/dos_read.h"
#include "exchange/oldformats/old_import.h"

// The facts that the old file's user named go by those names. People about whom nothing is known and who hang
// on nobody are left out. Shows the progress box; a damaged note raises ErrorOldFileDamaged. There is a log
// only when something needs a look.
OldImported OldFile_Convert(const OldFile& old, const OldTarget& target);
