#pragma once
// The start of this folder, and what its commands share.

#include "model/people/record_ref.h"
#include "viewkit/app_state.h"

// Enters the commands and dialogs, and starts the spelling checker.
void Search_Startup();

// Before a command that works on the whole file. False: the user wants to stay where he is.
bool Search_ReturnToFamilyPage(AppState& app);
// Whose page of notes is on the screen; number 0 on every other.
RecordRef Search_GetShownNote(const AppState& app);
