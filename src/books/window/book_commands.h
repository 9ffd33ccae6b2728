#pragma once
// The Books menu's commands that work in every view.

#include "viewkit/app_state.h"

void Books_New(AppState& app);
void Books_Open(AppState& app);
void Books_Delete(AppState& app);
void Books_ChooseAndPublish(AppState& app);

// Makes it the current book and shows the Books window. False: the user wants to stay where he is.
bool Books_Show(AppState& app, RecordNo book);
// For one more item, or saved view. If not, the user is told.
bool Books_HasRoom(Window owner, const FamilyFile& file, RecordNo book);
