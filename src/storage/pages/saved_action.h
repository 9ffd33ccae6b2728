#pragma once
// The pending action on the disk: a stream of the container that holds what the next commit would write. The
// records themselves stay as they were committed, so undo needs nothing more. Each commit removes the stream;
// where one is found when a file is opened, the program ended too early.

#include "storage/family_file.h"

// Writes the stream anew and commits the container. The stream's contents of an earlier call are replaced all
// or nothing. When it fails, the action is pending as before.
StgResult SavedAction_Write(FamilyFile& file);
void SavedAction_Remove(FamilyFile& file);  // within the commit that runs
// Makes it pending again where nothing is. False when there is none, or it isn't sound.
bool SavedAction_Load(FamilyFile& file);
// The same in a file that was just opened, and commits it. A read-only file keeps it in memory.
void SavedAction_Recover(FamilyFile& file);
