#pragma once
// What the user can do with the picture or object of an attachment.

#include "viewkit/view/view_commands.h"

// True when the attachment has changed. In a read-only file there is only looking.
bool Obj_DoVerb(FamilyFile& file, RecordNo attachment, Window window, int verb);
