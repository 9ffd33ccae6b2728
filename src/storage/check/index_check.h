#pragma once
// Is every structural rule of an index kept, and does its order agree with the records? The checks only look:
// a damaged order of individuals is mended by NameNdx_Rebuild.

#include "storage/family_file.h"

// `report` shows a message for each broken rule, with its number, and one at the end.
bool NameNdx_Check(const FamilyFile& file, bool report);
bool SourceNdx_Check(const FamilyFile& file, bool report);

// NameNdx_Check; damaged orders of a writable file are then made anew, as an action of its own. -> they are
// sound now
bool NameNdx_CheckAndRepair(FamilyFile& file, bool report);
