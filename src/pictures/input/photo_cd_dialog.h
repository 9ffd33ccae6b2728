#pragma once
// Picture > Insert Photo CD Picture. Without a disc in a drive the user is asked for a copy of one.

#include "platform/ui/windows/window.h"
#include "storage/family_file.h"

// As Pic_InsertFromFile. The family file remembers disc and picture: the picker begins there the next time.
RecordNo PhotoCd_Pick(FamilyFile& file, RecordNo attachment, Window window, bool replace);
