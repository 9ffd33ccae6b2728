#pragma once
// Lets the user choose which items are included, and where they go.

#include "exchange/items/item_map.h"
#include "platform/ui/windows/window.h"
#include "storage/family_file.h"

// False: he gave up, and the targets are as before. Facts that he named meanwhile stay in the family file, as
// a part of the caller's undoable action.
bool ImpMap_RunItemsDialog(Window owner, ItemMap& items);

// Before a copy in format 28 or 29: asks which facts go into it, and stores the answer in the file.
bool ImpMap_AskOldFormat(Window owner, FamilyFile& file);
