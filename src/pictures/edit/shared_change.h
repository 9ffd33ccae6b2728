#pragma once
// Storing what the user has chosen, each in an action of its own. 0 or false when that failed: he has read
// why.

#include "pictures/store/object_change.h"
#include "platform/ui/windows/window.h"

// Before a change of what others show, too: asks whether it is meant for this attachment alone.
bool Obj_AskAlone(const FamilyFile& file, RecordNo attachment, Window window);

// See Obj_StoreContent.
RecordNo Obj_Insert(FamilyFile& file, int action, RecordNo target, const NewContent& content);
// Asks first when it is shared.
bool Obj_Replace(FamilyFile& file, int action, RecordNo attachment, Window window, const NewContent& content);
